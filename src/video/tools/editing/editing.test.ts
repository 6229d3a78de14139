// @vitest-environment happy-dom

import { expect, test } from 'vitest';
import {
  defaultMask,
  importMedia,
  type Keyframe,
  type MediaRecord,
  normItem,
  resetProject,
  VX,
  v1Starts,
  vDuration,
  vExportRun,
  vSetSel,
} from '../../core';
import { toastText, useEmptyProject } from '../../core/test-kit';
import { gather, laneSwitches, makeCompoundClip, openCompoundClip } from './compound';
import { MORE_EASINGS } from './easings';
import { moveKey, scaleOf } from './key-graph';
import { sourceEdit } from './source/edit';
import { listenToSourceMonitor, SOURCE_MON } from './source/monitor';

useEmptyProject();

test.each(MORE_EASINGS.map((easing) => [easing.id, easing] as const))(
  '%s goes from start to end',
  (id, { ease }) => {
    expect(ease(0)).toBeCloseTo(0);
    // Hold stays at 0 all the way, so it is the one easing that doesn't arrive at 1.
    expect(ease(1)).toBeCloseTo(id === 'hold' ? 0 : 1);
    if (id === 'back') expect(ease(0.8)).toBeGreaterThan(1);
    // No jump where one hop ends and the next begins.
    if (id === 'bounce') expect(ease(1 / 2.75 + 1e-6) - ease(1 / 2.75 - 1e-6)).toBeCloseTo(0, 4);
  },
);

test('a point can’t pass its neighbours, and the outer ones keep their times', () => {
  const keys: Keyframe[] = [
    { t: 0, v: 1 },
    { t: 1, v: 1 },
    { t: 2, v: 1 },
  ];
  expect(scaleOf(keys)).toEqual({ from: 0, to: 2, low: -0.5, high: 2.5 });
  // Time 5 lies beyond the neighbour at 2, so the point stops 0.02 before it, at 1.98. The value
  // is rounded to three decimals.
  moveKey(keys, 1, 5, 0.12345);
  // The last point takes the new value but stays at 2, though 9 is asked for.
  moveKey(keys, 2, 9, 3);
  expect(keys).toEqual([
    { t: 0, v: 1 },
    { t: 1.98, v: 0.123 },
    { t: 2, v: 3 },
  ]);
});

test('a marked part is inserted, laid over what is there, and put on top', () => {
  const video = { id: 7, kind: 'video', duration: 60, hasAudio: false, peaks: new Float32Array() };
  const media = video as unknown as MediaRecord;
  VX.media = new Map([[7, media]]);
  // Three clips of four seconds begin at 0, 4 and 8, and the playhead stands one second into the
  // second. Each case starts from this again, because an edit changes the track. New ids count
  // from 100, clear of those in use.
  const start = () => {
    VX.v1 = [1, 2, 3].map((id) => normItem({ id, mediaId: 7, in: 0, out: 4 }, 'v1'));
    VX.nextId = 100;
    VX.time = 5;
  };
  const lengths = () => VX.v1.map((clip) => clip.out - clip.in);
  start();
  sourceEdit(media, 10, 12, 'insert');
  // The second clip is cut at 5 into one second and three, with the two new seconds between them.
  expect(lengths()).toEqual([4, 1, 2, 3, 4]);
  // The playhead goes to the end of what was put in: 5 + 2 = 7.
  expect(VX.time).toBeCloseTo(7);
  start();
  // Over the rest of the second clip and the first second of the third.
  sourceEdit(media, 10, 14, 'over');
  expect(lengths()).toEqual([4, 1, 4, 3]);
  expect(v1Starts()).toEqual([0, 4, 5, 9]);
  start();
  // This is only 0.03 seconds into the second clip. No sliver is cut off there: the clip stays
  // whole and the new second goes in behind it.
  VX.time = 4.03;
  sourceEdit(media, 10, 11, 'insert');
  expect(lengths()).toEqual([4, 4, 1, 4]);
  sourceEdit(media, 1, 3, 'top');
  expect(VX.ovl).toMatchObject([{ in: 1, out: 3, lane: 0, xf: { scale: 1, x: 0, y: 0 } }]);
});

test('what is put over others leaves all that follows in its place, in transitions too', () => {
  const media = { id: 7, kind: 'video', duration: 60, hasAudio: false, peaks: new Float32Array() };
  VX.media = new Map([[7, media as unknown as MediaRecord]]);
  // It begins or ends within a transition, between two of them, or just after a clip's start.
  for (const time of [3.3, 1.3, 1.03, 4.2, 0.03]) {
    // Four clips of four seconds share one second with each neighbour, so they begin at 0, 3, 6
    // and 9. The last has to begin at 9 after each edit as well.
    VX.v1 = [1, 2, 3, 4].map((id) =>
      normItem({ id, mediaId: 7, in: 4, out: 8, tr: { type: 'cross', dur: 1 } }, 'v1'),
    );
    Object.assign(VX, { nextId: 100, time });
    sourceEdit(media as unknown as MediaRecord, 20, 22, 'over');
    expect(v1Starts().at(-1)).toBeCloseTo(9);
    // Nor may an edit leave a scrap of a clip that is shorter than 0.3 seconds.
    expect(VX.v1.some((clip) => clip.out - clip.in < 0.3)).toBe(false);
  }
  VX.v1[0]!.ramp = { a: 1, b: 2, c: 1 };
  VX.time = 0.5;
  const before = VX.v1.length;
  // The insert is refused because of the ramp: the number of clips stays the same, and a message
  // gives the reason.
  sourceEdit(media as unknown as MediaRecord, 20, 22, 'insert');
  expect(VX.v1).toHaveLength(before);
  expect(toastText()).toContain('speed ramp');
});

