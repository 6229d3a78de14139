/**
 * Copying samples without stopping the page. Fresh memory costs far more than the copying itself, half a second
 * for ten minutes of stereo sound, so long copies give way to input in between.
 */
import { yieldToEventLoop } from '../../../shell';
import { newChannels } from './windows';

/** One piece takes a few milliseconds at worst, also on a busy machine. */
const PIECE = 1 << 16;
const SLICE_MS = 12;

export class SampleCopier {
  private began = performance.now();

  /** Called with the number of samples that each piece has copied. */
  constructor(private readonly onCopied: (samples: number) => void = () => {}) {}

  /** Copies [from, to) of `source` to `at` in `target`. Short copies are done before this returns. */
  async copy(target: Float32Array, at: number, source: Float32Array, from = 0, to = source.length) {
    for (let piece = from; piece < to; piece += PIECE) {
      const end = Math.min(piece + PIECE, to);
      target.set(source.subarray(piece, end), at + piece - from);
      this.onCopied(end - piece);
      if (performance.now() - this.began > SLICE_MS) {
        await yieldToEventLoop();
        this.began = performance.now();
      }
    }
  }
}

/** Arrays of one's own with the samples of others, to be changed or handed to a worker. */
export async function copyChannels(ch: readonly Float32Array[]): Promise<Float32Array<ArrayBuffer>[]> {
  const copier = new SampleCopier();
  const copies = await newChannels(ch.length, ch[0]?.length ?? 0);
  for (const [index, samples] of ch.entries()) await copier.copy(copies[index]!, 0, samples);
  return copies;
}
