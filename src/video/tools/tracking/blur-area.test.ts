// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { mainTrackEnd, normItem, VX } from '../../core';
import { useEmptyProject } from '../../core/test-kit';
import { vBlurArea } from './blur-area';

useEmptyProject();

// Length of the main clip, time of the playhead, expected end. With nothing left to cover, the
// usual five seconds apply.
test.each([
  ['in a long video', 60, 10, 60],
  ['a moment before its end', 60, 59, 60],
  ['before there is any', 0, 0, 5],
])('an area is blurred up to the end: %s', (_, length, from, end) => {
  if (length > 0) VX.v1 = [normItem({ id: 1, mediaId: 1, in: 0, out: length }, 'v1')];
  VX.time = from;
  vBlurArea();
  expect(VX.ovl).toMatchObject([{ start: from, out: end - from, efx: { pix: 0.45 }, mask: { type: 'rect' } }]);
  // One step to undo, and the main track keeps its length.
  expect([VX.undo.length, mainTrackEnd()]).toEqual([1, length]);
});
