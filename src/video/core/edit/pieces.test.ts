/*
 * Cuts titles and captions into pieces and changes a clip's pace, then checks that what is seen at
 * a given moment is still the same. Pieces are cut from pieces too, so offsets have to add up over
 * several cuts. The pace changes build on each other within one clip, so their order matters.
 */
import { expect, test } from 'vitest';
import { animationAt, textMotion } from '../render/text-motion';
import { srcTime } from '../time';
import { normItem } from '../vx';
import { changePace } from './pace';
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
  // The cut is remembered for "fade" only, so "pop" starts from its own beginning.
  expect(shown({ ...second, anim: 'pop' }, 0)).toBe(0);
});

test('in the second part of a caption the same word is lit as before', () => {
  const words = ['Hello', 'brave', 'new', 'world'].map((w, i) => ({ w, s: i, e: i + 1 }));
  const caption = normItem({ id: 1, text: 'Hello brave new world', start: 5, dur: 4, words }, 'text');
  // Word starts become -2, -1, 0 and 1; at 0.5 the third is the last that has begun.
  const rest = textPiece(caption, 2, 4);
  const lit = rest.words!.findLastIndex(({ s }) => s <= 0.5);
  // Each is found in the text by the letters before it.
  expect([rest.text, rest.words!.slice(0, lit + 1).map(({ w }) => w)]).toEqual([
    'Hello brave new world',
    ['Hello', 'brave', 'new'],
  ]);
});

test('what follows the picture stays on it when the clip is ramped, faster or plays backwards', () => {
  // Each value is also its distance in source seconds from the clip's start at 2, which the last
  // check relies on.
  const keys = [0, 1, 3].map((t) => ({ t, v: t, e: 'linear' }));
  const clip = normItem({ id: 2, mediaId: 1, in: 2, out: 6 }, 'v1');
  clip.kf = { mx: structuredClone(keys), x: structuredClone(keys) };
  clip.vk = [{ t: 1, v: -6 }];
  const times = () => [clip.kf.mx, clip.kf.x, clip.vk].map((list) => list?.map(({ t }) => t));
  changePace(clip, () => Object.assign(clip, { speed: 2 }));
  expect(times()).toEqual([[0, 0.5, 1.5], [0, 0.5, 1.5], [0.5]]);
  changePace(clip, () => Object.assign(clip, { rev: true }));
  // The picture of source second 3 was at 0.5 and is now at (6 - 3) / 2 = 1.5. `x` keeps its
  // times, being the clip's own movement.
  expect(times()).toEqual([[0.5, 1.5, 2], [0, 0.5, 1.5], [1.5]]);
  expect(clip.kf.mx?.map(({ v }) => v)).toEqual([3, 1, 0]);
  changePace(clip, () => Object.assign(clip, { ramp: { a: 1, b: 3, c: 1 } }));
  for (const { t, v } of clip.kf.mx ?? []) expect(srcTime(clip, t)).toBeCloseTo(2 + v, 2);
});
