/** Where each moment of the timeline lies once the main track has changed. */
import { firstPlace } from '../../../shell';
import { SHORTEST_PIECE } from './pieces';
import { type Shift, timeIn } from './shifts';

/** Less than this is rounding. */
const SAME = 1e-6;

export interface Times {
  /** Where a moment lies now. One that has gone lies where the next part begins. */
  after(t: number): number;
  /** How long what lay between two moments lasts now, without what came between. */
  lasting(from: number, to: number): number;
  /** How many of its seconds are still there. */
  left(from: number, to: number): number;
  /** Most of what lay between two moments: from which of them on it goes on without a break, where, and for how long. */
  most(from: number, to: number): { from: number; start: number; length: number };
  /** Parts have changed places. */
  isReordered: boolean;
  /** The same as shifts that follow each other and play as fast as they did, for sounds. */
  heard: readonly Shift[];
}

/** A part of the old timeline that is still there, and the place of each of its moments. */
interface Part {
  from: number;
  to: number;
  at: (t: number) => number;
  isSteady: boolean;
  /** What it shared with the part before, as it was and as it is, and with the next one. */
  head: [was: number, is: number];
  tail: [was: number, is: number];
}

/** What lies over a clip goes by its pictures only where it got shorter or longer: a slipped clip keeps its titles. */
function partsOf(shift: Shift): Part[] {
  const { start, end, moved } = shift;
  let { from, to } = shift;
  const shared = () => ({ head: [0, 0], tail: [0, 0] }) as Pick<Part, 'head' | 'tail'>;
  if (from === to || shift.isCopy) return [];
  const by = Math.abs(end - start - (to - from)) < SAME ? start - from : moved;
  if (typeof by === 'number') {
    [from, to] = [Math.max(from, start - by), Math.min(to, end - by)];
    if (to - from > SAME) return [{ from, to, at: (t) => t + by, isSteady: true, ...shared() }];
    [from, to] = [shift.from, shift.to];
  }
  const isForward = typeof moved !== 'number' && timeIn(shift, to) > timeIn(shift, from);
  const evenly = (t: number) => start + ((t - from) * (end - start)) / (to - from);
  return [{ from, to, at: isForward ? moved : evenly, isSteady: false, ...shared() }];
}

const middle = ({ from, to }: Part, at = (t: number) => t) => at(from) + at(to);

/**
 * Under a transition two clips are seen at once. What lay there keeps its order as long as these two follow each other; else it
 * belongs to the one that was coming in.
 */
function shareOut(parts: readonly Part[], cuts: readonly number[]): Part[] {
  const order = [...parts].sort((one, other) => middle(one, one.at) - middle(other, other.at));
  for (const [i, part] of parts.entries()) {
    const cut = cuts[firstPlace(cuts.length, (k) => cuts[k]! > part.from + SAME)] ?? Infinity;
    const next = parts[i + 1];
    const place = next && next.from < cut + SAME ? next.at(next.from) : -Infinity;
    const isBeside = place > part.at(part.from) - SAME && place < part.at(part.to) + SAME;
    if (!isBeside) part.to = Math.min(part.to, cut);
  }
  const share = (list: readonly Part[], which: 0 | 1, place: (part: Part, t: number) => number) => {
    for (const [i, next] of list.entries()) {
      const part = list[i - 1];
      if (!part) continue;
      const [end, begin] = [place(part, part.to), place(next, next.from)];
      if (end <= begin) continue;
      const half = (Math.max(place(part, part.from), begin) + Math.min(end, place(next, next.to))) / 2;
      part.tail[which] = 2 * (end - half);
      next.head[which] = 2 * (half - begin);
    }
  };
  share(parts, 0, (_, t) => t);
  share(order, 1, ({ at }, t) => at(t));
  return order;
}

/** Seconds of the old timeline and of the new one between which time goes on evenly. */
interface Run {
  from: number;
  to: number;
  start: number;
  end: number;
}

/** A speed ramp is followed in so many steps. */
const RAMP_STEPS = 256;

