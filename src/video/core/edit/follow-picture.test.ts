// @vitest-environment happy-dom
import { beforeEach, describe, expect, test } from 'vitest';
import { toastText, useEmptyProject } from '../test-kit';
import { itemDur, kfValue, srcTime, v1At, v1Starts, vDuration } from '../time';
import type { KeyframeProp, Keyframes, MainClip, MediaRecord, OverlayClip, TextItem } from '../types';
import { defaultMask, normItem, VX } from '../vx';
import { applyCutPlan } from './cut-plan';
import { editMainTrack } from './follow-clips';
import { meet, placeOf } from './giving-way';
import { changePace } from './pace';
import { deleteItems } from './remove';
import { splitItem } from './split';

// Lays a cover and a sticker on a number plate that swings to and fro in the film, edits the main
// track, and checks that both still lie on the plate wherever its part of the film is seen. The
// place of the plate depends on the time in the film alone, so the right place can be worked out
// after any cut, move or change of speed. Later tests look at single layers: which are cut in
// pieces, which stay whole, which go with their clip, and when the user is told that something
// could not follow.
useEmptyProject();

/**
 * Clip n shows the film from 4n to 4n + 4 s. Clips 1, 2 and 3 thus play 4 s to 16 s without a
 * break and start at 0, 4 and 8 s on the track.
 */
const main = (id: number, more: Partial<MainClip> = {}) =>
  normItem({ id, mediaId: 100, in: 4 * id, out: 4 * id + 4, ...more }, 'v1');

/** Where the number plate is at each second of the film: it drives to and fro. */
const plate = (source: number) => Math.sin(3 * source) / 3;

/** A path that lies on the plate while the clips play from 1 s to 11 s. */
function path() {
  // About 500 keys, 0.02 s apart, since straight lines between keys must come close to a sine. Key
  // times count from the start of the layer, which lies at 1 s on the track; hence `1 + t`. The
  // clips have to be in `VX.v1` already.
  const keys = [];
  for (let t = 0; t <= 10; t += 0.02) {
    const { a } = v1At(1 + t);
    keys.push({ t, v: plate(srcTime(a!.c, a!.local)), e: 'linear' });
  }
  return keys;
}

/** Goes evenly from one place to another. */
const ways = (...props: KeyframeProp[]): Keyframes =>
  Object.fromEntries(props.map((prop) => [prop, [0, 10].map((t) => ({ t, v: t / 20, e: 'linear' }))]));

const covers = () => VX.ovl.filter((clip) => clip.mask);
/**
 * Looked up at each call, because an edit may put another clip in this place.
 */
const first = () => VX.v1[0]!;
const second = () => VX.v1[1]!;

beforeEach(() => {
  VX.media = new Map([[100, { id: 100, kind: 'video', duration: 60 } as MediaRecord]]);
  // New ids count from 1000, so pieces can be told from the layers of the setup, 50 and 60.
  VX.nextId = 1000;
  // Has to come before the layers, whose paths are read from these clips.
  VX.v1 = [main(1), main(2), main(3)];
  const cover = {
    id: 50,
    adj: true,
    start: 1,
    in: 0,
    out: 10,
    mask: { ...defaultMask(), type: 'rect' },
  } as const;
  VX.ovl = [normItem({ ...cover, kf: { mx: path() } }, 'ovl')];
  const sticker = { id: 60, text: '★', start: 1, dur: 10, sticker: true };
  VX.texts = [normItem({ ...sticker, kf: { x: path(), y: path() } }, 'text')];
});

