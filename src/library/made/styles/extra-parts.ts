/** How the other nineteen styles are played. */
import { makeFilter } from '../../../audio/dsp';
import { noiseLoop } from '../voices/noise';
import { breakpointGain, drumHit, SILENT, stepPattern } from '../voices/parts';
import {
  brushSwish,
  crashCymbal,
  gatedSnare,
  noiseHit,
  rideCymbal,
  shakerHit,
  sleighBells,
} from '../voices/percussion';
import {
  bass808,
  bassNote,
  brassStab,
  chimeNote,
  chipNote,
  cowbellNote,
  fmBell,
  keysChord,
  logDrum,
  marimbaNote,
  padChord,
  pluckNote,
  powerChord,
  singingBowl,
  stringPad,
  supersawStab,
  toneSweep,
  vibratoLead,
} from '../voices/tones';
import type { Style } from './bar';

const FOUR = 'x...x...x...x...';
/**
 * Steps 0 and 8: beats 0 and 2.
 */
const HALVES = 'x.......x.......';
const BACKBEAT = '....x.......x...';
const OFFBEAT = '..x...x...x...x.';
const EIGHTHS = 'x.x.x.x.x.x.x.x.';

const octaveUp = (notes: readonly number[]) => notes.map((note) => note + 12);

/**
 * These parts follow the rules of the first table. Some also use pump, a further output beside
 * dry, low and wet, and nextBass. Where a tune stands next to a list of steps or beats, hit is the
 * place in that list, so the two must have the same length.
 */
