/*
 * These tests pin down what a finished project hands to other programs: the text of cut lists, the
 * XML of sequences, and the sizes, rates and reels of masters. They also check what is read from
 * camera files, from timecodes to FFmpeg's log. Small builders make media, clips and a project
 * without real footage, and the expected strings and frame numbers follow from the clips' times.
 * Most of the arithmetic turns seconds into whole frames, so a change in rounding shows up here
 * first.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { type ItemDraft, type MediaRecord, normItem, type VideoDocument, VX } from '../../core';
import { proSchema, proStartSeconds } from './camera/pro-media';
import { parseProbeLog } from './camera/probe';
import { edlText, reelName } from './lists/edl';
import { timelineXml } from './lists/xml';
import { masterMegabytes, rateText, reelCount, reelRanges } from './master/codecs';

/**
 * The file is empty, since names, lengths and sizes are given as plain fields. Whatever is in
 * `more` replaces these defaults, as it is spread last.
 */
const media = (id: number, name: string, more: Partial<MediaRecord> = {}): MediaRecord => ({
  id,
  file: new File([], name),
  url: '',
  name: name.replace(/\..*/, ''),
  kind: 'video',
  width: 1920,
  height: 1080,
  duration: 20,
  hasAudio: true,
  ...more,
});
/**
 * Four seconds of media 1 unless told otherwise; normItem completes the draft as an item of the
 * main track.
 */
const clip = (id: number, more: Partial<ItemDraft<'v1'>>) =>
  normItem({ id, mediaId: 1, in: 0, out: 4, ...more }, 'v1');
/**
 * Spreads VX into a new object and empties its lists, so items left in the shared state can't leak
 * into a test. The media map comes last and is keyed by id, so each clip's mediaId has to match
 * one of the files passed.
 */
const project = (parts: Partial<VideoDocument>, ...files: MediaRecord[]): VideoDocument => ({
  ...{ ...VX, v1: [], ovl: [], texts: [], audio: [], markers: [], tracks: {}, fps: 25 },
  ...parts,
  media: new Map(files.map((file) => [file.id, file])),
});
/**
 * The imported file is an MP4, while `pro` holds the camera's own name and a start at ten o'clock.
 * The cut list below shows the MXF name, the XML the MP4 one.
 */
const camera = media(1, 'A001_C002.mp4', {
  pro: { name: 'A001_C002.MXF', tc: '10:00:00:00', fps: 25, w: 1920, h: 1080 },
});

// On the timeline, clip 2 takes 5 s less 1 s of crossing, clip 3 takes 4 / 2 = 2 s, and clip 4
// takes 4 / 0.5 = 8 s less 2 s of crossing. The record times therefore meet at 4, 6 and 12 s after
// one o'clock.
test('an EDL has cuts that meet, camera times, and speeds', () => {
  const v1 = [
    clip(2, { in: 2, out: 7, tr: { type: 'cross', dur: 1 } }),
    clip(3, { out: 4, speed: 2 }),
    clip(4, { out: 4, rev: true, speed: 0.5, tr: { type: 'cross', dur: 2 } }),
  ];
  // A photo has no camera time, so its source times count from zero.
  const photo = media(5, 'sea.png', { kind: 'image', duration: 36_000 });
  v1.push(clip(6, { mediaId: 5, out: 4 }));
  const song = media(7, 'My holiday song 2024.wav', { kind: 'audio' });
  const audio = [normItem({ id: 8, mediaId: 7, start: 1, in: 3, out: 5 }, 'audio')];
  const text = edlText(project({ v1, audio }, camera, photo, song), 'Day one');
  // M2 lines carry the speed in frames a second: 25 × 2 is 50.0, and 25 × -0.5 is -12.5. Reel
  // names are capitals without punctuation, cut to eight characters.
  expect(text?.split('\r\n')).toEqual([
    'TITLE: DAY ONE',
    'FCM: NON-DROP FRAME',
    '',
    // The last second is seen together with the next clip, which a list of cuts can't say.
    '001  A001C002 V     C        10:00:02:00 10:00:06:00 01:00:00:00 01:00:04:00',
    '* FROM CLIP NAME: A001_C002.MXF',
    '',
    '002  A001C002 V     C        10:00:00:00 10:00:04:00 01:00:04:00 01:00:06:00',
    '* FROM CLIP NAME: A001_C002.MXF',
    'M2   A001C002  50.0 10:00:00:00',
    '',
    // Played backwards, the end of what is seen is the beginning of the file.
    '003  A001C002 V     C        10:00:01:00 10:00:04:00 01:00:06:00 01:00:12:00',
    '* FROM CLIP NAME: A001_C002.MXF',
    'M2   A001C002 -12.5 10:00:01:00',
    '',
    '004  SEA      V     C        00:00:00:00 00:00:04:00 01:00:12:00 01:00:16:00',
    '* FROM CLIP NAME: sea.png',
    '',
    '005  MYHOLIDA A     C        00:00:03:00 00:00:05:00 01:00:01:00 01:00:03:00',
    '* FROM CLIP NAME: My holiday song 2024.wav',
    '',
    '',
  ]);
  // Names that leave no usable character share the reel AX.
  expect(['***', '日本'].map((name) => reelName({ name }))).toEqual(['AX', 'AX']);
  // Event numbers are three digits wide, and a project of 1000 clips gets null instead of a list.
  const many = Array.from({ length: 1000 }, (_, i) => clip(i + 10, {}));
  expect(edlText(project({ v1: many }, camera), 'Long')).toBeNull();
});

