/*
 * Checks the change from page points to fractions of a box and back, and the SVG data written from
 * them. One triangle of plain corners serves throughout, with a box 100 wide and 50 high. The last
 * test moves a point outside that box and fits it again under several turns and flips.
 */
import { expect, it } from 'vitest';
import type { PathLayer, PenPoint } from '../../core';
import { boxToPage, imPathFromDoc, pageToBox, pathToSvgData, renormalizePath } from './geometry';

const corner = (x: number, y: number): PenPoint => ({ x, y, ix: x, iy: y, ox: x, oy: y });
const triangle = [corner(10, 20), corner(110, 20), corner(10, 70)];

it('keeps what is drawn as fractions of its box, which has a size even for a dot', () => {
  expect(imPathFromDoc(triangle, true)).toMatchObject({ x: 10, y: 20, w: 100, h: 50 });
  expect(imPathFromDoc([corner(5, 5), corner(5, 5)], false)).toMatchObject({ x: 5, y: 5, w: 1, h: 1 });
});

it('writes a closed path with its way back to the first point', () => {
  const path = imPathFromDoc(triangle, true);
  expect(pathToSvgData(path)).toBe(
    'M-50 -25 C-50 -25 50 -25 50 -25 C50 -25 -50 25 -50 25 C-50 25 -50 -25 -50 -25 Z',
  );
  expect(pathToSvgData({ ...path, pts: path.pts.slice(0, 2) })).toBe('M-50 -25 C-50 -25 50 -25 50 -25');
});

it.each([{ rot: 0 }, { rot: 30 }, { rot: 200, flipX: true }, { rot: -75, flipX: true, flipY: true }])(
  'fits its box to moved points without moving the drawing: %o',
  (placed) => {
    const layer = { type: 'path', id: 'l', name: '', ...imPathFromDoc(triangle, true), ...placed } as PathLayer;
    // Only the anchor moves, to (210, -5) before any turn, while its handles stay at (110, 20).
    // The box must then span 10 to 210 and -5 to 70, hence 200 by 75.
    Object.assign(layer.pts[1]!, { u: 2, v: -0.5 });
    const onPage = () => layer.pts.flatMap(({ u, v }) => boxToPage(layer, u, v));
    const before = onPage();
    renormalizePath(layer);
    for (const [i, at] of onPage().entries()) expect(at).toBeCloseTo(before[i]!, 9);
    expect([layer.w, layer.h]).toEqual([200, 75]);
    const [u, v] = pageToBox(layer, ...boxToPage(layer, 0.2, 0.7));
    expect([u, v]).toEqual([expect.closeTo(0.2), expect.closeTo(0.7)]);
  },
);
