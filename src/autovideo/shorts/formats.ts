/** The kinds of shorts that can be made of a list, and how their texts look. */

import type { VideoTemplate } from '../templates/record';
import type { LookFields } from '../text-look';

/** What stands beside a name: it decides how the short is laid out, and what a voice says. */
export type PlaceKind = 'rank' | 'tier' | 'score' | 'flag' | 'guess' | 'facts' | 'duo' | 'vs';

/** A rank or score, a tier's letter, a price, "red" or "green", "a", "b" or "draw". */
export type Place = number | string;

export interface ShortsItem {
  name: string;
  place?: Place | undefined;
  /** Words to find its clip by, where the name isn't enough. */
  q?: string | undefined;
}

export interface ShortsFormat {
  readonly k: string;
  readonly name: string;
  readonly blurb: string;
  readonly fmt: PlaceKind;
  /** A countdown: the best comes last. */
  readonly order?: 'down';
  /** Shows each rank large as well. */
  readonly big?: boolean;
  /** Medals for the first three, or from green to red. */
  readonly colors?: 'top3' | 'easy';
  /** Rows are called A, B, C, and viewers rank them. */
  readonly letters?: boolean;
  /** Pairs are counted. */
  readonly rounds?: boolean;
  /** Sound of an answer. */
  readonly ding?: string;
  /** Sound of the second of two. */
  readonly sfx2?: string;
  /** Boxes of the first and the second of two. */
  readonly cols?: readonly [string, string];
  /** Seconds for each row, as long as no voice needs more. */
  readonly dur: number;
  readonly music: string;
  /** Those that the catalogue of templates shows; the maker begins with the first. */
  readonly looks: readonly ShortsLookKey[];
  readonly title: string;
  /** The last line, which asks viewers for something. */
  readonly cta: string;
  readonly items: readonly ShortsItem[];
}

const named = (names: string): ShortsItem[] => names.split(', ').map((name) => ({ name }));

const placed = (names: string, places: readonly Place[]): ShortsItem[] =>
  named(names).map((item, i) => ({ ...item, place: places[i] }));

const ALL_BUT_CLEAN = ['classic', 'bold', 'neon'] as const;