test('as many frames are taken from a file as are recorded, wherever it was cut', () => {
  // Two cuts through one shot, then parts of others, none of them on a frame.
  const cuts = [0, 1.013, 2.551, 4, 7.777, 9.31].map((t) => t + 0.217);
  // The first three clips continue one another at 1.23 and 2.768 s. The last two start 0.039 and
  // 0.052 s after the previous end, so their source times don't join.
  const v1 = cuts.slice(1).map((out, i) => clip(i + 10, { in: cuts[i]! + (i > 2 ? 0.013 * i : 0), out }));
  const sound = normItem({ id: 30, mediaId: 1, start: 0.31, in: 0, out: 10, speed: 2 }, 'audio');
  const doc = project({ v1, audio: [sound] }, media(1, 'Talk.mp4', { duration: 10 }));
  // Turns hours, minutes, seconds and frames into one count at 25 fps: 01:00:04:00 becomes 3604 ×
  // 25 = 90100.
  const frames = (time: string) =>
    time.split(':').reduce((sum, part, i) => sum * (i === 3 ? 25 : 60) + +part, 0);
  const events = [...edlText(doc, 'Talk')!.matchAll(/ C +(\S+) (\S+) (\S+) (\S+)/g)].map((found) =>
    found.slice(1).map(frames),
  ) as [number, number, number, number][];
  // Source frames divided by recorded frames must be exactly the speed. Rounding the ends of
  // source and record independently could make this 26 / 25 instead of 1.
  const speeds = events.map(([from, to, start, end]) => (to - from) / (end - start));
  expect(speeds).toEqual([1, 1, 1, 1, 1, 2]);
  // Where a shot was merely cut in two, the next event starts on the very frame where the last one
  // ended, so no frame is lost or doubled.
  expect([events[1]![0], events[2]![0]]).toEqual([events[0]![1], events[1]![1]]);
  expect(edlText(doc, 'Talk')).toContain('M2   TALK      50.0 00:00:00:00');
  const { xml } = timelineXml({ ...doc, fps: 29.97 }, 'Talk', []);
  const items = [...xml.matchAll(/<start>(\d+)<.*?<end>(\d+)<.*?<in>(\d+)<.*?<out>(\d+)</g)];
  // The five clips appear once as picture and once as sound, which makes ten items at normal
  // speed; the song at double speed comes last.
  expect(items.map(([, start, end, from, to]) => (+to! - +from!) / (+end! - +start!))).toEqual([
    ...Array<number>(10).fill(1),
    2,
  ]);
});

test('camera timecodes become seconds, numbers that are left out included', () => {
  const at = (tc: string, fps: number) => proStartSeconds({ pro: { name: '', tc, fps, w: 0, h: 0 } });
  // The semicolon marks drop-frame time, in which some frame numbers are skipped. Counting them
  // all would give 108000 / 29.97, about 3603.6 s, instead of an hour.
  expect(at('01:00:00;00', 29.97)).toBeCloseTo(3600, 2);
  expect(at('10:00:00:12', 24)).toBe(36_000.5);
  expect(proStartSeconds({})).toBe(0);
});

test('a camera file keeps its name in older projects, whatever else it said', () => {
  const stored = { name: 'CLIP.MTS', vcodec: null, tc: null, fps: 50, w: 1920, h: 1080 };
  // A null codec or timecode is dropped rather than failing the whole record, which would lose the
  // name.
  expect(v.parse(proSchema, stored)).toEqual({ name: 'CLIP.MTS', fps: 50, w: 1920, h: 1080 });
  expect(v.parse(proSchema, { ...stored, tc: '10:00:00:00' }).tc).toBe('10:00:00:00');
});

