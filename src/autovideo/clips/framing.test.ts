/*
 * Judges the framing by the part of the picture that stays visible, not by the keyframes
 * themselves. `filmed` makes an analysis with a face where a test wants one, and some tests then
 * replace its skin or motion values. `shown` runs the keyframes through `kfValue` and turns the
 * place into a left and a right edge, as parts of the film's width.
 */
import { expect, test } from 'vitest';
import { kfValue } from '../../video/core';
import { followSubject } from './framing';
import type { ClipAnalysis } from './types';

/** What is looked at so many times a second; `x` says where the face is, or that there is none. */
function filmed(
  dur: number,
  perSecond: number,
  x: (t: number) => number | null,
  cuts: number[] = [],
): ClipAnalysis {
  const t = Array.from({ length: Math.ceil(dur * perSecond) }, (_, i) => i / perSecond);
  const none = t.map(() => 0);
  // A look without a face has the size 0, which is below the least size that counts, so its NaN
  // place isn't used.
  return {
    dur,
    rate: 10,
    w: 1920,
    h: 1080,
    db: new Float32Array(Math.ceil(dur * 10)),
    S: { t, diff: none, motion: none, motX: none, motM: none, skinX: none, skinM: none, cuts },
    cuts,
    faces: { t, x: t.map((at) => x(at) ?? Number.NaN), m: t.map((at) => (x(at) === null ? 0 : 0.02)) },
    words: null,
    speechTried: false,
    timing: {},
  };
}

/** The part of the picture that a 9:16 frame shows at a time of the clip. */
function shown(an: ClipAnalysis, clip: { s: number; e: number }, t: number): [from: number, to: number] {
  // About 3.16, so the frame shows 0.316 of the film's width.
  const wider = 16 / 9 / (9 / 16);
  const x = kfValue({ kf: { x: followSubject(an, clip, '9:16')! } }, 'x', t, 0);
  // Moving the film to the right shows more of its left: a place of 0.79 puts the centre at 0.25.
  const centre = 0.5 - x / wider;
  return [centre - 0.5 / wider, centre + 0.5 / wider];
}

test.each([
  ['seen twice a second', 2],
  ['seen every other second, as in long videos', 0.5],
])('a face that walks through the picture stays in the frame: %s', (_, perSecond) => {
  // The face goes from 0.1 to 0.9 in each shot, much further than the frame is wide, and starts
  // again at the cuts.
  const at = (t: number) => 0.1 + 0.08 * (t % 10);
  const an = filmed(30, perSecond, at, [10, 20]);
  for (let t = 0; t < 10; t += 0.5) {
    const [from, to] = shown(an, { s: 10, e: 20 }, t);
    const face = at(10 + t);
    expect(from, `at ${t}`).toBeLessThan(face - 0.035);
    expect(to, `at ${t}`).toBeGreaterThan(face + 0.035);
  }
});

test('somebody who looks away now and then is followed all the same, whatever has the colour of skin', () => {
  // One look in three has no face. Two thirds still do, more than the 0.3 that makes a shot about
  // faces, so the skin at 0.9 must not matter.
  const at = (t: number) => (Math.round(2 * t) % 3 === 1 ? null : 0.15 + 0.02 * t);
  const an = filmed(12, 2, at);
  an.S.skinX = an.S.t.map(() => 0.9);
  an.S.skinM = an.S.t.map(() => 0.3);
  for (let t = 0; t < 12; t++) {
    const [from, to] = shown(an, { s: 0, e: 12 }, t);
    // The centre can't come closer to the left edge than half a frame, 0.158. At 0 s the face at
    // 0.15 gives 0.158; at 10 s the centre is the face's own 0.35.
    expect(Math.abs((from + to) / 2 - Math.max(to - from, 2 * (0.15 + 0.02 * t)) / 2)).toBeLessThan(0.03);
  }
});

test('the frame jumps where the shot changes, and stands still on both sides', () => {
  const an = filmed(20, 2, (t) => (t < 8 ? 0.25 : 0.75), [8]);
  // The clip starts at 3, so the cut at 8 comes at its second 5.
  const clip = { s: 3, e: 15 };
  const before = shown(an, clip, 0);
  const after = shown(an, clip, 11);
  for (const t of [1, 4, 4.999]) expect(shown(an, clip, t)[0]).toBeCloseTo(before[0], 6);
  for (const t of [5, 5.001, 8]) expect(shown(an, clip, t)[0]).toBeCloseTo(after[0], 6);
  expect((before[0] + before[1]) / 2).toBeCloseTo(0.25, 6);
  expect((after[0] + after[1]) / 2).toBeCloseTo(0.75, 6);
});

test('without a face it goes by skin, then by what moves, and never beyond the picture', () => {
  const an = filmed(8, 2, () => null, [4]);
  an.S.skinX = an.S.t.map(() => 0.02);
  // Skin counts in the first shot only. Motion is there in both, so the first one shows that skin
  // goes before it.
  an.S.skinM = an.S.t.map((t) => (t < 4 ? 0.05 : 0));
  an.S.motX = an.S.t.map(() => 0.7);
  an.S.motM = an.S.t.map(() => 0.1);
  // Centred on 0.02, the frame would begin at -0.138; it stops at the edge.
  expect(shown(an, { s: 0, e: 8 }, 1)[0]).toBeCloseTo(0, 6);
  const [from, to] = shown(an, { s: 0, e: 8 }, 6);
  expect((from + to) / 2).toBeCloseTo(0.7, 6);
});

test('a film that is no wider than the frame is left as it is', () => {
  expect(
    followSubject(
      filmed(8, 2, () => 0.3),
      { s: 0, e: 8 },
      '16:9',
    ),
  ).toBeNull();
});
