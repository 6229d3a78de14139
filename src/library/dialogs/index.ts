import './dialogs.css';
import type { SoundChoice } from '../../audio/dsp';
import { openSoundLibrary } from './sound-library';
import { openSoundsDialog } from './sounds-dialog';

export { openLibraryDialog } from './library-dialog';

export function openSounds(choice: SoundChoice): void {
  if (choice.library) openSoundLibrary(choice);
  else openSoundsDialog(choice);
}
