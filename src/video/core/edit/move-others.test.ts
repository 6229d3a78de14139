// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { takeSnapshot, vUndo } from '../project/undo';
import { useEmptyProject } from '../test-kit';
import { itemDur, v1Starts, vDuration } from '../time';
import type { MainClip, MediaRecord, OverlayClip, SoundItem, TextItem } from '../types';
import { normItem, VX } from '../vx';
import type { Along } from './along';
import { applyCutPlan } from './cut-plan';
import { editMainTrack } from './follow-clips';
import { changePace } from './pace';
import { SHORTEST_PIECE } from './pieces';
import { deleteItems } from './remove';
import { editTransitions, setClipLength } from './transitions';

useEmptyProject();

/**
 * Each clip plays 4 s from the middle of a 60 s source, so there is film left on both sides to
 * lengthen it. The three that beforeEach lays down begin at 0, 4 and 8 s, and the film lasts 12 s;
 * the numbers in the tests build on that.
 */
const clip = (id: number, more: Partial<MainClip> = {}) =>
  normItem({ id, mediaId: 100, in: 10, out: 14, ...more }, 'v1');
/**
 * A photo is silent, which matters wherever a caption has to find the voice that it belongs to.
 */
const photo = (id: number) => clip(id, { mediaId: 200, in: 0, out: 4 });
const title = (id: number, start: number, dur: number, more: Partial<TextItem> = {}) =>
  normItem({ id, text: `${id}`, start, dur, ...more }, 'text');
const layer = (id: number, start: number, more: Partial<OverlayClip> = {}) =>
  normItem({ id, mediaId: 100, start, in: 0, out: 2, ...more }, 'ovl');
const sound = (id: number, start: number, length: number, more: Partial<SoundItem> = {}) =>
  normItem({ id, mediaId: 300, start, in: 0, out: length, ...more }, 'audio');

/**
 * Speeds and transitions leave rounding errors in the sums, so times are compared to the
 * millisecond.
 */
const rounded = (t: number) => Number(t.toFixed(3));
const texts = () => VX.texts.map(({ id, start, dur }) => [id, rounded(start), rounded(dur)]);
const sounds = () => VX.audio.map(({ start, in: from, out }) => [start, from, out].map(rounded));

beforeEach(() => {
  const media = [
    { id: 100, kind: 'video', duration: 60 },
    { id: 200, kind: 'image', duration: 0 },
    { id: 300, kind: 'audio', duration: 60 },
  ] as MediaRecord[];
  VX.media = new Map(media.map((record) => [record.id, record]));
  // Above the ids that the tests give by hand, so a piece that is cut off can't be taken for one
  // of those.
  VX.nextId = 1000;
  VX.v1 = [clip(1), clip(2), clip(3)];
});

const second = () => VX.v1[1]!;

/** Where everything lies, as it is seen and heard. */
const spans = () =>
  [...VX.texts, ...VX.ovl, ...VX.audio].map((item) => {
    // Titles carry their length; for layers and sounds it follows from the part of the source and
    // the speed.
    const length = 'dur' in item ? item.dur : itemDur(item);
    return [item.id, item.lane, rounded(item.start), rounded(item.start + length)];
  });

/** Over the second clip, and behind it: a caption, a title, a picture and the sound of a door; music since the start. */
test.each<[string, () => unknown, { over: number; behind: number }]>([
  ['a photo comes in front', () => editMainTrack(() => VX.v1.unshift(photo(9))), { over: 9, behind: 13 }],
  ['a clip comes between', () => editMainTrack(() => VX.v1.splice(2, 0, clip(9))), { over: 5, behind: 13 }],
  ['its head is trimmed', () => editMainTrack(() => (second().in += 0.5)), { over: 4.5, behind: 8.5 }],
  ['its end is trimmed', () => editMainTrack(() => (second().out -= 0.5)), { over: 5, behind: 8.5 }],
  ['the first one is trimmed', () => editMainTrack(() => (VX.v1[0]!.out -= 2.4)), { over: 2.6, behind: 6.6 }],
  [
    'the first one plays twice as fast',
    () => editMainTrack(() => changePace(VX.v1[0]!, () => (VX.v1[0]!.speed = 2))),
    { over: 3, behind: 7 },
  ],
  [
    'another part of it is shown',
    () => editMainTrack(() => Object.assign(second(), { in: 20, out: 24 })),
    { over: 5, behind: 9 },
  ],
  [
    'it goes to the front',
    () => editMainTrack(() => VX.v1.unshift(...VX.v1.splice(1, 1))),
    { over: 1, behind: 9 },
  ],
  [
    'a cut comes before it',
    () => applyCutPlan([{ it: VX.v1[0]!, start: 0, r: [[1, 2]] }]),
    { over: 4, behind: 8 },
  ],
  [
    'the first one is deleted',
    () => deleteItems([{ kind: 'v1', id: 1 }], { layers: 'all' }),
    { over: 1, behind: 5 },
  ],
  [
    'the clips get transitions',
    () =>
      editMainTrack(() => {
        // With 0.5 s shared at each cut, the second clip begins at 3.5 s and the third at 7 s, so
        // what lies 1 s into them comes to 4.5 s and 8 s.
        for (const { tr } of VX.v1) Object.assign(tr, { type: 'cross', dur: 0.5 });
      }),
    { over: 4.5, behind: 8 },
  ],
])('what lies over a clip stays there when %s', (_, change, { over, behind }) => {
  // All at 5 s lies 1 s into the second clip, at source second 11, and all at 9 s lies 1 s into
  // the third. When the head loses 0.5 s, second 11 is seen at 4.5 s, so "over" is 4.5; when the
  // first clip shrinks to 2 s, the second begins there and "over" is 3.
  VX.texts = [title(70, 5, 1, { cap: true }), title(71, 5, 2), title(72, 9, 1, { cap: true }), title(73, 9, 2)];
  VX.ovl = [layer(60, 5), layer(61, 9)];
  VX.audio = [sound(50, 0, 12), sound(51, 5, 0.5, { sfx: true }), sound(52, 9, 2)];
  VX.markers = [9];
  change();
  expect(texts()).toEqual([
    [70, over, 1],
    [71, over, 2],
    [72, behind, 1],
    [73, behind, 2],
  ]);
  // The 0 in the middle is the music: it has lain under the film since the start and must not
  // follow any single clip.
  expect([...VX.ovl, ...VX.audio].map(({ start }) => rounded(start))).toEqual([over, behind, 0, over, behind]);
  expect(VX.markers.map(rounded)).toEqual([behind]);
});

