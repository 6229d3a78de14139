/** The outline of a sound, from which lanes are drawn at any zoom without touching its samples. */
import { yieldToEventLoop } from '../../shell';
import type { Channels } from '../dsp';

export interface TrackPeaks {
  /** The smallest and largest sample of each block over all channels; 0 lies always between them. */
  readonly mn: Float32Array;
  readonly mx: Float32Array;
  /** Samples per block. */
  readonly BL: number;
  /** The number of blocks; the last one may be partial. */
  readonly nb: number;
}

/** The same outline twice: fine, and coarse for views of an hour. */
export interface Outline extends TrackPeaks {
  readonly coarse: TrackPeaks;
}

const BLOCK = 256;
/** Fine blocks in a coarse one. */
const COARSE = 32;
/** Measured in one go, about 3 ms of work: short sounds are done at once, long ones fill in while the page lives on. */
const SLICE_BLOCKS = 8192;

const known = new WeakMap<Channels, Outline>();

function emptyPeaks(length: number, block: number): TrackPeaks {
  const nb = Math.ceil(length / block);
  return { mn: new Float32Array(nb), mx: new Float32Array(nb), BL: block, nb };
}

function measure(channels: Channels, outline: Outline, from: number, to: number): void {
  const { mn, mx, coarse } = outline;
  for (let block = from; block < to; block++) {
    let low = 0;
    let high = 0;
    for (const channel of channels) {
      const end = Math.min(channel.length, (block + 1) * BLOCK);
      for (let i = block * BLOCK; i < end; i++) {
        const value = channel[i]!;
        if (value < low) low = value;
        else if (value > high) high = value;
      }
    }
    mn[block] = low;
    mx[block] = high;
    const wide = Math.floor(block / COARSE);
    if (low < coarse.mn[wide]!) coarse.mn[wide] = low;
    if (high > coarse.mx[wide]!) coarse.mx[wide] = high;
  }
}

/**
 * The outline of a sound, measured once for as long as the sound is in use. A long one comes back partly measured;
 * `whenDone` runs once the rest has followed.
 */
export function computeTrackPeaks({ ch }: { readonly ch: Channels }, whenDone?: () => void): Outline {
  const found = known.get(ch);
  if (found) return found;
  const length = ch[0]?.length ?? 0;
  const outline: Outline = { ...emptyPeaks(length, BLOCK), coarse: emptyPeaks(length, BLOCK * COARSE) };
  known.set(ch, outline);
  measure(ch, outline, 0, Math.min(SLICE_BLOCKS, outline.nb));
  if (outline.nb > SLICE_BLOCKS) void measureRest(ch, outline).then(whenDone);
  return outline;
}

async function measureRest(ch: Channels, outline: Outline): Promise<void> {
  for (let from = SLICE_BLOCKS; from < outline.nb; from += SLICE_BLOCKS) {
    await yieldToEventLoop();
    measure(ch, outline, from, Math.min(from + SLICE_BLOCKS, outline.nb));
  }
}
