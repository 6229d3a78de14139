/** The beats of music on the timeline. */
import type { SoundItem } from '../types';
import { itemDur } from './timing';

const MOST_BEATS = 5000;

/** The timeline times of every so many beats of a sound item; none while its beat isn't known. */
export function beatTimes(
  item: Pick<SoundItem, 'start' | 'in' | 'out' | 'beats' | 'speed'>,
  every = 1,
  from = 0,
  to = Number.POSITIVE_INFINITY,
): number[] {
  if (!item.beats) return [];
  const { speed = 1 } = item;
  const step = (60 / item.beats.bpm / speed) * every;
  if (!(step > 0)) return [];
  const origin = item.start + (item.beats.beat0 - item.in) / speed;
  const low = Math.max(item.start, from);
  const high = Math.min(item.start + itemDur(item), to);
  const times: number[] = [];
  for (let k = Math.ceil((low - origin) / step); times.length < MOST_BEATS; k++) {
    const time = origin + k * step;
    if (time > high) break;
    times.push(time);
  }
  return times;
}

/** The beats to which the edges of other items snap. */
export function beatSnapTimes(sounds: readonly SoundItem[]): number[] {
  return sounds.flatMap((item) => (item.beatSnap ? beatTimes(item) : []));
}
