/** Finding entries of the lists by a chip and by words. */
import { ALL } from '../catalogue/chips';
import type { MusicEntry, MusicFile, SoundEntry } from '../made';

type Entry = MusicEntry | SoundEntry;

/** What people also call the groups of music, whose pieces have few words of their own. */
const ALSO: Readonly<Record<string, string>> = {
  Chill: 'calm relaxed quiet soft slow',
  Upbeat: 'happy positive bright energetic',
  Electronic: 'dance club party',
  Cinematic: 'film trailer dramatic orchestra',
  Action: 'fast sport chase',
  Emotional: 'sad touching love calm',
  Ambient: 'calm quiet background',
  Acoustic: 'guitar warm',
  Travel: 'holiday summer vlog',
  World: 'holiday summer latin',
  Fun: 'funny happy children',
  'Retro game': '8-bit chiptune',
  'Short intros': 'logo jingle opener',
};

/** What an entry can be found by, put together when it is first looked at. */
const told = new WeakMap<Entry, string>();

function wordsOf(entry: Entry): string {
  let words = told.get(entry);
  if (words === undefined) {
    const { name, sub, cat, tags, by, mood, grp, genre } = entry as Partial<MusicFile & SoundEntry>;
    words = [name, sub, cat, tags, by, mood, grp, genre, ALSO[grp ?? '']]
      .filter(Boolean)
      .join(' ')
      .toLowerCase();
    told.set(entry, words);
  }
  return words;
}

/** Those of a category or group that have every word. */
export function matching<E extends Entry>(entries: readonly E[], chip: string, text: string): E[] {
  const words = text.toLowerCase().split(/\s+/).filter(Boolean);
  return entries.filter((entry) => {
    const group = 'cat' in entry ? entry.cat : entry.grp;
    return (chip === ALL || chip === group) && words.every((word) => wordsOf(entry).includes(word));
  });
}

export function musicSeconds(entry: MusicEntry): number {
  return entry.file === undefined ? (60 / entry.bpm) * 4 * entry.bars : entry.len;
}
