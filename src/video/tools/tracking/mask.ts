/** Masks that follow what they lie on. */
import { showToast } from '../../../shell';
import {
  adjustBox,
  aspectParts,
  type ClipMask,
  edit,
  findPictureClip,
  type Keyframe,
  mediaOf,
  type OverlayClip,
  type TimelineClip,
  UNDO_ACTION,
  VX,
  vFind,
} from '../../core';
import { AREA_MANNER, AREA_TASK, followAreas, followInClip, stretchToFollow } from './follow';
import { framePictures } from './grey-pictures';
import { clipMaskWay, maskCentre, maskRect, maskWay, type Place } from './mask-place';
import { type PathPoint, thinned } from './path';

const WIDTH = 320;

/** The path of the mask of a clip, from the playhead on. */
async function pathInClip(clip: TimelineClip, mask: ClipMask): Promise<PathPoint[] | null> {
  const media = mediaOf(clip);
  const stretch = stretchToFollow(clip);
  if (!media || !stretch) return null;
  // Mask places count from the middle of the cropped box, followed places from the upper left of
  // the whole picture. As both move as one, this single way serves every moment.
  const { toPicture, toMask } = clipMaskWay(clip, media.width, media.height);
  const { l, r, t, b } = clip.xf.crop;
  const [x, y] = toPicture(...maskCentre(clip, stretch.from));
  // The mask's size is a part of what the crop leaves: with 0.2 cut off left and right, a width of
  // 0.5 becomes 0.5 * 0.6 = 0.3 of the picture.
  const path = await followInClip(clip, { x, y, w: mask.w * (1 - l - r), h: mask.h * (1 - t - b) });
  return path?.map((point) => placed(point.t, toMask(point.x, point.y))) ?? null;
}

const placed = (t: number, [x, y]: Place): PathPoint => ({ t, x, y });

/** The same for an adjustment layer, which has no picture but that of the layers below. */
async function pathBelow(layer: OverlayClip): Promise<PathPoint[] | null> {
  const stretch = stretchToFollow(layer);
  if (!stretch) return null;
  const [across, down] = aspectParts(VX.aspect);
  const height = Math.round((WIDTH * down) / across);
  const { cx, cy, w, h } = maskRect(layer, 'ovl', stretch.from, WIDTH, height);
  const path = await followAreas({
    ...AREA_TASK,
    ...stretch,
    open: () => framePictures(layer, WIDTH, height, VX),
    areas: [{ x: cx / WIDTH, y: cy / height, w: w / WIDTH, h: h / height }],
    manner: AREA_MANNER,
  });
  return (
    path?.map(({ t, places: [[x, y] = [0, 0]] }) => {
      // The layer's box may change with time, so the way is worked out anew for each moment. The
      // matrix only stretches 0 to 1 to the pixels of the small frame.
      const way = maskWay(adjustBox(layer, t, WIDTH, height), [WIDTH, 0, 0, height, 0, 0]);
      return placed(t, way.toMask(x, y));
    }) ?? null
  );
}

/** Lets the mask of a clip or an adjustment layer follow what it lies on, from the playhead to the item's end. */
export async function vTrack(item: unknown = vFind(VX.sel)): Promise<void> {
  const clip = item as TimelineClip | null;
  const mask = clip?.mask;
  if (!clip || !mask || mask.type === 'none') {
    showToast('Add a mask first and place it over what you want to follow.');
    return;
  }
  const isLayer = (clip as OverlayClip).adj === true;
  const path = await (isLayer ? pathBelow(clip as OverlayClip) : pathInClip(clip, mask));
  const [first] = path ?? [];
  if (!path || !first) return;
  const done = edit(() => {
    // Following takes a while, and the clip may have been replaced or deleted meanwhile, so it is
    // looked up again by its id.
    const now = findPictureClip(clip.id)?.item;
    if (!now) return false;
    for (const [prop, side] of [
      ['mx', 'x'],
      ['my', 'y'],
    ] as const) {
      // Keys before the start stay, later ones give way to the path. The margin keeps a key at
      // nearly the same moment from staying beside the new one: with a start at 2, one at 1.9995
      // goes and one at 1.998 stays.
      const kept = now.kf[prop]?.filter(({ t }) => t < first.t - 0.001) ?? [];
      // `thinned` leaves out places that lie close to the straight line between their neighbours,
      // so only linear keys lead back through them.
      const keys = thinned(path).map((point): Keyframe => ({ t: point.t, v: point[side], e: 'linear' }));
      now.kf[prop] = [...kept, ...keys];
    }
    return true;
  });
  if (done) showToast('The mask follows the movement from here on.', '', UNDO_ACTION);
}
