/** Lists from the bank of ideas, and random ones. Nobody is asked for them. */
import {
  DAY100_LIST,
  EASY_HARD_LISTS,
  EXPECT_REAL_LIST,
  FACT_LISTS,
  FLAG_LISTS,
  GUESS_LISTS,
  PRICE_LIST,
  RANK_TOPICS,
  readNoted,
  THEN_NOW_LIST,
  THIS_THAT_PAIRS,
  THIS_THAT_SEARCH,
  VS_ROUNDS,
  WYR_PAIRS,
  WYR_SEARCH,
} from '../ideas';
import { type Place, pickRandom, type ShortsFormat, shuffled } from './formats';
import type { ShortsIdea } from './rows-of-list';

/** The last lines from which one is drawn, by format. */
const CTAS: Readonly<Record<string, readonly string[]>> = {
  easyhard: ['Is the order right? 👇', 'Which one is hardest for you? 👇'],
  top5: ['Agree? Drop your #1 👇', 'What’s your #1? 👇', 'Did I get it right? 👇'],
  top10: ['Which one is your #1? 👇', 'Agree with my #1? 👇'],
  blind5: ['Would you change anything? 👇', 'How would you rank them? 👇'],
  blind10: ['Rank yours in the comments 👇'],
  comment: ['Your ranking? e.g. CABED 👇'],
  tier: ['What would you move? 👇', 'Agree with my S tier? 👇'],
  rate: ['What would you give it? 👇', 'Fair scores? 👇'],
  price: ['Did you get close? 👇', 'How many did you get right? 👇', 'Which one shocked you? 👇'],
  guess: ['How many did you get? 👇', 'Comment your score 👇', 'Too easy? 👇'],
  flags: ['Which one did I get wrong? 👇', 'Agree? 👇', 'Add one in the comments 👇'],
  facts: ['Follow for part 2', 'Which one surprised you? 👇', 'Did you know these? 👇'],
  wyr: ['A or B? Comment 👇'],
  thisorthat: ['Comment your picks 👇', 'How many did we match? 👇'],
  versus: ['Who wins? 👇'],
  expreal: ['Be honest, would you try it? 👇', 'Has this happened to you? 👇'],
  thennow: ['Which one do you miss? 👇', 'Show me yours 👇'],
  day1: ['What should I learn next? 👇', 'Worth it? 👇'],
};

const PRICE_TITLES = ['Guess the price', 'Guess the price 💸', 'How much does it cost?'];
const CHOICE_TITLES = ['This or that?', 'This or that: quick picks', 'Pick one, fast'];

type Items = ShortsIdea['items'];
type Idea = Omit<ShortsIdea, 'cta'>;

/** The first of a list, in any order, that isn't used up and has to do with the topic. */
type Draw = <T>(list: readonly T[], keyOf: (entry: T) => string) => T | undefined;

const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);
const small = (text: string) => text.charAt(0).toLowerCase() + text.slice(1);

const rankTitle = ({ k }: ShortsFormat, count: number, topic: string) =>
  ({
    top5: `Top ${count} ${topic}`,
    top10: `Top ${count} ${topic}`,
    comment: `Rank these ${topic}`,
    tier: `Tier list: ${topic}`,
    rate: `Rating ${topic}`,
    easyhard: `${capital(topic)}, easiest to hardest`,
  })[k] ?? `Blind ranking: ${topic}`;

/** Most things are good. */
const TIERS = ['S', 'A', 'A', 'B', 'B', 'C', 'D'];

function placesFor(
  { k, fmt, order, letters }: ShortsFormat,
  count: number,
  worst: number,
): (Place | undefined)[] {
  const ranks = Array.from({ length: count }, (_, i) => i + 1);
  if (letters) return [];
  if (fmt === 'tier') return ranks.map(() => pickRandom(TIERS));
  if (fmt === 'score') return ranks.map(() => worst + Math.floor(Math.random() * (11 - worst)));
  if (k === 'easyhard') return ranks;
  return order === 'down' ? ranks.reverse() : shuffled(ranks);
}

function ranking(
  format: ShortsFormat,
  topic: string,
  things: readonly string[],
  count: number,
  worst: number,
): Idea {
  const items = shuffled(things).slice(0, count).map(readNoted);
  const places = placesFor(format, items.length, worst);
  return {
    title: rankTitle(format, items.length, topic),
    items: items.map((item, i) => ({ ...item, place: places[i] })),
  };
}

const priceItems = (things: typeof PRICE_LIST, count: number): Items =>
  shuffled(things)
    .slice(0, count)
    .map(([name, place, search]) => ({ name, place, search }));

