import { operation } from '../../shell';
import type { ProjectKindId } from './kinds';

/** The list of all, which an editor's menus offer. */
export const pjDialog = operation<(id: ProjectKindId) => Promise<void>>('pjDialog');
