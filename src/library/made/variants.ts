/** Seven more pieces in each style: other keys, tempos and lengths, the chords in another order. */
import type { MadeMusic, MusicVariant } from './entries';

/**
 * A rule is applied to a whole style. tempo and bars are factors on the style's own values, while
 * tr and order are passed on as they stand.
 */
interface VariantRule {
  /** Semitones. */
  tr: number;
  /**
   * Holds each of 0 to 3 once, so no chord is lost or doubled.
   */
  order: readonly number[];
  tempo: number;
  bars: number;
}

/**
 * A rule's place counts: it gives the key, from -v1 to -v7, and goes into the name. Moving or
 * inserting a rule would change keys and names of existing pieces, so add new ones at the end.
 */
const VARIANT_RULES: readonly VariantRule[] = [
  { tr: -2, order: [0, 2, 1, 3], tempo: 0.96, bars: 1 },
  { tr: 3, order: [1, 0, 3, 2], tempo: 1.04, bars: 1 },
  { tr: -4, order: [0, 3, 2, 1], tempo: 1, bars: 0.75 },
  { tr: 5, order: [2, 3, 0, 1], tempo: 0.94, bars: 1 },
  { tr: 1, order: [0, 1, 3, 2], tempo: 1.06, bars: 1.25 },
  { tr: -1, order: [3, 2, 1, 0], tempo: 1.02, bars: 1 },
  { tr: 2, order: [0, 2, 3, 1], tempo: 0.98, bars: 0.75 },
];

/** Names are a first and a second word of the style's group, ten each. */
const VARIANT_WORDS: Readonly<Record<string, readonly [first: string, second: string]>> = {
  Chill: [
    'Slow, Soft, Late, Paper, Velvet, Rainy, Sunday, Quiet, Cloudy, Hazy',
    'afternoon, window, tape, clouds, notes, corner, lights, steps, tea, pages',
  ],
  Upbeat: [
    'Bright, Golden, Happy, Big, Fresh, Bold, Easy, Sunny, Lucky, Wild',
    'start, days, moves, smile, idea, ride, break, sky, side, run',
  ],
  'Hip hop': [
    'Night, Block, Gold, Smoke, Dark, Late, Concrete, Heavy, Real, Midnight',
    'talk, moves, chain, city, signal, shift, flow, weight, code, drive',
  ],
  Electronic: [
    'Neon, Laser, Electric, Pulse, Chrome, Static, Hyper, Ultra, Digital, Cosmic',
    'wave, rush, lines, motion, drop, grid, dream, glow, tide, signal',
  ],
  Cinematic: [
    'Distant, Fallen, Silent, Rising, Last, Hidden, Endless, Broken, Ancient, Final',
    'light, kingdom, hour, sky, road, shore, promise, storm, empire, echo',
  ],
  Acoustic: [
    'Open, Wooden, Morning, Old, Country, Warm, Simple, Long, Little, Wide',
    'porch, road, field, letters, river, hills, roots, fence, barn, trail',
  ],
  World: [
    'Sol, Luz, Calle, Noche, Brisa, Lagos, Rio, Mar, Fuego, Ritmo',
    'dorado, caliente, tropical, del sur, bonita, groove, party, vibes, sunset, nights',
  ],
  Fun: [
    'Tiny, Bouncy, Silly, Pixel, Jolly, Funky, Wobbly, Snowy, Sparkly, Happy',
    'party, adventure, bounce, parade, quest, jump, dance, sleigh, friends, hop',
  ],
};

/** Each piece has a name of its own, the same in every run. */
export function variantsOf(styles: readonly MadeMusic[]): MusicVariant[] {
  // It starts with the styles' own names and grows with each piece, so a name is compared with
  // those of all styles and of the variants before it.
  const used = new Set(styles.map(({ name }) => name));
  return styles.flatMap((style, i) => {
    // A group without words of its own borrows those of Upbeat. The split is at comma and space,
    // so "del sur" stays one entry.
    const [first, second] = (VARIANT_WORDS[style.grp] ?? VARIANT_WORDS['Upbeat']!).map((words) =>
      words.split(', '),
    );
    return VARIANT_RULES.map(({ tr, order, tempo, bars }, rule) => {
      let name: string;
      let attempt = 0;
      do {
        // No chance is involved: places and attempt decide. In a Chill style with i = 0, rule 1
        // takes words 7 and 3, "Quiet clouds"; if that is used, the next attempt takes 8 and 0,
        // "Cloudy afternoon".
        name = `${first![(3 * i + 7 * rule + attempt) % 10]} ${second![(5 * i + 3 * rule + 7 * attempt) % 10]}`;
        attempt++;
      } while (used.has(name) && attempt < 100);
      // The last resort when the attempts run out: a number from 2 to 8.
      if (used.has(name)) name += ` ${rule + 2}`;
      used.add(name);
      // The style comes first, so the fields after it win. A bpm of 90 at 0.96 gives 86. Bars are
      // rounded to an even number and are at least 8: 20 * 0.75 = 15, half of it rounds to 8, and
      // the piece gets 16.
      return {
        ...style,
        k: `${style.k}-v${rule + 1}`,
        base: style.k,
        tr,
        order,
        name,
        bpm: Math.round(style.bpm * tempo),
        bars: Math.max(8, 2 * Math.round((style.bars * bars) / 2)),
      };
    });
  });
}
