/** Red flag or green flag: something that people do, then the verdict. */
import { type Asked, type Drawing, type Ideas, oneOf, placed, type ShortsFormat } from '../format';
import { pickRandom, shuffled } from '../random';
import { spokenSentence } from '../speakable';
import { ANSWER_ROOM, ANSWER_Y, boxStyle, GREEN, INK, RED, SAYING_ROOM, WHITE } from '../texts';

/** How behaviours can be seen, by the beginning of a word. The first that is found counts. */
const CUES = Object.entries({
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

/**
 * Looked up by the topic in lower case, so "Roommates" finds 'apartment friends'. A topic that
 * isn't here is searched for as it is.
 */
const THEME_QUERIES: Readonly<Record<string, string>> = {
  dating: 'couple',
  roommates: 'apartment friends',
  work: 'office',
  'at work': 'office',
  school: 'school',
  friends: 'friends',
};

/**
 * Gives the query for what is done, then one for the theme. The lookbehind lets a stem match just
 * where a word begins, so 'text' is found in "Texts when they get home" but not in "context". For
 * the whole words the end is checked too: 'ex' matches "ex" but not "expects". The order of CUES
 * decides when several fit: "Texts a photo" gives 'texting phone', as 'text' stands before
 * 'photo'.
 */
function queries({ name, topic }: Asked): string[] {
  const cue = CUES.find(([stem]) =>
    new RegExp(`(?<![\\p{L}])${stem}${WHOLE_WORDS.has(stem) ? 's?(?![\\p{L}])' : ''}`, 'iu').test(name),
  );
  // `||` and not `??` for the topic, since an empty one has to become 'people' as well.
  return [cue?.[1] ?? '', THEME_QUERIES[topic.toLowerCase()] ?? (topic || 'people')];
}

/**
 * The behaviour stays on screen while the verdict joins it, and both end 0.05 before the cut. With
 * `dur` 3 and `reveal` 1.5, the behaviour shows from 0.1 to 2.95 and the verdict from 1.5 to 2.95.
 */
function layOut({ look, rows, text, cue }: Drawing): void {
  for (const { name, place, start, dur, reveal } of rows) {
    // Whatever isn't 'green' counts as red. `say` makes the same test, so the voice and the
    // picture agree.
    const isGreen = place === 'green';
    text(name, start + 0.1, dur - 0.15, {
      ...boxStyle(look, WHITE, INK),
      pos: 'middle',
      xf: { y: -0.12 },
      room: SAYING_ROOM,
    });
    text(isGreen ? '💚 GREEN FLAG' : '🚩 RED FLAG', start + reveal, dur - reveal - 0.05, {
      ...boxStyle(look, isGreen ? GREEN : RED, WHITE),
      size: 'l',
      pos: 'middle',
      anim: 'zoom',
      xf: { y: ANSWER_Y },
      room: ANSWER_ROOM,
    });
    cue(isGreen ? 'success' : 'error', start + reveal, 0.75);
  }
}

type Situation = Ideas['FLAG_LISTS'][number];
/**
 * Is the title and the key of a drawn list at once, so a change of wording changes both.
 */
const titleOf = ([situation]: Situation) => `Red flag or green flag: ${situation}`;
/**
 * Shuffles before it cuts, so a long list gives other statements the next time. A short list gives
 * fewer than `count`.
 */
const statements = ([, , list]: Situation, count: number) =>
  shuffled(list)
    .slice(0, count)
    .map(([name, place, search]) => ({ name, place, search }));

export const FLAGS: ShortsFormat = {
  k: 'flags',
  name: 'Red flag or green flag',
  blurb: 'Read it, then the verdict',
  dur: 3,
  music: 'funk-v2',
  looks: ['bold', 'clean'],
  title: 'Red flag or green flag?',
  cta: 'Which one did I get wrong? 👇',
  ctas: ['Which one did I get wrong? 👇', 'Agree? 👇', 'Add one in the comments 👇'],
  items: placed(
    'Is rude to the waiter, Remembers your coffee order, Never says sorry, Laughs at your jokes, Texts when they get home',
    ['red', 'green', 'red', 'green', 'green'],
  ),
  limits: { min: 2, max: 10, step: 1 },
  nameLabel: 'What they do',
  place: {
    label: 'Flag',
    choices: () => [
      ['red', '🚩 Red flag'],
      ['green', '💚 Green flag'],
    ],
    usual: 'red',
    // The last argument repeats `usual`, and `layOut` also shows unknown places as red; change the
    // three together.
    read: (given) => oneOf(given, ['red', 'green'], 'red'),
  },
  // Half of the clip, so the time for reading grows with it: 1.5 seconds of 3. The countdown
  // quizzes use a fixed time instead.
  answerAfter: (dur) => dur * 0.5,
  layOut,
  say: ({ name, place }) => ({
    a: spokenSentence(name),
    b: place === 'green' ? 'Green flag!' : 'Red flag!',
  }),
  queries,
  rules: () => [
    '"Red flag or green flag: …" with a theme, such as dating, roommates, work or friends',
    'name is a behaviour of at most 7 words; place is "red" or "green", both mixed',
  ],
  idea({ FLAG_LISTS }, { count, draw }) {
    const list = draw(FLAG_LISTS, titleOf);
    return list && { title: titleOf(list), key: titleOf(list), items: statements(list, count) };
  },
  // Takes one of the first three lists, so their position in the bank matters. Nothing is drawn
  // here, so no key is returned.
  surprise({ FLAG_LISTS }, count) {
    const list = pickRandom(FLAG_LISTS.slice(0, 3));
    return { title: titleOf(list), items: statements(list, count) };
  },
};
