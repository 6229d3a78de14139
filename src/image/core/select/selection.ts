/** The selected pixels: opaque places of a canvas that has the page's size. They are no part of the design. */
import type { Box, Point } from '../geometry';
import { imDraw, refreshPanels, refreshSelectionOutline } from '../operations';
import { inTurn, paintAway } from '../paint/away';
import { type Area, paintJobs } from '../paint/jobs';
import { newCanvas } from '../pixels/canvas';
import { imRender } from '../render/document';
import { IM } from '../state';
import type { DesignDocument, Drawable } from '../types';

/** Less than this counts as nothing. */
const SHADE = 8;
const STRIP_PIXELS = 1 << 20;
/** The wand looks at a page no longer than this. */
const MOST_SEEN = 1600;

/** Around everything on a canvas; there may be less of it. */
const boxes = new WeakMap<HTMLCanvasElement, Box>();

function wholeOf({ width, height }: HTMLCanvasElement): Box {
  return { x: 0, y: 0, w: width, h: height };
}

const boxAround = (canvas: HTMLCanvasElement): Box => boxes.get(canvas) ?? wholeOf(canvas);

function unite(a: Box, b: Box): Box {
  const [x, y] = [Math.min(a.x, b.x), Math.min(a.y, b.y)];
  return { x, y, w: Math.max(a.x + a.w, b.x + b.w) - x, h: Math.max(a.y + a.h, b.y + b.h) - y };
}

/** The whole pixels of a canvas that a box touches. */
function onCanvas({ x, y, w, h }: Box, { width, height }: HTMLCanvasElement): Box {
  const [left, top] = [Math.max(0, Math.floor(x)), Math.max(0, Math.floor(y))];
  const [right, bottom] = [Math.min(width, Math.ceil(x + w)), Math.min(height, Math.ceil(y + h))];
  return { x: left, y: top, w: Math.max(0, right - left), h: Math.max(0, bottom - top) };
}

/** An empty canvas of the page's size, whose pixels are read. */
export function pageCanvas(page: Pick<Drawable, 'w' | 'h'> | null = IM.doc): HTMLCanvasElement {
  const canvas = newCanvas(page?.w ?? 1, page?.h ?? 1);
  canvas.getContext('2d', { willReadFrequently: true });
  return canvas;
}

/** A canvas of the page's size with something on it that lies within the box. */
export function pageArea(
  box: Box,
  draw: (context: CanvasRenderingContext2D) => void,
  page?: Pick<Drawable, 'w' | 'h'>,
): HTMLCanvasElement {
  const canvas = pageCanvas(page);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff';
  draw(context);
  boxes.set(canvas, onCanvas(box, canvas));
  return canvas;
}

/** Goes through the rows that may hold something, some at a time, until `see` answers true. */
function eachStrip(canvas: HTMLCanvasElement, see: (pixels: ImageData, left: number, top: number) => boolean) {
  const { x, y, w, h } = boxAround(canvas);
  if (w === 0 || h === 0) return;
  const context = canvas.getContext('2d')!;
  const rows = Math.max(1, Math.floor(STRIP_PIXELS / w));
  for (let top = y; top < y + h; top += rows) {
    if (see(context.getImageData(x, top, w, Math.min(rows, y + h - top)), x, top)) return;
  }
}

function isEmpty(canvas: HTMLCanvasElement): boolean {
  let found = false;
  eachStrip(canvas, ({ data }) => {
    for (let at = 3; at < data.length && !found; at += 4) found = data[at]! > SHADE;
    return found;
  });
  return !found;
}

/** The smallest box around all that is on a canvas. */
export function alphaBounds(canvas: HTMLCanvasElement): Box | null {
  let [left, top, right, bottom] = [Infinity, Infinity, -1, -1];
  eachStrip(canvas, ({ data, width }, x, y) => {
    for (let at = 3, pixel = 0; at < data.length; at += 4, pixel++) {
      if (data[at]! <= SHADE) continue;
      const column = x + (pixel % width);
      if (column < left) left = column;
      if (column > right) right = column;
      bottom = y + Math.floor(pixel / width);
      if (bottom < top) top = bottom;
    }
    return false;
  });
  return right < 0 ? null : { x: left, y: top, w: right - left + 1, h: bottom - top + 1 };
}

export function selectionContains(mask: HTMLCanvasElement, x: number, y: number): boolean {
  const [column, row] = [Math.floor(x), Math.floor(y)];
  if (column < 0 || row < 0 || column >= mask.width || row >= mask.height) return false;
  return mask.getContext('2d')!.getImageData(column, row, 1, 1).data[3]! > 127;
}

function showSelection(): void {
  refreshSelectionOutline();
  refreshPanels();
  imDraw();
}

/** How new pixels go with the selected ones. */
export type SelectHow = 'new' | 'add' | 'sub' | 'both';

const BLENDS = { add: 'source-over', sub: 'destination-out', both: 'destination-in' } as const;

/** Selects pixels: these alone, or together with what is selected already. */
export function imSetSel(mask: HTMLCanvasElement, how: SelectHow = 'new'): void {
  const before = IM.selMask;
  if (!before || how === 'new') {
    IM.selMask = mask;
  } else {
    const context = before.getContext('2d')!;
    context.save();
    context.globalCompositeOperation = BLENDS[how] ?? BLENDS.both;
    // Only an intersection changes anything beyond the new pixels.
    const { x, y, w, h } = how === 'both' ? wholeOf(mask) : boxAround(mask);
    if (w > 0 && h > 0) context.drawImage(mask, x, y, w, h, x, y, w, h);
    context.restore();
    if (how === 'add') boxes.set(before, unite(boxAround(before), boxAround(mask)));
  }
  if (IM.selMask && isEmpty(IM.selMask)) IM.selMask = null;
  showSelection();
}

