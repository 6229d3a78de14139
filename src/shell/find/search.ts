/** The search over tools, views and buttons: what a query means and how well an item answers it. */
import { plainLetters } from '../../base';
import type { ViewKey } from '../current-view';
import type { ToolCategory } from './tool-index';

export interface SearchItem {
  readonly type: 'tool' | 'view' | 'cmd';
  /** The tool's id, or "v:" and the view's key; buttons have none. */
  readonly key?: string;
  readonly label: string;
  readonly desc: string;
  /** A tool's category. */
  readonly cat?: ToolCategory;
  /** The view that a button belongs to. */
  readonly view?: ViewKey;
  /** An icon's name, or a button's own drawing. */
  readonly icon: string | Element;
  readonly boost: number;
  run(): void;
  /** Tokens of the label and of the keywords, and the plain description. */
  readonly lw: readonly string[];
  readonly kw: readonly string[];
  readonly d: string;
}

const STOP_WORDS = new Set(
  'a an the to my i im how do does can could want wanna need make making made from for of in on into with it its this that me some please online free tool tools app and or your you is be get'.split(
    ' ',
  ),
);

/** What else a word may mean. "loudnes" is what is left of "loudness" wherever a word's last s is cut. */
const SYNONYMS: Readonly<Record<string, readonly string[]>> = {
  subtitle: ['caption'],
  srt: ['caption'],
  shrink: ['compress'],
  smaller: ['compress', 'resize'],
  reduce: ['compress'],
  bg: ['background'],
  backdrop: ['background'],
  voiceover: ['voice', 'speech'],
  narration: ['speech', 'voice'],
  combine: ['merge', 'join'],
  trim: ['cut'],
  louder: ['loudnes', 'amplify', 'volume'],
  quieter: ['volume'],
  denoise: ['noise'],
  hiss: ['noise'],
  echo: ['reverb'],
  song: ['music', 'audio'],
  track: ['audio', 'music'],
  photo: ['image', 'picture'],
  picture: ['image', 'photo'],
  pic: ['image', 'photo'],
  img: ['image'],
  mp4: ['video'],
  mov: ['video'],
  movie: ['video'],
  footage: ['video'],
  speech: ['voice', 'tts'],
  tiktok: ['short', 'vertical'],
  reel: ['short'],
  short: ['clip'],
  acapella: ['vocal'],
  instrumental: ['vocal', 'karaoke'],
  youtube: ['thumbnail', 'loudnes'],
  wav: ['audio', 'convert'],
  mp3: ['audio', 'convert'],
  png: ['image'],
  jpg: ['image'],
  jpeg: ['jpg', 'image'],
  cutout: ['background'],
  transparent: ['background'],
  podcast: ['voice', 'audio'],
  webcam: ['camera', 'record'],
  cam: ['camera', 'record'],
  volume: ['loudnes', 'amplify'],
  boost: ['equalizer', 'amplify'],
  treble: ['equalizer'],
  bass: ['equalizer'],
  eq: ['equalizer'],
  grade: ['colour'],
  color: ['colour'],
  lut: ['colour'],
};

export function normalise(text: string): string {
  return plainLetters(text)
    .replace(/[^a-z0-9#+]+/g, ' ')
    .trim();
}

/** The words of a text, each without the s of its plural. */
export function tokens(text: string): string[] {
  return normalise(text)
    .split(' ')
    .filter(Boolean)
    .map((word) => (word.length > 3 && /[^s]s$/.test(word) ? word.slice(0, -1) : word));
}

/** What is asked for, without "how do I" and the like, unless nothing else is there. */
export function queryTerms(query: string): string[] {
  const all = tokens(query);
  const telling = all.filter((word) => !STOP_WORDS.has(word));
  return telling.length > 0 ? telling : all;
}

/** Points for one word; a related word earns at most `cap` for a match, and less for a match inside a word. */
function pointsFor(word: string, item: SearchItem, cap: number, related: boolean): number {
  let best = 0;
  for (const token of item.lw) {
    if (token === word) best = Math.max(best, Math.min(cap, 7));
    else if (token.startsWith(word))
      best = Math.max(best, word.length >= 3 ? Math.min(cap, 5) : Math.min(cap, 2));
    else if (word.length >= 4 && token.includes(word)) best = Math.max(best, related ? 1 : 2);
  }
  for (const token of item.kw) {
    if (token === word) best = Math.max(best, Math.min(cap, 5));
    else if (word.length >= 2 && token.startsWith(word)) best = Math.max(best, Math.min(cap, 3));
  }
  return best;
}

const TYPE_BONUS = { tool: 1.5, view: 1, cmd: 0 };

/** How well an item answers the terms, 0 when it doesn't, and how many of them. */
function rate(terms: readonly string[], item: SearchItem): { score: number; matched: number } {
  let total = 0;
  let matched = 0;
  for (const term of terms) {
    const related = SYNONYMS[term] ?? [];
    let points = pointsFor(term, item, 99, false);
    for (const word of related) points = Math.max(points, pointsFor(word, item, 3, true));
    if (points === 0 && [term, ...related].some((word) => word.length >= 4 && item.d.includes(word)))
      points = 1;
    total += points;
    if (points > 0) matched++;
  }
  if (matched === 0) return { score: 0, matched };
  if (matched < terms.length) total *= (0.75 * matched) / terms.length;
  return { score: total + item.boost + TYPE_BONUS[item.type], matched };
}

const MOST_RESULTS = 40;
/** For the buttons of the view that the user is looking at. */
const HERE_BONUS = 1.2;
/** For an item that has the query as it stands: "speech to text" isn't "text to speech". */
const PHRASE_BONUS = 6;

function hasPhrase({ lw, kw }: SearchItem, words: readonly string[]): boolean {
  const phrase = ` ${words.join(' ')} `;
  return words.length > 1 && [lw, kw].some((all) => ` ${all.join(' ')} `.includes(phrase));
}

/** The best answers, best first; `null` when the query asks for nothing. */
export function searchItems(
  items: readonly SearchItem[],
  query: string,
  view: ViewKey,
): readonly SearchItem[] | null {
  const terms = queryTerms(query);
  if (terms.length === 0) return null;
  const asked = tokens(query);
  const rated = items.map((item) => {
    const { score, matched } = rate(terms, item);
    const isHere = item.type === 'cmd' && item.view === view;
    const bonus = (isHere ? HERE_BONUS : 0) + (hasPhrase(item, asked) ? PHRASE_BONUS : 0);
    return { item, matched, score: score + bonus };
  });
  // All words at best; otherwise whatever answers most of them.
  const most = Math.max(1, ...rated.map(({ matched }) => matched));
  return rated
    .filter(({ matched }) => matched === most)
    .sort((a, b) => b.score - a.score)
    .slice(0, MOST_RESULTS)
    .map(({ item }) => item);
}
