/** My library: files that people keep on this device, to use them in any project and any editor. */
import { Failure, recordFamily, Store } from '../../shell';
import { LibraryEntry, type LibraryKind, type LibraryRecord, mediaKindOf } from './library-record';
import { makeLibraryThumb, soundLength } from './look-inside';

const family = recordFamily<LibraryRecord>({ prefix: 'lib', entry: LibraryEntry, idStart: 'L' });

/** For showing, newest first; empty when it can't be read. */
export function libList(): Promise<LibraryRecord[]> {
  return family.list().catch(() => []);
}

/** What the caller knows already needn't be found out. */
export interface LibraryOptions {
  kind?: LibraryKind;
  thumb?: string | null;
  dur?: number;
  src?: string;
  credit?: string;
}

const PIECE_BYTES = 1024 ** 2;

async function haveSameBytes(one: Blob, other: Blob): Promise<boolean> {
  for (let at = 0; at < one.size; at += PIECE_BYTES) {
    const pieces = [one, other].map((file) => file.slice(at, at + PIECE_BYTES).arrayBuffer());
    const [a, b] = (await Promise.all(pieces)).map((piece) => new Uint8Array(piece)) as [
      Uint8Array,
      Uint8Array,
    ];
    if (a.some((byte, i) => byte !== b[i])) return false;
  }
  return one.size === other.size;
}

/** The same file, if it has been kept before. A song that was rendered anew often has its old name and size. */
async function kept(file: File): Promise<LibraryRecord | null> {
  for (const record of await libList()) {
    if (record.file !== file.name || record.size !== file.size) continue;
    const other = await libGet(record.id);
    if (other && (await haveSameBytes(file, other))) return record;
  }
  return null;
}

/** Fails with "unreadable" for a picture or video that can't be shown, and when there is no room. */
export async function libSave(file: File, options: LibraryOptions = {}): Promise<LibraryRecord> {
  const { kind = mediaKindOf(file), src = '', credit = '' } = options;
  const same = await kept(file);
  if (same) return same;
  let { thumb = null, dur = 0 } = options;
  if (!thumb && kind !== 'audio') {
    const look = await makeLibraryThumb(file, kind);
    if (!look) throw new Failure('unreadable');
    thumb = look.thumb;
    dur ||= look.dur;
  }
  if (kind === 'audio') dur ||= await soundLength(file);
  const about = {
    name: file.name.replace(/\.[^.]*$/, ''),
    file: file.name,
    type: file.type,
    size: file.size,
    kind,
    thumb,
    dur,
    src,
    credit,
    added: Date.now(),
  };
  const id = await family.add(file, about);
  return { ...about, id, updated: about.added };
}

/** The file of a record; `null` when either has gone. */
export async function libGet(id: string): Promise<File | null> {
  const record = (await libList()).find((known) => known.id === id);
  const kept = record && (await Store.get(family.key(id)));
  if (!record || kept === undefined) return null;
  if (kept instanceof File) return kept;
  // Older versions kept the bytes alone.
  const type = record.type || (kept instanceof Blob ? kept.type : '');
  return new File([kept as BlobPart], record.file || record.name, { type });
}

/** An id that isn't in the list changes nothing. */
export async function libDel(id: string): Promise<void> {
  if ((await family.list()).some((record) => record.id === id)) await family.remove(id);
}
