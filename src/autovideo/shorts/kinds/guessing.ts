/** Quizzes: a countdown, then the answer. */
import {
  type Asked,
  type Drawing,
  type Idea,
  type Ideas,
  named,
  type PlaceField,
  placed,
  type ShortsFormat,
} from '../format';
import { moreThanOne } from '../queries';
import { another, pickRandom, shuffled } from '../random';
import { numberWord } from '../speakable';
import {
  ANSWER_ROOM,
  ANSWER_Y,
  accentOf,
  boxStyle,
  COUNTER_Y,
  DARK_BOX,
  INK,
  LARGE,
  SAYING_ROOM,
  WHITE,
} from '../texts';

/** The countdown needs so long before its answer. */
const GUESSING = 2.85;
/**
 * From the first digit to the answer. It must not be longer than GUESSING, or the "3" would start
 * before its own clip; as it is, the "3" comes 0.2 seconds into the clip.
 */
const COUNTDOWN = 2.65;
/**
 * A digit shows for 0.8 seconds, so this step leaves a gap of 0.05 and two digits don't overlap in
 * the same spot.
 */
const COUNT_EVERY = 0.85;

/** `ding` sounds with the answer. Priced things are named before. */
function layOut(ding: string, isPriced: boolean, { look, rows, text, cue }: Drawing): void {
  // In a clip of 4.4 seconds with the answer at 2.85, the digits start at 0.2, 1.05 and 1.9, and
  // the answer shows from 2.85 to 4.35.
  for (const { i, name, place, start, dur, reveal } of rows) {
    text(`${i + 1}/${rows.length}`, start, dur, {
      ...boxStyle(look, DARK_BOX, WHITE),
      size: 's',
      anim: 'fade',
      xf: { y: COUNTER_Y },
    });
    // Without a price the name is itself the answer, so showing it here would give it away.
    if (isPriced) {
      text(name, start + 0.1, dur - 0.15, {
        ...boxStyle(look, WHITE, INK),
        pos: 'middle',
        anim: 'slide',
        xf: { y: -0.1 },
        room: SAYING_ROOM,
      });
    }
    for (const [k, digit] of ['3', '2', '1'].entries()) {
      // Counted back from the answer, not forward from the start, so the digits keep leading up to
      // it if `reveal` moves.
      const at = start + reveal - COUNTDOWN + k * COUNT_EVERY;
      text(digit, at, 0.8, {
        size: 'xl',
        pos: 'middle',
        anim: 'zoom',
        color: accentOf(look),
        style: look.style === 'neon' ? 'neon' : 'outline',
        outline: '#000000',
        xf: { y: ANSWER_Y, scale: LARGE },
      });
      cue('tap', at, 0.8);
    }
    text(isPriced ? place : name, start + reveal, dur - reveal - 0.05, {
      ...boxStyle(look, accentOf(look), look.accInk),
      size: 'l',
      pos: 'middle',
      xf: { y: ANSWER_Y },
      room: ANSWER_ROOM,
    });
    cue(ding, start + reveal, 0.8);
  }
}

const QUIZ = {
  dur: 4.4,
  limits: { min: 2, max: 10, step: 1 },
  // Ignores the length of the clip, because the countdown takes the same time in a long one. A
  // clip has to last longer than 2.9 seconds for the answer to be seen.
  answerAfter: () => GUESSING,
  countdown: 2.75,
} as const;

// ---------------------------------------------------------------- What is it?

function answerQueries({ title, name }: Asked): string[] {
  // Reads one word after "guess the" in the title. "Guess the country in 3 seconds" gives
  // 'country', so Japan is searched for as "Japan landmark", then as "Japan". With a title of
  // another form, or a kind that no pattern knows, the name alone is used.
  const kind = /guess the (\S+)/i.exec(title)?.[1]?.toLowerCase() ?? '';
  const seenBy = [
    [/countr|nation/, 'landmark'],
    [/city|place/, 'skyline'],
    [/dish|food/, 'food'],
  ] as const;
  const what = seenBy.find(([pattern]) => pattern.test(kind))?.[1];
  return [what ? `${name} ${what}` : name, name];
}

/**
 * `answerQueries` reads the category back out of this wording, so the two have to change together.
 * It is the key of a drawn list as well.
 */
const titleOf = ([category]: Ideas['GUESS_LISTS'][number]) => `Guess the ${category} in 3 seconds`;

