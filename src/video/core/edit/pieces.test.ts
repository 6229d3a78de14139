import { expect, test } from 'vitest';
import { animationAt, textMotion } from '../render/text-motion';
import { normItem } from '../vx';
import { textPiece } from './pieces';

test('a title that is cut in three fades in and out once, until it gets another animation', () => {
  const title = normItem({ id: 1, text: 'Hello', start: 5, dur: 6, anim: 'fade' }, 'text');
  const [first, rest] = [textPiece(title, 0, 2), textPiece(title, 2, 6)];
  const [second, third] = [textPiece(rest, 0, 1), textPiece(rest, 1, 4)];
  const shown = (item: typeof title, s: number) => textMotion(item.anim, ...animationAt(item, s), 100, 100).a;
  expect([first, second, third].map((item) => [shown(item, 0), shown(item, item.dur)])).toEqual([
    [0, 1],
    [1, 1],
    [1, 0],
  ]);
  expect(shown({ ...second, anim: 'pop' }, 0)).toBe(0);
});
