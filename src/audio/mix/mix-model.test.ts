/*
 * Checks the multitrack's calculations without a page or a sound device: placing and trimming
 * clips, switching takes, gain curves, ducking, joining recorded blocks and measuring outlines.
 * The track functions read and change the shared MX, so it is reset before each test. Sounds are
 * mostly constant values at a rate of 1000, which lets expected results be worked out by hand.
 * Several tests go through a number of steps on the same track, so the order of their lines
 * matters.
 */
import { beforeEach, expect, it } from 'vitest';
import { clipCurve, shapeClip } from './clip-sound';
import { duckEnvelope } from './ducking';
import { moveClip, movePoint, trimClip } from './lane-drag';
import { computeTrackPeaks } from './peaks';
import { RecordedSound } from './recorded-sound';
import { type MixTrack, MX, trackAudible } from './state';
import { addTrack, useTake } from './tracks';
import { envelopeDbToY, envelopeGainAt, envelopeYToDb } from './volume-line';

/**
 * One sample is one millisecond, so a time of 0.05 s is 50 samples.
 */
const RATE = 1000;
const sound = (length: number, value = 1) => [new Float32Array(length).fill(value)];

beforeEach(() => {
  // Only these fields are reset; whatever else MX holds carries over from test to test.
  Object.assign(MX, { tracks: [], sr: RATE, cursor: 0, spp: 1000 });
});

it('keeps music as clear as it is, though a voice from a phone came first', async () => {
  // A rate of 0 stands for a mix that has none yet. One second at 8000 must then become 48000
  // samples, not set the mix to 8000.
  MX.sr = 0;
  const voice = await addTrack(sound(8000), 8000);
  expect(MX.sr).toBe(48_000);
  expect(voice.len).toBe(48_000);
});

it('adds tracks with two channels, the next colour and one voice track', async () => {
  const six = Array.from({ length: 6 }, () => new Float32Array(100));
  const tracks: MixTrack[] = [];
  for (let i = 0; i < 8; i++) tracks.push(await addTrack(six, RATE, i === 0 ? 'Lead' : ''));
  expect(tracks[0]).toMatchObject({ name: 'Lead', len: 100, in: 0, out: 100, offset: 0, voice: true });
  expect(tracks[0]!.ch).toHaveLength(2);
  expect(tracks[1]).toMatchObject({ name: `Track ${tracks[1]!.id}`, voice: false });
  // The eighth track has the first one's colour again.
  expect(tracks[7]!.color).toBe(tracks[0]!.color);
  const stems = await addTrack(six, RATE, 'Vocals', { voice: true, offset: 50 });
  // Marking a new track as the voice takes the mark away from the one that had it.
  expect(MX.tracks.filter((track) => track.voice)).toEqual([stems]);
  await expect(addTrack([], RATE)).rejects.toThrow();
});

it('keeps every take in time, whatever was trimmed off the one before', async () => {
  const track = await addTrack(sound(1000), RATE, 'Song', { offset: 5000 });
  const short = sound(300);
  track.takes = [
    { ch: track.ch, in: 0, out: 1000 },
    { ch: short, in: 0, out: 300 },
  ];
  // Cutting 400 samples moves the start from 5000 to 5400, while the source's beginning stays at
  // 5000. The other take starts at its own 0 and so lands on 5000, and going back brings the
  // trimmed 400 with it.
  trimClip(track, 'in', { ...track }, 400);
  expect(track).toMatchObject({ in: 400, offset: 5400 });
  useTake(track, 1);
  expect(track).toMatchObject({ ch: short, len: 300, in: 0, out: 300, offset: 5000, take: 1 });
  useTake(track, 0);
  expect(track).toMatchObject({ in: 400, out: 1000, offset: 5400 });
  // These edges lie past the end of a sound of 300 samples, so they are pulled in to leave one
  // sample.
  track.takes = [{ ch: short, in: 900, out: 950 }];
  useTake(track, 0, false);
  expect(track).toMatchObject({ in: 299, out: 300 });
});

