/** The sound functions that page scripts call. They come with the first editor that works with sound. */
import { installEffectCatalogue } from './effects/catalogue';
import { installSoundLibrary } from './install-library';

export function install(): void {
  installSoundLibrary();
  installEffectCatalogue();
}
