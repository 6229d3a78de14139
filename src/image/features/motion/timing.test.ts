/*
 * Checks when the layers of a page come in, where they are at a given second and how long the page
 * shows. Pages are built from one text layer with varying animation settings, and starts and
 * states are compared with worked numbers. No clock runs: the moment and the start are passed in.
 */
import { expect, test } from 'vitest';
import type { DesignLayer, LayerAnimation } from '../../core';
import { animStart, animStateAt, imPageDur, settlesAt } from './timing';

const layer = (anim?: LayerAnimation): DesignLayer => ({
  ...{ type: 'text', id: 'l', name: '', text: 'Hello', size: 20 },
  ...{ x: 0, y: 0, w: 100, h: 20, anim },
});
const rise = () => layer({ in: 'rise' });

test('entrances follow each other, and the page waits for the last one', () => {
  const layers = [rise(), layer(), layer({ loop: 'float' }), rise(), rise()];
  // Only layers with an entrance take a place in the queue, so the still and the looping layer
  // cost no 0.18 s step. The page then lasts 0.36 + 0.7 + 2 = 3.06 s.
  expect(layers.filter((one) => one.anim?.in).map((one) => animStart(layers, one))).toEqual([0, 0.18, 0.36]);
  expect(imPageDur({ layers })).toBeCloseTo(3.06);
});

test('a group comes in as one thing, unless a part of it has an animation of its own', () => {
  const member = (anim: LayerAnimation) => ({ ...layer(anim), group: 'g' });
  const starts = (layers: DesignLayer[]) => layers.map((one) => animStart(layers, one));
  // The written 0.7 s equals the default duration, so both members count as moving alike and share
  // one place.
  expect(starts([rise(), member({ in: 'pop' }), member({ in: 'pop', dur: 0.7 }), rise()])).toEqual([
    0, 0.18, 0.18, 0.36,
  ]);
  expect(starts([member({ in: 'pop' }), member({ in: 'fade' }), rise()])).toEqual([0, 0.18, 0.36]);
});

test.each([
  ['loops only', [layer({ loop: 'rotate' })], undefined, 3],
  ['a late entrance', [layer({ in: 'pop', delay: 6, dur: 1 })], undefined, 9],
  ['a time of its own', [layer({ in: 'pop', delay: 6, dur: 1 })], 1.5, 1.5],
])('a page with %s', (_, layers, dur, seconds) => {
  expect(imPageDur({ layers, dur })).toBe(seconds);
});

test('every entrance begins unseen or apart and ends as the design stands', () => {
  const rest = animStateAt(layer(), 0, 0, 1000);
  for (const kind of ['fade', 'rise', 'drop', 'left', 'right', 'pop', 'zoom', 'spin', 'blur', 'wipe', 'type']) {
    const one = layer({ in: kind, dur: 1, delay: 2 });
    const before = animStateAt(one, 1, 2, 1000);
    expect(before.a * before.wipe * (before.chars ?? 1), kind).toBe(0);
    const after = animStateAt(one, settlesAt(one, 2), 2, 1000);
    // Adding 0 turns -0 into 0, which toEqual tells apart; a drop, for one, ends at -(1 - 1) *
    // side * 0.08 = -0.
    expect({ ...after, dx: after.dx + 0, dy: after.dy + 0, r: after.r + 0 }, kind).toEqual({
      ...rest,
      chars: kind === 'type' ? 1 : null,
    });
  }
});

test('a pop goes beyond its size, and a loop never rests', () => {
  const pop = layer({ in: 'pop', dur: 1 });
  expect(animStateAt(pop, 0.6, 0, 1000).s).toBeGreaterThan(1.02);
  const turning = layer({ loop: 'rotate' });
  expect(animStateAt(turning, 2, 0, 1000).r).toBe(120);
  expect(settlesAt(turning, 0)).toBe(Infinity);
});
