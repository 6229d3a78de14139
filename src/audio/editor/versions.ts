/** Where the sound of an earlier version of the clip has gone, for whoever holds a copy of that. */
import type { SampleRange } from '../dsp';
import type { MarkerWays } from './remap-markers';

/** One state of the clip. As it was opened, it comes from none. */
export interface ClipVersion {
  readonly from?: { readonly version: ClipVersion; readonly ways: MarkerWays };
}

type Place = (sample: number) => number | null;

/** Back to the clip as it was opened. */
function lineOf(version: ClipVersion): ClipVersion[] {
  const line = [version];
  for (let { from } = version; from; from = from.version.from) line.push(from.version);
  return line;
}

/** Where samples of one version lie in another; none where these are of different clips. */
export function wayBetween(version: ClipVersion, other: ClipVersion): Place | null {
  const [back, on] = [lineOf(version), lineOf(other)];
  const known = new Set(on);
  const shared = back.findIndex((one) => known.has(one));
  if (shared < 0) return null;
  const steps = [
    ...back.slice(0, shared).map(({ from }) => from!.ways.back),
    ...on
      .slice(0, on.indexOf(back[shared]!))
      .reverse()
      .map(({ from }) => from!.ways.on),
  ];
  return (sample) => steps.reduce<number | null>((at, step) => (at === null ? null : step(at)), sample);
}

/** Nothing shorter that is left alone between two cuts can be heard. */
const STEP = 256;

/** The first sample on the way from one to the other that has a place, with that. */
function firstPlaced(place: Place, from: number, to: number): readonly [sample: number, at: number] | null {
  const way = Math.sign(to - from) || 1;
  const look = (sample: number) => {
    const at = place(sample);
    return at === null ? null : ([sample, at] as const);
  };
  let found = look(from);
  for (let lost = from; !found && lost !== to; ) {
    const next = way > 0 ? Math.min(to, lost + STEP) : Math.max(to, lost - STEP);
    found = look(next);
    for (let sample = next - way; found && sample !== lost; sample -= way) {
      const nearer = look(sample);
      if (!nearer) break;
      found = nearer;
    }
    lost = next;
  }
  return found;
}

/** What became of the samples [a, b); nothing when they were all cut out. */
export function partAfter(place: Place, { a, b }: SampleRange): SampleRange | null {
  const first = firstPlaced(place, a, b - 1);
  const last = firstPlaced(place, b - 1, a);
  return first && last && last[1] >= first[1] ? { a: first[1], b: last[1] + 1 } : null;
}

/**
 * By how many samples the clip begins later than that version did; less than nothing where something was put before it.
 * `length` is that of the clip by now.
 */
export function beginsLater(version: ClipVersion, now: ClipVersion, length: number): number {
  const place = wayBetween(now, version);
  const first = place && firstPlaced(place, 0, length - 1);
  return first ? first[1] - first[0] : 0;
}
