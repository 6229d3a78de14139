import { expect, test } from 'vitest';
import type { TextLayer } from '../types';
import { paintText } from './paint-text';

test('a curve keeps together what is one letter to those who read it', () => {
  const drawn: string[] = [];
  const context = {
    measureText: (text: string) => ({ width: 10 * text.length }),
    fillText: (text: string) => drawn.push(text),
    ...Object.fromEntries(['save', 'restore', 'translate', 'rotate'].map((name) => [name, () => {}])),
  } as unknown as CanvasRenderingContext2D;
  const layer: TextLayer = {
    ...{ id: 'l1', name: '', type: 'text', x: 0, y: 0, w: 100, h: 50, size: 10, curve: 50 },
    text: 'e\u0301t 👨‍👩‍👧 हिंदी 🇫🇷',
  };
  paintText(context, layer, { scale: 1, full: true });
  expect(drawn).toEqual(['e\u0301', 't', ' ', '👨‍👩‍👧', ' ', 'हिं', 'दी', ' ', '🇫🇷']);
});
