/** What people write for everybody to see: no swearing, no politics or religion, no links, no ways to reach anybody. */
import { createRequire } from 'node:module';
import { HARMLESS } from './harmless-words';

const lists = createRequire(import.meta.url)('naughty-words') as Record<string, readonly string[]>;
const LANGUAGES = ['en', 'nl', 'de', 'es', 'fr', 'pt', 'it'];

const RUDE = LANGUAGES.flatMap((language) => lists[language]!)
  .map((word) => word.toLowerCase())
  .filter((word) => !HARMLESS.has(word));

/** Short on purpose: a song may be called "Mass in B minor" or "Party like a king". */
const HEATED = [
  ...['trump', 'biden', 'putin', 'zelensky', 'netanyahu', 'hitler', 'nazis', 'hamas', 'gaza', 'isis', 'antifa'],
  ...['politics', 'politician', 'politicians', 'democrats', 'republicans', 'communism', 'fascism', 'abortion'],
  ...['politik', 'politiek', 'politica', 'política', 'politique', 'elecciones', 'elections', 'afd', 'pvv'],
  ...[
    'jesus christ',
    'allah',
    'islam',
    'muslims',
    'quran',
    'koran',
    'bible',
    'bibel',
    'bijbel',
    'jihad',
    'atheism',
  ],
  ...['genocide', 'holocaust', 'religion', 'religión', 'religião', 'religione', 'religie'],
];

/** Nobody has these in a name by chance, wherever they stand in it. */
const NEVER_IN_NAMES =
  /fuck|shit|cunt|nigg|fagg|hitler|whore|bitch|pussy|porn|arschloch|wichser|fotze|putain|hurensohn/;

const LETTERS: Readonly<Record<string, string>> = {
  0: 'o',
  1: 'i',
  3: 'e',
  4: 'a',
  5: 's',
  7: 't',
  '@': 'a',
  $: 's',
};

/** The words between spaces, once as they stand and once as somebody may have hidden them. */
function readings(text: string): string[] {
  const plain = text.normalize('NFKC').toLowerCase();
  const seen = plain
    .replace(/(?<=\p{L})[013457@$]|[013457@$](?=\p{L})/gu, (sign) => LETTERS[sign] ?? sign)
    .replace(/(\p{L})\1{2,}/gu, '$1')
    // "b a d" and "b.a.d"
    .replace(/(?<![\p{L}\p{N}])\p{L}(?:[^\p{L}\p{N}]\p{L}){2,}(?![\p{L}\p{N}])/gu, (letters) =>
      letters.replace(/[^\p{L}]/gu, ''),
    );
  const words = (line: string) => ` ${line.match(/[\p{L}\p{M}\p{N}&]+/gu)?.join(' ') ?? ''} `;
  return [words(plain), words(seen)];
}

const holds = (text: string, list: readonly string[]) =>
  readings(text).some((line) => list.some((word) => line.includes(` ${word} `)));

const LINK =
  /https?:|www\.|\b[\w-]{2,}\.(?:com|net|org|info|io|gg|tv|me|co|xyz|app|dev|shop|site|online|ly|ru|nl|de|es|fr|pt|it|eu|uk|br)\b(?!\.?\w)/i;
const CONTACT = /\S@\S|(?:^|\s)@\w{3,}|(?:\d[\s().\-/]{0,2}){9,}/;

export type Refused = 'words' | 'topic' | 'links' | 'contact';

/** Why a text can't stand in public; `null` when it can. */
export function refusedText(text: string): Refused | null {
  if (holds(text, RUDE)) return 'words';
  if (holds(text, HEATED)) return 'topic';
  // "name@example.com" is no link, though it holds one.
  if (CONTACT.test(text)) return 'contact';
  return LINK.test(text) ? 'links' : null;
}

/** Who could be taken for somebody who speaks for the site. */
const RESERVED =
  /^(?:admin\w*|administrator|moderator|mod|root|system|support|help|staff|team|official|owner|velmoran\w*|google|everyone|you|anonymous|null|undefined)$/;

export type RefusedName = 'reserved' | 'words';

export function refusedName(name: string): RefusedName | null {
  const plain = name.toLowerCase();
  const letters = plain.replace(/[^\p{L}\p{N}]/gu, '');
  if (RESERVED.test(letters)) return 'reserved';
  const apart = plain.replace(/[._\d]+/g, ' ');
  const isRude = NEVER_IN_NAMES.test(readings(letters).join()) || refusedText(plain) || refusedText(apart);
  return isRude ? 'words' : null;
}
