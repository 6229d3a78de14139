/** Filters on a canvas, of the page or of another thread. Some are drawn, the others work on its pixels. */
import { drawBlurred, lumaAt, withMargin } from '../../core';
import { type FilterSettings, PIXEL_FILTERS } from './filter-pixels';

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
export type Scratch = (w: number, h: number) => Context;
type DrawnFilter = (context: Context, settings: FilterSettings, scratch: Scratch) => void;

/**
 * The radius is in pixels of the canvas. The source is left as it is, and the result is a copy of
 * the same size.
 */
function blurred({ canvas }: Context, radius: number, scratch: Scratch): Context {
  const copy = scratch(canvas.width, canvas.height);
  drawBlurred(copy, canvas, radius, scratch);
  return copy;
}

const TAPS = 12;

const DRAWN_FILTERS: ReadonlyMap<string, DrawnFilter> = new Map<string, DrawnFilter>([
  [
    'glow',
    (context, { amount, longest }, scratch) => {
      // Sizes here follow the image's longest side, so the look holds at other resolutions: at
      // 1000 px the radius is 12.
      const soft = blurred(context, longest * 0.012, scratch).canvas;
      context.globalAlpha = amount;
      context.globalCompositeOperation = 'screen';
      context.filter = 'brightness(1.15)';
      context.drawImage(soft, 0, 0);
    },
  ],
  [
    'tilt',
    (context, { amount, focus, longest }, scratch) => {
      const soft = blurred(context, longest * 0.008 * (0.3 + amount), scratch);
      const { width, height } = soft.canvas;
      const sharpness = soft.createLinearGradient(0, 0, 0, height);
      // Clamped because addColorStop throws outside 0 to 1; a focus of 0.1 would put the first
      // stop at -0.12.
      const stop = (at: number, colour: string) => sharpness.addColorStop(Math.min(1, Math.max(0, at)), colour);
      stop(focus - 0.22, '#000');
      stop(focus - 0.08, '#0000');
      stop(focus + 0.08, '#0000');
      stop(focus + 0.22, '#000');
      // Keeps the blurred copy only where the gradient is opaque. With the focus at 0.5, the band
      // from 0.42 to 0.58 is clear and shows the sharp image beneath, and the blur is full above
      // 0.28 and below 0.72.
      soft.globalCompositeOperation = 'destination-in';
      soft.fillStyle = sharpness;
      soft.fillRect(0, 0, width, height);
      context.drawImage(soft.canvas, 0, 0);
    },
  ],
  [
    'motion',
    (context, { amount, angle, longest }, scratch) => {
      const { canvas } = context;
      const way = longest * 0.03 * amount;
      // The copies shift by at most half the way to either side, so this margin covers them: a way
      // of 30 gives 16.
      const margin = Math.ceil(way / 2) + 1;
      // Must be made before the canvas is cleared, as it is the source of all the copies.
      const wide = withMargin(canvas, canvas, margin, scratch);
      const turn = (angle * Math.PI) / 180;
      context.clearRect(0, 0, canvas.width, canvas.height);
      for (let tap = 0; tap < TAPS; tap++) {
        // Runs from minus half the way to plus half of it, which keeps the blur centred on the
        // image.
        const along = (tap / (TAPS - 1) - 0.5) * way;
        // Each ends with the same weight.
        context.globalAlpha = 1 / (tap + 1);
        context.drawImage(wide, along * Math.cos(turn) - margin, along * Math.sin(turn) - margin);
      }
    },
  ],
  [
    'pixel',
    (context, { amount, longest }, scratch) => {
      const { canvas } = context;
      const { width, height } = canvas;
      const block = Math.max(2, Math.round(longest * (0.004 + amount * 0.04)));
      const count = (side: number) => Math.max(1, Math.round(side / block));
      // Shrinking with smoothing averages each block into one pixel; enlarging without smoothing
      // then gives hard squares. A longest side of 1000 and an amount of 0.5 make blocks of 24 px.
      const small = scratch(count(width), count(height));
      small.imageSmoothingQuality = 'high';
      small.drawImage(canvas, 0, 0, small.canvas.width, small.canvas.height);
      context.clearRect(0, 0, width, height);
      context.imageSmoothingEnabled = false;
      context.drawImage(small.canvas, 0, 0, width, height);
    },
  ],
  [
    'halftone',
    (context, { amount, longest }, scratch) => {
      const { width, height } = context.canvas;
      const cell = Math.max(3, Math.round(longest * (0.004 + amount * 0.016)));
      // Read once before anything is drawn, so each dot takes its colour from the untouched image.
      const { data } = context.getImageData(0, 0, width, height);
      const dots = scratch(width, height);
      dots.fillStyle = '#fff';
      dots.fillRect(0, 0, width, height);
      const half = cell >> 1;
      for (let top = 0; top < height; top += cell) {
        for (let left = 0; left < width; left += cell) {
          // Samples the middle of the cell. Cells cut off by the right or bottom edge use the last
          // column or row instead of reading outside the data.
          const i = 4 * (Math.min(height - 1, top + half) * width + Math.min(width - 1, left + half));
          // Darker means larger: in a cell of 12, black gives 7.44, more than half the cell, so
          // neighbouring dots run together, while white gives 0.
          const radius = (1 - lumaAt(data, i) / 255) * cell * 0.62;
          if (radius <= 0.3 || data[i + 3]! <= 20) continue;
          dots.fillStyle = `rgb(${data[i]}, ${data[i + 1]}, ${data[i + 2]})`;
          dots.beginPath();
          dots.arc(left + cell / 2, top + cell / 2, radius, 0, 2 * Math.PI);
          dots.fill();
        }
      }
      // Paints only where the image already has pixels, so the white sheet behind the dots does
      // not fill its transparent parts.
      context.globalCompositeOperation = 'source-atop';
      context.drawImage(dots.canvas, 0, 0);
    },
  ],
]);

export function drawFilter(context: Context, settings: FilterSettings, scratch: Scratch): void {
  const { width, height } = context.canvas;
  const filter = PIXEL_FILTERS.get(settings.kind);
  // Pixel filters come first and need no save, since putImageData ignores alpha, blending and
  // filter settings.
  if (filter) {
    const pixels = context.getImageData(0, 0, width, height);
    filter.apply(pixels, settings);
    context.putImageData(pixels, 0, 0);
    return;
  }
  // Drawn filters change alpha, blending, smoothing or the context's filter and rely on this pair
  // to undo it. A kind found in neither map leaves the canvas as it was.
  context.save();
  DRAWN_FILTERS.get(settings.kind)?.(context, settings, scratch);
  context.restore();
}