export const SHORTS_FORMATS: readonly ShortsFormat[] = [
  {
    k: 'top5',
    name: 'Top 5 countdown',
    blurb: 'Counts down from #5 to #1, the list fills in',
    fmt: 'rank',
    order: 'down',
    big: true,
    colors: 'top3',
    dur: 2.6,
    music: 'phonk-v2',
    looks: ALL_BUT_CLEAN,
    title: 'Top 5 snacks of all time',
    cta: 'Agree? Drop your #1 👇',
    items: placed('Popcorn, Pretzels, Chocolate, Nachos, Cookies', [5, 4, 3, 2, 1]),
  },
  {
    k: 'blind5',
    name: 'Blind ranking',
    blurb: 'Things come in a random order, each gets a spot for good',
    fmt: 'rank',
    colors: 'top3',
    dur: 2.4,
    music: 'trap-v3',
    looks: ALL_BUT_CLEAN,
    title: 'Blind ranking: fast food',
    cta: 'Would you change anything? 👇',
    items: placed('Hot dog, Burger, Fried chicken, Tacos, French fries', [3, 1, 5, 2, 4]),
  },
  {
    k: 'top10',
    name: 'Top 10 countdown',
    blurb: 'Ten spots, counting down to #1',
    fmt: 'rank',
    order: 'down',
    big: true,
    colors: 'top3',
    dur: 2,
    music: 'drill-v2',
    looks: ALL_BUT_CLEAN,
    title: 'Top 10 places to visit',
    cta: 'Which one is next for you? 👇',
    items: placed(
      'Paris, Dubai, New York, Barcelona, Cape Town, Bali, Rome, Santorini, Tokyo, Iceland',
      [10, 9, 8, 7, 6, 5, 4, 3, 2, 1],
    ),
  },
  {
    k: 'blind10',
    name: 'Blind ranking 10',
    blurb: 'Ten picks in a random order, no swapping later',
    fmt: 'rank',
    colors: 'top3',
    dur: 1.9,
    music: 'phonk-v5',
    looks: ALL_BUT_CLEAN,
    title: 'Blind ranking pizza toppings',
    cta: 'Rank yours in the comments 👇',
    items: placed(
      'Olives, Mushrooms, Pineapple, Pepperoni, Onions, Basil, Ham, Anchovies, Peppers, Extra cheese',
      [6, 3, 9, 1, 8, 4, 5, 10, 7, 2],
    ),
  },
  {
    k: 'easyhard',
    name: 'Easiest to hardest',
    blurb: 'Green to red, from easy to impossible',
    fmt: 'rank',
    colors: 'easy',
    dur: 2.4,
    music: 'rock-v4',
    looks: ALL_BUT_CLEAN,
    title: 'Sports from easiest to hardest',
    cta: 'Is the order right? 👇',
    items: placed('Bowling, Table tennis, Tennis, Ice hockey, Gymnastics', [1, 2, 3, 4, 5]),
  },
  {
    k: 'comment',
    name: 'Rank them in the comments',
    blurb: 'Show five things, viewers rank them',
    fmt: 'rank',
    letters: true,
    dur: 2,
    music: 'funk-v4',
    looks: ALL_BUT_CLEAN,
    title: 'Rank these superpowers',
    cta: 'Your ranking? e.g. CABED 👇',
    items: [
      { name: 'Flying', q: 'flying above clouds' },
      { name: 'Time travel', q: 'clock gears' },
      { name: 'Super speed', q: 'light trails road' },
      { name: 'Invisibility', q: 'fog silhouette' },
      { name: 'Ice powers', q: 'ice crystals' },
    ],
  },
  {
    k: 'tier',
    name: 'Tier list',
    blurb: 'S to D tiers, each clip drops into its row',
    fmt: 'tier',
    dur: 2,
    music: 'chip-v3',
    looks: ['classic', 'clean'],
    title: 'Tier list: breakfast foods',
    cta: 'What would you move? 👇',
    items: placed('Pancakes, Porridge, Croissants, Bacon, Cereal, Waffles, Fried eggs, Toast', [
      'S',
      'C',
      'A',
      'A',
      'D',
      'S',
      'B',
      'C',
    ]),
  },
  {
    k: 'rate',
    name: 'Rating out of 10',
    blurb: 'Each clip gets a score, green to red',
    fmt: 'score',
    dur: 3,
    music: 'lofi-v4',
    looks: ['classic', 'clean'],
    title: 'Rating airport food',
    cta: 'What would you give it? 👇',
    items: placed('Soggy sandwich, Noodle soup, Fresh croissant, Slice of pizza, Fruit cup', [4, 7, 9, 6, 3]),
  },
  {
    k: 'flags',
    name: 'Red flag or green flag',
    blurb: 'Read it, then the verdict',
    fmt: 'flag',
    dur: 3,
    music: 'funk-v2',
    looks: ['bold', 'clean'],
    title: 'Red flag or green flag?',
    cta: 'Which one did I get wrong? 👇',
    items: placed(
      'Is rude to the waiter, Remembers your coffee order, Never says sorry, Laughs at your jokes, Eats your leftovers',
      ['red', 'green', 'red', 'green', 'red'],
    ),
  },
  {
    k: 'guess',
    name: 'Guess in 3 seconds',
    blurb: 'A 3, 2, 1 countdown, then the answer',
    fmt: 'guess',
    dur: 4.4,
    music: 'suspense-v1',
    looks: ['classic', 'neon'],
    title: 'Guess the country in 3 seconds',
    cta: 'How many did you get? 👇',
    items: named('Japan, Egypt, Italy, Brazil, Iceland'),
  },
  {
    k: 'price',
    name: 'Guess the price',
    blurb: 'Countdown, then the price',
    fmt: 'guess',
    ding: 'cash',
    dur: 4.4,
    music: 'funk-v5',
    looks: ['bold', 'clean'],
    title: 'Guess the price',
    cta: 'Did you get close? 👇',
    items: placed('Skateboard, Bubble tea, Road bike, Bonsai tree, Telescope', [
      '€70',
      '€5.50',
      '€2,800',
      '€60',
      '€320',
    ]),
  },
  {
    k: 'facts',
    name: 'Facts you didn’t know',
    blurb: 'One numbered fact per clip',
    fmt: 'facts',
    dur: 3.8,
    music: 'ambient-v2',
    looks: ['classic', 'clean'],
    title: '5 facts about space',
    cta: 'Follow for part 2',
    items: [
      { name: 'A day on Venus is longer than its year', q: 'venus planet' },
      { name: 'Sunsets on Mars are blue', q: 'mars surface' },
      { name: 'Footprints on the Moon can last millions of years', q: 'moon surface' },
      { name: 'Astronauts grow taller in space', q: 'astronaut' },
      { name: 'Jupiter has a storm wider than the Earth', q: 'jupiter' },
    ],
  },
  {
    k: 'wyr',
    name: 'Would you rather',
    blurb: 'Two choices, viewers pick in the comments',
    fmt: 'duo',
    dur: 3.5,
    music: 'pop-v3',
    looks: ['bold', 'clean'],
    title: 'Would you rather…',
    cta: 'A or B? Comment 👇',
    items: [
      { name: 'A: live on Mars', q: 'mars surface' },
      { name: 'B: live under the sea', q: 'underwater coral' },
    ],
  },
  {
    k: 'thisorthat',
    name: 'This or that',
    blurb: 'Five quick rounds of two',
    fmt: 'duo',
    rounds: true,
    dur: 1.6,
    music: 'edm-v3',
    looks: ['bold', 'clean'],
    title: 'This or that?',
    cta: 'Comment your picks 👇',
    items: named('Coffee, Tea, Beach, Mountains, Cats, Dogs, Pizza, Burgers, Summer, Winter'),
  },
  {
    k: 'expreal',
    name: 'Expectation vs reality',
    blurb: 'The plan, then what really happened',
    fmt: 'duo',
    sfx2: 'sadtrom',
    cols: ['#2ecc71', '#ff3b30'],
    dur: 3.2,
    music: 'funk-v1',
    looks: ['bold'],
    title: 'My first time baking',
    cta: 'Be honest, would you eat it? 👇',
    items: named('EXPECTATION, REALITY'),
  },
  {
    k: 'thennow',
    name: 'Then vs now',
    blurb: 'Same thing, years apart',
    fmt: 'duo',
    sfx2: 'sparkle',
    cols: ['#8e8e93', '#ffd23f'],
    dur: 3.2,
    music: 'piano-v5',
    looks: ['classic'],
    title: 'Ten years later',
    cta: 'Show me yours 👇',
    items: [
      { name: '2016', q: 'vintage street' },
      { name: '2026', q: 'modern street' },
    ],
  },
  {
    k: 'day1',
    name: 'Day 1 vs day 100',
    blurb: 'Progress, side by side in time',
    fmt: 'duo',
    sfx2: 'levelup',
    cols: ['#8e8e93', '#4cd964'],
    dur: 3.2,
    music: 'epic-v5',
    looks: ['bold'],
    title: '100 days of guitar',
    cta: 'What should I learn next? 👇',
    items: named('DAY 1, DAY 100'),
  },
  {
    k: 'versus',
    name: 'Who would win?',
    blurb: 'Round by round with a running score',
    fmt: 'vs',
    dur: 3.6,
    music: 'epic-v1',
    looks: ['bold', 'neon'],
    title: 'Lion vs Tiger',
    cta: 'Who wins? 👇',
    items: placed('Size, Roar, Swimming, Teamwork, Hairstyle', ['b', 'a', 'b', 'a', 'a']),
  },
];

