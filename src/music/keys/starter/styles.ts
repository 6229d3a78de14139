/** Songs to begin with: what plays in them, and how. */
import type { DrumKey } from '../../../audio/dsp';
import type { ChordPattern } from '../chords';
import type { InstrumentKey } from '../instruments/bank';
import type { SongScale } from '../state';

/**
 * What `writeParts` needs to turn a style into parts. Without `drums` there is no drum part, and
 * without `levels` the chords get 0.6 and the melody 0.7; 'chill' leaves out both.
 */
export interface SongStarterStyle {
  /**
   * Shown in the message after the song has opened, as in "Pop song in C major".
   */
  readonly name: string;
  /**
   * Used when `SongStart` gives no tempo. Playback timing clamps to `MIN_BPM` and `MAX_BPM`, so a
   * value outside 50 to 220 would not be played as written.
   */
  readonly bpm: number;
  /**
   * Also only a default: a scale in `SongStart` takes its place.
   */
  readonly scale: SongScale;
  /** A chord for each bar, by the degree of its root; 0 is the first. They come again until the song ends. */
  readonly degrees: readonly number[];
  /**
   * The order matters, because `writeParts` spreads the pair into its `accompany` helper and takes
   * the first item as the part's instrument.
   */
  readonly chords: readonly [inst: InstrumentKey, pattern: ChordPattern];
  /**
   * An instrument listed in `DEEP` in start-song.ts gets volume 0.45 here instead of 0.8, as
   * 'b808' does in trap.
   */
  readonly bass: InstrumentKey;
  /**
   * Plays the melody, which is the last part and therefore the current one when the song opens.
   */
  readonly lead: InstrumentKey;
  /** How many notes the melody has, 0 to 1. */
  readonly dens: number;
  /** How loud the chords and the melody are where the usual levels would hide the melody. */
  readonly levels?: { readonly chords: number; readonly melody: number };
  /** The steps of every bar on which each drum plays. */
  readonly drums?: Readonly<Partial<Record<DrumKey, readonly number[]>>>;
}

/**
 * Every second of the 16 steps in a bar, counted from 0. Several styles share this one array, so a
 * change here changes the hats of all of them.
 */
const EIGHTHS = [0, 2, 4, 6, 8, 10, 12, 14];

/**
 * `satisfies` checks each entry against the interface, while `as const` keeps the exact keys and
 * values. That is why `SONG_STYLES.pop.drums` can be used without a check although `drums` is
 * optional. Four degrees fill four bars, so a song of 8 bars goes through them twice. Two drums
 * may share a step, as clap and snare do on step 8 in trap.
 */
export const SONG_STYLES = {
  pop: {
    name: 'Pop',
    bpm: 112,
    scale: 'major',
    degrees: [0, 4, 5, 3],
    chords: ['piano', 'pulse'],
    bass: 'bass',
    lead: 'pluck',
    dens: 0.55,
    levels: { chords: 0.4, melody: 1 },
    drums: { kick: [0, 8, 10], snare: [4, 12], hat: EIGHTHS, clap: [12] },
  },
  lofi: {
    name: 'Lo-fi',
    bpm: 82,
    scale: 'major',
    degrees: [3, 2, 1, 0],
    chords: ['epiano', 'block'],
    bass: 'upright',
    lead: 'bell',
    dens: 0.35,
    drums: { kick: [0, 7, 10], snare: [4, 12], hat: EIGHTHS, rim: [15] },
  },
  trap: {
    name: 'Trap',
    bpm: 140,
    scale: 'minor',
    degrees: [0, 5, 2, 6],
    chords: ['pad', 'block'],
    bass: 'b808',
    lead: 'bell',
    dens: 0.45,
    drums: {
      kick: [0, 7, 10],
      clap: [8],
      snare: [8],
      hat: [0, 2, 4, 5, 6, 8, 10, 12, 13, 14, 15],
      ohat: [14],
    },
  },
  house: {
    name: 'House',
    bpm: 124,
    scale: 'minor',
    degrees: [0, 6, 5, 6],
    chords: ['pluck', 'pulse'],
    bass: 'synbass',
    lead: 'lead',
    dens: 0.5,
    drums: { kick: [0, 4, 8, 12], clap: [4, 12], ohat: [2, 6, 10, 14], hat: [1, 3, 5, 7, 9, 11, 13, 15] },
  },
  rock: {
    name: 'Rock',
    bpm: 120,
    scale: 'major',
    degrees: [0, 5, 3, 4],
    chords: ['egtr', 'pulse'],
    bass: 'bass',
    lead: 'egtr',
    dens: 0.5,
    drums: { kick: [0, 6, 8, 10], snare: [4, 12], hat: [0, 2, 4, 6, 8, 10, 12], ohat: [14] },
  },
  rnb: {
    name: 'R&B',
    bpm: 92,
    scale: 'minor',
    degrees: [0, 5, 2, 6],
    chords: ['epiano', 'block'],
    bass: 'sub',
    lead: 'synstrings',
    dens: 0.4,
    levels: { chords: 0.6, melody: 1 },
    drums: { kick: [0, 3, 10], snare: [4, 12], hat: [0, 2, 4, 6, 7, 8, 10, 12, 14], rim: [11] },
  },
  reggaeton: {
    name: 'Reggaeton',
    bpm: 95,
    scale: 'minor',
    degrees: [0, 5, 2, 6],
    chords: ['pluck', 'pulse'],
    bass: 'b808',
    lead: 'lead',
    dens: 0.5,
    drums: { kick: [0, 4, 8, 12], snare: [3, 6, 11, 14], hat: EIGHTHS },
  },
  afro: {
    name: 'Afrobeats',
    bpm: 108,
    scale: 'major',
    degrees: [0, 4, 5, 3],
    chords: ['gtr', 'arp'],
    bass: 'bass',
    lead: 'flute',
    dens: 0.45,
    drums: {
      kick: [0, 6, 10],
      rim: [3, 7, 11, 14],
      hat: [0, 1, 2, 4, 5, 6, 8, 9, 10, 12, 13, 14],
      clap: [4, 12],
      cow: [2, 10],
    },
  },
  cinematic: {
    name: 'Cinematic',
    bpm: 90,
    scale: 'minor',
    degrees: [0, 6, 5, 6],
    chords: ['strings', 'block'],
    bass: 'cello',
    lead: 'horn',
    dens: 0.3,
    drums: { kick: [0, 8], ltom: [0, 6, 8, 14], htom: [12, 13] },
  },
  chill: {
    name: 'Chill piano',
    bpm: 72,
    scale: 'major',
    degrees: [0, 5, 3, 4],
    chords: ['piano', 'arp'],
    bass: 'upright',
    lead: 'piano',
    dens: 0.35,
  },
} as const satisfies Record<string, SongStarterStyle>;

/**
 * Follows from the table, so a new entry there extends this type by itself.
 */
export type SongStyleKey = keyof typeof SONG_STYLES;

/**
 * Narrows a value from outside, such as a model's answer, before it is used to look up a style.
 */
export function isSongStyle(key: unknown): key is SongStyleKey {
  // `Object.hasOwn` ignores inherited names, so 'toString' is no style, as it would be with `in`.
  return typeof key === 'string' && Object.hasOwn(SONG_STYLES, key);
}
