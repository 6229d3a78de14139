/** Stored projects and project files. Undo lies beside them, in plain functions. */
import { operation } from '../../../shell';
import type { VideoDocument } from '../types';

/**
 * Stores the open project now: true when it is safe, false when the store refused, nothing when there was nothing
 * to store into. Only `true` may be told to the user as saved.
 */
export const projSaveNow = operation<() => Promise<boolean | undefined>>('projSaveNow');

/**
 * Starts another project, after the open one was saved or the user agreed to lose it: false when they didn't. With
 * `keep`, what is open becomes the new project's content.
 */
export const vNewProject = operation<(name?: string, keep?: boolean) => Promise<boolean>>('vNewProject');

/**
 * Makes a finished video the open project. What is open is kept first; the user is asked only when it can't be. If they stay
 * with it, the editor offers the finished one until they open it, and this completes then; false means that they don't want
 * it any more, and nothing has changed. The document's media and ids become the project's own.
 */
export const openDocument =
  operation<(name: string, document: VideoDocument) => Promise<boolean>>('openDocument');

/** Opens a stored project; `quiet` shows no busy overlay. Answers whether it is open. */
export const vOpenProject = operation<(id: string, quiet?: boolean) => Promise<boolean>>('vOpenProject');

/**
 * Empties the editor. Every part that keeps something of the open project (sounds, textures, players) adds a link
 * that lets go of it.
 */
export const resetProject = operation<() => void>('resetProject');

/** The dialog of all projects. The shell's notice of a full storage leads there, too. */
export { vProjects } from '../../../shell';
