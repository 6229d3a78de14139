/** The stored projects and their list. */
import * as v from 'valibot';
import { recordFamily } from '../../../shell';
import type { ProjectIndexEntry } from '../types';

const Entry = v.looseObject({
  id: v.string(),
  name: v.fallback(v.string(), ''),
  updated: v.fallback(v.number(), 0),
  dur: v.optional(v.fallback(v.number(), 0)),
  thumb: v.optional(v.fallback(v.pipe(v.string(), v.startsWith('data:image/')), '')),
});

export const storedProjects = recordFamily<ProjectIndexEntry>({
  prefix: 'vproj',
  entry: Entry as v.GenericSchema<unknown, ProjectIndexEntry>,
  idStart: 'p',
  newest: 'last',
  openKey: 'qm-vproj',
});

/** For finding a free name; empty when it can't be read. */
export async function projIndex(): Promise<ProjectIndexEntry[]> {
  return storedProjects.list().catch(() => []);
}

/** "My video", "My video 2" … */
export function nextProjectName(entries: readonly ProjectIndexEntry[]): string {
  const taken = new Set(entries.map(({ name }) => name));
  if (!taken.has('My video')) return 'My video';
  let n = 2;
  while (taken.has(`My video ${n}`)) n++;
  return `My video ${n}`;
}
