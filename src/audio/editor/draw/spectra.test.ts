/*
 * Sends synthetic sine tones through the spectrogram and the box change and measures what comes
 * out: pixel colours for the one, amplitudes for the other. The expected numbers follow from the
 * level of the tones and the gain alone. The sounds for the box carry BOX_MARGIN more samples at
 * both ends, and each run works on slices, which are copies, so the tests can share them.
 */
import { describe, expect, it } from 'vitest';
import { fractionOfFreq } from './frequencies';
import { BOX_MARGIN, type BoxMode, changeBox } from './spectral-box';
import { FFT_SIZE, SPECTRO_COLOURS, spectrogramTile } from './spectrogram-tile';

const SR = 48_000;

function tone(hz: number, level: number, length: number): Float32Array {
  return Float32Array.from({ length }, (_, i) => level * Math.sin((2 * Math.PI * hz * i) / SR));
}

/** How loud a frequency is in a stretch of samples: the amplitude of its sine. */
function levelOf(samples: Float32Array, hz: number): number {
  // Summing against both a cosine and a sine finds the tone whatever its phase. A sine of
  // amplitude 0.4 adds up to 0.4 * n / 2, hence the doubling at the end.
  let re = 0;
  let im = 0;
  samples.forEach((value, i) => {
    re += value * Math.cos((2 * Math.PI * hz * i) / SR);
    im += value * Math.sin((2 * Math.PI * hz * i) / SR);
  });
  return (2 * Math.hypot(re, im)) / samples.length;
}

it('the spectrogram shows each channel in its own lane, by frequency and level', () => {
  const [columns, rows] = [3, 100];
  const samples = [tone(3000, 0.1, 2 * FFT_SIZE), tone(300, 1, 2 * FFT_SIZE)];
  const pixels = spectrogramTile({ samples, starts: Int32Array.of(0, 512), sr: SR, columns, rows });
  const pixel = (column: number, row: number) => [...pixels.subarray(4 * (row * columns + column))].slice(0, 4);
  const brightness = (column: number, row: number) =>
    pixel(column, row)
      .slice(0, 3)
      .reduce((a, b) => a + b);
  const brightest = (lane: number, column: number) => {
    const all = Array.from({ length: rows }, (_, row) => brightness(column, lane * rows + row));
    return all.indexOf(Math.max(...all)) / rows;
  };
  for (const column of [0, 1]) {
    // One decimal allows a difference below 0.05, which is five of the 100 rows.
    expect(brightest(0, column)).toBeCloseTo(fractionOfFreq(3000, SR), 1);
    expect(brightest(1, column)).toBeCloseTo(fractionOfFreq(300, SR), 1);
  }
  // -20 dB stands at 80 of the 90 dB between the darkest and the brightest colour.
  const row = Math.floor(fractionOfFreq(3000, SR) * rows);
  const near = [...Array(5).keys()].map((i) => pixel(0, row - 2 + i).slice(0, 3));
  expect(near).toContainEqual([...SPECTRO_COLOURS[Math.round((80 / 90) * 255)]!]);
  // Beyond the clip's end there is nothing.
  expect(pixel(2, 10)).toEqual([0, 0, 0, 0]);
});

describe('changing the sound in a box', () => {
  const length = 40 * 512;
  const [a, b] = [8000, 16_000];
  const left = tone(500, 0.4, length + 2 * BOX_MARGIN).map(
    (value, i) => value + 0.4 * Math.sin((2 * Math.PI * 4000 * i) / SR),
  );
  const right = tone(4000, 0.2, length + 2 * BOX_MARGIN);
  const run = (mode: BoxMode, from = 0, to = length) =>
    changeBox({
      ch: [left, right].map((channel) => channel.slice(from, to + 2 * BOX_MARGIN)),
      sr: SR,
      mode,
      band: { lo: 2000, hi: 8000 },
      a: a - from,
      b: b - from,
    });
  // Strength is full from 512 samples inside the selection, and a frame reaches 1024 to either
  // side of its centre, so only full-strength frames touch samples from 1536 on. The 4800 samples
  // left hold whole cycles of both tones, 50 and 400, so neither disturbs the other's reading.
  const inside = (channel: Float32Array) => channel.subarray(a + 1600, b - 1600);

  // -12 dB is a gain of about 0.251, which turns 0.4 into 0.1005; -60 dB is 0.001 and leaves
  // 0.0004.
  it.each([
    ['remove', 0.4, 0.0004, 0.0002],
    ['down', 0.4, 0.1005, 0.0502],
    ['keep', 0.0004, 0.4, 0.2],
  ] as const)('"%s" changes the band and leaves the rest', (mode, below, within, other) => {
    const [one, two] = run(mode);
    expect(levelOf(inside(one!), 500)).toBeCloseTo(below, 3);
    expect(levelOf(inside(one!), 4000)).toBeCloseTo(within, 3);
    expect(levelOf(inside(two!), 4000)).toBeCloseTo(other, 3);
    // Away from the selection every sample is as it was.
    for (const i of [0, 100, a - 2048, b + 2048, length - 1]) {
      // The result has no margins, so its sample i is sample i + BOX_MARGIN of the source.
      expect(one![i]).toBeCloseTo(left[i + BOX_MARGIN]!, 5);
    }
  });

  it('gives the same in pieces as in one go', () => {
    const whole = run('remove')[0]!;
    // The split at 10,240 falls inside the selection and on a multiple of 512, so the frames of
    // both pieces lie where those of the whole do. The second piece sees the selection begin at
    // 8000 - 10,240 = -2240.
    const split = 20 * 512;
    const pieces = [...run('remove', 0, split)[0]!, ...run('remove', split)[0]!];
    expect(pieces.length).toBe(length);
    expect(Math.max(...pieces.map((value, i) => Math.abs(value - whole[i]!)))).toBeLessThan(1e-6);
  });
});
