/** Beats, notes and songs. */
import type { NamedAudio } from '../../../audio/dsp';
import { beatSound, KS, pjSaveNow, rollSound, SG, sgSet, songSound } from '../../../music';
import { loadView, showToast, withBusy } from '../../../shell';
import type { SentItem } from '../types';

const sent = ({ ch, sr }: NamedAudio, name: string, key: string, src: string): SentItem => ({
  kind: 'audio',
  ...{ ch, sr, name, key, src },
});

/** What can't be kept has no project to be known by. */
async function keyOf(src: string, kind: 'beat' | 'keys'): Promise<string> {
  const project = await pjSaveNow(kind);
  return project === null ? src : `${src}:${project}`;
}

export async function beatToSend(): Promise<SentItem | null> {
  await loadView('beats');
  const beat = await withBusy('Rendering the beat', () => beatSound());
  return beat && sent(beat, beat.name, await keyOf('beats', 'beat'), 'beats');
}

export async function notesToSend(): Promise<SentItem | null> {
  await loadView('keys');
  const name = `Song ${KS.bpm} BPM`;
  const notes = await rollSound();
  return notes && sent(notes, name, await keyOf('keys', 'keys'), 'keys');
}

export async function songToSend(): Promise<SentItem | null> {
  const { ch, name } = SG;
  if (!ch) {
    showToast('Open a song first.');
    return null;
  }
  const song = await songSound();
  return song && sent(song, name, `song:${name}`, 'song');
}

export async function putIntoSongTools(item: SentItem): Promise<string | null> {
  if (item.kind !== 'audio') return null;
  await sgSet(item.ch, item.sr, item.name);
  return 'Opened in Song tools';
}
