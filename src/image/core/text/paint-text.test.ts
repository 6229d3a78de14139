import { expect, test } from 'vitest';
import type { TextLayer } from '../types';
import { paintText } from './paint-text';

test.each([
  ['e\u0301t 👨‍👩‍👧 हिंदी 🇫🇷', ['e\u0301', 't', ' ', '👨‍👩‍👧', ' ', 'हिं', 'दी', ' ', '🇫🇷']],
  ['שלום 2.5 Le Cafe\u0301!', ['!', ...'Le Caf', 'e\u0301', ' ', ...'2.5', ' ', 'ם', 'ו', 'ל', 'ש']],
])('on a curve, %s keeps its letters whole and in their order', (text, letters) => {
  const drawn: string[] = [];
  const context = {
    measureText: (letters: string) => ({ width: 10 * letters.length }),
    fillText: (letter: string) => drawn.push(letter),
    ...Object.fromEntries(['save', 'restore', 'translate', 'rotate'].map((name) => [name, () => {}])),
  } as unknown as CanvasRenderingContext2D;
  const layer: TextLayer = {
    ...{ id: 'l1', name: '', type: 'text', x: 0, y: 0, w: 100, h: 50, size: 10, curve: 50 },
    text,
  };
  paintText(context, layer, { scale: 1, full: true });
  expect(drawn).toEqual(letters);
});
