/*
 * Checks insideBetween on a small project: three films joined by cross transitions, the second
 * reversed, with an overlay, a title and a linked sound. The first test cuts it at many pairs of
 * times and compares the pictures seen before and after. The second compares the layers above and
 * the sound with numbers worked out by hand.
 */
import { expect, test } from 'vitest';
import { type MediaRecord, mainTrackEnd, normItem, srcTime, type VideoDocument, VX, v1At } from '../../core';
import { insideBetween } from './nest-part';

const FILMS = [1, 2, 3];
const project = (): VideoDocument => ({
  ...VX,
  media: new Map(FILMS.map((id) => [id, { id, kind: 'video', duration: 60 } as MediaRecord])),
  v1: FILMS.map((id) =>
    normItem({ id, mediaId: id, in: 1, out: 5, rev: id === 2, tr: { type: 'cross', dur: 1 } }, 'v1'),
  ),
  ovl: [normItem({ id: 10, mediaId: 1, start: 2, in: 20, out: 26 }, 'ovl')],
  texts: [normItem({ id: 11, text: 'Summer', start: 0, dur: 3 }, 'text')],
  audio: [normItem({ id: 12, mediaId: 3, start: 6, in: 2, out: 4, link: 3 }, 'audio')],
});

/** Less than that isn't kept of a clip. */
const FRAME = 0.051;

/** Which films are seen at a time, and what of them. */
const shown = (t: number, document: VideoDocument) => {
  const { a, b } = v1At(t, undefined, document);
  return [a, b].flatMap((at) => (at ? [[at.c.mediaId, srcTime(at.c, at.local)] as const] : []));
};

test('of a compound clip that was cut, what it still showed is there, in its place', () => {
  const whole = project();
  const end = mainTrackEnd(whole);
  // Both ends are off by less than the tolerance, so the very same object has to come back.
  expect(insideBetween(whole, 0.02, end - 0.03, whole)).toBe(whole);
  for (let from = 0; from < end; from += 0.37) {
    // Runs past the end as well, which is why the checks below take the smaller of `to` and `end`.
    for (let to = from + 0.5; to < end + 0.4; to += 0.43) {
      const part = { ...whole, ...insideBetween(whole, from, to, whole) };
      expect(Math.abs(mainTrackEnd(part) - Math.min(to, end) + from)).toBeLessThan(FRAME);
      for (let t = 0.06; t < Math.min(to, end) - from - 0.06; t += 0.11) {
        const around = [-FRAME, 0, FRAME].flatMap((by) => shown(from + t + by, whole));
        // A cut in a transition leaves one of its clips.
        const isSeen = shown(t, part).every(([film, at]) =>
          around.some(([other, was]) => film === other && Math.abs(was - at) < FRAME),
        );
        // The times are compared along with the result, so that a failure tells where it happened.
        expect([from, to, t, isSeen]).toEqual([from, to, t, true]);
      }
    }
  }
});

test('what lay over it is cut as well', () => {
  const whole = project();
  const { ovl, texts, audio } = insideBetween(whole, 2.5, 7, whole);
  // The overlay runs from 2 to 8, so half a second goes at its front and one at its back.
  expect(ovl).toMatchObject([{ start: 0, in: 20.5, out: 25 }]);
  expect(texts).toMatchObject([{ start: 0, dur: 0.5 }]);
  // The sound begins at 6, which is 3.5 after the cut, and loses what lies beyond 7.
  expect(audio).toMatchObject([{ start: 3.5, in: 2, out: 3, link: 3 }]);
});
