import './dialogs.css';

export { openLibraryDialog } from './library-dialog';
export { openSoundsDialog as openSounds } from './sounds-dialog';
