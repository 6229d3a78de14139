/** Older versions of each design, kept beside it: one every few minutes, and what would be lost otherwise. */
import * as v from 'valibot';
import { Store } from '../../../shell';
import {
  bitmapsNamedIn,
  type DesignDocument,
  designText,
  designThumb,
  IM,
  openDesign,
  sameValue,
  savedDesigns,
} from '../../core';

const MOST_VERSIONS = 30;
export const APART_MS = 4 * 60_000;

export interface DesignVersionSnapshot {
  /** When it was taken, in milliseconds since 1970. */
  readonly t: number;
  /** The JSON text of the design. */
  readonly doc: string;
  /** A small JPEG as a data address; empty when there is none. */
  readonly thumb: string;
}

const Version = v.object({
  t: v.number(),
  doc: v.string(),
  thumb: v.fallback(v.pipe(v.string(), v.startsWith('data:image/')), ''),
});

const KEY = 'iver:';

/** Newest first. Fails when the store can't be read. */
export async function readVersions(id: string): Promise<DesignVersionSnapshot[]> {
  const stored = await Store.get(KEY + id);
  return (Array.isArray(stored) ? (stored as unknown[]) : []).filter((one) => v.is(Version, one));
}

/** The open design keeps the files that its older versions show. */
function keepFilesOf(id: string, versions: readonly DesignVersionSnapshot[]): void {
  if (id === IM.pid) IM.verIds = new Set(versions.flatMap(({ doc }) => bitmapsNamedIn(doc)));
}

export const versionThumb = (doc: DesignDocument) => designThumb(doc, 200, 0.6);

/** Who edits the design with us belongs to it as it is now, not to a state of it. */
const textOf = (doc: DesignDocument) => designText({ ...doc, room: undefined });

/** The newest one that this page knows of. */
let newest: { id: string; t: number } | null = null;

const isYoung = (t: number) => Math.abs(Date.now() - t) < APART_MS;

/** Fields change their order when a design is opened again. */
function isSame(one: string, other: string): boolean {
  try {
    return sameValue(JSON.parse(one), JSON.parse(other));
  } catch {
    return false;
  }
}

interface Wanted {
  /** Also when the newest one is only a moment old. */
  readonly forced: boolean;
}

function add(id: string, doc: string, thumb: string, { forced }: Wanted): Promise<void> {
  // Other tabs may have the same design open.
  return navigator.locks.request(`velmoran-versions-${id}`, async () => {
    let versions = await readVersions(id);
    // They keep them when the store has no room for another one, too.
    keepFilesOf(id, versions);
    const [last] = versions;
    if (!last || ((forced || !isYoung(last.t)) && !isSame(last.doc, doc))) {
      versions = [{ t: Date.now(), doc, thumb }, ...versions].slice(0, MOST_VERSIONS);
      await Store.put(KEY + id, versions, { quiet: true });
    }
    newest = { id, t: versions[0]!.t };
    keepFilesOf(id, versions);
  }) as Promise<void>;
}

/**
 * Keeps a state of a saved design, open or not, that something else is about to replace. The files it shows must stay
 * in the design's record.
 */
export function keepVersion(id: string, doc: DesignDocument, thumb = ''): Promise<void> {
  return add(id, textOf(doc), thumb, { forced: true });
}

/** Keeps the open design as it is. Unless `forced`, there is one every few minutes. */
export async function imSnapshotVersion(forced = false): Promise<void> {
  const doc = openDesign();
  const { pid } = IM;
  if (!doc || !pid || (!forced && newest?.id === pid && isYoung(newest.t))) return;
  // Another design may be open by the time that the store answers.
  await add(pid, textOf(doc), versionThumb(doc), { forced });
}

/** They go with their design. */
export async function forgetVersionsOf(recordKey: string): Promise<void> {
  const start = savedDesigns.key('');
  if (recordKey.startsWith(start)) await Store.del(KEY + recordKey.slice(start.length));
}
