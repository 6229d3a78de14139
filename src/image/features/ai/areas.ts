/** Parts of the page, and soft masks, as the AI is given them. */
import { type Box, type Drawable, imRender, newCanvas } from '../../core';

/** A part of the page as it looks, that many pixels to each of its own. */
export function pictureOf(page: Drawable, { x, y, w, h }: Box, scale: number): HTMLCanvasElement {
  const canvas = newCanvas(w * scale, h * scale);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.scale(canvas.width / w, canvas.height / h);
  context.translate(-x, -y);
  imRender(context, page, { scale });
  context.resetTransform();
  return canvas;
}

/** The mask with soft edges; drawn several times, it also grows. */
export function blurredMask(
  mask: HTMLCanvasElement,
  radius: number,
  { w = mask.width, h = mask.height, times = 1 } = {},
): HTMLCanvasElement {
  const canvas = newCanvas(w, h);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.filter = `blur(${radius}px)`;
  for (let time = 0; time < times; time++) context.drawImage(mask, 0, 0, canvas.width, canvas.height);
  context.filter = 'none';
  return canvas;
}

/** How often a blurred mask is drawn so that it reaches beyond the edge of the sharp one. */
export const GROWS = 3;

/** White where the mask is opaque and a little beyond, on black. */
export function whiteOnBlack(
  mask: HTMLCanvasElement,
  radius: number,
  size?: { w: number; h: number },
): HTMLCanvasElement {
  const canvas = blurredMask(mask, radius, { ...size, times: GROWS });
  const context = canvas.getContext('2d')!;
  for (const [operation, colour] of [
    ['source-in', '#fff'],
    ['destination-over', '#000'],
  ] as const) {
    context.globalCompositeOperation = operation;
    context.fillStyle = colour;
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  return canvas;
}
