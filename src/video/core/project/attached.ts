/** What other rooms attach to media records: kept with the project and in its file. */
import { mediaFields } from '../tables/saved';
import type { MediaRecord, SavedMedia } from '../types';
import { type Origin, readFields } from './decode';

/** The fields to be stored with a media. */
export function attachedTo(media: MediaRecord): object {
  const given = media as unknown as Readonly<Record<string, unknown>>;
  const known = mediaFields.rows().filter(({ id }) => given[id] !== undefined);
  return { ...media.others, ...Object.fromEntries(known.map(({ id }) => [id, given[id]])) };
}

/** The same of a stored media, or of one that a file describes. */
export function readAttached(stored: object, origin: Origin): Record<string, unknown> {
  const { id, file, name, proxy, path, type, ...attached } = stored as SavedMedia & Record<string, unknown>;
  return readFields(attached, mediaFields.rows(), origin);
}

export function attach(media: MediaRecord, attached: Readonly<Record<string, unknown>>): void {
  const isKnown = ([id]: [string, unknown]) => mediaFields.find(id) !== undefined;
  const fields = Object.entries(attached);
  Object.assign(media, Object.fromEntries(fields.filter(isKnown)));
  media.others = Object.fromEntries(fields.filter((field) => !isKnown(field)));
}
