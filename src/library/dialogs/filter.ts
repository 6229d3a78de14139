/** Finding entries of the lists by a chip and by words. */
import { ALL } from '../catalogue/chips';
import type { MusicEntry, MusicFile, SoundEntry } from '../made';

type Entry = MusicEntry | SoundEntry;

/** What an entry can be found by, put together when it is first looked at. */
const told = new WeakMap<Entry, string>();

function wordsOf(entry: Entry): string {
  let words = told.get(entry);
  if (words === undefined) {
    const { name, sub, cat, tags, by, mood, grp, genre } = entry as Partial<MusicFile & SoundEntry>;
    words = [name, sub, cat, tags, by, mood, grp, genre].filter(Boolean).join(' ').toLowerCase();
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
