/*
 * Measures what resampling and speed change do to sound: a tone must keep its level and leave
 * nothing else above -90 dB, which `strayLevel` reads from a windowed spectrum. Clicks show that
 * positions hold; the last test covers pitch, length and silence.
 */
import { expect, test } from 'vitest';
import { fftKit } from '../basics/fft';
import { levelAt, noise, tone } from '../basics/test-tones';
import { changeSpeed, resample } from './speed';

/** The level of the loudest thing that is not the tone itself. */
function strayLevel(x: Float32Array, frequency: number, rate: number): number {
  const size = 32_768;
  const re = new Float64Array(size);
  const im = new Float64Array(size);
  // A window whose own sides lie below -90 dB (Blackman and Harris).
  for (let i = 0; i < size; i++) {
    const p = (2 * Math.PI * i) / size;
    // The stretch stops 1000 samples before the end, so `x` needs at least 33,768 samples; the
    // shortest here has 40,000 (2.5 s at 16 kHz).
    re[i] =
      x[x.length - size - 1000 + i]! *
      (0.35875 - 0.48829 * Math.cos(p) + 0.14128 * Math.cos(2 * p) - 0.01168 * Math.cos(3 * p));
  }
  fftKit.makeFFT(size)(re, im);
  const bin = (frequency * size) / rate;
  let worst = 0;
  for (let k = 0; k < size / 2; k++)
    if (Math.abs(k - bin) > 6) worst = Math.max(worst, Math.hypot(re[k]!, im[k]!));
  // A sine of amplitude 1 reads 0 dB, as 0.35875 is the window's mean. The tiny addend makes pure
  // silence -300 dB, not minus infinity.
  return 20 * Math.log10(worst / (0.35875 * (size / 2)) + 1e-15);
}

test.each([
  [44_100, 48_000, [50, 1000, 12_000, 20_000], []],
  [48_000, 44_100, [1000, 20_000], [23_000]],
  [48_000, 16_000, [1000, 7300], [8100, 10_000, 20_000]],
  [96_000, 44_100, [20_000], [24_000, 40_000]],
  [8000, 44_100, [3600], []],
])('from %d to %d Hz tones keep their level and nothing is added', async (from, to, kept, gone) => {
  for (const frequency of kept) {
    const [y] = await resample([tone(2.5, frequency, from, 1)], from, to);
    expect(y).toHaveLength(2.5 * to);
    expect(levelAt(y!, frequency, to, 1000, 2 * to), `${frequency} Hz`).toBeCloseTo(0, 1);
    expect(strayLevel(y!, frequency, to), `beside ${frequency} Hz`).toBeLessThan(-90);
  }
  for (const frequency of gone) {
    const [y] = await resample([tone(2.5, frequency, from, 1)], from, to);
    // At -1000 Hz the skipped bins lie below zero, so every bin counts: a tone above half the new
    // rate must vanish, not fold back.
    expect(strayLevel(y!, -1000, to), `${frequency} Hz`).toBeLessThan(-90);
  }
});

test('a resampled sound stands where it stood, in every channel', async () => {
  const click = (at: number, length: number) => Float32Array.from({ length }, (_, i) => (i === at ? 1 : 0));
  const channels = [click(0, 44_100), click(22_050, 44_100), click(44_099, 44_100)];
  const out = await resample(channels, 44_100, 88_200);
  expect(out.map((channel) => channel.indexOf(Math.max(...channel.subarray(0, 88_200))))).toEqual([
    0, 44_100, 88_198,
  ]);
  expect(await resample(channels, 44_100, 44_100)).toBe(channels);
});

test('played faster, sound gets shorter and higher; a given length is kept to', async () => {
  const x = tone(2, 440);
  const [fast] = await changeSpeed([x], 44_100, 1.5);
  expect(fast).toHaveLength(58_800);
  expect(levelAt(fast!, 660, 44_100, 1000, 50_000)).toBeCloseTo(-6, 1);
  // Seven semitones up is a speed of about 1.498, so 22,050 samples of noise run out near 14,717
  // and silence fills the rest.
  const [octave] = await changeSpeed([noise(0.5)], 44_100, 2 ** (7 / 12), 22_050);
  expect(octave).toHaveLength(22_050);
  expect(octave!.subarray(15_000).every((sample) => Math.abs(sample) < 1e-4)).toBe(true);
});
