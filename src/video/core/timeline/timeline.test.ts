// @vitest-environment happy-dom
import { beforeEach, describe, expect, test } from 'vitest';
import { type EdgeSide, SourceEdge } from '../edit/edge';
import { lutOf } from '../grade/cube';
import { vSelect } from '../selection';
import { useEmptyProject } from '../test-kit';
import { itemDur, kfValue } from '../time';
import type { MainClip, MediaRecord } from '../types';
import { normItem, VX } from '../vx';
import { dropMedia } from './bin-drag';
import { mainBoxes } from './boxes';
import { filmstripStyle } from './filmstrip';
import { nudgeItem } from './item-keys';
import { ITEM_MENU } from './item-menu';
import { laneAtHeight, rulerEnd, rulerStep, timelineLanes } from './lanes';
import { snapPoints, snapTime } from './snap';
import { trimItem } from './trim';

useEmptyProject();

/**
 * Four seconds from the middle of a 60-second source, so both edges have room to grow: 10 seconds
 * before the range and 46 after it.
 */
const clip = (id: number, more: Partial<MainClip> = {}) =>
  normItem({ id, mediaId: 100, in: 10, out: 14, ...more }, 'v1');

// Tests below rely on these ids: 100 is a video with pictures at 0, 10 and 20 seconds, 200 a photo
// and 300 a sound.
beforeEach(() => {
  const strip = [0, 10, 20].map((t) => ({ t, url: `${t}.jpg` }));
  const video = { id: 100, kind: 'video', duration: 60, width: 160, height: 100, strip } as unknown;
  VX.media = new Map([
    [100, video as MediaRecord],
    [200, { id: 200, kind: 'image', duration: 36_000 } as MediaRecord],
    [300, { id: 300, kind: 'audio', duration: 30 } as MediaRecord],
  ]);
  // At 60 pixels per second the snapping reach of 8 pixels is 0.133 seconds. New ids start far
  // above those that the tests hand out themselves.
  Object.assign(VX, { pps: 60, snap: true, nextId: 1000 });
});

test('one lane of each kind stands free above what is used', () => {
  // A function, because the lanes have to be read anew after the overlay is added.
  const labels = () => timelineLanes().map(({ label }) => label);
  expect([labels(), rulerEnd()]).toEqual([['V2', 'V1', 'T1', 'A1'], 14]);
  VX.ovl = [normItem({ id: 1, mediaId: 100, in: 0, out: 4 }, 'ovl')];
  expect(labels()).toEqual(['V3', 'V2', 'V1', 'T1', 'A1']);
  expect([26, 45, 46, 96, 158, 300].map((y) => laneAtHeight(timelineLanes(), y)?.label)).toEqual([
    'V3',
    'V3',
    'V2',
    'V1',
    'T1',
    undefined,
  ]);
  // A step is the shortest that leaves 64 pixels between labels: at 60 pixels per second one
  // second is too narrow, so it takes two. At 800 it stays at 0.5, though that is 400 pixels.
  expect([60, 64, 2, 800].map((pps) => rulerStep(pps))).toEqual([2, 1, 60, 0.5]);
  // However long a project is, its ruler has as many labels as fit.
  for (const pps of [0.03, 0.01, 1e-3, 1e-6]) {
    const gap = rulerStep(pps) * pps;
    // The scale stands in both arrays only so that a failure tells which one it was.
    expect([pps, gap >= 64 && gap <= 128]).toEqual([pps, true]);
  }
});

test('two clips meet in the middle of their transition', () => {
  // Two clips of 4 seconds overlap by 0.6, so the second starts at 3.4 and ends at 7.4. Their
  // boxes meet halfway through the overlap, at 3.7, which is 0.3 after that start.
  VX.v1 = [clip(1, { tr: { type: 'cross', dur: 0.6 } }), clip(2)];
  const places = mainBoxes().map(({ from, to, offset }) => [from, to, offset].map((t) => +t.toFixed(3)));
  expect(places).toEqual([
    [0, 3.7, 0],
    [3.7, 7.4, 0.3],
  ]);
});

