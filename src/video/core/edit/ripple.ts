/** Moves all that isn't on the main track to where its moment lies once parts of the timeline have gone. */
import { VX } from '../vx';
import { moveMarkers } from './markers';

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
