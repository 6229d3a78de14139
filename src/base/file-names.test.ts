import { expect, test } from 'vitest';
import { cleanMediaName } from './file-names';

test('a title that is cut for a file name ends in whole letters', () => {
  expect(cleanMediaName(`${'x'.repeat(59)}🎂 with friends`)).toBe('x'.repeat(59));
  expect(cleanMediaName('Happy birthday to you! 🎂'.slice(0, 24))).toBe('Happy birthday to you!');
});
