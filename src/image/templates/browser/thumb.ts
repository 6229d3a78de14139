/** Draws how templates will look: with their fonts, and with photos in their frames as soon as there are some. */
import { BUSY, type StockItem, stockFile } from '../../../library';
import { failureCode, oneByOne, waitMs, yieldToEventLoop } from '../../../shell';
import {
  addBitmap,
  type BuiltPage,
  bytesOf,
  copyCanvas,
  type DesignTemplate,
  decodeToCanvas,
  dropBitmap,
  imRender,
  imTplBuild,
  isTextReady,
  Keep,
  pageReady,
  photoInFrame,
} from '../../core';
import { isReachable, pickTemplatePhotos } from './photos';

/** A card waits no longer for its fonts. If they come later, it is drawn again. */
const FONTS_WAIT_MS = 1000;

/** One that can't be made stays blank; nobody misses it among the others. */
function build(template: DesignTemplate): BuiltPage {
  try {
    return imTplBuild(template, template[2], template[3]);
  } catch {
    return { bg: null, layers: [] };
  }
}

const hasFonts = ({ layers }: BuiltPage) =>
  layers.every((layer) => layer.type !== 'text' || !layer.font || isTextReady(layer));

/** Answers whether all have come, those of italic words, too. */
async function fontsCome(page: BuiltPage): Promise<boolean> {
  if (isReachable()) await pageReady(page);
  return hasFonts(page);
}

interface Thumb {
  readonly template: DesignTemplate;
  frames: number;
  /** Whether photos are in them. */
  isFilled: boolean;
  /** The visit in which its fonts could not be had. */
  lacksFonts: number;
  /** The visit in which photos were last asked for. */
  asked: number;
}

const thumbs = new WeakMap<HTMLCanvasElement, Thumb>();

/** Photos in place of the first frames. Their bitmaps are only there while `draw` runs. */
function withPhotos(page: BuiltPage, photos: readonly HTMLCanvasElement[], draw: () => void): void {
  const frames = page.layers.filter(({ type }) => type === 'frame');
  const ids = photos.slice(0, frames.length).map((photo, i) => {
    const id = addBitmap(photo);
    Object.assign(frames[i]!, photoInFrame(frames[i]!, photo, id));
    return id;
  });
  try {
    draw();
  } finally {
    ids.forEach(dropBitmap);
  }
}

function paint(canvas: HTMLCanvasElement, [, , w, h]: DesignTemplate, page: BuiltPage): void {
  const scale = Math.min(canvas.width / w, canvas.height / h);
  const context = canvas.getContext('2d')!;
  context.resetTransform();
  context.clearRect(0, 0, canvas.width, canvas.height);
  context.save();
  context.translate((canvas.width - w * scale) / 2, (canvas.height - h * scale) / 2);
  context.scale(scale, scale);
  context.beginPath();
  context.rect(0, 0, w, h);
  context.clip();
  // Nothing of it is worth keeping for the next frame of the open design.
  imRender(context, { w, h, ...page }, { scale, full: true });
  context.restore();
}

/** Lines break as the fonts have them that are there by now, so the page is made anew after these have come. */
function draw(
  canvas: HTMLCanvasElement,
  thumb: Thumb,
  photos: readonly HTMLCanvasElement[] = [],
  page = build(thumb.template),
): void {
  try {
    thumb.frames = page.layers.filter(({ type }) => type === 'frame').length;
    thumb.isFilled = photos.length > 0;
    withPhotos(page, photos, () => paint(canvas, thumb.template, page));
  } catch {
    // Nor one that can't be drawn.
  }
}

const isCurrent = (canvas: HTMLCanvasElement, thumb: Thumb) => thumbs.get(canvas) === thumb;

const inTurn = oneByOne();

/** Several are ready at once when a font comes: one after the other, so that the page goes on meanwhile. */
function drawSoon(
  canvas: HTMLCanvasElement,
  thumb: Thumb,
  photos?: readonly HTMLCanvasElement[],
): Promise<void> {
  return inTurn(async () => {
    await yieldToEventLoop();
    if (isCurrent(canvas, thumb)) draw(canvas, thumb, photos);
  });
}