test.each<[string, () => unknown, [names: number[], late: number, both: number]]>([
  ['the first goes to the end', () => VX.v1.push(VX.v1.shift()!), [[8, 0, 3.8], 1, 1]],
  ['the last goes to the front', () => VX.v1.unshift(VX.v1.pop()!), [[4, 8, 0], 8, 5]],
  ['the second goes to the end', () => VX.v1.push(...VX.v1.splice(1, 1)), [[0, 8, 3.8], 8, 5]],
])(
  'when %s, names go with their clips, a headline stays over all, and the film gets no longer',
  (_, change, [names, late, both]) => {
    // The last name comes a little before its clip, and the layer lies over the end of the second one and a part of the next.
    VX.texts = [title(70, 0, 4), title(71, 4, 3.5), title(72, 7.8, 4), title(73, 0, 12, { lane: 1 })];
    // One ends before the film does, and one lies over two clips alike.
    VX.texts.push(title(74, 0, 11, { lane: 2 }), title(75, 5, 6, { lane: 3 }));
    // It lies over 3 s of the second clip and 1 s of the third, so it goes with the second. With
    // that clip at 8 s it would begin at 9 s and end at 13 s, past the film, so 8 is expected. In
    // the same way the last name, 0.2 s ahead of its clip, can't begin before 0.
    VX.ovl = [layer(60, 5, { out: 4 })];
    editMainTrack(change);
    expect(VX.texts.map(({ start }) => rounded(start))).toEqual([...names, 0, 0, both]);
    expect(VX.ovl[0]!.start).toBe(late);
    expect(vDuration()).toBe(12);
  },
);

/**
 * The rows of a table are built before beforeEach has laid down any clips, so the first clip is
 * looked up when the change is run.
 */
const pace = (more: Partial<MainClip>) => () => changePace(VX.v1[0]!, () => Object.assign(VX.v1[0]!, more));
/**
 * A transition leads on to the next clip, so the last one gets none.
 */
const cross = (type: string) => () => {
  for (const clip of VX.v1.slice(0, -1)) clip.tr = { type, dur: 0.6 };
};
/**
 * Works on the end of the clip, so its own start stays and the later clips move; a negative number
 * shortens it.
 */
const longer = (seconds: number) => () => (VX.v1[0]!.out += seconds);

test.each<[string, there: () => unknown, back: () => unknown, along?: Along]>([
  ['twice as fast', pace({ speed: 2 }), pace({ speed: 1 })],
  ['at half speed', pace({ speed: 0.5 }), pace({ speed: 1 })],
  ['with a speed ramp', pace({ ramp: { a: 1, b: 4, c: 0.5 } }), pace({ ramp: undefined })],
  ['two seconds longer', longer(2), longer(-2)],
  ['with transitions', cross('cross'), cross('none'), { sounds: 'move' }],
])('after a clip has played %s, all lies as before', (_, there, back, along) => {
  // Each has its own relation to the cuts: two fill their clips exactly, one lies inside, one
  // begins 0.2 s before a cut, one spans the film, one ends at a cut, and the last is a caption
  // that goes by the voice.
  VX.texts = [
    title(70, 0, 4),
    title(71, 4, 4),
    title(72, 1, 2, { lane: 1 }),
    title(73, 3.8, 3, { lane: 1 }),
    title(74, 0, 12, { lane: 2 }),
    title(75, 3, 1, { lane: 3 }),
    title(76, 1, 1, { lane: 4, cap: true }),
  ];
  VX.ovl = [layer(60, 1, { out: 3 }), layer(61, 4)];
  // There is a pause of half a second after the first sentence and none after the second; both
  // kinds of gap have to come back as they were.
  VX.audio = [
    sound(50, 0, 3, { voice: true }),
    sound(51, 3.5, 2, { voice: true }),
    sound(52, 5.5, 3, { voice: true }),
  ];
  const before = spans();
  // A second round shows errors that add up, such as a length that is taken from the shortened
  // title instead of the one it had at first.
  for (let i = 0; i < 2; i++) {
    editMainTrack(there, along);
    // Without this, a change that moves nothing at all would pass as well.
    expect(spans()).not.toEqual(before);
    editMainTrack(back, along);
  }
  expect(spans()).toEqual(before);
});