test('an edge jumps onto what lies within 8 pixels, the nearest first, and never onto itself', () => {
  const text = normItem({ id: 5, start: 5, dur: 2 }, 'text');
  VX.texts = [text];
  VX.markers = [10];
  VX.time = 20;
  // Each row holds the time asked for, where it lands, whether Alt is held, and the span. 5.02
  // stays because the text's own start at 5 is no point for it. In the last row the end, 7.9 + 2,
  // is 6 pixels from the marker at 10, so the start lands at 8.
  for (const [t, landed, free, span] of [
    [10 + 5 / 60, 10],
    [10 + 9 / 60, 10 + 9 / 60],
    [10 + 5 / 60, 10 + 5 / 60, true],
    [20.01, 20],
    [5.02, 5.02],
    [7.9, 8, false, 2],
  ] as const) {
    expect(snapTime(t, text, free, span), `${t}`).toBeCloseTo(landed, 6);
  }
  expect(snapPoints(null, false)).not.toContain(20);
  // One beat a second from 0.5 on, in a song that starts at 30, puts beats at 30.5, 31.5 and so
  // on; 33.5 is the one tried below.
  const song = normItem(
    { id: 6, mediaId: 1, start: 30, in: 0, out: 9, beats: { bpm: 60, beat0: 0.5 }, beatSnap: true },
    'audio',
  );
  VX.audio = [song];
  // The song takes its own beats along.
  expect([snapTime(33.52, text), snapTime(33.52, song)]).toEqual([33.5, 33.52]);
  // Now 8 pixels are 1.33 seconds, so the marker a whole second away is within reach.
  VX.pps = 6;
  expect(snapTime(11, text)).toBe(10);
});

describe('a trimmed edge', () => {
  const cases: [
    name: string,
    more: Partial<MainClip>,
    side: EdgeSide,
    grow: number,
    range: [number, number],
  ][] = [
    ['takes in more of the source at its end', {}, 'r', 2, [10, 16]],
    ['and at its start', {}, 'l', 2, [8, 14]],
    ['moves twice as far at double speed', { speed: 2 }, 'r', 1, [10, 16]],
    ['stops at the end of the source', {}, 'r', 100, [10, 60]],
    ['stops at its start', {}, 'l', 100, [0, 14]],
    ['leaves a little', {}, 'r', -100, [10, 10.1]],
    ['is the other end of a clip played backwards', { rev: true }, 'l', 2, [10, 16]],
    ['on both sides', { rev: true }, 'r', 2, [8, 14]],
    ['only changes the length of a photo', { mediaId: 200, in: 0, out: 4 }, 'l', 2, [0, 6]],
  ];
  test.each(cases)('%s', (_, more, side, grow, range) => {
    const trimmed = clip(1, more);
    const edge = new SourceEdge(trimmed, side);
    // Every move counts from the press.
    edge.grow(-1, 0.1);
    // If moves added up, the first case would end at 15 instead of 16, because of the move by -1
    // before.
    edge.grow(grow, 0.1);
    expect(trimmed.in).toBeCloseTo(range[0], 4);
    expect(trimmed.out).toBeCloseTo(range[1], 4);
    expect(itemDur(trimmed)).toBeGreaterThan(0);
  });

  test('stays under the pointer at any ramp, and what was seen and heard stays where it was', () => {
    const trimmed = clip(1, { ramp: { a: 4, b: 0.2, c: 1 }, kf: { x: [0, 2].map((t) => ({ t, v: t })) } });
    // Both values are taken before the trim, which changes the clip in place.
    const length = itemDur(trimmed);
    const x = kfValue(trimmed, 'x', 1.5, 0);
    new SourceEdge(trimmed, 'l').grow(-1, 0.1);
    // One second less at the head brings what was at 1.5 to 0.5, and the last keyframe from 2 to
    // 1.
    expect([itemDur(trimmed), kfValue(trimmed, 'x', 0.5, 0)]).toEqual([
      expect.closeTo(length - 1),
      expect.closeTo(x),
    ]);
    expect(trimmed.kf.x?.map(({ t }) => t)).toEqual([0, expect.closeTo(1)]);
  });
});

