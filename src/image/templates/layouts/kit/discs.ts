/** Discs of colour and rings that run off the page, and leave its words alone. */
import type { Box, GradientFill } from '../../../core';
import { inkBox, type Made, type Shape, shapeLayer } from './layers';

/**
 * The gap from a point to the nearest edge of the box, and 0 inside it. With a box from 100 to 300
 * across, x = 60 gives 40, x = 350 gives 50 and x = 200 gives 0.
 */
function distance(x: number, y: number, box: Box): number {
  const across = Math.max(box.x - x, 0, x - box.x - box.w);
  const down = Math.max(box.y - y, 0, y - box.y - box.h);
  return Math.hypot(across, down);
}

/**
 * The way to the box's farthest corner. When that is shorter than a radius, the whole box lies
 * within the circle.
 */
function farthest(x: number, y: number, box: Box): number {
  const across = Math.max(Math.abs(x - box.x), Math.abs(x - box.x - box.w));
  const down = Math.max(Math.abs(y - box.y), Math.abs(y - box.y - box.h));
  return Math.hypot(across, down);
}

const STEP = 0.02;
/**
 * Together the steps come to one whole `size` along `away` (50 × 0.02). If it still touches
 * something then, it stays where it has got to.
 */
const MOST_STEPS = 50;
const AIR = 0.08;

interface Round {
  /** Its middle, and where it gives way to. */
  readonly at: readonly [x: number, y: number];
  /**
   * A direction whose length counts too: [0, -1] climbs by 0.02 of the size at a step, and [0, 0]
   * would never move.
   */
  readonly away: readonly [x: number, y: number];
  readonly size: number;
  readonly opacity?: number;
}

/** Where it touches nothing any more. */
function placeBeside(
  layers: readonly Made[],
  { at, away, size }: Round,
  touches: (x: number, y: number, box: Box) => boolean,
): [x: number, y: number, w: number, h: number] {
  // Words count by their ink, so a disc may reach into the empty sides of a text's box.
  const boxes = layers.map((layer) => (layer.type === 'text' ? inkBox(layer) : layer));
  let [x, y] = at;
  for (let i = 0; i < MOST_STEPS && boxes.some((box) => touches(x, y, box)); i++) {
    x += away[0] * STEP * size;
    y += away[1] * STEP * size;
  }
  return [x - size / 2, y - size / 2, size, size];
}

export function discBeside(layers: readonly Made[], disc: Round & { fill: GradientFill }): Shape {
  // The radius and some air: a disc of 500 keeps 290 from the boxes.
  const reach = disc.size * (0.5 + AIR);
  const place = placeBeside(layers, disc, (x, y, box) => distance(x, y, box) < reach);
  return shapeLayer('ellipse', place, disc.fill, { opacity: disc.opacity ?? 1 });
}

const LINE_AIR = 0.03;

/** Words may stand inside it, or outside. */
export function ringBeside(layers: readonly Made[], ring: Round & Pick<Shape, 'stroke'>): Shape {
  const [inner, outer] = [ring.size * (0.5 - LINE_AIR), ring.size * (0.5 + LINE_AIR)];
  // The line runs through a box that begins within the outer edge and ends beyond the inner one.
  // For a size of 400 these lie at 212 and 188 from the middle, so a box whose farthest corner is
  // 188 away or less stands inside.
  const place = placeBeside(
    layers,
    ring,
    (x, y, box) => distance(x, y, box) < outer && farthest(x, y, box) > inner,
  );
  return shapeLayer('ellipse', place, null, { stroke: ring.stroke, opacity: ring.opacity ?? 1 });
}

/** Without the patterns that would run under words or buttons. */
export function clearOfWords(patterns: readonly Shape[], words: readonly Made[]): Shape[] {
  const boxes = words.map((layer) => (layer.type === 'text' ? inkBox(layer) : layer));
  // Boxes that only share an edge do not overlap, so such a pattern stays.
  return patterns.filter(
    ({ x, y, w, h }) =>
      !boxes.some((box) => x < box.x + box.w && box.x < x + w && y < box.y + box.h && box.y < y + h),
  );
}
