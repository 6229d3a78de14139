// @vitest-environment happy-dom

import { beforeEach, describe, expect, test } from 'vitest';
import { itemLength, itemStart } from '../items';
import { takeSnapshot, vUndo } from '../project/undo';
import { selAll, vSelect, vSetSel } from '../selection';
import { toastText, useEmptyProject } from '../test-kit';
import { itemDur, kfValue, mainTrackEnd, srcTime, v1Starts } from '../time';
import type { MainClip, MediaRecord, SoundItem, TimelineTool } from '../types';
import { normItem, VX } from '../vx';
import { vAddAdjustment } from './add-adjustment';
import { vAddText } from './add-text';
import { cloneSel, pasteItems } from './clipboard';
import { applyCutPlan } from './cut-plan';
import { editMainTrack } from './follow-clips';
import { vDetachAudio, vSyncLinks } from './links';
import { removeMarker, vMarker } from './markers';
import { changePace } from './pace';
import { vCloseGap, vDeleteSel } from './remove';
import { splitItem, vSplit } from './split';
import { toolDragStart } from './tools';
import { changeTransitions, editTransitions } from './transitions';

useEmptyProject();

/**
 * Unless told otherwise a clip shows seconds 10 to 14 of the 60-second film, so there is source
 * left on both sides for trimming. Three of these start at 0, 4 and 8.
 */
const main = (id: number, more: Partial<MainClip> = {}) =>
  normItem({ id, mediaId: 100, in: 10, out: 14, ...more }, 'v1');
const sound = (id: number, more: Partial<SoundItem> = {}) =>
  normItem({ id, mediaId: 100, start: 0, in: 0, out: 4, ...more }, 'audio');
const text = (id: number, start: number, dur: number) => normItem({ id, text: `${id}`, start, dur }, 'text');

beforeEach(() => {
  // The timeline, from which the tools measure.
  const timeline = document.createElement('div');
  timeline.id = 'vInner';
  document.body.append(timeline);
  const peaks = new Float32Array(0);
  const video = { id: 100, kind: 'video', duration: 60, hasAudio: true, peaks } as MediaRecord;
  const photo = { id: 200, kind: 'image', duration: 0 } as MediaRecord;
  VX.media = new Map([
    [100, video],
    [200, photo],
  ]);
  // Ids given by hand in these tests stay far below 1000, so an item that the code adds can be
  // told from them by its id.
  VX.nextId = 1000;
  VX.v1 = [main(1), main(2), main(3)];
  // Ten pixels are one second here; the dragging helper below multiplies by the same value to get
  // pointer positions.
  VX.pps = 10;
  VX.tool = 'select';
});

