/** Finding the moments at which the shot changes, from how much the colours change. */
import { median } from '../../../../shell';
import { type FrameSample, histDistance } from './frame-sample';

/** By what a change of shot stands out among the changes around it. */
export interface Clue {
  readonly of: 'diff' | 'motion';
  readonly least: number;
  /** How many times the usual change. */
  readonly overUsual: number;
}

/** For samples that aren't looked at any closer. */
export const ROUGH_CLUES: readonly Clue[] = [{ of: 'diff', least: 0.1, overUsual: 5 }];
/**
 * Brightness tells dark and similar scenes apart, colours those that are equally bright. Quick movements stand out among
 * samples as well, but not from one frame to the next.
 */
export const CLUES: readonly Clue[] = [
  { of: 'motion', least: 0.03, overUsual: 3 },
  { of: 'diff', least: 0.28, overUsual: 3 },
];

/** Samples on both sides with which a change is compared. */
const AROUND = 10;

/** The places in the series right after what may be a change of shot. */
export function findCuts(
  series: Readonly<Record<Clue['of'], readonly number[]>>,
  clues: readonly Clue[],
): number[] {
  const standsOut =
    (g: number) =>
    ({ of, least, overUsual }: Clue) => {
      const changes = series[of];
      const change = changes[g]!;
      const usual = median(changes.slice(Math.max(1, g - AROUND), g + AROUND + 1));
      if (change <= Math.max(least, overUsual * usual)) return false;
      return change >= changes[g - 1]! && change >= (changes[g + 1] ?? 0);
    };
  return [...series.diff.keys()].filter((g) => g > 0 && clues.some(standsOut(g)));
}

const LEAST_SHOT = 0.6;

/** The cuts without those that follow the one before too soon. */
export function spaced(cuts: readonly number[]): number[] {
  const kept: number[] = [];
  for (const t of cuts) if (t - (kept.at(-1) ?? -Infinity) > LEAST_SHOT) kept.push(t);
  return kept;
}

/** A frame, and how much the picture changed with it. */
export interface Step extends Readonly<Record<Clue['of'], number>> {
  readonly t: number;
}

/** Seconds before and after a cut in which no other frame changes nearly as much as the first one of the new shot. */
export const CALM = 0.3;
/** The time of the frame between two moments that begins a new shot; none where the picture only moves or fades. */
export function sharpStep(steps: readonly Step[], from: number, to: number): number | null {
  const between = steps.filter(({ t }) => t > from && t <= to);
  for (const { of, least, overUsual } of CLUES) {
    const most = Math.max(...between.map((step) => step[of]));
    const sharpest = between.find((step) => step[of] === most);
    if (!sharpest || most <= least) continue;
    const others = steps.filter((step) => step !== sharpest && Math.abs(step.t - sharpest.t) <= CALM);
    if (others.every((step) => overUsual * step[of] < most)) return sharpest.t;
  }
  return null;
}

const MOST_HALVINGS = 10;
const LEAST_STEP = 0.05;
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
