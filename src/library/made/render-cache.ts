/** Sounds that were made or opened, by "music:" or "sfx:" and the key. Those not used for longest go first. */
import { channelBytes, type PlanarAudio } from '../../audio/dsp';

/** About ten pieces of music. */
const MAX_BYTES = 200 * 1024 ** 2;

const sounds = new Map<string, PlanarAudio>();

export const renderCache = {
  /** Whether it can be had at once. */
  has: (name: string): boolean => sounds.has(name),
  get(name: string): PlanarAudio | undefined {
    const sound = sounds.get(name);
    if (sound) {
      sounds.delete(name);
      sounds.set(name, sound);
    }
    return sound;
  },
  set(name: string, sound: PlanarAudio): void {
    sounds.delete(name);
    sounds.set(name, sound);
    let bytes = 0;
    for (const { ch } of sounds.values()) bytes += channelBytes(ch);
    for (const [oldest, { ch }] of sounds) {
      if (bytes <= MAX_BYTES || oldest === name) break;
      sounds.delete(oldest);
      bytes -= channelBytes(ch);
    }
  },
};