async function drawWithFonts(canvas: HTMLCanvasElement, thumb: Thumb, page: BuiltPage): Promise<void> {
  const come = fontsCome(page);
  const isLate = await Promise.race([come.then(() => false), waitMs(FONTS_WAIT_MS).then(() => true)]);
  await drawSoon(canvas, thumb);
  wantPhotos(canvas);
  if (!(await come)) thumb.lacksFonts = visit;
  if (!isLate) return;
  if (!thumb.isFilled) {
    await drawSoon(canvas, thumb);
    return;
  }
  // Its photos are at hand.
  Object.assign(thumb, { isFilled: false, asked: 0 });
  wantPhotos(canvas);
}

/** Until the fonts have come, the card has the background alone: letters of other fonts would be cut off. */
export function drawThumb(canvas: HTMLCanvasElement, template: DesignTemplate): void {
  const thumb: Thumb = { template, frames: 0, isFilled: false, lacksFonts: 0, asked: 0 };
  thumbs.set(canvas, thumb);
  const page = build(template);
  if (hasFonts(page)) {
    draw(canvas, thumb, [], page);
    wantPhotos(canvas);
    return;
  }
  const { bg } = template[4];
  if (bg) paint(canvas, template, { bg, layers: [] });
  void drawWithFonts(canvas, thumb, page);
}

/** Longer than any card's canvas needs. */
const SMALL_SIDE = 480;
const smallPhotos = new Keep<HTMLCanvasElement>(32 * 2 ** 20);

async function smallPhoto({ thumb, file, title }: StockItem): Promise<HTMLCanvasElement> {
  const address = thumb || file;
  const known = smallPhotos.get(address, '');
  if (known) return known;
  const picture = await decodeToCanvas(await stockFile({ file: address, title }));
  const factor = Math.min(1, SMALL_SIDE / Math.max(picture.width, picture.height));
  const small = copyCanvas(picture, picture.width * factor, picture.height * factor);
  return smallPhotos.set(address, '', small, bytesOf(small));
}

/** People come to look at templates again and again; what failed is tried once each time. */
let visit = 1;
/** What photos could not be looked for in this visit. */
const failed = new Set<string | undefined>();
/** After so many, others would fail as well. */
const MOST_FAILURES = 2;

export function beginVisit(): void {
  visit++;
  failed.clear();
}

/** After so long, a card looks again in a catalogue that had no search left for it. */
const AGAIN_MS = 15_000;

/** Cards that are nearly in view get theirs, too. */
const NEARLY_PX = 200;

function isInView(canvas: HTMLCanvasElement): boolean {
  const { top, bottom, width } = canvas.getBoundingClientRect();
  return width > 0 && bottom > -NEARLY_PX && top < innerHeight + NEARLY_PX;
}

const photosInTurn = oneByOne();

/** For a card that somebody comes back to: what could not be had the last time is asked for again. */
export function completeThumb(canvas: HTMLCanvasElement): void {
  const thumb = thumbs.get(canvas);
  if (thumb?.lacksFonts && thumb.lacksFonts !== visit && isReachable()) drawThumb(canvas, thumb.template);
  else wantPhotos(canvas);
}

/** Looks for photos once the card has been drawn, if there are none yet. */
function wantPhotos(canvas: HTMLCanvasElement): void {
  const thumb = thumbs.get(canvas);
  if (!thumb?.frames || thumb.isFilled || thumb.asked === visit) return;
  thumb.asked = visit;
  void photosInTurn(async () => {
    const { photoQ } = thumb.template;
    if (failed.has(photoQ) || failed.size >= MOST_FAILURES || !isCurrent(canvas, thumb)) return;
    if (!isInView(canvas)) {
      // Whoever comes back to it asks again.
      thumb.asked = 0;
      return;
    }
    try {
      const photos = await pickTemplatePhotos(thumb.template, thumb.frames, smallPhoto, { spare: 'card' });
      if (photos.length > 0) await drawSoon(canvas, thumb, photos);
    } catch (error) {
      if (failureCode(error) !== BUSY) {
        failed.add(photoQ);
        return;
      }
      thumb.asked = 0;
      setTimeout(() => wantPhotos(canvas), AGAIN_MS);
    }
  });
}
