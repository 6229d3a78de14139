/** Two against each other: choices for the viewers, and the same thing before and after. */
import { luma } from '../../../shell';
import {
  type Asked,
  type Drawing,
  type Idea,
  type Ideas,
  named,
  type Said,
  type ShortsFormat,
  type ShortsItem,
} from '../format';
import { another, pickRandom, shuffled } from '../random';
import { boxStyle, COUNTER_Y, DARK_BOX, INK, RED, WHITE } from '../texts';
import { keyWords } from '../words';

/**
 * Rows count from 0, so 0, 2, 4 open a pair and 1, 3, 5 close it. Colours, sounds, speech and
 * searches depend on this, so partners must stay next to each other.
 */
const isSecond = ({ i }: Pick<Said, 'i'>) => i % 2 === 1;

// ---------------------------------------------------------------- What is seen

const LIGHT = 0.6;

/** White can't be read on yellow. */
function inkOn(color: string): string {
  // Needs a colour written as #rrggbb: '#2b6cff' gives 43, 108 and 255. Without a pair of hex
  // digits `match` returns null and this throws, so a colour name can't be used in a style.
  const [red = 0, green = 0, blue = 0] = color.match(/[\da-f]{2}/gi)!.map((byte) => Number.parseInt(byte, 16));
  // The limit is 153 of 255. The grey '#8e8e93' is 142, 142, 147, so as a weighted mean it stays
  // below and gets white text.
  return luma(red, green, blue) > 255 * LIGHT ? INK : WHITE;
}

/**
 * Whatever is left out has a fallback in `layOut`, so `{}` is a complete style: red against blue,
 * no rounds and the same sound for both.
 */
interface Style {
  /** Boxes of the first and the second. */
  colors?: readonly [string, string];
  /** Sound of the second. */
  sound?: string;
  /** Pairs are counted. */
  hasRounds?: boolean;
}

/**
 * The style comes first and is fixed by the format; the drawing differs with each call. In a clip
 * of 3.5 seconds the name shows from 0.1 to 3.45.
 */
function layOut(
  { colors = [RED, '#2b6cff'], sound, hasRounds }: Style,
  { look, rows, text, cue }: Drawing,
): void {
  for (const row of rows) {
    const { i, name, start, dur } = row;
    const color = colors[isSecond(row) ? 1 : 0];
    text(name, start + 0.1, dur - 0.15, {
      ...boxStyle(look, color, inkOn(color)),
      size: 'l',
      pos: 'middle',
      anim: 'zoom',
      xf: { y: 0.05 },
      room: { top: 0.42, bottom: 0.65, hold: 'middle' },
    });
    if (hasRounds) {
      // Two rows share a round: 0 and 1 are round 1, 2 and 3 are round 2.
      text(`Round ${Math.floor(i / 2) + 1}`, start, dur, {
        ...boxStyle(look, DARK_BOX, WHITE),
        size: 's',
        anim: 'fade',
        xf: { y: COUNTER_Y },
      });
    }
    // `||` is needed here, as the left side is false for the first of a pair and undefined where a
    // style has no sound. Both cases end in 'whoosh'.
    cue((isSecond(row) && sound) || 'whoosh', start + 0.1, 0.7);
  }
}

/**
 * Spread in before a format's own fields, so that they win: THIS_OR_THAT replaces these limits to
 * have up to ten items. The step of 2 there keeps the pairs whole.
 */
const PAIR = { limits: { min: 2, max: 2, step: 1 }, nameLabel: 'Text on screen', stillAt: 0.6 } as const;

// ---------------------------------------------------------------- Choices

const small = (text: string) => text.charAt(0).toLowerCase() + text.slice(1);

type Pair = Ideas['WYR_PAIRS'][number];
const keyOf = (pair: Pair) => pair.join(' / ');

/**
 * The items carry "A: " and "B: " for the screen, so the search goes back to the bare choice by
 * its index. WYR_SEARCH is asked in lower case; a choice that it lacks is searched for in its own
 * words.
 */
