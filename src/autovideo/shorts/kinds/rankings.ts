/** Rankings: a list fills in, row by row. */
import type { TextSize } from '../../../video/core';
import { type Drawing, type Place, type PlaceField, placed, type Said, type ShortsFormat } from '../format';
import { shuffled } from '../random';
import { numberWord } from '../speakable';
import { ANSWER_Y, accentOf, LARGE, lineRoom, lineStep } from '../texts';
import { ofTopics } from './of-topics';

/**
 * One letter for each possible row: a ranking has at most ten rows, and LETTERS[place - 1] would
 * be undefined past J.
 */
const LETTERS = 'ABCDEFGHIJ';

/** Of the first three places. */
const MEDAL_COLORS: Readonly<Record<number, string>> = { 1: '#ffd23f', 2: '#e6e9ee', 3: '#e8945a' };
/**
 * Ordered from green to red. The colorOf of the "easyhard" ranking spreads its rows over these
 * five: three rows take indexes 0, 2 and 4, and five rows take one colour each.
 */
const EASY_HARD_COLORS = ['#4cd964', '#a8e05f', '#ffd23f', '#ff9f43', '#ff3b30'] as const;

/**
 * What sets one ranking's drawing apart from another's. An empty object is valid: plain rows in
 * the look's own colour, without large numbers or a finale.
 */
interface Style {
  /** The best comes last. */
  isCountdown?: boolean;
  /** Shows each rank large as well. */
  isBig?: boolean;
  /**
   * Gets the rank and the number of rows. When it is left out or gives undefined, the row's label
   * takes the colour of the look.
   */
  colorOf?(place: number, n: number): string | undefined;
}

// ---------------------------------------------------------------- What is seen

const FIRST_SLOT = 0.08;
/** Up to so many rows are written large, with some air between them. */
const MOST_LARGE = 6;
const AIR = 1.15;
/** The large number has more room below so few rows. */
const FEW = 5;
/** Longer names are written smaller than their number. */
const LONG_NAME = 12;

/**
 * Draws in two passes. First every label is written for the whole video, so the empty list is
 * there from the start; then each name joins the slot of its rank when its row begins. Rows ranked
 * 5 to 1 therefore fill the list from the bottom up.
 */
function layOut(
  { isCountdown, isBig, colorOf }: Style,
  letters: boolean,
  { look, total, rows, text, cue }: Drawing,
): void {
  const n = rows.length;
  // Six rows are still written in "m"; the seventh makes all of them "s".
  const size: TextSize = n > MOST_LARGE ? 's' : 'm';
  const step = lineStep(size) * (size === 'm' ? AIR : 1);
  // "10." and the letters take more width than a single digit, so names start further to the
  // right.
  const indent = n > 9 || letters ? 0.115 : 0.1;
  for (let place = 1; place <= n; place++) {
    // Slots are counted from 1, and the middle of a slot lies at FIRST_SLOT + (place - 0.5) *
    // step. Taking off half a line turns that middle into the top edge of the text. Names below
    // use the same middle, which keeps them level with their label even when they are smaller.
    text(`${letters ? LETTERS[place - 1] : place}.`, 0, total, {
      size,
      align: 'left',
      anim: 'fade',
      color: colorOf?.(place, n) ?? look.color,
      xf: { y: FIRST_SLOT + (place - 0.5) * step - lineStep(size) / 2 },
    });
  }
  for (const { i, name, place, start, dur } of rows) {
    // Lettered rows go by their order of arrival, since they have no rank. Otherwise the rank
    // decides; an empty or unreadable place gives 0 or NaN, and the row then falls back to its own
    // position.
    const slot = letters ? i + 1 : Number(place) || i + 1;
    // Only a list written in "m" has room to go smaller: a name of 13 characters drops to "s", one
    // of 12 stays.
    const nameSize = size === 'm' && name.length > LONG_NAME ? 's' : size;
    const middle = FIRST_SLOT + (slot - 0.5) * step;
    // Starts 0.2 seconds into the row and lasts until the end of the video, so that the list grows
    // and nothing leaves it.
    text(name, start + 0.2, total - start - 0.2, {
      size: nameSize,
      align: 'left',
      // Small letters stand closer to their left edge.
      xf: { x: indent + (nameSize === size ? 0 : 0.01), y: middle - lineStep(nameSize) / 2 },
      room: lineRoom(middle, step),
    });
    if (isBig) {
      // Slots 1 to 3 have medals, the others take the accent. The neon look ignores both and uses
      // its own accent for every rank.
      const medal = MEDAL_COLORS[slot] ?? accentOf(look);
      // Unlike the name, the large number goes away again: after 1.3 seconds, or with the row if
      // that is shorter.
      text(`#${slot}`, start, Math.min(1.3, dur), {
        size: 'xl',
        pos: 'middle',
        anim: 'zoom',
        color: look.style === 'neon' ? look.acc : medal,
        xf: { y: ANSWER_Y, scale: n > FEW ? 1 : LARGE },
      });
    }
    // The last row of a countdown. A single row is first and last at once, and i > 0 keeps it from
    // being a finale.
    const isFinale = isCountdown && i > 0 && i === n - 1;
    // The drumroll leads into the finale from the row before and can't begin before the video
    // does. With five rows of 2.6 seconds the last starts at 10.4, so the roll comes at 8.8 and
    // the "tada" at 10.55.
    if (isFinale) cue('drumroll', Math.max(0, start - 1.6), 0.55);
    cue(isFinale ? 'tada' : i === 0 ? 'whoosh' : letters ? 'pop' : 'swipe', start + 0.15, 0.7);
  }
}

