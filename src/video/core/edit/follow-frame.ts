/** What is hidden in a clip's picture stays hidden where the frame gets another shape, or the clip another place in it. */
import { clamp } from '../../../shell';
import { vOutSize } from '../frame-size';
import { edit } from '../project/undo';
import { type Affine, adjustBox, clipTransform, inverse, through } from '../render';
import { followsBelow, moveInFrame, type FramePlace as Place } from '../tables';
import { itemDur, kfValue, v1At, v1Starts } from '../time';
import type { Keyframe, OverlayClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { arrangeTexts } from './arrange-texts';
import { keepInFrame } from './follow-frame-clips';
import { isCover } from './follow-picture';
import { type Range, SHORTEST_PIECE, takeApart } from './pieces';

/** A document, and where its clips start: a path asks for thousands of moments. */
interface Scene {
  project: VideoDocument;
  starts: readonly number[];
}

const sceneOf = (project: VideoDocument): Scene => ({ project, starts: v1Starts(project) });

const frameOf = ({ project }: Scene) => vOutSize('1080', project.aspect);

/** The side of the whole picture in pixels, as if it were a square. */
const scaleOf = ([a, b, c, d]: Affine) => Math.sqrt(Math.abs(a * d - b * c));

/** How the picture below a cover is drawn at a time inside that; none where there is nothing to see of it. */
function pictureBelow(cover: OverlayClip, t: number, scene: Scene): Affine | null {
  const { project, starts } = scene;
  const { a, b } = v1At(cover.start + t, starts, project);
  // Each clip of a transition has a cover of its own.
  const isOwn = b && b.i === v1At(cover.start + itemDur(cover) / 2, starts, project).a?.i;
  const seen = isOwn ? b : a;
  const drawn = seen && clipTransform(seen.c, seen.local, ...frameOf(scene), project);
  // A clip that pops up begins as less than a pixel, which says nothing of places in it.
  return drawn && scaleOf(drawn) > 1 ? drawn : null;
}

/** Two documents that differ in where their pictures lie. */
interface Change {
  before: Scene;
  now: Scene;
}

/** What happened to the picture below a cover: how much larger it is, and where the middle of the frame has gone. */
function shiftAt(
  cover: OverlayClip,
  t: number,
  { before, now }: Change,
): [growth: number, x: number, y: number] {
  const [old, picture] = [pictureBelow(cover, t, before), pictureBelow(cover, t, now)];
  if (!old || !picture) return [1, 0.5, 0.5];
  const [[width, height], [newWidth, newHeight]] = [frameOf(before), frameOf(now)];
  const [x, y] = through(picture, ...through(inverse(old), width / 2, height / 2));
  return [scaleOf(picture) / scaleOf(old), x / newWidth, y / newHeight];
}

/** Where a place in the frame has gone with the picture below, in pixels. */
function placeSince(
  layer: OverlayClip,
  t: number,
  { before, now }: Change,
  x: number,
  y: number,
): Place | null {
  const [old, picture] = [pictureBelow(layer, t, before), pictureBelow(layer, t, now)];
  return old && picture ? through(picture, ...through(inverse(old), x, y)) : null;
}

/** How often a steadied picture is moved. */
const STEPS_EACH_SECOND = 20;

/**
 * The times at which a layer without a path is moved. What lay still over a picture that was held still goes with that when it
 * shakes again; over one that is held still from now on, it lies where it was in the mean.
 */
function timesOf(layer: OverlayClip, { before, now }: Change): { times: number[]; isPath: boolean } {
  const length = itemDur(layer);
  const [was, is] = [before, now].map(({ project, starts }) => {
    return Boolean(v1At(layer.start + length / 2, starts, project).a?.c.stab?.on);
  });
  if (was === is) return { times: [length / 2], isPath: false };
  const steps = Math.ceil(length * STEPS_EACH_SECOND);
  return { times: Array.from({ length: steps + 1 }, (_, i) => (length * i) / steps), isPath: was === true };
}

const mean = (places: readonly Place[]): Place => {
  const [x, y] = places.reduce(([x, y], place) => [x + place[0], y + place[1]], [0, 0]);
  return [x / places.length, y / places.length];
};

function hideAgain(cover: OverlayClip, growth: number, change: Change): OverlayClip {
  const { mask, kf } = cover;
  if (!mask) return cover;
  const { before, now } = change;
  const keys = [...(kf.mx ?? []), ...(kf.my ?? [])];
  const { times, isPath } =
    keys.length > 0
      ? { times: [...new Set(keys.map(({ t }) => t))].sort((a, b) => a - b), isPath: true }
      : timesOf(cover, change);
  const places = times.map((t): Place => {
    const place: Place = [kfValue(cover, 'mx', t, mask.x), kfValue(cover, 'my', t, mask.y)];
    const [was, is] = [before, now].map((scene) => adjustBox(cover, t, ...frameOf(scene)));
    const moved = placeSince(cover, t, change, was!.cx + place[0] * was!.w, was!.cy + place[1] * was!.h);
    return moved ? [(moved[0] - is!.cx) / is!.w, (moved[1] - is!.cy) / is!.h] : place;
  });
  const path = (side: 0 | 1) =>
    times.map((t, i): Keyframe => {
      return { ...(keys.find((key) => key.t === t) ?? { e: 'linear' }), t, v: places[i]![side] };
    });
  const [x, y] = isPath ? places[0]! : mean(places);
  const [[width, height], [newWidth, newHeight]] = [frameOf(before), frameOf(now)];
  const [w, h] = [(mask.w * growth * width) / newWidth, (mask.h * growth * height) / newHeight];
  return {
    ...cover,
    mask: { ...mask, x, y, w, h },
    kf: isPath ? { ...kf, mx: path(0), my: path(1) } : kf,
  };
}

/** As parts of the frame. */
const NOTICED = 0.005;

/** A picture on a sign keeps places in the frame, too. */
function layAgain(layer: OverlayClip, growth: number, change: Change): OverlayClip {
  if (isCover(layer)) return hideAgain(layer, growth, change);
  const { before, now } = change;
  const [[width, height], [newWidth, newHeight]] = [frameOf(before), frameOf(now)];
  const length = itemDur(layer);
  const moved = { ...layer };
  moveInFrame(moved, {
    ...timesOf(layer, change),
    at(t, [x, y]) {
      const place = placeSince(layer, clamp(t, 0, length), change, x * width, y * height);
      return place ? [place[0] / newWidth, place[1] / newHeight] : [x, y];
    },
  });
  return moved;
}

/** Where clips have moved differently, each gets a layer of its own. */
function follow(layer: OverlayClip, change: Change): OverlayClip[] {
  const length = itemDur(layer);
  const cuts = change.now.starts
    .map((start) => start - layer.start)
    .filter((t) => t > SHORTEST_PIECE && t < length - SHORTEST_PIECE);
  const ranges = [0, ...cuts].map((from, i): Range => [from, cuts[i] ?? length]);
  const shifts = ranges.map(([from, to]) => shiftAt(layer, (from + to) / 2, change));
  // A path can follow each clip; its size is one.
  const counted = layer.kf.mx || layer.kf.my ? 1 : 3;
  const isOne = shifts.every((shift) =>
    shift.slice(0, counted).every((value, i) => Math.abs(value - shifts[0]![i]!) < NOTICED),
  );
  if (isOne || layer.ramp) return [layAgain(layer, shifts[0]![0], change)];
  return takeApart(layer, ranges, change.now.project).map((piece, i) =>
    layAgain({ ...piece, start: layer.start + ranges[i]![0] }, shifts[i]![0], change),
  );
}

/** Call it before such a change, and its answer afterwards. */
export function followFrame(project: VideoDocument = VX): () => void {
  const before = { ...project, v1: structuredClone(project.v1) };
  const isSame = () =>
    before.aspect === project.aspect && JSON.stringify(before.v1) === JSON.stringify(project.v1);
  return () => {
    if (isSame()) return;
    arrangeTexts(before.aspect, project);
    keepInFrame(before, project);
    const change = { before: sceneOf(before), now: sceneOf(project) };
    const isOnPicture = (clip: OverlayClip) => isCover(clip) || followsBelow(clip);
    project.ovl = project.ovl.flatMap((clip) => (isOnPicture(clip) ? follow(clip, change) : [clip]));
  };
}

/** Such a change as one step of the user, like `edit`. */
export function editInFrame(change: () => unknown): boolean {
  return edit(() => {
    const follow = followFrame();
    if (change() === false) return false;
    follow();
    return true;
  });
}
