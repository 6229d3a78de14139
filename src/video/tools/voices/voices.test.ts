// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import {
  applyCutPlan,
  type MediaRecord,
  nextItemId,
  normItem,
  type VideoDocument,
  VX,
  vDuration,
} from '../../core';
import { useEmptyProject } from '../../core/test-kit';
import { dubCaptions, groupDubLines } from './dub/lines';
import { withOwnVoices } from './dub/own-voices';
import { addDub } from './dub/run';
import { lastDub } from './dub/settings';
import { loudestCamera, spreadOf } from './multicam/auto';
import { lagOf, outstanding } from './multicam/levels';
import { angleAt, type MulticamSession } from './multicam/session';
import { switchPlan, throughSwitches, vMcDone } from './multicam/switches';
import { placeRecording, squareCrop } from './record/place';
import { speakerDuring } from './speakers/dialog';
import { clusterVoices, speakerTurns } from './speakers/turns';

// The tests fill the one shared `VX` and read it by fixed places such as `VX.ovl[0]`, so each
// counts on finding none of the items of the test before.
useEmptyProject();

/** A file that has sound, in the project. */
function addMedia(duration: number, more: Partial<MediaRecord> = {}): MediaRecord {
  const id = nextItemId();
  // `more` is spread last and so overrides what stands before it.
  const media = { id, kind: 'video', duration, hasAudio: true, width: 1920, height: 1080, name: '', ...more };
  VX.media.set(id, media as MediaRecord);
  return media as MediaRecord;
}

/**
 * The whole of a file, from its first second to its last.
 */
const clipOf = (media: MediaRecord) => ({ id: nextItemId(), mediaId: media.id, in: 0, out: media.duration });

test('words become lines that can be said in one breath', () => {
  // A word starts every 0.3 seconds and lasts 0.25, so there is hardly a pause within one call;
  // the gaps between the calls are the long ones.
  const words = (text: string, start = 0) =>
    text.split(' ').map((w, i) => ({ w, s: start + i * 0.3, e: start + i * 0.3 + 0.25 }));
  const lines = groupDubLines([
    ...words('No. I do not. Never'),
    ...words('again', 3),
    ...words('la '.repeat(30).trim(), 10),
  ]);
  // "No." is too little for a line and takes the next sentence along. "Never" and "again" are
  // parted by the pause up to second 3, and the thirty words without a pause are split after the
  // 28th.
  expect(lines.map(({ text }) => text)).toEqual([
    'No. I do not.',
    'Never',
    'again',
    'la '.repeat(28).trim(),
    'la la',
  ]);
  // The fourth word starts at 0.9 and ends at 1.15.
  expect([lines[0]!.s, lines[0]!.e]).toEqual([0, 1.15]);
  // Nine words, at most four to a caption, make three captions. They share the dubbed time, 2 to
  // 5, equally, and not the original 0 to 1.
  expect(dubCaptions([{ s: 0, e: 1, ds: 2, de: 5, text: 'a b c d e f g h i' }], 4)).toEqual([
    { text: 'a b c d', start: 2, dur: 1 },
    { text: 'e f g h', start: 3, dur: 1 },
    { text: 'i', start: 4, dur: 1 },
  ]);
  // Without spaces there are no words to count, yet the text has to be split, and no character may
  // be lost where it is.
  const said = '你好，世界。18:00用3D打印😂OK。';
  const chinese = dubCaptions([{ s: 0, e: 1, text: said }], 4).map(({ text }) => text);
  expect(chinese.length).toBeGreaterThan(1);
  expect(chinese.join('')).toBe(said);
});