/**
 * Longer lists are cut to this on the card: a top ten shows only its labels 1 to 5.
 */
const MOST_LINES = 5;

/** The best is told, as far as there is one. */
function cardLines({ items, letters }: Pick<ShortsFormat, 'items' | 'letters'>): readonly string[] {
  // Compares with the number 1, so a place kept as the text "1" would not be found. Lettered lists
  // have no best.
  const best = letters ? undefined : items.find(({ place }) => place === 1);
  // Lines go by rank and not by the order of the items, which is why only the first gets a name.
  // The "top5" items give "1. Cookies", then "2." to "5." alone.
  return items.slice(0, MOST_LINES).map((_, i) => {
    const label = `${letters ? LETTERS[i] : i + 1}.`;
    return i === 0 && best ? `${label} ${best.name}` : label;
  });
}

// ---------------------------------------------------------------- Ranks

const rankField = (ranks: 'any' | 'countdown'): PlaceField => ({
  label: 'Rank',
  // Offers as many ranks as there are rows: three rows give #1, #2 and #3.
  choices: (rows) => Array.from({ length: rows }, (_, i) => [i + 1, `#${i + 1}`] as const),
  ranks,
  usual: '99',
  // Takes the digits at the very start: "3rd" becomes "3". Text that starts with anything else,
  // "#3" included, becomes "99". The size of the number isn't checked here.
  read: (given) => /^\d+/.exec(given)?.[0] ?? '99',
});

/**
 * Counts from 1: upTo(3) is [1, 2, 3].
 */
const upTo = (count: number): Place[] => Array.from({ length: count }, (_, i) => i + 1);

/** What a ranking says for itself; the rest is the same for all. */
type Given = Omit<
  ShortsFormat,
  'limits' | 'place' | 'layOut' | 'stillAt' | 'cardLines' | 'say' | 'idea' | 'surprise'
> &
  Partial<Pick<ShortsFormat, 'idea'>>;

/** `saying` reads a row out. Without ideas of its own, it has those of `lists`. */
function ranking(
  format: Given,
  style: Style,
  saying: (said: Said) => string,
  lists: Pick<ShortsFormat, 'idea' | 'surprise'>,
): ShortsFormat {
  // The order of the spreads matters. A format's own idea replaces the one from `lists`, while
  // surprise comes from `lists` alone, because Given leaves it out. What follows the spreads is
  // the same for all rankings, except that a lettered one gets no place field.
  return {
    ...lists,
    ...format,
    limits: { min: 3, max: 10, step: 1 },
    ...(!format.letters && { place: rankField(style.isCountdown ? 'countdown' : 'any') }),
    // Binds the style here, so that callers need to pass only the drawing, as with any other
    // format.
    layOut: (drawing) => layOut(style, format.letters ?? false, drawing),
    stillAt: 'end',
    cardLines: cardLines(format),
    // The whole row is one saying, without a second part for an answer.
    say: (said) => ({ a: saying(said) }),
  };
}

