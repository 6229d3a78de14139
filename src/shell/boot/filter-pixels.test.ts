/*
 * Checks the filter arithmetic on plain arrays, without a canvas. The colour test sends texts
 * through `parseFilters` into `applyColourFilters`, so both must agree on names and units.
 */
import { expect, test } from 'vitest';
import { applyColourFilters, boxBlur, parseFilters } from './filter-pixels';

test('filter texts are read in every unit', () => {
  const read = (text: string) =>
    parseFilters(text).map(({ name, value }) => [name, Math.round(value * 100) / 100]);
  expect(read('none')).toEqual([]);
  // Only the first number in the brackets counts, hence 0 for the shadow.
  expect(read('blur(10px) brightness(120%) drop-shadow(0 0 4px rgba(0,0,0,.5))')).toEqual([
    ['blur', 10],
    ['brightness', 1.2],
    ['drop-shadow', 0],
  ]);
  expect(read('hue-rotate(.5turn) hue-rotate(3.14159rad) hue-rotate(90deg)').map(([, value]) => value)).toEqual(
    [180, 180, 90],
  );
  // Empty brackets mean no blur, but the full amount for other filters.
  expect(read('blur() saturate()')).toEqual([
    ['blur', 0],
    ['saturate', 1],
  ]);
});

test('colours change as a browser’s own filters change them', () => {
  const filtered = (text: string) => {
    const pixels = new Uint8ClampedArray([200, 100, 50, 255]);
    applyColourFilters(pixels, parseFilters(text));
    return [...pixels];
  };
  // For contrast, 200 becomes 200 * 0.5 + 128 * 0.5 = 164. The clamped array rounds, so half of
  // 255 is stored as 128.
  for (const [text, colour] of [
    ['brightness(1.2) drop-shadow(0 0 9px)', [240, 120, 60, 255]],
    ['contrast(50%)', [164, 114, 89, 255]],
    ['invert(1)', [55, 155, 205, 255]],
    ['opacity(.5)', [200, 100, 50, 128]],
    ['grayscale(1)', [118, 118, 118, 255]],
    ['hue-rotate(0) saturate(1) sepia(0)', [200, 100, 50, 255]],
    ['sepia(1)', [165, 147, 114, 255]],
  ] as const) {
    expect(filtered(text), text).toEqual(colour);
  }
});

test('a blur spreads a dot evenly and keeps its colour', () => {
  const size = 15;
  const pixels = new Uint8ClampedArray(size * size * 4);
  const middle = (7 * size + 7) * 4;
  pixels.set([250, 10, 0, 255], middle);
  // Radius 1 averages three neighbours, and three passes carry the dot three pixels: from 7 as far
  // as 4, not to 3.
  boxBlur(pixels, size, size, 1);
  const alphas = Array.from({ length: size }, (_, x) => pixels[(7 * size + x) * 4 + 3]!);
  expect(alphas).toEqual([...alphas].reverse());
  expect(alphas[7]).toBeLessThan(25);
  expect(alphas[4]).toBeGreaterThan(0);
  expect(alphas[3]).toBe(0);
  // Colours are weighted by opacity and divided by it afterwards, so the faded dot keeps its hue.
  expect([...pixels.slice(middle, middle + 3)]).toEqual([250, 10, 0]);
});
