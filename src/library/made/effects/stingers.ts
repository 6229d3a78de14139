/** Short pieces that say what just happened. */
import { makeFilter } from '../../../audio/dsp';
import { colouredSweep } from '../voices/noise';
import { breakpointGain, drumHit, gainEnvelope, inRoom, SILENT, startOsc, tanhShaper } from '../voices/parts';
import { crashCymbal } from '../voices/percussion';
import { brassStab, chimeNote, fmBell, pluckNote, stringPad, supersawStab, toneSweep } from '../voices/tones';
import { filteredNoise, type Recipe } from './filtered-noise';

/**
 * A recipe puts its whole sound into the context at once, at seconds counted from 0, and
 * `renderEffect` starts the rendering only afterwards. What lies more than 0.2 seconds beyond the
 * entry's `len` is cut off, so a recipe that gets longer needs a longer entry.
 */
export const stingers = {
  cash(c, out) {
    for (const at of [0, 0.05, 0.09]) {
      filteredNoise(c, out, at, 0.03, ['bandpass', 2500, 2], [0.001, 0.5, 0, 0.04]);
    }
    fmBell(c, out, 0.18, 100, 0.3, 0.9);
    fmBell(c, out, 0.18, 107, 0.2, 0.9);
  },
  crash: (c, out) => filteredNoise(c, out, 0, 2.8, ['highpass', 4500], [0.002, 0.5, 0, 2.6]),
  drumroll(c, out) {
    // Hits come 0.055 seconds apart and swell from 0.15 to about 0.54; the last one falls at
    // 2.585, just before the kick and the noise at 2.7.
    for (let i = 0; i < 48; i++) drumHit('snare', c, out, 0.055 * i, 0.15 + (0.4 * i) / 48);
    drumHit('kick', c, out, 2.7, 1);
    filteredNoise(c, out, 2.7, 0.7, ['highpass', 4500], [0.002, 0.5, 0, 0.7]);
  },
  tada(c, out) {
    drumHit('snare', c, out, 0, 0.5);
    supersawStab(c, out, 0.12, 1.4, [60, 64, 67, 72], 0.05, 4000);
    fmBell(c, out, 0.12, 84, 0.15, 1.6);
  },
  dundun(c, out) {
    const hall = inRoom(c, out, 2.5, 0.5, 0.4);
    for (const [at, length, upper, bass] of [
      [0, 0.35, [46, 53], 34],
      [0.45, 0.35, [46, 53], 34],
      [0.9, 2, [45, 52, 57], 33],
    ] as const) {
      brassStab(c, hall, at, length, upper, 0.12);
      // The bass goes past the hall, straight to the output, since a long reverb would blur low
      // notes.
      brassStab(c, out, at, length, [bass], 0.12);
    }
    toneSweep(c, out, 0.9, 'sine', 70, 35, 1.6, 0.5, 0.003);
  },
  suspense(c, out) {
    stringPad(c, out, 0, 2.5, [72, 73, 79], 0.06, 3500);
    toneSweep(c, out, 0, 'sine', 55, 40, 3, 0.4, 0.01);
  },
  horror(c, out) {
    const hall = inRoom(c, out, 3, 0.3, 0.6);
    stringPad(c, hall, 0, 0.5, [84, 85, 90, 91], 0.06, 6000);
    filteredNoise(c, hall, 0, 1, ['lowpass', 1500], [0.002, 0.5, 0, 0.9]);
    toneSweep(c, out, 0, 'sine', 90, 25, 2.5, 0.8, 0.002);
  },
  sparkle(c, out) {
    const hall = inRoom(c, out, 2, 0.6, 0.5);
    const steps = [0, 4, 7, 11, 14, 16, 19];
    for (let i = 0; i < 14; i++) {
      // Two runs through the seven steps, the second an octave higher. At `i` = 6 the note is 84 +
      // 19 = 103, at 7 it drops back to 84 + 0 + 12 = 96, and the last one is 115.
      chimeNote(c, hall, 0.06 * i, 84 + steps[i % 7]! + (i < 7 ? 0 : 12), 0.08, 0.7);
    }
    colouredSweep(c, hall, 0, 1, 6000, 12_000, 1, 0.1, { peakAt: 0.2 });
  },
  harp(c, out) {
    const hall = inRoom(c, out, 2, 0.5, 0.4);
    for (const [i, note] of [60, 62, 64, 67, 69, 72, 74, 76, 79, 81, 84, 86, 88, 91].entries()) {
      pluckNote(c, hall, 0.045 * i, note, 0.22, 1.2, 'triangle');
    }
  },
  gong(c, out) {
    for (const [ratio, level] of [
      [1, 1],
      [1.48, 0.5],
      [2.03, 0.4],
      [2.74, 0.3],
      [3.3, 0.2],
    ] as const) {
      const envelope = gainEnvelope(c, out, 0, 0.02, 0.18 * level, 0, 5.5);
      // Two sines 0.7 Hz apart drift in and out of step, so each partial swells about every 1.4
      // seconds. They run for 6 seconds, past the 5.52 of the envelope, so that their stop doesn't
      // click.
      for (const hz of [82 * ratio, 82 * ratio + 0.7]) startOsc(c, 'sine', hz, 0, 6, envelope);
    }
    colouredSweep(c, out, 0, 2.5, 1500, 400, 1, 0.15, { colour: 'pink', peakAt: 0.05 });
  },
  bell(c, out) {
    const tower = inRoom(c, out, 3, 0.4, 0.4);
    for (const [ratio, level] of [
      [0.5, 0.6],
      [1, 1],
      [1.19, 0.6],
      [1.5, 0.4],
      [2, 0.5],
      [2.52, 0.25],
    ] as const) {
      // The partial at 0.5 hums at 165 Hz, an octave below the 330; the one at 1.19 lies a minor
      // third above it, which gives the bell its dark colour.
      startOsc(c, 'sine', 330 * ratio, 0, 4.5, gainEnvelope(c, tower, 0, 0.003, 0.4 * level, 0, 4));
    }
  },
  fanfare(c, out) {
    const hall = inRoom(c, out, 2, 0.5, 0.3);
    for (const [at, length, notes] of [
      [0, 0.15, [60, 64, 67]],
      [0.18, 0.15, [60, 64, 67]],
      [0.36, 0.15, [60, 64, 67]],
      [0.54, 0.5, [65, 69, 72]],
      [1.1, 1.5, [64, 67, 72]],
    ] as const) {
      brassStab(c, hall, at, length, notes, 0.05);
    }
    crashCymbal(c, hall, 1.1, 0.4);
  },
  news(c, out) {
    const hall = inRoom(c, out, 2, 0.5, 0.3);
    for (let i = 0; i < 8; i++) pluckNote(c, hall, 0.12 * i, [62, 69, 74, 69][i % 4]!, 0.08, 0.2);
    brassStab(c, hall, 1, 2, [50, 57, 62, 66], 0.05);
    toneSweep(c, out, 1, 'sine', 70, 40, 1, 0.5, 0.002);
    crashCymbal(c, out, 1, 0.3);
  },
  airhorn(c, out) {
    for (const [at, length] of [
      [0, 0.25],
      [0.32, 0.25],
      [0.64, 1.2],
    ] as const) {
      // All five saws of a blast meet in one shaper, so they distort as a chord and not one by
      // one. The envelope comes last: in front of the shaper it would change the distortion as it
      // fades.
      const drive = tanhShaper(c, 4);
      drive
        .connect(makeFilter(c, 'bandpass', 1500, 0.6))
        .connect(gainEnvelope(c, out, at, 0.01, 0.35, length, 0.08));
      for (const hz of [466, 470, 587, 591, 698]) startOsc(c, 'sawtooth', hz, at, length + 0.1, drive);
    }
  },
  siren(c, out) {
    const filter = makeFilter(c, 'lowpass', 2500);
    filter.connect(
      breakpointGain(c, out, [
        [0, SILENT],
        [0.05, 0.14],
        [2.9, 0.14],
        [3, SILENT],
      ]),
    );
    const { frequency } = startOsc(c, 'sawtooth', 600, 0, 2.95, filter);
    for (const second of [0, 1, 2]) {
      frequency.linearRampToValueAtTime(1300, second + 0.5);
      frequency.linearRampToValueAtTime(600, second + 1);
    }
  },
  applause(c, out) {
    for (let i = 0; i < 260; i++) {
      // The first 200 claps fall within 3.06 seconds, the other 60 within 3.6, so the clapping
      // thins out at the end.
      const at = 3.6 * Math.random() * (i < 200 ? 0.85 : 1);
      // Joins without a step at 3 seconds, where 0.8 / 0.8 is 1; a clap at 3.6 keeps a quarter of
      // its level.
      const fade = at > 3 ? (3.8 - at) / 0.8 : 1;
      const hands = ['bandpass', 1200 + 2500 * Math.random(), 1.2] as const;
      filteredNoise(c, out, at, 0.02, hands, [0.001, (0.12 + 0.15 * Math.random()) * fade, 0, 0.03]);
    }
  },
  fail(c, out) {
    for (const [i, note] of [67, 63, 60, 55].entries()) {
      pluckNote(c, out, 0.25 * i, note, 0.2, i < 3 ? 0.3 : 1, 'square');
    }
  },
} satisfies Record<string, Recipe>;