export const GUESS: ShortsFormat = {
  ...QUIZ,
  k: 'guess',
  name: 'Guess in 3 seconds',
  blurb: 'A 3, 2, 1 countdown, then the answer',
  music: 'suspense-v1',
  looks: ['classic', 'neon'],
  title: 'Guess the country in 3 seconds',
  cta: 'How many did you get? 👇',
  ctas: ['How many did you get? 👇', 'Comment your score 👇', 'Too easy? 👇'],
  items: named('Japan, Egypt, Italy, Brazil, Iceland'),
  nameLabel: 'Answer',
  layOut: (drawing) => layOut('ding', false, drawing),
  // The name is kept for `b`, the answer; in `a` it would spoil the quiz.
  say: ({ name, i }) => ({ a: i === 0 ? '' : `Number ${numberWord(i + 1)}.`, b: `It's ${name}!` }),
  queries: answerQueries,
  rules: () => [
    '"Guess the … in 3 seconds", with country, animal, food, city, sport, car brand or similar',
    'name is the answer in one or two words; search shows it without giving the name away',
  ],
  // The `!` holds because `items` is missing just when `list` is, and then `list &&` has already
  // stopped.
  idea({ GUESS_LISTS, readNoted }, { count, draw }) {
    const list = draw(GUESS_LISTS, titleOf);
    const items = list && shuffled(list[1]).slice(0, count).map(readNoted);
    return list && { title: titleOf(list), key: titleOf(list), items: items! };
  },
  // Stays within the first five lists and the first ten entries of the one picked. The cut to ten
  // comes before the shuffle, so entries further down don't turn up here, though `idea` can use
  // them.
  surprise({ GUESS_LISTS, readNoted }, count) {
    const list = pickRandom(GUESS_LISTS.slice(0, 5));
    return { title: titleOf(list), items: shuffled(list[1].slice(0, 10)).slice(0, count).map(readNoted) };
  },
};

// ---------------------------------------------------------------- What does it cost?

const PRICE: PlaceField = {
  label: 'Price',
  usual: '',
  // Makes a price of whatever was typed: "89" becomes "€89", "$5" stays as it is, and "cheap",
  // which has no digit, becomes "€10".
  read(given) {
    if (!/\d/.test(given)) return '€10';
    return /[€$£]/.test(given) ? given : `€${given}`;
  },
};

/**
 * Turns a name into a question that sounds right when spoken.
 */
function question(name: string): string {
  // The name brings its own article, so "A road bike" gives "How much is a road bike?". Just the
  // first letter is made small; capitals further on are kept.
  if (/^(?:an?|the|this|these)\s/i.test(name))
    return `How much is ${name.charAt(0).toLowerCase()}${name.slice(1)}?`;
  // One s at the end is taken for a plural: "Sneakers" gives "How much are these sneakers?". A
  // double s is not, so "Glass" gives "How much is this glass?".
  return /[^s]s$/i.test(name)
    ? `How much are these ${name.toLowerCase()}?`
    : `How much is this ${name.toLowerCase()}?`;
}

const PRICE_TITLES = ['Guess the price', 'Guess the price 💸', 'How much does it cost?', 'Cheap or expensive?'];

const pricedThings = (things: Ideas['PRICE_LIST'], count: number): Idea['items'] =>
  shuffled(things)
    .slice(0, count)
    .map(([name, place, search]) => ({ name, place, search }));

export const GUESS_PRICE: ShortsFormat = {
  ...QUIZ,
  k: 'price',
  name: 'Guess the price',
  blurb: 'Countdown, then the price',
  music: 'funk-v5',
  looks: ['bold', 'clean'],
  title: 'Guess the price',
  cta: 'Did you get close? 👇',
  ctas: ['Did you get close? 👇', 'How many did you get right? 👇', 'Which one shocked you? 👇'],
  items: placed('Skateboard, Bubble tea, Road bike, Bonsai tree, Telescope', [
    '€70',
    '€5.50',
    '€2,800',
    '€60',
    '€320',
  ]),
  nameLabel: 'What is it?',
  place: PRICE,
  // `true` swaps the parts: the name is shown during the countdown and the place, which is the
  // price, becomes the answer.
  layOut: (drawing) => layOut('cash', true, drawing),
  say: ({ name, place }) => ({ a: question(name), b: `It's ${place}!` }),
  queries: ({ name }) => [name, moreThanOne(name)],
  isOfAnything: true,
  rules: () => [
    '"Guess the price" or a variation of it',
    'name is a thing of 1 to 4 words; place is a realistic price in euros such as "€89" or "€3.50", from cheap to surprisingly expensive',
  ],
  // The price list isn't sorted by topic, so a wish for one gets no idea from here. `recent` goes
  // to `another` along with the titles to choose from.
  idea: ({ PRICE_LIST }, { count, hasTopic, recent }) =>
    hasTopic ? undefined : { title: another(PRICE_TITLES, recent), items: pricedThings(PRICE_LIST, count) },
  // The first 14 things are the pool, more than the 10 that `limits` allows, so even the longest
  // quiz can vary.
  surprise: ({ PRICE_LIST }, count) => ({
    title: pickRandom(PRICE_TITLES),
    items: pricedThings(PRICE_LIST.slice(0, 14), count),
  }),
};
