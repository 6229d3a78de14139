/** The sound in a box of the spectrogram, taken out, turned down or kept alone. */
import { buffersOf } from '../../../shell';
import { BOX_REACH, type SpectralBox } from '../kernels/spectral-box';
import { excerpt } from '../kernels/window';
import type { Channels, SampleRange } from '../types';
import { giveBack } from '../work/memory';
import { runJob } from '../work/pool';
import { inWindows, newChannels, type WorkOptions } from '../work/windows';

/** Answers what has changed: a range somewhat wider than the box, for the fades at its ends, and its new samples. */
export async function changeSpectralBox(
  ch: Channels,
  rate: number,
  box: SpectralBox,
  options: WorkOptions = {},
): Promise<{ range: SampleRange; ch: Channels }> {
  const a = Math.max(0, box.time.a - BOX_REACH);
  const b = Math.min(ch[0]?.length ?? 0, box.time.b + BOX_REACH);
  const changed = await newChannels(ch.length, b - a);
  await inWindows(
    b - a,
    async (start, end, signal) => {
      const [from, to] = [a + start, a + end];
      const sound = excerpt(ch, from - BOX_REACH, to + BOX_REACH);
      const transfer = buffersOf(sound.ch);
      const parts = await runJob('changeBox', { sound, from, to, rate, box }, { signal, transfer });
      for (const [c, part] of parts.entries()) changed[c]!.set(part, start);
      giveBack(parts);
    },
    options,
  );
  return { range: { a, b }, ch: changed };
}
