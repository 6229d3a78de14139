/*
 * Checks how changed sounds and films are fitted back into what held them before. The tests of
 * withNewPart swap a range of a track's samples and look at the trims and the envelope that
 * result. Those of fitPart let it change an item in place and then read its start, in and out. It
 * finds neighbours in the shared VX lists unless it is given others, so these lists are emptied
 * before each test. Samples and times are small numbers, so that each result can be worked out by
 * hand.
 */
import { beforeEach, expect, test } from 'vitest';
import { type MainClip, normItem, type SoundItem, VX } from '../../video/core';
import { withNewPart } from './editors/new-sound';
import { fitPart } from './fit-part';
import { cleanItemName } from './item-file';

const sound = (...samples: number[]) => Float32Array.from(samples);
const values = (ch: readonly Float32Array[]) => ch.map((channel) => [...channel]);

const CLIP = { ch: [sound(1, 2, 3, 4, 5)], len: 5, in: 0, out: 5, offset: 10, env: null };

test('a track gets back the part that was changed: wider and longer, with all around it', async () => {
  const env = [
    [0, -3],
    [2, 0],
    [4, -6],
  ] as const;
  const track = { ...CLIP, in: 1, out: 3, env };
  // Samples 1 to 3 give way to three new ones, so all behind them moves by one: len goes from 5 to
  // 6, out from 3 to 4, and the envelope point at 4 to 5. The mono track becomes stereo, with its
  // old samples on both sides.
  const changed = await withNewPart(track, { a: 1, b: 3 }, [sound(7, 8, 9), sound(-7, -8, -9)]);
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
  const mono = await withNewPart(changed, { a: 1, b: 4 }, [sound(6)]);
  expect(values(mono.ch)).toEqual([
    [1, 6, 4, 5],
    [1, 6, 4, 5],
  ]);
});

// An `out` of 9 is the full length and follows the new end, to 4. An `out` of 3 was trimmed and
// stays. A track that began at 6, behind the new end, keeps the last sample, from 3 to 4.
test('a sound that is sent again stays trimmed, as far as it goes; an end that was not trimmed stays the end', async () => {
  const trims = [
    { in: 0, out: 9, left: [0, 4] },
    { in: 1, out: 3, left: [1, 3] },
    { in: 1, out: 9, left: [1, 4] },
    { in: 2, out: 8, left: [2, 4] },
    { in: 6, out: 8, left: [3, 4] },
  ];
  for (const { left, ...trim } of trims) {
    const track = { ...CLIP, ch: [new Float32Array(9)], len: 9, ...trim };
    const { in: from, out: to } = await withNewPart(track, { a: 0, b: 9 }, [sound(1, 2, 3, 4)]);
    expect([from, to]).toEqual(left);
  }
});

beforeEach(() => {
  Object.assign(VX, { v1: [], ovl: [], audio: [] });
});

const item = (id: number, start: number, from: number, to: number, lane = 0): SoundItem =>
  normItem({ id, mediaId: 1, start, in: from, out: to, lane }, 'audio');

// The old duration is 8 in all rows, so an `out` of 8 means an end that wasn't trimmed. Room is
// counted in timeline seconds and the trims in seconds of the sound: from 2 to a neighbour at 8
// there are 6 s, which at speed 2 hold 12 s of sound. With two neighbours the nearer one counts,
// whatever their order.
test.each<[string, duration: number, item: SoundItem, others: SoundItem[], left: [number, number]]>([
  ['all of it is heard, also when it is longer now', 16, item(1, 2, 0, 8), [], [0, 16]],
  ['or shorter', 5, item(1, 2, 0, 8), [], [0, 5]],
  ['up to what lies behind it', 16, item(1, 2, 0, 8), [item(2, 30, 0, 8), item(3, 12, 0, 8)], [0, 10]],
  ['but not on another lane', 16, item(1, 2, 0, 8), [item(2, 12, 0, 8, 1), item(3, 0, 0, 2)], [0, 16]],
  ['at its own pace', 16, { ...item(1, 2, 0, 8), speed: 2 }, [item(2, 8, 0, 8)], [0, 12]],
  ['a trimmed one stays so', 16, item(1, 2, 1, 4), [], [1, 4]],
  ['but an end that was not trimmed is still the end', 16, item(1, 2, 1, 8), [], [1, 16]],
  ['as far as there is sound', 3, item(1, 2, 1, 4), [], [1, 3]],
])('a new version in the video: %s', (_, duration, changed, others, left) => {
  VX.audio = [changed, ...others];
  fitPart(changed, { kind: 'audio', duration }, 8);
  expect([changed.in, changed.out]).toEqual(left);
});

