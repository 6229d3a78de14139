/** Runs in the page: photos worked out by the graphics card, by plain sums, and again after a stroke. */
import { adjustContext, type PartOf } from '../../src/image/core/photo/adjust-pixels';
import { imAdjusted } from '../../src/image/core/photo/adjusted';
import { adjustOnCard, useAnyCard } from '../../src/image/core/photo/shader';
import { adjustSums } from '../../src/image/core/photo/sums';
import { bitmapFollows, touchBitmap } from '../../src/image/core/pixels/kept';
import { IMB } from '../../src/image/core/state';
import type { PhotoAdjust } from '../../src/image/core/types';

function picture(): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 301, height: 177 });
  const context = canvas.getContext('2d')!;
  const colours = context.createConicGradient(0, 150, 90);
  for (const [i, colour] of ['red', 'gold', 'white', 'teal', 'navy', 'black', 'red'].entries()) {
    colours.addColorStop(i / 6, colour);
  }
  context.fillStyle = colours;
  context.fillRect(0, 0, 301, 177);
  return canvas;
}

const pixelsOf = (canvas: HTMLCanvasElement) =>
  canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data;

const farthest = (a: Uint8ClampedArray, b: Uint8ClampedArray) =>
  a.reduce((far, byte, i) => Math.max(far, Math.abs(byte - b[i]!)), 0);

/** How far a photo that was painted on is from the same one worked out from the start, and from how it was. */
export function paintOn(adj: PhotoAdjust, longest: number): { apart: number; changed: number } {
  const keep = (id: string, cv: HTMLCanvasElement) =>
    IMB.set(id, { cv, w: cv.width, h: cv.height, blob: null });
  const large = Object.assign(document.createElement('canvas'), { width: 1204, height: 708 });
  const context = large.getContext('2d')!;
  context.drawImage(picture(), 0, 0, 1204, 708);
  keep('painted', large);
  const before = pixelsOf(imAdjusted('painted', adj, longest)!);
  // As strokes do: the same canvas under a new id.
  keep('stroke', large);
  bitmapFollows('stroke', 'painted');
  for (const x of [300, 420]) {
    context.fillRect(x, 200, 90, 60);
    touchBitmap('stroke', { x, y: 200, w: 90, h: 60 });
  }
  const after = pixelsOf(imAdjusted('stroke', adj, longest)!);
  keep('anew', large);
  return {
    apart: farthest(after, pixelsOf(imAdjusted('anew', adj, longest)!)),
    changed: farthest(after, before),
  };
}

/** How far any byte of the two ways lies apart, and how far the picture is from what it was. */
export function compare(adj: PhotoAdjust, cell: number): { apart: number; changed: number } {
  if (!useAnyCard()) throw new Error('Nothing draws WebGL here.');
  const source = picture();
  const { width, height } = source;
  const part: PartOf = { left: 0, top: 0, wholeWidth: width, wholeHeight: height, cell };
  const read = (canvas: HTMLCanvasElement) => {
    const own = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!;
    own.drawImage(canvas, 0, 0);
    return own;
  };
  const card = pixelsOf(read(adjustOnCard(source, '1', adjustSums(adj), part)!).canvas);
  const before = pixelsOf(source);
  const own = read(source);
  adjustContext(own, adjustSums(adj), part);
  const plain = pixelsOf(own.canvas);
  return { apart: farthest(plain, card), changed: farthest(plain, before) };
}
