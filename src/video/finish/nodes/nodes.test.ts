/*
 * Checks the node code on plain data, without a graphics context: edits to the list, the choice of
 * nodes that run, window paths, the values for the shader, and the reading of malformed input. The
 * selection and the shown matte live in the shared VX, so both are reset before each test, and
 * some tests then set them by hand.
 */
import * as v from 'valibot';
import { beforeEach, expect, test } from 'vitest';
import { type GradeNode, normItem, VX } from '../../core';
import { nodeGroups, nodeValues, workingNodes } from './chain';
import {
  holdWindows,
  insertNode,
  moveNode,
  removeNode,
  selectedNodeIndex,
  shiftPaths,
  showMatte,
} from './edits';
import { defaultNodeName, newGradeNode, nodesSchema, trackedWindowAt, wholeNode } from './model';

const clipWith = (...nodes: GradeNode[]) => normItem({ id: 7, mediaId: 1, in: 0, out: 4, nodes }, 'v1');
const namesOf = (nodes: readonly GradeNode[] = []) => nodes.map(({ name }) => name);

beforeEach(() => {
  Object.assign(VX, { nodeSel: 0, nodeShow: null });
});

test('nodes are added behind the selected one, moved and removed, and the selection goes along', () => {
  const clip = clipWith();
  // The first insert has to cope with a clip that has no list at all.
  delete clip.nodes;
  insertNode(clip, { name: 'a' });
  insertNode(clip, { name: 'c' });
  VX.nodeSel = 1;
  showMatte(clip, true);
  // With 1 selected, the node goes in at place 1, between a and c. The selection becomes 2, and
  // the matte, being on, moves along to place 1.
  insertNode(clip, { name: 'b' });
  expect([namesOf(clip.nodes), VX.nodeSel, VX.nodeShow]).toEqual([['a', 'b', 'c'], 2, { id: 7, n: 1 }]);
  VX.nodeSel = 0;
  insertNode(clip, { name: 'first' });
  // There is no neighbour at place -1, so nothing changes.
  moveNode(clip, 0, -1);
  expect(namesOf(clip.nodes)).toEqual(['first', 'a', 'b', 'c']);
  moveNode(clip, 0, 1);
  expect([namesOf(clip.nodes), VX.nodeSel]).toEqual([['a', 'first', 'b', 'c'], 2]);
  removeNode(clip, 1);
  expect([namesOf(clip.nodes), VX.nodeSel, VX.nodeShow]).toEqual([['a', 'b', 'c'], 1, null]);
  // Taking out the last node removes the property itself, not just its contents.
  for (let i = 0; i < 3; i++) removeNode(clip, 0);
  expect(clip).not.toHaveProperty('nodes');
  VX.nodeSel = 5;
  expect(selectedNodeIndex(clip)).toBe(0);
});

test('only nodes that change the picture run', () => {
  const work = (...nodes: GradeNode[]) => namesOf(workingNodes(clipWith(...nodes), VX));
  const bright = { ex: 1 };
  expect(
    work({ name: 'new' }, { name: 'off', on: false, ...bright }, { name: 'weak', mix: 0, ...bright }),
  ).toEqual([]);
  expect(work({ name: 'a', ...bright }, { name: 'new' }, { name: 'b', con: 1 })).toEqual(['a', 'b']);
  // A parallel node that does nothing still takes its share.
  expect(work({ name: 'a', ...bright }, { name: 'half', mode: 'parallel' })).toEqual(['a', 'half']);
  // The id is that of clipWith's clip; a shown node runs although it changes nothing.
  VX.nodeShow = { id: 7, n: 0 };
  expect(work({ name: 'shown' })).toEqual(['shown']);
  expect(workingNodes(clipWith({ name: 'shown' }), { ...VX, mattes: false })).toEqual([]);
  // A layer at the very start has no group to join, so it begins one; the plain node begins the
  // second.
  const groups = nodeGroups<GradeNode>([{ mode: 'layer' }, { mode: 'parallel' }, {}, { mode: 'layer' }]);
  expect(groups.map(({ length }) => length)).toEqual([2, 2]);
});

test('a window goes along its path, and waits at its ends', () => {
  const trk = [
    { t: 1, x: 0.2, y: 0.4 },
    { t: 3, x: 0.6, y: 0.4 },
    { t: 3, x: 0.8, y: 0 },
  ];
  const at = (t: number) => trackedWindowAt({ x: 0, y: 0, trk }, t);
  expect(at(0)).toEqual([0.2, 0.4]);
  expect(at(2)).toEqual([expect.closeTo(0.4), 0.4]);
  // Two points share 3 s. No point is later than that, so the last one counts.
  expect(at(3)).toEqual([0.8, 0]);
  expect(trackedWindowAt({ x: 0.1, y: 0.9, trk: [] }, 2)).toEqual([0.1, 0.9]);

  // The second half of a clip that was cut at 2 s, then a still of that moment.
  const whole = clipWith({ win: { type: 'circle', trk } }, { name: 'still' });
  // A shallow copy shares its nodes with the whole clip, so shifting must replace records and
  // never write into them. The path now runs from -1 to 1 s, which puts 0 s halfway, at 0.4.
  const half = { ...whole };
  shiftPaths(half, 2);
  const { win } = wholeNode(half.nodes![0]!);
  expect(trackedWindowAt(win, 0)).toEqual([expect.closeTo(0.4), 0.4]);
  expect(whole.nodes![0]!.win!.trk).toEqual(trk);
  holdWindows(half, 0);
  expect(half.nodes![0]!.win).toMatchObject({ x: expect.closeTo(0.4), y: 0.4, trk: null });
});

test('a new node is neutral, and tells what it is for', () => {
  const values = nodeValues(newGradeNode(), 0);
  expect(values).toMatchObject({ lift: [0, 0, 0], gam: [1, 1, 1], gain: [1, 1, 1], offs: [0, 0, 0], mixv: 1 });
  // Hue 0 leans by 1, -0.5 and -0.5. The expected values fit 0.15 of light plus 0.12 of colour:
  // 0.15 + 0.12 = 0.27 and 0.15 - 0.06 = 0.09.
  expect(nodeValues(wholeNode({ lift: 1, shH: 0, shA: 1 }), 0)['lift']).toEqual([
    expect.closeTo(0.27, 3),
    expect.closeTo(0.09, 3),
    expect.closeTo(0.09, 3),
  ]);
  // A window's shape names the node before its key does.
  const names: [GradeNode, string][] = [
    [{}, 'Correction'],
    [{ q: { on: true } }, 'Key'],
    [{ q: { on: true }, win: { type: 'rect' } }, 'Box'],
    [{ win: { type: 'grad', trk: [{ t: 0, x: 0, y: 0 }] } }, 'Gradient (tracked)'],
  ];
  for (const [node, name] of names) expect(defaultNodeName(node)).toBe(name);
});

test("nodes of a stranger's file are read as far as they make sense", () => {
  // Each bad field falls back alone, so x survives beside an unknown shape.
  const read = (node: object) => v.parse(nodesSchema, [node])[0];
  expect(
    read({ mix: 'x', mode: 'evil', win: { type: '__proto__', trk: 3, x: 0.2 }, q: 7, curves: 1 }),
  ).toMatchObject({
    mix: 1,
    mode: undefined,
    win: { type: 'none', trk: null, x: 0.2 },
    q: { on: false },
    curves: undefined,
  });
});
