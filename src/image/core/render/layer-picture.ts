/**
 * The picture of a layer on a canvas of its own, no larger than it shows, for all that can't be drawn straight onto the
 * page: masks, styles, and opacity over more than one stroke. While the view is drawn each step is kept, so that a
 * layer that only moves is never drawn again, and dragging a style's slider works out the styles alone.
 */
import { boxThrough } from '../geometry';
import { usedBitmaps } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { bytesOf, Keep, stateOf } from '../pixels/kept';
import { type LayerEffect, layerEffects } from '../tables/drawing';
import { type Drawing, type LayerPicture, typeOf } from '../tables/layer-types';
import type { DesignLayer, Drawable } from '../types';
import { layerMatrix } from './matrices';

/** Where a layer may show on the target, in whole device pixels. */
export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const MOST_BYTES = 256 * 2 ** 20;
/** Device pixels beside the target in which layers are still drawn. */
const MOST_MARGIN = 4096;
const kept = new Keep<LayerPicture>(MOST_BYTES);

export function forgetLayerPictures(): void {
  kept.clear();
}

/** These say where a layer lies or how it is mixed, not what it looks like. */
const ELSEWHERE: ReadonlySet<string> = new Set([
  ...['id', 'name', 'x', 'y', 'opacity', 'blend', 'hidden', 'locked', 'group', 'anim'],
]);

/** How far a layer is drawn beyond its box, in page pixels. */
function overhang(layer: DesignLayer): number {
  const { shadow } = layer;
  const cast = shadow ? Math.max(Math.abs(shadow.x), Math.abs(shadow.y)) + 2 * shadow.b : 0;
  return cast + (typeOf(layer)?.overhang?.(layer) ?? 0) + 2;
}

function areaOf(layer: DesignLayer, toTarget: DOMMatrixReadOnly, beyond: number, scale: number): Area {
  const matrix = toTarget.multiply(layerMatrix(layer));
  const { x, y, w, h } = boxThrough(matrix, { x: -layer.w / 2, y: -layer.h / 2, w: layer.w, h: layer.h });
  const room = Math.ceil(beyond * scale) + 1;
  return {
    left: Math.floor(x) - room,
    top: Math.floor(y) - room,
    right: Math.ceil(x + w) + room,
    bottom: Math.ceil(y + h) + room,
  };
}

/** What the picture looks like depends on these, but for the fields that later steps alone look at. */
function lookOf(layer: DesignLayer, later: ReadonlySet<string>): string {
  const fields = Object.entries(layer).filter(([key]) => !ELSEWHERE.has(key) && !later.has(key));
  return JSON.stringify(fields);
}

function shifted(picture: LayerPicture, dx: number, dy: number): LayerPicture {
  return { cv: picture.cv, x: picture.x + dx, y: picture.y + dy };
}

/** The layer with all its steps, for `target`; none when it lies beside it. `paint` draws the layer without them. */
export function layerPicture(
  target: CanvasRenderingContext2D,
  layer: DesignLayer,
  drawing: Drawing,
  effects: readonly LayerEffect[],
  paint: (context: CanvasRenderingContext2D) => void,
): LayerPicture | null {
  const keeps = !drawing.full && drawing.time === undefined;
  const exact = target.getTransform();
  const middle = exact.transformPoint({ x: layer.x + layer.w / 2, y: layer.y + layer.h / 2 });
  const [atX, atY] = [Math.round(middle.x), Math.round(middle.y)];
  // A kept picture moves by whole pixels, which nobody sees while it is on the screen.
  const toTarget = keeps ? new DOMMatrix([1, 0, 0, 1, atX - middle.x, atY - middle.y]).multiply(exact) : exact;
  const scale = Math.hypot(toTarget.a, toTarget.b) || 1;
  const reach = effects.reduce((sum, effect) => sum + (effect.reach?.(layer) ?? 0), 0);
  const all = areaOf(layer, toTarget, overhang(layer) + reach, scale);
  // What lies beside the target still casts its shadow onto it.
  const margin = Math.min(MOST_MARGIN, Math.ceil(reach * scale));
  const area: Area = {
    left: Math.max(all.left, -margin),
    top: Math.max(all.top, -margin),
    right: Math.min(all.right, target.canvas.width + margin),
    bottom: Math.min(all.bottom, target.canvas.height + margin),
  };
  const [width, height] = [area.right - area.left, area.bottom - area.top];
  // Numbers in a stranger's design may be so large that sums of them are none.
  if (!(width > 0 && height > 0)) return null;

  const isWhole = width === all.right - all.left && height === all.bottom - all.top;
  const { a, b, c, d } = toTarget;
  const place = isWhole ? '' : `${atX},${atY},${width},${height}`;

  const step = (index: number, later: ReadonlySet<string>, make: () => LayerPicture): LayerPicture => {
    if (!keeps) return make();
    const key = `${lookOf(layer, later)}|${stateOf(usedBitmaps(layer))}|${place}`;
    // Only the view shows signs for those who edit.
    const slot = `${layer.id}|${index}|${[a, b, c, d]}|${drawing.soon ?? false}`;
    const known = kept.get(slot, key);
    if (known) return shifted(known, atX, atY);
    const made = make();
    kept.set(slot, key, shifted(made, -atX, -atY), bytesOf(made.cv));
    return made;
  };
  const laterThan = (index: number) => new Set(effects.slice(index).flatMap(({ fields = [] }) => fields));

  const draw = (index: number): LayerPicture =>
    step(index, laterThan(index), () => {
      if (index > 0) return effects[index - 1]!.apply(draw(index - 1), layer, toTarget, drawing);
      const cv = newCanvas(width, height);
      const context = cv.getContext('2d')!;
      context.setTransform(new DOMMatrix([1, 0, 0, 1, -area.left, -area.top]).multiply(toTarget));
      paint(context);
      return { cv, x: area.left, y: area.top };
    });
  return draw(effects.length);
}

/** Where a layer may show on a target, in whole pixels of it. */
export function areaOnTarget(layer: DesignLayer, toTarget: DOMMatrixReadOnly): Area {
  const reach = effectsOf(layer, { scale: 1, full: true }).reduce(
    (sum, effect) => sum + (effect.reach?.(layer) ?? 0),
    0,
  );
  return areaOf(layer, toTarget, overhang(layer) + reach, Math.hypot(toTarget.a, toTarget.b));
}

/** Where a layer may show on its page, in whole page pixels; none when it lies beside it. */
export function areaOnPage(layer: DesignLayer, page: Pick<Drawable, 'w' | 'h'>): Area | null {
  const all = areaOnTarget(layer, new DOMMatrix());
  const area = {
    left: Math.max(0, all.left),
    top: Math.max(0, all.top),
    right: Math.min(Math.ceil(page.w), all.right),
    bottom: Math.min(Math.ceil(page.h), all.bottom),
  };
  return area.right > area.left && area.bottom > area.top ? area : null;
}

export const effectsOf = (layer: DesignLayer, drawing: Drawing): LayerEffect[] =>
  layerEffects.rows().filter((effect) => effect.suits(layer, drawing));