/** At each moment that was covered both lie on the plate. */
function expectCovered(stickerToo = true): void {
  const layers: (OverlayClip | TextItem)[] = [...covers(), ...(stickerToo ? VX.texts : [])];
  // Each piece needs an id of its own.
  expect(new Set(layers.map(({ id }) => id)).size).toBe(layers.length);
  // Within a path each key must come strictly later than the one before; two keys at one time fail
  // as well.
  for (const { kf } of layers)
    for (const { t, prop, next } of Object.entries(kf).flatMap(([prop, keys]) =>
      keys.slice(1).map((key, i) => ({ prop, t: keys[i]!.t, next: key.t })),
    ))
      expect(next, `${prop} at ${t} s`).toBeGreaterThan(t);
  const places = covers().map(placeOf);
  // Pieces on the same lane must not overlap in time.
  expect(
    places.some((one, i) => places.slice(0, i).some((two) => one.lane === two.lane && meet(one, two))),
  ).toBe(false);
  // Some 27 samples a second, which also fall between the keys.
  for (let t = 0.013; t < vDuration(); t += 0.037) {
    const { a, b } = v1At(t);
    if (!a) continue;
    if (b) {
      // Both clips are seen, and their plates.
      const places = covers()
        .filter(({ start, out }) => t >= start && t < start + out)
        .map((layer) => kfValue(layer, 'mx', t - layer.start, 99));
      // Either clip needs a cover near its own plate, whichever of them that is. With no cover at
      // this moment `Math.min()` gives Infinity, and the check fails.
      for (const { c, local } of [a, b]) {
        const away = places.map((place) => Math.abs(place - plate(srcTime(c, local))));
        expect(Math.min(...away), `${t} s`).toBeLessThan(0.03);
      }
      continue;
    }
    const source = srcTime(a.c, a.local);
    // The layers first lay over 5 s to 15 s of the film; 0.05 s at both ends is left out of the
    // judgement. Clips of other media count as never covered.
    const wasCovered = a.c.mediaId === 100 && source > 5.05 && source < 14.95;
    const over = layers.filter((layer) => {
      const length = 'dur' in layer ? layer.dur : itemDur(layer);
      return t >= layer.start && t < layer.start + length;
    });
    // Exactly one cover, and one sticker where these count: a missing piece fails here, and so
    // does a doubled one.
    if (wasCovered) expect(over.length, `${t} s, ${source} s of the film`).toBe(stickerToo ? 2 : 1);
    for (const layer of over) {
      // A layer without such keys yields 99, which is far from any plate.
      const place = kfValue(layer, 'dur' in layer ? 'x' : 'mx', t - layer.start, 99);
      // The plate moves by at most 1 a second, so a layer that is more than 0.03 s out of step
      // fails where the plate is fastest.
      if (wasCovered) expect(Math.abs(place - plate(source)), `${t} s, ${source} s`).toBeLessThan(0.03);
    }
  }
}