describe('a split', () => {
  test('shows, moves and sounds as the whole clip did, at any speed and backwards', () => {
    // At double speed the clip lasts 2 seconds, so the cut falls at 1 and the keyframe at 2 lies
    // on the clip's very end. The photo has no source to run out of and is checked by its ranges
    // instead.
    for (const more of [{}, { speed: 2 }, { rev: true }, { mediaId: 200, in: 0, out: 4 }]) {
      const movement = {
        x: [
          { t: 0, v: 0 },
          { t: 2, v: 1 },
        ],
      };
      const clip = main(1, {
        ...more,
        kf: movement,
        fadeIn: 0.5,
        fadeOut: 0.5,
        vk: [
          { t: 0, v: -6 },
          { t: 2, v: 0 },
        ],
      });
      VX.v1 = [clip];
      const length = itemDur(clip);
      const at = length / 2;
      // Sampled before the split, since that shortens this very clip. The moments lie 0.1 seconds
      // inside each end and on either side of the cut, so a jump at the cut would show.
      const before = [0.1, at - 0.1, at + 0.1, length - 0.1].map((t) => [
        srcTime(clip, t),
        kfValue(clip, 'x', t, 0),
      ]);
      // The second part counts its times from its own start, so a moment late in the whole clip is
      // looked up less `at`: with a length of 4, the old 3.9 is 1.9 in the second part.
      const second = splitItem('v1', clip, at) as MainClip;
      const after = [
        ...[0.1, at - 0.1].map((t) => [srcTime(clip, t), kfValue(clip, 'x', t, 0)]),
        ...[0.1, length - 0.1 - at].map((t) => [srcTime(second, t), kfValue(second, 'x', t, 0)]),
      ];
      const photo = more.mediaId === 200;
      for (const [i, [source, x]] of after.entries()) {
        if (!photo) expect(source).toBeCloseTo(before[i]?.[0] ?? 0, 2);
        expect(x).toBeCloseTo(before[i]?.[1] ?? 0, 4);
      }
      // A photo's range is a mere length, so the second half begins at 0 again instead of going on
      // from 2 to 4.
      if (photo) expect([clip.in, clip.out, second.in, second.out]).toEqual([0, 2, 0, 2]);
      expect([clip.fadeIn, clip.fadeOut, second.fadeIn, second.fadeOut]).toEqual([0.5, 0, 0, 0.5]);
      // The volume line has to meet at the cut: the last point of the first part is as loud as the
      // first point of the second. A second part without a line is compared as 99 and fails.
      expect(clip.vk?.at(-1)?.v).toBeCloseTo(second.vk?.[0]?.v ?? 99);
    }
  });

  test('hands the transition and the linked sound over to the second part', () => {
    const [first] = VX.v1 as [MainClip];
    first.tr = { type: 'cross', dur: 1 };
    // The cut at 2 is source second 12. The first sound spans it and is parted into 10 to 12 and
    // 12 to 14, the new piece going to the end of the list. The second one lies wholly behind the
    // cut, so only its link changes.
    VX.audio = [sound(50, { link: 1, in: 10, out: 14 }), sound(51, { link: 1, in: 13, out: 14 })];
    const second = splitItem('v1', first, 2) as MainClip;
    expect(VX.v1.map((clip) => clip.tr.type)).toEqual(['none', 'cross', 'none', 'none']);
    expect(VX.audio.map((item) => [item.link, item.in, item.out])).toEqual([
      [1, 10, 12],
      [second.id, 13, 14],
      [second.id, 12, 14],
    ]);
  });

  test('leaves a detached sound where it was heard, also at another speed', () => {
    for (const speed of [1, 2, 0.5]) {
      VX.v1 = [main(1), main(2, { in: 10, out: 20 })];
      const clip = VX.v1[1]!;
      // It begins before its picture and ends after it.
      VX.audio = [sound(50, { link: 2, in: 9, out: 21, vk: [{ t: 6, v: 0.5 }] })];
      // At speed 2 the sound starts half a second before the picture, at 3.5, and lasts 6 seconds;
      // its volume point moves from 6 to 3. The source second at its start stays 9.
      changePace(clip, () => Object.assign(clip, { speed }));
      vSyncLinks();
      const heard = () => VX.audio.map((item) => [item.start, itemDur(item), srcTime(item, 0)]);
      expect(heard()).toEqual([[4 - 1 / speed, 12 / speed, 9]]);
      expect(VX.audio[0]?.vk?.[0]?.t).toBe(6 / speed);
      // Three source seconds into the picture is source second 13, whatever the speed. The sound's
      // halves therefore hold 4 and 8 source seconds; at speed 2 they start at 3.5 and 5.5 and
      // last 2 and 4 seconds.
      splitItem('v1', clip, 4 + 3 / speed);
      const halves = [
        [4 - 1 / speed, 4 / speed, 9],
        [4 + 3 / speed, 8 / speed, 13],
      ];
      expect(heard()).toEqual(halves);
      // Syncing once more must change nothing: the places that the split gives have to be the ones
      // that the links would give, or the halves would jump at the next edit.
      vSyncLinks();
      expect(heard()).toEqual(halves);
      changePace(clip, () => Object.assign(clip, { speed: 1 }));
      // At normal speed the property is gone rather than set to 1.
      expect(VX.audio[0]).not.toHaveProperty('speed');
    }
  });

  test('near a transition shortens that, and what follows stays in its place', () => {
    VX.v1[0]!.tr = VX.v1[1]!.tr = { type: 'cross', dur: 1 };
    expect(v1Starts()).toEqual([0, 3, 6]);
    // The first part ends at 2.75, and the next clip still starts at 3. At the second cut it is
    // the other way round: the part before 7.25 is short, so its start moves from 6 to 6.75, and
    // the part behind the cut begins at 7.25.
    splitItem('v1', VX.v1[0]!, 2.75);
    splitItem('v1', VX.v1[3]!, 7.25);
    expect(v1Starts()).toEqual([0, 2.75, 3, 6.75, 7.25]);
  });

  test('in a transition ends one clip where the other begins, and what follows stays in its place', () => {
    for (const [place, t] of [
      [0, 3.25],
      [1, 3.75],
      // Where the arrow keys stop.
      [0, 3],
      [1, 4],
    ] as const) {
      // These start at 0, 3 and 6, with both pictures visible from 3 to 4. A split at 3.25 adds no
      // clip: the first ends at source second 7.25 and the second begins at 4.25, which is what
      // each showed at that moment. It makes no difference which of the two is split.
      VX.v1 = [1, 2, 3].map((id) => main(id, { in: 4, out: 8, tr: { type: 'cross', dur: 1 } }));
      const second = splitItem('v1', VX.v1[place]!, t);
      expect(second?.id).toBe(2);
      expect(v1Starts()).toEqual([0, t, 6]);
      expect([VX.v1[0]!.out, VX.v1[1]!.in]).toEqual([4 + t, 4 + t - 3]);
    }
  });

  test('leaves a sound where it is heard when the picture plays at another speed, or backwards', () => {
    for (const more of [{ speed: 2 }, { rev: true }]) {
      VX.v1 = [main(1, { in: 0, out: 8, ...more })];
      VX.audio = [sound(50, { link: 1, in: 0, out: 8 })];
      // The sound runs at its own speed and direction, so the picture's cut is no cut in it; it
      // stays one piece from 0 to 8.
      splitItem('v1', VX.v1[0] as MainClip, 3);
      vSyncLinks();
      expect(VX.audio.map((item) => [item.start, item.in, item.out])).toEqual([[0, 0, 8]]);
    }
  });

  test('cuts what is selected, else what lies under the playhead, else everything or nothing', () => {
    VX.time = 6;
    // The selected clip ends at 4 and is not under the playhead at 6, so the second clip is cut
    // instead, two seconds in.
    vSelect({ kind: 'v1', id: 1 });
    vSplit();
    expect(VX.v1.map((clip) => itemDur(clip))).toEqual([4, 2, 2, 4]);
    VX.texts = [text(70, 5, 4)];
    // The main track already has a cut at 6, so only the text is parted. After that every item has
    // an edge there, and the third attempt leaves neither a change nor an undo step.
    vSplit(true);
    expect(VX.texts.map((item) => [item.start, item.dur])).toEqual([
      [5, 1],
      [6, 3],
    ]);
    const steps = VX.undo.length;
    vSplit(true);
    expect([VX.undo.length, toastText()]).toEqual([steps, 'Nothing to split at the playhead.']);
  });
});