it('snaps a moved clip and trims it within its sound', async () => {
  const other = await addTrack(sound(1000), RATE, 'one', { offset: 200 });
  const track = await addTrack(sound(1000), RATE, 'two');
  // Eight pixels of snapping are now 80 samples. The other clip ends at 1200: a start at 1270 is
  // 70 away and sticks, one at 1290 is 90 away and doesn't.
  MX.spp = 10;
  const start = { ...track };
  const moved = (shift: number) => {
    moveClip(track, start, shift);
    return track.offset;
  };
  expect(moved(1270)).toBe(1200);
  expect(moved(1290)).toBe(1290);
  expect(moved(-500)).toBe(0);
  other.offset = 3000;
  // Here the end sticks: it would be at 2950, is drawn to the other clip's start at 3000, and the
  // offset becomes 2000.
  expect(moved(1950)).toBe(2000);

  const trimmed = (edge: 'in' | 'out', shift: number, place: Partial<MixTrack>) => {
    Object.assign(track, { in: 300, out: 800, offset: 100 }, place);
    trimClip(track, edge, { ...track }, shift);
    return [track.in, track.out, track.offset];
  };
  // The sound before the clip's start would lie before the timeline.
  expect(trimmed('in', -300, {})).toEqual([200, 800, 0]);
  // The shortest clip is 50 samples, so in stops at 800 - 50 = 750 and the offset follows by the
  // same 450.
  expect(trimmed('in', 9999, {})).toEqual([750, 800, 550]);
  expect(trimmed('out', 9999, {})).toEqual([300, 1000, 100]);
  expect(trimmed('out', -9999, {})).toEqual([300, 350, 100]);
});

it('follows a volume line between its points and never lets them cross', () => {
  const gain = (env: MixTrack['env'], at: number) => envelopeGainAt({ env }, at);
  expect(gain([[500, -10]], 0)).toBeCloseTo(0.3162, 4);
  expect(gain([[500, -10]], 900)).toBeCloseTo(0.3162, 4);
  expect(
    gain(
      [
        [0, 0],
        [100, -20],
      ],
      50,
    ),
  ).toBeCloseTo(0.3162, 4);
  // The lowest level counts as silence, not as the gain of 0.01 that -40 dB would give.
  expect(gain([[0, -40]], 0)).toBe(0);
  expect(gain(null, 0)).toBe(1);
  expect(envelopeYToDb(envelopeDbToY(-12.2, 5, 84), 5, 84)).toBe(-12);
  expect(envelopeYToDb(-50, 5, 84)).toBe(6);
  const line = [
    [100, 0],
    [200, 0],
    [300, 0],
  ] as const;
  // A point stops one sample short of its neighbour, here 299 before 300. The first point has no
  // left neighbour, so the clip's own start limits it.
  expect(movePoint(line, 1, [5000, -3], { in: 0, out: 1000 })[1]).toEqual([299, -3]);
  expect(movePoint(line, 0, [-5, -3], { in: 10, out: 1000 })[0]).toEqual([10, -3]);
});

it('fades a clip at its edges, however it is cut into pieces', () => {
  const clip = { in: 100, out: 3100, offset: 0, fin: 1, fout: 0, voice: false, env: null };
  const curve = clipCurve(clip, RATE, null);
  const channel = new Float32Array(4000).fill(1);
  const shaped = (pieces: number[]) => {
    const whole = new Float32Array(3000);
    let start = 0;
    for (const count of pieces) {
      shapeClip(channel, { in: 100, start, count }, curve, whole.subarray(start, start + count));
      start += count;
    }
    return whole;
  };
  const whole = shaped([3000]);
  // The fade-in of one second is at half after 500 samples. Although fout is 0, the sound is also
  // at half five samples before the end, so a short fade remains there.
  expect([0, 500, 1000, 2900, 2995].map((i) => Number(whole[i]!.toFixed(3)))).toEqual([0, 0.5, 1, 1, 0.5]);
  expect(shaped([7, 993, 1234, 766])).toEqual(whole);
});

