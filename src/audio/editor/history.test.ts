import { expect, test } from 'vitest';
import { stepsOverBudget } from './history';
import type { AudioUndoEntry } from './state';

const step = (ch: Float32Array[]): AudioUndoEntry => ({
  ch,
  sel: null,
  cursor: 0,
  label: '',
  markers: [],
  mnames: {},
});

test('the oldest steps go when memory is short; an array that several steps hold counts once', () => {
  const [shared, now, before, first] = [1, 2, 3, 4].map(() => new Float32Array(250)) as [
    Float32Array,
    Float32Array,
    Float32Array,
    Float32Array,
  ];
  const steps = [step([first, shared]), step([before, shared]), step([now, shared])];
  expect(stepsOverBudget([now, shared], steps, 4000)).toBe(0);
  expect(stepsOverBudget([now, shared], steps, 3000)).toBe(0);
  // The step that goes beyond the budget stays itself.
  expect(stepsOverBudget([now, shared], steps, 2999)).toBe(1);
});
