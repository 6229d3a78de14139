/** The volume line of clips and sounds. */
import { dbToGain } from '../../../shell';
import type { VolumePoint } from '../types';

/** Decibels of the line at a time counted from the item's start. */
export function volumeDbAt(points: readonly VolumePoint[] | undefined, t: number): number {
  if (!points || points.length === 0) return 0;
  const next = points.findIndex((point) => point.t >= t);
  if (next === 0) return points[0].v;
  if (next < 0) return points[points.length - 1].v;
  const from = points[next - 1];
  const to = points[next];
  return from.v + ((to.v - from.v) * (t - from.t)) / (to.t - from.t || 1);
}

/** The gain that an item's volume line adds at that time. */
export function volEnv(item: { vk?: readonly VolumePoint[] }, t: number): number {
  return item.vk?.length ? dbToGain(volumeDbAt(item.vk, t)) : 1;
}

/** Divides a volume line at a time counted from the item's start; both parts sound as the whole did. */
export function splitVolume(
  points: readonly VolumePoint[] | undefined,
  t: number,
): [first?: VolumePoint[], second?: VolumePoint[]] {
  if (!points || points.length === 0) return [];
  const v = volumeDbAt(points, t);
  return [
    [...points.filter((point) => point.t < t), { t, v }],
    [{ t: 0, v }, ...points.filter((point) => point.t > t).map((point) => ({ t: point.t - t, v: point.v }))],
  ];
}
