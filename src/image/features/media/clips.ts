/** Clips as layers: added, drawn, and their pictures at each moment of a film. */
import * as v from 'valibot';
import { aboutUnread, whyUnread } from '../../../audio/dsp';
import { roundTo, showToast, withBusy } from '../../../shell';
import {
  addBitmap,
  addLayer,
  addToPage,
  bitmapId,
  centerBox,
  clipShape,
  coveringPart,
  type Drawing,
  editDesign,
  endShadow,
  followLayer,
  fractions,
  IM,
  IMB,
  imStartDoc,
  type LayerFrame,
  type LayerType,
  layerById,
  loudness,
  paintFramed,
  someNumber,
  type VideoLayer,
} from '../../core';
import { currentPage, hasMotion, imPageDur, imPlayer, type MovingType } from '../motion';
import { isFilm, knownLengths, nameFrom, withType } from './files';
import { clipFile } from './reader';
import { clipReady, stillPicture } from './stills';

const LONGEST_NAME = 40;
/** A page that begins with a clip. */
const [PAGE_WIDTH, PAGE_HEIGHT] = [1080, 1920];
/** Seconds that a page shows at most for its clip. */
const LONGEST_PAGE = 60;

/** The page shows as long as the clip, unless it does so already. */
function makeTimeFor(seconds: number): void {
  const page = currentPage(IM.doc!);
  if (page.dur && page.dur >= seconds) return;
  // What comes in on it needs its time, too.
  const needed = !page.dur && hasMotion(page.layers, null) ? imPageDur(page) : 0;
  page.dur = Math.min(LONGEST_PAGE, Math.max(roundTo(seconds, 0.1), needed));
}

/**
 * Adds a clip in the middle of the page, or puts it into the selected photo frame. Begins a design when none is open.
 * False: it isn't there, and the user knows why.
 */
export async function imAddVideo(given: File, credit?: string): Promise<boolean> {
  const { pid } = IM;
  const file = withType(given, 'video/mp4');
  const selected = IM.sel.length === 1 ? layerById(IM.sel[0]) : undefined;
  const frameNow = selected?.type === 'frame' ? followLayer(selected) : () => undefined;
  const clip = await withBusy('Adding the video', async () => {
    const { lengthOf, stillOf } = await clipFile.quietly();
    return { canvas: await stillOf(file), seconds: await lengthOf(file) };
  }).catch(async (error: unknown) => {
    const why = [await whyUnread(file, error)];
    showToast(
      aboutUnread(why, 'MP4 (H.264)', () => "Couldn't open that video. Try an MP4."),
      'warn',
    );
  });
  if (!clip) return false;
  const name = nameFrom(file.name).slice(0, LONGEST_NAME);
  // Another design may have been opened meanwhile.
  if (IM.doc && IM.pid !== pid) return false;
  if (!IM.doc && !(await imStartDoc(PAGE_WIDTH, PAGE_HEIGHT, name || 'Video design'))) return false;
  const { canvas, seconds } = clip;
  addToPage((doc) => {
    makeTimeFor(seconds);
    const shown = { src: addBitmap(canvas, undefined, file), vol: 1, ...(credit && { credit }) };
    const frame = frameNow();
    if (frame?.type === 'frame') {
      const filled = { type: 'video', ...shown, crop: coveringPart(canvas, frame), name: 'Video' };
      Object.assign(frame, filled);
      return;
    }
    const { width, height } = canvas;
    const scale = Math.min(1, doc.w / width, doc.h / height);
    const [w, h] = [width * scale, height * scale];
    addLayer({ type: 'video', ...shown, name, ...centerBox(w, h, doc), w, h, start: 0 });
  });
  showToast('Video added. Press Play to see it move, and export as MP4 to keep the sound.', '', {
    label: 'Play',
    fn: () => imPlayer(IM.doc?.cur),
  });
  return true;
}

/** Behind all others, so that texts stay to be read. */
export function fillPageWith({ id }: VideoLayer): void {
  editDesign((doc) => {
    const layer = layerById(id);
    const bitmap = layer?.type === 'video' && IMB.get(layer.src);
    if (!layer || !bitmap) return false;
    const { w, h } = doc;
    const crop = coveringPart({ width: bitmap.w, height: bitmap.h }, doc);
    Object.assign(layer, { x: 0, y: 0, w, h, rot: 0, crop });
    doc.layers = [layer, ...doc.layers.filter((other) => other !== layer)];
    return true;
  });
}

/** Tells that it moves, at the top right; smaller than it by this much. */
const SIGN = 0.07;

function paintSign(context: CanvasRenderingContext2D, { w, h, clip, flipX, flipY }: VideoLayer): void {
  const r = SIGN * Math.min(w, h);
  // On a round one, where its edge is.
  const inset = clip === 'ellipse' ? 1 - Math.SQRT1_2 : 0;
  const [x, y] = [(w / 2) * (1 - inset) - 1.4 * r, -(h / 2) * (1 - inset) + 1.4 * r];
  endShadow(context);
  context.save();
  context.scale(flipX ? -1 : 1, flipY ? -1 : 1);
  context.beginPath();
  context.arc(x, y, r, 0, 2 * Math.PI);
  context.fillStyle = 'rgba(0,0,0,.45)';
  context.fill();
  context.beginPath();
  context.moveTo(x - 0.3 * r, y - 0.4 * r);
  context.lineTo(x + 0.45 * r, y);
  context.lineTo(x - 0.3 * r, y + 0.4 * r);
  context.fillStyle = '#fff';
  context.fill();
  context.restore();
}

/** Finer pictures take three times as long, and nobody sees it while they move. Far smaller ones would flicker. */
function moving({ w }: LayerFrame, layer: VideoLayer, { scale }: Drawing): ImageSmoothingQuality {
  const shown = w * (layer.crop?.w ?? 1);
  return shown > 2 * layer.w * scale ? 'medium' : 'low';
}

function paintClip(context: CanvasRenderingContext2D, layer: VideoLayer, drawing: Drawing): void {
  const frame = drawing.frames?.get(layer.id);
  const picture = frame ?? stillPicture(layer);
  if (picture) paintFramed(context, layer, picture, frame && moving(frame, layer, drawing));
  if (drawing.soon) paintSign(context, layer);
}

export const CLIP: LayerType<'video'> = {
  id: 'video',
  name: 'Video',
  sign: '▶',
  fields: {
    src: bitmapId,
    crop: v.nullish(fractions),
    clip: v.nullish(clipShape),
    seed: v.nullish(someNumber),
    radius: v.optional(someNumber),
    vol: v.optional(loudness),
    start: v.optional(v.pipe(someNumber, v.toMinValue(0))),
    credit: v.optional(v.string()),
  },
  paint: paintClip,
  ready: clipReady,
  bitmaps: ({ src }) => [src],
  beforePaste({ src }) {
    // It has been drawn, so its file was read.
    const seconds = knownLengths.get(IMB.get(src)?.blob ?? new Blob());
    if (seconds) makeTimeFor(seconds);
  },
};

/** At its end it begins anew. */
export const MOVING_CLIP: MovingType = {
  id: 'video',
  async open(layer) {
    const { src, start = 0 } = layer as VideoLayer;
    const file = IMB.get(src)?.blob;
    // Of some nothing is left but a picture.
    if (!file || !isFilm(file)) return null;
    const { lengthOf, openPictures } = await clipFile.quietly();
    const [pictures, length] = [await openPictures(file), await lengthOf(file)];
    return { at: (seconds) => pictures.at((start + seconds) % length), close: pictures.close };
  },
};
