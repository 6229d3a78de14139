/*
 * Checks the colour helpers and the layout context by themselves, without a canvas, since nothing
 * here measures text. Some expectations are exact values, and others are rules that have to hold
 * for the whole list of base palettes, so a palette added there is tested as well. The draws are
 * compared between fresh contexts, because a context's `R` moves on with each call.
 */
import { expect, it } from 'vitest';
import { BASE_FONT_PAIRS, BASE_PALETTES, type DesignTopic } from '../../../core';
import { accentFill, clearGround, contrast, hexRgb, inkOn, luminance, mixHex, READABLE } from './colours';
import { hashText, layoutContext } from './context';

it('colours are read as they may be written, and mixed', () => {
  expect(hexRgb(' #ABCDEF ')).toEqual([171, 205, 239]);
  expect(hexRgb('#abc')).toEqual([170, 187, 204]);
  expect(hexRgb('rgba(0,0,0,.5)')).toBeNull();
  expect(mixHex('#000', '#ffffff', 0.5)).toBe('#808080');
  // A named colour cannot be mixed, so a veil comes back instead; its luminance counts as 0.5, in
  // the middle.
  expect(mixHex('red', '#ffffff', 0.5)).toBe('rgba(255,255,255,.16)');
  expect([luminance('#fff'), luminance('#000000'), luminance('red')]).toEqual([1, 0, 0.5]);
});

it('quiet words can be read on every ground, and the ink of the accent on all of its gradient', () => {
  for (const palette of BASE_PALETTES) {
    const { bg, mu, ac } = clearGround(palette);
    expect(contrast(mu, bg)).toBeGreaterThanOrEqual(READABLE);
    expect(contrast(inkOn(ac), accentFill(palette, 135))).toBeGreaterThanOrEqual(READABLE);
  }
});

it('chance falls the same way for the same words on the same page', () => {
  // No units leave the starting value as it is. The hash of "a" is above 2^31 and would be
  // negative without the unsigned shift at the end.
  expect([hashText(''), hashText('a')]).toEqual([2_166_136_261, 0xe40c292c]);
  const drawn = (t: string, w = 1080) => {
    const { R } = layoutContext(w, 1350, BASE_PALETTES[2]!, BASE_FONT_PAIRS[0]!, { t } as DesignTopic);
    return [R(), R(), R()];
  };
  expect(drawn('Sale')).toEqual(drawn('Sale'));
  expect(drawn('Sale')).not.toEqual(drawn('Sales'));
  // The width is part of the seed, so a single pixel changes the draws.
  expect(drawn('Sale')).not.toEqual(drawn('Sale', 1081));
  expect(drawn('Sale').every((value) => value >= 0 && value < 1)).toBe(true);
});

// 1080 / 1350 is exactly 0.8, which is not yet "tall". The margin is 0.075 of the shorter side,
// here 81, but 0.1 of it on an "ultra" page: 50 of 500.
it.each([
  [1080, 1350, 'sq', 81],
  [1500, 500, 'ultra', 50],
  [1080, 1920, 'tall', 81],
  [1920, 1080, 'wide', 81],
])('a page of %d × %d is "%s"', (w, h, cls, pad) => {
  const context = layoutContext(w, h, BASE_PALETTES[2]!, BASE_FONT_PAIRS[0]!, { t: '' } as DesignTopic);
  expect(context).toMatchObject({ cls, pad, bgS: '#7c3aed', sk: ['Dancing Script', 700] });
});
