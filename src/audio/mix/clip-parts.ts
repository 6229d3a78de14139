/** Which part of a track's sound is a clip of the audio editor: what is changed there comes back to that place. */
import type { Channels, SampleRange } from '../dsp';

export interface ClipPart extends SampleRange {
  /** What the clip is called wherever copies of it are. */
  key: string;
  /** Tells which version of the clip it is. */
  sign: string;
}

/** By the sound, so that takes, copies and steps of the history keep theirs. */
const parts = new WeakMap<Channels, ClipPart>();

export const clipPart = (ch: Channels): ClipPart | undefined => parts.get(ch);

export function noteClipPart(ch: Channels, part: ClipPart | undefined): void {
  const isInside = part && part.a < part.b && part.b <= (ch[0]?.length ?? 0);
  if (isInside) parts.set(ch, part);
}
