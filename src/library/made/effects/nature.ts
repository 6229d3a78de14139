/** Weather, water, animals and people's bodies. */
import { makeFilter } from '../../../audio/dsp';
import { noiseLoop } from '../voices/noise';
import { breakpointGain, SILENT } from '../voices/parts';
import { toneSweep } from '../voices/tones';
import { filteredNoise, type Recipe } from './filtered-noise';

export const nature = {
  heart(c, out) {
    for (const [at, peak] of [
      [0, 0.8],
      [0.25, 0.6],
      [0.9, 0.8],
      [1.15, 0.6],
    ] as const) {
      toneSweep(c, out, at, 'sine', 70, 40, 0.18, peak);
    }
  },
  rain(c, out) {
    const level = breakpointGain(c, out, [
      [0, SILENT],
      [0.8, 0.35],
      [7.2, 0.35],
      [8, SILENT],
    ]);
    noiseLoop(c, 0, 8, 'pink')
      .connect(makeFilter(c, 'highpass', 800))
      .connect(level);
    for (let i = 0; i < 160; i++) {
      const drop = ['bandpass', 2000 + 4000 * Math.random(), 3] as const;
      const peak = 0.15 + 0.2 * Math.random();
      filteredNoise(c, out, 7.6 * Math.random(), 0.01, drop, [0.0005, peak, 0, 0.012]);
    }
  },
  thunder(c, out) {
    const filter = makeFilter(c, 'lowpass', 1500);
    filter.frequency.setValueAtTime(1500, 0);
    filter.frequency.exponentialRampToValueAtTime(120, 5);
    noiseLoop(c, 0, 6, 'brown')
      .connect(filter)
      .connect(
        breakpointGain(c, out, [
          [0, SILENT],
          [0.05, 0.9],
          [0.4, 0.6],
          [1.2, 0.8],
          [5.8, SILENT],
        ]),
      );
    filteredNoise(c, out, 0, 0.3, ['highpass', 1500], [0.001, 0.4, 0, 0.25]);
  },
  wind(c, out) {
    const filter = makeFilter(c, 'bandpass', 500, 2);
    filter.frequency.setValueAtTime(500, 0);
    for (let second = 1; second <= 8; second++) {
      filter.frequency.linearRampToValueAtTime(350 + 700 * Math.random(), second);
    }
    noiseLoop(c, 0, 8, 'pink')
      .connect(filter)
      .connect(
        breakpointGain(c, out, [
          [0, SILENT],
          [1.5, 0.6],
          [4, 0.4],
          [6, 0.7],
          [8, SILENT],
        ]),
      );
  },
  waves(c, out) {
    const level = breakpointGain(c, out, [
      [0, SILENT],
      ...[0, 3, 6].flatMap((at) => [[at + 1.4, 0.7] as const, [at + 2.9, 0.12] as const]),
      [9, SILENT],
    ]);
    // They hiss when they break.
    const surf = makeFilter(c, 'lowpass', 800);
    surf.frequency.setValueAtTime(800, 0);
    for (const at of [0, 3, 6]) {
      surf.frequency.linearRampToValueAtTime(5000, at + 1.4);
      surf.frequency.linearRampToValueAtTime(800, at + 2.9);
    }
    noiseLoop(c, 0, 9, 'pink')
      .connect(makeFilter(c, 'highpass', 200))
      .connect(surf)
      .connect(level);
  },
  fire(c, out) {
    const level = breakpointGain(c, out, [
      [0, SILENT],
      [0.5, 0.35],
      [7.5, 0.35],
      [8, SILENT],
    ]);
    noiseLoop(c, 0, 8, 'brown')
      .connect(makeFilter(c, 'lowpass', 500))
      .connect(level);
    for (let i = 0; i < 70; i++) {
      const crackle = ['highpass', 1500 + 3000 * Math.random()] as const;
      const peak = 0.2 + 0.5 * Math.random();
      filteredNoise(c, out, 7.7 * Math.random(), 0.006, crackle, [0.0003, peak, 0, 0.008]);
    }
  },
  birds(c, out) {
    for (let call = 0; call < 16; call++) {
      const at = 5.4 * Math.random();
      const hz = 2500 + 2500 * Math.random();
      const chirps = 2 + Math.floor(4 * Math.random());
      for (let i = 0; i < chirps; i++) {
        const from = hz * (1 + 0.2 * Math.random());
        const to = hz * (0.7 + 0.8 * Math.random());
        toneSweep(c, out, at + 0.09 * i, 'sine', from, to, 0.07, 0.08 + 0.08 * Math.random(), 0.005);
      }
    }
  },
  clock(c, out) {
    for (let i = 0; i < 8; i++) {
      const wheel = ['bandpass', i % 2 ? 3200 : 2600, 6] as const;
      filteredNoise(c, out, 0.5 * i, 0.012, wheel, [0.0003, 0.7, 0, 0.02]);
    }
  },
  steps(c, out) {
    for (let i = 0; i < 7; i++) {
      const at = 0.48 * i + 0.03 * Math.random();
      toneSweep(c, out, at, 'sine', 120, 60, 0.06, 0.4);
      filteredNoise(c, out, at, 0.06, ['bandpass', 700, 1], [0.002, 0.35, 0, 0.06], 'pink');
    }
  },
  knock(c, out) {
    for (const at of [0, 0.18, 0.36]) {
      toneSweep(c, out, at, 'sine', 190, 110, 0.09, 0.7);
      filteredNoise(c, out, at, 0.03, ['bandpass', 900, 2], [0.001, 0.35, 0, 0.04]);
    }
  },
  stream(c, out) {
    const level = breakpointGain(c, out, [
      [0, SILENT],
      [0.6, 0.3],
      [7.4, 0.3],
      [8, SILENT],
    ]);
    noiseLoop(c, 0, 8, 'pink')
      .connect(makeFilter(c, 'bandpass', 1800, 0.8))
      .connect(level);
    for (let i = 0; i < 90; i++) {
      const [from, to] = [600 + 900 * Math.random(), 1200 + 1600 * Math.random()];
      toneSweep(c, out, 7.6 * Math.random(), 'sine', from, to, 0.03, 0.04, 0.003);
    }
  },
} satisfies Record<string, Recipe>;
