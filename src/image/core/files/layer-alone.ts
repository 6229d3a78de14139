/** Single layers as pictures, for files that keep them apart. */
import { newCanvas } from '../pixels/canvas';
import { imDrawLayer } from '../render/draw-layer';
import { type Area, areaOnPage } from '../render/layer-picture';
import { typeOf } from '../tables/layer-types';
import type { DesignLayer, Drawable } from '../types';

export interface LayerAlone extends Area {
  readonly canvas: HTMLCanvasElement;
}

/** What of it lies on the page, without its opacity and blend; none when it lies beside it. */
export async function drawLayerAlone(layer: DesignLayer, page: Drawable): Promise<LayerAlone | null> {
  const area = areaOnPage(layer, page);
  if (!area) return null;
  await typeOf(layer)?.prepare?.(layer);
  const canvas = newCanvas(area.right - area.left, area.bottom - area.top);
  const context = canvas.getContext('2d')!;
  context.translate(-area.left, -area.top);
  const plain: DesignLayer = { ...layer, opacity: 1, blend: 'source-over', hidden: false };
  imDrawLayer(context, plain, { full: true, scale: 1 }, page);
  return { ...area, canvas };
}
