/** The song of a design: it sounds while the design plays, and in its films. */
import { aboutUnreadSound, encodeWav, soundLibrary } from '../../../audio/dsp';
import { pickFiles, showToast, withBusy } from '../../../shell';
import { addBitmap, editDesign, IM, imStartDoc, newCanvas } from '../../core';
import { nameFrom, SONG_ENDINGS, withType } from './files';
import { clipFile } from './reader';

const LONGEST_NAME = 60;
export const USUAL_VOLUME = 0.8;
/** A page that begins with a song. */
const PAGE_SIDE = 1080;

/** `credit` must stand under what is published with it. */
export function imSetMusic(file: Blob, name = '', credit?: string): void {
  const isSet = editDesign((doc) => {
    const known = {
      id: addBitmap(newCanvas(1, 1), undefined, file),
      name: name.slice(0, LONGEST_NAME) || 'Music',
      vol: USUAL_VOLUME,
    };
    doc.music = credit ? { ...known, credit } : known;
  });
  if (isSet) showToast('Music added. It plays in Play and in MP4 exports.');
}

/** Begins a design when none is open. */
export async function openSong(given: File): Promise<void> {
  const { pid } = IM;
  const file = withType(given, 'audio/mpeg');
  const problem = await withBusy('Adding the music', async () => (await clipFile.quietly()).lengthOf(file), {
    after: 300,
  }).then(
    () => '',
    (error: unknown) => aboutUnreadSound([[file, error]], () => "Couldn't open that music. Try an MP3."),
  );
  if (problem) showToast(problem, 'warn');
  // Another design may have been opened meanwhile.
  if (problem || IM.pid !== pid) return;
  if (!IM.doc && !(await imStartDoc(PAGE_SIDE, PAGE_SIDE, 'Music design'))) return;
  imSetMusic(file, nameFrom(file.name));
}

export async function chooseSong(): Promise<void> {
  const [file] = await pickFiles({ accept: `audio/*,${SONG_ENDINGS}`, multiple: false });
  if (file) await openSong(file);
}

export function chooseFreeMusic(): void {
  const { pid } = IM;
  soundLibrary({
    tab: 'music',
    onAdd({ ch, sr }, name, _kind, file, credit) {
      if (IM.pid !== pid) return;
      // As it came, it is several times as small.
      imSetMusic(file?.type.startsWith('audio/') ? file : encodeWav(ch, sr, 16), name, credit);
    },
  });
}

export function removeMusic(): void {
  editDesign((doc) => {
    delete doc.music;
  });
}
