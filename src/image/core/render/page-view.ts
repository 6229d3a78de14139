/**
 * The page as the view shows it. While one layer changes, all that lies below it is one picture, and so are the layers
 * above it: each frame draws little more than the layer itself.
 */
import { usedBitmaps } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { redrawWhenReady, stateOf } from '../pixels/kept';
import { IM } from '../state';
import { type Drawing, typeOf } from '../tables/layer-types';
import type { DesignLayer, Drawable, GradientFill, LayerId } from '../types';
import { imRender } from './document';
import { imDrawLayer } from './draw-layer';

/** Layers that are drawn together, on top of what lies below them, or each by itself. */
interface Part {
  readonly layers: readonly DesignLayer[];
  readonly picture: HTMLCanvasElement | null;
}

interface Frame {
  /** Where the page lies, and what else all its layers depend on. */
  readonly view: string;
  readonly looks: ReadonlyMap<LayerId, string>;
  /** None while the view itself moves. */
  readonly parts: readonly Part[] | null;
  /** Drawn anew each time. */
  readonly live: ReadonlySet<LayerId>;
  /** The page is put together by itself before it gets onto the view. */
  readonly isApart: boolean;
}

/** More layers that no longer change are put together again. */
const MOST_IDLE = 8;

let last: Frame | null = null;

const lookOf = (layer: DesignLayer) => JSON.stringify(layer) + stateOf(usedBitmaps(layer));

/** Whether it can be drawn without what lies below it. */
function isPlain(layer: DesignLayer): boolean {
  return (layer.blend || 'source-over') === 'source-over' && !typeOf(layer)?.above;
}

function isSolid(bg: GradientFill | null): boolean {
  const colours = bg === null ? [] : typeof bg === 'string' ? [bg] : [bg.a, bg.b];
  return colours.length > 0 && colours.every((colour) => /^#([\da-f]{3}|[\da-f]{6})$/i.test(colour));
}

function ownCanvas(like: CanvasRenderingContext2D): CanvasRenderingContext2D {
  const own = newCanvas(like.canvas.width, like.canvas.height).getContext('2d')!;
  own.setTransform(like.getTransform());
  return own;
}

/** What lies below the page: its shadow, and the squares that show through it. */
export type Ground = (context: CanvasRenderingContext2D) => void;

/** To whole pixels of the view: on half of one, what an adjustment changes would show as a line along the edge. */
function clipTo(context: CanvasRenderingContext2D, { w, h }: Drawable): void {
  const toView = context.getTransform();
  const [left, top] = [Math.round(toView.e), Math.round(toView.f)];
  context.resetTransform();
  context.beginPath();
  context.rect(
    left,
    top,
    Math.round(toView.e + w * toView.a) - left,
    Math.round(toView.f + h * toView.d) - top,
  );
  context.clip();
  context.setTransform(toView);
}

/** The page and everything up to the first live layer is one part; above, plain layers are put together. */
function split(
  context: CanvasRenderingContext2D,
  page: Drawable,
  drawing: Drawing,
  live: ReadonlySet<LayerId>,
  ground: Ground | null,
): Part[] {
  // A live layer may be shown again without a new split.
  const shown = page.layers.filter(({ id, hidden }) => !hidden || live.has(id));
  const first = shown.findIndex(({ id }) => live.has(id));
  const below = first < 0 ? shown : shown.slice(0, first);
  const base = ownCanvas(context);
  if (ground) {
    ground(base);
    clipTo(base, page);
  }
  imRender(base, { ...page, layers: below }, drawing);
  const parts: Part[] = [{ layers: below, picture: base.canvas }];
  let run: DesignLayer[] = [];
  const endRun = () => {
    if (run.length > 1) {
      const together = ownCanvas(context);
      imRender(together, { ...page, bg: null, layers: run }, drawing);
      parts.push({ layers: run, picture: together.canvas });
    } else if (run.length > 0) {
      parts.push({ layers: run, picture: null });
    }
    run = [];
  };
  for (const layer of shown.slice(below.length)) {
    if (!live.has(layer.id) && isPlain(layer)) {
      run.push(layer);
      continue;
    }
    endRun();
    parts.push({ layers: [layer], picture: null });
  }
  endRun();
  return parts;
}

function drawParts(
  context: CanvasRenderingContext2D,
  page: Drawable,
  drawing: Drawing,
  parts: readonly Part[],
): void {
  // Undo and other rooms may have put other records in the place of the layers.
  const current = new Map(page.layers.map((layer) => [layer.id, layer]));
  for (const [index, { layers, picture }] of parts.entries()) {
    if (picture) {
      context.save();
      context.resetTransform();
      // The lowest one has all there is around the page, too.
      if (index === 0) context.globalCompositeOperation = 'copy';
      context.drawImage(picture, 0, 0);
      context.restore();
      if (index === 0) clipTo(context, page);
    } else {
      for (const { id } of layers) imDrawLayer(context, current.get(id)!, drawing, page);
    }
  }
}

/** Draws the page into the view, which it fills anew. The context leads from page pixels to device pixels. */
export function drawPage(
  target: CanvasRenderingContext2D,
  page: Drawable,
  drawing: Drawing,
  ground: Ground,
): void {
  const { a, e, f } = target.getTransform();
  const { width, height } = target.canvas;
  const { w, h, bg, layers } = page;
  const order = layers.map(({ id }) => id).join();
  const view = JSON.stringify([a, e, f, width, height, w, h, bg, order, drawing.typing]);
  const looks = new Map(layers.map((layer) => [layer.id, lookOf(layer)]));
  const isStill = last?.view === view;
  const changed = layers.filter(({ id }) => isStill && last?.looks.get(id) !== looks.get(id));
  // Layers that mix with what lies below them mix with the page, not with the squares that show through it.
  const isApart = !isSolid(bg) && !layers.every(isPlain);

  let parts: readonly Part[] | null = null;
  let live: ReadonlySet<LayerId> = new Set();
  if (isStill) {
    // What is selected is what will most likely change next.
    const wanted = new Set([...changed.map(({ id }) => id), ...IM.sel]);
    const isPrepared =
      last?.parts &&
      last.isApart === isApart &&
      last.live.size <= wanted.size + MOST_IDLE &&
      [...wanted].every((id) => last!.live.has(id));
    live = isPrepared ? last!.live : wanted;
    parts = isPrepared ? last!.parts : split(target, page, drawing, live, isApart ? null : ground);
  }
  last = { view, looks, parts, live, isApart };
  for (const layer of layers) redrawWhenReady(layer);

  target.save();
  if (isApart || !parts) {
    target.save();
    target.resetTransform();
    target.clearRect(0, 0, width, height);
    target.restore();
    ground(target);
    clipTo(target, page);
  }
  const context = isApart ? ownCanvas(target) : target;
  if (parts) drawParts(context, page, drawing, parts);
  else imRender(context, page, drawing);
  if (isApart) {
    target.resetTransform();
    target.drawImage(context.canvas, 0, 0);
  }
  target.restore();
}
