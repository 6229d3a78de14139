// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { isClipHeard, isNarrated, onlyMedia } from '../items';
import { vMixAudio, vPause } from '../operations';
import { takeSnapshot } from '../project/undo';
import { vFitToBeat } from '../sound/beats';
import { toastText, useEmptyProject } from '../test-kit';
import { mainTrackEnd, v1Starts } from '../time';
import type { MediaRecord } from '../types';
import { nextItemId, normItem, VX } from '../vx';
import { addCaptions, captionFiles, captionLane, removeCaptions } from './captions/add-captions';
import { captionItems } from './captions/caption-items';
import { applyPauseCuts, pauseRanges } from './cuts/pauses';
import { removePausesDialog } from './cuts/remove-pauses';
import { frameLevels, quietRanges } from './cuts/speech-levels';
import { refineCut, sharpStep } from './frames/scene-cuts';
import { mixPcm16k } from './listen';

// The tests fill the one shared VX and count on finding it empty: undo steps, lanes and toasts are
// all checked from nothing.
useEmptyProject();

test('captions share a lane over the titles, last long enough to be read, and go alone', () => {
  const title = normItem({ id: nextItemId(), text: 'Title', start: 0, dur: 2, lane: 1 }, 'text');
  // Pushed straight into the list and not through an edit, so the title adds no undo step to those
  // counted below.
  VX.texts.push(title);
  // No caption exists yet, so the lane is one above the title's: 1 + 1 = 2. The second call finds
  // this caption and takes its lane, though it starts earlier.
  addCaptions([{ text: ' Hello ', start: 1, dur: 0.1 }]);
  addCaptions([{ text: 'again', start: 0.5, dur: 1 }]);
  expect(VX.texts.slice(1)).toMatchObject([
    { text: 'Hello', dur: 0.3, lane: 2, cap: true, style: 'outline', pos: 'bottom' },
    { text: 'again', dur: 1, lane: 2 },
  ]);
  expect(VX.undo).toHaveLength(2);
  removeCaptions();
  expect(VX.texts).toEqual([title]);
  // Adding and removing say nothing by themselves; the toast belongs to addAndTell, which isn't
  // called here.
  expect(toastText()).toBe('');
});

test('pauses can go from a clip whose sound was put on a lane of its own, but not from a muted one', () => {
  const audio = { ch: [new Float32Array(4000)], sr: 1000 };
  const talk: Partial<MediaRecord> = { id: 100, kind: 'video', duration: 4, hasAudio: true, audio };
  VX.media.set(100, talk as MediaRecord);
  VX.v1 = [normItem({ id: 1, mediaId: 100, in: 0, out: 4, mute: true }, 'v1')];
  vPause.provide(() => {});
  removePausesDialog();
  expect(toastText()).toBe('Add a video with sound first.');
  // The clip stays muted; this linked item, which carries its sound, is all that changes between
  // the refusal and the dialog.
  VX.audio = [normItem({ id: 2, mediaId: 100, start: 0, in: 0, out: 4, link: 1 }, 'audio')];
  removePausesDialog();
  expect(document.querySelector('#rpGo')).not.toBeNull();
});

test('once a film’s sound has come back changed, pauses are those of that, and go from both', async () => {
  const sr = 1000;
  // Eight seconds of a wave whose loudness at each second is given by `heard`.
  const sound = (heard: (t: number) => number) => ({
    ch: [Float32Array.from({ length: 8 * sr }, (_, i) => heard(i / sr) * Math.sin(i))],
    sr,
  });
  const facts: Partial<MediaRecord> = { duration: 8, hasAudio: true };
  // The film's own sound is equally loud throughout, so any pause found below must come from the
  // cleaned sound.
  const film = { ...facts, id: 100, kind: 'video', audio: sound(() => 0.3) } as MediaRecord;
  // Somebody speaks for a second of each two.
  const cleaned = { ...facts, id: 101, kind: 'audio', audio: sound((t) => (t % 2 < 1 ? 0.3 : 0.001)) };
  VX.media = new Map([film, cleaned as MediaRecord].map((media) => [media.id, media]));
  // The clips were split since, and the sound lies otherwise.
  const clip = { mediaId: 100, mute: true };
  VX.v1 = [
    normItem({ ...clip, id: 1, in: 0, out: 3.5 }, 'v1'),
    normItem({ ...clip, id: 2, in: 3.5, out: 8 }, 'v1'),
  ];
  VX.audio = [normItem({ id: 3, mediaId: 101, start: 0, in: 0, out: 8, inStep: true }, 'audio')];
  expect(isNarrated(VX)).toBe(false);
  expect(VX.v1.map((one) => isClipHeard(one))).toEqual([true, true]);
  const pauses = await Promise.all(VX.v1.map((one) => pauseRanges(one, 0.4, 0)));
  // Ranges count from each clip's own start. The sound is quiet in seconds 1–2, 3–4, 5–6 and 7–8;
  // the second clip begins at 3.5, so its pauses lie at 0–0.5, 1.5–2.5 and 3.5–4.5. The pause
  // across the split is shared out between both clips.
  expect(pauses.map((ranges) => ranges.map((range) => range.map((t) => Number(t.toFixed(1)))))).toEqual([
    [
      [1, 2],
      [3, 3.5],
    ],
    [
      [0, 0.5],
      [1.5, 2.5],
      [3.5, 4.5],
    ],
  ]);
  // A narrator says something else.
  VX.audio[0]!.voice = true;
  expect([isNarrated(VX), isClipHeard(VX.v1[0]!)]).toEqual([true, false]);
});

