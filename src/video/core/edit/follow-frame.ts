/** What is hidden in a clip's picture stays hidden where the frame gets another shape, or the clip another place in it. */
import { vOutSize } from '../frame-size';
import { edit } from '../project/undo';
import { type Affine, adjustBox, clipTransform, inverse, through } from '../render';
import { itemDur, kfValue, v1At, v1Starts } from '../time';
import type { Keyframe, OverlayClip, VideoDocument } from '../types';
import { VX } from '../vx';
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

function hideAgain(cover: OverlayClip, growth: number, { before, now }: Change): OverlayClip {
  const { mask, kf } = cover;
  if (!mask) return cover;
  const keys = [...(kf.mx ?? []), ...(kf.my ?? [])];
  const times =
    keys.length > 0 ? [...new Set(keys.map(({ t }) => t))].sort((a, b) => a - b) : [itemDur(cover) / 2];
  const places = times.map((t): [x: number, y: number] => {
    const place = [kfValue(cover, 'mx', t, mask.x), kfValue(cover, 'my', t, mask.y)] as [number, number];
    const [old, picture] = [pictureBelow(cover, t, before), pictureBelow(cover, t, now)];
    if (!old || !picture) return place;
    const [was, is] = [before, now].map((scene) => adjustBox(cover, t, ...frameOf(scene)));
    const hidden = through(inverse(old), was!.cx + place[0] * was!.w, was!.cy + place[1] * was!.h);
    const [x, y] = through(picture, ...hidden);
    return [(x - is!.cx) / is!.w, (y - is!.cy) / is!.h];
  });
  const moved = (side: 0 | 1) =>
    times.map((t, i): Keyframe => ({ ...keys.find((key) => key.t === t), t, v: places[i]![side] }));
  const [x, y] = places[0]!;
  const [[width, height], [newWidth, newHeight]] = [frameOf(before), frameOf(now)];
  const [w, h] = [(mask.w * growth * width) / newWidth, (mask.h * growth * height) / newHeight];
  return {
    ...cover,
    mask: { ...mask, x, y, w, h },
    kf: keys.length > 0 ? { ...kf, mx: moved(0), my: moved(1) } : kf,
  };
}

/** As parts of the frame. */
const NOTICED = 0.005;

/** Where clips have moved differently, each gets a cover of its own. */
function follow(cover: OverlayClip, change: Change): OverlayClip[] {
  const length = itemDur(cover);
  const cuts = change.now.starts
    .map((start) => start - cover.start)
    .filter((t) => t > SHORTEST_PIECE && t < length - SHORTEST_PIECE);
  const ranges = [0, ...cuts].map((from, i): Range => [from, cuts[i] ?? length]);
  const shifts = ranges.map(([from, to]) => shiftAt(cover, (from + to) / 2, change));
  // A path can follow each clip; its size is one.
  const counted = cover.kf.mx || cover.kf.my ? 1 : 3;
  const isOne = shifts.every((shift) =>
    shift.slice(0, counted).every((value, i) => Math.abs(value - shifts[0]![i]!) < NOTICED),
  );
  if (isOne) return [hideAgain(cover, shifts[0]![0], change)];
  return takeApart(cover, ranges, change.now.project).map((piece, i) =>
    hideAgain({ ...piece, start: cover.start + ranges[i]![0] }, shifts[i]![0], change),
  );
}

/** Call it before such a change, and its answer afterwards. */
export function followFrame(project: VideoDocument = VX): () => void {
  const before = { ...project, v1: structuredClone(project.v1) };
  const isSame = () =>
    before.aspect === project.aspect && JSON.stringify(before.v1) === JSON.stringify(project.v1);
  return () => {
    if (isSame()) return;
    const change = { before: sceneOf(before), now: sceneOf(project) };
    project.ovl = project.ovl.flatMap((clip) => (isCover(clip) ? follow(clip, change) : [clip]));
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