const choice = ([a, b]: Pair, { WYR_SEARCH }: Ideas): Idea => ({
  title: 'Would you rather…',
  items: [`A: ${small(a)}`, `B: ${small(b)}`].map((name, i) => {
    const thing = [a, b][i]!;
    return { name, search: WYR_SEARCH[thing.toLowerCase()] ?? thing };
  }),
});

const WOULD_YOU_RATHER: ShortsFormat = {
  ...PAIR,
  k: 'wyr',
  name: 'Would you rather',
  blurb: 'Two choices, viewers pick in the comments',
  dur: 3.5,
  music: 'pop-v3',
  looks: ['bold', 'clean'],
  title: 'Would you rather…',
  cta: 'A or B? Comment 👇',
  ctas: ['A or B? Comment 👇'],
  items: [
    { name: 'A: live on Mars', q: 'mars surface' },
    { name: 'B: live under the sea', q: 'underwater coral' },
  ],
  layOut: (drawing) => layOut({}, drawing),
  isUntitled: true,
  say: (said) => {
    const name = said.name.toLowerCase();
    return { a: isSecond(said) ? `or ${name}?` : `Would you rather ${name}…` };
  },
  // A name may have no key words left, and then it is searched for whole.
  queries: ({ name }) => [keyWords(name) || name],
  rules: () => [
    '"Would you rather…"',
    'exactly 2 items whose names start with "A: " and "B: ", at most 6 words each',
  ],
  // The count isn't read, since a choice is always one pair. The key is made of both halves, so
  // pairs that share one half still differ.
  idea(ideas, { draw }) {
    const pair = draw(ideas.WYR_PAIRS, keyOf);
    return pair && { ...choice(pair, ideas), key: keyOf(pair) };
  },
  // Picks among the first eight pairs of the bank, so their order matters.
  surprise: (ideas) => choice(pickRandom(ideas.WYR_PAIRS.slice(0, 8)), ideas),
};

const PICK_TITLES = ['This or that?', 'This or that: quick picks', 'Pick one, fast'];

/**
 * Pairs are shuffled and cut while still whole, and flattened afterwards; shuffling the names
 * themselves would set strangers against each other. A count of 10 takes 5 pairs and gives 10
 * names. The count has to be even.
 */
const picks = (pairs: Ideas['THIS_THAT_PAIRS'], { THIS_THAT_SEARCH }: Ideas, count: number): Idea['items'] =>
  shuffled(pairs)
    .slice(0, count / 2)
    .flat()
    .map((name) => ({ name, search: THIS_THAT_SEARCH[name.toLowerCase()] ?? name.toLowerCase() }));

const THIS_OR_THAT: ShortsFormat = {
  ...PAIR,
  k: 'thisorthat',
  name: 'This or that',
  blurb: 'Five quick rounds of two',
  dur: 1.6,
  music: 'edm-v3',
  looks: ['bold', 'clean'],
  title: 'This or that?',
  cta: 'Comment your picks 👇',
  ctas: ['Comment your picks 👇', 'How many did we match? 👇'],
  items: named('Coffee, Tea, Beach, Mountains, Cats, Dogs, Pizza, Burgers, Summer, Winter'),
  limits: { min: 2, max: 10, step: 2 },
  layOut: (drawing) => layOut({ hasRounds: true }, drawing),
  isUntitled: true,
  // The opening question is spoken once, before the first name: "This or that? Coffee…", "or
  // Tea?", then "Beach…", "or Mountains?".
  say: (said) => {
    const { name, i } = said;
    return { a: isSecond(said) ? `or ${name}?` : `${i === 0 ? 'This or that? ' : ''}${name}…` };
  },
  rules: (count) => [
    '"This or that?" or "This or that: …"',
    `${count} items that form ${count / 2} pairs, in order; one or two words each`,
  ],
  // The pairs have no topics, so a wish for one gets no idea from here.
  idea: (ideas, { count, hasTopic, recent }) =>
    hasTopic
      ? undefined
      : { title: another(PICK_TITLES, recent), items: picks(ideas.THIS_THAT_PAIRS, ideas, count) },
  // Keeps to the first twelve pairs and the plain first title. The longest short needs five pairs,
  // so there is still a choice.
  surprise: (ideas, count) => ({
    title: PICK_TITLES[0]!,
    items: picks(ideas.THIS_THAT_PAIRS.slice(0, 12), ideas, count),
  }),
};

