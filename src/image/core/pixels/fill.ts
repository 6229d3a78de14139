/** Colours and gradients as a canvas takes them. */
import type { Box } from '../geometry';
import type { GradientFill } from '../types';

const USUAL_ANGLE = 135;

/** Runs through the middle of a box along its angle; `dx` and `dy` lead from there to its end. */
export function gradientLine({ ang = USUAL_ANGLE }: { ang?: number }, { x, y, w, h }: Box) {
  const radius = Math.hypot(w, h) / 2;
  const angle = (ang * Math.PI) / 180;
  return { cx: x + w / 2, cy: y + h / 2, radius, dx: Math.cos(angle) * radius, dy: Math.sin(angle) * radius };
}

/** What fills a box: a gradient runs through it along its angle, from corner to corner. */
export function paintFill(
  context: CanvasRenderingContext2D,
  fill: GradientFill | null | undefined,
  x: number,
  y: number,
  w: number,
  h: number,
): string | CanvasGradient {
  if (!fill) return 'transparent';
  if (typeof fill === 'string') return fill;
  const { cx, cy, radius, dx, dy } = gradientLine(fill, { x, y, w, h });
  const gradient = fill.radial
    ? context.createRadialGradient(cx, cy, 0, cx, cy, radius)
    : context.createLinearGradient(cx - dx, cy - dy, cx + dx, cy + dy);
  gradient.addColorStop(0, fill.a);
  gradient.addColorStop(1, fill.b);
  return gradient;
}
