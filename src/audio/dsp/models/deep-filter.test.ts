import { describe, expect, it } from 'vitest';
import { bluesteinDft } from '../basics/dft';
import { mixed, tone } from '../basics/test-tones';
import { deepFilter, deepFilterTables, type RunDeepFilter } from './deep-filter';

const [BINS, BANDS, FRAME, VOICE] = [481, 32, 960, 96];

/** Bands of equal width, and a window whose overlapping squares add up to one. */
function tables() {
  const file = new Float32Array(2 * BINS * BANDS + FRAME);
  for (let bin = 0; bin < BINS; bin++) {
    // Bin 480 would land in band 32, so the last band takes it as a sixteenth bin.
    const band = Math.min(BANDS - 1, Math.floor(bin / 15));
    file[bin * BANDS + band] = 1 / 15;
    file[BINS * BANDS + band * BINS + bin] = 1;
  }
  for (let i = 0; i < FRAME; i++) file[2 * BINS * BANDS + i] = Math.sin((Math.PI * (i + 0.5)) / FRAME);
  return deepFilterTables(new Uint8Array(file.buffer));
}

/** A model with the same gain for every band, and for the voice the frame itself, times that gain. */
const model =
  (gain: number): RunDeepFilter =>
  async (_, frames) => {
    const coefs = new Float32Array(5 * frames * VOICE * 2);
    // Of five taps only the middle one, index 2, gets a real part; imaginary parts stay zero, so
    // no neighbouring frame mixes in.
    for (let i = 0; i < frames * VOICE; i++) coefs[2 * (2 * frames * VOICE + i)] = gain;
    return { mask: new Float32Array(frames * BANDS).fill(gain), coefs };
  };

describe('noise removal by model', () => {
  it('gives back what the model keeps, in its place', async () => {
    // One tone among the voice's bins, one above them.
    const x = mixed(tone(0.2, 440, 48_000, 0.4), tone(0.2, 9000, 48_000, 0.4));
    // A gain of 1 alone would not show a path that ignores the gain or applies it twice.
    for (const gain of [1, 0.5]) {
      const out = await deepFilter(x, tables(), model(gain));
      expect(out).toHaveLength(x.length);
      expect(Math.max(...out.map((value, i) => Math.abs(value - gain * x[i]!)))).toBeLessThan(1e-5);
    }
  });
});

it('transforms lengths that are no power of two', () => {
  const size = 12;
  const re = Float64Array.from({ length: size }, (_, i) => Math.sin(i * i));
  const im = Float64Array.from({ length: size }, (_, i) => Math.cos(3 * i));
  // Summed before the call below, which overwrites `re` and `im`.
  const expected = Array.from({ length: size }, (_, k) => {
    let [r, i] = [0, 0];
    for (let n = 0; n < size; n++) {
      const angle = (-2 * Math.PI * k * n) / size;
      r += re[n]! * Math.cos(angle) - im[n]! * Math.sin(angle);
      i += re[n]! * Math.sin(angle) + im[n]! * Math.cos(angle);
    }
    return [r, i] as const;
  });
  bluesteinDft(size)(re, im);
  for (const [k, [r, i]] of expected.entries()) {
    expect(re[k]).toBeCloseTo(r, 9);
    expect(im[k]).toBeCloseTo(i, 9);
  }
});
