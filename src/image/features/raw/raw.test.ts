/*
 * Checks the RAW helpers on made-up data small enough to work out by hand. Single pixels go
 * through the development, small grids through downscaling and exposure, and hand-built JPEG bytes
 * through the search. No decoder, worker or dialog is started.
 */
import { expect, test } from 'vitest';
import {
  type DecodedRaw,
  developPixels,
  downscaleRaw,
  RAW_DEFAULTS,
  type RawSettings,
  rawAutoExposure,
} from './develop';
import { rawCaption } from './dialog';
import { findJpeg } from './embedded';

const PLAIN: RawSettings = { ev: 0, hi: 0, sh: 0, warm: 0, tint: 0, sat: 0 };

function developed(
  light: readonly [number, number, number],
  change: Partial<RawSettings> = {},
  auto = 0,
): number[] {
  let result: number[] = [];
  developPixels(
    (_, colour) => colour.set(light),
    1,
    { ...PLAIN, ...change },
    (_, ...bytes) => {
      result = bytes;
    },
    auto,
  );
  return result;
}

test('light becomes colour, and each slider does what it says', () => {
  const grey = [0.18, 0.18, 0.18] as const;
  expect(developed(grey)).toEqual([118, 118, 118]);
  // Both are added in the exponent of the gain, so one stop from either doubles the light.
  expect(developed(grey, { ev: 1 })).toEqual(developed(grey, {}, 1));
  expect(developed(grey, { ev: 1 })[0]).toBeGreaterThan(150);
  const [r, g, b] = developed(grey, { warm: 50 }) as [number, number, number];
  expect(r > g && g > b).toBe(true);
  expect(developed([0.4, 0.2, 0.1], { sat: -100 })).toEqual(
    Array(3).fill(developed([0.4, 0.2, 0.1], { sat: -100 })[0]),
  );
  expect(developed([0.01, 0.01, 0.01], { sh: 100 })[0]).toBeGreaterThan(developed([0.01, 0.01, 0.01])[0]!);
  // Lights beyond white keep their differences when they are recovered.
  expect(developed([1.5, 1.5, 1.5])[0]).toBe(255);
  // The knee is at 0.375: 1.5 comes to about 0.90 and 2.5 to about 0.98, where a plain cut would
  // make both white.
  expect(developed([1.5, 1.5, 1.5], { hi: 100 })[0]).toBeLessThan(developed([2.5, 2.5, 2.5], { hi: 100 })[0]!);
  expect(developed([0, 0, 0], RAW_DEFAULTS)).toEqual([0, 0, 0]);
});

test('a smaller copy keeps its light, and a dark photo is brightened', () => {
  const [w, h, ch] = [8, 4, 4];
  // The fourth sample is full, so that reading it as colour would show. Each 2 × 2 block holds two
  // pixels of 2000 and two of 0, hence a mean of 1000.
  const data = Uint16Array.from({ length: w * h * ch }, (_, i) =>
    i % ch === 3 ? 65_535 : Math.floor(i / ch) % 2 ? 2000 : 0,
  );
  const raw: DecodedRaw = { w, h, ch, data, meta: {} };
  const small = downscaleRaw(raw, 4);
  expect([small.w, small.h]).toEqual([4, 2]);
  expect(small.f.every((light) => Math.abs(light - 1000 / 65_535) < 1e-6)).toBe(true);
  expect(downscaleRaw(raw, 900).w).toBe(w);
  // The lights alone would allow 5.9 stops, but the middle limits it to about 4.8, still below the
  // cap of 5.
  expect(rawAutoExposure(small)).toBeCloseTo(Math.log2(0.3 / (1000 / 65_535)) + 0.5, 4);
});

// With power 2 the lights decide: a gain of 0.93 against 1.70 for the middle. With power 1 the
// middle does: 0.85 against 0.92.
test.each([
  ['lights that come near white', 2, 0.92 / 0.995 ** 2],
  ['a middle that stays dark enough', 1, (0.3 / 0.5) * Math.SQRT2],
])('the exposure goes by %s, wherever they stand', (_, power, gain) => {
  const count = 1000;
  // 377 leads to each place once.
  const f = Float32Array.from(
    { length: 3 * count },
    (_, i) => (((377 * Math.floor(i / 3)) % count) / count) ** power,
  );
  expect(2 ** rawAutoExposure({ w: count, h: 1, f })).toBeCloseTo(gain, 4);
});

test.each([
  [0.008, '1/125 s'],
  [0.5, '1/2 s'],
  // As the decoder tells them.
  [Math.fround(0.4), '0.4 s'],
  [Math.fround(0.8), '0.8 s'],
  [Math.fround(1.3), '1.3 s'],
  [30, '30 s'],
])('an exposure of %d is told as %s', (shutter, text) => {
  expect(rawCaption({ shutter }, 6000, 4000)).toBe(`${text} · 6000 × 4000`);
});

/** Its scan holds a stuffed byte and a restart mark, which don't end it. */
function jpeg(length: number): number[] {
  // The header segment carries 0xff 0xd9 as content: it must be stepped over by its length, or the
  // picture would end there.
  const head = [0xff, 0xd8, 0xff, 0xe0, 0, 4, 0xff, 0xd9, 0xff, 0xda, 0, 2, 1, 0xff, 0, 0xff, 0xd3];
  return [...head, ...Array(length - head.length - 2).fill(7), 0xff, 0xd9];
}

test('the largest picture in the file is found, unless it is a thumbnail', () => {
  const bytes = (...parts: number[][]) => Uint8Array.from(parts.flat());
  // The stray 0xff 0xd8 reads as a start whose first segment runs past the end of the bytes, so
  // the search goes on and finds the real one at 2 + 20,000 + 2.
  expect(findJpeg(bytes([1, 2], jpeg(20_000), [0xff, 0xd8], jpeg(25_000), jpeg(100)))).toEqual([
    20_004, 45_004,
  ]);
  // Canon's CR2 files hold the sensor's own data in the same way, larger than any picture.
  const sensor = jpeg(60_000).with(3, 0xc3);
  expect(findJpeg(bytes(jpeg(20_000), sensor, jpeg(25_000)))).toEqual([80_000, 105_000]);
  expect(findJpeg(bytes(jpeg(19_999), [3]))).toBeNull();
  expect(findJpeg(bytes(jpeg(30_000).slice(0, -2)))).toBeNull();
});
