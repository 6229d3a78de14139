/** How many pictures a second a video was filmed with. */
import { median } from '../../../../shell';
import { FRAME_RATES } from '../../time';
import type { MediaRecord } from '../../types';
import { packetsOf } from './frame-source';

const USUAL = 30;
/** So many pictures tell it to a part of a thousandth. */
const ENOUGH = 240;
/** In seconds; nearer ones are the same picture twice. */
const SHORTEST = 0.004;
/** Files that round their times to milliseconds miss a usual rate by less. */
const SAME = 0.0005;

/**
 * Phones leave out pictures in the dark, and screens that stand still send none: what counts is the usual distance between
 * two.
 */
export function rateOfTimes(given: readonly number[]): number {
  const times = given.toSorted((a, b) => a - b);
  const steps = times.slice(1).map((time, i) => time - times[i]!);
  const typical = median(steps.filter((step) => step > SHORTEST));
  if (!typical) return USUAL;
  const count = steps.reduce((sum, step) => sum + Math.round(step / typical), 0);
  const rate = count / (times.at(-1)! - times[0]!);
  return FRAME_RATES.find(([known]) => Math.abs(rate / known - 1) < SAME)?.[0] ?? rate;
}

/** The rate from a moment on. */
export async function pictureRate(media: MediaRecord, from = 0): Promise<number> {
  const packets = await packetsOf(media).catch(() => null);
  if (!packets) return USUAL;
  const times: number[] = [];
  for await (const { time } of packets.from(from)) if (times.push(time) >= ENOUGH) break;
  return rateOfTimes(times);
}