test('a dub takes the place of the voices, and of older dubs', () => {
  const video = addMedia(10);
  VX.v1.push(normItem<'v1'>({ ...clipOf(video), volume: 0.8 }, 'v1'));
  // A clip whose sound was detached: it is mute itself, and the linked item below carries its
  // sound at 0.5.
  const detached = normItem<'v1'>({ ...clipOf(video), mute: true }, 'v1');
  VX.v1.push(detached);
  VX.audio.push(normItem<'audio'>({ ...clipOf(video), start: 10, link: detached.id, volume: 0.5 }, 'audio'));
  const music = normItem<'audio'>({ ...clipOf(addMedia(30)), start: 0, lane: 1, duck: true }, 'audio');
  VX.audio.push(music);
  // What came back for the clips' sound speaks for them, too.
  const cleaned = normItem<'audio'>({ ...clipOf(addMedia(20)), start: 0, lane: 0, inStep: true }, 'audio');
  VX.audio.push(cleaned);
  const dub = (to: string, orig: 'mute' | 'quiet' = 'mute') =>
    addDub({ media: addMedia(12, { kind: 'audio' }), lines: [{ s: 0, e: 1, text: 'Hola', ds: 0, de: 1 }] }, {
      ...lastDub(),
      to,
      orig,
    } as ReturnType<typeof lastDub>);
  dub('es');
  dub('es', 'quiet');
  // The second Spanish dub replaced the first. It lies in lane 2, above the lanes 0 and 1 that are
  // in use.
  expect(VX.audio.filter((sound) => sound.dub).map(({ lane, voice }) => [lane, voice])).toEqual([[2, true]]);
  // Another language replaces nothing: it gets a lane of its own, and the older dub's lane 2 is
  // marked in `VX.tracks`.
  dub('fr');
  expect(VX.audio.filter((sound) => sound.dub).map((sound) => [sound.dub, sound.lane])).toEqual([
    ['es', 2],
    ['fr', 3],
  ]);
  expect(VX.tracks).toEqual({ am2: true });
  // The clip, the detached sound and the cleaned sound all carry the voices and go to 0; the music
  // doesn't.
  expect([VX.v1[0]!, VX.audio[0]!, cleaned, music].map(({ volume }) => volume)).toEqual([0, 0, 0, 0.8]);
  expect(VX.texts.map(({ text }) => text)).toEqual(['Hola']);
  // Words that are cut out of the video go from the dubs, too.
  applyCutPlan([{ it: VX.v1[0]!, start: 0, r: [[2, 5]] }]);
  // Three seconds go, so the dub's rest, from its second 5 on, moves up to 2.
  expect(
    VX.audio.filter(({ dub }) => dub === 'fr').map(({ start, in: from, out }) => [start, from, out]),
  ).toEqual([
    [0, 0, 2],
    [2, 5, 12],
  ]);
  // The cut left the first clip in two pieces. This removes the second, so that one piece and the
  // detached clip remain.
  VX.v1.splice(1, 1);
  // The next one listens to what was there at first.
  const heard = withOwnVoices().v1.map(({ mute, volume }) => [mute, volume]);
  // The detached clip is heard by itself again, at the 0.5 of its linked sound. That sound must
  // then be gone from the audio, or it would be heard twice.
  expect(heard).toEqual([
    [false, 0.8],
    [false, 0.5],
  ]);
  const lanes = withOwnVoices().audio;
  expect(lanes.some(({ link }) => link !== undefined)).toBe(false);
  expect(lanes.filter(({ mediaId }) => mediaId === cleaned.mediaId)[0]?.volume).toBe(0.8);
});

test('the camera lies in its corner, as late as it began', () => {
  // A square of 1080 leaves 840 of the width, 420 on each side: 420 / 1920 = 0.21875.
  expect(squareCrop({ width: 1920, height: 1080 })).toEqual({ l: 0.21875, r: 0.21875, t: 0, b: 0 });
  placeRecording(addMedia(4), addMedia(5), { shape: 'circle', corner: 'bl' }, -0.25);
  // The camera began a quarter of a second before the screen, so that much of its start is
  // skipped.
  expect(VX.ovl[0]).toMatchObject({ start: 0, in: 0.25, lane: 0, mask: { type: 'ellipse', w: 1 } });
  // The centre lies 0.185 of the picture's height from both edges. Across, that is converted into
  // a share of the width; x is negative to the left, y positive towards the bottom.
  expect(VX.ovl[0]!.xf.x).toBeCloseTo(-(0.5 - (0.185 * 1080) / 1920), 6);
  expect(VX.ovl[0]!.xf.y).toBeCloseTo(0.5 - 0.185, 6);
  placeRecording(addMedia(4), addMedia(5), { shape: 'rounded', corner: 'tr' }, 0.5);
  // The second recording follows the first one's 4 seconds, and its camera came half a second
  // late: 4 + 0.5.
  expect(VX.ovl[1]).toMatchObject({ start: 4.5, in: 0, lane: 1, mask: { type: 'rect' } });
  expect(VX.aspect).toBe('16:9');
  // As it is left when the clip after it was deleted.
  VX.v1[1]!.tr = { type: 'cross', dur: 1 };
  placeRecording(addMedia(4), addMedia(5), { shape: 'circle', corner: 'br' });
  // Two clips of 4 seconds end at 8, and the transition of 1 second left on the second pulls the
  // next one back to 7.
  expect(VX.ovl[2]!.start).toBe(7);
});

