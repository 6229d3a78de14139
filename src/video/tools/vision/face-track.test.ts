import { expect, test } from 'vitest';
import { type FaceBox, facesAt, packFaces, withoutGaps } from './face-track';

const face = (x: number, y = 0.4): FaceBox => [x, y, 0.1, 0.2];
const track = (...looks: FaceBox[][]) => ({
  faces: {
    on: true,
    t0: 2,
    fps: 8,
    frames: [...packFaces(looks)],
    style: 'blur' as const,
  },
});
/** The left edges of the faces at a time, in hundredths. */
const lefts = (clip: ReturnType<typeof track>, look: number) =>
  facesAt(clip, 2 + look / 8).map(([x]) => Math.round(100 * x));

test('a face that is missed stays covered: for good when nobody is seen, for a while beside others', () => {
  const away = Array.from({ length: 60 }, (): FaceBox[] => []);
  const alone = withoutGaps([[], [], [], [], [], [], [face(0.2)], ...away]);
  expect(alone.map(({ length }) => length)).toEqual([0, 0, ...Array.from({ length: 65 }, () => 1)]);

  const other = face(0.7);
  const both = Array.from({ length: 10 }, () => [face(0.2), other]);
  const left = withoutGaps([...both, ...away.map(() => [other])]).map(({ length }) => length);
  expect(left.lastIndexOf(2)).toBe(19);
  // Whoever comes back is the same, not one more.
  expect(withoutGaps([...both, [other], [other], [face(0.25), other]]).at(-1)).toHaveLength(2);
});

test('between two looks faces move, and nobody is bare for even a moment', () => {
  const clip = track([face(0.2)], [face(0.21), face(0.8)], [face(0.81)]);
  expect(lefts(clip, 0)).toEqual([20]);
  // The second one comes in.
  expect(lefts(clip, 0.6)).toEqual([21, 80]);
  expect(lefts(clip, 1.6)).toEqual([21, 81]);
  // It may run, or the film may cut to somebody who stands nearby.
  expect(lefts(track([face(0.2)], [face(0.3)]), 0.5)).toEqual([20, 25, 30]);
  // One who runs has a single cover that goes along, from the first look to the last.
  const runner = track([face(0.2)], [face(0.24)], [face(0.3)], [face(0.34)]);
  expect([0.5, 1.5, 2.5].map((look) => lefts(runner, look))).toEqual([[22], [27], [32]]);
  // Too far away to be the same one.
  expect(lefts(track([face(0.1)], [face(0.35)]), 0.5)).toEqual([10, 35]);
});

test('what was never looked through is covered whole, unless it is a photo', () => {
  const clip = track([face(0.2)], [face(0.2)], [face(0.2)]);
  expect([-0.9, 2.9].map((look) => lefts(clip, look))).toEqual([[20], [20]]);
  expect([-1.1, 3.1].map((look) => facesAt(clip, 2 + look / 8))).toEqual([[[0, 0, 1, 1]], [[0, 0, 1, 1]]]);
  expect(lefts(track([face(0.2)]), 80)).toEqual([20]);
  expect(facesAt(track(), 2)).toEqual([[0, 0, 1, 1]]);
  clip.faces.on = false;
  expect(lefts(clip, 0)).toEqual([]);
});
