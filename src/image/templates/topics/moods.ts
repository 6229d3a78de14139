/** What a topic is found by, the mood it has, and the colours and fonts that suit that. */
import type { DesignTopic } from '../../core';
import { FP26 } from './fonts';
import { FMT26 } from './formats';
import { PAL26 } from './palettes';
import { DESIGN_TOPICS } from './topics';

const TOPIC_EXTRA_WORDS: Readonly<Record<string, string>> = {
  sale: 'discount offer deal promo shop store ecommerce',
  launch: 'new product announcement release',
  event: 'concert music gig night show ticket live',
  quote: 'motivation inspiration saying words',
  tips: 'how to guide list advice health',
  food: 'restaurant menu pizza dinner',
  travel: 'trip holiday vacation tour city',
  fitness: 'gym workout sport training health',
  business: 'corporate company growth marketing report',
  podcast: 'episode audio show interview',
  gaming: 'game stream twitch esports',
  home: 'real estate house property for sale rent',
  course: 'workshop class lesson education school',
  party: 'birthday celebration celebrate invite invitation',
  hiring: 'job jobs career recruit vacancy team',
  wedding: 'marriage save the date love engagement invitation',
};

/** The first that occurs anywhere in a topic's words counts, inside longer words too. */
const MOOD_RULES: readonly (readonly [mood: string, words: RegExp])[] = [
  ['xmas', /christmas|xmas|santa|holiday season/],
  ['halloween', /halloween|spooky/],
  ['gold', /new year|lunar|hanukkah|eid|diwali|retirement|award/],
  ['love', /valentine|wedding|anniversary|mother|baby shower|love/],
  ['neon', /gaming|esports|stream|club night|hackathon|\bapp\b|dj|open mic|movie night|new music/],
  ['lux', /wine|hotel|law firm|spa|jewel|real estate|open house|exhibition|cocktail|for sale/],
  [
    'bold',
    /sale|black friday|fitness|gym|workout|match|race|marathon|sport|barber|burger|car wash|car repair|grand opening|deal|offer/,
  ],
  [
    'fun',
    /kids|birthday|party|camp|ice cream|daycare|pool|giveaway|quiz|comedy|pets|dog|easter|st patrick|pride|garage|market|food truck|bbq/,
  ],
  [
    'earthy',
    /food|cafe|café|recipe|farm|vegan|plant|garden|bakery|coffee|brunch|earth day|beach|yoga|pilates|wellness|florist|thanksgiving|travel|pizz|sushi|butcher|meal/,
  ],
  [
    'corp',
    /business|hiring|webinar|conference|networking|accounting|insurance|clinic|dental|physio|optician|career|coworking|demo day|solar|tutor|language|cleaning|handyman|moving|newsletter|school|library|science|course|workshop|launch|podcast/,
  ],
];

/** For topics whose `q` holds other words. */
const TOPIC_PHOTO_QUERIES: Readonly<Record<string, string>> = { quote: 'mountain sunrise' };

/** What to search photos by for a topic's empty frames. */
export const photoQueryOf = (key: string, { q }: DesignTopic): string =>
  TOPIC_PHOTO_QUERIES[key] ?? (q || 'lifestyle');

export interface TopicIndexEntry {
  readonly key: string;
  readonly C: DesignTopic;
  readonly words: string;
  /** Empty when nothing suits it better than the rest. */
  readonly mood: string;
  readonly pq: string;
  /** Places of the palettes and the font pairs with its mood. */
  readonly pals: readonly number[];
  readonly fonts: readonly number[];
}

function placesWith(mood: string, moods: readonly string[]): number[] {
  return mood ? moods.flatMap((text, i) => (text.includes(mood) ? [i] : [])) : [];
}

const PALETTE_MOODS = PAL26.map(({ m }) => m);
const FONT_MOODS = FP26.map(([, , , , moods]) => moods);
/** Few fonts are made for these feasts; festive ones suit them. */
const FONTS_LIKE: Readonly<Record<string, string>> = { xmas: 'lux', gold: 'lux' };

export const TH26: readonly TopicIndexEntry[] = Object.entries(DESIGN_TOPICS).map(([key, C]) => {
  const words = `${C.label} ${C.tags ?? ''} ${TOPIC_EXTRA_WORDS[key] ?? ''}`.toLowerCase();
  const [mood = ''] = MOOD_RULES.find(([, pattern]) => pattern.test(words)) ?? [];
  return {
    ...{ key, C, words, mood },
    pq: photoQueryOf(key, C),
    pals: placesWith(mood, PALETTE_MOODS),
    fonts: placesWith(FONTS_LIKE[mood] ?? mood, FONT_MOODS),
  };
});

/** What a topic's designs in a format are found by: all formats of the first topic, then those of the next. */
export const PAIR_TEXTS: readonly string[] = TH26.flatMap(({ C, words }) =>
  FMT26.map(([name, , , category]) => `${C.t} ${words} ${name} ${category} `.toLowerCase()),
);