export interface ShortsLook extends Required<Pick<LookFields, 'font' | 'weight' | 'color'>> {
  readonly name: string;
  readonly style: 'outline' | 'neon' | 'shadow';
  readonly outline?: string;
  /** The accent, and what is written on it. */
  readonly acc: string;
  readonly accInk: string;
  /** The look of the clips, and by how many stops they are darker: texts without an outline need that. */
  readonly fx: string;
  readonly darker?: number;
  /** Box and ink of the title; without them it is written in the accent. */
  readonly titleBox?: readonly [box: string, ink: string];
}

export const SHORTS_LOOKS = {
  classic: {
    name: 'Classic',
    font: 'g:Montserrat',
    weight: 900,
    style: 'outline',
    outline: '#000000',
    color: '#ffffff',
    acc: '#ffd23f',
    accInk: '#111111',
    fx: 'vivid',
    titleBox: ['#ffd23f', '#111111'],
  },
  bold: {
    name: 'Bold',
    font: 'g:Anton',
    weight: 400,
    style: 'outline',
    outline: '#000000',
    color: '#ffffff',
    acc: '#ff2d55',
    accInk: '#ffffff',
    fx: 'vivid',
    titleBox: ['#ff2d55', '#ffffff'],
  },
  neon: {
    name: 'Neon',
    font: 'g:Orbitron',
    weight: 800,
    style: 'neon',
    color: '#5ef0ff',
    acc: '#ff4fd8',
    accInk: '#ffffff',
    fx: 'moody',
    darker: 0.9,
  },
  clean: {
    name: 'Clean',
    font: 'g:Poppins',
    weight: 800,
    style: 'shadow',
    color: '#ffffff',
    acc: '#ffffff',
    accInk: '#111111',
    fx: 'bright',
    darker: 0.5,
    titleBox: ['rgba(12,14,18,0.82)', '#ffffff'],
  },
} as const satisfies Record<string, ShortsLook>;

