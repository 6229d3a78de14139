import { expect, test } from 'vitest';
import type { MainClip, SpeedRamp, VideoDocument } from '../types';
import { defaultXf, normItem, VX } from '../vx';
import {
  beatTimes,
  EASINGS,
  formatTimecode,
  itemDur,
  kfValue,
  rateAt,
  setKf,
  splitKeyframes,
  splitVolume,
  srcTime,
  v1At,
  v1Starts,
  vDuration,
  visibleAt,
  volEnv,
  xfAt,
} from '.';

let lastId = 0;
const clip = (length: number, more: Partial<MainClip> = {}): MainClip =>
  normItem({ id: ++lastId, in: 10, out: 10 + length, ...more }, 'v1');
const project = (parts: Partial<VideoDocument>): VideoDocument => ({
  ...VX,
  v1: [],
  ovl: [],
  texts: [],
  audio: [],
  tracks: {},
  ...parts,
});
const ramp = (a: number, b: number, c: number): SpeedRamp => ({ a, b, c });
const crossfade = (dur: number) => ({ tr: { type: 'cross', dur } });

test.each([
  ['at double speed', { speed: 2 }, 2, 1, 12],
  ['backwards', { rev: true }, 4, 0, 13.998],
  ['backwards, at its end', { rev: true }, 4, 4, 10],
  ['on a ramp that changes nothing', { ramp: ramp(1, 1, 1) }, 4, 1, 11],
  ['on an even ramp', { ramp: ramp(2, 2, 2) }, 2, 1.5, 13],
] as const)('a clip %s lasts and shows what it should', (_, more, length, local, source) => {
  const given = clip(4, more);
  expect(itemDur(given)).toBeCloseTo(length, 9);
  expect(srcTime(given, local)).toBeCloseTo(source, 9);
});

test('a ramp through a standstill still ends, and plays as fast as it says on the way', () => {
  const given = clip(4, { ramp: ramp(1, 0, 1) });
  expect(itemDur(given)).toBeLessThan(4 / 0.05);
  const t = itemDur(given) * 0.3;
  const step = 1e-3;
  const measured = (srcTime(given, t + step) - srcTime(given, t - step)) / (2 * step);
  expect(rateAt(given, t)).toBeCloseTo(measured, 1);
});

test('a transition pulls later clips in, and both clips show meanwhile', () => {
  const two = project({ v1: [clip(4, crossfade(0.6)), clip(4)] });
  expect(v1Starts(two)).toEqual([0, 3.4]);
  expect(vDuration(two)).toBeCloseTo(7.4);
  const { a, b, p } = v1At(3.7, undefined, two);
  expect([a?.i, b?.i, p]).toEqual([0, 1, expect.closeTo(0.5)]);
  expect(v1At(7.4, undefined, two).a).toMatchObject({ i: 1, local: expect.closeTo(3.9999, 6) });
  expect(v1At(8, undefined, two).a).toBeNull();
  // It never eats more than half of the shorter clip, and none follows the last one.
  expect(v1Starts(project({ v1: [clip(2, crossfade(5)), clip(6, crossfade(5))] }))).toEqual([0, 1]);
});

test('sounds don’t lengthen a project, and hidden lanes show nothing', () => {
  const audio = [normItem({ id: 90, mediaId: 1, start: 0, in: 0, out: 10 }, 'audio')];
  expect(vDuration(project({ audio }))).toBe(0);
  const ovl = [0, 1].map((lane) => normItem({ id: 91 + lane, in: 0, out: 2, start: 1, lane }, 'ovl'));
  const shown = project({ v1: [clip(4)], ovl, tracks: { vh0: true } });
  expect(visibleAt(1, shown).map(([, local]) => local)).toEqual([1, 0]);
  expect(visibleAt(3, shown)).toHaveLength(1);
  expect(visibleAt(1, { ...shown, tracks: { v1hide: true } })).toHaveLength(2);
  // What lies over the last picture does so at the very end, too.
  expect(visibleAt(3, project({ v1: [clip(3)], ovl }))).toHaveLength(3);
});