test('a copy goes in on the nearer side of the clip under the playhead, with its sound', () => {
  VX.audio = [sound(50, { link: 1, in: 10, out: 14 })];
  const entries = cloneSel([{ kind: 'v1', id: 1 }]);
  expect(entries.map(({ kind }) => kind)).toEqual(['v1', 'audio']);
  // The clip under 5 lies from 4 to 8. Its middle is 6, so the copy goes in before it, at index 1.
  pasteItems(entries, 5);
  expect(VX.v1.map((clip) => clip.id > 3)).toEqual([false, true, false, false]);
  expect(VX.audio[1]?.link).toBe(VX.v1[1]?.id);
  // Copied without its clip, a sound has nothing among the pasted items to be linked to, so its
  // link is dropped.
  pasteItems(cloneSel([{ kind: 'audio', id: 50 }]), 1);
  expect(VX.audio[2]?.link).toBeUndefined();
  // What is copied together lies as it did, also where the clip makes room for itself.
  VX.texts = [text(70, 1, 1)];
  // The earliest entry started at 0 and stands for the paste time, so what started at 1 lands at 5
  // + 1 − 0 = 6. The clip itself snaps to the cut at 4, and the title and the sound still keep
  // their places to each other.
  pasteItems(
    cloneSel([
      { kind: 'v1', id: 1 },
      { kind: 'text', id: 70 },
      { kind: 'audio', id: VX.audio[2]!.id },
    ]),
    5,
  );
  expect([VX.texts[1]?.start, VX.audio.at(-1)?.start]).toEqual([6, 6]);
});

test('a copy is heard by what came back for its sound, too', () => {
  VX.audio = [sound(50, { start: 0, in: 0, out: 12, inStep: true })];
  // At the playhead, but before the clip that lies there.
  pasteItems(cloneSel([{ kind: 'v1', id: 2 }]), 1);
  // The copied clip lay from 4 to 8, so it takes along that part of the long sound. The copy goes
  // in at the very beginning, and its sound starts there at 0, not at the playhead's 1. The long
  // sound moves to 4 with the clips that it belongs to.
  const heard = VX.audio.map(({ start, in: from, out }) => [start, from, out]);
  expect(heard.sort(([one], [other]) => one! - other!)).toEqual([
    [0, 4, 8],
    [4, 0, 12],
  ]);
  // Music that goes on behind the film ends where the copy is heard.
  VX.audio = [sound(50, { start: 0, in: 0, out: 60, inStep: true })];
  // The track is 16 seconds long after the first paste, and clip 2 starts at 8 by now, hence the
  // part from 8 to 12. The copy is appended at 16, and the music is shortened by the 44 seconds
  // that would have sounded on.
  pasteItems(cloneSel([{ kind: 'v1', id: 2 }]), 16);
  expect(VX.audio.map(({ start, in: from, out }) => [start, from, out])).toEqual([
    [0, 0, 16],
    [16, 8, 12],
  ]);
});

test('deleting closes the main track; with the gap closed, all that follows moves up', () => {
  VX.texts = [text(70, 1, 1), text(71, 9, 1)];
  VX.audio = [sound(50, { link: 1, in: 10, out: 14 }), sound(51, { start: 9 })];
  VX.markers = [2, 9];
  // The later clip comes first, as the order of selection must not matter for how far the rest
  // moves.
  vSetSel([
    { kind: 'v1', id: 2 },
    { kind: 'v1', id: 1 },
  ]);
  const whole = takeSnapshot();
  vDeleteSel(true);
  // The title over the first clip goes with it, and the one at 9 moves up by both clips' 8
  // seconds.
  expect([VX.v1.map((clip) => clip.id), VX.texts.map((item) => [item.id, item.start])]).toEqual([
    [3],
    [[71, 1]],
  ]);
  // A marker within the deleted span is kept and lands where the span closed, at 0. The linked
  // sound goes with its clip.
  expect([VX.audio.map((item) => [item.id, item.start]), VX.markers]).toEqual([[[51, 1]], [0, 1]]);
  expect(toastText()).toBe('Deleted 2 items');
  vUndo();
  expect(takeSnapshot()).toBe(whole);
});

