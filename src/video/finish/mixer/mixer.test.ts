/*
 * Checks what the mixer computes and what it reads from a project, without playing a sound. The
 * project tests share the global `VX`: they fill it through `addSound`, `setStrip` or direct
 * assignment, then ask the model about it. The tests of verdicts, meters, loudness and surround
 * work on plain numbers or made-up samples instead. Nothing set in `VX` may be relied on from one
 * test to the next, except that media and `nextId` carry on.
 */
import { beforeEach, expect, test } from 'vitest';
import { truePeakDb } from '../../../audio/dsp';
import { applyCutPlan, moveMix, normItem, type SoundItem, VX } from '../../core';
import { AUTOMATION_REC, automationAt, endRecordedMove, writeAutomation } from './automation';
import { HeardLoudness } from './heard';
import { masterFor, verdictOf } from './measure';
import { heldPeak } from './meter';
import {
  defaultRole,
  isTrackHeard,
  mixInside,
  mixTrackKeys,
  moveRecorded,
  setStrip,
  trackKeyOf,
  trackStrip,
} from './model';
import { surround } from './pieces';
import { rangeOf } from './stems';
import { LOUDNESS_TARGETS } from './targets';

/**
 * `length` is both the file's duration and the clip's, and `defaultRole` looks at the clip's. Ids
 * come from `VX.nextId`, which isn't reset, so they can't meet media left by an earlier test.
 */
function addSound(name: string, lane: number, length = 5): SoundItem {
  const id = VX.nextId++;
  VX.media.set(id, { id, name, kind: 'audio', duration: length, hasAudio: true } as never);
  const item = normItem({ id: VX.nextId++, mediaId: id, in: 0, out: length, start: 0, lane }, 'audio');
  VX.audio.push(item);
  return item;
}

// `mix` must be undefined again, as some tests depend on a project whose mixer is untouched. The
// recording state lives outside `VX` and is ended separately.
beforeEach(() => {
  Object.assign(VX, { v1: [], ovl: [], audio: [], tracks: {}, mix: undefined, time: 0 });
  endRecordedMove();
});

// The narration lasts 60 seconds on the first lane and is still dialogue, because speech names are
// looked for before length. "recording.wav" tells nothing by name: 30 seconds make it music on
// lane 0, but not on lane 1, and 5 seconds are too short.
test.each([
  ['interview VO.wav', 1, 5, 'dia'],
  ['narration.mp3', 0, 60, 'dia'],
  ['Main theme.mp3', 1, 5, 'mus'],
  ['recording.wav', 0, 30, 'mus'],
  ['recording.wav', 1, 30, 'sfx'],
  ['recording.wav', 0, 5, 'sfx'],
])('%s on lane %i plays into the right bus', (name, lane, length, role) => {
  addSound(name, lane, length);
  expect(defaultRole(`a${lane}`)).toBe(role);
});

test('every lane has a strip of its own, and looking at it changes nothing', () => {
  const clip = (kind: 'v1' | 'ovl', lane: number) => {
    // Borrowed for its media entry, which then becomes a video, since overlay clips of other kinds
    // get no strip. The sound that it also adds is thrown away when `VX.audio` is emptied below.
    const { mediaId } = addSound('film.mp4', 0);
    VX.media.get(mediaId)!.kind = 'video';
    const given = { id: VX.nextId++, mediaId, in: 0, out: 1, start: 0, lane };
    return normItem(given, kind);
  };
  VX.v1 = [clip('v1', 0)] as never;
  VX.ovl = [clip('ovl', 1), clip('ovl', 0)] as never;
  VX.audio = [];
  addSound('a', 2);
  const keys = [...VX.v1, ...VX.ovl].map((item) => trackKeyOf(item));
  expect(new Set(keys).size).toBe(3);
  // "v1" and "v1b" both parse as lane 1, so the shorter key, the main track, comes first.
  expect(mixTrackKeys()).toEqual(['v0', 'v1', 'v1b', 'a2']);
  for (const key of mixTrackKeys()) trackStrip(key);
  expect(VX.mix).toBeUndefined();
});

