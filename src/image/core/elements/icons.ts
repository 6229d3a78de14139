/** Line icons, drawn in any size and colour. */
import drawings from 'virtual:design-icons';
import { escapeHtml } from '../../../shell';
import { drawAsOne } from '../render/draw-layer';
import type { IconLayer } from '../types';

/** Icons are drawn on a grid of this many units. */
const GRID = 24;
/**
 * In grid units, so the line grows with the icon: 18 pixels wide on an icon of 240.
 */
export const USUAL_LINE = 1.8;
const USUAL_COLOUR = '#111111';

/** Icon name to its drawing in an SVG file of 24 x 24 units, without a colour. */
export const IM_ICONS: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(drawings).map(([name, [lines]]) => [name, `<path d="${lines}"/>`]),
);

interface Look {
  /** The "d" of paths. */
  readonly lines: string;
  /**
   * Areas to fill by the even-odd rule, which leaves holes open; empty for an icon of lines only.
   */
  readonly filled: string;
  readonly colour: string;
}

/**
 * Shared by canvas and SVG, so that both show the same icon. Only own keys count, or a name such
 * as "constructor" would find something inherited. A filled icon is stroked along its `around`
 * outline instead of its usual lines.
 */
function lookOf({ icon, color, fillIcon }: IconLayer): Look | null {
  const drawing = Object.hasOwn(drawings, icon) ? drawings[icon] : undefined;
  if (!drawing) return null;
  const [lines, filled, around] = drawing;
  const colour = typeof color === 'string' ? color : USUAL_COLOUR;
  return fillIcon ? { lines: around, filled, colour } : { lines, filled: '', colour };
}

/**
 * Keyed by the path data in grid units, so one entry serves every size and colour.
 */
const paths = new Map<string, Path2D>();

function pathOf(outline: string): Path2D {
  const path = paths.get(outline) ?? new Path2D(outline);
  paths.set(outline, path);
  return path;
}

export function paintIcon(context: CanvasRenderingContext2D, layer: IconLayer): void {
  const look = lookOf(layer);
  if (!look) return;
  const { w, h, sw, shadow } = layer;
  // Expects the origin in the middle of the layer: the shift by -12 units puts the grid's corner
  // at -w/2, -h/2.
  const draw = (to: CanvasRenderingContext2D) => {
    to.scale(w / GRID, h / GRID);
    to.translate(-GRID / 2, -GRID / 2);
    to.lineWidth = sw ?? USUAL_LINE;
    to.lineCap = 'round';
    to.lineJoin = 'round';
    to.strokeStyle = look.colour;
    to.fillStyle = look.colour;
    if (look.filled) to.fill(pathOf(look.filled), 'evenodd');
    to.stroke(pathOf(look.lines));
  };
  // Fill and stroke would each cast a shadow, one of them onto the other; drawn as one they cast a
  // single shadow.
  if (look.filled && shadow) drawAsOne(context, layer, draw);
  else draw(context);
}

/**
 * Repeats the steps of paintIcon as markup, so a change to one belongs in the other. The colour is
 * escaped because it is put into attributes. Null for an unknown icon.
 */
export function iconForSvg(layer: IconLayer): string | null {
  const look = lookOf(layer);
  if (!look) return null;
  const { w, h, sw } = layer;
  const colour = escapeHtml(look.colour);
  const filled = look.filled
    ? `<path d="${look.filled}" fill="${colour}" fill-rule="evenodd" stroke="none"/>`
    : '';
  return `<g transform="scale(${w / GRID} ${h / GRID}) translate(${-GRID / 2} ${-GRID / 2})" fill="none" stroke="${colour}" stroke-width="${sw ?? USUAL_LINE}" stroke-linecap="round" stroke-linejoin="round">${filled}<path d="${look.lines}"/></g>`;
}