export type ShortsLookKey = keyof typeof SHORTS_LOOKS;

export const isLook = (key: string | undefined): key is ShortsLookKey =>
  key !== undefined && Object.hasOwn(SHORTS_LOOKS, key);

export const lookOf = (key: string | undefined): ShortsLook => SHORTS_LOOKS[isLook(key) ? key : 'classic'];

/** Of the first three places. */
export const MEDAL_COLORS: Readonly<Record<number, string>> = { 1: '#ffd23f', 2: '#e6e9ee', 3: '#e8945a' };

export const EASY_HARD_COLORS = ['#4cd964', '#a8e05f', '#ffd23f', '#ff9f43', '#ff3b30'] as const;

export const TIER_COLORS = { S: '#ff5a5f', A: '#ff9f43', B: '#ffd23f', C: '#7bd389', D: '#5aa9ff' } as const;

export const SHORTS_GROUPS: readonly (readonly [heading: string, formats: readonly string[]])[] = [
  ['Rankings', ['top5', 'top10', 'blind5', 'easyhard', 'tier', 'comment', 'rate']],
  ['Quizzes and games', ['guess', 'price', 'flags', 'wyr', 'thisorthat', 'versus']],
  ['Before and after', ['expreal', 'thennow', 'day1']],
  ['Facts and tips', ['facts']],
];

export interface RowLimits {
  min: number;
  max: number;
  /** So many come and go together. */
  step: number;
}

const LIMITS: Partial<Record<PlaceKind, readonly [min: number, max: number]>> = {
  duo: [2, 2],
  rank: [3, 10],
  tier: [3, 12],
  vs: [2, 7],
};

export function rowLimits({ k, fmt }: ShortsFormat): RowLimits {
  if (k === 'thisorthat') return { min: 2, max: 10, step: 2 };
  const [min, max] = LIMITS[fmt] ?? [2, 10];
  return { min, max, step: 1 };
}

export const shortsFormat = (key: string | null | undefined): ShortsFormat | undefined =>
  SHORTS_FORMATS.find(({ k }) => k === key);

export const formatOfTemplate = (template?: Pick<VideoTemplate, 'vv'>): ShortsFormat | undefined =>
  shortsFormat(template?.vv);

/** Whether the user says which rank each row has. */
export const hasRanks = ({ fmt, letters }: ShortsFormat): boolean => fmt === 'rank' && !letters;

/** One of a list, each as likely as the others. */
export const pickRandom = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)]!;

export function shuffled<T>(list: readonly T[]): T[] {
  const mixed = [...list];
  for (let i = mixed.length - 1; i > 0; i--) {
    const j = Math.floor(Math.random() * (i + 1));
    [mixed[i], mixed[j]] = [mixed[j]!, mixed[i]!];
  }
  return mixed;
}
