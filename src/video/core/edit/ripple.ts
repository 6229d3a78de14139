/** Moves all that isn't on the main track to where its moment lies once parts of the timeline have gone. */
import { itemDur } from '../time';
import { VX } from '../vx';
import { moveMarkers } from './markers';
import { keptRanges, type Range, takeApart } from './pieces';

/**
 * Cuts these parts of the timeline out of the clips that run in step with the main track. What is left stays where it was
 * until `moveUp`.
 */
export function cutInStep(cuts: readonly Range[]): void {
  VX.ovl = VX.ovl.flatMap((clip) => {
    const { start } = clip;
    const length = itemDur(clip);
    const gone = cuts
      .map(([from, to]): Range => [Math.max(0, from - start), Math.min(length, to - start)])
      .filter(([from, to]) => to > from);
    if (!clip.inStep || clip.ramp || gone.length === 0) return [clip];
    const kept = keptRanges(length, gone);
    return takeApart(clip, kept).map((piece, i) => ({ ...piece, start: start + kept[i]![0] }));
  });
}

/** Texts that this leaves shorter than so many seconds go as well. */
export function moveUp(after: (t: number) => number, shortestText: number): void {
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
