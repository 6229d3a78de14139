import { expect, test } from 'vitest';
import { aboutLeftOut } from './only-pictures';

test.each([
  [['a.txt'], "“a.txt” isn't a picture and was left out."],
  [['a.txt', 'b.mov', 'c.mp3'], "“a.txt”, “b.mov” and “c.mp3” aren't pictures and were left out."],
  [
    ['a.txt', 'b.mov', 'c.mp3', 'd.mp3'],
    "“a.txt”, “b.mov” and 2 more files aren't pictures and were left out.",
  ],
])('%j', (names, text) => {
  expect(aboutLeftOut(names)).toBe(text);
});
