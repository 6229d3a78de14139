/** Fonts that go together, with the moods they suit. Designs pick them by their place. */
import { BASE_FONT_PAIRS, type FontPair, type TextLayer } from '../../core';

/**
 * Five fields in a flat row: the spread only groups the first four. Moods are separated by blanks
 * and matched by `includes` in moods.ts, so no mood's name should contain another's.
 */
type MoodyPair = readonly [
  ...pair: [title: string, weight: number, body: string, weight: number],
  moods: string,
];

/**
 * A row's place is its identity: adding one anywhere moves the rows after it and the base pairs,
 * which FP26 puts behind these.
 */
const MORE_PAIRS: readonly MoodyPair[] = [
  ['Playfair Display', 700, 'Montserrat', 400, 'lux love soft'],
  ['Cormorant Garamond', 700, 'Montserrat', 400, 'lux love soft'],
  ['Fraunces', 700, 'Inter', 400, 'earthy soft corp'],
  ['Bricolage Grotesque', 700, 'Inter', 400, 'corp fun bold'],
  ['Sora', 700, 'Inter', 400, 'corp neon'],
  ['Luckiest Guy', 400, 'Fredoka', 400, 'fun halloween'],
  ['Bangers', 400, 'Montserrat', 700, 'fun bold'],
  ['Fredoka', 700, 'Montserrat', 400, 'fun soft'],
  ['Righteous', 400, 'Poppins', 400, 'neon fun'],
  ['Josefin Sans', 700, 'Lora', 400, 'soft lux earthy'],
  ['Raleway', 900, 'Raleway', 400, 'corp'],
  ['Syne', 700, 'Inter', 400, 'neon corp bold'],
  ['Unbounded', 700, 'Inter', 400, 'neon fun bold'],
  ['Gloock', 400, 'Inter', 400, 'lux earthy'],
  ['Shrikhand', 400, 'Poppins', 400, 'fun earthy'],
  ['Instrument Serif', 400, 'Inter', 400, 'lux soft corp'],
  ['Archivo Black', 400, 'Space Grotesk', 400, 'bold neon'],
  ['Oswald', 700, 'Lato', 400, 'bold corp'],
  ['Lobster', 400, 'Lato', 400, 'fun earthy'],
  ['Yeseva One', 400, 'Montserrat', 400, 'lux love xmas'],
  ['Russo One', 400, 'Inter', 400, 'neon bold'],
  ['Permanent Marker', 400, 'Inter', 400, 'fun bold halloween'],
  ['Italiana', 400, 'Montserrat', 400, 'lux soft gold'],
  ['DM Sans', 700, 'DM Sans', 400, 'corp'],
  ['Abril Fatface', 400, 'Montserrat', 400, 'bold lux xmas gold'],
  ['Black Ops One', 400, 'Inter', 400, 'neon bold halloween'],
];

/**
 * Matched to BASE_FONT_PAIRS by place, so both must keep the same order. A mismatch raises no
 * error; it only gives pairs the wrong moods.
 */
const BASE_MOODS = [
  'bold corp',
  'bold neon',
  'lux love',
  'bold',
  'corp fun',
  'earthy lux',
  'bold neon',
  'fun soft',
  'corp neon',
  'lux soft',
  'bold corp',
  'bold lux',
];

/**
 * The 26 rows above have places 0 to 25, and the base pairs start at 26. A base pair without an
 * entry in BASE_MOODS gets no moods, so no mood finds it.
 */
export const FP26: readonly MoodyPair[] = [
  ...MORE_PAIRS,
  ...BASE_FONT_PAIRS.map(
    ([title, weight, body, bodyWeight], i): MoodyPair => [title, weight, body, bodyWeight, BASE_MOODS[i] ?? ''],
  ),
];

/** For words that seem written by hand. */
export const SCRIPT_FONTS: readonly (readonly [family: string, weight: number])[] = [
  ['Dancing Script', 700],
  ['Pacifico', 400],
  ['Caveat', 700],
  ['Great Vibes', 400],
  ['Satisfy', 400],
  ['Allura', 400],
];

export interface FontSet {
  /** As layouts take them. */
  readonly F: FontPair;
  /** Empty texts that name the fonts: they are fetched before anything is drawn. */
  readonly T5: Partial<TextLayer>[];
}

/** Empty texts that name fonts. */
export const fontStubs = (families: readonly string[]): Partial<TextLayer>[] =>
  families.map((font) => ({ type: 'text', font }));

/**
 * Callers that ask for the same pair and script get the same object, so a change to it would show
 * in all of them.
 */
const fontSets = new Map<number, FontSet>();

/** Made once for each pair and script font, counted from 0. */
export function fontSetFor(pair: number, script: number): FontSet {
  // Unique while `script` is below 8: pair 2 with script 5 gives 21. A ninth script font would
  // clash, as pair 1 with script 8 and pair 2 with script 0 both give 16.
  const key = pair * 8 + script;
  const known = fontSets.get(key);
  if (known) return known;
  // The `!` only quiets the type check; a pair outside the list throws here, before anything is
  // stored.
  const [title, weight, body, bodyWeight] = FP26[pair]!;
  const [hand, handWeight] = SCRIPT_FONTS[script]!;
  const made: FontSet = {
    F: [title, weight, body, bodyWeight, hand, handWeight],
    T5: fontStubs([title, body, hand, 'Caveat']),
  };
  fontSets.set(key, made);
  return made;
}
