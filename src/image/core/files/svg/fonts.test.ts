/*
 * Checks which font files are picked for a weight, a slope and a text, and that escaped text stays
 * valid XML. A small sheet is parsed once, and the chosen addresses are cut back to their file
 * names for comparison.
 */
import { describe, expect, it } from 'vitest';
import { svgEscape } from './escape';
import { neededRules, readFontRules } from './fonts';

/**
 * The file name repeats weight, style and range, so an address alone tells which rule was taken.
 */
const rule = (weight: string, style: string, range: string) =>
  `/* x */\n@font-face { font-family: 'A'; font-style: ${style}; font-weight: ${weight}; src: url(/f/${weight}-${style}-${range}.woff2) format('woff2'); unicode-range: ${range}; }`;

const LATIN = 'U+0000-00FF';
const SHEET = [
  ...['400', '700', '900'].map((weight) => rule(weight, 'normal', LATIN)),
  rule('400', 'normal', 'U+01??'),
  rule('400', 'italic', LATIN),
].join('\n');

describe('fonts of SVG files', () => {
  const rules = readFontRules(SHEET, 'https://fonts.example/css');
  const files = (weight: number, italic: boolean, text = 'abc') =>
    neededRules(rules, [{ weight, italic }], text).map(({ address }) => /\/f\/(.*)\.woff2/.exec(address)?.[1]);

  // From 600 up the heavier neighbour wins, from 500 down the lighter one. 100 has nothing
  // lighter, so it goes up to 400. The slope is settled before the weight, so 900 italic gets the
  // only italic, 400.
  it.each([
    [800, false, ['900-normal']],
    [600, false, ['700-normal']],
    [500, false, ['400-normal']],
    [100, false, ['400-normal']],
    [900, true, ['400-italic']],
  ])('weight %s, sloped %s is %j', (weight, italic, names) => {
    expect(files(weight, italic)).toEqual(names.map((name) => `${name}-${LATIN}`));
  });

  it('hold the letters of the text, and no others', () => {
    // Ł (U+0141) and ź (U+017A) lie in U+0100 to U+01FF, ó and d in the Latin range.
    expect(files(400, false, 'Łódź')).toHaveLength(2);
    expect(files(400, false, 'Ł')).toEqual(['400-normal-U+01??']);
  });

  it('take the only weight there is, and ranges of weights', () => {
    const [only] = readFontRules('@font-face{src:url("a.woff2");font-weight:200 800}', 'https://a.example/b/c');
    expect(only).toMatchObject({ address: 'https://a.example/b/a.woff2', weights: [200, 800], letters: null });
    expect(neededRules([only!], [{ weight: 900, italic: true }], 'a')).toEqual([only]);
  });
});

it('nothing in a text can end it or break the file', () => {
  expect(svgEscape(`</text><a b='"&\u0000\u000b\ttab`)).toBe('&lt;/text&gt;&lt;a b=&#39;&quot;&amp;\ttab');
});
