/** How the first twelve styles are played. */
import { drumHit } from '../voices/parts';
import { vinylCrackle } from '../voices/percussion';
import { bassNote, fmBell, keysChord, padChord, pluckNote, subBass, supersawStab } from '../voices/tones';
import type { Style } from './bar';

/**
 * Sixteen characters, an x for a hit. The step / 4 in the chip style's noise helper turns a step
 * into beats, so four steps make a beat and these hits fall on beats 0, 1, 2 and 3.
 */
const FOUR = 'x...x...x...x...';
/**
 * Steps 4 and 12, which are beats 1 and 3 counted from zero.
 */
const BACKBEAT = '....x.......x...';
/**
 * Steps 2, 6, 10 and 14, halfway between the beats.
 */
const OFFBEAT = '..x...x...x...x.';
const EIGHTHS = 'x.x.x.x.x.x.x.x.';

/**
 * Twelve semitones up. It builds a new list, so the bar's own notes stay as they were for the
 * other voices.
 */
const octaveUp = (notes: readonly number[]) => notes.map((note) => note + 12);

/**
 * A part returns nothing: it schedules the sounds of one bar on the outputs that the bar carries.
 * Several parts return early, so the order of the layers matters: whatever stands below a return
 * is missing from the bars that the return catches.
 */