test('solo silences the others, unless nothing can be heard of it', () => {
  addSound('a', 0);
  addSound('b', 1);
  const heard = () => ['a0', 'a1'].map((key) => isTrackHeard(key, VX));
  // No item lies on lane 7, so this solo counts for nothing and both tracks stay heard.
  setStrip('a7', { solo: true });
  expect(heard()).toEqual([true, true]);
  setStrip('a1', { solo: true });
  expect(heard()).toEqual([false, true]);
  // Mutes the soloed lane 1. No soloed track can sound any more, so solo stops silencing lane 0.
  VX.tracks = { am1: true };
  expect(heard()).toEqual([true, true]);
});

test('recorded moves go with their moments when parts are cut out', () => {
  moveMix.extend('mixer', () => moveRecorded);
  const film = normItem({ id: 1, mediaId: 1, in: 0, out: 10 }, 'v1');
  VX.v1 = [film];
  const moves = [1, 3, 3.5, 4, 6].map((t) => ({ t, v: -t }));
  setStrip('a0', { av: [{ t: 0, v: -1 }, ...moves] });
  // Cutting 2.5 to 4.5 puts the points from 3, 3.5 and 4 all at 2.5, and the one from 6 at 4. Of
  // the three, the first and last stay, so the level jumps from -3 to -4 at the seam; 2.49 and
  // 2.51 look at either side of it.
  applyCutPlan([{ it: film, start: 0, r: [[2.5, 4.5]] }]);
  const stands = (t: number) => automationAt(trackStrip('a0').av, t, 0);
  expect([1, 2.49, 2.51, 4].map(stands).map(Math.round)).toEqual([-1, -3, -4, -6]);
});

test('a part that becomes a clip keeps what its own tracks do, and nothing that the clip will go through', () => {
  setStrip('a0', { vol: -3, solo: true, av: [{ t: 12, v: -5 }] });
  setStrip('v1', { vol: -9 });
  // Needs the `setStrip` calls before it, which create `VX.mix`. The part begins at 10, so the
  // point at 12 must end up at 2.
  Object.assign(VX.mix!, { master: 6, limit: true });
  const { mix } = mixInside(VX, 10);
  expect(mix).toMatchObject({
    master: 0,
    limit: false,
    t: { a0: { vol: -3, solo: false, av: [{ t: 2, v: -5 }] } },
  });
  expect(mix?.t['v1']).toBeUndefined();
});

test('a recorded move keeps its way, overwrites what it passes and says little of a control that stands still', () => {
  const write = (t: number, value: number) => {
    VX.time = t;
    writeAutomation('a0', 'vol', value);
  };
  setStrip('a0', { av: [0, 1, 2, 3, 4].map((t) => ({ t, v: -40 })) });
  // The old points at 2 and 3 lie within the pass and go. Of the four writes at 0, only the first
  // and last stay; the one at 2.8 is needed so that the fall to -6 starts there and not at 1.5.
  for (const [t, value] of [
    [1.5, 0],
    [2, 0],
    [2.4, 0],
    [2.8, 0],
    [3.2, -6],
  ] as const)
    write(t, value);
  endRecordedMove();
  const points = trackStrip('a0').av;
  expect(points?.map(({ t, v }) => [t, v])).toEqual([
    [0, -40],
    [1, -40],
    [1.5, 0],
    [2.8, 0],
    [3.2, -6],
    [4, -40],
  ]);
  // Before the first point and after the last, the nearest one holds. 3 lies halfway between 2.8
  // and 3.2, hence -3. The last argument counts only when there are no points, as the empty list
  // shows.
  expect([-1, 0.5, 2, 3, 9].map((t) => automationAt(points, t, 1))).toEqual([
    -40,
    -40,
    0,
    expect.closeTo(-3),
    -40,
  ]);
  expect(automationAt([], 3, 1)).toBe(1);
  expect(AUTOMATION_REC.last.size).toBe(0);
});

