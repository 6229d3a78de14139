/** Moves all that isn't on the main track to where its moment lies once parts of that have gone. */
import { firstPlace } from '../../../shell';
import { isNarrated } from '../items';
import { itemDur, mainTrackEnd, transitionOverlap, v1Starts } from '../time';
import type { MainClip, OverlayClip, SoundItem, TextItem, VideoDocument } from '../types';
import { VX } from '../vx';
import {
  belongsBelow,
  followItem,
  followPicture,
  followText,
  goesAlong,
  tellLeftBehind,
} from './follow-picture';
import { moveMarkers } from './markers';
import type { Range } from './pieces';
import { runsOf, stretchesOf } from './stretches';

/** What an edit leaves of the main track, where it lies before: parts of clips, from each clip's start. */
export function partsLeft(
  kept: (clip: MainClip, length: number) => readonly Range[],
  project: VideoDocument = VX,
): Range[] {
  const starts = v1Starts(project);
  return project.v1.flatMap((clip, i) =>
    kept(clip, itemDur(clip)).map(([from, to]): Range => [starts[i]! + from, starts[i]! + to]),
  );
}

/** A moment of the timeline before an edit, and where it lies since. */
type Knot = readonly [before: number, now: number];

/**
 * Old times and new ones, now that only these parts are left; between two, time goes on evenly. Under a transition two
 * parts are seen at once: what lies over both keeps its order there. A moment that has gone lies where the next part begins.
 */
function knotsOf(parts: readonly Range[], end: number, project: VideoDocument): Knot[] {
  const starts = v1Starts(project);
  const knots: Knot[] = [[0, 0]];
  /** What a part shares with the one before, as it was or as it is. */
  const shared = (i: number) => {
    const [earlier, later] = [parts[i - 1], parts[i]];
    return earlier && later ? Math.max(earlier[1] - later[0], transitionOverlap(i - 1, project), 0) : 0;
  };
  for (const [i, [from, to]] of parts.entries()) {
    const start = starts[i]!;
    const [before, now] = knots.at(-1)!;
    const head = Math.max(shared(i), before - from, now - start);
    const length = to - from - shared(i + 1);
    if (head < length) knots.push([from + head, start + head], [from + length, start + length]);
  }
  knots.push([end, mainTrackEnd(project)]);
  return knots;
}

/** Less than this is rounding. */
const SAME = 1e-6;

function newTime(knots: readonly Knot[], t: number): number {
  const later = firstPlace(knots.length, (i) => knots[i]![0] > t);
  const [before, now] = knots[Math.max(0, later - 1)]!;
  const next = knots[Math.max(1, later)];
  const pace = next ? (next[1] - now) / (next[0] - before) : 1;
  return now + (t - before) * (Math.abs(pace - 1) < SAME ? 1 : pace);
}

/**
 * Call it when only these parts are left of a main track that ended at `end`. Texts that this leaves shorter than so many
 * seconds go as well. Answers where each moment lies since.
 */
export function followMainTrack(
  parts: readonly Range[],
  end: number,
  shortestText: number,
  project: VideoDocument = VX,
): (t: number) => number {
  const knots = knotsOf(parts, end, project);
  const after = (t: number) => newTime(knots, t);
  const stretches = stretchesOf(parts, end, project);
  let isBehind = false;
  const follow = <I extends OverlayClip | SoundItem>(item: I): I[] => {
    if ('fit' in item ? belongsBelow(item, project) : item.inStep) {
      const pieces = followItem(item, stretches, project);
      if (pieces) return pieces;
      isBehind = true;
    }
    // Linked sounds go by their clip.
    if (!('link' in item) || item.link === undefined) item.start = after(item.start);
    return [item];
  };
  project.ovl = project.ovl.flatMap(follow);
  project.audio = project.audio.flatMap(follow);
  if (isBehind) tellLeftBehind(project);
  project.texts = project.texts.flatMap((text) => {
    const start = after(text.start);
    const dur = after(text.start + text.dur) - start;
    if (dur < shortestText && dur < text.dur - SAME) return [];
    if (goesAlong(text)) return followText(text, stretches);
    if (Object.keys(text.kf).length > 0)
      text.kf = runsOf(text, text.start, text.start + text.dur, stretches)[0]?.kf ?? {};
    moveText(text, after);
    return [text];
  });
  moveMarkers(after, project);
  return after;
}

function moveText(text: TextItem, after: (t: number) => number): void {
  const start = after(text.start);
  const moved = (t: number) => Math.max(0, after(text.start + t) - start);
  const words = text.words?.map((word) => ({ ...word, s: moved(word.s), e: moved(word.e) }));
  Object.assign(text, { start, dur: moved(text.dur), ...(words && { words }) });
}

/**
 * Call it before the main track's transitions change, and its answer afterwards: the clips share more or less time then, and
 * titles, captions, sounds and markers stay with them. Those that go by a narrator stay where they are.
 */
export function followTransitions(project: VideoDocument = VX): () => void {
  const follow = followPicture(project);
  if (isNarrated(project)) return follow;
  const parts = partsLeft((_, length) => [[0, length]], project);
  const end = mainTrackEnd(project);
  return () => {
    const knots = knotsOf(parts, end, project);
    const after = (t: number) => newTime(knots, t);
    for (const clip of project.ovl) if (!belongsBelow(clip, project)) clip.start = after(clip.start);
    for (const sound of project.audio) if (sound.link === undefined) sound.start = after(sound.start);
    for (const text of project.texts) if (!goesAlong(text)) moveText(text, after);
    moveMarkers(after, project);
    follow();
  };
}
