/** Opens the library's dialogs, which are loaded at their first use. */
import { later } from '../shell';

const dialogs = later(() => import('./dialogs'));

/** For sounds alone: what is made here comes first. */
export const openSounds = dialogs.fn('openSounds');
/** Free videos, pictures, music and sounds, and the user's own files. */
export const openLibraryDialog = dialogs.fn('openLibraryDialog');