// The title begins a quarter of the way into its clip. Where the clip shows other pictures, that
// share counts and not the source time: in a clip that now lasts 2 s, a quarter is 0.5 s, which
// gives 4.5.
test.each<[string, () => unknown, start: number]>([
  ['shows the film a little later', () => Object.assign(second(), { in: 11, out: 15 }), 5],
  ['shows a shorter part of another scene', () => Object.assign(second(), { in: 20, out: 22 }), 4.5],
  ['plays backwards and faster', () => Object.assign(second(), { rev: true, speed: 2 }), 4.5],
  ['goes to the end', () => VX.v1.push(...VX.v1.splice(1, 1)), 9],
])('a title stays over its clip when that %s', (_, change, start) => {
  VX.texts = [title(70, 5, 1)];
  editMainTrack(change);
  expect(texts()).toEqual([[70, start, 1]]);
});

test('a title that begins long before the clip over which it mostly lies goes there with it', () => {
  VX.v1 = [clip(1), clip(2, { out: 18 }), clip(3)];
  // It lies over the first clip for 2 s and over the second for 8 s. The second goes from 4 s to 8
  // s, and the title by the same 4 s, though its beginning lay over a clip that stays.
  VX.texts = [title(70, 2, 10)];
  editMainTrack(() => VX.v1.push(...VX.v1.splice(1, 1)));
  expect(texts()).toEqual([[70, 6, 10]]);
});

test('a title over two clips goes with both', () => {
  VX.texts = [title(70, 0, 8)];
  deleteItems(
    [1, 2].map((id) => ({ kind: 'v1', id })),
    { layers: 'all' },
  );
  expect(texts()).toEqual([]);
});

test('what begins in a part that is cut out: an effect goes, and a caption shows the words that are left', () => {
  VX.audio = [sound(50, 1.2, 0.3, { sfx: true })];
  VX.texts = [title(70, 1.5, 1.5, { cap: true })];
  // The caption loses the half second that lies in the cut. Its last second, from 2 s to 3 s, is
  // now heard from 1 s to 2 s. The effect starts inside the cut, so nothing of it is kept.
  applyCutPlan([{ it: VX.v1[0]!, start: 0, r: [[1, 2]] }]);
  expect([sounds(), texts()]).toEqual([[], [[70, 1, 1]]]);
});

test('a title goes with its clip when something else comes in its place', () => {
  VX.texts = [title(70, 4, 4), title(71, 9, 2)];
  // The new clip shows the same part of the same source, yet it has another id, so the title isn't
  // handed on to it.
  editMainTrack(() => VX.v1.splice(1, 1, clip(9)));
  expect(texts()).toEqual([[71, 9, 2]]);
});

test('a headline over a film that is mostly one clip begins with the film when something comes between', () => {
  VX.v1 = [clip(1), clip(2, { out: 30 })];
  // It lies over the second clip for 20 of its 24 s, and that clip moves by 4 s. Going by the
  // larger share would leave the film's first seconds without the headline.
  VX.texts = [title(70, 0, 24)];
  editMainTrack(() => VX.v1.splice(1, 0, clip(9)));
  expect(texts()).toEqual([[70, 0, 24]]);
});

test('a title over three clips goes with them when all get transitions', () => {
  VX.v1 = [1, 2, 3, 4, 5, 6].map((id) => clip(id));
  VX.texts = [title(70, 12, 12)];
  editMainTrack(cross('cross'));
  // Each clip now begins 3.4 s after the one before, so the fourth is at 10.2 s. The title starts
  // in the middle of that transition, 0.3 s later, and ends with the film at 21 s.
  expect(texts()).toEqual([[70, 10.5, 10.5]]);
});

