/** Instruments that were recorded note by note. The files lie in `public/samples`; see `scripts/make-samples.ts`. */
import type { SynthKey } from './synths';

/** The recorded notes of each folder: a letter, "s" for a sharp, and the octave. */
export const SAMPLE_FOLDERS = {
  salamander: `A0 ${[1, 2, 3, 4, 5, 6, 7].map((octave) => `C${octave} Ds${octave} Fs${octave} A${octave}`).join(' ')} C8`,
  'guitar-acoustic': 'F4 G2 G3 G4 A2 A3 A4 B2 B3 B4 C3 C4 C5 D2 D3 D4 D5 E2 E3 E4 F2 F3',
  'guitar-nylon': 'G3 G5 A2 A3 A4 A5 B1 B2 B3 B4 D2 D3 D5 E2 E3 E4 E5',
  'guitar-electric': 'E2 A2 A3 A4 A5 C3 C4 C5 C6',
  'bass-electric': 'E1 E2 E3 E4 G1 G2 G3 G4',
  contrabass: 'C2 D2 E2 E3 G1 A2 B3',
  violin: 'A3 A4 A5 A6 C4 C5 C6 C7 E4 E5 E6 G4 G5 G6',
  cello: 'E3 E4 F2 F3 F4 G2 G3 G4 A2 A3 A4 B2 B3 B4 C2 C3 C4 C5 D2 D3 D4 E2',
  harp: 'C5 D2 D4 D6 D7 E1 E3 E5 F2 F4 F6 F7 G1 G3 G5 A2 A4 A6 B1 B3 B5 B6 C3',
  flute: 'A6 C4 C5 C6 C7 E4 E5 E6 A4 A5',
  clarinet: 'D4 D5 D6 F3 F4 F5 D3',
  saxophone: 'E3 E4 E5 F3 F4 F5 G3 G4 G5 A4 A5 B3 B4 C4 C5 D3 D4 D5',
  trumpet: 'C6 D5 F3 F4 F5 G4 A3 A5 C4',
  trombone: 'C3 C4 D3 D4 F2 F3 F4',
  'french-horn': 'D3 D5 F3 F5 G2 A1 A3 C2 C4',
  tuba: 'D3 D4 F1 F2 F3',
  bassoon: 'A4 C3 C4 C5 E4 G2 G3 G4 A2 A3',
  organ: 'C3 C4 C5 C6 A1 A2 A3 A4 A5 C1 C2',
  harmonium: 'C2 C3 C4 C5 D2 D3 D4 D5 E2 E3 E4 F2 F3 F4 G2 G3 G4 A2 A3 A4',
  xylophone: 'C8 G4 G5 G6 G7 C5 C6 C7',
} as const satisfies Record<string, string>;

/**
 * Taken from the table's keys, so an instrument that names a folder the table doesn't list fails
 * to compile.
 */
export type SampleFolder = keyof typeof SAMPLE_FOLDERS;

/**
 * Each entry of the table below is checked against this by `satisfies`, which still keeps its
 * literal keys. `samples.ts` reads the entries back through this wider type, because an entry that
 * leaves out an optional field has no such field in its own literal type.
 */
export interface SampledSpec {
  name: string;
  /** From the pitch `split` on, the second one plays. */
  folders: readonly [SampleFolder, SampleFolder?];
  /**
   * The pitch itself belongs to the second folder: with the strings' 55, pitch 54 plays the cello
   * and 55 the violin. Without it the first folder covers the whole range.
   */
  split?: number;
  /** How long a note takes to die away once it is let go, in seconds. */
  release: number;
  /**
   * Multiplies the velocity's curve, `velocity ** 1.4`. A piano note at velocity 0.5 thus peaks at
   * about 0.38 * 1.15, or 0.44.
   */
  gain: number;
  /**
   * In seconds, 0.003 where it is left out. It also sets a shortest length, since a note is let go
   * no sooner than 0.02 after its attack: for the strings that is 0.14, however brief the note.
   */
  attack?: number;
  /** Soft notes are darker. */
  darkens?: boolean;
  /** Held notes go round. */
  loops?: boolean;
  /** Plays until the recordings are there. */
  standIn: SynthKey;
}