test('a video that isn’t open loses its pauses and meets its beat, while the open one stays as it is', async () => {
  const sr = 1000;
  // Each four seconds hold 2.5 s of talk and 1.5 s of quiet, which puts pauses at 2.5–4 and 6.5–8.
  const heard = (i: number) => (i % 4000 < 2500 ? 0.3 * Math.sin(i) : 0.001 * Math.sin(i));
  const audio = { ch: [Float32Array.from({ length: 8 * sr }, (_, i) => heard(i))], sr };
  const facts: Partial<MediaRecord> = { id: 100, kind: 'video', duration: 8, hasAudio: true, audio };
  const media = facts as MediaRecord;
  const video = onlyMedia(media);
  const [clip] = video.v1;
  video.texts = [normItem({ id: 2, text: 'Second', start: 4, dur: 2, lane: 3, cap: true }, 'text')];
  // The open project has the same media id and, below, the same clip id, but silent sound. Levels
  // looked up by id in the wrong project would show up as wrong counts.
  VX.media.set(100, { ...media, audio: { ch: [new Float32Array(8 * sr)], sr } });
  VX.v1 = [normItem({ ...clip!, id: clip!.id }, 'v1')];
  const before = takeSnapshot();
  expect(await applyPauseCuts(VX.v1, 0.5, 0.1)).toEqual({ count: 0, total: 0 });
  expect(await applyPauseCuts(video.v1, 0.5, 0.1, false, video)).toMatchObject({ count: 2 });
  // With 0.1 s of space, the first pause loses 2.6–3.9 and the last, which reaches the end, 6.6–8.
  // That leaves 8 − 1.3 − 1.4 = 5.3 s, and the caption at 4 moves up by 1.3 to 2.7.
  expect([mainTrackEnd(video), video.texts[0]?.start]).toEqual([
    expect.closeTo(5.3, 1),
    expect.closeTo(2.7, 1),
  ]);
  // At 60 beats a minute the beats fall on whole seconds, so the second clip's start goes from 2.6
  // to 3.
  vFitToBeat(normItem({ id: 3, start: 0, in: 0, out: 9, beats: { bpm: 60, beat0: 0 } }, 'audio'), 1, video);
  // The video's caption keeps its own lane 3, while the open project has no texts and so gives
  // lane 0.
  expect([v1Starts(video)[1], captionLane(video), captionLane()]).toEqual([3, 3, 0]);
  expect([takeSnapshot(), VX.undo, toastText()]).toEqual([before, [], '']);
});

test('speech is heard where a clip’s sound lies on a lane of its own, and without the music', async () => {
  VX.v1 = [normItem({ id: 1, mediaId: 100, in: 0, out: 4, mute: true }, 'v1')];
  const sound = { mediaId: 100, start: 0, in: 0, out: 4 };
  // Item 2 is linked to the clip, item 4 is marked as in step, and item 3 is neither, though all
  // three play the same media. Only these marks can tell speech from music here.
  VX.audio = [
    normItem({ ...sound, id: 2, link: 1 }, 'audio'),
    normItem({ ...sound, id: 3 }, 'audio'),
    normItem({ ...sound, id: 4, inStep: true }, 'audio'),
  ];
  const heard: number[][] = [];
  // Notes which items reach the mixer: those of the project handed over, or of VX when none is.
  vMixAudio.provide(async (_rate, _tell, _from, _to, project) => {
    heard.push((project ?? VX).audio.map(({ id }) => id));
    return [new Float32Array(1), new Float32Array(1)];
  });
  await mixPcm16k();
  await mixPcm16k(true);
  // Without an argument the unmarked item 3 is left out; with `true` everything is mixed.
  expect(heard).toEqual([
    [2, 4],
    [2, 3, 4],
  ]);
});

test('captions in two languages leave as two files', async () => {
  addCaptions([{ text: 'Hello', start: 1, dur: 1 }]);
  const [first] = VX.texts;
  expect(captionFiles(false).map(({ name }) => name)).toEqual(['Captions.srt']);
  VX.texts.push({ ...first!, id: nextItemId(), text: 'Hola', lang2: 'es' });
  // In an SRT file the number and the times come first, so the third line is the caption's text.
  const files = await Promise.all(
    captionFiles(false).map(async ({ name, file }) => [name, (await file.text()).split('\n')[2]]),
  );
  // Captions without a language keep the plain name even beside others; only a named language gets
  // an ending.
  expect(files).toEqual([
    ['Captions.srt', 'Hello'],
    ['Captions.es.srt', 'Hola'],
  ]);
});