test('keys move what the pointer drags, as far as there is room', () => {
  const sound = (id: number, lane: number) =>
    normItem({ id, mediaId: 300, start: 1, in: 0, out: 4, lane }, 'audio');
  VX.v1 = [clip(1), clip(2)];
  VX.audio = [sound(3, 0), sound(4, 0)];
  const [first, song] = [VX.v1[0]!, VX.audio[0]!];
  expect([nudgeItem('v1', first, -1, 0, 1), nudgeItem('v1', first, 1, 0, 1)]).toEqual([false, true]);
  expect(VX.v1.map(({ id }) => id)).toEqual([2, 1]);
  // From a start of 1, the second step of 0.75 is cut short at 0, and the third finds no room
  // left.
  const moves = [0, 1, 2].map(() => nudgeItem('audio', song, -1, 1, 0.75));
  expect([moves, song.start, song.lane]).toEqual([[true, true, false], 0, 1]);
});

test('files go only onto lanes of their kind, clips between the nearest two', () => {
  const lane = (kind: 'v1' | 'ovl' | 'text' | 'audio') => ({ kind, lane: 1, label: '', h: 50 });
  const drop = (id: number, kind: 'v1' | 'ovl' | 'text' | 'audio', t: number) =>
    dropMedia(VX.media.get(id)!, lane(kind), t);
  VX.v1 = [clip(1), clip(2)];
  expect([drop(300, 'v1', 0), drop(100, 'audio', 0), drop(100, 'text', 0)]).toEqual([false, false, false]);
  // The clips meet at 4, the cut nearest to 5, so the photo goes between them.
  expect([drop(300, 'audio', 3), drop(200, 'ovl', 5), drop(200, 'v1', 5)]).toEqual([true, true, true]);
  expect(VX.audio).toMatchObject([{ start: 3, lane: 1, out: 30 }]);
  expect(VX.ovl).toMatchObject([{ start: 5, lane: 1 }]);
  expect(VX.v1.map(({ mediaId }) => mediaId)).toEqual([100, 200, 100]);
});

test('a clip shows the pictures nearest to what it plays, of a wide one only those in view', () => {
  const urls = (style: string) => [...style.matchAll(/url\("(\d+)/g)].map(([, t]) => Number(t));
  // 100 px high tiles are 160 px wide: 2.67 s each.
  expect(urls(filmstripStyle(clip(1, { in: 0, out: 20 }), 1200, 100))).toEqual([0, 0, 10, 10, 10, 10, 20, 20]);
  // From pixel 1000 on, only the last two of the eight tiles are left; played backwards, they show
  // the beginning of the source.
  expect(urls(filmstripStyle(clip(1, { in: 0, out: 20, rev: true }), 1200, 100, 0, 1000))).toEqual([0, 0]);
});

test('a copied look brings its colour table into another project, whatever has its key or its name there', () => {
  // A table with 2 steps for each colour has 2 × 2 × 2 entries of three numbers, hence 24.
  const table = (value: number) => ({ name: 'Film', ...lutOf(new Float32Array(24).fill(value), 2) });
  const choose = (id: string) => {
    vSelect({ kind: 'v1', id: 1 });
    ITEM_MENU.find((row) => row.id === id)?.run({ kind: 'v1', item: VX.v1[0]!, n: 1 });
  };
  VX.luts = { lut5: table(1) };
  VX.v1 = [clip(1)];
  VX.v1[0]!.fx.lut = 'lut5';
  choose('copyLook');
  // The other project has the same key and name for different colours, so only comparing the
  // numbers can tell the tables apart.
  VX.luts = { lut5: table(0) };
  VX.v1 = [clip(1)];
  choose('pasteLook');
  expect(VX.luts[VX.v1[0]!.fx.lut ?? '']).toEqual(table(1));
  // Pasting again must find the table that the first paste brought, not add a third.
  choose('pasteLook');
  expect(Object.keys(VX.luts)).toHaveLength(2);
});

test('no text begins before the video when the head of a very short one is dragged', () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="vInner"></div>');
  const text = normItem({ id: 5, start: 0, dur: 0.1 }, 'text');
  VX.texts = [text];
  const at = (clientX: number) => ({ clientX, altKey: true }) as PointerEvent;
  // The text is shorter than the 0.2 seconds a trim leaves, so its latest start would be -0.1 if
  // trimText didn't hold that at 0. Alt keeps snapping out of it.
  trimItem('text', text, 'l', at(0)).move(at(60));
  expect([text.start, text.dur]).toEqual([0, 0.1]);
});
