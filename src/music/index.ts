/**
 * What rooms above use of the music tools. Those are a wing: importing this loads nothing of it, and the functions that
 * need it load it first.
 */
import { music } from './later';

export { BM } from './beat/state';
export { type Sequence, startSequence } from './clock';
export { DIVISION, type MidiEvent, midiFile, tempoEvents, trackName } from './keys/midi/standard-file';
export { ksUndoSong, songOf } from './keys/song';
export { KS, type PianoRollPart } from './keys/state';
export { openProjectId, pjHas, pjIdNow, pjOpen, pjSaveNow } from './projects/outside';
export { SG } from './song/state';

/** Finished work becomes the open one of its editor. See `projects/songs.ts` and `projects/beats.ts`. */
export const replaceSong = music.fn('replaceSong');
export const replaceBeat = music.fn('replaceBeat');

/** Opens sound in the song tools, which find its tempo and key. */
export const sgSet = music.fn('sgSet');

/** What Export makes of the open song, beat and piano roll. `null`: it failed, and the user knows. */
export const songSound = music.fn('songSound');
export const beatSound = music.fn('beatSound');
export const rollSound = music.fn('rollSound');