describe('what lies on something in the picture stays on it', () => {
  test.each<[string, () => void]>([
    ['when nothing happens', () => {}],
    [
      'after cuts',
      () =>
        applyCutPlan([
          {
            it: first(),
            start: 0,
            r: [
              [1.5, 2.5],
              [3, 3.4],
            ],
          },
        ]),
    ],
    ['after cuts across a whole clip', () => applyCutPlan([{ it: second(), start: 4, r: [[0, 4]] }])],
    [
      'when a part is deleted',
      () => {
        // Now `second()` is the rear half of the first clip, from 2 s to 4 s. The next split
        // halves that again, and the piece from 2 s to 3 s is deleted.
        splitItem('v1', first(), 2);
        splitItem('v1', second(), 3);
        deleteItems([{ kind: 'v1', id: second().id }]);
      },
    ],
    [
      'when a part is deleted with its gap',
      () => {
        splitItem('v1', second(), 5.5);
        deleteItems([{ kind: 'v1', id: 2 }], { layers: 'all' });
      },
    ],
    [
      'when a clip is trimmed',
      () =>
        editMainTrack(() => {
          // Takes film away at the front of one clip and at the end of the next, so 12 s become
          // 8.5 s.
          first().in += 1.5;
          second().out -= 2;
        }),
    ],
    ['when clips change places', () => editMainTrack(() => VX.v1.reverse())],
    ['when something comes between', () => editMainTrack(() => VX.v1.splice(1, 0, main(9, { mediaId: 300 })))],
    [
      'at another speed',
      () => editMainTrack(() => changePace(second(), () => Object.assign(second(), { speed: 2 }))),
    ],
    [
      'backwards',
      () => editMainTrack(() => changePace(second(), () => Object.assign(second(), { rev: true }))),
    ],
    [
      'with a speed ramp',
      () =>
        editMainTrack(() =>
          changePace(second(), () => Object.assign(second(), { ramp: { a: 2, b: 0.5, c: 1 } })),
        ),
    ],
    [
      'when transitions come in',
      () =>
        editMainTrack(() => {
          // Neighbours overlap by 1 s each, so the clips start at 0, 3 and 6 s, and two plates are
          // seen at once in between.
          first().tr = second().tr = { type: 'cross', dur: 1 };
        }),
    ],
    [
      'through many changes elsewhere while its clip plays backwards',
      () => {
        editMainTrack(() => changePace(second(), () => Object.assign(second(), { rev: true })));
        // Each round brings the last clip to the front; the arguments are read before `splice`
        // removes anything. After 100 rounds the order is 3, 1, 2. Errors that add up from edit to
        // edit, or pieces that pile up, would show here.
        for (let i = 0; i < 100; i++) editMainTrack(() => VX.v1.splice(0, 3, VX.v1[2]!, VX.v1[0]!, VX.v1[1]!));
      },
    ],
  ])('%s', (_, change) => {
    change();
    expectCovered();
  });
});

test.each([
  [2, 2],
  [3, 1],
])('a copy of a clip is covered, too, as number %i, and gets no sticker', (place, stickers) => {
  // At 2 the copy stands right behind its original and pushes the third clip away, so the sticker
  // is parted around it and the second piece gets id 1000. At 3 it stands at the end, where the
  // sticker remains in one piece.
  editMainTrack(() => VX.v1.splice(place, 0, { ...second(), id: 9 }));
  expectCovered(false);
  expect(VX.texts.map(({ id }) => id)).toEqual([60, 1000].slice(0, stickers));
});

test('a layer that ended right behind a cut ends with the first clip when these get a transition', () => {
  // The layer ends at 4.2 s, 0.2 s behind the cut at 4 s. With the transition the second clip
  // starts at 3 s already, yet the layer must end with the first one at 4 s: 1 s is left of it.
  VX.ovl = [normItem({ id: 50, mediaId: 100, inStep: true, start: 3, in: 0, out: 1.2 }, 'ovl')];
  VX.texts = [];
  editMainTrack(() => {
    first().tr = { type: 'cross', dur: 1 };
  });
  expect(VX.ovl.map((clip) => [clip.start, itemDur(clip)])).toEqual([[3, 1]]);
});

test('a layer that was there first stays where it is when the first clip comes', () => {
  // With an empty track there is nothing that the cover could belong to.
  VX.v1 = [];
  editMainTrack(() => VX.v1.push(main(1)));
  expect(covers()).toMatchObject([{ start: 1, out: 10 }]);
});

test('a clip with a speed ramp stays covered when it is cut within its transition', () => {
  editMainTrack(() => changePace(second(), () => Object.assign(second(), { ramp: { a: 2, b: 0.5, c: 1 } })));
  editMainTrack(() => {
    second().tr = { type: 'cross', dur: 1 };
  });
  // The third clip starts where the transition begins, so 0.3 s later both clips are seen.
  splitItem('v1', second(), v1Starts()[2]! + 0.3);
  expectCovered(false);
});