test.each<[string, closes: boolean, last: number]>([
  ['also closes the gap of the one before it', true, 5],
  ['leaves that open', false, 6],
])('what follows a clip moves up once when that goes with titles, and the last title %s', (_, closes, last) => {
  VX.texts = [text(70, 0, 4), text(71, 5, 2), text(72, 8, 1), text(73, 10, 1)];
  vSetSel([
    { kind: 'text', id: 70 },
    { kind: 'text', id: 72 },
    { kind: 'v1', id: 1 },
  ]);
  vDeleteSel(closes);
  // The first title covered the same four seconds as the clip, and these may count only once: the
  // title at 5 moves to 1. The last one goes from 10 to 6, and to 5 when the one-second gap of the
  // title at 8 is closed too.
  expect(VX.texts.map((item) => [item.id, item.start])).toEqual([
    [71, 1],
    [73, last],
  ]);
});

test('when all clips are replaced, titles and sounds wait for the new ones where they are', () => {
  VX.texts = [text(70, 1, 2), text(71, 5, 2)];
  VX.audio = [sound(50, { start: 1 }), sound(51, { start: 6 })];
  vSetSel(VX.v1.map(({ id }) => ({ kind: 'v1', id })));
  vDeleteSel();
  editMainTrack(() => VX.v1.push(main(9)));
  expect([...VX.texts, ...VX.audio].map(({ id, start }) => [id, start])).toEqual([
    [70, 1],
    [71, 5],
    [50, 1],
    [51, 6],
  ]);
});

test.each([false, true])(
  'with a scene and then its voice, the others speak over their own scenes again (%s)',
  (closes) => {
    VX.v1.push(main(4));
    VX.audio = [0, 4, 8, 12].map((start, i) => sound(50 + i, { start, out: 3.5, voice: true }));
    for (const ref of [{ kind: 'v1', id: 2 } as const, { kind: 'audio', id: 51 } as const]) {
      vSelect(ref);
      vDeleteSel(closes);
    }
    // Scenes 3 and 4 now start at 4 and 8, and so do their voices. Deleting the voice in a second
    // step must not move them up again, even when gaps are closed.
    expect(VX.audio.map(({ id, start }) => [id, start])).toEqual([
      [50, 0],
      [52, 4],
      [53, 8],
    ]);
  },
);

test('a gap closes only where there is one', () => {
  VX.texts = [text(70, 0, 1), text(71, 3, 1), text(72, 5, 1)];
  // Second 2 lies in the gap from 1 to 3, so both later titles move up by 2. Afterwards 1.5 is
  // covered by the second title, and there is nothing to close.
  vCloseGap('text', 0, 2);
  expect(VX.texts.map((item) => item.start)).toEqual([0, 1, 3]);
  vCloseGap('text', 0, 1.5);
  expect(toastText()).toBe('No gap to close here.');
});

test('a clip’s sound on its own lane plays the same moment, sounds the same, and moves with the clip', () => {
  const shape = { eq: { lo: 3, mid: 0, hi: -2 }, comp: 0.5 };
  Object.assign(VX.v1[1]!, shape);
  vDetachAudio({ kind: 'v1', id: 2 });
  const [item] = VX.audio as [SoundItem];
  expect(item).toMatchObject(shape);
  expect([item.start, item.in, item.link, VX.v1[1]?.mute]).toEqual([4, 10, 2, true]);
  // Reversing gives 3, 2, 1, and taking the middle one out to the front gives 2, 3, 1. The sound
  // has to find its clip by the link, as neither its place nor its neighbours are the same.
  VX.v1.reverse();
  VX.v1.unshift(...VX.v1.splice(1, 1));
  vSyncLinks();
  expect(item.start).toBe(0);
  vDetachAudio({ kind: 'v1', id: 2 });
  expect(toastText()).toContain('The sound is already on its own track.');
});

