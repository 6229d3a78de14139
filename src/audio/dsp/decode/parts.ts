/** Long recordings, decoded by several threads at once. */
import { mapAtOnce } from '../../../shell';
import type { PlanarAudio } from '../types';
import { SampleCopier } from '../work/copy-samples';
import { runJob, threads } from '../work/pool';
import { newChannels, type WorkOptions } from '../work/windows';

/** In seconds. What is shorter fails for another reason than its length. */
const LONG = 1200;
/** In seconds. Each thread holds one: a hundred megabytes of stereo. */
const PART = 300;

/** None when the file isn't long, or can't be decoded. */
export async function decodeInParts(
  file: Blob,
  { progress, signal }: WorkOptions,
): Promise<PlanarAudio | null> {
  const seconds = await runJob('soundLength', file, { signal });
  if (!seconds || seconds < LONG) return null;
  const starts = Array.from({ length: Math.ceil(seconds / PART) }, (_, k) => k * PART);
  const copier = new SampleCopier();
  let whole: Promise<PlanarAudio> | undefined;
  let done = 0;
  await mapAtOnce(starts, threads(), async (from) => {
    const to = Math.min(seconds, from + PART);
    const { ch, sr } = await runJob('decodePart', { file, from, to }, { signal });
    if (ch.length > 0) {
      // Only the decoder knows the rate for sure.
      whole ??= newChannels(ch.length, Math.ceil(seconds * sr)).then((all) => ({ ch: all, sr }));
      const all = await whole;
      if (all.sr !== sr || all.ch.length !== ch.length) throw new Error('The sound changes on the way.');
      for (const [c, channel] of all.ch.entries()) {
        const at = from * sr;
        // The last one may be a sample longer, since times are rounded.
        const length = Math.min(ch[c]!.length, channel.length - at);
        await copier.copy(channel, at, ch[c]!, 0, length);
      }
    }
    progress?.(++done / starts.length);
  });
  return whole ?? null;
}
