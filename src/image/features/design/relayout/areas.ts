/** What fills the page or a part of it goes with the page's shape: colours stretch, photos show more or less. */
import {
  type BitmapId,
  type Box,
  type DesignLayer,
  type Fractions,
  IMB,
  isForWholePage,
  scaleLengths,
  type TableLayer,
} from '../../../core';
import { tableHeight } from '../../charts/draw-table';
import { bottom, fitFactor, type Ground, isUpright, right, type Size } from './boxes';
import { lookAt } from './interest';

const WHOLE: Fractions = { x: 0, y: 0, w: 1, h: 1 };
/** Shapes that look right at any proportion. */
const STRETCHED = ['rect', 'round', 'wave', 'dots', 'line', 'squiggle'];

type Cropped = DesignLayer & { src: BitmapId; crop?: Fractions | null };

function asPicture(layer: DesignLayer): Cropped | null {
  return layer.type === 'image' || layer.type === 'raster' || layer.type === 'video' ? layer : null;
}

/** Its mask, warp or outline would no longer lie where it did on the picture. */
const isBound = (layer: DesignLayer) =>
  Boolean(layer.mask || layer.warp || ('clip' in layer && layer.clip)) || !isUpright(layer);

export function coversPage({ x, y, w, h }: Box, page: Size & Partial<Box>): boolean {
  const [left, top] = [x - (page.x ?? 0), y - (page.y ?? 0)];
  return w >= 0.9 * page.w && h >= 0.9 * page.h && left <= 0.05 * page.w && top <= 0.05 * page.h;
}

/** From one edge of the page to the other. */
function spans(layer: DesignLayer, page: Size): boolean {
  const isAcross = layer.x <= 0.02 * page.w && right(layer) >= 0.98 * page.w;
  const isDown = layer.y <= 0.02 * page.h && bottom(layer) >= 0.98 * page.h;
  return isAcross || isDown;
}

/** One of several places in a row or column. */
function isInGrid(layer: DesignLayer, layers: readonly DesignLayer[], page: Size): boolean {
  const near = (a: number, b: number) => Math.abs(a - b) < 0.01 * Math.max(page.w, page.h);
  return layers.some((other) => {
    if (other === layer || !(asPicture(other) || other.type === 'frame')) return false;
    const isRow = near(other.y, layer.y) || near(bottom(other), bottom(layer));
    const isColumn = near(other.x, layer.x) || near(right(other), right(layer));
    return isRow || isColumn;
  });
}

/** Whether the layer changes its proportions with the page. All others only change their size. */
export function isArea(layer: DesignLayer, page: Size, layers: readonly DesignLayer[]): boolean {
  if (isForWholePage(layer)) return true;
  const picture = asPicture(layer);
  const isLarge = layer.w >= 0.45 * page.w && layer.h >= 0.3 * page.h;
  /** One of several photos, say. */
  const isPlace = layer.w >= 0.2 * page.w && layer.h >= 0.2 * page.h;
  if (layer.type === 'shape') {
    if (coversPage(layer, page) || spans(layer, page)) return true;
    return isLarge && isUpright(layer) && STRETCHED.includes(layer.kind);
  }
  if (isBound(layer)) return picture !== null && coversPage(layer, page);
  if (layer.type === 'frame' || layer.type === 'chart' || layer.type === 'table')
    return isPlace || spans(layer, page);
  // One that shows all of itself may be a logo, of which nothing must be cut off.
  const { crop } = picture ?? {};
  const wasCut = crop !== null && crop !== undefined && (crop.w < 0.999 || crop.h < 0.999);
  return (
    picture !== null &&
    (coversPage(layer, page) || spans(layer, page) || (isPlace && (wasCut || isInGrid(layer, layers, page))))
  );
}

/**
 * The part of a picture that fills a box of another shape: all that was seen as far as the picture goes on around it, and
 * no more of the rest than it takes.
 */