test('many cuts ripple through captions with their words, sounds and markers', () => {
  VX.texts = [
    {
      ...text(70, 1, 3),
      words: [
        { w: 'a', s: 0, e: 1 },
        { w: 'b', s: 2, e: 3 },
      ],
    },
  ];
  VX.audio = [sound(50, { link: 1, in: 10, out: 14 }), sound(51, { start: 6 })];
  VX.markers = [2.5, 3, 3.5];
  VX.chapters = { '3.00': 'Lake', '3.50': 'Home' };
  // Short as it is, it lies elsewhere.
  VX.texts.push(text(71, 8, 0.08));
  const [first, second] = VX.v1 as [MainClip, MainClip];
  second.rev = true;
  // The two ranges of the first clip are out of order and overlap; together they take 2 to 3, one
  // second and not 1.25. The second clip plays backwards and is left whole, so its range removes
  // nothing.
  const removed = applyCutPlan([
    {
      it: first,
      start: 0,
      r: [
        [2.5, 3],
        [2, 2.75],
      ],
    },
    { it: second, start: 4, r: [[0, 1]] },
  ]);
  expect(removed).toBeCloseTo(1);
  expect(VX.v1.map((clip) => [clip.in, clip.out])).toEqual([
    [10, 12],
    [13, 14],
    [10, 14],
    [10, 14],
  ]);
  // The caption loses the second between its words, and word b moves from 2 to 1 within it.
  expect([VX.texts[0]?.dur, VX.texts[0]?.words?.[1]]).toEqual([2, { w: 'b', s: 1, e: 2 }]);
  // The markers at 2.5 and 3 both land at 2 and become one. The linked sound is cut in two like
  // its picture, which makes three sounds in all.
  expect([VX.markers, VX.audio[0]?.start, VX.audio.length]).toEqual([[2, 2.5], 5, 3]);
  expect([VX.chapters['2.00'], VX.chapters['2.50'], VX.texts.length]).toEqual(['Lake', 'Home', 2]);
});

test('what is too short to be left between two cuts goes from everything else as well', () => {
  VX.texts = [text(70, 3.5, 1)];
  const removed = applyCutPlan([
    {
      it: VX.v1[0] as MainClip,
      start: 0,
      r: [
        [1, 2],
        [2.03, 3],
      ],
    },
  ]);
  // The 0.03 seconds between the cuts are dropped as well, so exactly 2 seconds go and the title
  // moves from 3.5 to 1.5. Were they dropped from the picture alone, titles would lag behind it.
  expect([removed, itemStart('v1', VX.v1[2] as MainClip), VX.texts[0]?.start]).toEqual([2, 2, 1.5]);
});

test('a cut next to a transition moves what follows as far as the captions', () => {
  const [first, second, third] = VX.v1 as [MainClip, MainClip, MainClip];
  first.tr = { type: 'dissolve', dur: 1 };
  VX.texts = [text(70, 7, 1)];
  // The piece before the cut is 1.5 seconds long, so the transition shrinks from 1 to 0.75. That
  // gives back 0.25 of the second cut out, and titles must move by the 0.75 that remains, not by
  // the full second.
  expect(itemStart('v1', third)).toBe(7);
  // The transition takes half of what is left before the cut.
  expect(applyCutPlan([{ it: second, start: 3, r: [[1.5, 2.5]] }])).toBe(0.75);
  expect([itemStart('v1', third), VX.texts[0]?.start]).toEqual([6.25, 6.25]);
});

test.each([
  ['on both sides of a transition', { 0: [2.5, 4], 1: [0, 1.5] }],
  ['of a whole clip between two', { 1: [0, 4] }],
])('cuts %s leave a caption and a dub with their moments', (_, cuts) => {
  const [first, second, third] = VX.v1 as [MainClip, MainClip, MainClip];
  first.tr = second.tr = { type: 'dissolve', dur: 1 };
  VX.texts = [text(70, 8, 1)];
  VX.audio = [sound(80, { out: 10, inStep: true })];
  const plans = Object.entries(cuts).map(([i, range]) => {
    const it = VX.v1[Number(i)]!;
    return { it, start: itemStart('v1', it), r: [range as [number, number]] };
  });
  applyCutPlan(plans);
  const now = itemStart('v1', third) + 2;
  expect(VX.texts[0]?.start).toBeCloseTo(now);
  const heard = VX.audio.filter(({ start, in: from, out }) => start <= now && now < start + out - from);
  // The source second heard at the caption's moment. It was 8 before the cuts and has to be 8
  // still, in exactly one piece of the dub, so that nothing is heard twice or missing there.
  expect(heard.map(({ start, in: from }) => from + now - start)).toEqual([expect.closeTo(8)]);
});

test('titles of markers move, go and come back with them', () => {
  VX.markers = [1.004, 9.006];
  VX.chapters = { '0.00': 'Start', '9.01': 'Lake' };
  vSelect({ kind: 'v1', id: 1 });
  vDeleteSel(true);
  // Titles are found by the marker's time in two decimals, while the marker keeps its exact one:
  // 9.006 becomes 5.006, and its key goes from 9.01 to 5.01.
  expect([VX.markers, VX.chapters]).toEqual([[0, 5.006], { '0.00': 'Start', '5.01': 'Lake' }]);
  removeMarker(1);
  expect(VX.chapters).toEqual({ '0.00': 'Start' });
  vUndo();
  vUndo();
  expect([VX.markers, VX.chapters['9.01']]).toEqual([[1.004, 9.006], 'Lake']);
});

