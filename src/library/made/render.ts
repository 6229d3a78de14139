/** Makes the sound of a list's entry when it is first wanted, and keeps it for a while. */
import { decodeAudioFile, type PlanarAudio, toChannels } from '../../audio/dsp';
import { Failure, later } from '../../shell';
import type { MadeMusic, MusicEntry, SoundEntry, SoundKind } from './entries';
import { MUSIC } from './music';
import { renderCache } from './render-cache';
import { SFX } from './sounds';

const studio = later(() => import('./studio'));

const rendering = new Map<string, Promise<PlanarAudio>>();

/** The sound, in stereo. All who ask get the same one, which is never changed in place. Files fail with "download". */
export async function libRender(kind: SoundKind, key: string): Promise<PlanarAudio> {
  const name = `${kind}:${key}`;
  const made = renderCache.get(name) ?? rendering.get(name);
  if (made) return made;
  const work = make(kind, key).finally(() => rendering.delete(name));
  rendering.set(name, work);
  return work;
}

async function make(kind: SoundKind, key: string): Promise<PlanarAudio> {
  const entries: readonly (MusicEntry | SoundEntry)[] = kind === 'music' ? MUSIC : SFX;
  const entry = entries.find(({ k }) => k === key);
  if (!entry) throw new Error(`There is no sound "${kind}:${key}".`);
  const sound = entry.file === undefined ? await play(entry) : await openFile(entry.file);
  if ('cat' in entry && entry.file !== undefined) entry.len = sound.ch[0]!.length / sound.sr;
  // A long song would take all others' place, and its file is soon here again.
  if (kind === 'sfx' || entry.file === undefined) renderCache.set(`${kind}:${key}`, sound);
  return sound;
}

async function play(entry: MadeMusic | SoundEntry): Promise<PlanarAudio> {
  const { renderMusic, renderEffect } = await studio.quietly();
  return 'cat' in entry ? renderEffect(entry) : renderMusic(entry);
}

/** A file of the site. */
export async function fetchSound(path: string, name = path.replace(/^.*\//, '')): Promise<File> {
  const response = await fetch(path).catch((error: unknown) => {
    throw new Failure('download', { cause: error });
  });
  if (!response.ok) throw new Failure('download');
  const type = response.headers.get('Content-Type') ?? '';
  return new File([await response.blob()], name, { type });
}

async function openFile(path: string): Promise<PlanarAudio> {
  const { ch, sr } = await decodeAudioFile(await fetchSound(path));
  return { ch: toChannels(ch, 2), sr };
}
