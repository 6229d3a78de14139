/** Times as hours, minutes, seconds and frames, as film and television count them. */
import { clamp } from '../../../shell';
import { frameRate } from '../vx';

/** The rates that a project may have, with their labels. */
export const FRAME_RATES: readonly (readonly [rate: number, label: string])[] = [
  [23.976, '23.976 (film, NTSC)'],
  [24, '24'],
  [25, '25 (PAL)'],
  [29.97, '29.97 (NTSC)'],
  [30, '30'],
  [50, '50'],
  [59.94, '59.94'],
  [60, '60'],
];

/** Files write the NTSC rates with more or fewer digits. */
export const isSameRate = (one: number, other: number) => Math.abs(one - other) < 0.01;

/**
 * How many numbers are left out at the start of each minute but every tenth, so that the count keeps to the clock though
 * the rate is no whole number: 0 at rates that leave out none.
 */
export function droppedFrames(rate: number): 0 | 2 | 4 {
  return isSameRate(rate, 29.97) ? 2 : isSameRate(rate, 59.94) ? 4 : 0;
}

/** The number that a frame gets, counting all that are left out before it. */
function numberOf(frame: number, perSecond: number, dropped: number): number {
  const perMinute = perSecond * 60 - dropped;
  const perTen = perMinute * 10 + dropped;
  const tens = Math.floor(frame / perTen);
  const minutes = clamp(Math.floor(((frame % perTen) - dropped) / perMinute), 0, 9);
  return frame + dropped * (9 * tens + minutes);
}

/**
 * "01:00:02:14"; a semicolon stands before the frames where numbers are left out. Masters and edit lists begin at an hour
 * of their own.
 */
export function formatTimecode(seconds: number, rate = frameRate(), firstHour = 0): string {
  const perSecond = Math.round(rate);
  const dropped = droppedFrames(rate);
  const hour = Math.round(3600 * (dropped > 0 ? rate : perSecond));
  const n = numberOf(Math.round(seconds * rate) + firstHour * hour, perSecond, dropped);
  const whole = Math.floor(n / perSecond);
  const fields = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60, n % perSecond];
  const [h, m, s, f] = fields.map((field) => String(field).padStart(2, '0'));
  return `${h}:${m}:${s}${dropped > 0 ? ';' : ':'}${f}`;
}
