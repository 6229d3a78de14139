// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { awaitFinger } from './finger';

const touch = (type: string, at: number, clientX: number) => {
  const event = new PointerEvent(type, { pointerId: 1, clientX });
  // An event's timeStamp has no setter, so an own property shadows it.
  Object.defineProperty(event, 'timeStamp', { value: at });
  return event;
};

test.each([
  ['moves on at once', 50, 0],
  ['has rested, though the page hears of it late', 400, 1],
])('a finger that %s', (_, movedAfter, rests) => {
  const wishes = { tap: vi.fn(), rest: vi.fn() };
  const now = performance.now();
  awaitFinger(touch('pointerdown', now, 0), wishes);
  // Moving 40 pixels exceeds STILL_PX. At 400 ms, past REST_MS, the move itself settles as a rest,
  // before any timer runs; at 50 ms it merely forgets the finger.
  window.dispatchEvent(touch('pointermove', now + movedAfter, 40));
  window.dispatchEvent(touch('pointerup', now + movedAfter, 40));
  expect([wishes.rest.mock.calls.length, wishes.tap.mock.calls.length]).toEqual([rests, 0]);
});