export function cropFor(before: Fractions, picture: Size, box: Size): Fractions {
  const wanted = (box.w / box.h) * (picture.h / picture.w);
  const seen = before.w / before.h;
  const grown = seen > wanted ? { w: before.w, h: before.w / wanted } : { w: before.h * wanted, h: before.h };
  const factor = Math.min(1, 1 / grown.w, 1 / grown.h);
  const [w, h] = [grown.w * factor, grown.h * factor];
  const within = (middle: number, length: number) => Math.min(1 - length, Math.max(0, middle - length / 2));
  return { x: within(before.x + before.w / 2, w), y: within(before.y + before.h / 2, h), w, h };
}

/** What a picture shows on the page: not what hangs over the page's edges. */
function seenOn(page: Box, { x, y, w, h, crop, flipX, flipY }: Cropped): Fractions {
  const shown = crop ?? WHOLE;
  /** From where to where, as shares of the side. */
  const ends = (from: number, length: number, [start, whole]: Span, isFlipped = false) => {
    const [first, last] = [(start - from) / length, (start + whole - from) / length];
    return [Math.max(0, isFlipped ? 1 - last : first), Math.min(1, isFlipped ? 1 - first : last)] as const;
  };
  const [left, end] = ends(x, w, [page.x, page.w], flipX);
  const [top, foot] = ends(y, h, [page.y, page.h], flipY);
  if (end <= left || foot <= top) return shown;
  return {
    x: shown.x + left * shown.w,
    y: shown.y + top * shown.h,
    w: (end - left) * shown.w,
    h: (foot - top) * shown.h,
  };
}

/** Where a side that may be too thin to stretch goes. */
function side(
  from: number,
  length: number,
  [start, page]: Span,
  place: (at: number) => number,
  factor: number,
) {
  if (length >= 0.08 * page) return [place(from), place(from + length) - place(from)] as const;
  const thin = length * factor;
  if (from - start <= 0.02 * page) return [place(from), thin] as const;
  if (from - start + length >= 0.98 * page) return [place(from + length) - thin, thin] as const;
  return [place(from + length / 2) - thin / 2, thin] as const;
}

type Span = readonly [start: number, length: number];

/** In a narrow column a table is lower, rather than cut its words short. */
function keepWords(table: TableLayer): void {
  const h = Math.min(table.h, tableHeight(table));
  table.y += (table.h - h) / 2;
  table.h = h;
}

/** Gives an area its place on the new page, or on the part of it that it belongs to. */
export function placeArea(layer: DesignLayer, page: Ground): void {
  const { before, after } = page;
  const factor = fitFactor(before, after);
  scaleLengths(layer, factor);
  const picture = asPicture(layer);
  if (picture && isBound(layer)) {
    // As large as it must be to cover the page in its own shape.
    const cover = Math.max(after.w / before.w, after.h / before.h);
    const [w, h] = [layer.w * cover, layer.h * cover];
    const middle = [
      (layer.x + layer.w / 2 - before.x) / before.w,
      (layer.y + layer.h / 2 - before.y) / before.h,
    ];
    const [x, y] = [after.x + middle[0]! * after.w - w / 2, after.y + middle[1]! * after.h - h / 2];
    Object.assign(layer, { x, y, w, h });
    return;
  }
  const isWhole = isForWholePage(layer) || (picture !== null && coversPage(layer, before));
  const seen = picture && isWhole ? seenOn(before, picture) : (picture?.crop ?? WHOLE);
  if (isWhole) Object.assign(layer, after);
  else {
    const [x, w] = side(layer.x, layer.w, [before.x, before.w], page.across, factor);
    const [y, h] = side(layer.y, layer.h, [before.y, before.h], page.down, factor);
    Object.assign(layer, { x, y, w, h });
    if (layer.type === 'table') keepWords(layer);
  }
  const bitmap = picture && IMB.get(picture.src);
  if (!picture || !bitmap) return;
  picture.crop = lookAt(bitmap, seen, cropFor(seen, bitmap, layer));
}
