// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { importMedia } from '../operations';
import { useEmptyProject } from '../test-kit';
import { kfValue } from '../time';
import type { MainClip, MediaRecord } from '../types';
import { defaultMask, normItem, VX } from '../vx';
import { editMainTrack } from './follow-clips';
import { vFreeze } from './freeze';

// The still() helper gives up when it gets no frame, so an empty one of 1 × 1 is handed over and
// no film has to be decoded.
vi.mock('../media/frames/frame-source', () => ({
  openFrameSource: async () => ({ at: async () => ({ img: null, iw: 1, ih: 1, rot: 0 }), close() {} }),
}));

useEmptyProject();

const photo = { id: 200, kind: 'image', width: 1, height: 1 } as MediaRecord;
// Whatever file comes in, the import yields this record, so a main clip with media 200 is the
// frozen frame.
importMedia.provide(async () => photo);

beforeEach(() => {
  vi.stubGlobal(
    'OffscreenCanvas',
    class {
      /**
       * Without a context the optional call in still() skips the drawing along with its arguments,
       * so the missing image isn't touched.
       */
      getContext = () => null;
      convertToBlob = async () => new Blob();
    },
  );
});
afterEach(() => {
  vi.unstubAllGlobals();
});

const ramp = { a: 1, b: 1, c: 1 };

// Each clip plays 4 s. At 0.03 s the playhead is within 0.05 s of the clip's start, so the frame
// goes in front of it; at 2 s it goes between the two halves, or behind the whole clip where a
// ramp forbids the split.
test.each([
  ['between the parts of its clip', 2, {}, ['film', 'photo', 'film', 'film']],
  ['before the clip at its start', 0.03, {}, ['photo', 'film', 'film']],
  ['behind a clip that can’t be split', 2, { ramp }, ['film', 'photo', 'film']],
])('a frozen frame stands %s', async (_, time, more: Partial<MainClip>, order) => {
  VX.media = new Map([[100, { id: 100, kind: 'video', name: 'Lake', duration: 60 } as MediaRecord]]);
  VX.v1 = [1, 2].map((id) => normItem({ id, mediaId: 100, in: 0, out: 4, ...more }, 'v1'));
  // It leads on to the second clip, so it has to end up on whatever lies right before that: a
  // half, the uncut clip, or the frame.
  VX.v1[0]!.tr = { type: 'cross', dur: 0.5 };
  VX.time = time;
  await vFreeze();
  expect(VX.v1.map(({ mediaId }) => (mediaId === 200 ? 'photo' : 'film'))).toEqual(order);
  // The last clip still comes in by it.
  expect(VX.v1.map(({ tr }) => tr.type).slice(0, -1)).toEqual([...order.slice(2).map(() => 'none'), 'cross']);
});

test('what covers something in the picture stays on it while that stands still', async () => {
  VX.media = new Map([[100, { id: 100, kind: 'video', name: 'Lake', duration: 60 } as MediaRecord]]);
  VX.v1 = [normItem({ id: 1, mediaId: 100, in: 0, out: 8 }, 'v1')];
  // The mask moves by 1 each second. The freeze comes 2 s into the cover, so the value stays at 2
  // while the frame lasts and reaches 3 one second later.
  const mx = [0, 4].map((t) => ({ t, v: t, e: 'linear' }));
  const mask = { ...defaultMask(), type: 'rect' } as const;
  VX.ovl = [normItem({ id: 2, adj: true, start: 1, in: 0, out: 4, mask, kf: { mx } }, 'ovl')];
  VX.time = 3;
  await vFreeze();
  const [cover, another] = VX.ovl;
  expect([cover?.start, cover?.out, another]).toEqual([1, 6, undefined]);
  expect([1, 2, 3, 4, 5].map((t) => kfValue(cover!, 'mx', t, 9))).toEqual([1, 2, 2, 2, 3]);
});

