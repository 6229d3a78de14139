/*
 * Checks the search for movement on computed pictures, the exchange of a clip's file on a small
 * timeline, and the rows of the menus. Clips come from openClip, which first sets the shared VX
 * anew, so what one test leaves there doesn't reach the next. The expected numbers follow from the
 * source range of the clip, which is 2 to 6 unless a test says otherwise.
 */
import { expect, test } from 'vitest';
import { type MainClip, type MediaRecord, normItem, type SoundItem, VX, vSyncLinks } from '../../core';
import { replaceClipMedia } from './film';
import { blockFlow } from './flow';
import { formatEstimate, slowMotionRows, upscaleClipRows, upscalePhotoRows } from './menus';

test('movement is found in every block, also far and beside the edge', () => {
  const [width, height] = [150, 101];
  // Each pixel shows the pattern from dx further left and dy further up, so picture(11, -6) is the
  // first one moved 11 to the right and 6 up.
  const picture = (dx: number, dy: number) =>
    Float32Array.from({ length: width * height }, (_, i) => {
      const [x, y] = [(i % width) - dx, Math.floor(i / width) - dy];
      return 120 + 50 * Math.sin(x * 0.21 + Math.sin(y * 0.13)) + 40 * Math.cos(y * 0.17 - x * 0.05);
    });
  const { flow, gw, gh, BS } = blockFlow(picture(0, 0), picture(11, -6), width, height);
  // Sides that 8 doesn't divide round up: 150 / 8 gives 19 blocks and 101 / 8 gives 13, the last
  // of them reaching past the edge.
  expect([gw, gh, BS]).toEqual([19, 13, 8]);
  let found = 0;
  // The field holds two numbers for each block, across and then down, hence the step of 2.
  for (let i = 0; i < flow.length; i += 2) if (flow[i] === 11 && flow[i + 1] === -6) found++;
  // Blocks at the border may miss, because what moved in there isn't in the other picture. Of 247
  // blocks at least 198 must be exact.
  expect(found / (gw * gh)).toBeGreaterThan(0.8);

  // In a plain picture every shift fits equally well, so this makes sure that standing still wins.
  const nothing = new Uint8Array(width * height).fill(90);
  expect(blockFlow(nothing, nothing, width, height).flow.every((value) => value === 0)).toBe(true);
});

const video = (id: number, duration: number) =>
  ({ id, kind: 'video', duration, width: 640, height: 360, hasAudio: true, url: '' }) as MediaRecord;

function openClip(fields: Partial<MainClip>): MainClip {
  const clip = normItem({ id: 1, mediaId: 10, in: 2, out: 6, ...fields }, 'v1');
  Object.assign(VX, { v1: [clip], ovl: [], texts: [], audio: [], trans: {}, undo: [] });
  VX.media = new Map([[10, video(10, 9)]]);
  return clip;
}

test('what was found in the source stays with its picture in the new file', () => {
  const found = { on: true, t0: 1.5, fps: 8 };
  const clip = openClip({
    speed: 0.5,
    rev: true,
    faces: { ...found, frames: [], style: 'blur' },
    stab: { ...found, dx: [], dy: [] },
    kf: { mx: [{ t: 4, v: 0.1 }] },
  });
  replaceClipMedia(clip, video(11, 16), 4);
  expect(VX.v1[0]).toMatchObject({ mediaId: 11, in: 0, out: 16, speed: 1, rev: true });
  // The film begins at source second 2 and is four times as long, so 1.5 becomes (1.5 − 2) × 4 =
  // −2, and 8 samples a second become 2.
  for (const track of [clip.faces, clip.stab]) expect(track).toMatchObject({ t0: -2, fps: 2 });
  // Half of the clip had passed, as now.
  expect(clip.kf.mx).toEqual([{ t: 8, v: 0.1 }]);
  // One exchange is one step to undo, whatever it changed.
  expect(VX.undo).toHaveLength(1);
});

test('a larger picture changes no times, and a sound of its own stays where it is', () => {
  const ramp = { a: 1, b: 0.3, c: 1 };
  const clip = openClip({ ramp });
  // The sound begins at source second 2.5, half a second after the clip's 2, which is where its
  // start of 0.5 comes from. Without the link, vSyncLinks has nothing left to move it by.
  const sound = normItem({ id: 2, mediaId: 10, start: 0, in: 2.5, out: 5, link: 1 }, 'audio') as SoundItem;
  VX.audio = [sound];
  VX.trans = {
    10: [
      { w: 'before', s: 1, e: 1.5 },
      { w: 'inside', s: 3, e: 3.5 },
    ],
  };
  // The file is a little longer than the 4 s of the clip. The end must stay at 4, or all that
  // follows would shift.
  replaceClipMedia(clip, video(11, 4.02));
  vSyncLinks();
  expect(clip).toMatchObject({ in: 0, out: 4, ramp });
  expect(sound).toMatchObject({ start: 0.5, in: 2.5 });
  expect(sound.link).toBeUndefined();
  // The word before second 2 isn't in the new file and goes. The other moves from 3 to 1, as the
  // file begins at 2.
  expect(VX.trans['11']).toEqual([{ w: 'inside', s: 1, e: 1.5 }]);
});

test('menus tell how long it takes, and offer only what ends', () => {
  const times = [3, 44, 89, 91, 1800].map(formatEstimate);
  expect(times).toEqual(['about 5 s', 'about 45 s', 'about 90 s', 'about 2 min', 'about 30 min']);
  const clip = openClip({ in: 0, out: 20 });
  // The line between the groups is null and is dropped, so only the last value of real rows is
  // left.
  const offered = (rows: ReturnType<typeof slowMotionRows>) => rows.flatMap((row) => (row ? [row[4]] : []));
  const full = { width: 1920, height: 1080 };
  expect(offered(slowMotionRows(clip, full))).toEqual([true, true, false, true, true]);
  expect(offered(upscaleClipRows(clip, full))).toEqual([false, true]);
  expect(offered(upscalePhotoRows(clip, { width: 1300, height: 900 }))).toEqual([true, false, true]);
  // The longer side counts, here the height: twice 5000 is over 8192, so even the quick row is
  // off.
  expect(offered(upscalePhotoRows(clip, { width: 900, height: 5000 }))).toEqual([false, false, false]);
});