test('what begins within a frame of a cut belongs to the next clip, and a caption to where most of it was said', () => {
  VX.audio = [sound(50, 3.98, 2, { voice: true }), sound(51, 0, 2, { voice: true })];
  VX.markers = [3.98];
  // Each lies over a cut, with 0.7 s on one side of it and 0.3 s on the other. The larger part
  // decides where it goes, and the smaller one is dropped, since its pictures are elsewhere now.
  VX.texts = [title(70, 3.3, 1, { cap: true }), title(71, 7.7, 1, { cap: true })];
  editMainTrack(() => VX.v1.splice(1, 0, clip(9)));
  editMainTrack(() => VX.v1.splice(3, 0, clip(10)));
  // The voice and the marker come to 8 s and not to 7.98 s: the 0.02 s before the cut isn't
  // carried along.
  expect([sounds().map(([start]) => start), VX.markers]).toEqual([[8, 0], [8]]);
  expect(texts()).toEqual([
    [70, 3.3, 0.7],
    [71, 16, 0.7],
  ]);
});

test('music stays where it is, and a voice that begins with the first clip goes with it', () => {
  const music = { autoMusic: true, lane: 1 };
  VX.audio = [sound(50, 0, 2, { voice: true }), sound(51, 0, 8, music), sound(52, 8, 4, music)];
  editMainTrack(() => VX.v1.splice(2, 0, photo(9)));
  expect(sounds().map(([start]) => start)).toEqual([0, 0, 8]);
  // What begins with the film isn't tied to its start: the voice moves by 4 s with its clip, while
  // the music at 0 s stays.
  editMainTrack(() => VX.v1.unshift(photo(10)));
  expect(sounds().map(([start]) => start)).toEqual([4, 0, 8]);
});

test('the words of a caption are marked when they are said, at any pace', () => {
  const words = [0, 0.5].map((s) => ({ w: 'word', s, e: s + 0.5 }));
  VX.texts = [title(70, 1, 1, { cap: true, words })];
  editMainTrack(pace({ speed: 2 }));
  // Times of words count from the start of their caption, so they shrink with it.
  expect(VX.texts[0]?.words?.map(({ s, e }) => [s, e])).toEqual([
    [0, 0.25],
    [0.25, 0.5],
  ]);
});

test('a title lasts as long as it did at any pace of its pictures, unless another one comes', () => {
  VX.texts = [title(70, 1, 2), title(71, 3.8, 3)];
  // With the first clip at 8 s, the second title begins at 7.8 s: its lead of 0.2 s before the cut
  // isn't stretched.
  editMainTrack(pace({ speed: 0.5 }));
  expect(texts()).toEqual([
    [70, 2, 2],
    [71, 7.8, 3],
  ]);
  // The first title would last from 0.5 s to 2.5 s, but the other one comes at 1.8 s, so 1.3 s are
  // left. Its 2 s are remembered until it is trimmed by hand.
  editMainTrack(pace({ speed: 2 }));
  expect(texts()).toEqual([
    [70, 0.5, 1.3],
    [71, 1.8, 3],
  ]);
  // What somebody trims by hand is as long as it should be.
  VX.texts[0]!.dur = 1;
  editMainTrack(pace({ speed: 1 }));
  expect(texts()[0]).toEqual([70, 1, 1]);
});

test('a narration in two pieces goes on without a pause, unless a clip comes right between them', () => {
  VX.v1 = [photo(1), photo(2), photo(3)];
  VX.audio = [sound(50, 0, 8, { voice: true }), sound(51, 8, 1, { voice: true })];
  // After a pause he speaks of what is seen then, and music that begins with that isn't his.
  VX.audio.push(sound(52, 10, 1, { voice: true }), sound(53, 9, 1, { lane: 1 }));
  // The cut to the second clip moves from 4 s to 10 s under the long recording. Its second piece
  // still follows at 8 s, while the later sentence and the music go with the third clip, from 8 s
  // to 14 s.
  editMainTrack(longer(2));
  editMainTrack(() => VX.v1.splice(1, 0, photo(9)));
  expect(VX.audio.map(({ start }) => start)).toEqual([0, 8, 16, 15]);
  // The sounds stay as the first half of the test left them. This time the photo comes at 8 s,
  // exactly between the two pieces, so the second one moves to 12 s with the clip that it begins
  // with.
  VX.v1 = [photo(1), photo(2), photo(3)];
  editMainTrack(() => VX.v1.splice(2, 0, photo(9)));
  expect(VX.audio.map(({ start }) => start)).toEqual([0, 12, 20, 19]);
});

test('a sentence waits for the one before it when less is seen between them, and music doesn’t', () => {
  VX.audio = [sound(50, 0, 5, { voice: true }), sound(51, 6, 1, { voice: true }), sound(52, 6, 1, { lane: 1 })];
  editMainTrack(longer(-3));
  // The second clip now begins at 1 s, which would put both later sounds at 3 s. The first
  // sentence lasts until 5 s, so the next one begins there.
  expect(VX.audio.map(({ start }) => start)).toEqual([0, 5, 3]);
});