export const EXTRA_PARTS: Readonly<Record<string, Style>> = {
  synthwave(bar) {
    const { context: c, dry, low, wet, pump, bass, upper } = bar;
    supersawStab(c, pump, bar.start, 0.98 * bar.length, upper, 0.018, 2200);
    if (!bar.isLast) {
      bar.each(8, (time, k) => {
        // Even notes are an octave below odd ones, which gives the bass its bounce. At 0.42 of a
        // beat each stops short of the next.
        bassNote(c, low, time, 0.42 * bar.beat, k % 2 ? bass : bass - 12, 0.2, 'sawtooth');
      });
    }
    if (bar.isMain) {
      bar.drum('kick', FOUR, 0.65);
      // The same places as BACKBEAT, but given as beats: this snare is a voice of its own that
      // needs both the dry and the wet output, so bar.drum does not fit.
      bar.on([1, 3], (time) => gatedSnare(c, dry, wet, time, 0.45));
      bar.drum('hat', OFFBEAT, 0.22);
    }
    if (!bar.since(1)) return;
    const tune = [0, 1, 2, 1];
    bar.each(16, (time, k) => pluckNote(c, wet, time, upper[tune[k % 4]!]! + 12, 0.03, 0.18, 'square'));
    // The first of every four bars. The return above keeps the crash out of the early bars, bar 0
    // among them.
    if (bar.index % 4 === 0) crashCymbal(c, wet, bar.start, 0.3);
  },
  future(bar) {
    const { context: c, dry, low, wet, pump, chord, bass, upper } = bar;
    // Sections 1, 3, 5 are drops; 0, 2, 4 build up to them. This one flag sets the sound, the bass
    // level, the drum patterns and the fills below.
    const isDrop = bar.section % 2 === 1;
    // Level and cutoff change together: a drop is both louder and brighter.
    const [level, cutoff] = isDrop ? [0.03, 5200] : [0.016, 1600];
    supersawStab(c, pump, bar.start, 0.95 * bar.length, octaveUp(upper), level, cutoff);
    if (!bar.isLast) bass808(c, low, bar.start, 0.9 * bar.length, bass - 12, undefined, isDrop ? 0.28 : 0.12);
    if (bar.isMain) {
      bar.drum('kick', isDrop ? 'x.....x...x.....' : 'x.......x.......', 0.7);
      bar.drum('snare', '........x.......', 0.6);
      bar.drum('clap', '........x.......', 0.4);
      bar.drum('hat', isDrop ? 'x.x.x.xxx.x.x.xx' : OFFBEAT, 0.18);
    }
    if (isDrop && !bar.isLast) {
      // The second four steps repeat the rhythm of the first four, eight steps later. The notes go
      // round in threes, 1, 2, 3, 1, 2, 3, 1, 2, so the melody differs where the rhythm is the
      // same.
      bar.onSteps([0, 3, 5, 6, 8, 11, 13, 14], (time, hit) => {
        fmBell(c, wet, time, chord[1 + (hit % 3)]! + 24, 0.02, 0.4);
      });
    }
    // Bars 3, 7, 11 of a build-up get a roll that climbs from 0.08 to 0.08 + 0.02 * 15 = 0.38.
    if (!isDrop && bar.index % 4 === 3) {
      bar.each(16, (time, k) => drumHit('snare', c, dry, time, 0.08 + 0.02 * k));
    }
  },
  tropical(bar) {
    const { context: c, dry, low, wet, pump, bass, upper } = bar;
    if (!bar.isLast) {
      // The steps of OFFBEAT, so the marimba answers the kick on the beats. It goes to pump, the
      // bass below to low.
      bar.onSteps([2, 6, 10, 14], (time) => {
        for (const note of upper) marimbaNote(c, pump, time, note + 12, 0.06, 0.4);
      });
      bar.onSteps([0, 3, 6, 10, 12], (time) => bassNote(c, low, time, 0.4 * bar.beat, bass - 12, 0.2, 'sine'));
    }
    if (bar.isMain) {
      bar.drum('kick', FOUR, 0.6);
      bar.drum('clap', BACKBEAT, 0.38);
      bar.each(16, (time, k) => shakerHit(c, dry, time, k % 2 ? 0.05 : 0.09));
    }
    if (!bar.since(2)) return;
    const tune = [0, 1, 2, 1, 0];
    // Five steps for the five entries of the tune. A sixth step without a sixth entry would make
    // the note NaN.
    bar.onSteps([0, 4, 6, 10, 12], (time, hit) => {
      pluckNote(c, wet, time, upper[tune[hit]!]! + 12, 0.04, 0.3, 'triangle');
    });
  },
  chip(bar) {
    const { context: c, dry, chord, bass, upper } = bar;
    if (!bar.isLast) {
      const tune = [0, 1, 2, 1];
      // 0.2 of a beat is a little less than a sixteenth, 0.25, so the notes stay apart.
      bar.each(16, (time, k) => chipNote(c, dry, time, 0.2 * bar.beat, upper[tune[k % 4]!]! + 12, 0.035));
      bar.each(8, (time, k) => {
        chipNote(c, dry, time, 0.425 * bar.beat, k % 2 ? bass : bass - 12, 0.09, 'triangle');
      });
    }
    if (bar.isMain) {
      // This style's drums are bursts of noise, so the pattern strings drive noiseHit and not
      // bar.drum. Steps become beats here: step 12 gives bar.at(3).
      const noise = (pattern: string, length: number, level: number, cutoff: number) =>
        stepPattern(pattern, (step) => noiseHit(c, dry, bar.at(step / 4), length, level, cutoff));
      // The three calls differ in length, level and cutoff: that is what tells low hit, backbeat
      // and hat apart.
      noise(FOUR, 0.05, 0.12, 200);
      noise(BACKBEAT, 0.12, 0.14, 1500);
      noise(OFFBEAT, 0.03, 0.05, 7000);
    }
    if (!bar.since(1)) return;
    const eighths = [2, 1, 2, 3, 2];
    bar.on([0, 1, 1.5, 2, 3], (time, hit) => {
      // The bar's index moves the start of the cycle: bar 0 plays the chord notes 1, 2, 3, 1, 2
      // and bar 1 plays 2, 3, 1, 2, 3. Index 0, the lowest note, is never used.
      const note = chord[1 + ((hit + bar.index) % 3)]! + 24;
      chipNote(c, dry, time, 0.45 * eighths[hit]! * bar.beat, note, 0.025);
    });
  },
  phonk(bar) {
    const { context: c, low, wet, bass, upper } = bar;
    if (!bar.isLast) {
      bass808(c, low, bar.start, 1.5 * bar.beat, bass - 12, undefined, 0.55);
      // This note has a second pitch two semitones above its first. It starts with the kick of
      // step 10 and ends at beat 3.9, before the next bar's bass.
      bass808(c, low, bar.at(2.5), 1.4 * bar.beat, bass - 12, bass - 10, 0.5);
      const tune = [0, 2, 1, 2, 0, 1, 2];
      // The cowbell is held back in section 0 and comes forward from section 1 on.
      const level = bar.section >= 1 ? 0.07 : 0.04;
      bar.onSteps([0, 3, 6, 8, 10, 12, 14], (time, hit) => {
        cowbellNote(c, wet, time, upper[tune[hit]!]! + 12, level);
      });
    }
    if (!bar.isMain) return;
    bar.drum('kick', 'x.....x...x.....', 0.7);
    bar.drum('snare', BACKBEAT, 0.5);
    bar.drum('clap', BACKBEAT, 0.4);
    bar.drum('hat', EIGHTHS, 0.2);
  },
  drill(bar) {
    const { context: c, dry, low, wet, chord, bass, upper } = bar;
    padChord(c, wet, bar.start, bar.length, octaveUp(upper), 0.012, 1500);
    if (!bar.isLast) {
      bass808(c, low, bar.start, 1.6 * bar.beat, bass - 12, bass - 9, 0.5, 0.1);
      // The first bass note is given a second pitch three semitones up, this one a pitch two
      // semitones down. It ends at beat 3.75, so the next bar's first note finds the low end free.
      bass808(c, low, bar.at(2.25), 1.5 * bar.beat, bass - 12, bass - 14, 0.45, 0.1);
    }
    if (bar.isMain) {
      bar.drum('kick', 'x.........x.....', 0.6);
      bar.drum('snare', '........x.......', 0.6);
      bar.drum('clap', '........x.......', 0.3);
      // Hits on steps 0, 3, 6, 8, 11 and 13: groups of 3, 3, 2, 3, 2 and 3 steps, which pull
      // against the beat.
      bar.drum('hat', 'x..x..x.x..x.x..', 0.18);
      // Odd bars get three extra hats at beats 3.5, 3.67 and 3.83. In even bars the count is 0 and
      // the loop does nothing.
      const rolls = bar.index % 2 ? 3 : 0;
      for (let i = 0; i < rolls; i++) drumHit('hat', c, dry, bar.at(3.5 + i / 6), 0.14);
    }
    if (!bar.since(1)) return;
    bar.onSteps([0, 6, 8, 14], (time, hit) => fmBell(c, wet, time, chord[1 + (hit % 3)]! + 12, 0.022, 1.1));
  },
  reggaeton(bar) {
    const { context: c, low, wet, chord, bass, upper } = bar;
    keysChord(c, wet, bar.start, bar.length, upper, 0.03);
    if (!bar.isLast) {
      // The bar's two halves have the same rhythm. The shortest gap is three steps, 0.75 of a
      // beat, so notes of 0.6 do not overlap.
      bar.onSteps([0, 3, 8, 11], (time) => bassNote(c, low, time, 0.6 * bar.beat, bass - 12, 0.22, 'sine'));
    }
    if (bar.isMain) {
      bar.drum('kick', FOUR, 0.7);
      bar.drum('snare', '...x..x....x..x.', 0.42);
      bar.drum('hat', OFFBEAT, 0.18);
      // The rim doubles the snare: both patterns hit steps 3, 6, 11 and 14. Change the two
      // together.
      bar.drum('rim', '...x..x....x..x.', 0.4);
    }
    if (!bar.since(2)) return;
    bar.onSteps([0, 3, 6, 10, 12], (time, hit) => {
      // As in the chip style's tune, the bar's index turns the cycle of chord notes 1, 2 and 3, so
      // neighbouring bars start on different notes.
      pluckNote(c, wet, time, chord[1 + ((hit + bar.index) % 3)]! + 12, 0.04, 0.3, 'triangle');
    });
  },
  afro(bar) {
    const { context: c, dry, wet, chord, bass, upper } = bar;
    // Shared by the plucked chords and the shaker, so that both are late by the same amount and
    // stay together.
    const swing = 0.04;
    if (!bar.isLast) {
      // Even hits play the bass, odd ones the chord's second note. The subtraction stands outside
      // the choice and lowers both by an octave.
      bar.onSteps([0, 6, 10, 14], (time, hit) =>
        logDrum(c, dry, time, (hit % 2 ? chord[1]! : bass) - 12, 0.22),
      );
      bar.eachSwung(swing, (time, k) => {
        // eachSwung goes through the steps of the bar, and this test lets four of them through.
        // That way the chords get the swing, which the onSteps call above does not pass.
        if ([2, 7, 10, 15].includes(k)) {
          for (const note of upper) pluckNote(c, wet, time, note + 12, 0.025, 0.2, 'triangle');
        }
      });
    }
    if (bar.isMain) {
      bar.drum('kick', 'x.....x...x.....', 0.6);
      bar.drum('rim', '...x..x....x....', 0.45);
      bar.drum('clap', BACKBEAT, 0.35);
      // The louder shaker falls on steps 2, 6, 10 and 14, between the beats.
      bar.eachSwung(swing, (time, k) => shakerHit(c, dry, time, k % 4 === 2 ? 0.1 : 0.05));
    }
    if (bar.since(2)) padChord(c, wet, bar.start, bar.length, upper, 0.01, 1600);
  },
  bossa(bar) {
    const { context: c, dry, low, wet, chord, bass, upper } = bar;
    if (!bar.isLast) {
      bar.onSteps([0, 3, 6, 10, 12], (time) => {
        for (const [string, note] of upper.entries()) {
          // The strings follow each other by 0.012 s, a light stroke rather than a block chord.
          pluckNote(c, wet, time + 0.012 * string, note, 0.035, 0.45, 'triangle');
        }
      });
      bar.onSteps([0, 6, 8, 14], (time, hit) => {
        // The notes are root, fifth, fifth, root: seven semitones above the bass for steps 6 and
        // 8. The octave is taken off afterwards for both.
        const note = hit === 1 || hit === 2 ? bass + 7 : bass;
        bassNote(c, low, time, 0.45 * bar.beat, note - 12, 0.2, 'sine');
      });
    }
    if (bar.isMain) {
      bar.drum('rim', 'x..x..x...x..x..', 0.45);
      bar.each(8, (time) => shakerHit(c, dry, time, 0.06));
      bar.drum('kick', HALVES, 0.3);
    }
    if (bar.since(2)) vibratoLead(c, wet, bar.at(1), 2 * bar.beat, chord[3]! + 12, 0.018);
  },
  jazz(bar) {
    const { context: c, dry, low, wet, chord, bass, upper, nextBass } = bar;
    if (!bar.isLast) {
      // The third is brought down an octave when it lies more than 16 semitones above the bass.
      // With a bass of 40, a 59 becomes 47, while a 52 stays.
      const third = chord[1]! - bass > 16 ? chord[1]! - 12 : chord[1]!;
      // A walking bass: root, fifth, third, then the semitone below the next bar's bass, which
      // leads into the new chord. If the chord's second note is not above the bass, bass + 3 takes
      // its place.
      const walk = [bass, bass + 7, third > bass ? third : bass + 3, nextBass - 1];
      bar.each(4, (time, k) => {
        const note = walk[k]!;
        // Notes drop an octave unless that goes below LOWEST_BASS, 34: 46 becomes 34, but 45 would
        // be 33 and stays 45. The constant is declared at the end of the module, which works
        // because the part is not called while the module loads.
        bassNote(c, low, time, 0.8 * bar.beat, note - 12 < LOWEST_BASS ? note : note - 12, 0.22, 'sine');
      });
      const lengths = [0.7, 0.35, 0.5];
      bar.on([0, 1.67, 2.67], (time, hit) => keysChord(c, wet, time, lengths[hit]! * bar.beat, upper, 0.032));
    }
    if (bar.isMain) {
      bar.each(4, (time) => rideCymbal(c, dry, time, 0.14));
      // Softer strokes two thirds of the way through beats 1 and 3: the long and short of swing,
      // which the chords at 1.67 and 2.67 share.
      bar.on([1.67, 3.67], (time) => rideCymbal(c, dry, time, 0.08));
      bar.on([1, 3], (time) => brushSwish(c, dry, time, 0.08));
    }
    if (!bar.since(2)) return;
    const tune = [1, 3, 2, 1];
    // Beat 4 is the first beat of the next bar, so the phrase ends across the bar line.
    bar.on([2, 2.67, 3.33, 4], (time, hit) => {
      keysChord(c, wet, time, 0.5 * bar.beat, [chord[tune[hit]!]! + 12], 0.03);
    });
  },
  rock(bar) {
    const { context: c, dry, low, wet, bass } = bar;
    // Rock ends itself with one held chord. The return is needed, as the eighths below do not ask
    // for the last bar.
    if (bar.isLast) {
      powerChord(c, dry, bar.start, 0.9 * bar.length, bass, 0.05, 7);
      return;
    }
    bar.each(8, (time) => {
      powerChord(c, dry, time, 0.45 * bar.beat, bass, bar.isIntro ? 0.03 : 0.045, 7);
      bassNote(c, low, time, 0.425 * bar.beat, bass - 12, 0.2, 'sawtooth');
    });
    // The intro has guitar and bass alone, and the guitar is softer there: 0.03 against 0.045.
    if (bar.isIntro) return;
    bar.drum('kick', 'x.....x.x.......', 0.7);
    bar.drum('snare', BACKBEAT, 0.6);
    bar.drum('hat', EIGHTHS, 0.2);
    if (bar.index % 4 === 0) crashCymbal(c, wet, bar.start, 0.35);
  },
  corporate(bar) {
    const { context: c, low, wet, bass, upper } = bar;
    // Nothing sounds in the last bar here; the corporate entry in ENDINGS has the closing chord.
    if (bar.isLast) return;
    const keys = [0, 1, 2, 1];
    bar.each(8, (time, k) => keysChord(c, wet, time, 0.45 * bar.beat, [upper[keys[k % 4]!]! + 12], 0.035));
    bassNote(c, low, bar.start, 0.95 * bar.length, bass - 12, 0.18, 'sine');
    // The layers come in two stages: strings and drums after this test, the plucked answer after
    // the next. A layer moved below a test enters later.
    if (!bar.since(1)) return;
    stringPad(c, wet, bar.start, bar.length, upper, 0.012, 2600);
    bar.drum('kick', FOUR, bar.section >= 2 ? 0.55 : 0.35);
    bar.drum('clap', BACKBEAT, 0.35);
    bar.drum('hat', OFFBEAT, 0.18);
    if (!bar.since(2)) return;
    const answer = [2, 1, 0, 1];
    // The beats lie a quarter beat after those of the keys, so the two lines interlock. The answer
    // also runs the other way, 2, 1, 0, 1, and an octave higher.
    bar.on([0.25, 0.75, 1.25, 1.75, 2.25, 2.75, 3.25, 3.75], (time, k) => {
      pluckNote(c, wet, time, upper[answer[k % 4]!]! + 24, 0.025, 0.2, 'triangle');
    });
  },
  kids(bar) {
    const { context: c, low, wet, chord, bass, upper } = bar;
    if (!bar.isLast) {
      bar.on([0, 1, 1.5, 2.5, 3], (time) => {
        for (const [string, note] of upper.entries()) {
          pluckNote(c, wet, time + 0.015 * string, note + 12, 0.03, 0.35, 'triangle');
        }
      });
      bassNote(c, low, bar.start, 1.6 * bar.beat, bass - 12, 0.18, 'sine');
      // bass - 5 is the fifth, bass + 7, an octave down, so the bass goes between root and fifth.
      // Country and xmas use the same step.
      bassNote(c, low, bar.at(2), 1.6 * bar.beat, bass - 5, 0.18, 'sine');
    }
    if (bar.isMain) {
      bar.drum('kick', HALVES, 0.45);
      bar.drum('clap', BACKBEAT, 0.4);
      bar.drum('hat', OFFBEAT, 0.15);
    }
    if (!bar.since(1)) return;
    const tune = [0, 1, 2, 1, 0];
    bar.on([0, 1, 2, 2.5, 3], (time, hit) => chimeNote(c, wet, time, upper[tune[hit]!]! + 24, 0.05, 0.8));
    if (bar.since(3)) vibratoLead(c, wet, bar.start, 1.8 * bar.beat, chord[3]! + 12, 0.02);
  },
  country(bar) {
    const { context: c, dry, low, wet, chord, bass, upper } = bar;
    if (!bar.isLast) {
      const picking = [0, 1, 2, 0];
      bar.each(16, (time, k) => {
        // The fourth note of each group is the first one again, an octave higher: with 60, 64, 67
        // in upper the group is 72, 76, 79, 84, rising all the way.
        pluckNote(c, wet, time, upper[picking[k % 4]!]! + (k % 4 === 3 ? 24 : 12), 0.028, 0.18);
      });
      bar.each(4, (time, k) => bassNote(c, low, time, 0.6 * bar.beat, k % 2 ? bass - 5 : bass - 12, 0.2));
    }
    if (bar.isMain) {
      bar.drum('kick', HALVES, 0.45);
      bar.on([1, 3], (time) => brushSwish(c, dry, time, 0.12, 0.12));
      bar.each(8, (time) => shakerHit(c, dry, time, 0.05));
    }
    // A single high note in a list of its own, held through the bar.
    if (bar.since(2)) stringPad(c, wet, bar.start, bar.length, [chord[3]! + 12], 0.01, 1800);
  },
  romantic(bar) {
    const { context: c, wet, chord, bass, upper } = bar;
    // The piece closes on one long chord played here, and the return keeps the broken chord and
    // the strings out.
    if (bar.isLast) {
      keysChord(c, wet, bar.start, bar.length, chord, 0.05);
      return;
    }
    bar.each(8, (time, k) => {
      // The bar opens on the bass; after it come the chord notes 2, 3, 1, 2 and, an octave up from
      // k = 5, 3, 1, 2.
      const note = (k === 0 ? bass : chord[1 + (k % 3)]!) + (k > 4 ? 12 : 0);
      keysChord(c, wet, time, 0.9 * bar.beat, [note], 0.04);
    });
    // This style grows by bar number and not by section: strings from bar 2, a high note from bar
    // 6.
    if (bar.index >= 2) stringPad(c, wet, bar.start, bar.length, octaveUp(upper), 0.007, 1700);
    if (bar.index >= 6) keysChord(c, wet, bar.at(2), 1.5 * bar.beat, [chord[3]! + 24], 0.03);
  },
  epic(bar) {
    const { context: c, wet, chord, upper } = bar;
    // Each section is brighter than the one before: 1600, 2100, 2600.
    stringPad(c, wet, bar.start, bar.length, chord, 0.016, 1600 + 500 * bar.section);
    if (bar.isMain) {
      // bar.drum is called without an output, so the toms are placed by hand to send them to wet.
      // Steps are divided by four to get beats.
      stepPattern('x..x..x.x..x.x..', (step) => drumHit('ltom', c, wet, bar.at(step / 4), 0.6));
      bar.drum('kick', HALVES, 0.8);
    }
    if (bar.since(1) && bar.index % 2 === 0) {
      // Here low is a list of notes an octave down, not the output of that name in other parts.
      const low = upper.map((note) => note - 12);
      brassStab(c, wet, bar.start, 1.5 * bar.beat, low, 0.03);
    }
    if (bar.since(2)) {
      bar.drum('snare', BACKBEAT, 0.5);
      bar.each(8, (time, k) => {
        stringPad(c, wet, time, 0.4 * bar.beat, [chord[1 + (k % 3)]! + 12], 0.01, 3500);
      });
    }
    // Crash and deep sweep mark the first of every four bars, but not in section 0.
    if (bar.section < 1 || bar.index % 4 !== 0) return;
    crashCymbal(c, wet, bar.start, 0.4);
    toneSweep(c, wet, bar.start, 'sine', 70, 35, 1.4, 0.5, 0.002);
  },
  suspense(bar) {
    const { context: c, dry, wet, bass } = bar;
    // The noise runs through this filter into an envelope and on to dry. Filter and envelope are
    // made anew for the bar.
    const rumble = makeFilter(c, 'lowpass', 220, 2);
    const end = bar.start + bar.length;
    // Up in half a second, level to the end of the bar, then out within 0.3 s. The fade lies over
    // the rise in the next bar, so the rumble does not break off at the bar line.
    rumble.connect(
      breakpointGain(c, dry, [
        [bar.start, SILENT],
        [bar.start + 0.5, 0.25],
        [end, 0.25],
        [end + 0.3, SILENT],
      ]),
    );
    // The noise gets the extra 0.3 s of the fade, and noiseLoop adds 0.05 s of its own, so the
    // source stops after the envelope is down.
    noiseLoop(c, bar.start, bar.length + 0.3, 'brown').connect(rumble);
    // Two notes that rub: a semitone apart in even bars, a whole tone in odd ones.
    const rub = [bass + 12, bass + (bar.index % 2 ? 14 : 13)];
    stringPad(c, wet, bar.start, bar.length, rub, 0.008 + 0.004 * bar.section, 1200);
    if (!bar.isLast) {
      const heart = bar.section >= 1 ? 0.5 : 0.3;
      bar.each(4, (time) => toneSweep(c, dry, time, 'sine', 60, 40, 0.25, heart, 0.002));
    }
    if (bar.since(1)) {
      // Semitones above the bass: two octaves, then a minor third and a tritone on top, whatever
      // the chord is.
      const tune = [24, 27, 30, 27];
      bar.each(8, (time, k) => pluckNote(c, wet, time, bass + tune[k % 4]!, 0.02, 0.25, 'triangle'));
    }
    // The last of every four bars gets a tom and a falling sweep on beat 3, leading into the next
    // four.
    if (bar.index % 4 !== 3) return;
    drumHit('ltom', c, wet, bar.at(3), 0.8);
    toneSweep(c, wet, bar.at(3), 'sawtooth', 300, 40, 1.2, 0.08, 0.005);
  },
  xmas(bar) {
    const { context: c, dry, low, wet, bass, upper } = bar;
    if (!bar.isLast) {
      bar.each(8, (time, k) => sleighBells(c, dry, time, k % 2 ? 0.07 : 0.11));
      bar.each(4, (time, k) => bassNote(c, low, time, 0.7 * bar.beat, k % 2 ? bass - 5 : bass - 12, 0.18));
      bar.on([1, 3], (time) => keysChord(c, wet, time, 0.4 * bar.beat, upper, 0.03));
    }
    if (bar.since(1)) {
      const tune = [2, 2, 2, 1, 0, 1];
      // Six beats for the six entries of the tune, which keeps its shape over any chord because
      // the entries are places in upper.
      bar.on([0, 0.5, 1, 2, 2.5, 3], (time, hit) =>
        chimeNote(c, wet, time, upper[tune[hit]!]! + 24, 0.05, 0.9),
      );
    }
    if (!bar.isMain) return;
    bar.drum('kick', HALVES, 0.4);
    bar.drum('snare', BACKBEAT, 0.25);
  },
  zen(bar) {
    const { context: c, wet, chord } = bar;
    padChord(c, wet, bar.start, bar.length, chord, 0.014, 900);
    // Odd bars strike at beat 1.3, which moves with the tempo; even bars 0.2 s after the start,
    // which does not.
    if (bar.index % 2) singingBowl(c, wet, bar.at(1.3), chord[2]! + 12, 0.03, 6);
    else singingBowl(c, wet, bar.start + 0.2, chord[1]! + 12, 0.04, 7);
    // The noise swells to the middle of the bar and sinks back. It ends at the 0.002 it starts
    // with, so bars join without a step.
    const breath = breakpointGain(c, wet, [
      [bar.start, 0.002],
      [bar.start + bar.length / 2, 0.012],
      [bar.start + bar.length, 0.002],
    ]);
    noiseLoop(c, bar.start, bar.length, 'pink')
      .connect(makeFilter(c, 'lowpass', 600))
      .connect(breath);
  },
};

/** A double bass has nothing below it. */
const LOWEST_BASS = 34;
