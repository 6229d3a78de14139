/**
 * The last edits before the page closes. The store can't promise to finish what it is given then; a small setting is
 * kept at once. It holds the project without its files, and goes when the store has all.
 */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../../shell';
import type { SavedVideoProject } from '../types';
import { VX } from '../vx';
import { takeSnapshot } from './undo';

const KEY = 'velmoran.vlast';

type LastMoment = Pick<SavedVideoProject, 'name' | 'state' | 'nextId' | 'chapters'>;

const Kept = v.nullable(
  v.object({
    pid: v.string(),
    at: v.number(),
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
  writeSetting(KEY, { pid, at: Date.now(), project });
}

const keptOf = (pid: string) => {
  const kept = readSetting(KEY, Kept, null);
  return kept?.pid === pid ? kept : null;
};

/** What the store may lack of a project. */
export function lastMomentOf(pid: string): LastMoment | null {
  return keptOf(pid)?.project ?? null;
}

/** Called when the store has the project as it was at this time. A save that began earlier may lack the last edits. */
export function forgetLastMoment(pid: string, savedAt: number): void {
  const kept = keptOf(pid);
  if (kept && kept.at <= savedAt) writeSetting(KEY, null);
}
