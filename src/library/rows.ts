/** What the page knows of the library before anybody has opened it. */
import { type SoundChoice, soundLibrary } from '../audio/dsp';
import { openInEditor } from '../audio/editor';
import { publish, showToast, toolRunners } from '../shell';
import { libRender, MUSIC, SFX } from './made';
import { openSounds } from './openers';

async function openInAudioEditor(...[sound, name]: Parameters<SoundChoice['onAdd']>): Promise<void> {
  if (!(await openInEditor(sound, name, `“${name}” opens in the editor.`))) return;
  showToast(`“${name}” is open. Edit it or press Export to save it.`);
}

export function addLibraryRows(): void {
  soundLibrary.provide(openSounds);
  toolRunners.add({
    id: 'sounds',
    link: false,
    run: () => soundLibrary({ tab: 'sfx', onAdd: openInAudioEditor }),
  });
  publish('__lib', { render: libRender, SFX, MUSIC });
}
