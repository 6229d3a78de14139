/** Beats, notes and songs. */
import type { Channels, MediaOrigin, NamedAudio, PlanarAudio } from '../../../audio/dsp';
import { BM, beatSound, KS, pjSaveNow, rollSound, SG, sgSet, songSound } from '../../../music';
import { arrive, loadView, sha256Text, showToast, withBusy } from '../../../shell';
import { type TakenSound, takenSound } from '../taken-sound';
import { type HeldSound, isCopyOf, type SentItem, type SentSound } from '../types';

const sent = ({ ch, sr, credits }: NamedAudio, name: string, key: string, src: string): SentSound => ({
  kind: 'audio',
  ...{ ch, sr, name, key, src, credits },
});

/** What can't be kept has no project to be known by. */
async function keyOf(src: string, kind: 'beat' | 'keys'): Promise<string> {
  const project = await pjSaveNow(kind);
  return project === null ? src : `${src}:${project}`;
}

export async function beatToSend(): Promise<SentItem | null> {
  await loadView('beats');
  const beat = await withBusy('Rendering the beat', () => beatSound());
  if (beat) BM.isSent = true;
  return beat && sent(beat, beat.name, await keyOf('beats', 'beat'), 'beats');
}

export async function notesToSend(): Promise<SentItem | null> {
  await loadView('keys');
  const name = `Song ${KS.bpm} BPM`;
  const notes = await rollSound();
  return notes && sent(notes, name, await keyOf('keys', 'keys'), 'keys');
}

/** Samples that tell one song from another. */
const MARKS = 500;
const MARK_DIGITS = 12;

/** Songs that were opened from a copy go on being what that is one of. */
const copied = new WeakMap<Channels, string>();

/** Songs that are a video's sound. */
const takenSongs = new WeakMap<Channels, TakenSound>();

function noteTaken(taken: TakenSound | undefined): void {
  if (SG.ch && taken) takenSongs.set(SG.ch, taken);
}

const VOICE = ':voice';

/** The voice stands beside the song that it was taken from, and beside that without it. */
async function openSongKey(ch: Channels): Promise<string> {
  const { name, vocals } = SG;
  const key = copied.get(ch) ?? (await songKey(ch, name));
  return vocals === 'only' && !key.endsWith(VOICE) ? key + VOICE : key;
}

/** Many albums have a "Track 01": its sound belongs to the key. */
async function songKey(ch: Channels, name: string): Promise<string> {
  const { length } = ch[0]!;
  const marks = Array.from({ length: MARKS }, (_, i) =>
    Math.round(100 * ch[0]![Math.floor((i * length) / MARKS)]!),
  );
  const mark = (await sha256Text([length, ...marks].join())).slice(0, MARK_DIGITS);
  return `song:${mark}:${name}`;
}

export async function heldSong(): Promise<HeldSound | null> {
  const { ch, name } = SG;
  if (!ch) return null;
  const key = copied.get(ch) ?? (await songKey(ch, name));
  return { keys: [key, key + VOICE], taken: takenSongs.get(ch) };
}

const oldSongKey = () => (SG.vocals === 'only' ? undefined : `song:${SG.name}`);

/** Opens the song that a copy was made of; where that isn't open any more, the copy itself. */
export async function openSongOf({ key, name }: MediaOrigin, copy: () => Promise<PlanarAudio | null>) {
  const { ch } = SG;
  const isOpen = ch && isCopyOf({ key: await openSongKey(ch), oldKey: oldSongKey() }, { key });
  const sound = isOpen ? null : await copy();
  if (!isOpen && !sound) return false;
  await arrive('music');
  if (sound) {
    await sgSet(sound.ch, sound.sr, name, sound.credits);
    if (SG.ch) copied.set(SG.ch, key);
    noteTaken(takenSound(key));
  }
  return true;
}

export async function songToSend(): Promise<SentItem | null> {
  const { ch, name } = SG;
  if (!ch) {
    showToast('Open a song first.');
    return null;
  }
  const song = await songSound();
  const taken = takenSongs.get(ch);
  return song && { ...sent(song, name, await openSongKey(ch), 'song'), oldKey: oldSongKey(), taken };
}

export async function putIntoSongTools(item: SentItem): Promise<string | null> {
  if (item.kind !== 'audio') return null;
  await sgSet(item.ch, item.sr, item.name, item.credits);
  noteTaken(item.taken);
  return 'Opened in Song tools';
}
