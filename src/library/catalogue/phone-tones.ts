/** Tones for phones, which come as files of the site. */
import type { SoundEntry } from '../made/entries';

const RINGTONES =
  'Marimba Morning, Glass Bells, Kalimba Walk, Music Box, Acoustic Pluck, Retro Game, Synth Arp, Electric Piano, Calm Waves, Upbeat Marimba, Classic Ring, Lo-fi Keys';
/**
 * "Note - " stays in key and file but is cut from the name.
 */
const TEXT_TONES =
  'Note - Ding, Note - Pop Up, Note - Chime, Note - Pluck, Note - Coin, Note - Soft Knock, Note - Rise, Note - Bubble';

const tones = (titles: string, sub: string, len: number): SoundEntry[] =>
  titles.split(', ').map((title) => {
    // "Note - Pop Up" becomes "note-pop-up", which is both the end of the key and the file's name.
    const slug = title.toLowerCase().replace(/[^a-z0-9]+/g, '-');
    return {
      k: `t-${slug}`,
      cat: 'Phone tones',
      name: title.replace('Note - ', ''),
      sub,
      len,
      file: `/downloads/preview/ring/${slug}.mp3`,
    };
  });

/**
 * The lengths are set per group: 25 seconds for ringtones, 1.5 for text tones.
 */
export const PHONE_TONES: readonly SoundEntry[] = [
  ...tones(RINGTONES, 'Ringtone', 25),
  ...tones(TEXT_TONES, 'Text tone', 1.5),
];
