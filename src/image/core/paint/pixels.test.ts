/*
 * Checks the pixel code on pictures small enough to work out by hand: selecting alike colours,
 * filling a hole, retouching and spacing dabs. `picture` turns rows of letters into RGBA bytes and
 * `letters` turns a found mask back into rows, so the wand's cases can be read as drawings.
 * `fillHole` and `retouchDab` write into the data they are given, so the tests build a new picture
 * or keep a copy to compare with.
 */
import { expect, test } from 'vitest';
import type { Pixels } from '../photo/adjust-pixels';
import { alikePixels } from '../select/alike';
import { fillHole } from './heal';
import { RETOUCH_KINDS, retouchDab } from './retouch';
import { dabsAlong } from './steps';

/** A picture of letters, each with its colour. */
function picture(rows: readonly string[], colours: Record<string, readonly number[]>): Pixels {
  // Rows must be equally long, as the width comes from the first one.
  const data = [...rows.join('')].flatMap((letter) => [...colours[letter]!]);
  return { data: Uint8ClampedArray.from(data), width: rows[0]!.length, height: rows.length };
}

const letters = (found: Uint8Array, width: number) =>
  [...found]
    .map((isFound) => (isFound ? '#' : '.'))
    .join('')
    .match(new RegExp(`.{${width}}`, 'g'));

const COLOURS = { a: [100, 100, 100, 255], b: [104, 100, 100, 255], c: [0, 0, 200, 255], ' ': [0, 0, 0, 0] };
/**
 * `b` differs from `a` by 4 in red alone: tolerance 0 keeps them apart, tolerance 1 joins them.
 */
const ISLANDS = picture(['aac a', 'bccca', 'aaccb'], COLOURS);

test.each([
  ['hangs together', { x: 0.9, y: 0.2, tolerance: 0, connected: true }, ['##...', '.....', '.....']],
  ['anywhere', { x: 0, y: 0, tolerance: 0, connected: false }, ['##..#', '....#', '##...']],
  ['nearly alike', { x: 0, y: 0, tolerance: 1, connected: true }, ['##...', '#....', '##...']],
  ['from beyond the edge', { x: 99, y: -3, tolerance: 1, connected: true }, ['....#', '....#', '....#']],
  ['see-through', { x: 3, y: 0, tolerance: 20, connected: true }, ['...#.', '.....', '.....']],
  ['everything', { x: 2, y: 1, tolerance: 100, connected: true }, ['#####', '#####', '#####']],
])('the wand finds what %s', (_, options, expected) => {
  expect(letters(alikePixels(ISLANDS, options), 5)).toEqual(expected);
});

test('a hole takes the colours around it, and the grain beside it', () => {
  const side = 40;
  // A ramp plus grain of 0 to 16, which averages 8. That is why the result is measured against 68
  // + 2x below.
  const level = (x: number, y: number) => 60 + 2 * x + ((x * 7 + y * 13) % 5) * 4;
  const data = new Uint8ClampedArray(4 * side * side);
  const hole = new Uint8Array(side * side);
  for (let i = 0; i < hole.length; i++) {
    const [x, y] = [i % side, Math.floor(i / side)];
    const isHole = Math.hypot(x - 20, y - 20) < 5;
    hole[i] = isHole ? 1 : 0;
    // The hole starts bright red, about 147 off the ramp at its middle, so a pixel left unfilled
    // breaks the limit of 20.
    data.set(isHole ? [255, 0, 0, 255] : [level(x, y), level(x, y), level(x, y), 255], 4 * i);
  }
  // `slice` copies; a `subarray` would share the bytes and change along with them.
  const before = data.slice();
  fillHole({ data, width: side, height: side }, hole);
  const filled: number[] = [];
  for (let i = 0; i < hole.length; i++) {
    if (!hole[i]) expect(data.subarray(4 * i, 4 * i + 4)).toEqual(before.subarray(4 * i, 4 * i + 4));
    else filled.push(data[4 * i]! - (68 + 2 * (i % side)));
  }
  expect(Math.max(...filled.map(Math.abs))).toBeLessThan(20);
  // As rough as its surroundings, no smear.
  const spread = Math.sqrt(filled.reduce((sum, off) => sum + off * off, 0) / filled.length);
  // The grain itself strays by about 5.7 (the root of 32), while a smooth fill would come near 0.
  expect(spread).toBeGreaterThan(3);
});

test('nothing around a hole leaves it as it is', () => {
  const all = picture(['ac', 'ca'], COLOURS);
  fillHole(all, new Uint8Array(4).fill(1));
  expect(all).toEqual(picture(['ac', 'ca'], COLOURS));
});

test.each([
  ['dodge', [147, 105, 217, 255]],
  ['burn', [70, 28, 140, 255]],
  ['sat', [112, 22, 255, 255]],
  ['desat', [82, 67, 107, 255]],
  ['whiten', [132, 89, 204, 255]],
])('retouching with "%s" changes the middle most and nothing beyond the brush', (kind, expected) => {
  const photo = picture(['ppppp', 'ppppp', 'ppppp', 'ppppp', 'ppppp'], { p: [100, 40, 200, 255] });
  // At the middle `v` is 1 * 0.5, so "burn" gives 100 * (1 - 0.5 * 0.6) = 70.
  retouchDab(photo, { x: 2, y: 2, radius: 2, kind, strength: 1 });
  const at = (x: number, y: number) => [...photo.data.subarray(4 * (5 * y + x), 4 * (5 * y + x) + 4)];
  for (const [i, byte] of at(2, 2).entries()) expect(Math.abs(byte - expected[i]!)).toBeLessThanOrEqual(1);
  expect(at(4, 4)).toEqual([100, 40, 200, 255]);
  // Exactly on the brush's edge: the pixel is visited, but `v` is 0 there.
  expect(at(0, 2)).toEqual([100, 40, 200, 255]);
});

// Radius 3 works at full size, radius 100 on a picture made 3 times smaller, so both ways of
// reading soft colours are run.
test.each([3, 100])('blur takes contrast away and sharpen adds some, with a radius of %s', (radius) => {
  const side = 2 * radius + 1;
  const contrast = (kind: string) => {
    const data = new Uint8ClampedArray(4 * side * side).fill(255);
    for (let i = 0; i < side * side; i++) data.fill((i % side) % 2 ? 140 : 100, 4 * i, 4 * i + 3);
    retouchDab({ data, width: side, height: side }, { x: radius, y: radius, radius, kind, strength: 0.5 });
    const middle = 4 * (radius * side + radius);
    return Math.abs(data[middle]! - data[middle + 4]!);
  };
  // The stripes start 40 apart. With radius 3, blur brings them to about 25 and sharpen to about
  // 55.
  expect(contrast('blur')).toBeLessThan(32);
  expect(contrast('smudge')).toBe(contrast('blur'));
  expect(contrast('sharpen')).toBeGreaterThan(48);
  expect(RETOUCH_KINDS).toHaveLength(8);
});

test('a slow hand leaves as many dabs as a quick one', () => {
  const slow = dabsAlong(10);
  const quick = dabsAlong(10);
  // Steps of 3 are too short for a dab: the second one comes at x = 12, is placed at 10, and the
  // other 2 count for the next.
  const one = Array.from({ length: 31 }, (_, i) => slow(3 * i, 0)).flat();
  expect(one.map(([x]) => Math.round(x))).toEqual([0, 10, 20, 30, 40, 50, 60, 70, 80, 90]);
  expect([...quick(0, 0), ...quick(90, 0)]).toHaveLength(10);
});
