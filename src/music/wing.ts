/** The music tools, which are loaded when somebody first needs one. The order is that of their links and rows. */
import './music.css';
import './keys/mixer/mixer.css';
import { arrive, type Wing } from '../shell';
import './beat/beat.css';
import './practice.css';
import { installMusicBar } from './bar';
import { beatView, bmRenderGrid } from './beat/beat-view';
import { installKeys } from './keys/install';
import { openMidiFile } from './keys/midi/files';
import './keys/view/keys.css';
import { enterKeysView, installKeysView } from './keys/view/install';
import { keysView } from './keys/view/keys-view';
import { drawMetronome, metronomeView } from './metronome/metronome-view';
import { installPractice } from './practice';
import { installBeats } from './projects/beats';
import { installSongs } from './projects/songs';
import './song/song.css';
import { installSongTools } from './song/install';
import { drawSongView, songView } from './song/song-view';
import { drawTuner, tunerView } from './tuner/tuner-view';

export { beatSound } from './beat/beat-view';
export { rollSound } from './keys/render';
export { replaceBeat } from './projects/beats';
export { replaceSong } from './projects/songs';
export { chooseSong, sgOpenFile, sgSet } from './song/open';
export { songSound } from './song/outputs';

/**
 * The installers run one after another, so one that throws keeps those after it from running.
 */
export function install(): void {
  installMusicBar();
  installPractice();
  installSongTools();
  installKeys();
  installKeysView();
  installBeats();
  installSongs();
}

/**
 * Each view pairs the function that makes its markup with one to run on entering. For the tuner
 * the second renders the same markup again with the current state.
 */
export const views: Wing['views'] = {
  music: { markup: songView, enter: drawSongView },
  beats: { markup: beatView, enter: bmRenderGrid },
  keys: { markup: keysView, enter: enterKeysView },
  metro: { markup: metronomeView, enter: drawMetronome },
  tuner: { markup: tunerView, enter: drawTuner },
};

/** Opens the first of these MIDI files in the piano roll. */
export async function openMidi(files: File[]): Promise<void> {
  // The view is entered before the file is looked for, so the piano roll comes up even when no
  // MIDI file is among them.
  await arrive('keys');
  // Only the end of the name counts, in upper or lower case: "Song.MID" is taken, "song.midi.txt"
  // isn't. Further MIDI files are passed over.
  const file = files.find(({ name }) => /\.midi?$/i.test(name));
  if (file) await openMidiFile(file);
}
