/** Runs an effect's sums beside the page, which answers meanwhile; Cancel ends them at once. */
import { buffersOf } from '../../../shell';
import type { Channels } from '../types';
import { copyChannels } from '../work/copy-samples';
import { runJob } from '../work/pool';
import { throughWindows } from '../work/windows';
import type { PassageWorkName, WholeWorkName } from './sums/table';
import type { Done } from './sums/types';
import type { EffectJob, EffectRun, EffectValues } from './types';

export async function runOnWhole(
  name: WholeWorkName,
  channels: Channels,
  sr: number,
  values: EffectValues,
  { signal }: EffectJob = {},
): Promise<Done> {
  const ch = await copyChannels(channels);
  signal?.throwIfAborted();
  return runJob('effect', { name, ch, sr, values }, { signal, transfer: buffersOf(ch) });
}

/** An effect that needs the whole sound at once. */
export function onWhole(name: WholeWorkName): EffectRun {
  return async (channels, sr, values, _progress, job = {}) => {
    const done = await runOnWhole(name, channels, sr, values, job);
    job.msg = done.msg;
    job.kept = done.kept;
    return done.ch;
  };
}

interface Surroundings {
  /** Seconds until the effect has forgotten what came before. */
  settle?: number;
  /** Seconds that it looks ahead. */
  ahead?: number;
  /** What it does to one channel depends on all others. */
  isLinked?: boolean;
}

/** An effect that can begin anywhere: several threads share a long sound. */
export function byStretches(
  name: PassageWorkName,
  { settle = 0, ahead = 0, isLinked }: Surroundings = {},
): EffectRun {
  return (channels, sr, values, progress, job) => {
    const length = channels[0]?.length ?? 0;
    const reach = (from: number, to: number) =>
      [Math.max(0, from - Math.ceil(settle * sr)), Math.min(length, to + Math.ceil(ahead * sr))] as const;
    return throughWindows(
      channels,
      length,
      {
        isLinked,
        reach,
        run: (sound, from, to, how) =>
          runJob('effectPassage', { name, sound, from, to, length, sr, values }, how),
      },
      { progress, signal: job?.signal },
    );
  };
}
