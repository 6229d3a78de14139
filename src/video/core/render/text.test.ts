import { expect, test } from 'vitest';
import { stabOffsetAt } from './motion';
import { KEYWORD_PATTERN, wrapLines } from './text-layout';
import { textMotion } from './text-motion';

test('text wraps at spaces, keeps its own line breaks and never breaks a word', () => {
  const surface = { measureText: (text: string) => ({ width: text.length }) as TextMetrics };
  expect(wrapLines(surface, 'one two  three\n\nincomprehensible so', 8)).toEqual([
    'one two',
    'three',
    '',
    'incomprehensible',
    'so',
  ]);
});

test('numbers and strong words are marked, whatever stands around them', () => {
  const marked = ['$1,200', '50%', '“Never!”', 'FREE'].map((word) => KEYWORD_PATTERN.test(word));
  expect(marked).toEqual([true, true, true, true]);
  expect(['nevertheless', 'the', '…'].map((word) => KEYWORD_PATTERN.test(word))).toEqual([false, false, false]);
});

test('a fading text is gone at its very end and whole in between', () => {
  expect([0, 0.15, 1, 2].map((s) => textMotion('fade', s, 2, 100, 100).a)).toEqual([0, 0.5, 1, 0]);
  expect(textMotion('spin', 0, 2, 100, 100)).toMatchObject({ r: -180, a: 0 });
});

test('a steadied clip keeps its first and last offset outside the path', () => {
  const clip = { stab: { on: true, t0: 10, fps: 2, dx: [0, 0.2, 0.4], dy: [0, 0, 0] } };
  expect([0, 10.25, 10.5, 99].map((t) => stabOffsetAt(clip, t)?.x)).toEqual([0, 0.1, 0.2, 0.4]);
  expect(stabOffsetAt({ stab: { ...clip.stab, on: false } }, 10)).toBeNull();
});