test('the source monitor lets go of its file when the project is left', () => {
  // The reset itself does nothing here, so it is the listener that has to clear the monitor.
  resetProject.provide(() => {});
  listenToSourceMonitor();
  SOURCE_MON.m = { id: 7, kind: 'video' } as unknown as MediaRecord;
  resetProject();
  expect(SOURCE_MON.m).toBeNull();
});

test('a compound clip lasts as long as its clips, has their own sounds, and what goes on behind it stays', () => {
  VX.media = new Map([[1, { id: 1, kind: 'video', duration: 60, hasAudio: true } as MediaRecord]]);
  VX.v1 = [1, 2, 3].map((id) => normItem({ id, mediaId: 1, in: 0, out: 4 }, 'v1'));
  // The title runs from 7 to 10, but the chosen clips end at 8, so one second of it goes inside.
  VX.texts = [normItem({ id: 10, text: 'Summer', start: 7, dur: 3 }, 'text')];
  // This sound isn't among the chosen items. It is gathered because its link names the first clip.
  VX.audio = [normItem({ id: 20, mediaId: 1, link: 1, start: 0, in: 0, out: 4 }, 'audio')];
  VX.tracks = { am0: true, v1mute: true };
  const chosen = [1, 2].map((id) => ({ kind: 'v1', id }) as const);
  // The third clip is left out, so the timeline goes on after 8 and sounds are cut there as well.
  const nest = gather([...chosen, { kind: 'text', id: 10 }]);
  expect(nest).toMatchObject({
    start: 0,
    end: 8,
    inside: { texts: [{ start: 7, dur: 1 }], audio: [{ link: 1 }] },
  });
  expect(vDuration({ ...VX, ...nest?.inside })).toBe(8);
  // The mute switch of the main track is left out, as it is for the finished clip; the one of the
  // sound lane stays.
  expect(laneSwitches()).toEqual({ am0: true });
});

test('what follows a compound clip stays in its place when that is made, and goes along when it is opened', async () => {
  const film = { kind: 'video', duration: 60, hasAudio: true, name: 'Lake' };
  VX.media = new Map([[1, { ...film, id: 1 } as MediaRecord]]);
  VX.nextId = 100;
  importMedia.provide(async () => ({ ...film, id: 50 }) as MediaRecord);
  // An empty blob is enough: renderNest only asks whether it got a Blob, then imports it, which
  // gives the record with id 50.
  vExportRun.provide(async () => new Blob());
  // The second one is so short that its transitions are, too.
  VX.v1 = [4, 1, 1, 4].map((out, i) => normItem({ id: i + 1, mediaId: 1, in: 0, out }, 'v1'));
  for (const clip of VX.v1) clip.tr = { type: 'cross', dur: 2 };
  VX.texts = [normItem({ id: 10, text: 'Summer', start: 6, dur: 1 }, 'text')];
  const mask = { ...defaultMask(), type: 'rect' } as const;
  // This cover lasts from 3.5 to 6.5, past the start of the last clip, so a part of it has to
  // remain outside the compound clip.
  VX.ovl = [normItem({ id: 11, adj: true, mask, start: 3.5, in: 0, out: 3 }, 'ovl')];
  const last = () => v1Starts().at(-1);
  const before = last();
  vSetSel([...[2, 3].map((id) => ({ kind: 'v1', id }) as const), { kind: 'ovl', id: 11 }]);
  await makeCompoundClip();
  // What is hidden in the last clip is so from its first moment on.
  expect(VX.ovl.at(-1)?.start).toBe(before);
  // Two clips became one, so three are left, and the last begins when it did.
  expect([VX.v1.length, last()]).toEqual([3, before]);
  VX.v1[0]!.tr.dur = 0.75;
  // Opening may move the last clip, so what counts is the title's distance from it, not its time.
  const early = VX.texts[0]!.start - last()!;
  openCompoundClip(VX.v1[1]!);
  expect(VX.v1).toHaveLength(4);
  expect(VX.texts[0]!.start - last()!).toBeCloseTo(early);
});

test('a compound clip that was cut and plays faster opens with what it showed, and titles stay over the same pictures', () => {
  const film = { kind: 'video', duration: 60, hasAudio: true } as const;
  const inside = [1, 2].map((id) => normItem({ id, mediaId: 1, in: 0, out: 10 }, 'v1'));
  // Only the main track is given; openCompoundClip takes empty lists for the rest.
  const nest = JSON.stringify({ v1: inside });
  VX.media = new Map([
    [1, { ...film, id: 1 } as MediaRecord],
    [50, { ...film, id: 50, duration: 20, nest } as MediaRecord],
  ]);
  VX.nextId = 100;
  // Twelve seconds at double speed last six, so the next clip begins at 6. The first title lies
  // over the compound clip, the second one second into the clip behind it.
  VX.v1 = [
    normItem({ id: 3, mediaId: 50, in: 4, out: 16, speed: 2 }, 'v1'),
    normItem({ id: 4, mediaId: 1, in: 0, out: 5 }, 'v1'),
  ];
  VX.texts = [3, 7].map((start, i) => normItem({ id: 10 + i, text: `${i}`, start, dur: 1 }, 'text'));
  openCompoundClip(VX.v1[0]!);
  // The range from 4 to 16 covers the first inner clip from 4 to its end at 10, and the first six
  // seconds of the second.
  expect(VX.v1).toMatchObject([
    { in: 4, out: 10, speed: 1 },
    { in: 0, out: 6, speed: 1 },
    { id: 4, in: 0 },
  ]);
  // At its own pace, what was seen after 3 seconds comes after 6. The clip behind now begins at 12
  // instead of 6, so its title goes from 7 to 13.
  expect(VX.texts.map(({ start }) => start)).toEqual([6, 13]);
});