function runsIn({ from, to, at, isSteady, head, tail }: Part): Run[] {
  const [first, last] = [from + head[0] / 2, to - tail[0] / 2];
  const [start, end] = [at(from) + head[1] / 2, at(to) - tail[1] / 2];
  const [begin, stop] = [from + Math.max(...head), to - Math.max(...tail)];
  const steps = isSteady ? 0 : RAMP_STEPS;
  const between = Array.from({ length: steps }, (_, i) => begin + ((stop - begin) * (i + 1)) / (steps + 1));
  const exact = (begin < stop ? [begin, ...between, stop] : []).map((t) => [t, at(t)]);
  const points = [[first, start], ...exact, [last, end]];
  return points.slice(1).flatMap(([t, place], i): Run[] => {
    const [from, start] = points[i]!;
    // What a clip with a ramp no longer shows lies at its edge.
    return place! - start! > SAME ? [{ from: from!, to: t!, start: start!, end: place! }] : [];
  });
}

/** `cuts` is where the clips of the main track began before. */
export function timesSince(shifts: readonly Shift[], cuts: readonly number[]): Times {
  const parts = shifts.flatMap(partsOf).sort((one, other) => middle(one) - middle(other));
  const order = shareOut(parts, cuts);
  const runs = parts.flatMap(runsIn).sort((one, other) => one.from - other.from);
  const sums = [[0, 0]];
  for (const { from, to, start, end } of runs) {
    const [lasting, left] = sums.at(-1)!;
    sums.push([lasting! + end - start, left! + to - from]);
  }
  const later = (t: number) => firstPlace(runs.length, (i) => runs[i]!.from > t + SAME);
  const paceOf = ({ from, to, start, end }: Run) => (to === Infinity ? 1 : (end - start) / (to - from));
  /** Within a frame of a cut at which something else comes now, a moment belongs to the next clip. */
  const own = (t: number) => {
    const i = later(t);
    const [run, next] = [runs[i - 1], runs[i]];
    const isTorn = run && next && Math.abs(next.start - run.end) > SAME;
    return isTorn && next.from - t < SHORTEST_PIECE ? next.from : t;
  };
  const upTo = (t: number, which: 0 | 1) => {
    const i = later(t);
    const run = runs[i - 1];
    if (!run) return 0;
    const part = Math.min(t, run.to) - run.from;
    return sums[i - 1]![which]! + part * (which === 0 ? paceOf(run) : 1);
  };
  const after = (t: number) => {
    const time = own(t);
    const i = later(time);
    const [run, next] = [runs[i - 1], runs[i]];
    if (run && (time < run.to - SAME || !next)) return Math.max(0, run.start + (time - run.from) * paceOf(run));
    return next ? next.start : time;
  };
  const lasting = (from: number, to: number) => upTo(to, 0) - upTo(own(from), 0);
  return {
    after,
    lasting,
    most(from, to) {
      let most = { from, start: after(from), length: 0 };
      let part = most;
      for (let i = Math.max(0, later(from) - 1); i < runs.length && runs[i]!.from < to; i++) {
        const run = runs[i]!;
        if (run.to < from + SAME) continue;
        const first = Math.max(from, run.from);
        const start = run.start + (first - run.from) * paceOf(run);
        if (Math.abs(start - part.start - part.length) > SAME) part = { from: first, start, length: 0 };
        part.length += (Math.min(to, run.to) - first) * paceOf(run);
        if (part.length > most.length) most = part;
      }
      return most;
    },
    left: (from, to) => upTo(to, 1) - upTo(own(from), 1),
    isReordered: order.some((part, i) => i > 0 && middle(part) < middle(order[i - 1]!)),
    // Nobody is interrupted at his first word: a transition belongs to the clip that comes in.
    heard: order.map(({ from, to, at, tail }): Shift => {
      const moved = at(from) - from;
      const last = to - Math.max(...tail);
      return { from, to: last, start: from + moved, end: Math.min(last + moved, at(to) - tail[1]), moved };
    }),
  };
}
