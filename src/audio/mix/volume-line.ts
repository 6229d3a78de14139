/** The volume line of a track: points between which its level moves. */
import { clamp, dbToGain } from '../../shell';

/** A sample position within the track's sound, and a level in dB. */
export type VolumePoint = readonly [position: number, level: number];

/** The bottom of the line's range, which means silence. */
export const ENV_MIN_DB = -40;
export const ENV_MAX_DB = 6;

const SPAN_DB = ENV_MAX_DB - ENV_MIN_DB;
const STEP_DB = 0.5;

interface HasVolumeLine {
  readonly env: readonly VolumePoint[] | null;
}

/** The level at a sample position of the track's sound; 0 without a line. */
export function envelopeDbAt({ env }: HasVolumeLine, position: number): number {
  if (!env?.length) return 0;
  const after = env.findIndex(([at]) => at > position);
  if (after < 0) return env.at(-1)![1];
  const [to, toLevel] = env[after]!;
  const before = env[after - 1];
  if (!before) return toLevel;
  const [from, fromLevel] = before;
  return fromLevel + ((toLevel - fromLevel) * (position - from)) / Math.max(1, to - from);
}

export function envelopeGainAt(track: HasVolumeLine, position: number): number {
  const level = envelopeDbAt(track, position);
  return level <= ENV_MIN_DB + 0.01 ? 0 : dbToGain(level);
}

/** Where a level is drawn in a box with that top and height. */
export function envelopeDbToY(level: number, top: number, height: number): number {
  return top + height * (1 - (clamp(level, ENV_MIN_DB, ENV_MAX_DB) - ENV_MIN_DB) / SPAN_DB);
}

/** The level at a height, in steps that people can hit again. */
export function envelopeYToDb(y: number, top: number, height: number): number {
  const level = ENV_MIN_DB + (1 - (y - top) / height) * SPAN_DB;
  return clamp(Math.round(level / STEP_DB) * STEP_DB, ENV_MIN_DB, ENV_MAX_DB);
}