test('one voice across chunks is one speaker, two within a chunk are never one', () => {
  const voice = (chunk: number, ...sum: number[]) => ({ chunk, sum: Float32Array.from(sum) });
  // '1:1' sounds exactly like '0:1' and very nearly like '0:2'. Once it has joined the first,
  // chunk 0 is in that cluster and '0:2' can't follow. '2:3' points elsewhere and stays alone.
  const voices = new Map([
    ['0:1', voice(0, 1, 0.1)],
    ['0:2', voice(0, 1, 0.2)],
    ['1:1', voice(1, 1, 0.1)],
    ['2:3', voice(2, -1, 1)],
  ]);
  const clusters = clusterVoices(voices);
  expect(clusters.get('1:1')).toBe(clusters.get('0:1'));
  expect(new Set(clusters.values()).size).toBe(3);
  // The chunk is read from the group's first character, so these names only work for chunks 0 to
  // 9.
  const segment = (s: number, e: number, group: string) => ({ s, e, group, chunk: Number(group[0]) });
  const turns = speakerTurns(
    [
      segment(4, 5, '0:1'),
      segment(1, 3, '0:2'),
      segment(5.4, 5.7, '0:3'),
      segment(10, 12, '1:1'),
      segment(21, 22, '2:3'),
      segment(30, 31, '3:1'),
    ],
    clusters,
  );
  // Numbers follow the time of speaking, so '0:2' is 0. '0:3' has no voice of its own and goes to
  // '0:1', the nearest in its chunk; 0.4 seconds after it, it extends that turn to 5.7. '3:1' has
  // no known voice in its chunk and is dropped.
  expect(turns).toEqual([
    { s: 1, e: 3, spk: 0 },
    { s: 4, e: 5.7, spk: 1 },
    { s: 10, e: 12, spk: 1 },
    { s: 21, e: 22, spk: 2 },
  ]);
  // Both speakers have one second between 2 and 5, and the tie goes to the earlier.
  expect([speakerDuring(turns, 2, 5), speakerDuring(turns, 13, 14)]).toEqual([0, null]);
});

test('cameras are lined up by what stands out in their sound', () => {
  // An irregular pattern that is the same on every run, and that fits itself at one shift only.
  const claps = Float32Array.from({ length: 3000 }, (_, i) => (Math.sin(i * i) > 0.9 ? -12 : -55));
  const quieter = (from: number, to: number) => outstanding(claps.slice(from, to).map((level) => level - 9));
  // The second recording starts 420 levels into the first, at a hundred levels a second. Being 9
  // lower throughout mustn't matter. Below, the first is the one that starts later, and the lag
  // turns negative.
  expect(lagOf(outstanding(claps), quieter(420, 2600))).toBe(4.2);
  expect(lagOf(quieter(200, 2900), outstanding(claps))).toBe(-2);
});

