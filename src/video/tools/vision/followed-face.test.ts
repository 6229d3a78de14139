/*
 * Checks that the followed face depends on sureness, size and the face followed last, and not on
 * the order of the finds.
 */
import { expect, test } from 'vitest';
import type { FaceBox } from './face-track';
import { followedFace } from './followed-face';

const singer: FaceBox = [0.2, 0.2, 0.1, 0.15];
const drum: FaceBox = [0.6, 0.5, 0.2, 0.3];
const guest: FaceBox = [0.6, 0.2, 0.12, 0.18];
/**
 * Lies wholly within singer, so the overlap test passes, but its area is 0.0015 against 0.015: a
 * tenth, below the third that still counts as the same face.
 */
const passer: FaceBox = [0.22, 0.22, 0.03, 0.05];

test.each([
  ['a face, not the larger drum that might be one', [singer, 0.93], [drum, 0.71], null, singer],
  ['the larger of two faces', [singer, 0.93], [guest, 0.9], null, guest],
  ['whoever was followed before, while both are seen', [singer, 0.85], [guest, 0.93], singer, singer],
  ['the large face after a cut, not a small one at the old place', [passer, 0.9], [guest, 0.93], singer, guest],
] as const)('a cut to another shape follows %s', (_, [one, sure], [other, surer], last, followed) => {
  const found = [
    { box: one, sure },
    { box: other, sure: surer },
  ];
  expect(followedFace(found, last)).toBe(followed);
  expect(followedFace(found.toReversed(), last)).toBe(followed);
});
