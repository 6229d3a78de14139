/**
 * What a project knows of its photos and videos, so that opening it decodes none of them. Hundreds of small pictures lie in
 * one array for each kind, which the store writes only when it has changed.
 */
import * as v from 'valibot';
import type { FilmLook } from '../media/import/video-file';
import type { PhotoFacts } from '../media/photos/camera-photo';
import { mediaId } from '../tables/saved';
import type { MediaId, MediaRecord } from '../types';

interface KnownMedia<Facts> {
  /** With `onlyOld`, nothing when that would be a new array: the media are read once more then. */
  write(media: readonly MediaRecord[], onlyOld?: boolean): Uint8Array;
  /** None for projects of older releases: their media are read once more. */
  read(stored: unknown): Map<MediaId, Facts>;
}

function knownMedia<Facts extends Partial<MediaRecord>>(
  schema: { [Name in keyof Facts]: v.GenericSchema<unknown, Facts[Name]> },
  isKnown: (media: MediaRecord) => boolean,
): KnownMedia<Facts> {
  const names = ['id', ...Object.keys(schema)] as (keyof MediaRecord)[];
  const partsOf = (media: readonly MediaRecord[]) => media.flatMap((one) => names.map((name) => one[name]));
  const Stored = v.array(v.object({ id: mediaId, ...schema }));
  /** The array made or read last, and of what: as long as nothing changes, the store gets the same one. */
  let last = { of: [] as unknown[], bytes: new Uint8Array() };
  return {
    write(media, onlyOld = false) {
      const all = media.filter((one) => !one.missing && isKnown(one));
      const of = partsOf(all);
      if (of.length !== last.of.length || of.some((part, i) => part !== last.of[i])) {
        if (onlyOld) return new Uint8Array();
        const facts = all.map((one) => Object.fromEntries(names.map((name) => [name, one[name]])));
        last = { of, bytes: new TextEncoder().encode(JSON.stringify(facts)) };
      }
      return last.bytes;
    },
    read(stored) {
      try {
        const bytes = stored as Uint8Array<ArrayBuffer>;
        const found = v.parse(Stored, JSON.parse(new TextDecoder().decode(bytes)));
        last = { of: partsOf(found as unknown as MediaRecord[]), bytes };
        return new Map(found.map(({ id, ...facts }) => [id as MediaId, facts as unknown as Facts]));
      } catch {
        return new Map();
      }
    },
  };
}

const pixels = v.pipe(v.number(), v.integer(), v.minValue(1));
const picture = v.pipe(v.string(), v.startsWith('data:image/jpeg;base64,'));

export const knownPhotos = knownMedia<PhotoFacts>(
  { width: pixels, height: pixels, thumb: picture },
  ({ kind }) => kind === 'image',
);

export const knownFilms = knownMedia<FilmLook>(
  { thumb: picture, strip: v.array(v.object({ t: v.pipe(v.number(), v.minValue(0)), url: picture })) },
  // With a single picture, the others are still being made.
  ({ kind, strip }) => kind === 'video' && strip?.[1] !== undefined,
);
