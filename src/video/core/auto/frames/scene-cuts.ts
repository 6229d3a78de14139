/** Finding the moments at which the shot changes, from how much the colours change. */
import { type FrameSample, histDistance } from './frame-sample';

/** Samples on both sides with which a change is compared. */
const AROUND = 10;
const LEAST_CHANGE = 0.28;
/** A cut changes the colours more than all the movement around it. */
const OVER_USUAL = 3;
const LEAST_SHOT = 0.6;

function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? 0;
}

/** The places in the series right after a change of shot. */
export function findCuts(t: readonly number[], diff: readonly number[]): number[] {
  const cuts: number[] = [];
  let last = Number.NEGATIVE_INFINITY;
  for (let g = 1; g < diff.length; g++) {
    const change = diff[g]!;
    const usual = median(diff.slice(Math.max(1, g - AROUND), g + AROUND + 1));
    if (change <= Math.max(LEAST_CHANGE, OVER_USUAL * usual)) continue;
    if (change < diff[g - 1]! || change < (diff[g + 1] ?? 0)) continue;
    const time = (t[g - 1]! + t[g]!) / 2;
    if (time - last <= LEAST_SHOT) continue;
    cuts.push(g);
    last = time;
  }
  return cuts;
}

const MOST_HALVINGS = 10;
const LEAST_STEP = 0.12;
/** Of the whole change, this much must happen from one frame to the next; a fade spreads it over many. */
const PART_OF_CHANGE = 0.4;

/**
 * The time of the first frame of a new shot, which begins somewhere between two samples; none when the picture
 * changes slowly.
 */
export async function refineCut(
  probe: { readonly fps: number; at(t: number): Promise<Pick<FrameSample, 'hist'>> },
  ta: number,
  tb: number,
  ha: ArrayLike<number>,
  hb: ArrayLike<number>,
): Promise<number | null> {
  const frameAt = (t: number) => Math.floor(t * probe.fps + 1e-6);
  let [first, last] = [frameAt(ta), frameAt(tb)];
  let [before, after] = [ha, hb];
  for (let i = 0; i < MOST_HALVINGS && last - first > 1; i++) {
    const middle = (first + last) >> 1;
    // The middle of the frame, so that no rounding gives its neighbour.
    const { hist } = await probe.at((middle + 0.5) / probe.fps);
    if (histDistance(hist, ha) < histDistance(hist, hb)) [first, before] = [middle, hist];
    else [last, after] = [middle, hist];
  }
  const step = histDistance(before, after);
  return step >= Math.max(LEAST_STEP, PART_OF_CHANGE * histDistance(ha, hb)) ? (first + 1) / probe.fps : null;
}
