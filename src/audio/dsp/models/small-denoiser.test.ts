/*
 * Runs the small model on a window from the middle of a pulsing vowel and mixes its answer half
 * and half with the input. The mix must differ from the input by a level at least 10 lower than
 * the input's own, which an answer out of place would spoil.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { level, mixed, tone } from '../basics/test-tones';
import { excerpt } from '../kernels/window';
import { denoiseWindow, smallDenoiserReach } from './small-denoiser';

afterEach(() => vi.unstubAllGlobals());

test('what the model keeps stays in its place, so that it can be mixed with what was given', async () => {
  // The model asks for a page or a worker.
  vi.stubGlobal('window', globalThis);
  const rate = 48_000;
  // An "ee", which the model takes for a voice.
  const loudness = (frequency: number) =>
    [300, 2300, 3000].reduce((sum, formant) => sum + Math.exp(-(((frequency - formant) / 150) ** 2)), 0);
  const vowel = mixed(
    ...Array.from({ length: 27 }, (_, k) => 130 * (k + 1)).map((frequency) =>
      tone(4, frequency, rate, (0.25 * loudness(frequency)) / Math.sqrt(frequency / 130)),
    ),
  );
  const words = vowel.map((sample, i) => sample * Math.max(0, Math.sin((2 * Math.PI * 2 * i) / rate)));
  // The start lies 100 samples inside a frame, so the window must cope with borders that don't
  // match: its reach is 24000 to 144960.
  const [from, to] = [2 * rate + 100, 3 * rate];
  const half = { sound: excerpt([words], ...smallDenoiserReach(from, to)), from, to, strength: 0.5 };
  const [mix] = await denoiseWindow(half);
  const given = words.subarray(from, to);
  expect(level(mix!.map((sample, i) => sample - given[i]!))).toBeLessThan(level(given) - 10);
});
