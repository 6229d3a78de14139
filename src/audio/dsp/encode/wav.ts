/** WAV files, read and written. */
import type { Channels, PlanarAudio } from '../types';

/** 16 and 24 are whole numbers, 32 floating point. */
export type WavBits = 16 | 24 | 32;

const HEADER = 44;
const WHOLE = 1;
const FLOAT = 3;
/** The real format stands further on, in the extension. */
const EXTENSIBLE = 0xfffe;
/** Sizes are 32-bit numbers. */
const MOST_BYTES = 0xffffffff;

const text = (view: DataView, at: number) =>
  String.fromCharCode(view.getUint8(at), view.getUint8(at + 1), view.getUint8(at + 2), view.getUint8(at + 3));

function writeText(view: DataView, at: number, value: string): void {
  for (let i = 0; i < value.length; i++) view.setUint8(at + i, value.charCodeAt(i));
}

function headerOf(channels: number, rate: number, bits: WavBits, frames: number): ArrayBuffer {
  const frame = (channels * bits) / 8;
  const bytes = frames * frame;
  if (bytes + HEADER > MOST_BYTES) {
    throw new Error('This is too long for a WAV file. Choose FLAC or MP3 instead.');
  }
  const view = new DataView(new ArrayBuffer(HEADER));
  writeText(view, 0, 'RIFF');
  view.setUint32(4, HEADER - 8 + bytes + (bytes % 2), true);
  writeText(view, 8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, bits === 32 ? FLOAT : WHOLE, true);
  view.setUint16(22, channels, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, rate * frame, true);
  view.setUint16(32, frame, true);
  view.setUint16(34, bits, true);
  writeText(view, 36, 'data');
  view.setUint32(40, bytes, true);
  return view.buffer;
}

/** Frames from one position to another as they lie in the file. */
function samplesOf(ch: Channels, bits: WavBits, from: number, to: number): ArrayBuffer {
  const count = ch.length;
  const frames = to - from;
  if (bits === 32) {
    const out = new Float32Array(frames * count);
    for (const [c, channel] of ch.entries()) {
      for (let i = 0, at = c; i < frames; i++, at += count) out[at] = channel[from + i]!;
    }
    return out.buffer;
  }
  const full = 2 ** (bits - 1);
  if (bits === 16) {
    const out = new Int16Array(frames * count);
    for (const [c, channel] of ch.entries()) {
      for (let i = 0, at = c; i < frames; i++, at += count) {
        out[at] = Math.max(-full, Math.min(full - 1, Math.round(channel[from + i]! * full)));
      }
    }
    return out.buffer;
  }
  const out = new Uint8Array(frames * count * 3);
  for (const [c, channel] of ch.entries()) {
    for (let i = 0, at = 3 * c; i < frames; i++, at += 3 * count) {
      const value = Math.max(-full, Math.min(full - 1, Math.round(channel[from + i]! * full)));
      out[at] = value;
      out[at + 1] = value >> 8;
      out[at + 2] = value >> 16;
    }
  }
  return out.buffer;
}

/** Frames per piece, so that a long file never lies in memory twice. */
const PIECE = 1 << 18;

/** The file's pieces in order, made one by one. */
export function* wavParts(ch: Channels, sr: number, bits: WavBits): Generator<ArrayBuffer> {
  const frames = ch[0]?.length ?? 0;
  yield headerOf(ch.length, sr, bits, frames);
  for (let from = 0; from < frames; from += PIECE) {
    yield samplesOf(ch, bits, from, Math.min(frames, from + PIECE));
  }
  // Chunks are padded to whole words.
  if (((frames * ch.length * bits) / 8) % 2 === 1) yield new ArrayBuffer(1);
}

export function encodeWav(ch: Channels, sr: number, bits: WavBits): Blob {
  return new Blob([...wavParts(ch, sr, bits)], { type: 'audio/wav' });
}

/** A WAV file with exactly the samples it holds, or null when it is something else or of a rare kind. */
export function readWav(bytes: ArrayBuffer | Uint8Array): PlanarAudio | null {
  const view =
    bytes instanceof Uint8Array
      ? new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
      : new DataView(bytes);
  if (view.byteLength < HEADER || text(view, 0) !== 'RIFF' || text(view, 8) !== 'WAVE') return null;

  let format: { at: number; size: number } | null = null;
  let data: { at: number; size: number } | null = null;
  for (let at = 12; at + 8 <= view.byteLength && !(format && data); ) {
    const id = text(view, at);
    const size = view.getUint32(at + 4, true);
    const body = at + 8;
    if (id === 'fmt ') format = { at: body, size: Math.min(size, view.byteLength - body) };
    if (id === 'data') data = { at: body, size: Math.min(size, view.byteLength - body) };
    at = body + size + (size % 2);
  }
  if (!format || !data || format.size < 16) return null;

  let code = view.getUint16(format.at, true);
  if (code === EXTENSIBLE && format.size >= 26) code = view.getUint16(format.at + 24, true);
  const channels = view.getUint16(format.at + 2, true);
  const sr = view.getUint32(format.at + 4, true);
  const bits = view.getUint16(format.at + 14, true);
  const read = readerOf(view, code, bits);
  if (!read || channels === 0 || sr === 0) return null;

  const sample = bits / 8;
  const frames = Math.floor(data.size / (sample * channels));
  const start = data.at;
  const ch = Array.from({ length: channels }, (_, c) => {
    const out = new Float32Array(frames);
    for (let i = 0, at = start + c * sample; i < frames; i++, at += sample * channels) out[i] = read(at);
    return out;
  });
  return { ch, sr };
}

function readerOf(view: DataView, code: number, bits: number): ((at: number) => number) | null {
  if (code === FLOAT) {
    if (bits === 64) return (at) => view.getFloat64(at, true);
    return bits === 32 ? (at) => view.getFloat32(at, true) : null;
  }
  if (code !== WHOLE) return null;
  switch (bits) {
    case 8:
      return (at) => (view.getUint8(at) - 128) / 128;
    case 16:
      return (at) => view.getInt16(at, true) / 32768;
    case 24:
      return (at) => (view.getUint16(at, true) + view.getInt8(at + 2) * 65536) / 8388608;
    case 32:
      return (at) => view.getInt32(at, true) / 2147483648;
    default:
      return null;
  }
}
