// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { placeVoice } from '../auto/place-voice';
import { vDetachAudio } from '../edit';
import { importMedia, scheduleSound } from '../operations';
import { useEmptyProject } from '../test-kit';
import type { MainClip, MediaRecord, SoundItem } from '../types';
import { normItem, VX } from '../vx';
import { vFitToBeat } from './beats';
import { activeFrames, duckEnvelope, duckGain } from './duck';
import { estimateLoudness, gainToTarget, normalizeTo } from './loudness';
import { mixProject } from './mix';
import { audioPlan, clipAudioPlan } from './plans';
import { volumeDragStart } from './volume-line';

useEmptyProject();
beforeEach(() => {
  // A fresh map for each test, with a single video of 60 seconds, since some tests replace it or
  // add to it.
  VX.media = new Map([[100, { id: 100, kind: 'video', duration: 60, hasAudio: true } as MediaRecord]]);
});

/**
 * Plays the first four seconds of that video unless `more` says otherwise.
 */
const clip = (id: number, more: Partial<MainClip> = {}) =>
  normItem({ id, mediaId: 100, in: 0, out: 4, ...more }, 'v1');

test('two clips cross-fade over their transition, and silent ones have no entry', () => {
  VX.v1 = [
    clip(1, { tr: { type: 'cross', dur: 1 } }),
    clip(2),
    clip(3, { mute: true }),
    clip(4, { volume: 0 }),
  ];
  // The transition of one second lets clip 2 begin at 3, before clip 1 ends at 4.
  const plan = clipAudioPlan();
  expect(plan.map(({ start, dur }) => [start, dur])).toEqual([
    [0, 4],
    [3, 4],
  ]);
  // `g` counts from its own entry's start, so 3.5 in the first and 0.5 in the second are the same
  // moment, the middle of the cross-fade.
  expect([plan[0]?.g(3.5), plan[1]?.g(0.5), plan[1]?.g(2)]).toEqual([0.5, 0.5, 1]);
});

test('music ends with the picture, softly, unless it is told not to', () => {
  const music = normItem({ id: 1, mediaId: 100, start: 2, in: 0, out: 30, volume: 1 }, 'audio');
  VX.audio = [music];
  // The picture ends at 8 and the music starts at 2, which leaves 6 of its 30 seconds. One second
  // before that end the gain is down to a half.
  const [entry] = audioPlan(8);
  expect([entry?.dur, entry?.g(3), entry?.g(5), entry?.g(6)]).toEqual([6, 1, 0.5, 0]);
  music.autoFade = false;
  // Without the fade the gain is still full at 5.9, but the very start keeps a short rise: a half
  // after 5 ms.
  expect([audioPlan(8)[0]?.g(5.9), audioPlan(8)[0]?.g(0.005)]).toEqual([1, 0.5]);
  // Here the picture ends just where the music would start, so nothing is left to play.
  expect(audioPlan(2)).toEqual([]);
});

test('music steps back just before speech and comes back after it', () => {
  // At 50 levels a second, the loud frames 80 to 99 are speech from 1.6 to 2 seconds.
  const level = new Float32Array(200).fill(0.0005).fill(0.2, 80, 100);
  const act = activeFrames(level);
  // Activity begins 8 frames (0.16 s) before the first loud frame and lasts 25 frames (0.5 s)
  // beyond the last.
  expect([act[71], act[72], act[99], act[124], act[125]]).toEqual([0, 1, 1, 1, 0]);
  const gain = duckGain({ rate: 50, act }, { duckDb: 12 });
  expect(gain?.(0)).toBe(1);
  expect(gain?.(2)).toBeCloseTo(10 ** (-12 / 20), 4);
  // Second 99 lies far past the four seconds of the envelope, where the gain must be full.
  expect(gain?.(99)).toBe(1);
  expect(activeFrames(new Float32Array(50)).includes(1)).toBe(false);
});

test('music steps back for a voiceover and for a clip’s sound on a lane of its own', async () => {
  const sr = 8000;
  // Eight seconds that are loud only between 1 and 2.
  const ch = [new Float32Array(8 * sr).fill(0.2, sr, 2 * sr)];
  VX.media = new Map([[100, { ...VX.media.get(100)!, name: 'Talk.mp4', duration: 8, audio: { ch, sr } }]]);
  VX.v1 = [clip(1, { out: 8 })];
  vDetachAudio({ kind: 'v1', id: 1 });
  const [own] = VX.audio as [SoundItem];
  // The imported voice shares this sound, so placed at 3 it speaks from 4 to 5.
  importMedia.provide(async () => ({ ...VX.media.get(100)!, id: 101, kind: 'audio', duration: 4 }));
  const makeFile = () => new File([], 'Voice 1.wav');
  await placeVoice({ name: 'Voice', busy: 'Adding', failure: 'No', start: 3, makeFile });
  const speaksAt = async (...times: number[]) => {
    const { act, rate } = await duckEnvelope();
    return times.map((t) => act[t * rate]);
  };
  expect(await speaksAt(0.5, 1.5, 3.5, 4.5)).toEqual([0, 1, 0, 1]);
  // A sound that itself steps back no longer makes others do so, and 1.5 falls silent.
  own.duck = true;
  expect(await speaksAt(1.5, 4.5)).toEqual([0, 1]);
  // A sentence out of a file of one's own counts when somebody speaks in that, a jingle doesn't.
  VX.media.set(102, { ...VX.media.get(100)!, id: 102, speaks: true });
  // Its loud second lies at 5 to 6 on the timeline.
  VX.audio.push(normItem({ id: 9, mediaId: 102, start: 4, in: 0, out: 2 }, 'audio'));
  expect(await speaksAt(1.5, 5.8)).toEqual([0, 1]);
  // Now the item plays its file from beginning to end and is no longer a sentence out of it.
  VX.media.get(102)!.duration = 2;
  expect(await speaksAt(1.5, 5.8)).toEqual([0, 0]);
});