/**
 * Undefined from the fourth place on, which lets layOut fall back to the colour of the look.
 */
const medals = (place: number) => MEDAL_COLORS[place];
const ALL_BUT_CLEAN = ['classic', 'bold', 'neon'] as const;

/**
 * Builds a ranking whose rows are expected from the lowest rank to #1, with medals, large numbers
 * and a finale.
 */
function countdown(format: Omit<Given, 'rules'>): ShortsFormat {
  // The climax needs both the last row and rank one. If the last row has another rank, it is read
  // like the rest; a single row is never a climax.
  const saying = ({ name, place, i, n }: Said) => {
    const number = numberWord(Number(place));
    const isClimax = i > 0 && i === n - 1 && number === 'one';
    return isClimax ? `And number one… ${name}!` : `Number ${number}. ${name}.`;
  };
  const rules: ShortsFormat['rules'] = (count) => [
    `"Top ${count} …" with the topic`,
    `a countdown in the order shown, from #${count} to #1; place is the rank as a number; keep the best or most surprising for #1`,
  ];
  // Lists made from a topic get their ranks in falling order: a count of 5 gives 5, 4, 3, 2, 1, so
  // #1 comes last as the finale expects.
  return ranking(
    { ...format, rules },
    { isCountdown: true, isBig: true, colorOf: medals },
    saying,
    ofTopics(
      (count, topic) => `Top ${count} ${topic}`,
      (count) => upTo(count).reverse(),
    ),
  );
}

/**
 * Ranks come shuffled, each from 1 to count once. Without isCountdown and isBig there is no
 * drumroll and no large number, and the rank field allows any order.
 */
function blindRanking(format: Omit<Given, 'rules'>): ShortsFormat {
  const rules: ShortsFormat['rules'] = (count) => [
    '"Blind ranking: …"',
    `in random order; place is a different rank for each, from 1 (best) to ${count}, well mixed`,
  ];
  return ranking(
    { ...format, rules },
    { colorOf: medals },
    ({ name, place }) => `${name}… goes at number ${numberWord(Number(place))}.`,
    ofTopics(
      (_, topic) => `Blind ranking: ${topic}`,
      (count) => shuffled(upTo(count)),
    ),
  );
}

/**
 * Changes only the first character; an empty text stays empty.
 */
const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/**
 * Items and places are paired by position: in "blind5" Hot dog comes first and goes to slot 3,
 * then Burger goes to slot 1.
 */