test('what lies over an empty track stays there when the first clip comes', () => {
  VX.v1 = [];
  VX.texts = [title(70, 1, 2)];
  VX.audio = [sound(50, 1, 0.3, { sfx: true })];
  editMainTrack(() => VX.v1.push(clip(1)));
  expect([texts(), VX.audio[0]?.start]).toEqual([[[70, 1, 2]], 1]);
});

test('what comes with the change lies where it should', () => {
  // What the callback itself adds is laid out for the new film, so the 4 s of the photo mustn't be
  // added to it.
  editMainTrack(() => {
    VX.v1.unshift(photo(9));
    VX.audio = [sound(50, 0, 6, { voice: true, inStep: true }), sound(51, 1, 0.3, { sfx: true })];
    VX.ovl = [layer(60, 1)];
    VX.texts = [title(70, 1, 2), title(71, 1, 2, { cap: true, lane: 1 })];
  });
  expect([...VX.audio, ...VX.ovl, ...VX.texts].map(({ start }) => start)).toEqual([0, 1, 1, 1, 1]);
});

test('where only the clips close up, nothing else moves', () => {
  VX.ovl = [layer(60, 5), layer(61, 9)];
  VX.texts = [title(70, 5, 1), title(71, 9, 1, { cap: true })];
  VX.audio = [sound(50, 5, 1, { voice: true, lane: 1 })];
  // It begins earlier than it did since the film has become shorter.
  VX.ovl.push(layer(62, 8, { out: 4, lane: 1 }));
  editMainTrack(() => (VX.v1[2]!.out -= 1));
  // Taken after the trim, so the earlier start that the trim gave to the last layer has to survive
  // the deletion, too.
  const before = spans();
  // No second argument is given, and only the main track closes up. Other tests pass an object,
  // even an empty one, and there titles and voices move along.
  deleteItems([{ kind: 'v1', id: 1 }]);
  expect(spans()).toEqual(before);
});

test('a caption over silence goes with the pictures', () => {
  VX.v1 = [photo(1), photo(2)];
  VX.texts = [title(70, 5, 1, { cap: true })];
  editMainTrack(longer(2));
  expect(texts()).toEqual([[70, 7, 1]]);
});

test('a title makes way for a caption, and for another title that begins with it', () => {
  VX.audio = [sound(50, 0, 12, { voice: true })];
  VX.texts = [
    title(70, 4, 1, { cap: true }),
    title(71, 5, 3),
    title(72, 2.7, 1, { lane: 2 }),
    title(73, 3.7, 2, { lane: 2 }),
  ];
  editMainTrack(pace({ speed: 4 }));
  // The caption keeps to the narrator at 4 s, and the title that now lasts from 2 s to 5 s has to
  // leave its lane. The other two begin at 0.5 s and 0.7 s, so they can't share a lane any more.
  expect(VX.texts.map(({ lane, start, dur }) => [lane, start, dur].map(rounded))).toEqual([
    [0, 4, 1],
    [1, 2, 3],
    [2, 0.5, 1],
    [3, 0.7, 2],
  ]);
});

test('texts that somebody laid over each other stay so', () => {
  VX.texts = [title(70, 4, 3), title(71, 5, 1)];
  // They overlapped before the edit, so that is no reason to change a lane.
  editMainTrack(longer(2));
  expect(VX.texts).toMatchObject([
    { lane: 0, start: 6, dur: 3 },
    { lane: 0, start: 7, dur: 1 },
  ]);
});

const song = () => sound(59, 0, 60, { lane: 3 });

// The first clip gets 2 s longer. A caption that goes by the second clip comes to 7 s; one that
// goes by a sound or a layer that stays where it is keeps its 5 s.
test.each<[string, () => void, start: number]>([
  ['a clip, beside a song', () => VX.audio.push(song()), 7],
  [
    'a clip, beside a narrator who is turned off',
    () => VX.audio.push(sound(50, 0, 12, { voice: true, volume: 0 })),
    7,
  ],
  [
    'a clip whose sound lies on a lane of its own',
    () => {
      // The clip is silent, but the sound linked to it moves with it, so the result is the same as
      // if the clip spoke itself.
      second().mute = true;
      VX.audio.push(song(), sound(50, 4, 4, { link: 2, mediaId: 100, voice: true }));
    },
    7,
  ],
  [
    'whoever is seen in a corner',
    () => {
      VX.v1 = [photo(1), photo(2), photo(3)];
      VX.ovl.push(layer(60, 0, { out: 12 }));
      VX.audio.push(song());
    },
    5,
  ],
  [
    'a narrator whose recording was cut into sentences',
    () => {
      // What marks the speaker here is the file's record, not the sounds. The second sentence
      // follows the first without a pause and so stays at 4.9 s, and the caption with it.
      VX.media.set(301, { id: 301, kind: 'audio', duration: 60, speaks: true } as MediaRecord);
      VX.audio.push(song(), sound(50, 0, 4.9, { mediaId: 301 }), sound(51, 4.9, 1.2, { mediaId: 301 }));
    },
    5,
  ],
])('a caption stays with %s', (_, lay, start) => {
  lay();
  VX.texts = [title(70, 5, 1, { cap: true })];
  editMainTrack(longer(2));
  expect(texts()).toEqual([[70, start, 1]]);
});