test('a scene that goes takes its title along, in whatever order they were given', () => {
  VX.markers = [0, 4, 8];
  VX.chapters = { '8.00': 'Home', '4.00': 'Lake', '0.00': 'Start' };
  vSelect({ kind: 'v1', id: 2 });
  vDeleteSel();
  // The markers at 4 and 8 meet at 4. The title of the deleted scene must not win there, though
  // its key is the same as the new one of the scene that follows.
  expect([VX.markers, VX.chapters]).toEqual([[0, 4], { '0.00': 'Start', '4.00': 'Home' }]);
});

describe('a trimming tool', () => {
  const drag = (tool: TimelineTool, index: number, from: number, to: number) => {
    VX.tool = tool;
    const at = (seconds: number) => ({ clientX: seconds * VX.pps }) as PointerEvent;
    const gesture = toolDragStart('v1', VX.v1[index] as MainClip, at(from));
    // The stop halfway shows that a tool measures from the press: if each move were added to the
    // one before, the item would end up too far.
    gesture?.move(at((from + to) / 2));
    gesture?.move(at(to));
    gesture?.end(at(to));
    return VX.v1.map((clip) => [clip.in, clip.out]);
  };

  test('moves a cut or a clip, and the whole keeps its length', () => {
    VX.texts = [text(70, 4.2, 1)];
    VX.audio = [sound(80, { out: 12, voice: true, inStep: true })];
    const others = JSON.stringify([VX.texts, VX.audio]);
    // A roll by one second lengthens the first clip to 15 and starts the second at 11. The slide
    // back then leaves the second as it is and takes the second from the first, giving it to the
    // third, whose start becomes 9.
    expect(drag('roll', 1, 4.5, 5.5)).toEqual([
      [10, 15],
      [11, 14],
      [10, 14],
    ]);
    expect(drag('slide', 1, 6, 5)).toEqual([
      [10, 14],
      [11, 14],
      [9, 14],
    ]);
    expect(v1Starts().at(-1)).toBe(7);
    expect(JSON.stringify([VX.texts, VX.audio])).toBe(others);
    (VX.v1[0] as MainClip).rev = true;
    // Played backwards, the source's start shows at the clip's end.
    expect(drag('roll', 1, 4.5, 5.5)[0]).toEqual([9, 14]);
  });

  test('moves the cut of the clips’ own sounds too, and what was set in time stays there', () => {
    VX.audio = [
      sound(50, { link: 1, start: 0, in: 10, out: 14 }),
      sound(51, { link: 2, start: 4, in: 10, out: 14 }),
    ];
    const [first, second] = VX.v1 as [MainClip, MainClip];
    second.vk = [1, 2].map((t) => ({ t, v: -t }));
    drag('roll', 1, 4.5, 5);
    expect(VX.audio.map((item) => [item.in, item.out])).toEqual([
      [10, 14.5],
      [10.5, 14],
    ]);
    // The second clip loses half a second at its head, so its volume points move by as much to
    // stay with the same words.
    expect(second.vk.map(({ t }) => t)).toEqual([0.5, 1.5]);
    // A ramp stretches with its clip; the whole still keeps its length, and nothing turns negative.
    first.ramp = { a: 4, b: 0.1, c: 4 };
    const end = mainTrackEnd();
    // The pointer goes far beyond the clip's start, yet the clip must keep some length: its end
    // stays behind its beginning at 10.
    expect(drag('roll', 1, itemDur(first) + 0.5, -99)[0]?.[1]).toBeGreaterThan(10);
    expect(mainTrackEnd()).toBeCloseTo(end);
  });

  test('slips the source under the clip as far as there is any', () => {
    // Dragging to the right shows earlier source, 2 seconds here. The next drag asks for 98 more
    // and stops at the source's start, with the length still 4. Played backwards, the same
    // direction shows later source.
    expect(drag('slip', 0, 1, 3)[0]).toEqual([8, 12]);
    expect(drag('slip', 0, 1, 99)[0]).toEqual([0, 4]);
    (VX.v1[0] as MainClip).rev = true;
    expect(drag('slip', 0, 1, 2)[0]).toEqual([1, 5]);
  });

  test('needs a neighbour, and leaves no step when nothing changed', () => {
    VX.undo = [];
    drag('slide', 0, 1, 2);
    expect(toastText()).toBe('Slide needs a clip on each side.');
    drag('roll', 1, 4.5, 4.5);
    expect(VX.undo).toEqual([]);
  });
});

test('a new title finds a free lane and is selected; a marker that is there already stays one', () => {
  VX.time = 1;
  vAddText();
  vAddText({ text: 'Second' });
  expect(VX.texts.map((item) => [item.text, item.lane])).toEqual([
    ['Your title', 0],
    ['Second', 1],
  ]);
  expect(selAll()).toEqual([{ kind: 'text', id: VX.texts[1]?.id }]);
  vMarker();
  const steps = VX.undo.length;
  VX.time = 1.015;
  vMarker();
  expect([VX.markers, VX.undo.length]).toEqual([[1], steps]);
  const [title] = VX.texts;
  expect(title && [itemStart('text', title), itemLength('text', title)]).toEqual([1, 3]);
});

