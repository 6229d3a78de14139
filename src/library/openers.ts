/** Opens the library's dialogs, which are loaded at their first use. */
import { later } from '../shell';

const dialogs = later(() => import('./dialogs'));

/** For sounds alone: the small dialog of what is made here, or the library if the choice names it. */
export const openSounds = dialogs.fn('openSounds');
/** Free videos, pictures, music and sounds, and the user's own files. */
export const openLibraryDialog = dialogs.fn('openLibraryDialog');