test('captions stay when pauses are cut out of a clip whose sound lies on a lane of its own', () => {
  VX.v1 = [clip(1, { mute: true }), clip(2)];
  VX.audio = [sound(50, 0, 4, { link: 1, mediaId: 100, in: 10, out: 14, voice: true })];
  VX.texts = [title(70, 0, 1, { cap: true }), title(71, 2.5, 1, { cap: true })];
  // Half a second goes before the second caption, so its words are heard at 2 s; the first one
  // lies before the cut.
  applyCutPlan([{ it: VX.v1[0]!, start: 0, r: [[1.5, 2]] }]);
  expect(texts()).toEqual([
    [70, 0, 1],
    [71, 2, 1],
  ]);
});

test('all that goes along comes back with one step', () => {
  VX.texts = [title(70, 5, 1)];
  VX.audio = [sound(50, 6, 3)];
  const before = takeSnapshot();
  editMainTrack(() => VX.v1.shift());
  expect(takeSnapshot()).not.toBe(before);
  vUndo();
  expect(takeSnapshot()).toBe(before);
});

test('a title stays over its clip, and can be read, as long as that is there', () => {
  VX.v1 = [photo(1), photo(2)];
  VX.texts = [title(70, 2.5, 1.5), title(71, 5, 3)];
  editMainTrack(() => setClipLength(VX.v1[0]!, 2));
  // The first title's share of its clip would put it at 1.25 s, with 0.75 s left before the cut.
  // It begins at 1 s instead and so is seen for a whole second.
  expect(texts()).toEqual([
    [70, 1, 1],
    [71, 3, 3],
  ]);
  deleteItems([{ kind: 'v1', id: 2 }], { layers: 'all' });
  expect(texts()).toEqual([[70, 1, 1]]);
});

test('a title that became shorter for the next one lasts as long as before once that has gone', () => {
  VX.texts = [title(10, 2, 3), title(11, 8.5, 3)];
  deleteItems([{ kind: 'v1', id: 2 }], {});
  // The other title comes from 8.5 s to 4.5 s with the third clip and cuts this one short by half
  // a second.
  expect(texts()[0]).toEqual([10, 2, 2.5]);
  deleteItems([{ kind: 'text', id: 11 }], {});
  expect(texts()).toEqual([[10, 2, 3]]);
});

test('a voice that waits for the one before it does so at later edits, too', () => {
  VX.audio = [2, 5].map((start, i) => sound(50 + i, start, 2, { voice: true }));
  deleteItems([{ kind: 'v1', id: 1 }], {});
  // The second voice belongs at 1 s, but the first lasts until 2 s. An edit that doesn't touch
  // either must not send it back into the first.
  editMainTrack(() => (VX.v1[1]!.out -= 1));
  expect(spans()).toEqual([
    [50, 0, 0, 2],
    [51, 0, 2, 4],
  ]);
});

test('a title that lasts up to the end begins as late as before when clips change places', () => {
  VX.texts = [title(10, 2, 10)];
  // The film now ends at 9 s, and the title loses 3 s of its length while its start stays. Sliding
  // it forward to fit would make it begin too early.
  editMainTrack(() => (VX.v1[2]!.out -= 3));
  editMainTrack(() => VX.v1.push(...VX.v1.splice(1, 1)));
  expect(texts()).toEqual([[10, 2, 7]]);
});

test('a scene that loses its beginning keeps its title from its first picture on', () => {
  VX.texts = [title(10, 4, 3), title(11, 4.2, 2.5, { lane: 1 })];
  // The scene is in two pieces of 0.7 s and 3.3 s. Both titles begin over the first piece, but the
  // second goes on in the same source, so they hold on to that and keep their length.
  VX.v1.splice(1, 1, clip(2, { out: 10.7 }), clip(4, { in: 10.7 }));
  deleteItems([{ kind: 'v1', id: 2 }], {});
  expect(texts()).toEqual([
    [10, 4, 3],
    [11, 4, 2.5],
  ]);
});

test.each([0, 0.6])('a title goes with its clip, whatever it reaches over, with transitions of %s s', (dur) => {
  for (const { tr } of VX.v1) Object.assign(tr, { type: dur > 0 ? 'cross' : 'none', dur });
  // This is where the second clip begins. One title starts 0.3 s before it and one ends 0.3 s
  // behind its 4 s, so small overlaps with the neighbours mustn't save them.
  const start = 4 - dur;
  VX.texts = [title(70, start, 2), title(71, start - 0.3, 3), title(72, start + 0.5, 3.8), title(73, start, 6)];
  deleteItems([{ kind: 'v1', id: 2 }], { layers: 'all' });
  // Of the last one enough is left over the next clip.
  expect(texts()).toEqual([[73, start, 2 + dur]]);
});

