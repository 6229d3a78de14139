/** Moves all that isn't on the main track to where its moment lies once parts of that have gone. */
import { itemDur, mainTrackEnd, transitionOverlap, v1Starts } from '../time';
import type { MainClip, OverlayClip, SoundItem } from '../types';
import { VX } from '../vx';
import { moveMarkers } from './markers';
import { keptRanges, type Range, takeApart } from './pieces';

/** What an edit leaves of the main track, where it lies before: parts of clips, from each clip's start. */
export function partsLeft(kept: (clip: MainClip, length: number) => readonly Range[]): Range[] {
  const starts = v1Starts();
  return VX.v1.flatMap((clip, i) =>
    kept(clip, itemDur(clip)).map(([from, to]): Range => [starts[i]! + from, starts[i]! + to]),
  );
}

/**
 * From old times to new ones, now that only these parts are left. Under a transition two parts are seen at once: each
 * counts up to its middle. A moment that has gone lies where the next part begins.
 */
function newTimes(parts: readonly Range[], end: number): (t: number) => number {
  const starts = v1Starts();
  const knots: [before: number, now: number][] = [[0, 0]];
  /** Half of the transition before a part, as it was or as it is. */
  const half = (i: number) => {
    const [earlier, later] = [parts[i - 1], parts[i]];
    return earlier && later ? Math.max(earlier[1] - later[0], transitionOverlap(i - 1), 0) / 2 : 0;
  };
  for (const [i, [from, to]] of parts.entries()) {
    const start = starts[i]!;
    const [before, now] = knots.at(-1)!;
    const head = Math.max(half(i), before - from, now - start);
    const length = to - from - half(i + 1);
    if (head < length) knots.push([from + head, start + head], [from + length, start + length]);
  }
  knots.push([end, mainTrackEnd()]);
  return (t) => {
    let low = 0;
    let high = knots.length;
    while (high - low > 1) {
      const middle = (low + high) >> 1;
      if (knots[middle]![0] <= t) low = middle;
      else high = middle;
    }
    const [before, now] = knots[low]!;
    const next = knots[low + 1];
    const pace = next ? (next[1] - now) / (next[0] - before) : 1;
    return now + (t - before) * (Math.abs(pace - 1) < 1e-6 ? 1 : pace);
  };
}

/** Cuts what has gone out of the clips and sounds that run in step with the main track. What is left of them stays where it was. */
function cutInStep(parts: readonly Range[], end: number): void {
  const gone: Range[] = [];
  let reached = 0;
  for (const [from, to] of [...parts, [end, end] as const]) {
    if (from - reached > 1e-6) gone.push([reached, from]);
    reached = Math.max(reached, to);
  }
  const cut = <I extends OverlayClip | SoundItem>(item: I): I[] => {
    const { start } = item;
    const length = itemDur(item);
    const cuts = gone
      .map(([from, to]): Range => [Math.max(0, from - start), Math.min(length, to - start)])
      .filter(([from, to]) => to > from);
    if (!item.inStep || ('ramp' in item && item.ramp) || cuts.length === 0) return [item];
    const kept = keptRanges(length, cuts);
    return takeApart(item, kept).map((piece, i) => ({ ...piece, start: start + kept[i]![0] }));
  };
  VX.ovl = VX.ovl.flatMap(cut);
  VX.audio = VX.audio.flatMap(cut);
}

/**
 * Call it when only these parts are left of a main track that ended at `end`. Texts that this leaves shorter than so many
 * seconds go as well.
 */
export function followMainTrack(parts: readonly Range[], end: number, shortestText: number): void {
  cutInStep(parts, end);
  moveUp(newTimes(parts, end), shortestText);
}

function moveUp(after: (t: number) => number, shortestText: number): void {
  VX.texts = VX.texts.filter((text) => {
    const start = after(text.start);
    const dur = after(text.start + text.dur) - start;
    if (dur < shortestText && dur < text.dur - 1e-6) return false;
    if (text.words) {
      const moved = (t: number) => Math.max(0, after(text.start + t) - start);
      text.words = text.words.map((word) => ({ ...word, s: moved(word.s), e: moved(word.e) }));
    }
    Object.assign(text, { start, dur });
    return true;
  });
  for (const clip of VX.ovl) clip.start = after(clip.start);
  for (const sound of VX.audio) {
    if (sound.link === undefined && sound.start > 0) sound.start = after(sound.start);
  }
  moveMarkers(after);
  if (VX.inPt !== null) VX.inPt = after(VX.inPt);
  if (VX.outPt !== null) VX.outPt = after(VX.outPt);
}