const statements = (list: (typeof FLAG_LISTS)[number][2], count: number): Items =>
  shuffled(list)
    .slice(0, count)
    .map(([name, place, search]) => ({ name, place, search }));

const choiceItems = ([a, b]: readonly [string, string]): Items =>
  [`A: ${small(a)}`, `B: ${small(b)}`].map((name, i) => {
    const choice = [a, b][i]!;
    return { name, search: WYR_SEARCH[choice.toLowerCase()] ?? choice };
  });

const pairItems = (pairs: typeof THIS_THAT_PAIRS, count: number): Items =>
  shuffled(pairs)
    .slice(0, count / 2)
    .flat()
    .map((name) => ({ name, search: THIS_THAT_SEARCH[name.toLowerCase()] ?? name.toLowerCase() }));

/** Two pictures of one thing: what they are called, and how each is found. */
const COMPARISONS: Readonly<
  Record<string, readonly [list: readonly string[], items: (thing: string) => Items]>
> = {
  expreal: [
    EXPECT_REAL_LIST,
    (thing) => [
      { name: 'EXPECTATION', search: thing },
      { name: 'REALITY', search: `${thing} fail` },
    ],
  ],
  thennow: [
    THEN_NOW_LIST,
    (thing) => [
      { name: '2006', search: `vintage ${thing}` },
      { name: '2026', search: `modern ${thing}` },
    ],
  ],
  day1: [
    DAY100_LIST,
    (thing) => [
      { name: 'DAY 1', search: `${thing} beginner` },
      { name: 'DAY 100', search: `${thing} professional` },
    ],
  ],
};

/** Another one than the last time. */
const another = (titles: readonly string[], recent: readonly string[]) =>
  pickRandom(titles.filter((title) => title !== recent.at(-1)));

interface Wanted {
  count: number;
  hasTopic: boolean;
  recent: readonly string[];
}

function draw(format: ShortsFormat, from: Draw, { count, hasTopic, recent }: Wanted): Idea | undefined {
  const { k } = format;
  switch (format.fmt) {
    case 'rank':
    case 'tier':
    case 'score': {
      if (k === 'easyhard') {
        const list = from(EASY_HARD_LISTS, ([title]) => title);
        const items = list?.[1].slice(0, count).map((item, i) => ({ ...readNoted(item), place: i + 1 }));
        return list && { title: list[0], key: list[0], items: items! };
      }
      const topic = from(RANK_TOPICS, ([name]) => name);
      return topic && { ...ranking(format, topic[0], topic[2], count, 2), key: topic[0] };
    }
    case 'guess': {
      if (k === 'price') {
        return hasTopic
          ? undefined
          : { title: another(PRICE_TITLES, recent), items: priceItems(PRICE_LIST, count) };
      }
      const titleOf = ([category]: (typeof GUESS_LISTS)[number]) => `Guess the ${category} in 3 seconds`;
      const list = from(GUESS_LISTS, titleOf);
      const items = list && shuffled(list[1]).slice(0, count).map(readNoted);
      return list && { title: titleOf(list), key: titleOf(list), items: items! };
    }
    case 'flag': {
      const titleOf = ([situation]: (typeof FLAG_LISTS)[number]) => `Red flag or green flag: ${situation}`;
      const list = from(FLAG_LISTS, titleOf);
      return list && { title: titleOf(list), key: titleOf(list), items: statements(list[2], count) };
    }
    case 'facts': {
      const keyOf = ([subject]: (typeof FACT_LISTS)[number]) => `facts about ${subject}`;
      const list = from(FACT_LISTS, keyOf);
      if (!list) return undefined;
      const items = shuffled(list[1]).slice(0, count).map(readNoted);
      return { title: `${items.length} ${keyOf(list)}`, key: keyOf(list), items };
    }
    case 'vs': {
      const list = from(VS_ROUNDS, ([title]) => title);
      const items = list?.[1].slice(0, count).map(([name, place, search]) => ({ name, place, search }));
      return list && { title: list[0], key: list[0], items: items! };
    }
    case 'duo': {
      if (k === 'wyr') {
        const keyOf = (pair: readonly string[]) => pair.join(' / ');
        const pair = from(WYR_PAIRS, keyOf);
        return pair && { title: 'Would you rather…', key: keyOf(pair), items: choiceItems(pair) };
      }
      if (k === 'thisorthat') {
        if (hasTopic) return undefined;
        return { title: another(CHOICE_TITLES, recent), items: pairItems(THIS_THAT_PAIRS, count) };
      }
      const [list, itemsOf] = COMPARISONS[k]!;
      const found = from(list, (entry) => readNoted(entry).name);
      if (!found) return undefined;
      const { name, search } = readNoted(found);
      return { title: name, key: name, items: itemsOf(search) };
    }
  }
}

