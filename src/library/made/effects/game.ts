/** What small games sound like. */
import { makeFilter, midiToHz } from '../../../audio/dsp';
import { noiseLoop } from '../voices/noise';
import { gainEnvelope, tanhShaper } from '../voices/parts';
import { noiseHit } from '../voices/percussion';
import { chipNote, toneSweep } from '../voices/tones';
import type { Recipe } from './filtered-noise';

export const game = {
  coin(c, out) {
    toneSweep(c, out, 0, 'square', 988, 988, 0.08, 0.15);
    toneSweep(c, out, 0.08, 'square', 1319, 1319, 0.5, 0.15);
  },
  laser: (c, out) => toneSweep(c, out, 0, 'sawtooth', 2400, 120, 0.35, 0.25),
  jump: (c, out) => toneSweep(c, out, 0, 'square', 300, 900, 0.22, 0.45),
  powerup(c, out) {
    for (let i = 0; i < 12; i++) {
      const hz = midiToHz(60 + 2 * i);
      toneSweep(c, out, 0.06 * i, 'square', hz, hz, 0.06, 0.12);
    }
  },
  levelup(c, out) {
    for (const [i, note] of [72, 76, 79, 84, 88].entries()) {
      chipNote(c, out, 0.1 * i, i < 4 ? 0.09 : 0.6, note, 0.14);
    }
  },
  gameover(c, out) {
    for (const [i, note] of [67, 66, 65, 64].entries()) {
      chipNote(c, out, 0.3 * i, i < 3 ? 0.26 : 0.9, note, 0.14, 'triangle');
    }
  },
  pickup(c, out) {
    chipNote(c, out, 0, 0.06, 81, 0.12);
    chipNote(c, out, 0.06, 0.2, 88, 0.12);
  },
  hurt(c, out) {
    toneSweep(c, out, 0, 'square', 400, 80, 0.25, 0.15);
    noiseHit(c, out, 0, 0.15, 0.3, 600);
  },
  boom8(c, out) {
    const filter = makeFilter(c, 'lowpass', 3000);
    filter.frequency.setValueAtTime(3000, 0);
    filter.frequency.exponentialRampToValueAtTime(150, 1);
    noiseLoop(c, 0, 1.1)
      .connect(filter)
      .connect(tanhShaper(c, 6))
      .connect(gainEnvelope(c, out, 0, 0.002, 0.6, 0, 1));
  },
  select(c, out) {
    chipNote(c, out, 0, 0.04, 84, 0.1);
    chipNote(c, out, 0.04, 0.08, 91, 0.1);
  },
  victory(c, out) {
    for (const [at, length, note] of [
      [0, 0.12, 67],
      [0.15, 0.12, 67],
      [0.3, 0.12, 67],
      [0.45, 1.2, 72],
    ] as const) {
      chipNote(c, out, at, length, note, 0.1);
      chipNote(c, out, at, length, note - 12, 0.06, 'triangle');
      chipNote(c, out, at, length, note + 4, 0.05);
    }
  },
} satisfies Record<string, Recipe>;
