/** Work on the pixels of a selection or photo that would stop the page. */
import { Failure, transfer } from '../../../shell';
import type { Box } from '../geometry';
import { type AlikeOptions, alikePixels } from '../select/alike';
import { fillHole } from './heal';

const FAINT = 20;

function contextFor(picture: { width: number; height: number }): OffscreenCanvasRenderingContext2D {
  return new OffscreenCanvas(picture.width, picture.height).getContext('2d', { willReadFrequently: true })!;
}

function pixelsOf(picture: ImageBitmap): ImageData {
  const context = contextFor(picture);
  context.drawImage(picture, 0, 0);
  picture.close();
  return context.getImageData(0, 0, context.canvas.width, context.canvas.height);
}

function pictureOf(pixels: ImageData): ImageBitmap {
  const context = contextFor(pixels);
  context.putImageData(pixels, 0, 0);
  return context.canvas.transferToImageBitmap();
}

/** The box around all that is more than a shade. */
function boxOf({ data, width, height }: ImageData, shade: number): Box | null {
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0, at = 3; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      if (data[at]! <= shade) continue;
      if (x < left) left = x;
      if (x > right) right = x;
      if (y < top) top = y;
      bottom = y;
    }
  }
  return right < 0 ? null : { x: left, y: top, w: right - left + 1, h: bottom - top + 1 };
}

export interface Area {
  readonly picture: ImageBitmap;
  /** The part of the picture that isn't empty. */
  readonly box: Box | null;
}

/** White where each pixel is. */
function areaOf(pixels: ImageData): Area {
  const box = boxOf(pixels, 0);
  const picture = pictureOf(pixels);
  return transfer({ picture, box }, [picture]);
}

export const paintJobs = {
  alike({ picture, ...options }: AlikeOptions & { picture: ImageBitmap }): Area {
    const pixels = pixelsOf(picture);
    const found = alikePixels(pixels, options);
    const colours = new Uint32Array(pixels.data.buffer);
    for (let i = 0; i < found.length; i++) colours[i] = found[i] ? 0xffffffff : 0;
    return areaOf(pixels);
  },

  /** Blurs a selection. With a limit, what has more alpha than that is selected, and nothing else. */
  soften({ picture, radius, limit }: { picture: ImageBitmap; radius: number; limit?: number }): Area {
    const context = contextFor(picture);
    const { width, height } = picture;
    // Where canvases have no filters, the page has some of its own.
    if (!('filter' in context)) throw new Failure('worker');
    context.filter = `blur(${radius}px)`;
    context.drawImage(picture, 0, 0);
    picture.close();
    const pixels = context.getImageData(0, 0, width, height);
    if (limit !== undefined) {
      const { data } = pixels;
      for (let at = 0; at < data.length; at += 4) data.fill(data[at + 3]! > limit ? 255 : 0, at, at + 4);
    }
    return areaOf(pixels);
  },

  /** Fills what is marked, and answers that part of the picture. */
  heal({ picture, marked, part }: { picture: ImageBitmap; marked: ImageBitmap; part: Box }): ImageBitmap {
    const pixels = pixelsOf(picture);
    const hole = new Uint8Array(pixels.width * pixels.height);
    const marks = pixelsOf(marked).data;
    for (let i = 0; i < hole.length; i++) hole[i] = marks[4 * i + 3]! > FAINT ? 1 : 0;
    fillHole(pixels, hole);
    const context = contextFor({ width: part.w, height: part.h });
    context.putImageData(pixels, -part.x, -part.y);
    const healed = context.canvas.transferToImageBitmap();
    return transfer(healed, [healed]);
  },
};
