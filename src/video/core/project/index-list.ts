/** The list of stored projects. */
import * as v from 'valibot';
import { Store } from '../../../shell';
import { PROJ_INDEX_KEY, type ProjectIndexEntry, type SavedVideoProject } from '../types';

const Entry = v.looseObject({
  id: v.string(),
  name: v.fallback(v.string(), ''),
  updated: v.fallback(v.number(), 0),
  dur: v.optional(v.fallback(v.number(), 0)),
  thumb: v.optional(v.fallback(v.pipe(v.string(), v.startsWith('data:image/')), '')),
});

/** Fails when the store can't be read: a list that is only half known must never be written back. */
export async function readIndex(): Promise<ProjectIndexEntry[]> {
  const stored = await Store.get(PROJ_INDEX_KEY);
  const list: unknown[] = Array.isArray(stored) ? stored : [];
  return list.flatMap((entry) => {
    const known = v.safeParse(Entry, entry);
    return known.success ? [known.output as ProjectIndexEntry] : [];
  });
}

/** For showing; empty when it can't be read. */
export async function projIndex(): Promise<ProjectIndexEntry[]> {
  return readIndex().catch(() => []);
}

/** Changes the list as it stands now, one change after the other in all tabs. */
export function changeIndex(change: (entries: ProjectIndexEntry[]) => ProjectIndexEntry[]): Promise<void> {
  return navigator.locks.request('velmoran-projects', async () => {
    await Store.put(PROJ_INDEX_KEY, change(await readIndex()));
  }) as Promise<void>;
}

export function projectKey(id: string): string {
  return `vproj:${id}`;
}

const OPEN_PROJECT = 'qm-vproj';

/** The project that was open last in this tab, else in any. */
export function rememberedProject(): string | null {
  try {
    return sessionStorage.getItem(OPEN_PROJECT) ?? localStorage.getItem(OPEN_PROJECT);
  } catch {
    return null;
  }
}

export function rememberProject(id: string | null): void {
  try {
    for (const settings of [sessionStorage, localStorage]) {
      if (id === null) settings.removeItem(OPEN_PROJECT);
      else settings.setItem(OPEN_PROJECT, id);
    }
  } catch {
    // The latest project opens instead next time.
  }
}

/** "My video", "My video 2" … */
export function nextProjectName(entries: readonly ProjectIndexEntry[]): string {
  const taken = new Set(entries.map(({ name }) => name));
  if (!taken.has('My video')) return 'My video';
  let n = 2;
  while (taken.has(`My video ${n}`)) n++;
  return `My video ${n}`;
}

export function newProjectId(): string {
  const chance = Math.random().toString(36).slice(2, 6);
  return `p${Date.now().toString(36)}${chance}`;
}

/** Stores a project beside the others; leaves nothing behind when there is no room. Answers its id. */
export async function addProject(
  record: Partial<SavedVideoProject>,
  about: Partial<ProjectIndexEntry> = {},
): Promise<string> {
  const id = newProjectId();
  try {
    await Store.put(projectKey(id), record);
    const entry = { ...about, id, name: record.name ?? '', updated: Date.now() };
    await changeIndex((entries) => [...entries, entry]);
    return id;
  } catch (error) {
    await Store.del(projectKey(id)).catch(() => {});
    throw error;
  }
}
