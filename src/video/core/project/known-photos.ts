/**
 * What a project knows of its photos, so that opening it decodes none of them. Hundreds of small pictures lie in one array,
 * which the store writes only when it has changed.
 */
import * as v from 'valibot';
import type { PhotoFacts } from '../media/photos/camera-photo';
import { mediaId } from '../tables/saved';
import type { MediaId, MediaRecord } from '../types';

const pixels = v.pipe(v.number(), v.integer(), v.minValue(1));
const Known = v.array(
  v.object({
    id: mediaId,
    width: pixels,
    height: pixels,
    thumb: v.pipe(v.string(), v.startsWith('data:image/jpeg;base64,')),
  }),
);

/** The array made last: as long as nothing changes, the store gets the same one. */
let last = { text: '', bytes: new Uint8Array() };

export function writePhotos(media: readonly MediaRecord[]): Uint8Array {
  const photos = media.filter(({ kind, missing }) => kind === 'image' && !missing);
  const text = JSON.stringify(photos.map(({ id, width, height, thumb }) => ({ id, width, height, thumb })));
  if (text !== last.text) last = { text, bytes: new TextEncoder().encode(text) };
  return last.bytes;
}

/** None for projects of older releases: their photos are read once more. */
export function readPhotos(stored: unknown): Map<MediaId, PhotoFacts> {
  try {
    const known = v.parse(Known, JSON.parse(new TextDecoder().decode(stored as Uint8Array)));
    return new Map(known.map(({ id, ...facts }) => [id as MediaId, facts]));
  } catch {
    return new Map();
  }
}
