/** What clips show while the design is edited: the picture with which their page will begin. */
import {
  allLayers,
  type BitmapId,
  bitmapArrived,
  type LayerFrame,
  openDesign,
  storedBitmap,
  type VideoLayer,
} from '../../core';
import { clipFile } from './reader';

type Place = `${BitmapId}|${number}`;

const placeOf = ({ src, start = 0 }: VideoLayer): Place => `${src}|${start}`;

const stills = new Map<Place, HTMLCanvasElement>();
/** The last that came of each clip: while its slider is dragged, the next one is on its way. */
const newest = new Map<BitmapId, Place>();
const loading = new Map<Place, Promise<void>>();

function forgetOthers(): void {
  const doc = openDesign();
  const used = new Set<string>(newest.values());
  for (const layer of doc ? allLayers(doc) : []) if (layer.type === 'video') used.add(placeOf(layer));
  for (const place of stills.keys()) if (!used.has(place)) stills.delete(place);
  for (const [src, place] of newest)
    if (!storedBitmap(src)) {
      newest.delete(src);
      stills.delete(place);
    }
}

async function load(layer: VideoLayer): Promise<void> {
  const { src, start } = layer;
  const place = placeOf(layer);
  const bitmap = storedBitmap(src);
  if (!bitmap?.blob) return;
  const { stillOf } = await clipFile.quietly();
  const still = await stillOf(bitmap.blob, start).catch(() => bitmap.cv);
  stills.set(place, still);
  newest.set(src, place);
  forgetOthers();
  bitmapArrived(src);
}

/** Completes when its picture is there, or can't be had. */
export async function clipReady(layer: VideoLayer): Promise<void> {
  const place = placeOf(layer);
  if (!layer.start || stills.has(place)) return;
  let work = loading.get(place);
  if (!work) {
    work = load(layer).finally(() => loading.delete(place));
    loading.set(place, work);
  }
  await work.catch(() => {});
}

const isLoading = (src: BitmapId) => [...loading.keys()].some((place) => place.startsWith(`${src}|`));

/** The nearest that is there; the right one comes with a later frame. */
export function stillPicture(layer: VideoLayer): LayerFrame | null {
  const { src, start } = layer;
  const first = storedBitmap(src);
  if (!first) return null;
  const exact = start ? stills.get(placeOf(layer)) : first.cv;
  // One after the other: each arrival has the page drawn again, which asks for what it lacks then.
  if (!exact && !isLoading(src)) void clipReady(layer);
  const cv = exact ?? stills.get(newest.get(src)!) ?? first.cv;
  return { img: cv, w: cv.width, h: cv.height };
}