export const BASE_PARTS: Readonly<Record<string, Style>> = {
  lofi(bar) {
    const { context: c, dry, low, wet, chord, bass } = bar;
    keysChord(c, wet, bar.start, bar.length, chord, 0.05);
    bassNote(c, low, bar.start, 0.45 * bar.length, bass - 12, 0.2, 'sine');
    bassNote(c, low, bar.at(2), 0.45 * bar.length, bass - 12, 0.18, 'sine');
    if (bar.isMain) {
      // Two calls for one drum, because a call has a single level for its whole pattern and the
      // second kick is softer.
      bar.drum('kick', 'x...............', 0.55);
      bar.drum('kick', '..........x.....', 0.45);
      bar.drum('snare', BACKBEAT, 0.35);
      bar.drum('hat', EIGHTHS, 0.25);
    }
    // Odd bars from the fourth on, counted from zero: 3, 5, 7 and so on. Bar 1 is kept free of the
    // bell by the first test.
    if (bar.index >= 3 && bar.index % 2 === 1 && !bar.isLast) {
      fmBell(c, wet, bar.at(3.5), chord[3]! + 12, 0.025, 1.2);
    }
    // The crackle outlasts the last bar by two seconds, so it goes on under the notes that are
    // dying away.
    vinylCrackle(c, dry, bar.start, bar.isLast ? bar.length + 2 : bar.length, 0.02);
  },
  pop(bar) {
    const { context: c, low, wet, bass, upper } = bar;
    padChord(c, wet, bar.start, bar.length, octaveUp(upper), 0.016, 2600);
    if (!bar.isLast) bar.each(8, (time) => bassNote(c, low, time, 0.4 * bar.beat, bass - 12, 0.2, 'sawtooth'));
    if (bar.isMain) {
      bar.drum('kick', FOUR, 0.6);
      bar.drum('clap', BACKBEAT, 0.45);
      bar.drum('hat', OFFBEAT, 0.3);
    }
    // Whatever is added below this line is left out of the early bars, as the tune is.
    if (!bar.since(1)) return;
    const tune = [0, 2, 0, 2, 1, 2, 0, 0];
    // The tune holds indexes into upper, one for each of the eight notes: upper needs at least
    // three notes, and a different count in each() needs a tune of that length.
    bar.each(8, (time, k) => pluckNote(c, wet, time, upper[tune[k]!]! + 12, 0.05, 0.25, 'square'));
  },
  bright(bar) {
    const { context: c, low, wet, chord, bass } = bar;
    const tune = [0, 1, 2, 3, 2, 1, 2, 3];
    // The eight entries go round twice in sixteen notes. The highest index is 3, so the chord
    // needs at least four notes.
    bar.each(16, (time, k) => pluckNote(c, wet, time, chord[tune[k % 8]!]! + 12, 0.05, 0.3, 'triangle'));
    bassNote(c, low, bar.start, 0.95 * bar.length, bass - 12, 0.2);
    if (bar.isMain) {
      bar.drum('kick', 'x.......x.......', 0.5);
      bar.drum('snare', BACKBEAT, 0.28);
      bar.drum('hat', OFFBEAT, 0.22);
    }
    if (bar.section >= 2) padChord(c, wet, bar.start, bar.length, octaveUp(chord), 0.012, 3000);
  },
  hiphop(bar) {
    const { context: c, dry, low, wet, chord, bass } = bar;
    keysChord(c, wet, bar.start, bar.length, chord, 0.045);
    if (!bar.isLast) {
      // The first note ends at beat 1.4 and the second starts at 2.5, so the two low notes never
      // sound together and blur.
      subBass(c, low, bar.start, 1.4 * bar.beat, bass - 24, 0.5);
      subBass(c, low, bar.at(2.5), 1.2 * bar.beat, bass - 24, 0.45);
    }
    if (!bar.isMain) return;
    bar.drum('kick', 'x...............', 0.65);
    // Step 10 is beat 2.5, together with the second sub bass note above.
    bar.drum('kick', '..........x.....', 0.55);
    bar.drum('snare', BACKBEAT, 0.45);
    // Even hits are louder than odd ones. The hat goes through eachSwung because the pattern
    // strings have no place for swing.
    bar.eachSwung(0.06, (time, k) => drumHit('hat', c, dry, time, k % 2 ? 0.15 : 0.25));
  },
  edm(bar) {
    const { context: c, dry, low, wet, bass, upper } = bar;
    // The last of every eight bars: 7, 15, 23, counted from zero.
    const isFill = bar.index % 8 === 7;
    // The last argument is the cutoff: the intro sounds muffled at 1200, the rest open at 4200.
    supersawStab(c, wet, bar.start, 0.98 * bar.length, octaveUp(upper), 0.022, bar.isIntro ? 1200 : 4200);
    if (!bar.isLast) {
      // The kick makes room in a fill bar for the snare roll at the end of this part; bass, hat
      // and clap go on.
      if (!bar.isIntro && !isFill) bar.drum('kick', FOUR, 0.7);
      bar.on([0.5, 1.5, 2.5, 3.5], (time) =>
        bassNote(c, low, time, 0.4 * bar.beat, bass - 12, 0.24, 'sawtooth'),
      );
      bar.drum('hat', OFFBEAT, 0.3);
      if (!bar.isIntro) bar.drum('clap', BACKBEAT, 0.45);
    }
    // A roll that grows louder hit by hit, from 0.12 for k = 0 to 0.12 + 0.025 * 15 = 0.495 for k
    // = 15.
    if (isFill) bar.each(16, (time, k) => drumHit('snare', c, dry, time, 0.12 + 0.025 * k));
  },
  cine(bar) {
    const { context: c, low, wet, chord, bass } = bar;
    // The last argument rises with the section: 900, 1400, 1900.
    padChord(c, wet, bar.start, bar.length, chord, 0.024, 900 + 500 * bar.section);
    bassNote(c, low, bar.start, bar.length, bass - 12, 0.18, 'sine');
    if (bar.since(1)) {
      drumHit('ltom', c, wet, bar.start, 0.7);
      drumHit('ltom', c, wet, bar.at(1.5), 0.5);
      drumHit('htom', c, wet, bar.at(3), 0.4);
    }
    // 1 + (k % 3) gives the chord notes 1, 2, 3, 1 and so leaves out the lowest. They sound two
    // octaves up.
    if (bar.since(2)) bar.each(4, (time, k) => fmBell(c, wet, time, chord[1 + (k % 3)]! + 24, 0.02, 1.4));
  },
  house(bar) {
    const { context: c, low, wet, bass, upper } = bar;
    // In the last bar one stab is left, and the return below it keeps bass and drums out.
    const stabs = bar.isLast ? [0.5] : [0.5, 1.5, 2.75, 3.5];
    bar.on(stabs, (time) => keysChord(c, wet, time, 0.35 * bar.beat, upper, 0.045));
    if (bar.isLast) return;
    bar.drum('ohat', OFFBEAT, 0.22);
    bar.on([0.5, 1.5, 2.5, 3.5], (time) => bassNote(c, low, time, 0.4 * bar.beat, bass - 12, 0.24, 'sawtooth'));
    // The intro has stabs, open hat and bass by now; kick and clap wait until it is over.
    if (bar.isIntro) return;
    bar.drum('kick', FOUR, 0.75);
    bar.drum('clap', BACKBEAT, 0.4);
  },
  acoustic(bar) {
    const { context: c, low, wet, chord, bass } = bar;
    // Pairs of a beat and whether the hand moves up. The constant assertion keeps them as pairs of
    // a number and a boolean, which the loop takes apart.
    const strums = [
      [0, false],
      [1, false],
      [1.5, true],
      [2.5, true],
      [3, false],
    ] as const;
    for (const [beat, isUp] of strums) {
      for (const [string, note] of chord.entries()) {
        // A down strum starts with the lowest string: with five notes the delays are 0, 0.018 and
        // so on to 0.072 s. An up strum turns this round: the highest string comes first, after
        // 0.018 s, and the lowest last, after 0.09 s.
        const late = 0.018 * (isUp ? chord.length - string : string);
        pluckNote(c, wet, bar.at(beat) + late, note, 0.045, 0.9, 'triangle');
      }
    }
    // 1.8 beats leave a short gap before the second bass note on beat 2.
    bassNote(c, low, bar.start, 1.8 * bar.beat, bass - 12, 0.16, 'sine');
    bassNote(c, low, bar.at(2), 1.8 * bar.beat, bass - 12, 0.15, 'sine');
    if (!bar.isMain) return;
    bar.drum('kick', 'x.......x.......', 0.35);
    bar.drum('rim', BACKBEAT, 0.5);
  },
  piano(bar) {
    const { context: c, wet, chord, bass, upper } = bar;
    keysChord(c, wet, bar.start, bar.length, [bass - 12], 0.06);
    bar.each(8, (time, k) => {
      // The notes are the chord's 1, 2, 3, 1 and then, an octave higher for k from 4 on, 2, 3, 1,
      // 2. The three-note cycle does not fit the halves of the bar, so the second half is no plain
      // copy.
      keysChord(c, wet, time, 0.9 * bar.beat, [chord[1 + (k % 3)]! + (k > 3 ? 12 : 0)], 0.04);
    });
    if (bar.since(1)) padChord(c, wet, bar.start, bar.length, upper, 0.008, 1400);
  },
  funk(bar) {
    const { context: c, dry, wet, bass, upper } = bar;
    if (!bar.isLast) {
      bar.on([0, 0.75, 1.5, 2, 2.5, 3.25], (time, hit) => {
        // Hits 2 and 5, on beats 1.5 and 3.25, jump up an octave; the others stay on the low note.
        // The numbers are places in the list above, so a new beat in that list moves the jumps.
        pluckNote(c, dry, time, hit === 2 || hit === 5 ? bass : bass - 12, 0.2, 0.22);
      });
      bar.on([0.5, 1.5, 2.5, 3.5], (time) => {
        supersawStab(c, wet, time, 0.18 * bar.beat, octaveUp(upper), 0.02, 3000);
      });
    }
    if (!bar.isMain) return;
    bar.drum('kick', 'x.......x.......', 0.55);
    bar.drum('snare', BACKBEAT, 0.4);
    bar.each(16, (time, k) => drumHit('hat', c, dry, time, k % 2 ? 0.12 : 0.22));
  },
  trap(bar) {
    const { context: c, dry, low, wet, chord, bass, upper } = bar;
    padChord(c, wet, bar.start, bar.length, octaveUp(upper), 0.012, 1800);
    fmBell(c, wet, bar.start, chord[3]! + 12, 0.03, 1.6);
    fmBell(c, wet, bar.at(2), chord[2]! + 12, 0.025, 1.6);
    if (!bar.isLast) {
      subBass(c, low, bar.start, 1.5 * bar.beat, bass - 24, 0.55);
      subBass(c, low, bar.at(2.75), bar.beat, bass - 24, 0.5);
    }
    if (!bar.isMain) return;
    bar.drum('kick', 'x...............', 0.7);
    // Step 11 is beat 2.75, where the second sub bass note starts as well.
    bar.drum('kick', '...........x....', 0.55);
    bar.drum('snare', '........x.......', 0.55);
    bar.drum('clap', '........x.......', 0.35);
    bar.drum('hat', EIGHTHS, 0.2);
    // Only odd bars get the hat roll below.
    if (bar.index % 2 === 0) return;
    // Six hits a twelfth of a beat apart, from beat 3.5 to 3.5 + 5 / 12, about 3.92, so the roll
    // ends just before the next bar.
    for (let i = 0; i < 6; i++) drumHit('hat', c, dry, bar.at(3.5 + i / 12), 0.14);
  },
  ambient(bar) {
    const { context: c, wet, chord } = bar;
    padChord(c, wet, bar.start, bar.length, chord, 0.02, 1300);
    // The beats lie off the grid on purpose of no pulse being heard. The bar's index shifts the
    // notes: bar 0 takes 0, 1, 2 and bar 3 takes 3, 4, 0. The remainder of 5 means that the chord
    // must have five notes.
    bar.on([0.4, 1.77, 3.14], (time, hit) =>
      fmBell(c, wet, time, chord[(bar.index + hit) % 5]! + 24, 0.022, 3),
    );
  },
};
