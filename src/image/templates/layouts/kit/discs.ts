/** Discs of colour that run off the page, and leave its words alone. */
import type { Box, GradientFill } from '../../../core';
import { inkBox, type Made, type Shape, shapeLayer } from './layers';

function distance(x: number, y: number, box: Box): number {
  const across = Math.max(box.x - x, 0, x - box.x - box.w);
  const down = Math.max(box.y - y, 0, y - box.y - box.h);
  return Math.hypot(across, down);
}

const STEP = 0.02;
const MOST_STEPS = 50;
const AIR = 0.08;

interface DiscSpec {
  /** Its middle, and where it gives way to. */
  readonly at: readonly [x: number, y: number];
  readonly away: readonly [x: number, y: number];
  readonly size: number;
  readonly fill: GradientFill;
  readonly opacity?: number;
}

export function discBeside(layers: readonly Made[], { at, away, size, fill, opacity = 1 }: DiscSpec): Shape {
  const boxes = layers.map((layer) => (layer.type === 'text' ? inkBox(layer) : layer));
  let [x, y] = at;
  const touches = () => boxes.some((box) => distance(x, y, box) < size * (0.5 + AIR));
  for (let i = 0; i < MOST_STEPS && touches(); i++) {
    x += away[0] * STEP * size;
    y += away[1] * STEP * size;
  }
  return shapeLayer('ellipse', [x - size / 2, y - size / 2, size, size], fill, { opacity });
}

/** Without the patterns that would run under words or buttons. */
export function clearOfWords(patterns: readonly Shape[], words: readonly Made[]): Shape[] {
  const boxes = words.map((layer) => (layer.type === 'text' ? inkBox(layer) : layer));
  return patterns.filter(
    ({ x, y, w, h }) =>
      !boxes.some((box) => x < box.x + box.w && box.x < x + w && y < box.y + box.h && box.y < y + h),
  );
}
