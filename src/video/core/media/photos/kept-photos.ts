/** The photos that the preview draws. Hundreds would fill the memory: those that were shown last are kept. */
import { redrawSoon } from '../../playhead';
import type { MediaRecord } from '../../types';
import { keptPhoto, readPhoto } from './photo';

const MOST_BYTES = 384 * 1024 * 1024;
/** What was asked for this lately is in the picture, and stays whatever it takes. */
const IN_USE_MS = 1000;

/** When each kept photo was last shown, the latest at the end. */
const asked = new Map<MediaRecord, number>();
const coming = new WeakSet<MediaRecord>();
const unreadable = new WeakSet<MediaRecord>();

function noteAsked(media: MediaRecord, when: number): void {
  asked.delete(media);
  asked.set(media, when);
}

const bytesOf = ({ bitmap }: MediaRecord) => (bitmap ? 4 * bitmap.width * bitmap.height : 0);

/** Whether one more can be kept without letting go of another. */
export function hasRoomForPhotos(): boolean {
  return [...asked.keys()].reduce((sum, photo) => sum + (photo.url ? bytesOf(photo) : 0), 0) < MOST_BYTES;
}

/** Gives a photo the picture that stands for it while editing, and lets go of what is too much. */
export function keepPhoto(media: MediaRecord, bitmap: ImageBitmap, shown = -Infinity): void {
  media.bitmap = bitmap;
  noteAsked(media, shown);
  let bytes = 0;
  for (const [photo, when] of [...asked].reverse()) {
    bytes += bytesOf(photo);
    const isGone = !photo.url;
    if (!isGone && (bytes <= MOST_BYTES || performance.now() - when < IN_USE_MS)) continue;
    asked.delete(photo);
    photo.bitmap?.close();
    delete photo.bitmap;
  }
}

async function bringBack(media: MediaRecord): Promise<void> {
  coming.add(media);
  try {
    const bitmap = await keptPhoto(await readPhoto(media.file));
    if (media.url) keepPhoto(media, bitmap, performance.now());
    else bitmap.close();
  } catch {
    unreadable.add(media);
  }
  coming.delete(media);
  redrawSoon();
}

/** The photo as far as it is at hand; else it comes, and the frame is drawn again. */
export function photoOf(media: MediaRecord): ImageBitmap | undefined {
  if (media.bitmap) noteAsked(media, performance.now());
  else if (!coming.has(media) && !unreadable.has(media)) void bringBack(media);
  return media.bitmap;
}

export function isPhotoComing(media: MediaRecord): boolean {
  return coming.has(media);
}
