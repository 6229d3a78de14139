/** Cuts many short parts out of main-track clips at once: pauses, filler words, deleted text. */
import { itemDur, timeAfterCuts, transitionOverlap, v1Starts } from '../time';
import type { MainClip, TimelineClip } from '../types';
import { VX } from '../vx';
import { keptRanges, type Range, takeApart } from './pieces';
import { cutInStep, moveUp } from './ripple';

/** Parts of main-track clips that are to go, in timeline seconds from the start of each clip. */
export interface CutPlan {
  it: TimelineClip;
  /** Where the clip starts on the timeline. */
  start: number;
  r: readonly (readonly [from: number, to: number])[];
}

/** A text that the cuts leave shorter than this goes with them. */
const SHORTEST_TEXT = 0.15;

/** All of a clip but what is kept, the rests that were too short among it. */
function goneRanges(length: number, kept: readonly Range[]): Range[] {
  const ends = [0, ...kept.flat(), length];
  return ends.flatMap((from, i) => (i % 2 === 0 && ends[i + 1]! > from ? [[from, ends[i + 1]!] as const] : []));
}

/** Ranges in order, those that touch as one, so that no moment is counted twice. */
function merged(ranges: readonly Range[]): [number, number][] {
  const result: [number, number][] = [];
  for (const [from, to] of [...ranges].sort(([a], [b]) => a - b)) {
    const last = result.at(-1);
    if (last && from <= last[1]) last[1] = Math.max(last[1], to);
    else result.push([from, to]);
  }
  return result;
}

/**
 * Cuts these parts out and moves everything after them up: captions with their words, overlays, sounds, markers.
 * Ramped and reversed clips are left whole. Answers the seconds removed; takes no undo step.
 */
export function applyCutPlan(plans: readonly CutPlan[]): number {
  const usable = plans
    .filter(({ it, r }) => !it.ramp && !it.rev && r.length > 0 && VX.v1.includes(it as MainClip))
    .map(({ it, start, r }) => {
      const length = itemDur(it);
      return { clip: it as MainClip, start, length, kept: keptRanges(length, r) };
    });
  const cuts = merged(
    usable.flatMap(({ start, length, kept }) =>
      goneRanges(length, kept).map(([from, to]): Range => [start + from, start + to]),
    ),
  );
  if (cuts.length === 0) return 0;
  const shorterTransitions = watchTransitions();
  for (const { clip, kept } of usable) replaceByPieces(clip, kept);
  cutInStep(cuts);
  const late = shorterTransitions();
  const after = timeAfterCuts(cuts);
  const lateBy = (t: number) => late.reduce((sum, { at, by }) => (t < at ? sum : sum + by), 0);
  moveUp((t) => after(t) + lateBy(t), SHORTEST_TEXT);
  return cuts.reduce((sum, [from, to]) => sum + to - from, 0) - lateBy(Infinity);
}

/**
 * A transition takes half of a clip at most, so one beside a cut may get shorter. Nothing that is spoken under it gets
 * lost, but all that follows comes that much later. Answers, after the cuts, where and by how much.
 */
function watchTransitions(): () => { at: number; by: number }[] {
  const starts = v1Starts();
  const before = VX.v1
    .map(({ tr }, i) => ({ tr, overlap: transitionOverlap(i), next: starts[i + 1] ?? 0 }))
    .filter(({ overlap }) => overlap > 0);
  return () =>
    before.flatMap(({ tr, overlap, next }) => {
      const i = VX.v1.findIndex((clip) => clip.tr === tr);
      const by = i < 0 ? 0 : overlap - transitionOverlap(i);
      return by > 1e-6 ? [{ at: next + overlap / 2, by }] : [];
    });
}

function replaceByPieces(clip: MainClip, kept: readonly Range[]): void {
  const pieces = takeApart(clip, kept).map((piece, i): MainClip => {
    const last = i === kept.length - 1;
    return { ...piece, tr: last ? clip.tr : { type: 'none', dur: 0.6 } };
  });
  VX.v1.splice(VX.v1.indexOf(clip), 1, ...pieces);
}