export const RANKINGS: readonly ShortsFormat[] = [
  countdown({
    k: 'top5',
    name: 'Top 5 countdown',
    blurb: 'Counts down from #5 to #1, the list fills in',
    dur: 2.6,
    music: 'phonk-v2',
    looks: ALL_BUT_CLEAN,
    title: 'Top 5 snacks of all time',
    cta: 'Agree? Drop your #1 👇',
    ctas: ['Agree? Drop your #1 👇', 'What’s your #1? 👇', 'Did I get it right? 👇'],
    items: placed('Popcorn, Pretzels, Chocolate, Nachos, Cookies', [5, 4, 3, 2, 1]),
  }),
  blindRanking({
    k: 'blind5',
    name: 'Blind ranking',
    blurb: 'Things come in a random order, each gets a spot for good',
    dur: 2.4,
    music: 'trap-v3',
    looks: ALL_BUT_CLEAN,
    title: 'Blind ranking: fast food',
    cta: 'Would you change anything? 👇',
    ctas: ['Would you change anything? 👇', 'How would you rank them? 👇'],
    items: placed('Hot dog, Burger, Fried chicken, Tacos, French fries', [3, 1, 5, 2, 4]),
  }),
  countdown({
    k: 'top10',
    name: 'Top 10 countdown',
    blurb: 'Ten spots, counting down to #1',
    dur: 2,
    music: 'drill-v2',
    looks: ALL_BUT_CLEAN,
    title: 'Top 10 places to visit',
    cta: 'Which one is next for you? 👇',
    ctas: ['Which one is your #1? 👇', 'Agree with my #1? 👇'],
    items: placed(
      'Paris, Dubai, New York, Barcelona, Cape Town, Bali, Rome, Santorini, Tokyo, Iceland',
      [10, 9, 8, 7, 6, 5, 4, 3, 2, 1],
    ),
  }),
  blindRanking({
    k: 'blind10',
    name: 'Blind ranking 10',
    blurb: 'Ten picks in a random order, no swapping later',
    dur: 1.9,
    music: 'phonk-v5',
    looks: ALL_BUT_CLEAN,
    title: 'Blind ranking pizza toppings',
    cta: 'Rank yours in the comments 👇',
    ctas: ['Rank yours in the comments 👇'],
    items: placed(
      'Olives, Mushrooms, Pineapple, Pepperoni, Onions, Basil, Ham, Anchovies, Peppers, Extra cheese',
      [6, 3, 9, 1, 8, 4, 5, 10, 7, 2],
    ),
  }),
  ranking(
    {
      k: 'easyhard',
      name: 'Easiest to hardest',
      blurb: 'Green to red, from easy to impossible',
      dur: 2.4,
      music: 'rock-v4',
      looks: ALL_BUT_CLEAN,
      title: 'Sports from easiest to hardest',
      cta: 'Is the order right? 👇',
      ctas: ['Is the order right? 👇', 'Which one is hardest for you? 👇'],
      items: placed('Bowling, Table tennis, Tennis, Ice hockey, Gymnastics', [1, 2, 3, 4, 5]),
      rules: (count) => [
        '"… from easiest to hardest"',
        `ordered from easiest to hardest; place counts from 1 to ${count}`,
      ],
      // Replaces the idea that ofTopics gives, because these lists are already in order of
      // difficulty.
      idea({ EASY_HARD_LISTS, readNoted }, { count, draw }) {
        const list = draw(EASY_HARD_LISTS, ([title]) => title);
        // The position in the list is the rank. place stands after the spread, so it wins over one
        // that readNoted might give.
        const items = list?.[1].slice(0, count).map((item, i) => ({ ...readNoted(item), place: i + 1 }));
        // Without a drawn list the result is undefined. items is missing only when list is, so the
        // assertion holds here.
        return list && { title: list[0], key: list[0], items: items! };
      },
    },
    { colorOf: (place, n) => EASY_HARD_COLORS[Math.round(((place - 1) * 4) / Math.max(1, n - 1))] },
    ({ name }) => `${name}.`,
    ofTopics((_, topic) => `${capital(topic)}, easiest to hardest`, upTo),
  ),
  ranking(
    {
      k: 'comment',
      name: 'Rank them in the comments',
      blurb: 'Show five things, viewers rank them',
      letters: true,
      dur: 2,
      music: 'funk-v4',
      looks: ALL_BUT_CLEAN,
      title: 'Rank these superpowers',
      cta: 'Your ranking? e.g. CABED 👇',
      ctas: ['Your ranking? e.g. CABED 👇'],
      items: [
        { name: 'Flying', q: 'flying above clouds' },
        { name: 'Time travel', q: 'clock gears' },
        { name: 'Super speed', q: 'light trails road' },
        { name: 'Invisibility', q: 'fog silhouette' },
        { name: 'Ice powers', q: 'ice crystals' },
      ],
      // Says "no place" because lettered rows have no rank: the viewers give the order.
      rules: (count) => ['"Rank these …"', `${count} things that viewers argue about; no place`],
    },
    {},
    ({ name, i }) => `${LETTERS[i]}. ${name}.`,
    ofTopics(
      (_, topic) => `Rank these ${topic}`,
      () => [],
    ),
  ),
];
