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
import './song/song.css';
import { installSongTools } from './song/install';
import { drawSongView, songView } from './song/song-view';

export { chooseSong, sgOpenFile } from './song/open';

export function install(): void {
  installSongTools();
  installKeys();
  installKeysView();
  installSongs();
}

export const views: Wing['views'] = {
  music: { markup: songView, enter: drawSongView },
  keys: { markup: keysView, enter: enterKeysView },
};

/** Opens the first of these MIDI files in the piano roll. */
export async function openMidi(files: File[]): Promise<void> {
  await arrive('keys');
  const file = files.find(({ name }) => /\.midi?$/i.test(name));
  if (file) await openMidiFile(file);
}
