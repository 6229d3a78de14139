/** Clicks, beeps and bells of devices. */
import { makeFilter } from '../../../audio/dsp';
import { colouredSweep } from '../voices/noise';
import { breakpointGain, gainEnvelope, SILENT, startOsc } from '../voices/parts';
import { fmBell, marimbaNote, pluckNote, toneSweep } from '../voices/tones';
import { filteredNoise, type Recipe } from './filtered-noise';

const toggle =
  (first: number, second: number): Recipe =>
  (c, out) => {
    toneSweep(c, out, 0, 'sine', first, first, 0.05, 0.4);
    toneSweep(c, out, 0.06, 'sine', second, second, 0.08, 0.4);
  };

export const interfaces = {
  pop: (c, out) => toneSweep(c, out, 0, 'sine', 900, 180, 0.12, 0.7),
  bubble: (c, out) => toneSweep(c, out, 0, 'sine', 300, 1400, 0.16, 0.5),
  click(c, out) {
    filteredNoise(c, out, 0, 0.02, ['bandpass', 3000, 1.5], [0.0005, 0.8, 0, 0.02]);
    toneSweep(c, out, 0, 'square', 1800, 1800, 0.015, 0.15);
  },
  ding: (c, out) => fmBell(c, out, 0.01, 88, 0.35, 2),
  notify(c, out) {
    fmBell(c, out, 0.01, 83, 0.25, 0.8);
    fmBell(c, out, 0.16, 90, 0.25, 1);
  },
  success(c, out) {
    for (const [i, note] of [72, 76, 79, 84].entries())
      pluckNote(c, out, 0.09 * i, note, 0.25, 0.6, 'triangle');
  },
  wrong(c, out) {
    toneSweep(c, out, 0, 'square', 155, 150, 0.25, 0.18);
    toneSweep(c, out, 0.3, 'square', 115, 108, 0.45, 0.18);
  },
  shutter(c, out) {
    for (const at of [0, 0.11]) {
      filteredNoise(c, out, at, 0.05, ['bandpass', 3800, 1], [0.001, 0.8, 0.005, 0.04]);
    }
  },
  typing(c, out) {
    for (let at = 0.02; at < 2; at += 0.06 + 0.12 * Math.random()) {
      const key = ['bandpass', 2400 + 1600 * Math.random(), 2] as const;
      filteredNoise(c, out, at, 0.02, key, [0.0008, 0.35 + 0.3 * Math.random(), 0, 0.03]);
    }
  },
  'toggle-on': toggle(700, 1050),
  'toggle-off': toggle(1050, 700),
  sent(c, out) {
    colouredSweep(c, out, 0, 0.25, 1500, 6000, 1.5, 0.35, { peakAt: 0.3 });
    toneSweep(c, out, 0.18, 'sine', 1200, 1600, 0.12, 0.3);
  },
  received(c, out) {
    marimbaNote(c, out, 0, 84, 0.4, 0.4);
    marimbaNote(c, out, 0.12, 91, 0.4, 0.6);
  },
  error(c, out) {
    for (const at of [0, 0.22]) {
      const filter = makeFilter(c, 'lowpass', 1200);
      filter.connect(gainEnvelope(c, out, at, 0.005, 0.3, 0.12, 0.04));
      startOsc(c, 'sawtooth', 140, at, 0.2, filter);
    }
  },
  tap(c, out) {
    toneSweep(c, out, 0, 'sine', 520, 380, 0.06, 0.6);
    colouredSweep(c, out, 0, 0.02, 3000, 2000, 1, 0.2, { peakAt: 0.1 });
  },
  like(c, out) {
    marimbaNote(c, out, 0, 76, 0.4, 0.4);
    marimbaNote(c, out, 0.08, 83, 0.4, 0.4);
  },
  mouse(c, out) {
    for (const [at, peak] of [
      [0, 2.6],
      [0.07, 1.6],
    ] as const) {
      filteredNoise(c, out, at, 0.01, ['bandpass', 4200, 3], [0.0003, peak, 0, 0.012]);
    }
  },
  enter(c, out) {
    filteredNoise(c, out, 0, 0.05, ['bandpass', 1800, 1.5], [0.0005, 0.8, 0, 0.05]);
    toneSweep(c, out, 0, 'sine', 200, 120, 0.05, 0.4);
  },
  countdown(c, out) {
    for (const at of [0, 1, 2]) toneSweep(c, out, at, 'sine', 880, 880, 0.15, 0.35);
    toneSweep(c, out, 3, 'sine', 1760, 1760, 0.8, 0.35);
  },
  alarm(c, out) {
    for (let i = 0; i < 16; i++) {
      const at = 0.5 * Math.floor(i / 4) + 0.07 * (i % 4);
      toneSweep(c, out, at, 'square', 2600, 2600, 0.05, 0.2, 0.002);
    }
  },
  vibrate(c, out) {
    for (const at of [0, 0.75]) {
      const filter = makeFilter(c, 'lowpass', 400);
      filter.connect(
        breakpointGain(c, out, [
          [at, SILENT],
          [at + 0.03, 0.45],
          [at + 0.45, 0.45],
          [at + 0.5, SILENT],
        ]),
      );
      startOsc(c, 'sawtooth', 160, at, 0.5, filter);
    }
  },
  bleep(c, out) {
    const level = breakpointGain(c, out, [
      [0, SILENT],
      [0.01, 0.35],
      [0.69, 0.35],
      [0.7, SILENT],
    ]);
    startOsc(c, 'sine', 1000, 0, 0.67, level);
  },
} satisfies Record<string, Recipe>;
