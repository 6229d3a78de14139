/** Where the faces of a clip are at any time, from what was seen at some times. */
import { clamp, firstPlace } from '../../../shell';
import { type FaceBlurTrack, type TimelineClip, type VideoDocument, VX, valuesOf } from '../../core';

/** Left, top, width and height in the whole picture, 0 to 1. */
export type FaceBox = readonly [x: number, y: number, w: number, h: number];

/** How far a face gets from one look to the next, at most. */
const REACH = 0.2;

const centre = ([x, y, w, h]: FaceBox) => [x + w / 2, y + h / 2] as const;

function distance(one: FaceBox, other: FaceBox): number {
  const [[ax, ay], [bx, by]] = [centre(one), centre(other)];
  return Math.hypot(ax - bx, ay - by);
}

/** The place of the same face among others; -1 when it isn't there. */
function same(face: FaceBox, others: readonly FaceBox[]): number {
  let best = -1;
  let least = REACH;
  for (const [i, other] of others.entries()) {
    const away = distance(face, other);
    if (away < least) [best, least] = [i, away];
  }
  return best;
}

/** Looks for which a face is waited for while others are seen: as many as it was there for, within these limits. */
const LEAST_WAIT = 4;
const MOST_WAIT = 16;
/** So many looks before the first face, it is taken to be there already. */
const BEFORE_FIRST = 4;

/**
 * Faces are missed when they turn away or something passes them. They then stay where they were last seen: while others
 * are seen for a moment, and as long as it takes when there is nobody.
 */
export function withoutGaps(looks: readonly (readonly FaceBox[])[]): (readonly FaceBox[])[] {
  let known: { box: FaceBox; seen: number; missed: number }[] = [];
  const filled = looks.map((boxes): readonly FaceBox[] => {
    const fresh = [...boxes];
    known = known.flatMap((face) => {
      const at = same(face.box, fresh);
      if (at >= 0) return { box: fresh.splice(at, 1)[0]!, seen: face.seen + 1, missed: 0 };
      if (boxes.length === 0) return face;
      const isAwaited = face.missed < clamp(face.seen, LEAST_WAIT, MOST_WAIT);
      return isAwaited ? { ...face, missed: face.missed + 1 } : [];
    });
    known.push(...fresh.map((box) => ({ box, seen: 1, missed: 0 })));
    return known.map(({ box }) => box);
  });
  const first = filled.findIndex(({ length }) => length > 0);
  return filled.map((boxes, k) => (k < first && k >= first - BEFORE_FIRST ? filled[first]! : boxes));
}

/** For `frames` of a `FaceBlurTrack`. */
export function packFaces(looks: readonly (readonly FaceBox[])[]): Float32Array {
  return Float32Array.from(looks.flatMap((boxes, k) => boxes.flatMap((box) => [k, ...box])));
}

const FIELDS = 5;

/** The place of the first face of a look, or of the next that has one. */
function placeOf(frames: ArrayLike<number>, look: number): number {
  return firstPlace(Math.floor(frames.length / FIELDS), (i) => frames[FIELDS * i]! >= look);
}

function boxesAt(frames: ArrayLike<number>, look: number): FaceBox[] {
  const boxes: FaceBox[] = [];
  for (let at = FIELDS * placeOf(frames, look); frames[at] === look; at += FIELDS) {
    boxes.push([frames[at + 1]!, frames[at + 2]!, frames[at + 3]!, frames[at + 4]!]);
  }
  return boxes;
}

/** So far from one look to the next, in sizes of the face, a cover that glides along may come too late. */
const LEAP = 0.25;

function isFar(one: FaceBox, other: FaceBox): boolean {
  return one.some((value, i) => Math.abs(value - other[i]!) > LEAP * one[i % 2 === 0 ? 2 : 3]!);
}

/** One pace is that of the other when it is no more than so many times as fast. */
const MOST_FASTER = 3;

/** Whether a step goes on with the movement of the one before or after it: then it is no cut to somebody else. */
function isOneMovement([ax, ay]: readonly [number, number], [bx, by]: readonly [number, number]): boolean {
  const [fast, slow] = [Math.hypot(ax, ay), Math.hypot(bx, by)].sort((a, b) => b - a) as [number, number];
  return fast < MOST_FASTER * slow && ax * bx + ay * by > 0.5 * fast * slow;
}

const stepBetween = (one: FaceBox, other: FaceBox) => {
  const [[ax, ay], [bx, by]] = [centre(one), centre(other)];
  return [bx - ax, by - ay] as const;
};

const EVERYTHING: FaceBox = [0, 0, 1, 1];

/** The faces at a time of the source. What nobody has looked through, since the clip became longer, is covered whole. */
export function facesAt(
  clip: { readonly faces?: FaceBlurTrack },
  sourceTime: number,
  project: VideoDocument = VX,
): FaceBox[] {
  const { faces } = clip;
  if (!faces?.on) return [];
  const frames = valuesOf(faces.frames, project);
  // Somebody is covered in the last look, too.
  const last = frames[frames.length - FIELDS];
  // What was found got lost, as in a damaged file.
  if (last === undefined) return [EVERYTHING];
  const n = (sourceTime - faces.t0) * faces.fps;
  // Photos have one look, for all times.
  if (last > 0 && (n < -1 || n > last + 1)) return [EVERYTHING];
  const look = clamp(Math.floor(n), 0, last);
  const part = clamp(n - look, 0, 1);
  const now = boxesAt(frames, look);
  const next = boxesAt(frames, Math.min(look + 1, last));
  const claimed = new Set<number>();
  /** A face that runs through the picture has a cover that glides with it, of one size. */
  const runs = (box: FaceBox, then: FaceBox) => {
    if (Math.max(then[2] / box[2], box[2] / then[2]) > 1 + LEAP) return false;
    const step = stepBetween(box, then);
    const [before, after] = [boxesAt(frames, look - 1), boxesAt(frames, look + 2)];
    const [from, to] = [before[same(box, before)], after[same(then, after)]];
    return Boolean(
      (from && isOneMovement(stepBetween(from, box), step)) ||
        (to && isOneMovement(step, stepBetween(then, to))),
    );
  };
  const shown = now.flatMap((box) => {
    const at = same(box, next);
    if (at < 0) return [box];
    claimed.add(at);
    const then = next[at]!;
    const between = box.map((value, i) => value + (then[i]! - value) * part) as unknown as FaceBox;
    // After a cut the face is at once where it is seen next.
    return part > 0 && isFar(box, then) && !runs(box, then) ? [box, between, then] : [between];
  });
  // A face that comes into the picture is there before it is first looked at.
  return part > 0 ? [...shown, ...next.filter((_, i) => !claimed.has(i))] : shown;
}

/** Whether the clip now shows more than was looked through. */
export function showsMore(clip: TimelineClip, project: VideoDocument = VX): boolean {
  return [clip.in, clip.out].some((t) => facesAt(clip, t, project).includes(EVERYTHING));
}
