import { expect, test } from 'vitest';
import type { TextLayer } from '../types';
import { keptHeight } from './missing-fonts';

test('a text whose font is missing keeps its height, and grows by the lines that are written', () => {
  const title = { size: 100, lh: 1.2, h: 120 } as TextLayer;
  for (const [standIn, h] of [
    // Two lines with the other letters.
    [240, 120],
    [240, 120],
    [360, 240],
    [120, 120],
  ] as const) {
    title.h = keptHeight(title, standIn);
    expect(title.h).toBe(h);
  }
  // Somebody who has the font writes three more lines.
  title.h = 480;
  expect(keptHeight(title, 600)).toBe(480);
  // Letters of half the size.
  Object.assign(title, { size: 50 });
  expect(keptHeight(title, 300)).toBe(240);
  expect(keptHeight({ ...title, h: 0 }, 240)).toBe(240);
});

test('a text that was never laid out is as high as the letters that stand in', () => {
  expect(keptHeight({ size: 100 } as TextLayer, 240)).toBe(240);
});
