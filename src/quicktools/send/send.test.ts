import { expect, test } from 'vitest';
import { withUsedPart, withWhole } from './editors/new-sound';
import { cleanItemName } from './item-file';

const sound = (...samples: number[]) => Float32Array.from(samples);
const values = (ch: readonly Float32Array[]) => ch.map((channel) => [...channel]);

test('a track gets back the part that was changed: wider and longer, with all around it', async () => {
  const track = {
    ch: [sound(1, 2, 3, 4, 5)],
    len: 5,
    in: 1,
    out: 3,
    env: [
      [0, -3],
      [2, 0],
      [4, -6],
    ] as const,
  };
  const changed = await withUsedPart(track, [sound(7, 8, 9), sound(-7, -8, -9)]);
  expect(values(changed.ch)).toEqual([
    [1, 7, 8, 9, 4, 5],
    [1, -7, -8, -9, 4, 5],
  ]);
  expect(changed).toMatchObject({
    len: 6,
    in: 1,
    out: 4,
    env: [
      [0, -3],
      [2, 0],
      [5, -6],
    ],
  });
  // Back in mono, it still sounds on both sides.
  const mono = await withUsedPart(changed, [sound(6)]);
  expect(values(mono.ch)).toEqual([
    [1, 6, 4, 5],
    [1, 6, 4, 5],
  ]);
});

test('a sound that is sent again stays trimmed, as far as it goes', () => {
  const ch = [sound(1, 2, 3, 4)];
  const trims = [
    { len: 9, in: 0, out: 9, left: [0, 4] },
    { len: 9, in: 1, out: 3, left: [1, 3] },
    { len: 9, in: 2, out: 8, left: [2, 4] },
    { len: 9, in: 6, out: 8, left: [3, 4] },
  ];
  for (const { left, ...track } of trims) {
    const { in: from, out: to } = withWhole({ ch: [new Float32Array(9)], env: null, ...track }, ch);
    expect([from, to]).toEqual(left);
  }
});

test('any name becomes one that files can have', () => {
  expect(cleanItemName('AC/DC: "Live"?  <2>')).toBe('AC DC Live 2');
  expect(cleanItemName('???')).toBe('Untitled');
  expect(cleanItemName('x'.repeat(100))).toHaveLength(60);
});
