import { operation } from '../../shell';

export type ProjectKindId = 'audio' | 'mix' | 'beat' | 'keys';

/** The list of all, which an editor's menus offer. */
export const pjDialog = operation<(id: ProjectKindId) => Promise<void>>('pjDialog');
