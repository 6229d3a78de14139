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
  writeSetting(KEY, { pid, project });
}

/** What the store may lack of a project. */
export function lastMomentOf(pid: string): LastMoment | null {
  const kept = readSetting(KEY, Kept, null);
  return kept?.pid === pid ? kept.project : null;
}

/** Once the store has this state; a later one stays. */
export function forgetLastMoment(pid: string, state: string): void {
  if (lastMomentOf(pid)?.state === state) writeSetting(KEY, null);
}