test('words stand where an upright frame is free, and keep their times only when they light up', () => {
  const line = { text: 'Hi you', start: 1, dur: 1, words: [{ w: 'Hi', s: 0, e: 0.4 }] };
  const looks = (mode: 'words' | 'lines', aspect: '9:16' | '16:9') => captionItems([line], mode, aspect)[0];
  expect(looks('words', '9:16')).toMatchObject({ pos: 'middle', size: 'm', anim: 'pop', xf: { y: 0.2 } });
  // The same words stay at the bottom of a wide frame, and keep their times there.
  expect(looks('words', '16:9')).toMatchObject({ pos: 'bottom', xf: { y: 0 }, words: line.words });
  expect(looks('lines', '9:16')).toMatchObject({ pos: 'bottom', size: 's', anim: 'none' });
  expect(looks('lines', '9:16')).not.toHaveProperty('words');
});

/** Seconds of talk (loud) and quiet, by turns, with a little noise. */
function talk(...seconds: number[]): Float32Array {
  const sr = 8000;
  // Even places are loud and odd ones quiet, so a first length of 0 makes the sound begin with a
  // pause.
  const parts = seconds.map((length, i) =>
    Float32Array.from({ length: length * sr }, (_, n) => (i % 2 ? 0.001 : 0.3) * Math.sin(n * 0.7)),
  );
  const all = new Float32Array(parts.reduce((sum, part) => sum + part.length, 0));
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
}

// Each row holds the lengths for `talk`, the shortest pause, the space kept beside speech, and the
// ranges expected. A pause from 1 to 2 with 0.12 of space gives 1.12–1.88; at either end of the
// sound, space is kept on the speech side only. The click of 0.02 s joins 0.4 and 0.58 into one
// pause, and a pause of 0.5 with 0.25 on both sides has nothing left to cut.
test.each<[string, number[], number, number, [number, number][]]>([
  ['between words keeps its space', [1, 1, 1], 0.5, 0.12, [[1.12, 1.88]]],
  [
    'at the start and the end goes whole',
    [0, 1, 1, 1],
    0.5,
    0.25,
    [
      [0, 0.75],
      [2.25, 3],
    ],
  ],
  ['goes on through a click', [1, 0.4, 0.02, 0.58, 1], 0.5, 0.12, [[1.12, 1.88]]],
  ['that is short stays', [1, 0.4, 1], 0.5, 0.05, []],
  ['smaller than its space stays', [1, 0.5, 1], 0.3, 0.25, []],
  ['can not be told where all is loud', [3], 0.3, 0.05, []],
])('a pause %s', (_, seconds, minPause, pad, expected) => {
  const sound = talk(...seconds);
  const found = quietRanges(frameLevels([sound], 8000, 100), 100, sound.length / 8000, minPause, pad);
  expect(found.map((range) => range.map((t) => Math.round(t * 100) / 100))).toEqual(expected);
});

test('a cut is found to the frame, and a fade is none', async () => {
  // A histogram of two colours: `part` is the share that has gone over from the first to the
  // second.
  const colours = (part: number) => Float32Array.from([1 - part, part]);
  const watch = (look: (frame: number) => number) => {
    // The tiny addition keeps a time such as 57 / 25 from falling into frame 56 through rounding.
    const at = async (t: number) => ({ hist: colours(look(Math.floor(t * 25 + 1e-6))) });
    return refineCut({ fps: 25, at }, 2, 2.5, colours(look(50)), colours(look(62)));
  };
  // The answer is the time of the first frame that shows the new scene.
  expect(await watch((frame) => (frame < 57 ? 0 : 1))).toBe(57 / 25);
  // The change is spread evenly over the twelve frames from 50 to 62, so no single step stands
  // out.
  expect(await watch((frame) => (frame - 50) / 12)).toBeNull();
});

// What counts is how a step compares with its neighbours: 0.05 among thousandths is a cut, while
// 0.12 beside 0.09 and 0.08 isn't. A flash changes the picture twice running, as it comes and as
// it goes.
test.each<[string, number[], number | null]>([
  ['between dark scenes is found', [0.004, 0.002, 0.05, 0.003, 0.004], 12],
  ['is none where the picture moves quickly', [0.06, 0.09, 0.12, 0.08, 0.07], null],
  ['is none where a light flashes', [0.01, 0.01, 0.4, 0.4, 0.01], null],
  ['is none in a still picture', [0, 0, 0.001, 0, 0], null],
])('a cut %s', (_, changes, expected) => {
  // The steps are frames 10 to 14 at 25 a second, so the third one, the peak, is frame 12.
  const steps = changes.map((motion, i) => ({ t: (10 + i) / 25, motion, diff: 4 * motion }));
  const found = sharpStep(steps, 0, 1);
  expect(found && Math.round(25 * found)).toBe(expected);
});
