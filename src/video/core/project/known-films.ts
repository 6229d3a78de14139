/** How a project's videos look on the timeline, so that opening it decodes none of them. */
import * as v from 'valibot';
import type { FilmLook } from '../media/import/video-file';
import { mediaId } from '../tables/saved';
import type { MediaId, MediaRecord } from '../types';

const picture = v.pipe(v.string(), v.startsWith('data:image/jpeg;base64,'));
const Known = v.array(
  v.object({
    id: mediaId,
    thumb: picture,
    strip: v.array(v.object({ t: v.pipe(v.number(), v.minValue(0)), url: picture })),
  }),
);

/** Made last, and of which videos: as long as nothing changes, the store gets the same one and doesn't write it. */
let last = { of: [] as unknown[], bytes: new Uint8Array() };

export function writeFilms(media: readonly MediaRecord[]): Uint8Array {
  // With a single picture, the others are still being made.
  const films = media.filter(({ kind, missing, strip }) => kind === 'video' && !missing && strip?.[1]);
  const of = films.flatMap(({ id, strip }) => [id, strip]);
  if (of.length !== last.of.length || of.some((part, i) => part !== last.of[i])) {
    const text = JSON.stringify(films.map(({ id, thumb, strip }) => ({ id, thumb, strip })));
    last = { of, bytes: new TextEncoder().encode(text) };
  }
  return last.bytes;
}

/** Videos that aren't among them are looked at once more. */
export function readFilms(stored: unknown): Map<MediaId, FilmLook> {
  try {
    const known = v.parse(Known, JSON.parse(new TextDecoder().decode(stored as Uint8Array)));
    return new Map(known.map(({ id, ...look }) => [id as MediaId, look]));
  } catch {
    return new Map();
  }
}
