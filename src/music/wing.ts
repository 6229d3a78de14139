/** The music tools, which are loaded when somebody first needs one. The order is that of their links and rows. */
import './music.css';
import './keys/mixer/mixer.css';
import { arrive, type Wing } from '../shell';
import { installKeys } from './keys/install';
import { openMidiFile } from './keys/midi/files';
import './keys/view/keys.css';
import { enterKeysView, installKeysView } from './keys/view/install';
import { keysView } from './keys/view/keys-view';
import { installSongs } from './projects/songs';

export function install(): void {
  installKeys();
  installKeysView();
  installSongs();
}

export const views: Wing['views'] = {
  keys: { markup: keysView, enter: enterKeysView },
};

/** Opens the first of these MIDI files in the piano roll. */
export async function openMidi(files: File[]): Promise<void> {
  await arrive('keys');
  const file = files.find(({ name }) => /\.midi?$/i.test(name));
  if (file) await openMidiFile(file);
}
