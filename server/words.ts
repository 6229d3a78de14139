/** What people write for everybody to see: no swearing, no politics or religion, no links, no ways to reach anybody. */
import { createRequire } from 'node:module';
import { visible } from '../src/base/visible';
import { HARMLESS } from './harmless-words';

const lists = createRequire(import.meta.url)('naughty-words') as Record<string, readonly string[]>;
const LANGUAGES = ['en', 'nl', 'de', 'es', 'fr', 'pt', 'it'];

/** Of words that mean something else in another language, what is never said in that one. */
const RUDE_TOGETHER = [
  ...['my dick', 'your dick', 'his dick', 'a dick', 'big dick', 'small dick', 'suck dick', 'dicks', 'dickhead'],
  ...[
    'my ass',
    'your ass',
    'his ass',
    'her ass',
    'an ass',
    'big ass',
    'fat ass',
    'dumb ass',
    'kiss ass',
    'lick ass',
  ],
  ...['rape you', 'rape her', 'rape him', 'rape me', 'to rape', 'the rape', 'gang rape', 'raped'],
  ...['une pute', 'la pute', 'sale pute', 'grosse pute', 'putes'],
  ...['you slut', 'a slut', 'dirty slut', 'sluts', 'fick dich', 'fick mich', 'fickt euch', 'fick deine'],
];

const RUDE = LANGUAGES.flatMap((language) => lists[language]!)
  .map((word) => word.toLowerCase())
  .filter((word) => !HARMLESS.has(word))
  .concat(RUDE_TOGETHER);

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

/** Millions are called by these, by first or by last name. */
const PEOPLE_TOO = /(?<!\p{L})(?:islam|isis|jihad)(?!\p{L})/gu;

/** Nobody has these in a name by chance, wherever they stand in it: Matsushita, Siriporn and Faggin do have something like it. */
const NEVER_IN_NAMES =
  /fuck|(?<![aiou])shit|shit(?![aeou]|su|\b)|(?<!s)cunt|nigg(?:er|a)|faggot|hitler|whore|bitch|pussy|porn(?:o|hub|star)|arschloch|wichser|fotze|putain|hurensohn/;

/** Harshit, Rakshita, Nishith, Kshitij, Shital, Shitara. */
const INDIAN_AND_JAPANESE =
  /(?<!\p{L})(?:\p{L}*[aiou][kr]?shit(?:h?a|h|ij)?|k?shitij|shital|shitara)(?!\p{L})/gu;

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

/** Letters of other alphabets that look like these. */
const LOOKALIKES = new Map(
  Object.entries({
    a: 'аα',
    b: 'вβ',
    c: 'сϲ',
    d: 'ԁ',
    e: 'еёε',
    g: 'ɡ',
    h: 'һнη',
    i: 'іїιı',
    j: 'ј',
    k: 'кκ',
    m: 'мμ',
    n: 'пν',
    o: 'оοσ',
    p: 'рρ',
    s: 'ѕ',
    t: 'тτ',
    u: 'υ',
    w: 'ԝω',
    x: 'хχ',
    y: 'уγ',
  }).flatMap(([letter, others]) => [...others].map((other) => [other, letter] as const)),
);
const inLatin = (word: string) => word.replace(/./gu, (letter) => LOOKALIKES.get(letter) ?? letter);

/** The words between spaces, once as they stand and once as somebody may have hidden them. */
function readings(text: string): string[] {
  const plain = visible(text.normalize('NFKC')).toLowerCase();
  const seen = plain
    .replace(/\S+/g, (word) => (/[a-z]/.test(word) ? inLatin(word) : word))
    // Not in "Galaxy A55".
    .replace(/\S+/g, (word) =>
      /\p{L}.*\p{L}/u.test(word)
        ? word.replace(/(?<=\p{L})[013457@$]|[013457@$](?=\p{L})/gu, (sign) => LETTERS[sign] ?? sign)
        : word,
    )
    .replace(/(\p{L})\1{2,}/gu, '$1')
    // "b a d" and "b.a.d", but no chords.
    .replace(/(?<![\p{L}\p{N}])\p{L}(?:[^\p{L}\p{N}]\p{L}){2,}(?![\p{L}\p{N}])/gu, (letters) =>
      /[^a-g\P{L}]/u.test(letters) ? letters.replace(/[^\p{L}]/gu, '') : letters,
    );
  const words = (line: string) => ` ${line.match(/[\p{L}\p{M}\p{N}&]+/gu)?.join(' ') ?? ''} `;
  return [words(plain), words(seen)];
}

const holds = (text: string, list: readonly string[]) =>
  readings(text).some((line) => list.some((word) => line.includes(` ${word} `)));