test('covers beside a transition stay as they are when a clip is made anew', () => {
  editMainTrack(() => {
    first().tr = second().tr = { type: 'cross', dur: 0.6 };
  });
  // Times that were added up in another order differ by so little.
  for (const cover of covers()) cover.start -= 1e-12;
  const count = covers().length;
  // One edit for each clip, with the covers shifted by a hair: such a difference must not split
  // off slivers, which the count would show.
  for (const clip of VX.v1) editMainTrack(() => Object.assign(clip, { mediaId: 300 }));
  expect(covers()).toHaveLength(count);
});

test('a sticker stays as it is when something changes elsewhere', () => {
  // The sticker now ends at 6 s, before the third clip starts at 8 s, so shortening that one must
  // not touch even a key of it.
  VX.texts[0]!.dur = 5;
  const before = structuredClone(VX.texts);
  editMainTrack(() => (VX.v1[2]!.out -= 1));
  expect(VX.texts).toEqual(before);
});

test('another camera stays whole when its clip shows a wholly other part of the film, and a cover goes', () => {
  const cover = { ...VX.ovl[0]!, start: 5, out: 2 };
  // The camera lies over the whole second clip, the cover over its middle. The clip then shows 28
  // s to 32 s of the film instead of 8 s to 12 s, so nothing is left of what was covered.
  VX.ovl = [normItem({ id: 51, mediaId: 100, inStep: true, start: 4, in: 20, out: 24 }, 'ovl'), cover];
  editMainTrack(() => {
    second().in += 20;
    second().out += 20;
  });
  expect(VX.ovl).toMatchObject([{ start: 4, in: 20, out: 24 }]);
});

test.each([
  ['ofPicture', [50]],
  ['all', []],
] as const)('without its clip another camera goes, and a look only with layers: %s', (layers, left) => {
  // The look has no mask and lies within the second clip, from 5 s to 7 s. The layer in step
  // belongs to that clip's pictures and goes in both cases.
  const look = normItem({ id: 50, adj: true, start: 5, in: 0, out: 2 }, 'ovl');
  VX.ovl = [look, normItem({ id: 51, mediaId: 100, inStep: true, start: 4, in: 20, out: 24 }, 'ovl')];
  deleteItems([{ kind: 'v1', id: 2 }], { layers });
  expect(VX.ovl.map(({ id }) => id)).toEqual(left);
});

test('a sticker goes along when the clip under its start is cut out and the next one comes with a transition', () => {
  first().tr = { type: 'cross', dur: 1 };
  VX.texts[0]!.start = 5;
  VX.texts[0]!.dur = 6;
  // The clips start at 0, 3 and 7 s, and the whole second one is cut out. The third then overlaps
  // the first and starts at 3 s. Of the sticker, the 2 s over the lost clip go, and the 4 s over
  // the third remain.
  applyCutPlan([{ it: second(), start: 3, r: [[0, 4]] }]);
  // Over the last clip, which began at 7 s.
  expect(VX.texts).toMatchObject([{ start: 3, dur: 4 }]);
});

test('what a cut leaves of a clip beside a transition stays covered', () => {
  first().tr = { type: 'cross', dur: 1 };
  // The value equals the time in the first clip, so a place tells which moment it was made for.
  const mx = [0, 4].map((t) => ({ t, v: t, e: 'linear' }));
  Object.assign(VX.ovl[0]!, { start: 0, out: 4, kf: { mx } });
  applyCutPlan([{ it: first(), start: 0, r: [[2.8, 3.1]] }]);
  // 0.9 s are left, from 2.8 s on.
  const t = 3;
  // A cover that is not there at this moment counts as 0, so the largest value comes from one that
  // is. At 3 s the rest of the clip, which goes on from 3.1 s, has played for 0.2 s: 3.3 is due.
  const places = covers().map(({ start, out, kf }) =>
    t < start || t > start + out ? 0 : kfValue({ kf }, 'mx', t - start, 0),
  );
  expect(Math.max(...places)).toBeCloseTo(3.3);
});

