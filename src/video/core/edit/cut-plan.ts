/** Cuts many short parts out of main-track clips at once: pauses, filler words, deleted text. */
import { itemDur, mainTrackEnd } from '../time';
import type { MainClip, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { keptRanges, type Range, takeApart } from './pieces';
import { followMainTrack, partsLeft } from './ripple';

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
  const parts = partsLeft((clip, length) => usable.get(clip) ?? [[0, length]], project);
  const end = mainTrackEnd(project);
  for (const [clip, kept] of usable) replaceByPieces(clip, kept, project);
  followMainTrack(parts, end, SHORTEST_TEXT, project);
  return end - mainTrackEnd(project);
}

function replaceByPieces(clip: MainClip, kept: readonly Range[], project: VideoDocument): void {
  const pieces = takeApart(clip, kept, project).map((piece, i): MainClip => {
    const last = i === kept.length - 1;
    return { ...piece, tr: last ? clip.tr : { type: 'none', dur: 0.6 } };
  });
  project.v1.splice(project.v1.indexOf(clip), 1, ...pieces);
}