test('an adjustment layer lasts as long as the project allows, on a free lane', () => {
  VX.v1 = [];
  vAddAdjustment();
  expect(VX.ovl[0]).toMatchObject({ adj: true, start: 0, out: 5, lane: 0 });
  VX.v1.push(normItem({ id: 1, in: 0, out: 10 }, 'v1'));
  VX.time = 4;
  vAddAdjustment();
  expect(VX.ovl[1]).toMatchObject({ start: 4, out: 5, lane: 1 });
  VX.time = 9;
  vAddAdjustment();
  // Only one second of the video is left at 9, but a layer gets at least 2. The first layer ended
  // at 5, so lane 0 is free again.
  expect(VX.ovl[2]).toMatchObject({ start: 9, out: 2, lane: 0 });
  VX.time = 11;
  vAddAdjustment();
  expect(VX.ovl[3]).toMatchObject({ start: 11, out: 2 });
});

test('silent pictures last longer by their transitions, so that a voice over them ends with the video', () => {
  // A dub turns the clips' own voices down instead of off.
  const silent = [{ mute: true }, { volume: 0 }, { mute: true }];
  VX.v1 = [200, 100, 200].map((mediaId, i) => main(i + 1, { mediaId, ...silent[i], in: 0, out: 4 }));
  VX.audio = [sound(80, { in: 0, out: 12 })];
  const cross = (dur: number) => () => {
    for (const clip of VX.v1.slice(0, -1)) clip.tr = { type: 'cross', dur };
  };
  // The durations follow each other on the same clips, so what was lent for one has to be taken
  // back before the next; otherwise the starts would drift. At 0 everything is as it began.
  for (const dur of [1, 0.5, 2.5, 0]) {
    expect(changeTransitions(cross(dur))).toBe(0);
    expect(v1Starts().map((start) => Number(start.toFixed(3)))).toEqual([0, 4, 8]);
  }
  // Films that speak themselves can't, so the words that are lost are told.
  VX.v1 = [main(1), main(2), main(3)];
  expect(changeTransitions(cross(1))).toBeCloseTo(2);
});

test.each([{ mute: true }, { volume: 0 }])(
  'a film with %o that is shown to its end keeps that when a transition comes and goes',
  (silent) => {
    for (const voice of [false, true]) {
      // The clips end with the source at 60, so there is nothing behind them to show for longer.
      VX.v1 = [1, 2].map((id) => main(id, { ...silent, in: 50, out: 60 }));
      VX.audio = voice ? [sound(80, { in: 0, out: 20, voice })] : [];
      for (const type of ['cross', 'none', 'cross', 'none']) {
        changeTransitions(() => {
          VX.v1[0]!.tr = { type, dur: 1 };
        });
        expect(VX.v1[0]).toMatchObject({ in: 50, out: 60 });
      }
    }
    // So does a dub that was stored with its transition.
    VX.v1[0] = main(1, { volume: 0, in: 50, out: 60, tr: { type: 'cross', dur: 1 } });
    changeTransitions(() => {
      VX.v1[0]!.tr.type = 'none';
    });
    expect(VX.v1[0]).toMatchObject({ in: 50, out: 60 });
  },
);

test.each([true, false])(
  'photos that were stored with a transition give back what a voice lent them: %s',
  (voice) => {
    // With the transition these last 5 + 4 − 1 = 8 seconds, just as long as the voice. That marks
    // the fifth second of the first photo as lent, and it goes back to 4; without a voice it is
    // the photo's own.
    VX.v1 = [5, 4].map((out, i) => main(i, { mediaId: 200, in: 0, out, tr: { type: 'cross', dur: 1 } }));
    VX.audio = voice ? [sound(80, { out: 8, voice })] : [];
    changeTransitions(() => {
      VX.v1[0]!.tr.type = 'none';
    });
    expect(VX.v1.map(({ out }) => out)).toEqual([voice ? 4 : 5, 4]);
  },
);

test('clips whose own sounds are heard on a lane don’t last longer, and these keep that lane', () => {
  VX.v1 = [1, 2].map((id) => main(id, { mute: true, in: 0, out: 4 }));
  VX.audio = [1, 2].map((id) => sound(50 + id, { link: id, start: 4 * id - 4 }));
  VX.audio.push(sound(80, { out: 8, voice: true, lane: 1 }));
  editTransitions(() => {
    VX.v1[0]!.tr = { type: 'cross', dur: 1 };
  });
  // The second sound follows its clip from 4 to 3 and overlaps the first for a second, yet both
  // stay on lane 0.
  expect(VX.audio.map(({ start, lane }) => [start, lane])).toEqual([
    [0, 0],
    [3, 0],
    [0, 1],
  ]);
});

