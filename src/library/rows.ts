/** What the page knows of the library before anybody has opened it. */
import { NEEDS_CREDIT, type SoundChoice, soundLibrary } from '../audio/dsp';
import { openInEditor } from '../audio/editor';
import { publish, showToast, toolRunners, wingParts } from '../shell';
import { openSounds } from './openers';

async function openInAudioEditor(
  ...[sound, name, , , credit]: Parameters<SoundChoice['onAdd']>
): Promise<void> {
  const credited = { ...sound, ...(credit && { credits: [credit] }) };
  if (!(await openInEditor(credited, name, `“${name}” opens in the editor.`))) return;
  showToast(`“${name}” is open. Edit it or press Export to save it.${credit ? ` ${NEEDS_CREDIT}` : ''}`);
}

const EDITORS = ['audio', 'mix', 'video'] as const;

export function addLibraryRows(): void {
  soundLibrary.provide(openSounds);
  toolRunners.add({
    id: 'sounds',
    link: false,
    run: () => soundLibrary({ tab: 'sfx', onAdd: openInAudioEditor }),
  });
  // Page scripts look for the object itself; its members come with the first editor that offers the library.
  publish('__lib', {});
  wingParts.add(...EDITORS.map((wing) => ({ id: `library-${wing}`, wing, load: () => import('./hooks') })));
}
