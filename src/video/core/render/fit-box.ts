/** Where a picture lies in the frame. */
import { clamp, radians } from '../../../shell';
import type { DrawnBox } from '../operations';
import type { ClipTransform, Crop, TextTransform, TimelineClip } from '../types';

const LEAST = 0.01;

/**
 * The box in which a picture of this size is drawn: within the frame, or covering it. `turn` is the picture's own
 * turn in degrees; width and height are those of the unturned picture, which is turned while it is drawn.
 */
export function fitBox(
  frameWidth: number,
  frameHeight: number,
  width: number,
  height: number,
  turn: number,
  mode: 'fit' | 'fill',
  xf: Pick<TextTransform, 'x' | 'y' | 'scale' | 'rot'> & Partial<Pick<ClipTransform, 'crop'>>,
): DrawnBox {
  const { l, r, t, b } = xf.crop ?? { l: 0, r: 0, t: 0, b: 0 };
  const w = width * clamp(1 - l - r, LEAST, 1);
  const h = height * clamp(1 - t - b, LEAST, 1);
  const onItsSide = Math.abs(turn % 180) === 90;
  const across = frameWidth / (onItsSide ? h : w);
  const down = frameHeight / (onItsSide ? w : h);
  const size = (mode === 'fill' ? Math.max(across, down) : Math.min(across, down)) * xf.scale;
  return {
    w: w * size,
    h: h * size,
    cx: frameWidth / 2 + xf.x * frameWidth,
    cy: frameHeight / 2 + xf.y * frameHeight,
    rot: turn + xf.rot,
  };
}

/** As the `transform` of a canvas takes it. */
export type Affine = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

export interface Turned extends Pick<TimelineClip, 'flipH' | 'flipV'> {
  /** The picture's own turn, in degrees. */
  turn?: number;
}

/**
 * From the box's own pixels, counted from its centre, to those of the frame. The picture is mirrored as it stands after
 * its own turn; the box leans as its handles and its mask do, whichever way the picture in it looks.
 */
export function boxTransform({ cx, cy, rot }: DrawnBox, { turn = 0, flipH, flipV }: Turned = {}): Affine {
  const [own, lean] = [radians(turn), radians(rot - turn)];
  const across = flipH ? -1 : 1;
  const down = flipV ? -1 : 1;
  const [cos, sin] = [Math.cos(lean), Math.sin(lean)];
  const [ownCos, ownSin] = [Math.cos(own), Math.sin(own)];
  return [
    across * cos * ownCos - down * sin * ownSin,
    across * sin * ownCos + down * cos * ownSin,
    -across * cos * ownSin - down * sin * ownCos,
    -across * sin * ownSin + down * cos * ownCos,
    cx,
    cy,
  ];
}

/**
 * From a point of the whole picture, 0 to 1 across and down, to the pixel of the frame where it is drawn: for what
 * follows something in the picture. Its inverse finds what lies under the pointer.
 */
export function pictureTransform(box: DrawnBox, { l, r, t, b }: Crop, turned?: Turned): Affine {
  const [xx, xy, yx, yy, cx, cy] = boxTransform(box, turned);
  const width = box.w / Math.max(LEAST, 1 - l - r);
  const height = box.h / Math.max(LEAST, 1 - t - b);
  const left = -box.w / 2 - l * width;
  const top = -box.h / 2 - t * height;
  return [
    xx * width,
    xy * width,
    yx * height,
    yy * height,
    xx * left + yx * top + cx,
    xy * left + yy * top + cy,
  ];
}

/** The box of a steadied clip, whose picture moves by parts of its width and height, whichever way it looks. */
export function steadied(
  box: DrawnBox,
  { x, y }: { readonly x: number; readonly y: number },
  crop: Crop,
  turned?: Turned,
): DrawnBox {
  const [xx, xy, yx, yy] = pictureTransform(box, crop, turned);
  return { ...box, cx: box.cx + x * xx + y * yx, cy: box.cy + x * xy + y * yy };
}

/** Where a point gets to. */
export function through([a, b, c, d, e, f]: Affine, x: number, y: number): [x: number, y: number] {
  return [a * x + c * y + e, b * x + d * y + f];
}

/** The way back. */
export function inverse([a, b, c, d, e, f]: Affine): Affine {
  // A picture without any size has no way back; it ends somewhere rather than nowhere.
  const area = a * d - b * c || 1e-9;
  return [d / area, -b / area, -c / area, a / area, (c * f - d * e) / area, (b * e - a * f) / area];
}
