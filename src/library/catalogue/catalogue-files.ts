/** More sounds and music, which are listed in two files of the site. They come when somebody first looks for sounds. */
import * as v from 'valibot';
import { Failure, once } from '../../shell';
import type { MusicFile, SoundEntry } from '../made/entries';
import { MUSIC } from '../made/music';
import { SFX } from '../made/sounds';

const seconds = v.pipe(v.number(), v.finite(), v.minValue(0));
const ownFile = v.pipe(v.string(), v.regex(/^\/sounds\/[\w/.-]+$/));

/** Name, category, collection, author, more words, seconds and file. */
const SoundRecord = v.object({
  n: v.string(),
  c: v.string(),
  s: v.string(),
  a: v.string(),
  t: v.string(),
  d: seconds,
  f: ownFile,
});
/** The same with a genre, and the page from which the collection comes. */
const MusicRecord = v.object({
  n: v.string(),
  g: v.string(),
  a: v.string(),
  s: v.string(),
  u: v.string(),
  d: seconds,
  f: ownFile,
});

/** The chips under which these are shown; all others have their own name. */
const FILE_SFX_CATEGORY: Readonly<Record<string, string>> = { Retro: 'Game' };
const FILE_MUSIC_GROUP: Readonly<Record<string, string>> = { Retro: 'Retro game', Idents: 'Short intros' };

const keyOf = (start: string, i: number, file: string) =>
  `${start}${i}-${file.replace(/^.*\//, '').replace(/\.mp3$/, '')}`;

export function soundEntries(list: unknown): SoundEntry[] {
  return v.parse(v.array(SoundRecord), list).map(({ n, c, s, a, t, d, f }, i) => ({
    k: keyOf('x', i, f),
    cat: FILE_SFX_CATEGORY[c] ?? c,
    name: n,
    by: a,
    tags: `${t} ${s}`,
    len: d,
    known: true,
    file: f,
  }));
}

export function musicEntries(list: unknown): MusicFile[] {
  return v.parse(v.array(MusicRecord), list).map(({ n, g, a, s, u, d, f }, i) => ({
    k: keyOf('h', i, f),
    name: n,
    by: a,
    genre: g,
    grp: FILE_MUSIC_GROUP[g] ?? g,
    mood: g,
    tags: s,
    page: u,
    len: d,
    file: f,
  }));
}

async function readList(file: string): Promise<unknown> {
  const response = await fetch(file);
  if (!response.ok) throw new Failure('lib');
  return response.json();
}

let merged = false;
export const areCatalogueFilesLoaded = (): boolean => merged;

/** Appends what they list to `SFX` and `MUSIC`, once; after a failure the next call tries again. */
export const loadCatalogueFiles = once(async (): Promise<void> => {
  const [sounds, music] = await Promise.all([readList('/sounds/lib.json'), readList('/sounds/music.json')]);
  const [moreSounds, moreMusic] = [soundEntries(sounds), musicEntries(music)];
  SFX.push(...moreSounds);
  MUSIC.push(...moreMusic);
  merged = true;
});
