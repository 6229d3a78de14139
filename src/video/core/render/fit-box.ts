/** Where a picture lies in the frame. */
import { clamp } from '../../../shell';
import type { DrawnBox } from '../operations';
import type { ClipTransform, TextTransform } from '../types';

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
