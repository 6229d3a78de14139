/** Smooths the skin of a face and leaves its eyes, brows, mouth and pores. */
import { median } from '../../../shell';
import type { Box } from '../../core';

/** Spots and shades between these sizes go, in parts of the face's width. */
const FINE = 0.006;
const BROAD = 0.05;
/** How much of the finest structure stays, so that skin goes on looking like skin. */
const PORES = 0.7;
/** A step of more than this many shades is an edge, and stays. */
const EDGE = 32;
/** How far colours of the same skin lie apart. */
const ALIKE = 11;

/** Forehead, ears and chin belong to a face, too. */
export function areaAround({ x, y, w, h }: Box, width: number, height: number): Box {
  const [left, top] = [Math.max(0, Math.floor(x - 0.3 * w)), Math.max(0, Math.floor(y - 0.55 * h))];
  const right = Math.min(width, Math.ceil(x + 1.3 * w));
  return { x: left, y: top, w: right - left, h: Math.min(height, Math.ceil(y + 1.3 * h)) - top };
}

type Canvas = OffscreenCanvas | ImageBitmap;

function resized(picture: Canvas, width: number, height: number): OffscreenCanvas {
  const canvas = new OffscreenCanvas(Math.max(1, Math.round(width)), Math.max(1, Math.round(height)));
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

/** Made small and large again by halves, which is a soft blur in every browser. */
function blurred(picture: ImageBitmap, radius: number): Uint8ClampedArray {
  const { width, height } = picture;
  const halvings = Math.max(0, Math.round(Math.log2(radius)));
  let canvas: Canvas = picture;
  for (let i = 1; i <= halvings; i++) canvas = resized(canvas, width / 2 ** i, height / 2 ** i);
  for (let i = halvings - 1; i >= 0; i--) canvas = resized(canvas, width / 2 ** i, height / 2 ** i);
  return pixelsOf(canvas).data;
}

function pixelsOf(picture: Canvas): ImageData {
  const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d', {
    willReadFrequently: true,
  })!;
  context.drawImage(picture, 0, 0);
  return context.getImageData(0, 0, picture.width, picture.height);
}

const redness = (data: Uint8ClampedArray, at: number) =>
  0.5 * data[at]! - 0.419 * data[at + 1]! - 0.081 * data[at + 2]!;
const blueness = (data: Uint8ClampedArray, at: number) =>
  0.5 * data[at + 2]! - 0.169 * data[at]! - 0.331 * data[at + 1]!;

/** The colour of the skin, from the middle of the face: most of that is cheeks and nose. */
function skinOf(data: Uint8ClampedArray, width: number, height: number, { x, y, w, h }: Box) {
  const [reds, blues]: [number[], number[]] = [[], []];
  for (let row = 0.35; row < 0.75; row += 0.02) {
    for (let column = 0.2; column < 0.8; column += 0.02) {
      const [px, py] = [Math.round(x + column * w), Math.round(y + row * h)];
      if (px < 0 || py < 0 || px >= width || py >= height) continue;
      const at = 4 * (py * width + px);
      reds.push(redness(data, at));
      blues.push(blueness(data, at));
    }
  }
  return [median(reds) || 0, median(blues) || 0] as const;
}

/** The part of a picture around a face, smoothed. `face` is measured within that part. */
export function smoothSkin(part: ImageBitmap, face: Box, strength: number): ImageData {
  const { width, height } = part;
  const pixels = pixelsOf(part);
  const { data } = pixels;
  const fine = blurred(part, Math.max(1, FINE * face.w));
  const broad = blurred(part, Math.max(2, BROAD * face.w));
  const [red, blue] = skinOf(broad, width, height, face);
  const [cx, cy] = [face.x + face.w / 2, face.y + 0.4 * face.h];
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      const away = Math.hypot((x - cx) / (0.75 * face.w), (y - cy) / (0.9 * face.h));
      if (away >= 1) continue;
      const other = Math.hypot(redness(broad, at) - red, blueness(broad, at) - blue) / ALIKE;
      // Fades out towards the rim, where there is no face any more.
      const isSkin = Math.min(1, 4 * (1 - away)) * Math.exp(-other * other) * strength;
      if (isSkin < 0.01) continue;
      const step = (i: number) => broad[at + i]! - fine[at + i]!;
      const edge = Math.max(Math.abs(step(0)), Math.abs(step(1)), Math.abs(step(2))) / EDGE;
      const amount = isSkin * Math.exp(-edge * edge);
      for (let i = 0; i < 3; i++) {
        const pores = data[at + i]! - fine[at + i]!;
        data[at + i] = data[at + i]! + amount * (step(i) - (1 - PORES) * pores);
      }
    }
  }
  return pixels;
}