// ---------------------------------------------------------------- Before and after

interface Comparison {
  /**
   * What a comparison has to bring itself. `comparison` adds the rest, such as the length, the
   * drawing and the speech.
   */
  format: Pick<
    ShortsFormat,
    'k' | 'name' | 'blurb' | 'music' | 'looks' | 'title' | 'cta' | 'ctas' | 'rules'
  > & {
    /**
     * Narrowed to exactly two, so that `surprise` can take a name by index for both rows.
     */
    items: readonly [ShortsItem, ShortsItem];
  };
  style: Style;
  /** What to search for, where the title says what is compared, and where it says nothing. */
  queries(thing: string, isSecond: boolean): string[];
  /**
   * Stands in for the title when that has no key words. Left out, the topic is used as it is.
   */
  thingOf?(topic: string): string;
  /** The bank's, and how many of them suit everybody. */
  list(ideas: Ideas): readonly string[];
  /**
   * Counted from the start of `list`, so entries that don't suit everybody belong after that many.
   */
  surprising: number;
  /** How the two are called in an idea, and found. */
  ideaItems(thing: string): Idea['items'];
}

/**
 * Builds a full format from what differs between the comparisons. `queries` serves titles that are
 * typed, `ideaItems` the entries of the bank; both have to put the first of the pair first.
 */
function comparison({
  format,
  style,
  queries,
  thingOf = (topic) => topic,
  list,
  surprising,
  ideaItems,
}: Comparison): ShortsFormat {
  return {
    ...PAIR,
    ...format,
    dur: 3.2,
    layOut: (drawing) => layOut(style, drawing),
    // Capitals are for the screen; the voice gets "Expectation." for EXPECTATION and "Day 100."
    // for DAY 100. A year stays the same.
    say: ({ name }) => ({ a: `${name.charAt(0)}${name.slice(1).toLowerCase()}.` }),
    // The title goes before the topic, as it says more closely what is compared.
    queries: (asked: Asked) => queries(keyWords(asked.title) || thingOf(asked.topic), isSecond(asked)),
    idea(ideas, { draw }) {
      // Entries are told apart by the name read from them, the same one that becomes the key
      // below. What `draw` returns is the raw entry, so it is read again for its search.
      const found = draw(list(ideas), (entry) => ideas.readNoted(entry).name);
      if (!found) return undefined;
      const { name, search } = ideas.readNoted(found);
      return { title: name, key: name, items: ideaItems(search) };
    },
    surprise(ideas) {
      // The entry's name becomes the title, and its search goes into the items. The names from
      // `ideaItems` are then replaced by the format's own, so a surprise for THEN_NOW says 2016
      // and 2026, while an idea says 2006 and 2026.
      const { name: title, search } = ideas.readNoted(pickRandom(list(ideas).slice(0, surprising)));
      // The rows keep their names.
      return { title, items: ideaItems(search).map((item, i) => ({ ...item, name: format.items[i]!.name })) };
    },
  };
}

