/** Where masks lie: in the frame, and on the picture of their clip. */
import {
  type Affine,
  adjustBox,
  boxTransform,
  type Crop,
  clipBox,
  type DrawnBox,
  defaultMask,
  inverse,
  kfValue,
  mediaOf,
  type OverlayClip,
  pictureTransform,
  type TimelineClip,
  through,
} from '../../core';

export type Place = [x: number, y: number];

export interface MaskRect {
  /** The item's box in the frame. */
  R: DrawnBox;
  /** The mask's centre and size, in pixels of the frame. */
  cx: number;
  cy: number;
  w: number;
  h: number;
}

function boxIn(item: TimelineClip, t: number, width: number, height: number): DrawnBox {
  if ((item as OverlayClip).adj) return adjustBox(item as OverlayClip, t, width, height);
  const media = mediaOf(item);
  return clipBox(item, t, { iw: media?.width ?? width, ih: media?.height ?? height, rot: 0 }, width, height);
}

/** Where a mask's centre lies, in parts of its box from the middle. */
export function maskCentre(item: TimelineClip, t: number): Place {
  const { x, y } = { ...defaultMask(), ...item.mask };
  return [kfValue(item, 'mx', t, x), kfValue(item, 'my', t, y)];
}

/** Where an item's mask lies in a frame of this size, at a time counted from the item's start. */
export function maskRect(
  item: TimelineClip,
  _kind: string,
  t: number,
  width: number,
  height: number,
): MaskRect {
  const R = boxIn(item, t, width, height);
  const mask = { ...defaultMask(), ...item.mask };
  const [x, y] = maskCentre(item, t);
  const [cx, cy] = through(boxTransform(R), x * R.w, y * R.h);
  return { R, cx, cy, w: mask.w * R.w, h: mask.h * R.h };
}

/** Leads between the places of a mask and those of the picture that it lies on, 0 to 1 across and down. */
export function maskWay(box: DrawnBox, picture: Affine) {
  const toFrame = boxTransform(box);
  return {
    toPicture: (x: number, y: number): Place =>
      through(inverse(picture), ...through(toFrame, x * box.w, y * box.h)),
    toMask(x: number, y: number): Place {
      const [across, down] = through(inverse(toFrame), ...through(picture, x, y));
      return [across / box.w, down / box.h];
    },
  };
}

/** A mask and its clip's picture move as one: any box of the right shape tells how they lie on each other. */
export function clipMaskWay(
  clip: Pick<TimelineClip, 'turn' | 'flipH' | 'flipV'> & { xf: { crop: Crop } },
  width: number,
  height: number,
) {
  const { l, r, t, b } = clip.xf.crop;
  const box = { cx: 0, cy: 0, w: width * (1 - l - r), h: height * (1 - t - b), rot: clip.turn ?? 0 };
  return maskWay(box, pictureTransform(box, clip.xf.crop, clip));
}
