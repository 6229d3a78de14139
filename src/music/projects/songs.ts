/** Songs of the piano roll. Its own setting holds the open one, too, for browsers that store nothing. */
import * as v from 'valibot';
import { counted, publish } from '../../shell';
import { ksSyncUi } from '../keys/operations';
import { ksStop } from '../keys/playback';
import {
  exchangeSong,
  ksReturn,
  ksSave,
  restoreSong,
  songSchema,
  songSnapshot,
  startEmptySong,
} from '../keys/song';
import { currentPart, KS, type PianoRollSong } from '../keys/state';
import { showNotes } from '../keys/view/window';
import { addProjectButtons } from './buttons';
import { keepProjects, pjReturn, pjSaveSoon, replaceOpen, resumeProject } from './kinds';
import { pjThumbSong } from './thumbnails';

function changeSong(change: () => void): void {
  ksStop();
  change();
  ksSyncUi();
  ksSave();
}

export function installSongs(): void {
  const songs = keepProjects<PianoRollSong>({
    id: 'keys',
    title: 'Songs',
    one: 'song',
    view: 'keys',
    isSmall: true,
    fresh: (saved) => `Song ${saved + 1}`,
    empty: () => KS.parts.every(({ notes }) => notes.length === 0),
    // The roll changes its notes in place.
    snap: () => structuredClone(songSnapshot()),
    info: ({ bars, bpm, parts }) => ({
      dur: (bars * 4 * 60) / bpm,
      sub: `${counted(bars, 'bar')} · ${bpm} BPM`,
      thumb: pjThumbSong(parts, bars),
    }),
    read: (stored) => v.parse(songSchema, stored) as PianoRollSong,
    load: (song) => changeSong(() => restoreSong(song)),
    clear: () => changeSong(startEmptySong),
    isBusy: () => KS.playing,
  });
  addProjectButtons(songs);
  // From outside the editor, songs of anybody's making come in.
  publish('__keys', {
    replaceSong: async (raw: unknown, title?: string) =>
      replaceSong(v.parse(songSchema, raw) as PianoRollSong, title),
  });
  // Without a store, the setting's song stays.
  resumeProject(songs).catch(() => {});

  ksSave.extend('songs are kept', (next) => () => {
    next();
    pjSaveSoon('keys');
  });
  ksReturn.extend('songs are kept', () => (project) => pjReturn('keys', project));
}

/**
 * Makes a finished song the open one, and saves it. The one before is kept as its project, and Undo brings it back.
 * False: it couldn't be kept, and the user stays with it; then nothing has changed.
 */
export async function replaceSong(song: PianoRollSong, title?: string): Promise<boolean> {
  const put = (left: string | null) => {
    changeSong(() => exchangeSong(song, left));
    showNotes(currentPart()?.notes);
  };
  const replaced = await replaceOpen('keys', put, title);
  return replaced !== false;
}
