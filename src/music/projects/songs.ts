/** Songs of the piano roll. Its own setting holds the open one, too, for browsers that store nothing. */
import * as v from 'valibot';
import { counted } from '../../shell';
import { ksReadMidi } from '../keys/midi/files';
import { ksSyncUi } from '../keys/operations';
import { ksStop } from '../keys/playback';
import { ksSave, restoreSong, songSchema, songSnapshot, startEmptySong } from '../keys/song';
import { ksStartSong } from '../keys/starter/start-song';
import { KS, type PianoRollSong } from '../keys/state';
import { ksNewSong, ksSongReturns } from '../keys/view/song-actions';
import { addProjectButtons } from './buttons';
import { keepProjects, pjLeave, pjReturn, pjSaveSoon, resumeProject, startNewProject } from './kinds';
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
  // Without a store, the setting's song stays.
  const resumed = resumeProject(songs).catch(() => {});

  ksSave.extend('songs are kept', (next) => () => {
    next();
    pjSaveSoon('keys');
  });
  ksNewSong.provide(() => void startNewProject('keys'));
  /** The project whose song an Undo would bring back. */
  let left: string | null = null;
  const leave = () => {
    left = songs.open.id;
    void pjLeave('keys');
  };
  ksSongReturns.extend('its project is open again', (next) => () => {
    next();
    if (left !== null) pjReturn('keys', left).catch(() => {});
  });
  // These tell about the new song, and their Undo brings the old one back.
  ksStartSong.extend('the song before is kept', (next) => (...given) => {
    leave();
    return next(...given);
  });
  ksReadMidi.extend('the song before is kept', (next) => async (bytes) => {
    const song = await next(bytes);
    // The file may be what the page was opened for: until then, the last song would be taken for a new one.
    await resumed;
    if (song.parts.length > 0) leave();
    return song;
  });
}