const EXPECTATION: Comparison = {
  format: {
    k: 'expreal',
    name: 'Expectation vs reality',
    blurb: 'The plan, then what really happened',
    music: 'funk-v1',
    looks: ['bold'],
    title: 'My first time baking',
    cta: 'Be honest, would you eat it? 👇',
    ctas: ['Be honest, would you try it? 👇', 'Has this happened to you? 👇'],
    items: [{ name: 'EXPECTATION' }, { name: 'REALITY' }],
    rules: () => [
      'what was tried',
      'exactly the two names EXPECTATION and REALITY; the first search shows it done perfectly, the second shows it going wrong',
    ],
  },
  style: { colors: ['#2ecc71', '#ff3b30'], sound: 'sadtrom' },
  // The second looks for the failure first and falls back on the thing itself: "baking fail", then
  // "baking". The first has nothing to fall back on and gives "baking" twice.
  queries: (thing, isReality) => [isReality ? `${thing} fail` : thing, thing],
  list: ({ EXPECT_REAL_LIST }) => EXPECT_REAL_LIST,
  surprising: 6,
  ideaItems: (thing) => [
    { name: 'EXPECTATION', search: thing },
    { name: 'REALITY', search: `${thing} fail` },
  ],
};

const THEN_NOW: Comparison = {
  format: {
    k: 'thennow',
    name: 'Then vs now',
    blurb: 'Same thing, years apart',
    music: 'piano-v5',
    looks: ['classic'],
    title: 'Ten years later',
    cta: 'Show me yours 👇',
    ctas: ['Which one do you miss? 👇', 'Show me yours 👇'],
    items: [
      { name: '2016', q: 'vintage street' },
      { name: '2026', q: 'modern street' },
    ],
    rules: () => [
      'something that has changed over time',
      'exactly 2 items named by years such as 2006 and 2026; the searches show the old and the modern version',
    ],
  },
  style: { colors: ['#8e8e93', '#ffd23f'], sound: 'sparkle' },
  // For "street" the first clip looks for "vintage street", then for "vintage" alone, so an odd
  // subject can still get pictures of the right age.
  queries(thing, isNow) {
    const age = isNow ? 'modern' : 'vintage';
    return [`${age} ${thing}`, age];
  },
  // Leaves the topic aside: without key words in the title, the searches are "vintage retro" and
  // "modern retro".
  thingOf: () => 'retro',
  list: ({ THEN_NOW_LIST }) => THEN_NOW_LIST,
  surprising: 5,
  ideaItems: (thing) => [
    { name: '2006', search: `vintage ${thing}` },
    { name: '2026', search: `modern ${thing}` },
  ],
};

const PROGRESS: Comparison = {
  format: {
    k: 'day1',
    name: 'Day 1 vs day 100',
    blurb: 'Progress, side by side in time',
    music: 'epic-v5',
    looks: ['bold'],
    title: '100 days of guitar',
    cta: 'What should I learn next? 👇',
    ctas: ['What should I learn next? 👇', 'Worth it? 👇'],
    items: [{ name: 'DAY 1' }, { name: 'DAY 100' }],
    rules: () => [
      '"100 days of …" or "Day 1 vs day 100: …"',
      'exactly the names DAY 1 and DAY 100; the searches show a beginner and an expert',
    ],
  },
  style: { colors: ['#8e8e93', '#4cd964'], sound: 'levelup' },
  // Adds the same words as `ideaItems` below, so typed titles and ideas from the bank are searched
  // for alike: "guitar beginner", then "guitar professional".
  queries: (thing, isLast) => [`${thing} ${isLast ? 'professional' : 'beginner'}`, thing],
  list: ({ DAY100_LIST }) => DAY100_LIST,
  surprising: 5,
  ideaItems: (thing) => [
    { name: 'DAY 1', search: `${thing} beginner` },
    { name: 'DAY 100', search: `${thing} professional` },
  ],
};

/**
 * The comparisons are built once, when the module loads. `map` also hands over an index and the
 * array, which `comparison` doesn't take.
 */
export const PAIRS: readonly ShortsFormat[] = [
  WOULD_YOU_RATHER,
  THIS_OR_THAT,
  ...[EXPECTATION, THEN_NOW, PROGRESS].map(comparison),
];
