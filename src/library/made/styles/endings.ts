/** How pieces end whose players are silent in the last bar: with the chord that everything came from, which rings out. */
import {
  bass808,
  bassNote,
  chimeNote,
  chipNote,
  cowbellNote,
  keysChord,
  logDrum,
  marimbaNote,
  pluckNote,
  stringPad,
} from '../voices/tones';
import type { Bar, Style } from './bar';

/** From the lowest string up, an octave above the chord. */
function strum({ context, wet, start, upper }: Bar, peak: number, decay: number): void {
  // The delay grows by 0.018 s a string, so a third note comes 0.036 s after the first and the
  // chord sounds stroked, not struck.
  for (const [string, note] of upper.entries()) {
    pluckNote(context, wet, start + 0.018 * string, note + 12, peak, decay, 'triangle');
  }
}

/**
 * The notes are held for three quarters of the bar. The peak is left to the style, because the
 * keys carry some endings alone and only support others.
 */
const keys = ({ context, wet, start, length, upper }: Bar, peak: number) =>
  keysChord(context, wet, start, 0.75 * length, upper, peak);

/**
 * Inside the function the name means the bar's bass note, which hides the function itself. The
 * note sounds an octave lower, on the low output.
 */
const bass = ({ context, low, start, length, bass }: Bar) =>
  bassNote(context, low, start, 0.6 * length, bass - 12, 0.2, 'sine');

/**
 * The two fields work apart: no play method here reads the chord number, so whoever calls play has
 * to hand it a bar that is already built on that chord.
 */
interface Ending {
  /** Which of the style's chords it is; the first one by default. */
  chord?: number;
  play: Style;
}

/**
 * The keys are the names of the styles in the part tables. Rock and romantic play a last bar of
 * their own and so have no entry here.
 */
export const ENDINGS: Readonly<Record<string, Ending>> = {
  funk: {
    play(bar) {
      keys(bar, 0.06);
      pluckNote(bar.context, bar.dry, bar.start, bar.bass - 12, 0.2, 0.8);
      // A pattern of one character is a single hit on the first step.
      bar.drum('kick', 'x', 0.55);
    },
  },
  tropical: {
    play(bar) {
      // The notes share one start time, so this is a block chord, unlike the strum.
      for (const note of bar.upper) marimbaNote(bar.context, bar.wet, bar.start, note + 12, 0.08, 1.4);
      bass(bar);
      bar.drum('kick', 'x', 0.6);
    },
  },
  chip: {
    play(bar) {
      const { context, dry, start, beat } = bar;
      for (const note of bar.upper) chipNote(context, dry, start, 2 * beat, note + 12, 0.025);
      chipNote(context, dry, start, 2 * beat, bar.bass - 12, 0.09, 'triangle');
    },
  },
  phonk: {
    play(bar) {
      for (const note of bar.upper) cowbellNote(bar.context, bar.wet, bar.start, note + 12, 0.05);
      // The undefined stands in the place where the phonk and drill parts give a second note; it
      // is needed to reach the level behind it.
      bass808(bar.context, bar.low, bar.start, 2.5 * bar.beat, bar.bass - 12, undefined, 0.55);
      keys(bar, 0.03);
    },
  },
  afro: {
    play(bar) {
      strum(bar, 0.04, 1.2);
      logDrum(bar.context, bar.dry, bar.start, bar.bass - 12, 0.22);
      bar.drum('kick', 'x', 0.6);
    },
  },
  bossa: {
    chord: 2,
    play(bar) {
      strum(bar, 0.04, 1.6);
      bass(bar);
    },
  },
  jazz: {
    chord: 2,
    play(bar) {
      keys(bar, 0.04);
      bass(bar);
    },
  },
  corporate: {
    play(bar) {
      keys(bar, 0.06);
      // The strings stop at 0.6 of the bar, before the keys, which last 0.75 of it.
      stringPad(bar.context, bar.wet, bar.start, 0.6 * bar.length, bar.upper, 0.012, 2600);
      bass(bar);
    },
  },
  kids: {
    play(bar) {
      strum(bar, 0.05, 1);
      // The strum plays this same note an octave up; the chime doubles it one octave higher still.
      chimeNote(bar.context, bar.wet, bar.start, bar.upper[0]! + 24, 0.05, 1.2);
      bass(bar);
    },
  },
  country: {
    play(bar) {
      strum(bar, 0.04, 1.4);
      bass(bar);
    },
  },
  xmas: {
    play(bar) {
      keys(bar, 0.05);
      for (const note of bar.upper) chimeNote(bar.context, bar.wet, bar.start, note + 24, 0.03, 1.4);
      bass(bar);
    },
  },
};