test('later clips make room for a film that got longer, but not for a compound clip, nor in one', () => {
  const clips = () =>
    [1, 2].map((id) => normItem({ id, mediaId: id, in: 0, out: 6 }, 'v1')) as [MainClip, MainClip];
  const film = { kind: 'video', duration: 9 } as const;
  VX.v1 = clips();
  fitPart(VX.v1[0]!, film, 6);
  expect(VX.v1[0]!.out).toBe(9);
  const [compound, last] = (VX.v1 = clips());
  // With `nest` the first clip keeps its 6 s, since another follows it. The last one has nothing
  // behind it and may grow to 9.
  for (const clip of VX.v1) fitPart(clip, { ...film, nest: '{}' }, 6);
  expect([compound.out, last.out]).toEqual([6, 9]);
  const v1 = clips();
  // Lists of its own in place of VX stand for the inside of a compound clip, where the first clip
  // doesn't push the next one on.
  fitPart(v1[0], film, 6, { v1, ovl: [], audio: [] });
  expect(v1[0].out).toBe(6);
});

test('parts of a narration keep their words when others are cut out of it', () => {
  const pieces = [item(1, 0, 0, 3), item(2, 3, 4, 6), item(3, 5, 5, 10)];
  VX.audio = pieces;
  // What was heard from 3 to 6 s is gone.
  const after = (time: number) => (time > 3 ? Math.max(3, time - 3) : time);
  // Stands in for a search that says where a piece is found in the new sound, or null when it is
  // gone. `lost` is what is missing at the piece's beginning.
  const find = (from: number, to: number) =>
    to > 3 && to <= 6 ? null : { in: after(from), out: after(to), lost: from === 5 ? 1 : 0, regained: 0 };
  const sure = pieces.map((piece) => fitPart(piece, { kind: 'audio', duration: 7 }, 10, VX, find));
  expect(sure).toEqual([true, true, true]);
  // The second piece is left empty, with in and out both at 4. The third lost its first second, so
  // it starts at 6 instead of 5 and its words stay in time.
  expect(pieces.map(({ start, in: from, out }) => [start, from, out])).toEqual([
    [0, 0, 3],
    [3, 4, 4],
    [6, 3, 7],
  ]);
  // Without `find`, nothing tells where a piece trimmed at both ends now lies in a sound of
  // another length, so the answer is false.
  expect(fitPart(item(4, 0, 1, 4), { kind: 'audio', duration: 7 }, 10)).toBe(false);
});

// Two seconds come back at the front, so the start would go from 3 to 1 and `in` from 2 to 0. A
// neighbour that ends at 2.5 leaves room for half a second: start 2.5, in 1.5.
test.each([
  ['earlier', [], 1, 0],
  ['as far as there is room', [item(2, 0, 0, 2.5)], 2.5, 1.5],
])('a sound that gets its beginning back starts %s, and stays in time', (_, others, start, from) => {
  const sound = item(1, 3, 0, 5);
  VX.audio = [...others, sound];
  const find = () => ({ in: 2, out: 7, lost: 0, regained: 2 });
  expect(fitPart(sound, { kind: 'audio', duration: 7 }, 5, VX, find)).toBe(true);
  expect([sound.start, sound.in, sound.out]).toEqual([start, from, 7]);
});

test('any name becomes one that files can have', () => {
  expect(cleanItemName('AC/DC: "Live"?  <2>')).toBe('AC DC Live 2');
  expect(cleanItemName('???')).toBe('Untitled');
  expect(cleanItemName('x'.repeat(100))).toHaveLength(60);
});
