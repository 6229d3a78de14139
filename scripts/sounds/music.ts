/** The free music that lies on the site as files: our own styles in moods that the made pieces don't have. */
import type { MusicVariant } from '../../src/library/made/entries';
import { drumHit } from '../../src/library/made/voices/parts';
import { crashCymbal } from '../../src/library/made/voices/percussion';
import * as voices from '../../src/library/made/voices/tones';
import { inRoom, type Played } from './kit';

/** Style, semitones, tempo, bars, and the order of its chords. */
const piece = (
  base: string,
  tr: number,
  bpm: number,
  bars: number,
  order: readonly number[],
): MusicVariant => ({
  k: base,
  base,
  name: '',
  mood: '',
  grp: '',
  tr,
  bpm,
  bars,
  order,
});

/**
 * Each title leads either to the settings of a whole piece or to a pair of seconds and recipe.
 * `stage.ts` tells them apart by their keys and puts only the pairs through `masterMusic`. It
 * builds the file's path from the title alone, so two titles with the same slug, even in different
 * groups, would land on one path.
 */
export const TRACKS: Readonly<Record<string, Readonly<Record<string, MusicVariant | Played>>>> = {
  Action: {
    'Over the rooftops': piece('rock', 3, 148, 20, [0, 3, 1, 2]),
    'Last minute': piece('epic', -3, 126, 16, [2, 0, 3, 1]),
  },
  Emotional: {
    'Letters from home': piece('romantic', -3, 62, 8, [2, 1, 0, 3]),
    'What we kept': piece('piano', -5, 64, 8, [1, 3, 0, 2]),
  },
  Ambient: {
    'Under the ice': piece('ambient', 4, 56, 8, [3, 1, 0, 2]),
    'First light': piece('zen', -4, 60, 8, [1, 2, 3, 0]),
  },
  Travel: {
    'Window seat': piece('tropical', 4, 114, 16, [1, 2, 0, 3]),
    'Holiday by the sea': piece('acoustic', 3, 104, 16, [2, 3, 1, 0]),
  },
  Retro: {
    'Boss level': piece('chip', -3, 152, 20, [3, 2, 0, 1]),
    'Save point': piece('chip', 5, 112, 14, [0, 2, 1, 3]),
  },
  Idents: {
    'Bright logo': [
      4.5,
      (c, out) => {
        const into = inRoom(c, out, 2, 0.4, 0.35);
        // Four notes 0.12 s apart, at 0, 0.12, 0.24 and 0.36; the pad comes in at 0.48, where a
        // fifth would fall.
        for (const [i, note] of [60, 67, 72, 76].entries())
          voices.pluckNote(c, into, 0.12 * i, note, 0.25, 0.7);
        voices.padChord(c, into, 0.48, 1.6, [48, 60, 64, 67], 0.12);
        for (const note of [79, 84]) voices.fmBell(c, into, 0.5, note, 0.12, 2.4);
      },
    ],
    'News desk': [
      5,
      (c, out) => {
        const into = inRoom(c, out, 1.8, 0.4, 0.3);
        for (let step = 0; step < 8; step++) {
          // The list needs a note for each of the eight steps, as the index isn't checked. The
          // steps begin at 0 to 1.12 s, and the even ones get a kick too.
          voices.pluckNote(c, into, 0.16 * step, [62, 62, 69, 62, 65, 62, 69, 74][step]!, 0.2, 0.25);
          if (step % 2 === 0) drumHit('kick', c, into, 0.16 * step, 0.5);
        }
        // 1.28 is 8 × 0.16, so stab and cymbal fall together on the step right after the run.
        voices.brassStab(c, into, 1.28, 1.5, [50, 57, 62, 66, 69], 0.12);
        crashCymbal(c, into, 1.28, 0.5);
      },
    ],
    'Soft opening': [
      5.5,
      (c, out) => {
        const into = inRoom(c, out, 2.6, 0.5, 0.4);
        voices.stringPad(c, into, 0, 3.4, [53, 60, 64, 69], 0.06);
        for (const [i, note] of [72, 76, 81, 79].entries()) voices.fmBell(c, into, 0.45 * i, note, 0.16, 2);
      },
    ],
    'Gadget review': [
      4,
      (c, out) => {
        const into = inRoom(c, out, 0.9, 0.4, 0.2);
        // Bass and clap share these starts, in seconds. The last one, 1.2, is also where the four
        // marimba notes sound together, so moving it means changing both.
        for (const [at, note] of [
          [0, 48],
          [0.4, 48],
          [0.6, 55],
          [0.8, 51],
          [1.2, 60],
        ] as const) {
          voices.bassNote(c, into, at, 0.18, note, 0.4, 'sawtooth');
          drumHit('clap', c, into, at, 0.35);
        }
        for (const note of [72, 75, 79, 82]) voices.marimbaNote(c, into, 1.2, note, 0.25, 1);
      },
    ],
  },
};
