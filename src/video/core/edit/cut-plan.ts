/** Cuts many short parts out of main-track clips at once: pauses, filler words, deleted text. */
import { itemDur, mainTrackEnd, v1Starts } from '../time';
import type { MainClip, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { asItWas } from './along';
import { moveOthers } from './move-others';
import { keptRanges, type Range, takeApart } from './pieces';
import { shiftsOf } from './shifts';

/** Parts of main-track clips that are to go, in timeline seconds from the start of each clip. */
export interface CutPlan {
  it: TimelineClip;
  /** Where the clip starts on the timeline. */
  start: number;
  r: readonly (readonly [from: number, to: number])[];
}

/** A text that the cuts leave shorter than this goes with them. */
const SHORTEST_TEXT = 0.15;

/**
 * Cuts these parts out and moves everything after them up: captions with their words, overlays, sounds, markers.
 * Ramped and reversed clips are left whole. Answers the seconds removed; takes no undo step.
 */
export function applyCutPlan(plans: readonly CutPlan[], project: VideoDocument = VX): number {
  const usable = new Map(
    plans
      .filter(({ it, r }) => !it.ramp && !it.rev && r.length > 0 && project.v1.includes(it as MainClip))
      .map(({ it, r }) => [it as MainClip, keptRanges(itemDur(it), r)]),
  );
  if (usable.size === 0) return 0;
  const starts = v1Starts(project);
  const parts = project.v1.flatMap((clip, i) =>
    (usable.get(clip) ?? [[0, itemDur(clip)]]).map(([from, to]): Range => [starts[i]! + from, starts[i]! + to]),
  );
  const before = asItWas(project);
  const { end } = before;
  for (const [clip, kept] of usable) replaceByPieces(clip, kept, project);
  moveOthers(shiftsOf(parts, end, project), starts, { before, shortestText: SHORTEST_TEXT }, project);
  return end - mainTrackEnd(project);
}

function replaceByPieces(clip: MainClip, kept: readonly Range[], project: VideoDocument): void {
  const pieces = takeApart(clip, kept, project).map((piece, i): MainClip => {
    const last = i === kept.length - 1;
    return { ...piece, tr: last ? clip.tr : { type: 'none', dur: 0.6 } };
  });
  project.v1.splice(project.v1.indexOf(clip), 1, ...pieces);
}