test('a keyframe set beside another changes that one, and the easing into a keyframe shapes the way there', () => {
  const item = { kf: {}, xf: defaultXf() };
  setKf(item, 'x', 2, 1);
  setKf(item, 'x', 0, 0);
  setKf(item, 'x', 1.99, 0.8);
  expect(item.kf).toEqual({
    x: [
      { t: 0, v: 0 },
      { t: 2, v: 0.8 },
    ],
  });
  expect([-1, 0.5, 1, 3].map((t) => xfAt(item, t).x)).toEqual([0, 0.1, 0.4, 0.8].map((v) => expect.closeTo(v)));
  item.kf = {
    x: [
      { t: 0, v: 0 },
      { t: 2, v: 1, e: 'linear' },
    ],
  };
  expect(kfValue(item, 'x', 0.5, 9)).toBeCloseTo(0.25);
  expect(kfValue(item, 'y', 0.5, 9)).toBe(9);
});

test('a movement that is cut twice goes on as if it were whole', () => {
  const keys = [
    { t: 1, v: 0 },
    { t: 3, v: 5 },
    { t: 4, v: 2, e: 'linear' },
  ];
  const whole = { kf: { scale: keys } };
  const [first, rest] = splitKeyframes(whole, 1.7);
  const [second, third] = splitKeyframes({ kf: rest }, 0.9);
  for (const t of [0, 1.2, 1.69, 1.71, 2, 2.5, 2.7, 2.9, 3, 3.5, 5]) {
    const [kf, from] = t < 1.7 ? [first, 0] : t < 2.6 ? [second, 1.7] : [third, 2.6];
    expect(kfValue({ kf }, 'scale', t - from, 0), `at ${t} s`).toBeCloseTo(kfValue(whole, 'scale', t, 0), 9);
  }
  expect(splitKeyframes(whole, 3)[1].scale?.[0]).toEqual({ t: 0, v: 5 });
  // Nothing is added where nothing moves.
  expect(splitKeyframes(whole, 50)[0]).toEqual(whole.kf);
  expect(EASINGS.rows().map(({ ease }) => [ease(0), ease(1)])).toEqual([
    [0, 1],
    [0, 1],
  ]);
});

test('a volume line runs evenly in decibels, also after a cut', () => {
  const vk = [
    { t: 1, v: 0 },
    { t: 3, v: -20 },
  ];
  expect([0, 2, 9].map((t) => volEnv({ vk }, t))).toEqual([1, 10 ** -0.5, 0.1].map((v) => expect.closeTo(v)));
  const [first, second] = splitVolume(vk, 1.5);
  expect(volEnv({ vk: first }, 1.25)).toBeCloseTo(volEnv({ vk }, 1.25));
  expect(volEnv({ vk: second }, 1)).toBeCloseTo(volEnv({ vk }, 2.5));
  expect(volEnv({}, 2)).toBe(1);
});

test('beats stay inside their item and the part that is asked for', () => {
  const music = { start: 2, in: 1, out: 5, beats: { bpm: 120, beat0: 0.25 } };
  expect(beatTimes(music, 1, 3, 4)).toEqual([3.25, 3.75]);
  expect(beatTimes(music, 4)).toEqual([3.25, 5.25]);
  expect(beatTimes({ ...music, beats: undefined })).toEqual([]);
});

test.each([
  [0, 29.97, 0, '00:00:00;00'],
  [60, 29.97, 0, '00:00:59;28'],
  [1800 / 29.97, 29.97, 0, '00:01:00;02'],
  [600, 29.97, 0, '00:10:00;00'],
  [3600 / 59.94, 59.94, 0, '00:01:00;04'],
  [3600, 23.976, 0, '00:59:56:10'],
  [0, 25, 1, '01:00:00:00'],
  [0, 29.97, 1, '01:00:00;00'],
  [10, 25, 1, '01:00:10:00'],
  [90_000, 25, 0, '25:00:00:00'],
] as const)('%d s at %d frames per second, from hour %d, read %s', (seconds, rate, hour, text) => {
  expect(formatTimecode(seconds, rate, hour)).toBe(text);
});
