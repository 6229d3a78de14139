/** Makes the sound of a list's entry when it is first wanted, and keeps it for a while. */
import type { PlanarAudio } from '../../audio/dsp';
import { later } from '../../shell';
import type { SoundKind } from './entries';
import { MUSIC } from './music';
import { renderCache } from './render-cache';
import { SFX } from './sounds';

const studio = later(() => import('./studio'));

const rendering = new Map<string, Promise<PlanarAudio>>();

/** The sound, in stereo. All who ask get the same one, which is never changed in place. */
export async function libRender(kind: SoundKind, key: string): Promise<PlanarAudio> {
  const name = `${kind}:${key}`;
  const made = renderCache.get(name) ?? rendering.get(name);
  if (made) return made;
  const work = make(kind, key).finally(() => rendering.delete(name));
  rendering.set(name, work);
  const sound = await work;
  renderCache.set(name, sound);
  return sound;
}

async function make(kind: SoundKind, key: string): Promise<PlanarAudio> {
  const { renderMusic, renderEffect } = await studio.quietly();
  if (kind === 'music') {
    const piece = MUSIC.find(({ k }) => k === key);
    if (piece && piece.file === undefined) return renderMusic(piece);
  } else {
    const effect = SFX.find(({ k }) => k === key);
    if (effect && effect.file === undefined) return renderEffect(effect);
  }
  throw new Error(`There is no made sound "${kind}:${key}".`);
}
