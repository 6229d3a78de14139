/** The same sound at another rate, or played faster or slower. */
import { resampleReach } from '../kernels/resample';
import type { Channels } from '../types';
import { runJob } from '../work/pool';
import { throughWindows, type WorkOptions } from '../work/windows';

/** `length` samples, read `step` samples apart. */
function readAt(ch: Channels, step: number, length: number, options?: WorkOptions): Promise<Channels> {
  return throughWindows(
    ch,
    length,
    {
      reach: (from, to) => resampleReach(from, to, step),
      run: (sound, from, to, how) => runJob('resample', { sound, from, to, step }, how),
    },
    options,
  );
}

/** The same list when the rates are alike, else new channels of the same duration. */
export async function resample(
  ch: Channels,
  from: number,
  to: number,
  options?: WorkOptions,
): Promise<Channels> {
  if (from === to) return ch;
  return readAt(ch, from / to, Math.round(((ch[0]?.length ?? 0) * to) / from), options);
}

/** Played `speed` times as fast, the pitch following. A given length cuts the end or adds silence. */
export function changeSpeed(
  ch: Channels,
  _sr: number,
  speed: number,
  outLength?: number,
  options?: WorkOptions,
): Promise<Channels> {
  return readAt(ch, speed, outLength ?? Math.round((ch[0]?.length ?? 0) / speed), options);
}
