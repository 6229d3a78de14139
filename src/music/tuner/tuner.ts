/** What a tuner makes of a pitch. */

export const TUNER_STRINGS = {
  chromatic: [],
  guitar: [40, 45, 50, 55, 59, 64],
  bass: [28, 33, 38, 43],
  ukulele: [67, 60, 64, 69],
  violin: [55, 62, 69, 76],
} as const satisfies Record<string, readonly number[]>;

export type TunedInstrument = keyof typeof TUNER_STRINGS;

/**
 * Indexed by the MIDI number modulo 12, so C has to come first.
 */
const NAMES = ['C', 'C♯', 'D', 'D♯', 'E', 'F', 'F♯', 'G', 'G♯', 'A', 'A♯', 'B'] as const;
const IN_TUNE_CENTS = 5;

export interface Reading {
  /** "A4". */
  note: string;
  isString: boolean;
  /**
   * Hundredths of a semitone from the target; above zero is too high.
   */
  cents: number;
  inTune: boolean;
  freq: number;
}

export function readPitch(freq: number, ref: number, inst: TunedInstrument): Reading {
  // With a reference of 440, 445 Hz gives about 69.196. The nearest note is 69, so it reads A4 and
  // 20 cents. For an instrument the target is its nearest string instead, however far away.
  const midi = 69 + 12 * Math.log2(freq / ref);
  const strings: readonly number[] = TUNER_STRINGS[inst];
  const target =
    strings.length === 0
      ? Math.round(midi)
      : strings.reduce((best, note) => (Math.abs(note - midi) < Math.abs(best - midi) ? note : best));
  const cents = Math.round((midi - target) * 100);
  return {
    note: `${NAMES[((target % 12) + 12) % 12]}${Math.floor(target / 12) - 1}`,
    isString: strings.length > 0,
    cents,
    inTune: Math.abs(cents) <= IN_TUNE_CENTS,
    freq,
  };
}
