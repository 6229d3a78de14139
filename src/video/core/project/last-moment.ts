/**
 * Edits that the store lacks as yet: the last ones before the page closes, and those that wait for a large file or for
 * room. A small setting is kept at once. It holds the project without its files, and goes when the store has all.
 */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../../shell';
import type { SavedVideoProject } from '../types';
import { VX } from '../vx';
import { takeSnapshot } from './undo';
import { type Version, versionsInStore } from './versions';

const KEY = 'velmoran.vlast';

type LastMoment = Pick<SavedVideoProject, 'name' | 'state' | 'nextId' | 'chapters'>;

const Kept = v.nullable(
  v.object({
    pid: v.string(),
    /** Of the stored projects that these edits follow. */
    versions: v.array(v.nullable(v.string())),
    project: v.object({
      name: v.string(),
      state: v.string(),
      nextId: v.number(),
      chapters: v.record(v.string(), v.string()),
    }),
  }),
);

export function keepLastMoment(): void {
  const { chapters, nextId, pid, pname, swapped } = VX;
  if (!pid || swapped) return;
  const project: LastMoment = { name: pname, state: takeSnapshot(), nextId, chapters };
  writeSetting(KEY, { pid, versions: versionsInStore(), project });
}

/** What the store lacks of a project that it holds in this version. */
export function lastMomentOf(pid: string, version: Version): LastMoment | null {
  const kept = readSetting(KEY, Kept, null);
  return kept?.pid === pid && kept.versions.includes(version) ? kept.project : null;
}

/** Called when the store has the project in this version. A save that began earlier may lack the last edits. */
export function forgetLastMoment(pid: string, version: Version): void {
  const kept = readSetting(KEY, Kept, null);
  if (kept?.pid === pid && !kept.versions.includes(version)) writeSetting(KEY, null);
}
