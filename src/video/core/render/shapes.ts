/** Boxes, circles, arrows and the like, around the current origin. */
import type { Surface } from '../operations';
import type { TextItem } from '../types';
import { castShadow } from './shadow';
import type { TextLayout } from './text-layout';

type Outline = (surface: Surface, w: number, h: number, item: TextItem) => void;

/**
 * Each outline only adds to the current path, centred on the origin; `drawShape` begins the path
 * before and paints it after.
 */
const PATHS: Readonly<Record<string, Outline>> = {
  circle: (surface, w, h) => surface.ellipse(0, 0, w / 2, h / 2, 0, 0, 2 * Math.PI),
  arrow(surface, w, h) {
    // With w = 300 and h = 100 the head is 50 long, the neck lies at x = 100 and the shaft is 16
    // thick.
    const head = 0.5 * h;
    const shaft = 0.08 * h;
    const neck = w / 2 - head;
    const points = [
      [-w / 2, -shaft],
      [neck, -shaft],
      [neck, -head],
      [w / 2, 0],
      [neck, head],
      [neck, shaft],
      [-w / 2, shaft],
    ] as const;
    // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is needed.
    for (const [x, y] of points) surface.lineTo(x, y);
    surface.closePath();
  },
  line(surface, w) {
    surface.moveTo(-w / 2, 0);
    surface.lineTo(w / 2, 0);
  },
  frame: (surface, w, h) => surface.roundRect(-w / 2, -h / 2, w, h, 0.08 * Math.min(w, h)),
  highlight: (surface, w, h) => surface.rect(-w / 2, -h / 2, w, h),
  rect: (surface, w, h, item) =>
    surface.roundRect(-w / 2, -h / 2, w, h, (item.radius ?? 0.12) * Math.min(w, h)),
};

export function drawShape(surface: Surface, item: TextItem, { wmax: w, total: h }: TextLayout): void {
  const short = Math.min(w, h);
  const colour = item.color || '#ffffff';
  // `hasOwn` keeps inherited names such as "toString" from passing as shapes; unknown or absent
  // ones become a rect.
  const kind = item.shape && Object.hasOwn(PATHS, item.shape) ? item.shape : 'rect';
  surface.save();
  surface.fillStyle = surface.strokeStyle = colour;
  surface.lineCap = surface.lineJoin = 'round';
  surface.lineWidth = kind === 'line' ? Math.max(3, 0.12 * h) : Math.max(2, 0.06 * short);
  if (item.style === 'shadow' || item.style === 'neon') {
    const glows = item.style === 'neon';
    castShadow(surface, glows ? colour : 'rgba(0,0,0,.55)', short * (glows ? 0.25 : 0.1));
  }
  // Multiplied, not set, so that an opacity the caller has already chosen still counts.
  if (kind === 'highlight') surface.globalAlpha *= 0.45;
  surface.beginPath();
  PATHS[kind]?.(surface, w, h, item);
  // A line has no area to fill, and a highlight is filled even where `fill` is false.
  const hollow = kind === 'line' || kind === 'frame' || (kind !== 'highlight' && item.fill === false);
  if (hollow) surface.stroke();
  else surface.fill();
  surface.restore();
}