test('what covers something up to a cut doesn’t lie over the frozen frame behind that', async () => {
  VX.media = new Map([[100, { id: 100, kind: 'video', name: 'Lake', duration: 60 } as MediaRecord]]);
  VX.v1 = [1, 2].map((id) => normItem({ id, mediaId: 100, in: 0, out: 4 }, 'v1'));
  const mask = { ...defaultMask(), type: 'rect' } as const;
  VX.ovl = [normItem({ id: 3, adj: true, start: 0, in: 0, out: 4, mask }, 'ovl')];
  VX.time = 4;
  await vFreeze();
  expect(VX.ovl).toMatchObject([{ start: 0, out: 4 }]);
});

test('what covers the next clip stays on it when the frame shares less with that than the clip before did', async () => {
  VX.media = new Map([[100, { id: 100, kind: 'video', name: 'Lake', duration: 60 } as MediaRecord]]);
  VX.v1 = [1, 2].map((id) => normItem({ id, mediaId: 100, in: 0, out: 8, ramp }, 'v1'));
  // The ramp keeps the first clip whole, so the frame lies from 8 s to 10 s and takes over the
  // transition, with room for 1 s of it. The next clip goes from 6 s to 9 s, and the cover by the
  // same 3 s.
  VX.v1[0]!.tr = { type: 'cross', dur: 2 };
  const mask = { ...defaultMask(), type: 'rect' } as const;
  VX.ovl = [normItem({ id: 3, adj: true, start: 9, in: 0, out: 2, mask }, 'ovl')];
  VX.time = 3;
  await vFreeze();
  // The next clip began at 6 s, and now does 1 s before the frame ends.
  expect(VX.ovl.map(({ start, out }) => [start, out])).toEqual([[12, 2]]);
});

test('a title that is seen when the picture stops is seen on it, as long as before, whatever comes later', async () => {
  VX.media = new Map([[100, { id: 100, kind: 'video', name: 'Lake', duration: 60 } as MediaRecord]]);
  VX.v1 = [1, 2].map((id) => normItem({ id, mediaId: 100, in: 0, out: 8 }, 'v1'));
  VX.texts = [normItem({ id: 3, text: 'Lake', start: 2.5, dur: 3 }, 'text')];
  VX.nextId = 10;
  VX.time = 3;
  await vFreeze();
  editMainTrack(() => (VX.v1.at(-1)!.out = 6));
  expect(VX.texts).toMatchObject([{ start: 2.5, dur: 3 }]);
});

test('a narrator waits while the picture stands still between two sentences', async () => {
  VX.media = new Map([[100, { id: 100, kind: 'video', name: 'Lake', duration: 60 } as MediaRecord]]);
  VX.v1 = [normItem({ id: 1, mediaId: 100, in: 0, out: 8 }, 'v1')];
  const voice = { mediaId: 100, voice: true };
  VX.audio = [
    normItem({ ...voice, id: 2, start: 0, in: 0, out: 3 }, 'audio'),
    normItem({ ...voice, id: 3, start: 3, in: 3, out: 6 }, 'audio'),
  ];
  // The second sentence begins just where the picture stops, so it waits the full 2 s.
  VX.time = 3;
  await vFreeze();
  expect(VX.audio.map(({ start }) => start)).toEqual([0, 5]);
});

test('another camera goes on behind the frozen frame', async () => {
  VX.media = new Map([[100, { id: 100, kind: 'video', name: 'Lake', duration: 60 } as MediaRecord]]);
  VX.v1 = [normItem({ id: 1, mediaId: 100, in: 0, out: 8 }, 'v1')];
  VX.ovl = [normItem({ id: 2, mediaId: 100, inStep: true, start: 1, in: 20, out: 24 }, 'ovl')];
  VX.time = 3;
  await vFreeze();
  // The camera has played two of its four seconds when the picture stops. It goes on at 5 s with
  // source second 22, so nothing of the recording is skipped.
  expect(VX.ovl.map((clip) => [clip.start, clip.in, clip.out])).toEqual([
    [1, 20, 22],
    [5, 22, 24],
  ]);
});
