/** From roman numerals to chords with names and notes, each close to the one before. */
import { SCALE_STEPS } from '../../audio/dsp';
import type { ChordMode } from './progressions';

export const SHARP_NAMES = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B'] as const;
export const FLAT_NAMES = ['C', 'Db', 'D', 'Eb', 'E', 'F', 'Gb', 'G', 'Ab', 'A', 'Bb', 'B'] as const;
/** Keys that are written with flats, by pitch class. */
const FLAT_KEYS: Readonly<Record<ChordMode, readonly number[]>> = {
  major: [5, 10, 3, 8, 1, 6],
  minor: [2, 7, 0, 5, 10, 3],
};
const DEGREES: readonly string[] = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII'];

type Quality = 'maj' | 'min' | 'dim' | 'aug';
type Extension = 'maj7' | '7' | 'sus4' | 'sus2' | 'add9' | '';

/** How many notes the chords get. */
export type ChordLevel = 'triad' | 'seventh' | 'rich';

export interface ChordToken {
  tok: string;
  /** Pitch class, counted from the key. */
  root: number;
  q: Quality;
  ext: Extension;
  deg: number;
}

export interface SpelledChord {
  name: string;
  rom: string;
  /** MIDI pitches, rising. */
  notes: number[];
  bass: number;
}

const TOKEN = /^([b#])?([IV]+|[iv]+)([°+])?(maj7|7|sus4|sus2|add9)?(°7)?$/;

export function parseChordToken(tok: string, mode: ChordMode): ChordToken | null {
  const [, accidental, numeral = '', sign, ext = '', dimSeventh] = TOKEN.exec(tok) ?? [];
  const deg = DEGREES.indexOf(numeral.toUpperCase());
  if (deg < 0) return null;
  const shift = accidental === 'b' ? -1 : accidental === '#' ? 1 : 0;
  const q: Quality =
    sign === '°' || dimSeventh
      ? 'dim'
      : sign === '+'
        ? 'aug'
        : numeral === numeral.toLowerCase()
          ? 'min'
          : 'maj';
  return {
    tok,
    root: (SCALE_STEPS[mode][deg]! + shift + 12) % 12,
    q,
    ext: (ext as Extension) || (dimSeventh ? '7' : ''),
    deg,
  };
}

const TRIADS: Readonly<Record<Quality, readonly [suffix: string, ...intervals: number[]]>> = {
  maj: ['', 0, 4, 7],
  min: ['m', 0, 3, 7],
  dim: ['dim', 0, 3, 6],
  aug: ['aug', 0, 4, 8],
};

/** The extension that a chord gets where none is written: sevenths from its own key. */
function usualExtension({ q, deg }: ChordToken): Extension {
  if (q === 'aug') return '';
  if (q !== 'maj') return '7';
  return deg === 4 ? '7' : 'maj7';
}

/** Intervals from the root, and what the chord's name ends in. */
function chordShape(token: ChordToken, level: ChordLevel): { intervals: number[]; suffix: string } {
  const { q } = token;
  let [suffix, ...intervals] = TRIADS[q];
  const written = level === 'triad' && /7|add9/.test(token.ext) ? '' : token.ext;
  const ext = written || (level === 'triad' ? '' : usualExtension(token));
  if (ext === 'sus4') [intervals, suffix] = [[0, 5, 7], 'sus4'];
  else if (ext === 'sus2') [intervals, suffix] = [[0, 2, 7], 'sus2'];
  else if (ext === 'maj7') [intervals, suffix] = [[...intervals, 11], q === 'min' ? 'm(maj7)' : 'maj7'];
  else if (ext === '7')
    [intervals, suffix] = [[...intervals, 10], q === 'dim' ? 'm7b5' : q === 'min' ? 'm7' : '7'];
  else if (ext === 'add9') [intervals, suffix] = [[...intervals, 14], `${suffix}add9`];
  if (level === 'rich' && intervals.length === 4 && q !== 'dim' && ext !== 'add9') {
    intervals = [...intervals, 14];
    suffix = { maj7: 'maj9', m7: 'm9', '7': '9' }[suffix] ?? suffix;
  }
  return { intervals, suffix };
}

/** Where voicings may begin, and how far they reach: the middle of a piano. */
const FLOORS = [48, 52, 55, 57] as const;
const LOWEST = 50;
const HIGHEST = 79;
const MIDDLE = 62;

/** The first pitch above `below` that has this pitch class. */
const above = (below: number, pitchClass: number) => below + 1 + ((pitchClass - below - 1 + 120) % 12);

/** The order of notes, and their octaves, that moves least from the chord before. */
function voice(classes: readonly number[], before: readonly number[] | null): number[] {
  let best: number[] | null = null;
  let least = Infinity;
  for (const rotation of classes.keys()) {
    for (const floor of FLOORS) {
      const notes: number[] = [];
      for (const i of classes.keys()) {
        notes.push(above(notes.at(-1) ?? floor - 1, classes[(rotation + i) % classes.length]!));
      }
      if (notes[0]! < LOWEST || notes.at(-1)! > HIGHEST) continue;
      const cost = before
        ? notes.reduce((sum, note) => sum + Math.min(...before.map((old) => Math.abs(old - note))), 0) +
          0.3 * Math.abs(notes[0]! - 58)
        : Math.abs(notes.reduce((sum, note) => sum + note, 0) / notes.length - MIDDLE);
      if (cost < least) [best, least] = [notes, cost];
    }
  }
  return best ?? classes.map((pitchClass) => 60 + pitchClass);
}

export function keyName(key: number, mode: ChordMode): string {
  return namesOf(key, mode)[key]!;
}

function namesOf(key: number, mode: ChordMode): readonly string[] {
  return FLAT_KEYS[mode].includes(key) ? FLAT_NAMES : SHARP_NAMES;
}

/** The chords of a progression in a key. What isn't a chord is left out. */
export function qtChordList(
  key: number,
  mode: ChordMode,
  progression: string,
  level: ChordLevel,
): SpelledChord[] {
  const names = namesOf(key, mode);
  const chords: SpelledChord[] = [];
  for (const rom of progression.split(/\s+/)) {
    const token = parseChordToken(rom, mode);
    if (!token) continue;
    const root = (key + token.root) % 12;
    const { intervals, suffix } = chordShape(token, level);
    const classes = intervals.map((interval) => (root + interval) % 12);
    const notes = voice(classes, chords.at(-1)?.notes ?? null);
    chords.push({ name: `${names[root]}${suffix}`, rom, notes, bass: 36 + root });
  }
  return chords;
}
