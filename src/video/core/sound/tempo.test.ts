// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { useEmptyProject } from '../test-kit';
import { itemDur, srcTime } from '../time';
import type { MediaRecord } from '../types';
import { normItem, VX } from '../vx';
import { renderClipSound } from './render-clip';
import { playedStretch } from './tempo';

const RATE = 8000;
/** Every other second beeps; the picture goes on for longer than the sound. */
const [SOUND, PICTURE] = [500, 520];
/**
 * Second 1.5 beeps and 2.5 doesn't; from 500 on there is silence under the picture.
 */
const beeps = (second: number) => second < SOUND && Math.floor(second) % 2 === 1;

useEmptyProject();
beforeEach(() => {
  const sound = Float32Array.from({ length: SOUND * RATE }, (_, i) => (beeps(i / RATE) ? Math.sin(i / 2) : 0));
  const media = { id: 1, kind: 'video', duration: PICTURE, hasAudio: true, audio: { ch: [sound], sr: RATE } };
  VX.media = new Map([[1, media as unknown as MediaRecord]]);
});

test.each([
  { ramp: { a: 3, b: 1, c: 2 } },
  { ramp: { a: 3, b: 1, c: 2 }, rev: true },
  { speed: 1.5 },
  { speed: 1.5, rev: true },
  { rev: true },
])('a long clip is heard in step with its pictures, also where its parts meet: %j', async (how) => {
  const clip = normItem({ id: 2, mediaId: 1, in: 1.3, out: PICTURE, ...how }, 'v1');
  const duration = itemDur(clip);
  // The beginning, a place well inside and the last six seconds. The silent tail of the picture is
  // met at the end, or at the beginning when reversed.
  for (const from of [0, 117, duration - 6]) {
    const sound = await renderClipSound(clip, { from, to: from + 6 });
    const heard = sound!.ch[0]!;
    // Both ends are rounded on the clip's own time, not the length, so that neighbouring stretches
    // meet without a lost or doubled sample.
    expect(heard.length).toBe(Math.round((from + 6) * RATE) - Math.round(from * RATE));
    for (let t = 0.1; t < 5.9; t += 0.02) {
      // Within 0.08 seconds of a beep's edge either answer would do, so those moments are skipped.
      const [before, shown, after] = [-0.08, 0, 0.08].map((off) => beeps(srcTime(clip, from + t + off)));
      if (before !== shown || after !== shown) continue;
      const at = Math.round(t * RATE);
      // These 20 ms hold several waves of the tone, so a peak is sure to be among them.
      const loudest = heard.subarray(at - 80, at + 80).reduce((most, x) => Math.max(most, Math.abs(x)), 0);
      // The time stands on both sides only to show in a failure where it happened.
      expect([from + t, loudest > 0.4]).toEqual([from + t, shown]);
    }
  }
});

test('a stretch of a ramped clip needs only its own part of the source', () => {
  const hour = normItem({ id: 2, mediaId: 1, in: 0, out: 3600, ramp: { a: 1, b: 0.5, c: 1 } }, 'v1');
  const { source } = playedStretch(hour, 1000, 1010);
  expect(source[0]).toBeCloseTo(srcTime(hour, 1000), 0);
  // At speeds of at most 1, ten seconds need no more than ten of source, plus what rounding out to
  // whole pieces adds.
  expect(source[1] - source[0]).toBeLessThan(11);
});