test('a logo that was split doesn’t lie over itself when an earlier clip goes', () => {
  VX.ovl = [
    layer(60, 0, { brand: 'logo', out: 6, until: 12 }),
    layer(61, 6, { brand: 'logo', out: 6, until: 12 }),
  ];
  deleteItems([{ kind: 'v1', id: 1 }], { layers: 'all' });
  // The film loses its first 4 s, so 2 s are left of the first part. The other one still ends with
  // the film, now at 8 s, and is brought into line with that; stretching both would lay them over
  // each other.
  const parts = [
    { start: 0, out: 2 },
    { start: 2, out: 6, until: 8 },
  ];
  expect(VX.ovl).toMatchObject(parts);
  editMainTrack(() => VX.v1.reverse());
  expect(VX.ovl).toMatchObject(parts);
  deleteItems([{ kind: 'v1', id: 3 }], { layers: 'all' });
  expect(VX.ovl.map(({ id, start }) => [id, start])).toEqual([[61, 0]]);
});

test('where pictures are cut to a song, that stays where it is, with its words', () => {
  VX.v1 = [photo(1), photo(2)];
  VX.texts = [title(70, 5, 1, { cap: true }), title(71, 5, 1)];
  VX.audio = [sound(50, 1, 3), sound(51, 5, 6, { voice: true, inStep: true })];
  editMainTrack(() => (VX.v1[0]!.out -= 1), { sounds: 'stay' });
  // The title goes with its picture to 4 s. The caption at the same place stays with the voice,
  // which begins at 5 s and isn't moved.
  expect(texts()).toEqual([
    [70, 5, 1],
    [71, 4, 1],
  ]);
  expect(sounds()).toEqual([
    [1, 0, 3],
    [5, 0, 6],
  ]);
});

test('captions stay with a narrator, who never speaks over himself', () => {
  const words = [{ w: 'one', s: 0.5, e: 1 }];
  VX.texts = [title(70, 5, 2, { cap: true, words }), title(71, 10.5, 1, { cap: true }), title(72, 10, 1)];
  // One was recorded here, the other one came as a file.
  VX.media.set(301, { id: 301, kind: 'audio', duration: 60, speaks: true } as MediaRecord);
  VX.audio = [sound(50, 0, 10, { mediaId: 301 }), sound(51, 10, 2, { voice: true })];
  // The third clip comes from 8 s to 4 s and would take the second recording to 6 s, into the
  // first, which lasts until 10 s. So it stays right behind that, though the film now ends at 8 s.
  deleteItems([{ kind: 'v1', id: 2 }], { layers: 'all' });
  expect(sounds()).toEqual([
    [0, 0, 10],
    [10, 0, 2],
  ]);
  expect(texts()).toEqual([
    [70, 5, 2],
    [71, 10.5, 1],
    [72, 6, 1],
  ]);
  // The caption keeps its length, so its words mustn't be scaled to the shorter film.
  expect(VX.texts[0]!.words).toEqual(words);
});

test.each(['all', 'ofPicture'] as const)(
  'a voice in step with its scenes loses those that go, with layers: %s',
  (layers) => {
    for (const { tr } of VX.v1) Object.assign(tr, { type: 'cross', dur: 0.4 });
    // Each scene's words begin a moment after its picture.
    VX.texts = [0.1, 3.7, 7.3].map((start, i) => title(70 + i, start, 3, { cap: true }));
    VX.texts.push(title(73, 7.3, 3));
    VX.audio = [sound(50, 0, 11.2, { voice: true, inStep: true })];
    deleteItems([{ kind: 'v1', id: 2 }], { layers });
    expect(texts()).toEqual([
      [70, 0.1, 3],
      [72, 3.7, 3],
      [73, layers === 'all' ? 3.7 : 7.3, 3],
    ]);
    // The scenes begin at 0, 3.6 and 7.2 s. The recording loses its seconds from 3.6 to 7.2, and
    // the rest joins on at 3.6 s, where the third scene now begins.
    expect(sounds()).toEqual([
      [0, 0, 3.6],
      [3.6, 7.2, 11.2],
    ]);
  },
);

test('over silent pictures captions stay with the song that they lie over', () => {
  VX.v1 = [photo(1), photo(2)];
  VX.texts = [title(70, 5, 1, { cap: true }), title(71, 5, 1)];
  VX.audio = [sound(50, 0, 60)];
  editMainTrack(() => VX.v1.unshift(photo(3)));
  expect(texts()).toEqual([
    [70, 5, 1],
    [71, 9, 1],
  ]);
});