test.each<[string, SoundItem[], lasts: number]>([
  ['without a sound', [], 10.8],
  ['under a song that goes on behind them', [sound(80, { out: 60 })], 10.8],
  ['beside a sound over the first one', [sound(80, { start: 1, out: 2 })], 10.8],
  ['under a song that ends with them', [sound(80, { out: 12 })], 12],
  ['under a voice', [sound(80, { out: 60, voice: true })], 12],
  ['under a voice in pieces', [0, 4, 8].map((t) => sound(80 + t, { start: t, voice: true })), 12],
  ['under a dub that pauses', [0, 4.3, 8.3].map((t) => sound(80, { start: t, out: 3.7, inStep: true })), 12],
  ['under a voice that ends at the second cut', [sound(80, { out: 8, voice: true })], 11.4],
  ['under a dub of the last one', [sound(80, { start: 9, out: 3, inStep: true })], 11.4],
  ['under a dub that ends at the second cut', [sound(80, { out: 7.7, inStep: true })], 12],
  ['under a dub that ends long before that', [sound(80, { out: 7.3, inStep: true })], 11.4],
])('photos with transitions %s', (_, sounds, lasts) => {
  VX.v1 = [1, 2, 3].map((id) => main(id, { mediaId: 200, in: 0, out: 4 }));
  VX.audio = sounds;
  const set = (type: string) => () => {
    for (const clip of VX.v1.slice(0, -1)) clip.tr = { type, dur: 0.6 };
  };
  changeTransitions(set('cross'));
  // Two transitions of 0.6 take 1.2 from 12 seconds, which leaves 10.8. Each cut that a voice
  // needs in its place is lent 0.6 again: 11.4 with one of them, 12 with both.
  expect(mainTrackEnd()).toBeCloseTo(lasts);
  // What was lent comes back, also when the sound has gone; what somebody chose since stays.
  VX.audio = [];
  VX.v1[1]!.out = 5;
  changeTransitions(set('none'));
  expect(VX.v1.map(({ out }) => Number(out.toFixed(6)))).toEqual([4, 5, 4]);
});

test('in older projects a logo lasts as long as it did, and ends with the video only if it does so now', () => {
  const logo = (id: number, start: number, out: number) =>
    normItem({ id, mediaId: 200, brand: 'logo', start, in: 0, out }, 'ovl');
  VX.ovl = [logo(60, 0, 5), logo(61, 5, 7)];
  // The first sync must run while the video is still 12 seconds long: the second logo ends there,
  // at 5 + 7, and so follows the new end at 16 with a length of 11. The first one ended at 5 and
  // keeps its length.
  vSyncLinks();
  VX.v1.push(main(4));
  vSyncLinks();
  expect(VX.ovl.map(({ out }) => out)).toEqual([5, 11]);
});

test('captions and sounds stay with what the clips say when transitions make these overlap', () => {
  const caption = (start: number) => normItem({ id: start, text: 'Hello', cap: true, start, dur: 2 }, 'text');
  const cross = () => {
    for (const clip of VX.v1.slice(0, -1)) clip.tr = { type: 'cross', dur: 1 };
  };
  const starts = () => [...VX.texts, ...VX.audio].map(({ start }) => Number(start.toFixed(6)));
  // A narrator speaks on, and his captions stay with him.
  for (const [spoken, expected] of [
    [{ start: 9.5, in: 0, out: 1 }, [1, 4, 7, 7.5]],
    [{ start: 0, in: 0, out: 12, voice: true }, [1, 5, 9, 0]],
  ] as const) {
    VX.v1 = [main(1, { in: 0, out: 4 }), main(2, { in: 4, out: 8 }), main(3, { in: 8, out: 12 })];
    VX.texts = [1, 5, 9].map(caption);
    VX.audio = [sound(80, spoken)];
    editTransitions(cross);
    // The clips now start at 0, 3 and 6. Captions of their own speech move along, and so does the
    // sound that began 1.5 seconds into the third clip, from 9.5 to 7.5. Under the narrator
    // nothing moves.
    expect(starts()).toEqual(expected);
    expect(VX.texts.map(({ dur }) => Number(dur.toFixed(6)))).toEqual([2, 2, 2]);
  }
});

test('short words around a cut are all seen, one after the other, when a transition comes there', () => {
  VX.texts = [3.4, 3.7, 4, 4.3].map((start) => text(start * 10, start, 0.3));
  // Moved with their clips alone, the words at 4 and 4.3 would land at 3 and 3.3, before or over
  // the ones at 3.4 and 3.7 that are spoken first.
  editTransitions(() => {
    VX.v1[0]!.tr = { type: 'cross', dur: 1 };
  });
  const ends = VX.texts.map(({ start, dur }) => start + dur);
  expect(VX.texts.every(({ dur }) => dur > 0.1)).toBe(true);
  // The loop leaves out the first text, so `ends[i]` is the end of the one before: each has to
  // start where that one stops, without gap or overlap.
  for (const [i, { start }] of VX.texts.slice(1).entries()) expect(start).toBeCloseTo(ends[i]!);
});
