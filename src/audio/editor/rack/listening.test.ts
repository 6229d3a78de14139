/*
 * Checks which stretch previewWindow picks from a 60-second clip at 100 samples a second; the
 * table is in seconds, so cursor, selection and expected ends are multiplied by 100.
 */
import { expect, test } from 'vitest';
import { previewWindow } from './listening';

test.each([
  ['from the cursor on', 20, null, [20, 30]],
  ['as much as there is before the end', 57, null, [50, 60]],
  ['from the beginning for a clip that has just come back, with its cursor at the end', 60, null, [0, 10]],
  ['only the selection', 20, { a: 5, b: 8 }, [5, 8]],
])('an effect is heard %s', (_, cursor, sel, [a, b]) => {
  expect(previewWindow(100, 6000, cursor * 100, sel && { a: sel.a * 100, b: sel.b * 100 })).toEqual({
    a: a! * 100,
    b: b! * 100,
  });
});