test('a sticker that lay over the end of one clip and the next one moves on in order when both are seen at once', () => {
  // From 3.9 s to 13.9 s, with 0.1 s over the first clip. The second clip then starts at 2 s
  // instead of 4 s. The sticker goes with it and gives up that 0.1 s, which leaves 9.9 s.
  VX.texts[0]!.start = 3.9;
  editMainTrack(() => {
    first().tr = { type: 'cross', dur: 2 };
  });
  const [sticker, second] = VX.texts;
  expect(second).toBeUndefined();
  expect(sticker).toMatchObject({ start: 2, dur: 9.9 });
  const times = sticker!.kf.x!.map(({ t }) => t);
  // Sorts a copy, because `sort` would change `times` itself and the comparison could not fail.
  expect(times).toEqual([...times].sort((a, b) => a - b));
});

test.each<[string, Partial<OverlayClip>, boolean]>([
  ['a cover that follows something', { kf: ways('my') }, true],
  ['a cover that stands still', {}, false],
  ['a photo on something that moves', { mask: undefined, mediaId: 200, kf: ways('x', 'y') }, true],
  ['another camera', { mask: undefined, mediaId: 100, inStep: true }, true],
])('where a clip shows more than was followed, that is said of %s', (_, more, isSaid) => {
  VX.media.set(200, { id: 200, kind: 'image' } as MediaRecord);
  // Starts from the cover of the setup; `more` comes last, so `mask: undefined` takes the mask
  // away. What has a medium of its own is no `adj` layer.
  VX.ovl = [normItem({ ...VX.ovl[0]!, kf: {}, adj: !more.mediaId, ...more }, 'ovl')];
  // The clip now begins at 6 s of the film, so the layer loses its part from 5 s to 6 s. Showing
  // less is no reason for a message.
  editMainTrack(() => {
    first().in += 2;
  });
  expect(toastText()).toBe('');
  // The second from 5 s to 6 s is seen again, but its part of the path is gone. A cover that
  // stands still needs none.
  editMainTrack(() => {
    first().in -= 1;
  });
  expect(toastText().includes("couldn't go along everywhere")).toBe(isSaid);
});

describe('when something comes between two clips', () => {
  // The new clip takes 4 s to 8 s on the track, and the old second one moves to 8 s.
  const between = () => editMainTrack(() => VX.v1.splice(1, 0, main(9, { mediaId: 300 })));

  // Each layer lies from 2 s to 6 s, half over either clip. Starts of 2 and 8 mean that it was
  // parted and its rear half went along with the second clip; a lone 2 means that it plays on over
  // the new one. A photo is taken to follow something only if it moves along both axes and has no
  // motion of its own.
  test.each<[string, Partial<OverlayClip>, number[]]>([
    ['a photo on something that moves stays on it', { kf: ways('x', 'y') }, [2, 8]],
    ['a photo on its way from one side goes on', { kf: ways('x') }, [2]],
    ['a photo on its way from below goes on', { kf: ways('y') }, [2]],
    ['a photo with a keyframe goes on', { kf: { x: [{ t: 0, v: 0.2 }], y: [{ t: 0, v: 0.2 }] } }, [2]],
    ['a film in a circle goes on', { mediaId: 100, mask: { ...defaultMask(), type: 'ellipse' } }, [2]],
    ['a photo with a motion of its own goes on', { kf: ways('x', 'y'), motion: 'drift' }, [2]],
    ['a film in a corner goes on', { kf: ways('x', 'y'), mediaId: 100 }, [2]],
    ['a look goes on', { adj: true, mediaId: undefined, mask: { ...defaultMask(), type: 'none' } }, [2]],
    ['another camera stays with its pictures', { mediaId: 100, inStep: true }, [2, 8]],
  ])('%s', (_, more, starts) => {
    VX.media.set(200, { id: 200, kind: 'image' } as MediaRecord);
    VX.ovl = [normItem({ id: 50, mediaId: 200, start: 2, in: 0, out: 4, ...more }, 'ovl')];
    VX.texts = [];
    between();
    expect(VX.ovl.map(({ start }) => start)).toEqual(starts);
  });
});

