/** Projects for rooms above, which may ask for them before anybody has opened the editor. */
import { loadView } from '../../shell';
import * as kinds from './kinds';

export const PROJECT_VIEWS = { audio: 'audio', mix: 'mix', beat: 'beats', keys: 'keys' } as const;

/** Loads the editor of these projects, with what the last visit left in it. */
async function readyFor(id: kinds.ProjectKindId): Promise<void> {
  await loadView(PROJECT_VIEWS[id]);
  await kinds.keptKind(id).resumed;
}

/** Keeps what is open in an editor; the id of its project, or `null` when nothing is, or it can't be kept. */
export async function pjSaveNow(id: kinds.ProjectKindId): Promise<string | null> {
  await readyFor(id);
  return kinds.pjSaveNow(id);
}

/** The project that the open work of an editor is, though it may not be stored yet; `null` when there is none. */
export async function pjIdNow(id: kinds.ProjectKindId): Promise<string | null> {
  await readyFor(id);
  return kinds.pjIdNow(id);
}

/** Shows a project in its editor. What was open there is kept first; false: the user stays with that, or it isn't there. */
export async function pjOpen(id: kinds.ProjectKindId, project: string): Promise<boolean> {
  await readyFor(id);
  return kinds.pjOpen(id, project);
}

/** Whether a project is still there. */
export async function pjHas(id: kinds.ProjectKindId, project: string): Promise<boolean> {
  await readyFor(id);
  return (await kinds.pjList(id)).some((entry) => entry.id === project);
}

/** The project that an editor holds at this moment; `null` for work that isn't kept yet. Only once the editor is loaded. */
export function openProjectId(id: kinds.ProjectKindId): string | null {
  return kinds.keptKind(id).open.id;
}