test('music is back under a title that was added behind the last words', async () => {
  const sr = 8000;
  class Context {
    startRendering = async () => ({ getChannelData: () => new Float32Array(8 * sr) });
  }
  vi.stubGlobal('OfflineAudioContext', Context);
  const gains: (number | undefined)[] = [];
  // Stands in for the scheduling and notes what gain the music would have at second 7.
  scheduleSound.provide((_context, _destination, _sound, { it }, _from, _to, duck) => {
    if (it.id === 2) gains.push(duck?.(7));
    return null;
  });
  const audio = { ch: [new Float32Array(8 * sr).fill(0.2)], sr };
  VX.media = new Map([[100, { ...VX.media.get(100)!, duration: 8, audio }]]);
  VX.v1 = [clip(1, { out: 2 })];
  VX.audio = [normItem({ id: 2, mediaId: 100, start: 0, in: 0, out: 8, duck: true }, 'audio')];
  // The first mix runs while the picture is only 2 seconds long; the second must not go by that
  // length once the title reaches to 8.
  await mixProject(sr);
  VX.texts = [normItem({ id: 3, text: 'The end', start: 2, dur: 6 }, 'text')];
  await mixProject(sr);
  expect(gains[1]).toBe(1);
  vi.unstubAllGlobals();
});

test('a quiet sound comes up to a loudness without clipping', () => {
  // A sine this quiet has an RMS level of about -43 dB, and the result stays near -23, short of
  // the -20 asked for.
  const quiet = [Float32Array.from({ length: 48_000 }, (_, i) => 0.01 * Math.sin(i / 20))];
  const [loud] = normalizeTo(quiet, -20);
  expect(estimateLoudness([loud as Float32Array])).toBeCloseTo(-23, 0);
  expect(gainToTarget(quiet, -20)).toBe(1.6);
  // Silence gives a finite floor, not minus infinity.
  expect(estimateLoudness([new Float32Array(1000)])).toBe(-90);
  const peaks = normalizeTo([Float32Array.from({ length: 4096 }, (_, i) => (i % 64 === 0 ? 0.9 : 0.01))], 0);
  expect(Math.max(...(peaks[0] as Float32Array))).toBeLessThan(1);
});

test('cuts move onto the nearest beat that the source reaches', () => {
  // With a beat on each whole second, the end at 3.8 moves to 4. Clip 2 then runs from 4 and needs
  // source up to 60, exactly the file's end, to reach 7; clip 3 ends on 11 already.
  VX.v1 = [clip(1, { out: 3.8 }), clip(2, { in: 57, out: 59.9 }), clip(3)];
  const music = normItem(
    { id: 9, mediaId: 100, start: 0, in: 0, out: 60, beats: { bpm: 60, beat0: 0 } },
    'audio',
  );
  // The first clip's own sound, on a lane of its own.
  VX.audio = [normItem({ id: 10, mediaId: 100, start: 0, in: 0, out: 3.8, link: 1 }, 'audio'), music];
  vFitToBeat(music, 1);
  expect([...VX.v1, VX.audio[0]].map((item) => item?.out)).toEqual([4, 60, 4, 4]);
  // A second run finds everything on the beat and must leave no undo step.
  const steps = VX.undo.length;
  vFitToBeat(music, 1);
  expect(VX.undo.length).toBe(steps);
});

test('the volume line of a silent sound can be dragged, and makes it no louder than others later', () => {
  document.body.insertAdjacentHTML(
    'beforeend',
    '<div id="vInner"></div><div id="vVolTip"></div><svg class="vvol"><path class="hit"></path><circle class="vvp" data-k="0"></circle></svg>',
  );
  const line = document.querySelector('.vvol')!;
  // Less 5 pixels at each edge, 46 remain for the 46 dB from -40 to 6: one pixel is one decibel,
  // with 51 at the bottom and 5 at the top.
  line.getBoundingClientRect = () => new DOMRect(0, 0, 100, 56);
  const drag = (part: string, to: number) => {
    const at = (clientY: number) => ({ target: line.querySelector(part), clientX: 0, clientY }) as never;
    volumeDragStart(at(51), 'audio', music)?.move(at(to));
  };
  const music = normItem({ id: 1, mediaId: 100, start: 0, in: 0, out: 9, volume: 0 }, 'audio');
  music.vk = [{ t: 0, v: 0 }];
  // Volume 0 counts as a base of 0 dB here, so the point gets 6 and not 106.
  drag('.vvp', 5);
  expect(music.vk[0]?.v).toBe(6);
  delete music.vk;
  // The line starts from -40, where it is seen. 46 pixels at half speed add 23 dB, which makes
  // -17.
  drag('.hit', 5);
  expect(music.volume).toBeCloseTo(10 ** (-17 / 20), 4);
});
