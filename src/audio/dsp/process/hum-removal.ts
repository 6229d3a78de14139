/** The hum that mains electricity leaves in recordings. */
import type { EffectJob } from '../effects/types';
import { HUM_SECONDS } from '../kernels/hum';
import type { Channels } from '../types';
import { inBackground } from '../work/background';

export interface HumRemoval {
  /** In Hz, as a number or in figures; "auto" finds out. */
  freq: string | number;
  /** How many overtones go, the hum itself included. */
  harm: number;
}

/** Says in `job.msg` what was done; nothing comes back when there is no hum. */
export async function deHum(
  channels: Channels,
  sampleRate: number,
  { freq, harm }: HumRemoval,
  progress: (fraction: number) => void = () => {},
  job: EffectJob = {},
): Promise<Channels | null> {
  const listen = async () => {
    const start = channels.slice(0, 1).map((channel) => channel.subarray(0, HUM_SECONDS * sampleRate));
    return inBackground('detectHum', [start, sampleRate], job.signal);
  };
  const found = freq === 'auto' ? await listen() : Number(freq);
  if (found === 0) {
    job.msg = 'No electrical hum found in this audio. If you can hear one, pick 50 or 60 Hz.';
    return null;
  }
  progress(0.2);
  const clean = await inBackground('notchHum', [channels, sampleRate, found, harm], job.signal);
  job.msg = `Removed ${found} Hz hum`;
  return clean;
}
