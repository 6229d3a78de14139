/** What the list of My library tells of a file. */
import * as v from 'valibot';
import type { ListEntry } from '../../shell';

export type LibraryKind = 'image' | 'audio' | 'video';

export interface LibraryRecord extends ListEntry {
  /** Without its ending. */
  name: string;
  /** The file's whole name. */
  file: string;
  /** Empty when unknown. */
  type: string;
  /** Bytes. */
  size: number;
  kind: LibraryKind;
  /** A JPEG's data address; none for sounds. */
  thumb: string | null;
  /** Seconds; 0 for pictures. */
  dur: number;
  /** Where it came from ("Freesound · Ann"); empty for the user's own files. */
  src: string;
  /** What must be written under a work that uses it; empty when nothing is asked for. */
  credit: string;
  /** Milliseconds since 1970. */
  added: number;
}

const text = v.fallback(v.string(), '');
const number = v.fallback(v.number(), 0);

export const LibraryEntry = v.looseObject({
  id: v.string(),
  name: text,
  updated: number,
  file: text,
  type: text,
  size: number,
  kind: v.picklist(['image', 'audio', 'video']),
  thumb: v.fallback(v.nullable(v.pipe(v.string(), v.startsWith('data:image/'))), null),
  dur: number,
  src: text,
  credit: text,
  added: number,
}) as v.GenericSchema<unknown, LibraryRecord>;

const PICTURE = /\.(?:jpe?g|png|webp|gif|avif)$/i;
const SOUND = /\.(?:mp3|wav|m4a|aac|ogg|opus|flac)$/i;

export function mediaKindOf({ name, type }: Pick<File, 'name' | 'type'>): LibraryKind {
  if (type.startsWith('image/') || PICTURE.test(name)) return 'image';
  return type.startsWith('audio/') || SOUND.test(name) ? 'audio' : 'video';
}
