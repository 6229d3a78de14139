/** Where somebody would look first in a picture, so that cutting it leaves that in. */
import { type BitmapEntry, type Fractions, newCanvas } from '../../../core';

/** Of the small copy that is looked at, in pixels. */
const SIDE = 48;

/** Of a face in any light, as shares of red, green and blue. */
const SKIN = [0.78, 0.57, 0.44] as const;
const SKIN_LIKE = 0.85;
const WEIGHTS = { edge: 0.3, skin: 1.8, colour: 0.15 } as const;

type Map = readonly (readonly number[])[];

/** How likely a colour is skin, 0 to 1. */
function skinIn(r: number, g: number, b: number): number {
  const length = Math.hypot(r, g, b);
  if (length < 60) return 0;
  const [sr, sg, sb] = SKIN;
  const away = Math.hypot(r / length - sr, g / length - sg, b / length - sb);
  return Math.max(0, (1 - away - SKIN_LIKE) / (1 - SKIN_LIKE));
}

const known = new WeakMap<HTMLCanvasElement, Map>();

function interestOf(canvas: HTMLCanvasElement): Map {
  const before = known.get(canvas);
  if (before) return before;
  const small = newCanvas(SIDE, SIDE);
  const context = small.getContext('2d', { willReadFrequently: true })!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(canvas, 0, 0, SIDE, SIDE);
  const { data } = context.getImageData(0, 0, SIDE, SIDE);
  const grey = (x: number, y: number) => {
    const at = 4 * (Math.min(SIDE - 1, Math.max(0, y)) * SIDE + Math.min(SIDE - 1, Math.max(0, x)));
    return 0.3 * data[at]! + 0.59 * data[at + 1]! + 0.11 * data[at + 2]!;
  };
  const map = Array.from({ length: SIDE }, (_, y) =>
    Array.from({ length: SIDE }, (__, x) => {
      const at = 4 * (y * SIDE + x);
      const [r, g, b] = [data[at]!, data[at + 1]!, data[at + 2]!];
      const edge = Math.abs(4 * grey(x, y) - grey(x - 1, y) - grey(x + 1, y) - grey(x, y - 1) - grey(x, y + 1));
      const colour = (Math.max(r, g, b) - Math.min(r, g, b)) / 255;
      return (WEIGHTS.edge * edge) / 255 + WEIGHTS.skin * skinIn(r, g, b) + WEIGHTS.colour * colour;
    }),
  );
  known.set(canvas, map);
  return map;
}

/**
 * Moves a part along the side on which the picture goes on, to where there is most to see near its middle: within what was
 * seen before, or around it. Where all is alike it stays.
 */
export function lookAt({ cv }: BitmapEntry, before: Fractions, part: Fractions): Fractions {
  const isAcross = part.w < 0.999;
  const isDown = part.h < 0.999;
  // One that is cut on both sides was chosen by somebody.
  if (isAcross === isDown) return part;
  const map = interestOf(cv);
  const along = Array.from({ length: SIDE }, (_, i) =>
    isDown ? map[i]!.reduce((sum, one) => sum + one, 0) : map.reduce((sum, row) => sum + row[i]!, 0),
  );
  const [from, length] = isDown ? [part.y, part.h] : [part.x, part.w];
  const scoreAt = (start: number) =>
    along.reduce((sum, one, i) => {
      const place = ((i + 0.5) / SIDE - start) / length;
      return place < 0 || place > 1 ? sum : sum + one * (1 - 1.4 * Math.abs(place - 0.5));
    }, 0);
  const [old, room] = isDown ? [before.y, before.h - length] : [before.x, before.w - length];
  const last = Math.min(1 - length, Math.max(old, old + room));
  let best = { start: from, score: 1.02 * scoreAt(from) };
  for (let start = Math.max(0, Math.min(old, old + room)); start <= last; start += 1 / SIDE) {
    const score = scoreAt(start);
    if (score > best.score) best = { start, score };
  }
  return isDown ? { ...part, y: best.start } : { ...part, x: best.start };
}
