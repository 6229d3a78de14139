/** Where parts begin and end, and what a song's beat is when somebody taps it. */
import { roundTo } from '../../shell';
import { addTap, tempoOf } from '../taps';

/** A shorter part was a slip of the hand. */
const LEAST_PART = 0.2;
/** How near a beat an edge must be to go there, in beats. */
const SNAP = 0.2;

export interface Beat {
  bpm: number | null;
  beat0: number;
}

/** The part between two points, its edges on the beats that are near; none when it is too short. */
export function partBetween(a: number, b: number, { bpm, beat0 }: Beat): [from: number, to: number] | null {
  const [from, to] = a < b ? [a, b] : [b, a];
  if (to - from < LEAST_PART) return null;
  if (!bpm) return [from, to];
  const length = 60 / bpm;
  const snap = (time: number) => {
    const beat = (time - beat0) / length;
    return Math.abs(beat - Math.round(beat)) <= SNAP ? Math.max(0, beat0 + Math.round(beat) * length) : time;
  };
  const [first, last] = [snap(from), snap(to)];
  // Two edges beside one beat would leave nothing.
  return last - first < LEAST_PART ? [from, to] : [first, last];
}

let taps: readonly number[] = [];

/** Counts a tap; from the third on it answers the tempo of the song, which is heard at that speed. */
export function tapTempo(now: number, speed = 1): number | null {
  taps = addTap(taps, now, 16);
  return taps.length < 3 ? null : roundTo(tempoOf(taps) / speed, 0.1);
}