test('a voice in step with its scenes waits while another clip is shown', () => {
  for (const { tr } of VX.v1) Object.assign(tr, { type: 'cross', dur: 0.4 });
  VX.texts = [0.1, 3.7, 7.3].map((start, i) => title(70 + i, start, 3, { cap: true }));
  VX.audio = [sound(50, 0, 11.2, { voice: true, inStep: true })];
  editMainTrack(() => VX.v1.splice(1, 0, clip(9)));
  expect(texts()).toEqual([
    [70, 0.1, 3],
    [71, 7.7, 3],
    [72, 11.3, 3],
  ]);
  // The new clip brings no transition of its own, so it lasts from 3.6 s to its full end at 7.6 s.
  // The voice is silent for that time and goes on with source second 3.6.
  expect(sounds()).toEqual([
    [0, 0, 3.6],
    [7.6, 3.6, 11.2],
  ]);
});

test('a dub in pieces never speaks over itself where films that are heard have transitions', () => {
  const dub = (id: number, start: number, lane = 0) => sound(id, start, 4, { voice: true, inStep: true, lane });
  // Another language lies on a lane of its own, and elsewhere two voices were laid over each other.
  VX.audio = [dub(50, 0), dub(51, 4), dub(60, 0, 1), dub(61, 4, 1), dub(70, 0, 2), dub(71, 3, 2)];
  const cross = (type: string) => () => {
    VX.v1[0]!.tr = { type, dur: 0.4 };
  };
  const starts = () => sounds().map(([start]) => start);
  // The second clip begins at 3.6 s now, but the first piece of the dub lasts until 4 s, so the
  // next waits on each of the two lanes. The pair on the third lane overlapped from the start and
  // simply moves to 2.6 s.
  editTransitions(cross('cross'));
  editMainTrack(() => (VX.v1[2]!.out += 1));
  expect(starts()).toEqual([0, 4, 0, 4, 0, 2.6]);
  // A piece of a piece waits, too.
  applyCutPlan([{ it: second(), start: 3.6, r: [[1, 2]] }]);
  // The second piece loses its source second from 1 to 2. By its pictures the remainder would
  // begin at 4.6 s, but the part before it waits until 4 s and ends at 5 s.
  expect(sounds().slice(0, 3)).toEqual([
    [0, 0, 4],
    [4, 0, 1],
    [5, 2, 4],
  ]);
  // Where there is room again, each begins with its pictures.
  editTransitions(cross('none'));
  expect(starts().slice(0, 3)).toEqual([0, 4, 5]);
});

test.each([0, 0.6])(
  'a title that belongs behind its clip since that got short goes with it, with transitions of %s s',
  (dur) => {
    VX.v1 = [photo(1), photo(2), photo(3)];
    VX.v1[0]!.out = 8;
    second().out = 2 + dur;
    for (const { tr } of VX.v1.slice(0, -1)) Object.assign(tr, { type: dur > 0 ? 'cross' : 'none', dur });
    const cut = v1Starts()[2]!;
    // The title is where this says to within rounding; otherwise its own place would be dropped
    // and its present one would count. It lies before the third clip now, while it belongs just
    // behind that cut.
    const now = { start: cut - 1.5, length: 1.5, lane: 0 };
    const own = { start: cut + dur / 2, length: 0.5, lane: 0, lasts: 3 };
    VX.texts = [title(70, now.start, now.length, { gaveWay: { own, now } })];
    editMainTrack(() => VX.v1.push(...VX.v1.splice(1, 1)));
    expect(VX.texts[0]!.start).toBeGreaterThan(v1Starts()[2]! - SHORTEST_PIECE);
  },
);

test('a title over a clip between two transitions stays when a pause is cut out of that', () => {
  second().out = 11;
  // The middle clip lasts only 1 s and begins at 3.5 s, so the first transition takes 0.5 of the
  // 0.6 s asked for. The title lies where the pictures of neighbouring clips overlap, and a tenth
  // of a second cut there mustn't remove it.
  for (const { tr } of VX.v1.slice(0, -1)) Object.assign(tr, { type: 'cross', dur: 0.6 });
  VX.texts = [title(70, 3.75, 0.5)];
  applyCutPlan([{ it: second(), start: 3.5, r: [[0.5, 0.6]] }]);
  expect(VX.texts).toHaveLength(1);
});

test('sentences that wait for each other do so in the order in which they are heard now', () => {
  VX.v1 = [photo(1), photo(2)];
  VX.v1[0]!.out = 2.5;
  // What they were said over has gone.
  const places = [0.5, 2.5, 3.5, 3.5].map((start) => ({ start, length: 3, lane: 0 }));
  VX.audio = places.map((own, i) => {
    const now = { ...own, start: 0.5 + 3 * i };
    // They are heard at 0.5, 3.5, 6.5 and 9.5 s, each right after the last, while two of them
    // belong to the same moment, 3.5 s.
    return sound(50 + i, now.start, 3, { voice: true, gaveWay: { own: { ...own, lasts: 3 }, now } });
  });
  editMainTrack(() => VX.v1.splice(1, 0, photo(9)));
  const starts = sounds().map(([start]) => start!);
  // Sorted, since what counts is that no two of these 3 s long sentences overlap, not which one
  // comes first.
  expect(starts.sort((one, other) => one - other)).toEqual([0.5, 3.5, 6.5, 9.5]);
});
