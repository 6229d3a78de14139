/*
 * Checks the arithmetic behind grading without a graphics context: table parsing, half floats,
 * tone curves, wheel shifts and the decision whether a clip needs the pass. Expected values are
 * mostly written out as numbers, so a change in rounding, clamping or channel order shows up here.
 * The tests share no changing state and can run in any order.
 */
import { expect, test } from 'vitest';
import type { ColourWheels, TimelineClip } from '../types';
import { defaultGrade, defaultKey, VX } from '../vx';
import { parseCube, toHalfFloat } from './cube';
import { curvePts, curvesIdentity, curveTexels } from './curves';
import { needsGrade } from './needs-grade';
import { wheelShift } from './wheels';

/**
 * Red climbs by 1/8 a row, which tells the rows apart, while blue stays at 1.5 to go beyond white.
 */
const cube = (n: number, rows: number, head = `TITLE "x"\r\nLUT_3D_SIZE ${n}`) =>
  [
    head,
    '# made by hand',
    'DOMAIN_MIN 0 0 0',
    ...Array.from({ length: rows }, (_, i) => `${i / 8} 0.5 1.5`),
  ].join('\n');

test('a colour table is read whole, red first, or refused', () => {
  // Three rows come from the helper and the fourth loses its extra 7. The row with a word is
  // skipped, and of the six zero rows four fill the table's eight entries and two are ignored.
  const lut = parseCube(`${cube(2, 3)}\n0.5 0.25 0 7\n1 2 three\n${'0 0 0\n'.repeat(6)}`);
  expect(lut.n).toBe(2);
  // The second row: 0.125 * 255 = 31.875 becomes 32, 127.5 becomes 128, and 1.5 is clamped to 255.
  expect([...lut.data.subarray(4, 8)]).toEqual([32, 128, 255, 255]);
  expect([...lut.data.subarray(12, 16)]).toEqual([128, 64, 0, 255]);
  // Half floats keep what lies above white.
  expect(lut.h?.[2]).toBe(toHalfFloat(1.5));
  // In turn: one row short of 27, no 3D size, an edge above 256, empty text and text that is no
  // table.
  for (const text of [cube(3, 26), cube(0, 8, 'LUT_1D_SIZE 8'), cube(2_000, 8), '', 'RIFF']) {
    expect(() => parseCube(text)).toThrow('Not a 3D .cube LUT');
  }
});

test('half floats are the nearest ones', () => {
  // Besides plain values these cover the largest finite half, overflow to infinity, the smallest
  // step above zero and a value just below 2^-14, where the other rounding path runs.
  const cases: [number, number][] = [
    [0, 0],
    [1, 0x3c00],
    [-2, 0xc000],
    [0.1, 0x2e66],
    [65504, 0x7bff],
    [1e6, 0x7c00],
    [5.9604645e-8, 1],
    [0.00006, 0x03ef],
  ];
  for (const [value, half] of cases) expect([value, toHalfFloat(value)]).toEqual([value, half]);
});

test('a curve runs through its points and never turns back between them', () => {
  // The points are out of order on purpose, as `curvePts` has to sort them.
  const table = curvePts([
    [0.5, 0.8],
    [0, 0],
    [1, 1],
  ]);
  for (let i = 1; i < 256; i++) expect(table[i]! > table[i - 1]!).toBe(true);
  // No sample falls on 0.5: entry 127 is at about 0.498 and entry 128 at 0.502, so they must
  // straddle 0.8.
  expect(table[127]! < 0.8 && table[128]! > 0.8).toBe(true);
  const flat = curvePts([
    [0.2, 0.5],
    [0.6, 0.5],
    [0.61, 1],
  ]);
  // Entry 0 lies before the first point and 255 after the last; entry 100, at 0.39, must stay
  // level despite the steep rise that follows.
  expect([flat[0], flat[100], flat[255]]).toEqual([0.5, 0.5, 1]);
  // The common curve comes first: its 0.8 is what red's curve then turns into its own.
  const texels = curveTexels({
    m: [
      [0, 1],
      [1, 1],
    ],
    r: [
      [0, 0],
      [1, 0.25],
    ],
  });
  expect([...texels.subarray(0, 4)]).toEqual([0.25, 1, 1, 1]);
});

test('a wheel pushed towards red lifts red and lowers the others by as much together', () => {
  const [red, green, blue] = wheelShift({ hi: { x: 1, y: 0, l: 0 } }, 'hi');
  expect([red > 1, green < 1, blue < 1]).toEqual([true, true, true]);
  expect(red + green + blue).toBeCloseTo(3, 5);
  expect(wheelShift(undefined, 'sh')).toEqual([0, 0, 0]);
  // Its brightness alone was moved.
  const bright = { off: { l: 1 } } as unknown as ColourWheels;
  // With x and y absent, the result must still be three equal numbers, not NaN.
  expect(wheelShift(bright, 'off')).toEqual([0.12, 0.12, 0.12]);
});

test('only clips that change anything go through the pass', () => {
  const clip = (change: object = {}) =>
    ({ fx: defaultGrade(), key: defaultKey(), ...change }) as unknown as TimelineClip;
  const fx = (change: object) => clip({ fx: { ...defaultGrade(), ...change } });
  const straight = {
    m: [
      [0, 0],
      [1, 1],
    ] as const,
  };
  const project = { ...VX, luts: { mine: { name: '', n: 2, data: new Uint8Array(32), h: null } } };
  // A node without `on` counts as working; only an explicit false turns it off.
  const cases: [string, TimelineClip, boolean][] = [
    ['plain', clip(), false],
    ['grain', clip({ efx: { grain: 0.1 } }), true],
    ['shake', clip({ efx: { shake: 1 } }), false],
    ['exposure', fx({ exposure: 0.5 }), true],
    ['missing table', fx({ lut: 'other' }), false],
    ['table', fx({ lut: 'mine' }), true],
    ['range without a change', fx({ qw: 40 }), false],
    ['straight curves', fx({ curves: straight }), false],
    ['node', clip({ nodes: [{}] }), true],
    ['node that is off', clip({ nodes: [{ on: false }] }), false],
  ];
  // The name is compared along with the result, so a failure tells which case broke.
  for (const [name, item, needed] of cases) expect([name, needsGrade(item, project)]).toEqual([name, needed]);
  expect(needsGrade(fx({ exposure: 1 }), { ...project, noGrade: true })).toBe(false);
  // `noGrade` drops the grade but not the key, just as `chooseProgram` adds the key step
  // regardless of it.
  expect(needsGrade(clip({ key: { ...defaultKey(), on: true } }), { ...project, noGrade: true })).toBe(true);
  expect(curvesIdentity(undefined)).toBe(true);
});