/** The area inside a rectangle or ellipse from corner to corner, or inside a line through all points. */
export function imShapeMask(kind: string, points: readonly Point[]): HTMLCanvasElement {
  const xs = points.map(([x]) => x);
  const ys = points.map(([, y]) => y);
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  const box = { x, y, w: Math.max(...xs) - x, h: Math.max(...ys) - y };
  return pageArea(box, (context) => {
    context.beginPath();
    traceArea(context, kind, points);
    context.fill();
  });
}

export function traceArea(path: CanvasPath, kind: string, points: readonly Point[]): void {
  const [from, to] = [points[0]!, points.at(-1)!];
  const [w, h] = [to[0] - from[0], to[1] - from[1]];
  if (kind === 'rect') path.rect(from[0], from[1], w, h);
  else if (kind === 'ellipse') {
    path.ellipse(from[0] + w / 2, from[1] + h / 2, Math.abs(w / 2), Math.abs(h / 2), 0, 0, 2 * Math.PI);
  } else for (const point of points) path.lineTo(...point);
}

export function imSelAll(): void {
  const { doc } = IM;
  if (!doc) return;
  const whole = { x: 0, y: 0, w: doc.w, h: doc.h };
  imSetSel(pageArea(whole, (context) => context.fillRect(0, 0, doc.w, doc.h)));
}

export function imSelNone(): void {
  IM.selMask = null;
  showSelection();
}

export function invertSelection(): void {
  const { doc, selMask } = IM;
  if (!doc || !selMask) return;
  const whole = { x: 0, y: 0, w: doc.w, h: doc.h };
  imSetSel(
    pageArea(whole, (context) => {
      context.fillRect(0, 0, doc.w, doc.h);
      context.globalCompositeOperation = 'destination-out';
      context.drawImage(selMask, 0, 0);
      context.globalCompositeOperation = 'source-over';
    }),
  );
}

/** How far a blur can be seen. */
const BLUR_REACH = 3;

async function soften(radius: number, limit?: number): Promise<void> {
  await inTurn(async () => {
    const { selMask } = IM;
    if (!selMask || radius <= 0) return;
    const { x, y, w, h } = boxAround(selMask);
    const room = Math.ceil(BLUR_REACH * radius);
    // What lies beyond the page's edge isn't selected, so the blur reaches in from there, too.
    const around = { x: x - room, y: y - room, w: w + 2 * room, h: h + 2 * room };
    const { picture, box } = await paintAway('soften', async () => ({
      picture: await createImageBitmap(selMask, around.x, around.y, around.w, around.h),
      radius,
      limit,
    }));
    // Something else may have been selected meanwhile.
    if (IM.selMask !== selMask) return;
    const part = box ?? { x: 0, y: 0, w: 0, h: 0 };
    imSetSel(
      pageArea({ ...part, x: part.x + around.x, y: part.y + around.y }, (context) =>
        context.drawImage(picture, around.x, around.y),
      ),
    );
    picture.close();
  });
}

/** Below 0 it shrinks. The edge becomes hard. */
export function growSelection(by: number): Promise<void> {
  return soften(Math.abs(by), by > 0 ? 10 : 245);
}

export function featherSelection(radius: number): Promise<void> {
  return soften(radius);
}

/** What the wand is asked, and the selection that an answer makes. */
function wand(
  x: number,
  y: number,
  tolerance: number,
  connected: boolean,
  source: HTMLCanvasElement | Drawable | null = IM.doc,
) {
  const page: Pick<DesignDocument, 'w' | 'h'> = IM.doc ?? { w: 1, h: 1 };
  const factor = Math.min(1, MOST_SEEN / Math.max(page.w, page.h));
  const seen = newCanvas(page.w * factor, page.h * factor);
  const [across, down] = [seen.width / page.w, seen.height / page.h];
  const context = seen.getContext('2d')!;
  context.scale(across, down);
  if (source instanceof HTMLCanvasElement) context.drawImage(source, 0, 0, page.w, page.h);
  else if (source) imRender(context, source, { scale: factor });
  const ask = () => {
    const copy = new OffscreenCanvas(seen.width, seen.height);
    copy.getContext('2d')!.drawImage(seen, 0, 0);
    return { picture: copy.transferToImageBitmap(), x: x * across, y: y * down, tolerance, connected };
  };
  const select = ({ picture, box }: Area) => {
    const part = box ?? { x: 0, y: 0, w: 0, h: 0 };
    const area = { x: part.x / across, y: part.y / down, w: part.w / across, h: part.h / down };
    const draw = (own: CanvasRenderingContext2D) => {
      own.imageSmoothingEnabled = false;
      own.drawImage(picture, 0, 0, page.w, page.h);
    };
    const mask = pageArea(area, draw, page);
    picture.close();
    return mask;
  };
  return { ask, select };
}

/** The pixels that look like the one at that point, on the whole page or in a picture of it. */
export async function imWand(...given: Parameters<typeof wand>): Promise<HTMLCanvasElement> {
  const { ask, select } = wand(...given);
  return select(await paintAway('alike', async () => ask()));
}

/** The same for page scripts, which get it at once. */
export function wandAtOnce(...given: Parameters<typeof wand>): HTMLCanvasElement {
  const { ask, select } = wand(...given);
  return select(paintJobs.alike(ask()));
}