/** In the order of the instrument menu. */
export const SAMPLED_INSTRUMENTS = {
  piano: {
    name: 'Grand piano',
    folders: ['salamander'],
    release: 0.45,
    gain: 1.15,
    darkens: true,
    standIn: 'synpiano',
  },
  gtr: { name: 'Acoustic guitar', folders: ['guitar-acoustic'], release: 0.35, gain: 1, standIn: 'synpiano' },
  nylon: { name: 'Nylon guitar', folders: ['guitar-nylon'], release: 0.35, gain: 1, standIn: 'synpiano' },
  egtr: {
    name: 'Electric guitar',
    folders: ['guitar-electric'],
    release: 0.25,
    gain: 0.9,
    standIn: 'synpiano',
  },
  bass: { name: 'Electric bass', folders: ['bass-electric'], release: 0.12, gain: 1.2, standIn: 'synbass' },
  upright: { name: 'Upright bass', folders: ['contrabass'], release: 0.2, gain: 1.1, standIn: 'synbass' },
  strings: {
    name: 'Strings',
    folders: ['cello', 'violin'],
    split: 55,
    release: 0.5,
    gain: 0.85,
    attack: 0.12,
    standIn: 'synstrings',
  },
  violin: { name: 'Violin', folders: ['violin'], release: 0.35, gain: 0.85, standIn: 'synstrings' },
  cello: { name: 'Cello', folders: ['cello'], release: 0.4, gain: 0.9, standIn: 'synstrings' },
  harp: { name: 'Harp', folders: ['harp'], release: 0.8, gain: 1, standIn: 'synpiano' },
  flute: { name: 'Flute', folders: ['flute'], release: 0.2, gain: 0.85, standIn: 'synpiano' },
  clarinet: { name: 'Clarinet', folders: ['clarinet'], release: 0.2, gain: 0.85, standIn: 'synpiano' },
  sax: { name: 'Saxophone', folders: ['saxophone'], release: 0.2, gain: 0.85, standIn: 'synpiano' },
  trumpet: { name: 'Trumpet', folders: ['trumpet'], release: 0.15, gain: 0.8, standIn: 'synpiano' },
  trombone: { name: 'Trombone', folders: ['trombone'], release: 0.2, gain: 0.85, standIn: 'synpiano' },
  horn: { name: 'French horn', folders: ['french-horn'], release: 0.3, gain: 0.9, standIn: 'synpiano' },
  tuba: { name: 'Tuba', folders: ['tuba'], release: 0.2, gain: 1, standIn: 'synbass' },
  bassoon: { name: 'Bassoon', folders: ['bassoon'], release: 0.2, gain: 0.9, standIn: 'synpiano' },
  organ: { name: 'Organ', folders: ['organ'], release: 0.12, gain: 0.7, loops: true, standIn: 'synorgan' },
  harmonium: {
    name: 'Harmonium',
    folders: ['harmonium'],
    release: 0.15,
    gain: 0.75,
    loops: true,
    standIn: 'synorgan',
  },
  xylo: { name: 'Xylophone', folders: ['xylophone'], release: 0.5, gain: 0.9, standIn: 'synpiano' },
} as const satisfies Record<string, SampledSpec>;

/**
 * These keys share one record with those of `SYNTHS` in `bank.ts`, where they are spread later. A
 * key used in both tables would replace the synth there, which is why the synths have names such
 * as "synstrings" beside "strings".
 */
export type SampledKey = keyof typeof SAMPLED_INSTRUMENTS;

/**
 * Semitones above C.
 */
const LETTERS: Readonly<Record<string, number>> = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 };

/** "Ds4" is 63. */
export function noteNameToMidi(name: string): number {
  // Flats, negative octaves and octaves of two digits don't match. Then `octave` is undefined and
  // the result is NaN rather than an error, so names in `SAMPLE_FOLDERS` must keep to this form.
  const [, letter = 'C', sharp, octave] = /^([A-G])(s?)(\d)$/.exec(name) ?? [];
  // The octave is raised by one because MIDI's note 0 lies in octave -1. "A0" gives 12 * 1 + 9 =
  // 21 and "C8" gives 12 * 9 + 0 = 108, the two ends of the piano's folder.
  return 12 * (Number(octave) + 1) + (LETTERS[letter] as number) + (sharp ? 1 : 0);
}
