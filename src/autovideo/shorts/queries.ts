/** What to search for, so that a row's clip shows what the row says. */
import type { PlaceKind, ShortsFormat } from './formats';
import { type ShortsList, versusNames } from './list';
import { contentWords, keyWords, topicOf } from './words';

/** How behaviours can be seen, by the beginning of a word. The first that is found counts. */
const FLAG_CUES = Object.entries({
  phone: 'phone',
  text: 'texting phone',
  repl: 'texting phone',
  coffee: 'coffee',
  waiter: 'restaurant waiter',
  date: 'couple date',
  ex: 'couple argument',
  photo: 'selfie',
  birthday: 'birthday',
  cake: 'cake',
  meeting: 'office meeting',
  email: 'laptop email',
  drum: 'drums',
  plant: 'house plants',
  snack: 'snacks',
  cloth: 'clothes',
  toilet: 'toilet paper',
  fish: 'microwave',
  bin: 'trash bin',
  leftover: 'fridge food',
  clean: 'cleaning',
  friend: 'friends',
  joke: 'laughing',
  sorry: 'hug',
  laugh: 'laughing',
  credit: 'team work',
  midnight: 'night laptop',
});
/** Its stem begins many other words. */
const WHOLE_WORDS: ReadonlySet<string> = new Set(['ex', 'bin']);

const THEME_QUERIES: Readonly<Record<string, string>> = {
  dating: 'couple',
  roommates: 'apartment friends',
  work: 'office',
  'at work': 'office',
  school: 'school',
  friends: 'friends',
};

/** Without the letter of a choice. */
export const spokenName = (name: string): string => name.replace(/^\s*[AB]:\s*/i, '').trim();

interface Asked {
  format: ShortsFormat;
  title: string;
  name: string;
  place: unknown;
  topic: string;
  i: number;
}

const moreThanOne = (name: string) => (/\s/.test(name) ? keyWords(name) : '');

function flagQueries({ name, topic }: Asked): string[] {
  const cue = FLAG_CUES.find(([stem]) =>
    new RegExp(`(?<![\\p{L}])${stem}${WHOLE_WORDS.has(stem) ? 's?(?![\\p{L}])' : ''}`, 'iu').test(name),
  );
  return [cue?.[1] ?? '', THEME_QUERIES[topic.toLowerCase()] ?? (topic || 'people')];
}

function versusQueries({ title, name, place, i }: Asked): string[] {
  const [a, b] = versusNames(title);
  const winner = (place === 'b' || (place === 'draw' && i % 2 === 1) ? b : a).toLowerCase();
  return [`${winner} ${name.toLowerCase()}`, winner];
}

function guessQueries({ format, title, name }: Asked): string[] {
  if (format.k === 'price') return [name, moreThanOne(name)];
  const kind = /guess the (\S+)/i.exec(title)?.[1]?.toLowerCase() ?? '';
  const seenBy = [
    [/countr|nation/, 'landmark'],
    [/city|place/, 'skyline'],
    [/dish|food/, 'food'],
  ] as const;
  const what = seenBy.find(([pattern]) => pattern.test(kind))?.[1];
  return [what ? `${name} ${what}` : name, name];
}

/** Two pictures of one thing: the words before or behind it, and what to fall back on. */
const COMPARED: Readonly<Record<string, (thing: string, isSecond: boolean) => string[]>> = {
  expreal: (thing, isSecond) => [isSecond ? `${thing} fail` : thing, thing],
  thennow: (thing, isSecond) => {
    const age = isSecond ? 'modern' : 'vintage';
    return [`${age} ${thing}`, age];
  },
  day1: (thing, isSecond) => [`${thing} ${isSecond ? 'professional' : 'beginner'}`, thing],
};

function duoQueries(asked: Asked): string[] {
  const { format, title, name, topic, i } = asked;
  const compared = COMPARED[format.k];
  if (compared) return compared(keyWords(title) || (format.k === 'thennow' ? 'retro' : topic), i % 2 === 1);
  return format.k === 'wyr' ? [keyWords(name) || name] : thingQueries(asked);
}

function thingQueries({ name, topic }: Asked): string[] {
  const word = topic.split(' ').at(-1) ?? '';
  const isNamed = name.toLowerCase().includes(word.toLowerCase());
  return [name, moreThanOne(name), isNamed ? '' : `${name} ${word}`];
}

const QUERIES: Partial<Record<PlaceKind, (asked: Asked) => string[]>> = {
  flag: flagQueries,
  facts: ({ name, topic }) => [keyWords(name), topic],
  vs: versusQueries,
  guess: guessQueries,
  duo: duoQueries,
};

/** For one row, the most exact first. */
export function clipQueries(
  format: ShortsFormat,
  { title, items }: Pick<ShortsList, 'title' | 'items'>,
  i: number,
): string[] {
  const { name, place, q = '' } = items[i]!;
  const asked = { format, title, name: spokenName(name), place, topic: topicOf(title), i };
  const found = [q, ...(QUERIES[format.fmt] ?? thingQueries)(asked)].map((query) => query.trim());
  return [...new Set(found.filter(Boolean))];
}

/** What a short is about, which helps to choose among clips. Prices are of anything. */
export const titleWords = ({ k }: ShortsFormat, title: string): string[] =>
  k === 'price' ? [] : contentWords(topicOf(title));