test('what FFmpeg says of a camera file is understood', () => {
  const log = `Input #0, mxf, from 'camera':
  Metadata:
    timecode        : 10:11:12;13
  Duration: 00:01:02.50, start: 0.000000, bitrate: 52000 kb/s
  Stream #0:0: Video: mpeg2video (4:2:2), yuv422p(tv, bt709, top first), 1920x1080 [SAR 1:1 DAR 16:9], 50000 kb/s, 29.97 fps, 29.97 tbr
  Stream #0:1: Audio: pcm_s24le, 48000 Hz, mono, s32 (24 bit), 1152 kb/s
  Stream #0:2[0x1100](und): Audio: ac3, 48000 Hz, 5.1(side), fltp, 448 kb/s`;
  // The second sound stream has an id and a language before its colon, and a layout with an
  // addition in brackets; both must be read past. The length is 60 + 2.5 s.
  expect(parseProbeLog(log)).toEqual({
    vcodec: 'mpeg2video',
    w: 1920,
    h: 1080,
    matrix: 'bt709',
    fps: 29.97,
    tc: '10:11:12;13',
    seconds: 62.5,
    aud: [
      { codec: 'pcm_s24le', lay: 'mono' },
      { codec: 'ac3', lay: '5.1' },
    ],
  });
  // A log without streams gives a width of 0 and no sound, not an exception.
  expect(parseProbeLog('camera: Invalid data found')).toMatchObject({ w: 0, aud: [] });
});

test('long masters are cut into reels where frames end', () => {
  expect(masterMegabytes('plt', [1920, 1080], 29.97, 10)).toBe(127.5);
  expect([1100, 1101, 2300].map(reelCount)).toEqual([1, 2, 3]);
  const reels = reelRanges(1, 11, 3, 25);
  // Ten seconds are 250 frames, and a third of them is 83.33. The cuts fall on frames 83 and 167,
  // which are 3.32 and 6.68 s after the start at 1.
  expect(reels.flat()).toEqual([1, 4.32, 4.32, 7.68, 7.68, 11]);
  expect([23.976, 24, 25, 29.97, 59.94, 60].map(rateText)).toEqual(
    '24000/1001 24 25 30000/1001 60000/1001 60'.split(' '),
  );
});

test('a sequence names each file once, and says how fast and loud its clips are', () => {
  // The same file name under another id: the two must stay apart in the export, so the second gets
  // a number.
  const twin = media(2, 'A001_C002.mp4', { hasAudio: false });
  const v1 = [
    clip(3, { tr: { type: 'cross', dur: 1 }, volume: 0.5 }),
    clip(4, { mediaId: 2, rev: true }),
    clip(5, { ramp: { a: 2, b: 2, c: 2 }, mute: true }),
  ];
  const doc = project({ v1, markers: [2], fps: 29.97 }, camera, twin);
  const { xml, files, notes } = timelineXml(doc, 'Tom & "Jo"', []);
  expect([...files.values()]).toEqual(['A001_C002.mp4', 'A001_C002 2.mp4']);
  expect(notes).toEqual(['A001_C002: the speed ramp is exported as one steady speed']);
  expect(xml).toContain('<name>Tom &amp; &quot;Jo&quot;</name>');
  expect(xml).toContain('<rate><timebase>30</timebase><ntsc>TRUE</ntsc></rate>');
  const items = [
    ...xml.matchAll(/<clipitem id="(.*?)">.*?<start>(\d+)<.*?<end>(\d+)<.*?<in>(\d+)<.*?<out>(\d+)</g),
  ];
  // At 29.97 fps the clips end at 3, 7 and 9 s, which round to frames 90, 210 and 270. The fourth
  // item is the first clip's sound; the twin has none and the last clip is muted.
  expect(items.map((found) => found.slice(1).join(' '))).toEqual([
    'clip-1 0 90 0 90',
    'clip-2 90 210 0 120',
    'clip-3 210 270 0 120',
    'clip-4 0 90 0 90',
  ]);
  // The clip at normal speed writes no speed at all, so two values are found for three clips.
  expect(xml.match(/<parameterid>speed<.*?<value>.*?</g)?.map((text) => /value>(.*)</.exec(text)?.[1])).toEqual(
    ['-100', '200'],
  );
  expect(xml).toContain('<value>0.5</value>');
  expect(xml).toContain('<marker><name>Marker 1</name><in>60</in><out>-1</out></marker>');
});
