/** The page on its stage: zoom, place, and one drawing a frame. */
import { byId, listen } from '../../../shell';
import { imDraw } from '../operations';
import { drawPage } from '../render/page-view';
import { IM } from '../state';
import { overlays } from '../tables/drawing';
import { showTypedLine } from '../text/inline-edit';
import type { DesignDocument, Drawable } from '../types';

export const LEAST_ZOOM = 0.02;
export const MOST_ZOOM = 32;
const MARGIN_PX = 40;
const LEAST_MARGIN_PX = 10;
const LOW_STAGE_PX = 320;
/** Small pages aren't blown up further when they are fitted. */
const MOST_FITTED = 4;
const SQUARE_PX = 12;

export const viewCanvas = () => byId<HTMLCanvasElement>('imCanvas');
export const stageElement = () => byId('imStage');

let isDue = false;
let fitted = { w: 0, h: 0, y: 0 };

export function drawSoon(): void {
  if (isDue) return;
  isDue = true;
  requestAnimationFrame(drawView);
}

function checkerboard(context: CanvasRenderingContext2D, w: number, h: number): void {
  const side = SQUARE_PX / IM.z;
  const { clientWidth, clientHeight } = stageElement();
  // Only those on the stage: near by, a page has millions.
  const first = (start: number) => Math.max(0, Math.floor(-start / SQUARE_PX));
  const end = (start: number, length: number, shown: number) =>
    Math.min(length * IM.z, shown - start) / SQUARE_PX;
  const [right, bottom] = [end(IM.ox, w, clientWidth), end(IM.oy, h, clientHeight)];
  const left = first(IM.ox);
  context.fillStyle = '#e6e6e6';
  for (let row = first(IM.oy); row < bottom; row++) {
    for (let column = left + ((left + row) % 2); column < right; column += 2) {
      context.fillRect(column * side, row * side, side, side);
    }
  }
}

/**
 * The whole pixels of the screen between two places of the page. At its edges, where a photo covers pixels only in part,
 * a light ground would shine through as a thin line.
 */
function wholePixels(length: number, zoom: number, start: number): [from: number, length: number] {
  const from = Math.ceil(start - 0.01);
  const to = Math.max(from + 1, Math.floor(start + length * zoom + 0.01));
  return [(from - start) / zoom, (to - from) / zoom];
}

/** The shadow of the page, and the squares that show through it. */
function drawGround(context: CanvasRenderingContext2D, { w, h, bg }: Drawable, ratio: number): void {
  const { a: zoom, e: left, f: top } = context.getTransform();
  const [x, across] = wholePixels(w, zoom, left);
  const [y, down] = wholePixels(h, zoom, top);
  context.save();
  context.shadowColor = 'rgba(0,0,0,.45)';
  context.shadowBlur = 24 * ratio;
  context.fillStyle = '#fff';
  context.fillRect(x, y, across, down);
  context.restore();
  if (bg) return;
  context.save();
  context.beginPath();
  context.rect(x, y, across, down);
  context.clip();
  checkerboard(context, w, h);
  context.restore();
}

function drawView(): void {
  isDue = false;
  const { doc } = IM;
  const stage = stageElement();
  const [width, height] = [stage.clientWidth, stage.clientHeight];
  if (!doc || width === 0) return;
  // Undo, too, changes the size of a page that was shown whole, and typing may have moved it.
  const isMoved = IM.oy !== fitted.y && !IM.editing;
  if (IM.autoFit && (doc.w !== fitted.w || doc.h !== fitted.h || isMoved)) {
    fitView();
    return;
  }
  const canvas = viewCanvas();
  const ratio = devicePixelRatio || 1;
  const [w, h] = [Math.round(width * ratio), Math.round(height * ratio)];
  if (canvas.width !== w || canvas.height !== h) Object.assign(canvas, { width: w, height: h });
  const context = canvas.getContext('2d')!;
  context.setTransform(ratio * IM.z, 0, 0, ratio * IM.z, ratio * IM.ox, ratio * IM.oy);
  const drawing = { scale: IM.z * ratio, full: false, typing: IM.editing, soon: true };
  drawPage(context, doc, drawing, (below) => drawGround(below, doc, ratio));
  context.setTransform(ratio, 0, 0, ratio, 0, 0);
  for (const overlay of overlays.rows()) {
    context.save();
    overlay.draw(context, doc);
    context.restore();
  }
}

/** Above a sheet there is little room, and the handle that turns a layer needs only what is below the page. */
const marginAbove = (height: number) => (height < LOW_STAGE_PX ? LEAST_MARGIN_PX : MARGIN_PX);

/** At which the whole page shows. */
function fittedZoom({ w, h }: DesignDocument): number {
  const { clientWidth: width, clientHeight: height } = stageElement();
  const free = height - MARGIN_PX - marginAbove(height);
  return Math.min((width - 2 * MARGIN_PX) / w, free / h, MOST_FITTED);
}

/** Whoever brings the page back to about its whole size by hand means just that. */
export function fitNearlyFitted(): void {
  if (!IM.doc) return;
  const zoom = IM.z / fittedZoom(IM.doc);
  if (zoom > 0.8 && zoom < 1.15) fitView();
}

/** Shows the whole page. A stage that has no size yet fits it as soon as it has one. */
export function fitView(): void {
  const { doc } = IM;
  const { clientWidth: width, clientHeight: height } = stageElement();
  if (!doc) return;
  IM.autoFit = true;
  fitted = { w: doc.w, h: doc.h, y: IM.oy };
  if (Math.min(width, height) <= 2 * MARGIN_PX) return;
  IM.z = fittedZoom(doc);
  IM.ox = (width - doc.w * IM.z) / 2;
  IM.oy = (height - MARGIN_PX + marginAbove(height) - doc.h * IM.z) / 2;
  fitted.y = IM.oy;
  imDraw();
  showZoom();
}

/** Zooms so that the point of the page below that point of the stage stays where it is. */
export function zoomAt(
  factor: number,
  sx = stageElement().clientWidth / 2,
  sy = stageElement().clientHeight / 2,
): void {
  const before = IM.z;
  IM.autoFit = false;
  IM.z = Math.min(MOST_ZOOM, Math.max(LEAST_ZOOM, before * factor));
  IM.ox = sx - ((sx - IM.ox) * IM.z) / before;
  IM.oy = sy - ((sy - IM.oy) * IM.z) / before;
  imDraw();
  showZoom();
}

function showZoom(): void {
  byId('imZoomV').textContent = `${Math.round(IM.z * 100)}%`;
}

/** Keeps the page in place when the stage changes its size, and what is typed in sight. */
export function watchStage(): void {
  const settle = () => {
    if (IM.autoFit) fitView();
    else imDraw();
    showTypedLine();
  };
  new ResizeObserver(settle).observe(stageElement());
  // On some phones the keyboard lies over the page, whose size stays.
  listen(visualViewport!, 'resize', settle);
}
