/** Runs an effect's sums beside the page, which answers meanwhile; Cancel ends them at once. */
import { buffersOf } from '../../../shell';
import { copyChannels } from '../copy-samples';
import type { Channels } from '../types';
import { runJob } from '../work/pool';
import type { EffectJob, EffectRun, EffectValues } from './types';
import type { EffectWorkName } from './work/table';
import type { Done } from './work/types';

export async function runInWorker(
  name: EffectWorkName,
  channels: Channels,
  sr: number,
  values: EffectValues,
  { signal }: EffectJob = {},
): Promise<Done> {
  const ch = await copyChannels(channels);
  signal?.throwIfAborted();
  return runJob('effect', { name, ch, sr, values }, { signal, transfer: buffersOf(ch) });
}

export function inWorker(name: EffectWorkName): EffectRun {
  return async (channels, sr, values, _progress, job = {}) => {
    const done = await runInWorker(name, channels, sr, values, job);
    job.msg = done.msg;
    return done.ch;
  };
}
