/*
 * Presses the crop tool and moves once for each row, then compares the box with the expected one,
 * on a page of 400 by 300. A row holds the box before, the ratio, the drag as from x, from y, to
 * x, to y, and the box after.
 */
import { expect, test } from 'vitest';
import { imDraw } from '../operations';
import { IM } from '../state';
import type { StagePoint } from '../tables/tools';
import type { DesignDocument } from '../types';
import { cropTool } from './crop';

imDraw.provide(() => {});

/**
 * Screen and page places are the same here, since the test sets zoom 1 and no offset.
 */
const at = (x: number, y: number) =>
  ({ x, y, sx: x, sy: y, event: { pointerType: 'mouse' } }) as unknown as StagePoint;
const WHOLE = [0, 0, 400, 300];

test.each([
  ['chooses a part of the whole page', WHOLE, null, [300, 200, 100, 50], [100, 50, 200, 150]],
  ['ends where the page does', WHOLE, null, [100, 200, 450, 350], [100, 200, 300, 100]],
  ['keeps the ratio, and ends there too', WHOLE, 1, [100, 200, 350, 250], [100, 200, 100, 100]],
  ['from beside the page begins at its edge', WHOLE, 1, [-50, -20, 100, 100], [0, 0, 100, 100]],
  ['from an edge makes the page smaller or larger', WHOLE, null, [395, 150, 450, 200], [0, 0, 450, 300]],
  [
    'from an edge a little too far ends with the page',
    [50, 0, 100, 300],
    null,
    [150, 150, 409, 150],
    [50, 0, 350, 300],
  ],
  [
    'from an edge keeps a ratio, and ends with the page',
    [100, 50, 100, 100],
    1,
    [200, 100, 390, 100],
    [100, 50, 250, 250],
  ],
  ['from a corner keeps it, too', [100, 50, 100, 100], 1, [100, 50, -90, -90], [50, 0, 150, 150]],
  ['moves a part no further than the page', [50, 0, 300, 300], 1, [200, 150, 390, 20], [100, 0, 300, 300]],
  ['moves a part that was chosen', [100, 50, 200, 150], null, [150, 100, 160, 80], [110, 30, 200, 150]],
  ['beside that part chooses another one', [100, 50, 80, 80], null, [300, 50, 250, 20], [250, 20, 50, 30]],
  ['too short to be one changes nothing', WHOLE, null, [100, 100, 101, 101], WHOLE],
])('a drag %s', (_, [x, y, w, h], ratio, [fromX, fromY, toX, toY], frame) => {
  IM.doc = { w: 400, h: 300 } as DesignDocument;
  Object.assign(IM, { crop: { x, y, w, h }, cropRatio: ratio, z: 1, ox: 0, oy: 0 });
  cropTool.press!(at(fromX!, fromY!))!.move(at(toX!, toY!));
  // Comparing the values as a list relies on every way of making a box keeping the key order x, y,
  // w, h.
  expect(Object.values(IM.crop!)).toEqual(frame);
});