test('a camera is switched to once somebody has spoken there for a while', () => {
  // The last span that has begun by `t` tells the angle, and -1 stands for nobody before the
  // first. The small tolerance keeps a rounding error in `t` from missing a span's start.
  const plan = (spans: readonly [from: number, angle: number][], duration = 20) =>
    switchPlan((t) => spans.findLast(([from]) => t >= from - 1e-6)?.[1] ?? -1, duration).map(({ t, a }) => [
      t,
      a,
    ]);
  // The silence before second 1 already shows the first speaker's camera. The 0.6 seconds from 5
  // are too short for a switch, the whole second from 9 is enough.
  expect(
    plan([
      [1, 1],
      [5, 0],
      [5.6, 1],
      [9, 0],
      [10, 1],
    ]),
  ).toEqual([
    [0, 1],
    [9, 0],
    [10, 1],
  ]);
  const levels = [(t: number) => (t < 5 ? -20 : -50), (t: number) => (t < 5 ? -50 : -20)];
  expect(spreadOf(levels, 10)).toBeCloseTo(30);
  expect(switchPlan(loudestCamera(levels, 10), 10).map(({ a }) => a)).toEqual([0, 1]);
  // Two cameras that hear nearly the same differ by just 2, against 30 above.
  expect(spreadOf([levels[0]!, (t) => levels[0]!(t) - 2], 10)).toBeCloseTo(2);
});

function twoCameras(cuts: MulticamSession['cuts']): void {
  const [wide, close] = [addMedia(20), addMedia(15)];
  const gid = nextItemId();
  VX.v1.push(normItem<'v1'>({ ...clipOf(wide), mc: gid }, 'v1'));
  // The close camera lies from 2 to 16 and shows its own second 1 at 2, so its time is the
  // project's less 1.
  const place = { in: 1, start: 2, lane: 0, mute: true, inStep: true, mc: gid };
  VX.ovl.push(normItem<'ovl'>({ ...clipOf(close), ...place }, 'ovl'));
  const angles = [VX.v1[0]!, VX.ovl[0]!].map(({ id, mediaId }, i) => ({
    id,
    mediaId: mediaId!,
    kind: i ? 'ovl' : 'v1',
  }));
  VX.mc = { gid, angles, cur: 0, cuts } as MulticamSession;
}

test('what was seen of each camera stays', () => {
  twoCameras([
    { t: 1, a: 1 },
    { t: 6, a: 0 },
    { t: 12, a: 1 },
  ]);
  // Camera 1 is chosen from 1 to 6 but only begins at 2, so the first shot is its seconds 1 to 5.
  // The second lasts until its file ends at 15.
  const shots = [
    [2, 1, 5, undefined],
    [12, 11, 15, undefined],
  ];
  const shown = ({ ovl }: VideoDocument) => ovl.map(({ start, in: from, out, mc }) => [start, from, out, mc]);
  // An export shows them, too, and leaves the cameras as they lie.
  expect([shown(throughSwitches(VX)), VX.ovl.length]).toEqual([shots, 1]);
  // Now the project itself gets the shots, in a single step to undo.
  vMcDone();
  expect(shown(VX)).toEqual(shots);
  expect(VX.v1[0]).not.toHaveProperty('mc');
  expect([vDuration(), VX.undo.length]).toEqual([20, 1]);
});

test('words that are cut out go from all cameras, and each switch stays with its moment', () => {
  // `from` and `to` count from the start of the last clip, and `start` has to be where that lies
  // in the project.
  const cut = (start: number, from: number, to: number) =>
    applyCutPlan([{ it: VX.v1.at(-1)!, start, r: [[from, to]] }]);
  const shown = () => VX.ovl.map(({ start, in: from, out }) => [start, from, out]);
  twoCameras([{ t: 6, a: 1 }]);
  cut(0, 3, 5);
  // Seconds 3 to 5 are the close camera's 2 to 4, which are missing between its two pieces.
  expect(shown()).toEqual([
    [2, 1, 2],
    [3, 4, 15],
  ]);
  // The switch at 6 moved with its moment to 4.
  expect([3.9, 4.1].map((t) => angleAt(VX.mc!, t))).toEqual([0, 1]);
  vMcDone();
  // The piece before the switch was never seen and goes; the other is trimmed to begin at 4.
  expect(shown()).toEqual([[4, 5, 15]]);
  // The shots stay in step, too.
  cut(3, 3, 4);
  // The last clip starts at 3, so this cut takes 6 to 7, the close camera's 7 to 8.
  expect(shown()).toEqual([
    [4, 5, 7],
    [6, 8, 15],
  ]);
});
