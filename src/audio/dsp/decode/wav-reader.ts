/** WAV files give back exactly the samples they hold, at their own rate; the platform's decoder would change both. */
import type { JobTools } from '../../../shell';
import type { DecodedAudio } from '../types';

/** What a file's header says of its samples. */
interface WavLayout {
  kind: keyof typeof KINDS;
  channels: number;
  sr: number;
  /** Where the samples begin, in bytes. */
  at: number;
  frames: number;
  /** The file ends before they do. */
  isCut: boolean;
}

type Fill = (
  bytes: ArrayBuffer,
  first: number,
  step: number,
  out: Float32Array,
  from: number,
  count: number,
) => void;

/** How samples become numbers from -1 to 1. `first` and `step` count samples within the bytes. */
const KINDS = {
  whole8: (bytes, first, step, out, from, count) => {
    const samples = new Uint8Array(bytes);
    for (let i = 0, k = first; i < count; i++, k += step) out[from + i] = (samples[k]! - 128) / 128;
  },
  whole16: (bytes, first, step, out, from, count) => {
    const samples = new Int16Array(bytes, 0, bytes.byteLength >> 1);
    for (let i = 0, k = first; i < count; i++, k += step) out[from + i] = samples[k]! / 32_768;
  },
  whole24: (bytes, first, step, out, from, count) => {
    const all = new Uint8Array(bytes);
    for (let i = 0, k = 3 * first; i < count; i++, k += 3 * step) {
      out[from + i] = ((all[k]! << 8) | (all[k + 1]! << 16) | (all[k + 2]! << 24)) / 2_147_483_648;
    }
  },
  whole32: (bytes, first, step, out, from, count) => {
    const samples = new Int32Array(bytes, 0, bytes.byteLength >> 2);
    for (let i = 0, k = first; i < count; i++, k += step) out[from + i] = samples[k]! / 2_147_483_648;
  },
  float32: (bytes, first, step, out, from, count) => {
    const samples = new Float32Array(bytes, 0, bytes.byteLength >> 2);
    for (let i = 0, k = first; i < count; i++, k += step) out[from + i] = samples[k]!;
  },
  float64: (bytes, first, step, out, from, count) => {
    const samples = new Float64Array(bytes, 0, bytes.byteLength >> 3);
    for (let i = 0, k = first; i < count; i++, k += step) out[from + i] = samples[k]!;
  },
} as const satisfies Record<string, Fill>;

const WHOLE = 1;
const FLOAT = 3;
/** The real format stands further on, in the extension. */
const EXTENSIBLE = 0xfffe;
const SMALLEST = 44;
/** As many as browsers play. A damaged header may speak of thousands. */
const MOST_CHANNELS = 32;
/** Programs that didn't know the length beforehand left a size from here on. */
const UNKNOWN_SIZE = 0x7ff00000;

const textAt = (view: DataView, at: number) =>
  String.fromCharCode(view.getUint8(at), view.getUint8(at + 1), view.getUint8(at + 2), view.getUint8(at + 3));

/** `head` is the beginning of a file of `size` bytes. Null for other files, and for rare kinds of samples. */
function wavLayout(head: DataView, size: number): WavLayout | null {
  if (head.byteLength < SMALLEST || textAt(head, 0) !== 'RIFF' || textAt(head, 8) !== 'WAVE') return null;
  let format: number | null = null;
  let formatSize = 0;
  let data: number | null = null;
  let dataSize = 0;
  let isCut = false;
  for (let at = 12; at + 8 <= head.byteLength && (format === null || data === null); ) {
    const id = textAt(head, at);
    const claimed = head.getUint32(at + 4, true);
    const body = at + 8;
    if (id === 'fmt ') {
      format = body;
      formatSize = Math.min(claimed, head.byteLength - body);
    } else if (id === 'data') {
      data = body;
      dataSize = Math.min(claimed, size - body);
      isCut = dataSize < claimed && claimed < UNKNOWN_SIZE;
    }
    at = body + claimed + (claimed % 2);
  }
  if (format === null || data === null || formatSize < 16) return null;

  let code = head.getUint16(format, true);
  if (code === EXTENSIBLE && formatSize >= 26) code = head.getUint16(format + 24, true);
  const channels = head.getUint16(format + 2, true);
  const sr = head.getUint32(format + 4, true);
  const bits = head.getUint16(format + 14, true);
  const kind = `${code === WHOLE ? 'whole' : code === FLOAT ? 'float' : 'other'}${bits}`;
  if (!Object.hasOwn(KINDS, kind) || channels === 0 || channels > MOST_CHANNELS || sr === 0) return null;
  const frames = Math.floor(dataSize / ((bits / 8) * channels));
  return { kind: kind as WavLayout['kind'], channels, sr, at: data, frames, isCut };
}

function bytesPerFrame({ kind, channels }: WavLayout): number {
  return (Number(kind.slice(5)) / 8) * channels;
}

/** Puts whole frames, as they lie in the file, into the channels from one place on. */
function fillFromWav(layout: WavLayout, bytes: ArrayBuffer, ch: readonly Float32Array[], from: number): void {
  const count = Math.floor(bytes.byteLength / bytesPerFrame(layout));
  for (const [c, out] of ch.entries()) KINDS[layout.kind](bytes, c, ch.length, out, from, count);
}

/** The format's facts stand in front; only odd files put this much before their samples. */
const HEAD = 1 << 20;
/** Read at a time, in bytes. */
const PIECE = 16 << 20;

/** A file of any length, a piece at a time; null for other files, and for rare kinds of samples. */
export async function decodeWav(
  file: Blob,
  { progress, signal }: Pick<JobTools, 'progress' | 'signal'>,
): Promise<DecodedAudio | null> {
  const head = new DataView(await file.slice(0, HEAD).arrayBuffer());
  const layout = wavLayout(head, file.size);
  if (!layout) return null;
  const { channels, frames, at, sr, isCut } = layout;
  const ch = Array.from({ length: channels }, () => new Float32Array(frames));
  const size = bytesPerFrame(layout);
  const step = Math.max(1, Math.floor(PIECE / size));
  for (let from = 0; from < frames; from += step) {
    const to = Math.min(frames, from + step);
    fillFromWav(layout, await file.slice(at + from * size, at + to * size).arrayBuffer(), ch, from);
    signal.throwIfAborted();
    progress(to / frames);
  }
  return { ch, sr, isCut };
}