const LINK = /https?:|www\./i;
const DOMAIN =
  /\b[\w-]{2,}\.(com|net|org|info|io|gg|tv|me|co|xyz|app|dev|shop|site|online|ly|ru|nl|de|es|fr|pt|it|eu|uk|br)\b(?!\.?\w)/gi;

/** "Ready.It works" has only lost a space. */
const hasLink = (text: string) =>
  LINK.test(text) || [...text.matchAll(DOMAIN)].some(([, end]) => !/^[A-Z][a-z]/.test(end!));

const ADDRESS =
  /[^\s@]@(?:[\p{L}\p{N}-]+\.\p{L}{2,}|(?:g|hot|proton)?mail\b|outlook\b|yahoo\b|icloud\b|gmx\b)/iu;
const HANDLE = /(?:^|\s)@(?!(?:home|night|work|school|all)\b)[a-z_][\w.]{2,}/i;
const FILE_NAME = /\S+\.(?:jpe?g|png|heic|webp|gif|svg|mp[34]|mov|wav|m4a|webm)\b/gi;
/** Nine digits or more, whatever stands between them. */
const PHONE = /(?:\d[\s().\-/]{0,2}){9,}/;
/** Numbers that nobody calls. Those that people do call may have something like it within them. */
const NO_PHONE = [
  // What cameras and phones call their files, without the ending.
  /(?<!\d)(?:19|20)\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])(?:[_-]?\d{4,9})?(?!\d)/g,
  // Dates, with the time, and years.
  /(?<!\d)(?:19|20)\d\d[-./](?:0?[1-9]|1[0-2])[-./](?:0?[1-9]|[12]\d|3[01])(?!\d)(?:[ T_]\d\d?[.:-]\d\d(?:[.:-]\d\d)?)?/g,
  /(?<!\d[-./]?)\d\d?[-./]\d\d?[-./](?:19|20)\d\d(?!\d)/g,
  /(?<!\d[-./\s]?)\d\d?[-./]\d\d?[-./]\d\d(?![-./\s]{0,2}\d)/g,
  /(?<!\d[\s().\-/]{0,2})(?:(?:19|20)\d\d[\s,/–-]+)+(?:19|20)\d\d(?![\s().\-/]{0,2}\d)/g,
  /(?:\d+[\s,/–-]+)*\d+\s?(?:bpm|k?hz|fps|px|k?bps)(?!\p{L})/giu,
  // A billion.
  /(?<!\d[\s.]?)\d{1,3}(?:[\s.]000)+(?!\d)/g,
];

const hasPhone = (text: string) =>
  PHONE.test(NO_PHONE.reduce((rest, pattern) => rest.replace(pattern, '|'), text));

export type Refused = 'words' | 'topic' | 'links' | 'contact';

/** Why a text can't stand in public; `null` when it can. */
export function refusedText(given: string): Refused | null {
  const text = visible(given);
  if (holds(text, RUDE)) return 'words';
  if (holds(text, HEATED)) return 'topic';
  // "name@example.com" is no link, though it holds one.
  const told = text.replace(FILE_NAME, '|');
  if (ADDRESS.test(told) || HANDLE.test(told) || hasPhone(told)) return 'contact';
  return hasLink(text) ? 'links' : null;
}

/** Who could be taken for somebody who speaks for the site. */
const RESERVED =
  /^(?:admin\w*|administrator|moderator|mod|root|system|support|help|staff|team|official|owner|velmoran\w*|google|everyone|you|anonymous|null|undefined)$/;

/** Their letters look like each other's. */
const ALPHABETS = [/\p{Script=Latin}/u, /\p{Script=Cyrillic}/u, /\p{Script=Greek}/u, /\p{Script=Armenian}/u];

/** The same for names that nobody could tell apart. */
export const lookOf = (name: string): string =>
  inLatin(
    visible(name.normalize('NFKC'))
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]/gu, ''),
  );

export type RefusedName = 'reserved' | 'words';

export function refusedName(name: string): RefusedName | null {
  const plain = visible(name).toLowerCase();
  if (ALPHABETS.filter((letters) => letters.test(plain)).length > 1) return 'words';
  const letters = plain.replace(/[^\p{L}\p{N}]/gu, '');
  if (RESERVED.test(letters) || RESERVED.test(lookOf(name))) return 'reserved';
  const doubtful = plain.replace(INDIAN_AND_JAPANESE, '').replace(PEOPLE_TOO, '');
  const isRude =
    // Not over two names: "Siriporn O'Neil".
    NEVER_IN_NAMES.test(readings(doubtful.replace(/[^\p{L}\p{N}\s]/gu, '')).join()) ||
    refusedText(doubtful) ||
    refusedText(doubtful.replace(/[._\d]+/g, ' '));
  return isRude ? 'words' : null;
}
