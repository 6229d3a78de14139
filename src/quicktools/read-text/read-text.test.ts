/*
 * Checks how a browser's language becomes a list to read in, how far a picture is scaled for
 * reading, and how the text is tidied.
 */
import { expect, test } from 'vitest';
import { cleanText, languagesFor, usualLanguage } from './languages';
import { readingScale } from './recognise';

test.each([
  ['pt-BR', ['por', 'eng']],
  ['nl', ['nld', 'eng']],
  ['en-GB', ['eng']],
  ['ja', ['eng']],
])('a browser in %s reads %j at first', (browser, languages) => {
  expect(languagesFor(usualLanguage(browser))).toEqual(languages);
});

// 1800 / 400 would be 4.5 and stops at 3; 6000 × 5000 pixels exceed 24 million, which leaves √(24
// / 30).
test.each([
  [400, 300, 3],
  [1000, 500, 1.8],
  [3000, 2000, 1],
  [6000, 5000, Math.sqrt(0.8)],
])('%i × %i is read in its %f-fold size', (width, height, scale) => {
  expect(readingScale(width, height)).toBeCloseTo(scale, 6);
});

test('texts lose the blanks that nobody sees', () => {
  expect(cleanText('\n One  \nTwo\t\n\n\n\nThree \n')).toBe('One\nTwo\n\nThree');
});
