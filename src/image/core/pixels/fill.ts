/** Colours and gradients as a canvas takes them. */
import type { GradientFill } from '../types';

const USUAL_ANGLE = 135;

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
  const middle = { x: x + w / 2, y: y + h / 2 };
  const radius = Math.hypot(w, h) / 2;
  const angle = ((fill.ang ?? USUAL_ANGLE) * Math.PI) / 180;
  const [along, down] = [Math.cos(angle) * radius, Math.sin(angle) * radius];
  const gradient = fill.radial
    ? context.createRadialGradient(middle.x, middle.y, 0, middle.x, middle.y, radius)
    : context.createLinearGradient(middle.x - along, middle.y - down, middle.x + along, middle.y + down);
  gradient.addColorStop(0, fill.a);
  gradient.addColorStop(1, fill.b);
  return gradient;
}
