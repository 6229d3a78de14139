/** Each editor's part comes when it is loaded. */
import { later, projectFormats, wingParts } from '../../shell';
import { pjDialog } from './dialog';
import type { ProjectKindId } from './kinds';

const dialog = later(() => import('./projects-dialog'));
const files = later(() => import('./project-file'));

/**
 * Each kind becomes a format id, "audio" giving "velmoran-audio-project", and all of them share
 * one reader.
 */
const FORMATS: readonly ProjectKindId[] = ['audio', 'mix', 'beat', 'keys'];

export function installProjects(): void {
  // The dialog's module is awaited before the list is shown, so the caller's promise covers the
  // loading too and fails if that does.
  pjDialog.provide(async (id) => (await dialog()).showProjects(id));
  wingParts.add({ id: 'clips', wing: 'audio', load: () => import('./clips') });
  wingParts.add({ id: 'mixes', wing: 'mix', load: () => import('./mixes') });
  projectFormats.add(
    ...FORMATS.map((kind) => ({
      id: `velmoran-${kind}-project`,
      open: files.fn('pjReadFile'),
    })),
  );
}
