/** What people mean by the words that they type. */
import { DESIGN_TOPICS, FMT26 } from '../topics';
import { inEnglish } from './languages';
import { searchedLetters } from './letters';
import { TEMPLATE_SYNONYMS } from './synonyms';
import type { WordGroup } from './variants';

/** One thing that a design is to have. */
export interface Wish {
  /** As it was typed, and for one of many. */
  readonly typed: WordGroup;
  /** The word itself, for one or for many. */
  readonly own: WordGroup;
  /** With the nearest other for it. */
  readonly near: WordGroup;
  /** With others for it, the nearest first: one of them is enough. */
  readonly all: WordGroup;
}

const singular = (word: string) => word.replace(/s$/, '');

/** The word and others for it, in plain letters; of the others, so many for one and for many. */
export function expandSearchWord(word: string, most?: number): string[] {
  const forms = [word, singular(word)];
  const others = forms.flatMap((known) => TEMPLATE_SYNONYMS.get(known)?.slice(0, most) ?? []);
  return [...new Set([...forms, ...others])].filter(Boolean);
}

const SIZES = FMT26.map(([size]) => ` ${searchedLetters(size)} `);
const namesSize = (word: string) => SIZES.some((size) => size.includes(` ${word} `));

function wishFor(word: string): Wish {
  const all = expandSearchWord(word);
  const sizes = all.filter(namesSize);
  // A card is a postcard, or an invitation.
  const own = sizes.length > 0 ? sizes : [word, singular(word), `${singular(word)}s`];
  return { typed: [word, singular(word)], own, near: [...own, ...expandSearchWord(word, 1)], all };
}

/** Words that belong together: "black friday" is no Friday in black. */
const PHRASES = [
  ...new Set([
    ...TEMPLATE_SYNONYMS.keys(),
    ...Object.values(DESIGN_TOPICS).map(({ label }) => searchedLetters(label)),
  ]),
]
  .filter((words) => words.includes(' '))
  .sort((a, b) => b.length - a.length);

/** They tell nothing about a design. */
const EMPTY = new Set(
  (
    "a an and the for of to my our your we we're us i is are in on with at by from day now " +
    'template templates design designs free vorlage vorlagen modele modeles plantilla plantillas modello modelli modelo sjabloon gratis ' +
    'der die das den ein eine fur und mit von vom zum zur im am de du des la le les un une et pour avec au ' +
    'del el los las y con para di il lo e per della do da dos das o os as com het een en van voor met'
  ).split(' '),
);

/** "50% off", "-20%": without its sign it would be any number, and "off" is in many sentences. */
const PER_CENT_OFF = /\b\d\d?\s*%(\s+off\b)?/g;

/** Known phrases first, then each word that is left. */
export function wishesOf(query: string): Wish[] {
  let rest = ` ${inEnglish(searchedLetters(query.replace(PER_CENT_OFF, ' discount ')))} `;
  const takePhrases = () =>
    PHRASES.filter((phrase) => {
      const without = rest.replace(` ${phrase} `, ' ');
      const isIn = without !== rest;
      rest = without;
      return isIn;
    });
  const phrases = takePhrases();
  // "Mother's day" is known as it is, "barber's shop" as a barber shop.
  rest = rest.replaceAll("'s ", ' ');
  phrases.push(...takePhrases());
  const words = rest.split(' ').filter(Boolean);
  const telling = [...phrases, ...words.filter((word) => !EMPTY.has(word))];
  return (telling.length > 0 ? telling : words).map(wishFor);
}

/** Typed in full, these would else be found in too many others: "car" in "card", "spa" in "Spanish". */
const SHORT = 3;

const whole = (word: string) => ` ${word} `;

/** Only where a word begins: "book" is no part of "Facebook" then, and "nail" none of "thumbnail". */
const begin = (word: string) => (word.length > SHORT ? ` ${word}` : whole(word));

export const asWords = ({ typed, own, near, all }: Wish): Wish => ({
  typed,
  own: own.map(whole),
  near: near.map(begin),
  all: all.map(begin),
});

/** Also within words, but for those that are in too many. */
export function asParts({ typed, own, near, all }: Wish): Wish {
  const parts = (words: WordGroup) => words.map((word) => (word.length > SHORT ? word : whole(word)));
  return { typed, own: parts(own), near: parts(near), all: parts(all) };
}

/** The places of the sizes that are named, if any: who looks for a poster wants no banner about posters. */
export function sizesMeant(wishes: readonly Wish[]): ReadonlySet<number> | undefined {
  const named = wishes
    .map(({ own }) => SIZES.flatMap((size, f) => (own.some((word) => size.includes(word)) ? [f] : [])))
    .filter((places) => places.length > 0);
  const both = named.reduce((some, more) => some.filter((f) => more.includes(f)), named[0] ?? []);
  return both.length > 0 ? new Set(both) : undefined;
}
