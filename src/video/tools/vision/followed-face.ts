/** Which of the faces in a picture a cut to another shape follows. */
import type { FaceBox } from './face-track';

export interface FoundFace {
  box: FaceBox;
  /** How sure it is a face, 0 to 1. */
  sure: number;
}

/** Two boxes are the same face when they share so much of the smaller one. */
const SHARED = 0.3;

export function isSameFace([ax, ay, aw, ah]: FaceBox, [bx, by, bw, bh]: FaceBox): boolean {
  const across = Math.min(ax + aw, bx + bw) - Math.max(ax, bx);
  const down = Math.min(ay + ah, by + bh) - Math.max(ay, by);
  return across > 0 && down > 0 && across * down > SHARED * Math.min(aw * ah, bw * bh);
}

/** Finds that are so much less sure than the best one may be drums and lamps. */
const AS_SURE = 0.12;

/** From one look to the next, a face hardly becomes so many times as large. */
const MOST_LARGER = 3;

const sizeOf = ([, , w, h]: FaceBox) => w * h;

function isStill(last: FaceBox, box: FaceBox): boolean {
  const larger = sizeOf(box) / sizeOf(last);
  return isSameFace(last, box) && larger < MOST_LARGER && larger > 1 / MOST_LARGER;
}

/** The largest face of those that surely are some; the one that was followed `last`, where it is still among them. */
export function followedFace(found: readonly FoundFace[], last: FaceBox | null): FaceBox | null {
  const surest = Math.max(...found.map(({ sure }) => sure));
  const faces = found.filter(({ sure }) => sure > surest - AS_SURE).map(({ box }) => box);
  const known = faces.find((box) => last && isStill(last, box));
  return known ?? faces.sort((a, b) => sizeOf(b) - sizeOf(a))[0] ?? null;
}