it('lowers the others shortly before speech, and raises them again after it', () => {
  const voice = new Float32Array(6000).map(
    (_, i) => (i >= 2000 && i < 3000 ? 0.5 : 0.0005) * (i % 4 < 2 ? 1 : -1),
  );
  // Source position 2000 lies 1000 after in, which puts the speech at 5000 on the timeline.
  const track = { ch: [voice], in: 1000, out: 6000, offset: 4000 };
  const envelope = duckEnvelope({ voice: track, sr: RATE, length: 9000, depth: 12 });
  // The envelope has 100 values to a second, whatever the sample rate.
  const decibels = (seconds: number) => 20 * Math.log10(envelope[Math.round(seconds * 100)]!);
  expect(envelope).toHaveLength(902);
  // Speech from 5 to 6 s of the timeline.
  expect(decibels(4.8)).toBe(0);
  expect(decibels(4.9)).toBeLessThan(-5);
  expect(decibels(5)).toBeCloseTo(-12, 3);
  expect(decibels(6.38)).toBeCloseTo(-12, 3);
  expect(decibels(6.65)).toBeCloseTo(-6, 0);
  expect(decibels(7)).toBe(0);
});

it('joins what the microphone gave by the clock, also when a second channel comes late', () => {
  const recorded = new RecordedSound();
  const block = (f: number, ...values: number[]) =>
    recorded.add({ f, ch: values.map((value) => new Float32Array(128).fill(value)) });
  block(1000, 0.1);
  block(1128, 0.2);
  // The block before ends at 1256, so 128 frames are missing and must come out as silence. For the
  // time before the second channel came, the right side repeats the left.
  block(1384, 0.3, 0.4);
  expect(recorded.lengthFrom(1100)).toBe(412);
  const [left, right] = recorded.from(1100);
  const at = (channel: Float32Array | undefined, frame: number) => Number(channel![frame - 1100]!.toFixed(3));
  expect([1100, 1128, 1256, 1384, 1511].map((frame) => at(left, frame))).toEqual([0.1, 0.2, 0, 0.3, 0.3]);
  expect([1100, 1128, 1256, 1384, 1511].map((frame) => at(right, frame))).toEqual([0.1, 0.2, 0, 0.4, 0.4]);
  expect(
    recorded
      .from(900)[0]!
      .subarray(0, 100)
      .every((value) => value === 0),
  ).toBe(true);
});

it('measures the outline of long sounds too', async () => {
  const samples = new Float32Array(5_000_000);
  samples[3] = 0.5;
  samples[4_999_999] = -0.7;
  const track = { ch: [samples] };
  await new Promise<void>((resolve) => computeTrackPeaks(track, resolve));
  // The first call reports through its callback when the measuring is done; asking again with the
  // same track object then gives the finished outline.
  const { mn, mx, nb, coarse } = computeTrackPeaks(track);
  expect(nb).toBe(Math.ceil(5_000_000 / 256));
  expect([mx[0], mn[0]]).toEqual([0.5, 0]);
  expect(mn[nb - 1]).toBeCloseTo(-0.7);
  expect(coarse.mn[coarse.nb - 1]).toBeCloseTo(-0.7);
});

it('plays only soloed tracks, but none that is muted', async () => {
  const tracks = [
    await addTrack(sound(10), RATE),
    await addTrack(sound(10), RATE),
    await addTrack(sound(10), RATE),
  ];
  expect(tracks.map(trackAudible)).toEqual([true, true, true]);
  Object.assign(tracks[0]!, { solo: true });
  Object.assign(tracks[1]!, { solo: true, mute: true });
  // The first solo silences the third track, and mute wins over solo on the second.
  expect(tracks.map(trackAudible)).toEqual([true, false, false]);
});