/** With a space before each word, so that "cat" isn't found in "vacation". */
const spaced = (text: string) => ` ${text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, ' ')}`;

/** A list for the format that hasn't come lately; none when the bank has nothing about the topic. */
export function pickIdeaFromBank(
  format: ShortsFormat,
  count: number,
  recent: readonly string[],
  topic = '',
): ShortsIdea | undefined {
  const about = spaced(topic).trimEnd().replace(/s$/, '');
  const from: Draw = (list, keyOf) => {
    const fresh = shuffled(list).filter((entry) => !recent.includes(keyOf(entry)));
    const named = fresh.find((entry) => spaced(keyOf(entry)).includes(about));
    // One that only has such a thing in it is better than none.
    return named ?? fresh.find((entry) => spaced(JSON.stringify(entry)).includes(about));
  };
  const idea = draw(format, from, { count, hasTopic: about !== '', recent });
  return idea && { ...idea, cta: pickRandom(CTAS[format.k]!) };
}

// ---------------------------------------------------------------- Surprises

const SURPRISING = [
  'snacks',
  'pizza toppings',
  'holiday destinations',
  'pets',
  'breakfast foods',
  'ice cream flavours',
  'school subjects',
  'sports',
  'board games',
  'superpowers',
  'fast food',
  'video game genres',
  'jobs',
  'drinks',
];

/** The part of the bank that suits everybody. */
export const SURPRISE_TOPICS = RANK_TOPICS.filter(([topic]) => SURPRISING.includes(topic));

export const SURPRISE_POOLS = {
  flags: FLAG_LISTS.slice(0, 3),
  guesses: GUESS_LISTS.slice(0, 5).map(([category, items]) => [category, items.slice(0, 10)] as const),
  prices: PRICE_LIST.slice(0, 14),
  facts: FACT_LISTS.slice(0, 4),
  choices: WYR_PAIRS.slice(0, 8),
  pairs: THIS_THAT_PAIRS.slice(0, 12),
  matchUps: VS_ROUNDS.slice(0, 5),
  titles: {
    expreal: EXPECT_REAL_LIST.slice(0, 6),
    thennow: THEN_NOW_LIST.slice(0, 5),
    day1: DAY100_LIST.slice(0, 5),
  },
} as const;

const WINNERS = ['a', 'b', 'a', 'b', 'draw'];

/** A random list. */
export function surpriseList(format: ShortsFormat, count: number): ShortsIdea {
  const pools = SURPRISE_POOLS;
  switch (format.fmt) {
    case 'rank':
    case 'tier':
    case 'score': {
      const [topic, , things] = pickRandom(SURPRISE_TOPICS);
      return ranking(format, topic, things, count, 3);
    }
    case 'flag': {
      const [situation, , list] = pickRandom(pools.flags);
      return { title: `Red flag or green flag: ${situation}`, items: statements(list, count) };
    }
    case 'guess': {
      if (format.k === 'price')
        return { title: pickRandom(PRICE_TITLES), items: priceItems(pools.prices, count) };
      const [category, answers] = pickRandom(pools.guesses);
      const items = shuffled(answers).slice(0, count).map(readNoted);
      return { title: `Guess the ${category} in 3 seconds`, items };
    }
    case 'facts': {
      const [subject, facts] = pickRandom(pools.facts);
      const items = shuffled(facts).slice(0, count).map(readNoted);
      return { title: `${items.length} facts about ${subject}`, items };
    }
    case 'vs': {
      const [title, rounds] = pickRandom(pools.matchUps);
      return { title, items: rounds.slice(0, count).map(([name]) => ({ name, place: pickRandom(WINNERS) })) };
    }
    case 'duo': {
      if (format.k === 'wyr')
        return { title: 'Would you rather…', items: choiceItems(pickRandom(pools.choices)) };
      if (format.k === 'thisorthat') return { title: CHOICE_TITLES[0]!, items: pairItems(pools.pairs, count) };
      const titles = pools.titles[format.k as keyof typeof pools.titles];
      const { name: title, search } = readNoted(pickRandom(titles));
      // The rows keep their names.
      const items = COMPARISONS[format.k]![1](search).map((item, i) => ({
        ...item,
        name: format.items[i]!.name,
      }));
      return { title, items };
    }
  }
}
