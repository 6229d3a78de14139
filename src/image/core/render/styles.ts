/** Layer styles: shadow, glow and outline around a layer, and a shadow inside it. */
import { newCanvas } from '../pixels/canvas';
import { castShadow } from '../pixels/shadow';
import type { LayerEffect } from '../tables/drawing';
import type { LayerPicture } from '../tables/layer-types';
import type { DesignLayer, Shadow, StyleKey, StyleOptions } from '../types';
import { distanceField } from './distance';

export const IM_FX: readonly (readonly [key: StyleKey, label: string, defaults: Omit<StyleOptions, 'on'>])[] = [
  ['shadow', 'Drop shadow', { c: 'rgba(0,0,0,0.5)', b: 24, x: 0, y: 12 }],
  ['glow', 'Outer glow', { c: '#ffd166', b: 30 }],
  ['stroke', 'Outline', { c: '#ffffff', w: 8 }],
  ['inner', 'Inner shadow', { c: 'rgba(0,0,0,0.6)', b: 16, x: 0, y: 6 }],
];

export function hasLayerFx({ fx }: DesignLayer): boolean {
  return IM_FX.some(([key]) => fx?.[key]?.on);
}

/** Bent, so that its shadow is cast after that. */
export function isWarped({ type, warp }: DesignLayer): boolean {
  return type !== 'adjust' && Boolean(warp) && warp!.mode !== 'none';
}

/** A style that is on, with its defaults below what is set. Warped layers have one shadow and no other style. */
function style(layer: DesignLayer, wanted: StyleKey): Required<StyleOptions> | null {
  if (isWarped(layer) && (wanted !== 'shadow' || layer.shadow)) return null;
  const set = layer.fx?.[wanted];
  const defaults = IM_FX.find(([key]) => key === wanted)![2];
  return set?.on ? { b: 0, x: 0, y: 0, w: 0, ...defaults, ...set } : null;
}

/** How far a layer's shadows fall to a side, in page pixels. */
export function shadowOffset(layer: DesignLayer): number {
  const shadows = [layer.shadow, style(layer, 'shadow'), style(layer, 'inner')];
  return Math.max(...shadows.map((shadow) => (shadow ? Math.hypot(shadow.x, shadow.y) : 0)));
}

const fields = new WeakMap<HTMLCanvasElement, Float32Array>();

function fieldOf(cv: HTMLCanvasElement): Float32Array {
  let field = fields.get(cv);
  if (!field) {
    const { width, height } = cv;
    field = distanceField(cv.getContext('2d')!.getImageData(0, 0, width, height).data, width, height);
    fields.set(cv, field);
  }
  return field;
}

/** All that lies within that many pixels of the picture, in one colour. */
function widened(cv: HTMLCanvasElement, by: number, colour: string): HTMLCanvasElement {
  const wide = newCanvas(cv.width, cv.height);
  const context = wide.getContext('2d')!;
  const pixels = context.createImageData(wide.width, wide.height);
  const { data } = pixels;
  const field = fieldOf(cv);
  for (let i = 0; i < field.length; i++) {
    const cover = by + 0.5 - field[i]!;
    if (cover > 0) data[4 * i + 3] = 255 * cover;
  }
  context.putImageData(pixels, 0, 0);
  context.globalCompositeOperation = 'source-in';
  context.fillStyle = colour;
  context.fillRect(0, 0, wide.width, wide.height);
  return wide;
}

/** The shadow that falls into the picture from its own edge. */
function innerShadow(cv: HTMLCanvasElement, shadow: Shadow, scale: number): HTMLCanvasElement {
  const inside = newCanvas(cv.width, cv.height);
  const [width, height] = [cv.width, cv.height];
  // All around the picture is solid, far enough for its shadow to have no outer edge.
  const room = Math.ceil((Math.max(Math.abs(shadow.x), Math.abs(shadow.y)) + 2 * shadow.b) * scale) + 1;
  const around = newCanvas(width + 2 * room, height + 2 * room);
  const solid = around.getContext('2d')!;
  solid.fillRect(0, 0, around.width, around.height);
  solid.globalCompositeOperation = 'destination-out';
  solid.drawImage(cv, room, room);
  const context = inside.getContext('2d')!;
  castShadow(context, shadow, scale, () => context.drawImage(around, -room, -room));
  context.globalCompositeOperation = 'destination-in';
  context.drawImage(cv, 0, 0);
  return inside;
}

function styled({ cv, x, y }: LayerPicture, layer: DesignLayer, scale: number): LayerPicture {
  const result = newCanvas(cv.width, cv.height);
  const context = result.getContext('2d')!;
  const cast = (shadow: Shadow) => castShadow(context, shadow, scale, () => context.drawImage(cv, 0, 0));
  const shadow = style(layer, 'shadow');
  const glow = style(layer, 'glow');
  const outline = style(layer, 'stroke');
  const inner = style(layer, 'inner');
  if (shadow) cast(shadow);
  if (glow) {
    cast({ ...glow, x: 0, y: 0 });
    cast({ ...glow, x: 0, y: 0, b: glow.b / 2 });
  }
  if (outline) context.drawImage(widened(cv, outline.w * scale, outline.c), 0, 0);
  context.drawImage(cv, 0, 0);
  if (inner) context.drawImage(innerShadow(cv, inner, scale), 0, 0);
  return { cv: result, x, y };
}

export const stylesEffect: LayerEffect = {
  id: 'styles',
  order: 300,
  fields: ['fx'],
  suits: hasLayerFx,
  reach(layer) {
    const shadow = style(layer, 'shadow');
    return Math.max(
      shadow ? Math.max(Math.abs(shadow.x), Math.abs(shadow.y)) + 2 * shadow.b : 0,
      2 * (style(layer, 'glow')?.b ?? 0),
      style(layer, 'stroke')?.w ?? 0,
    );
  },
  apply: (picture, layer, { a, b }) => styled(picture, layer, Math.hypot(a, b) || 1),
};