// The first target wants -14 LUFS and peaks up to -1 dBTP. -15 is just within the 1 dB allowed,
// and -0.96 passes thanks to the slack of 0.05, while -0.9 doesn't.
test.each([
  [-15, -3, 'This mix meets the target.'],
  [-12.9, -1.5, 'About 1.1 dB too loud. Fix it sets the master and turns the limiter on.'],
  [-14, -0.96, 'This mix meets the target.'],
  [
    -17.5,
    -0.9,
    'About 3.5 dB too quiet. Peaks go 0.1 dB over. Fix it sets the master and turns the limiter on.',
  ],
  [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY, 'This mix is silent.'],
])('%f LUFS with peaks at %f dBTP, for streaming', (integrated, peak, verdict) => {
  expect(verdictOf({ integrated, peak, shortTerm: integrated }, LOUDNESS_TARGETS[0]!)).toBe(verdict);
});

test('the master goes where the target wants it, and no further than its fader', () => {
  const master = (now: number, integrated: number) =>
    masterFor(now, { integrated, peak: 0, shortTerm: 0 }, LOUDNESS_TARGETS[0]!);
  expect(master(2, -10.3)).toEqual({ master: -1.7, short: 0 });
  // The target would need 0 - 14 + 40 = 26; the fader ends at 12, so 14 are missing.
  expect(master(0, -40)).toEqual({ master: 12, short: 14 });
});

test('peaks between samples are found, and a meter holds its own for a while', () => {
  // A sine sampled only at 45 degrees off its peaks: every sample is about 0.707 in size, or -3
  // dB, though the wave between them reaches 0 dB.
  const quarter = Float32Array.from({ length: 4800 }, (_, i) => Math.sin((Math.PI / 2) * i + Math.PI / 4));
  expect(truePeakDb([quarter])).toBeCloseTo(0, 1);
  expect(truePeakDb([new Float32Array(100)])).toBe(Number.NEGATIVE_INFINITY);
  // 1400 ms after the peak it still holds, as the limit is 1500; after 1600 ms it falls by 0.4 for
  // the frame.
  expect(heldPeak(-3, 1000, -20, 2400)).toEqual([-3, 1000]);
  expect(heldPeak(-3, 1000, -20, 2600)).toEqual([-3.4, 1000]);
});

test('live loudness counts time, however often it is looked at', () => {
  const loudness = (hop: number) => {
    const heard = new HeardLoudness(48_000);
    // Each call passes the energy of `hop` samples and their number: five seconds at a mean square
    // of 0.1, then five at 0.01. The last gives -0.691 + 10 · log10(0.01), about -20.7.
    for (let at = 0; at < 480_000; at += hop) heard.add(hop * (at < 240_000 ? 0.1 : 0.01), hop);
    return heard.read();
  };
  const [slow, fast] = [loudness(1600), loudness(400)];
  expect(slow.momentary).toBeCloseTo(-20.7, 1);
  expect(slow.integrated).toBeCloseTo(fast.integrated, 1);
  expect(slow.shortTerm).toBeCloseTo(fast.shortTerm, 1);
});

test('speech stands in the middle, music around it, and only music reaches the bass', () => {
  const constant = (value: number) =>
    [0, 1].map(() => new Float32Array(4000).fill(value)) as [Float32Array, Float32Array];
  // Only the last of 4000 samples is compared, so whatever happens at the start of a channel
  // doesn't count.
  const speakers = surround(constant(0.5), constant(0.2), constant(0), 48_000).map(
    (channel) => channel.at(-1)!,
  );
  const expected = [0.275, 0.275, 0.5 * Math.SQRT2, 0.1, 0.14 * Math.SQRT1_2, 0.14 * Math.SQRT1_2];
  for (const [i, value] of expected.entries()) expect(speakers[i]).toBeCloseTo(value);
});

test('stems end with the video, wherever its out point was left', () => {
  const v1 = [normItem({ id: 1, mediaId: 2, in: 0, out: 10 }, 'v1')];
  const between = (inPt: number | null, outPt: number | null) => rangeOf({ ...VX, v1, inPt, outPt });
  // The video ends at 10. An out point at 25 is drawn back to it; a missing out point, or an in
  // point past the end, gives the whole video.
  expect([between(2, 6), between(2, null), between(2, 25), between(12, 25)]).toEqual([
    [2, 6],
    [0, 10],
    [2, 10],
    [0, 10],
  ]);
});