test.each<[string, () => unknown, [start: number, length: number][]]>([
  [
    'another clip comes in place of one',
    () => VX.v1.splice(1, 1, main(9, { mediaId: 300 })),
    [
      [1, 3],
      [8, 3],
    ],
  ],
  [
    'the cut between two comes earlier',
    () => {
      // The cut moves from 4 s to 3 s on the track, and the cover must end there with the first
      // clip. The third case leaves the first clip as it is, so the cover keeps its 3 s and does
      // not reach over what the second one newly shows.
      VX.v1[0]!.out -= 1;
      VX.v1[1]!.in -= 1;
    },
    [[1, 2]],
  ],
  ['the next one shows more at its beginning', () => (VX.v1[1]!.in -= 1), [[1, 3]]],
])('only what was covered still is when %s', (_, change, spans) => {
  // Less than a frame over the next clip is nothing.
  if (spans.length === 1) Object.assign(covers()[0]!, { out: 3.02 });
  editMainTrack(change);
  expect(covers().map(({ start, out }) => [start, out])).toEqual(spans);
});

test('a photo in two pieces comes in and goes out once, on its lane', () => {
  VX.media.set(200, { id: 200, kind: 'image' } as MediaRecord);
  // At speed 2 the 8 s from `in` to `out` last 4 s on the track, from 2 s to 6 s. Each half
  // therefore lasts 2 s there and has an `out` of 4. The inner ends have no fade, or the photo
  // would seem to leave and come back.
  const photo = { id: 50, mediaId: 200, start: 2, in: 0, out: 8, speed: 2, fadeIn: 0.5, fadeOut: 0.5 };
  VX.ovl = [normItem({ ...photo, kf: ways('x', 'y') }, 'ovl')];
  editMainTrack(() => VX.v1.splice(1, 0, main(9, { mediaId: 300 })));
  expect(VX.ovl).toMatchObject([
    { id: 50, lane: 0, start: 2, out: 4, fadeIn: 0.5, fadeOut: 0 },
    { id: 1000, lane: 0, start: 8, out: 4, fadeIn: 0, fadeOut: 0.5 },
  ]);
});

// Neither layer can be fitted to its clip in pieces, so it keeps its place and its length, and the
// message tells the user.
test.each<[string, Partial<OverlayClip>, () => void]>([
  ['its pictures play faster', {}, () => changePace(second(), () => Object.assign(second(), { speed: 2 }))],
  [
    'it has a speed ramp and is cut',
    { ramp: { a: 1, b: 1, c: 1 } },
    () => VX.v1.splice(1, 0, main(9, { mediaId: 300 })),
  ],
])('another camera stays whole, and that is said, when %s', (_, more, change) => {
  VX.ovl = [normItem({ id: 50, mediaId: 100, inStep: true, start: 2, in: 0, out: 4, ...more }, 'ovl')];
  VX.texts = [];
  editMainTrack(change);
  expect(VX.ovl).toMatchObject([{ start: 2, in: 0, out: 4 }]);
  expect(toastText()).toContain("couldn't go along everywhere");
});

test('another camera with a speed ramp goes along as a whole', () => {
  const ramp = { a: 1, b: 1, c: 1 };
  // Lies wholly over the second clip, so it needs no cut: the 4 s put in front move it from 5 s to
  // 9 s, and there is nothing to tell.
  VX.ovl = [normItem({ id: 50, mediaId: 100, inStep: true, start: 5, in: 0, out: 2, ramp }, 'ovl')];
  editMainTrack(() => VX.v1.unshift(main(9, { mediaId: 300 })));
  expect(VX.ovl).toMatchObject([{ start: 9, in: 0, out: 2 }]);
  expect(toastText()).toBe('');
});
