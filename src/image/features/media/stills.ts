/** What clips show while the design is edited: the picture with which their page will begin. */
import {
  allLayers,
  bitmapArrived,
  type LayerFrame,
  openDesign,
  storedBitmap,
  type VideoLayer,
} from '../../core';
import { clipFile } from './reader';

type Start = number;

/** Of one clip, as long as that is there. */
interface Stills {
  readonly known: Map<Start, HTMLCanvasElement>;
  readonly loading: Map<Start, Promise<void>>;
  /** The last that came: while the slider is dragged, the next one is on its way. */
  newest: HTMLCanvasElement | null;
}

const all = new WeakMap<object, Stills>();

function stillsOf(bitmap: object): Stills {
  let stills = all.get(bitmap);
  if (!stills) {
    stills = { known: new Map(), loading: new Map(), newest: null };
    all.set(bitmap, stills);
  }
  return stills;
}

async function load({ src, start = 0 }: VideoLayer, stills: Stills): Promise<void> {
  const bitmap = storedBitmap(src);
  if (!bitmap?.blob) return;
  const { stillOf } = await clipFile.quietly();
  const still = await stillOf(bitmap.blob, start).catch(() => bitmap.cv);
  const { known } = stills;
  // Those that the slider has passed are needed no more.
  const doc = openDesign();
  const used = (doc ? allLayers(doc) : []).map((layer) => 'start' in layer && layer.src === src && layer.start);
  for (const other of known.keys()) if (!used.includes(other)) known.delete(other);
  known.set(start, still);
  stills.newest = still;
  bitmapArrived(src);
}

/** Completes when its picture is there, or can't be had. */
export async function clipReady(layer: VideoLayer): Promise<void> {
  const { src, start } = layer;
  const bitmap = storedBitmap(src);
  if (!start || !bitmap) return;
  const stills = stillsOf(bitmap);
  const { known, loading } = stills;
  if (known.has(start)) return;
  let work = loading.get(start);
  if (!work) {
    work = load(layer, stills).finally(() => loading.delete(start));
    loading.set(start, work);
  }
  await work.catch(() => {});
}

/** The nearest that is there; the right one comes with a later frame. */
export function stillPicture(layer: VideoLayer): LayerFrame | null {
  const bitmap = storedBitmap(layer.src);
  if (!bitmap) return null;
  const { known, loading, newest } = stillsOf(bitmap);
  const exact = layer.start ? known.get(layer.start) : bitmap.cv;
  // One after the other: each arrival has the page drawn again, which asks for what it lacks then.
  if (!exact && loading.size === 0) void clipReady(layer);
  const cv = exact ?? newest ?? bitmap.cv;
  return { img: cv, w: cv.width, h: cv.height };
}
