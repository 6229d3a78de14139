/** Points and handles as they are drawn over the page, in stage pixels. */
import { type Point, SELECTED } from '../../core';

const THREAD = 'rgba(122,179,236,.8)';

export function drawThread(context: CanvasRenderingContext2D, ...points: readonly Point[]): void {
  context.strokeStyle = THREAD;
  context.lineWidth = 1;
  context.beginPath();
  // On an empty path the first lineTo only sets the starting point, so no moveTo is needed.
  for (const point of points) context.lineTo(...point);
  context.stroke();
}

export function drawDot(context: CanvasRenderingContext2D, [x, y]: Point, radius: number): void {
  context.fillStyle = SELECTED;
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
}

/**
 * Centred on the point: a side of 10 at (50, 50) covers 45 to 55, and half of the 1.5 px line lies
 * outside that. The styles stay set on the context afterwards.
 */
export function drawSquare(
  context: CanvasRenderingContext2D,
  [x, y]: Point,
  side: number,
  fill = '#fff',
  line = SELECTED,
): void {
  context.fillStyle = fill;
  context.strokeStyle = line;
  context.lineWidth = 1.5;
  context.beginPath();
  context.rect(x - side / 2, y - side / 2, side, side);
  context.fill();
  context.stroke();
}
