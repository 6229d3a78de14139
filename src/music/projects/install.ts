/** Clips are kept from the first edit on; the other editors bring their part when they are loaded. */
import { later, projectFormats, wingParts } from '../../shell';
import { installClips } from './clips';
import { type ProjectKindId, pjDialog } from './kinds';

const dialog = later(() => import('./projects-dialog'));
const files = later(() => import('./project-file'));

const FORMATS: readonly ProjectKindId[] = ['audio', 'mix', 'beat', 'keys'];

export function installProjects(): void {
  pjDialog.provide(async (id) => (await dialog()).showProjects(id));
  installClips();
  wingParts.add({ id: 'mixes', wing: 'mix', load: () => import('./mixes') });
  projectFormats.add(
    ...FORMATS.map((kind) => ({
      id: `velmoran-${kind}-project`,
      open: files.fn('pjReadFile'),
    })),
  );
}
