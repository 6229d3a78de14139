import { expect, test } from 'vitest';
import { shortcutKey } from './shortcut-key';

test.each([
  ['z', 'KeyZ', 'z'],
  ['Z', 'KeyZ', 'z'],
  // Where Latin letters have other places, they count themselves.
  ['z', 'KeyY', 'z'],
  ['ö', 'Semicolon', 'ö'],
  ['я', 'KeyZ', 'z'],
  ['Ζ', 'KeyZ', 'z'],
  ['ز', 'KeyZ', 'z'],
  ['х', 'BracketLeft', '['],
  ['لا', 'KeyB', 'b'],
  ['/', 'KeyQ', '/'],
  ['ArrowUp', 'ArrowUp', 'arrowup'],
  [' ', 'Space', ' '],
])('%s on %s is %s', (key, code, expected) => {
  expect(shortcutKey({ key, code })).toBe(expected);
});
