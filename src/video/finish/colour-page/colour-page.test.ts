/*
 * Covers the calculations behind the colour page: the layout of nodes, the key made from a picked
 * colour, the dragging of window handles and the storing of a colour table. The first three pass
 * plain values in and look at what is returned. The last one works through the shared `VX`, which
 * it fills beforehand and reads afterwards.
 */
import { expect, test } from 'vitest';
import { defaultGrade, normItem, VX } from '../../core';
import { newGradeNode } from '../nodes';
import { keyFor } from './key-tab';
import { placeNodes } from './node-graph';
import { useGrade } from './target';
import { draggedWindow } from './window-handles';

test('nodes that work on the same picture stand over each other and are mixed', () => {
  const { columns } = placeNodes([{}, { mode: 'parallel' }, { mode: 'serial' }, { mode: 'layer' }]);
  // Box 0 comes before the four given nodes, so the node at index 0 is box 1. Box 2 is parallel
  // and joins 1, box 3 is serial and begins a column, and box 4 joins it as a layer.
  expect(columns.map(({ boxes }) => boxes.map(({ n }) => n))).toEqual([[0], [1, 2], [3, 4]]);
  expect(columns.map(({ mixer }) => mixer?.title)).toEqual([undefined, 'Parallel mixer', 'Layer mixer']);
  expect(new Set(columns.flatMap(({ boxes }) => boxes.map(({ x, y }) => `${x} ${y}`))).size).toBe(5);
  // One that has nothing to stand beside begins a column.
  expect(placeNodes([{ mode: 'parallel' }]).columns).toHaveLength(2);
});

test('a picked colour becomes a key', () => {
  const { q } = newGradeNode();
  const cases: [[number, number, number], object][] = [
    [[0.5, 0.5, 0.5], { on: true, h: 0, w: 40, ylo: 0.2, yhi: 0.8 }],
    [[1, 0, 0.5], { h: 330, ylo: 0, yhi: 0.55 }],
    [[0, 0.5, 1], { h: 210 }],
    [[1, 1, 1], { ylo: 0.7, yhi: 1 }],
  ];
  // The brightness range reaches 0.3 to both sides but ends at 0 and 1: grey at 0.5 gives 0.2 to
  // 0.8, white 0.7 to 1.
  for (const [colour, key] of cases) expect(keyFor(colour, q)).toMatchObject(key);
  expect(keyFor([1, 0, 0], { ...q, on: true, w: 10 }).w).toBe(30);
});

test('the handles of a window move, size and turn it, also when it is turned', () => {
  const { win } = newGradeNode();
  const at = (more: object) => ({ win: { ...win, ...more }, centre: [0.5, 0.5] as const, aspect: 2 });
  // Pointer positions are measured in picture heights, so at aspect 2 a move of 0.5 to the right
  // is 0.25 of the width. The track point shifts by the same amount.
  expect(draggedWindow('move', at({ trk: [{ t: 0, x: 0.25, y: 0.5 }] }), [1, 0.5], [1.5, 0.25])).toMatchObject({
    x: 0.75,
    y: 0.25,
    trk: [{ t: 0, x: 0.5, y: 0.25 }],
  });
  expect(draggedWindow('width', at({}), [0, 0], [0.2, 0]).w).toBeCloseTo(0.32);
  expect(draggedWindow('width', at({ rot: 90 }), [0, 0], [0, 0.2]).w).toBeCloseTo(0.32);
  expect(draggedWindow('width', at({}), [0, 0], [9, 0]).w).toBe(1.5);
  expect(draggedWindow('height', at({}), [0, 0], [0, 1]).h).toBe(0.02);
  expect(draggedWindow('turn', at({}), [1, 0], [1.5, 0.5]).rot).toBe(90);
  // A quarter turn on top of 170 makes 260, which is expected as 260 - 360 = -100.
  expect(draggedWindow('turn', at({ rot: 170 }), [1, 0], [1.5, 0.5]).rot).toBe(-100);
});

test('a grade brings its own colour table along, though the project has another of that name and size', () => {
  const cube = (value: number) => ({ name: 'Film', n: 2, data: new Uint8Array(32).fill(value), h: null });
  VX.luts = { film: cube(10) };
  VX.v1 = [normItem({ id: 1, mediaId: 1, in: 0, out: 1 }, 'v1')];
  VX.sel = { kind: 'v1', id: 1 };
  const lutAfter = (value: number) => {
    useGrade({ fx: defaultGrade(), nodes: [], cube: cube(value) });
    return VX.luts[VX.v1[0]!.fx.lut!]?.data[0];
  };
  // The first table meets other data under its name and is kept under a new one. The second equals
  // what 'film' holds, so no third name appears.
  expect([lutAfter(200), lutAfter(10)]).toEqual([200, 10]);
  expect(Object.keys(VX.luts)).toHaveLength(2);
});
