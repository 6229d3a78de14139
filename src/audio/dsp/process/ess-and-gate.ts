/** Voice recordings: softer S sounds, and silence between the words. */
import { buffersOf, formatTime } from '../../../shell';
import type { EffectJob } from '../effects/types';
import { type DeEssing, essReach } from '../kernels/de-ess';
import type { Gating } from '../kernels/gate';
import type { Channels } from '../types';
import { copyChannels } from '../work/copy-samples';
import { runJob } from '../work/pool';
import { throughWindows } from '../work/windows';

type Progress = (fraction: number) => void;

/** Says in `job.msg` when there was nothing to soften. */
export async function deEss(
  channels: Channels,
  sr: number,
  p: DeEssing,
  progress?: Progress,
  job: EffectJob = {},
): Promise<Channels> {
  const length = channels[0]?.length ?? 0;
  let isHarsh = false;
  const soft = await throughWindows(
    channels,
    length,
    {
      reach: (from, to) => essReach(from, to, length, sr),
      async run(sound, from, to, how) {
        const { ch, found } = await runJob('softenEss', { sound, from, to, rate: sr, p }, how);
        // One harsh window is enough for the whole sound, whichever window ends first.
        isHarsh ||= found;
        return ch;
      },
    },
    { progress, signal: job.signal },
  );
  // Also clears a message left by an earlier run with the same job.
  job.msg = isHarsh ? undefined : 'No harsh S sounds found';
  return soft;
}

/** Says in `job.msg` where the threshold lies and for how long it was quiet. */
export async function noiseGate(
  channels: Channels,
  sr: number,
  p: Gating,
  progress?: Progress,
  job: EffectJob = {},
): Promise<Channels> {
  // A copy, because the buffers are handed over to the job, which would leave the caller's own
  // channels empty.
  const ch = await copyChannels(channels);
  // Read before the job starts: arrays that have been handed over have no length any more.
  const length = ch[0]?.length ?? 0;
  const { signal } = job;
  const done = await runJob(
    'closeGate',
    { ch, sr, p },
    { onProgress: progress, signal, transfer: buffersOf(ch) },
  );
  // Shows a real minus sign: -42.3 becomes "−42".
  const level = String(Math.round(done.threshold)).replace('-', '−');
  // `closed` counts samples. Of 10 s at 44,100 Hz, fewer than 4410, a tenth of a second, count as
  // nothing.
  job.msg =
    done.closed < 0.01 * length
      ? 'Nothing quiet enough to close the gate'
      : `Gate at ${level} dB, quiet for ${formatTime(done.closed / sr)}`;
  return done.ch;
}
