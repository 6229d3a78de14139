/** Captions, vision and motion for videos. `video/finish` builds on it, never the reverse. */

import { installEditing } from './editing/install';
import { installVideoLibrary } from './library/install';
import { installPictures } from './pictures/install';

export { addMusicCredit, vSounds } from './library';

export function installVideoTools(): void {
  installVideoLibrary();
  installEditing();
  installPictures();
}
