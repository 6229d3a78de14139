/*
 * Checks the encoders mostly from outside: files are written to a temporary folder, then read by
 * ffmpeg and ffprobe, which must both be installed. `heard` gives the samples that come back and
 * `facts` what the file says of itself, to be compared with the sound that went in. Tag sizes, AAC
 * headers and the WAV reader are checked directly against small values made by hand.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { level, levelAt, mixed, noise, tone } from '../basics/test-tones';
import { decodeWav } from '../decode/wav-reader';
import type { Channels } from '../types';
import type { ExportFormat } from '../ui/export-formats';
import { WINDOW } from '../work/windows';
import { buildAacConfig, unwrapAdts } from './aac';
import { encodeAs } from './encode-as';
import { encodeFlacInWorker } from './flac/flac';
import { id3 } from './id3';
import { muxM4A } from './m4a-file';
import { splitFrames } from './mp3/frames';
import { infoFrame } from './mp3/info-frame';
import { joinParts } from './mp3/join';
import { encodeFrames, encodeMp3 } from './mp3/mp3';

const RATE = 44_100;
/**
 * Shared by all tests here. Names such as 'blocks.flac' are used again and overwritten, so these
 * tests must not run at the same time.
 */
const folder = mkdtempSync(join(tmpdir(), 'velmoran-encode-'));
afterAll(() => rmSync(folder, { recursive: true }));

async function store(name: string, file: Blob): Promise<string> {
  const path = join(folder, name);
  writeFileSync(path, new Uint8Array(await file.arrayBuffer()));
  return path;
}

/** What ffmpeg hears in a file, at its own rate. */
function heard(path: string, channels: number): Float32Array[] {
  // With `-xerror` a damaged file ends ffmpeg with an error, on which `execFileSync` throws, so
  // faults aren't quietly patched over.
  const args = ['-v', 'error', '-xerror', '-i', path, '-f', 'f32le', '-'];
  // The usual limit of 1 MiB is too small: three seconds of stereo floats at 44.1 kHz take
  // 1,058,400 bytes.
  const raw = execFileSync('ffmpeg', args, { maxBuffer: 1 << 30 });
  const all = new Float32Array(raw.buffer, raw.byteOffset, raw.length >> 2);
  // The samples of the channels alternate, so in stereo the right channel's second sample is at 1
  // * 2 + 1 = 3.
  return Array.from({ length: channels }, (_, c) =>
    Float32Array.from({ length: all.length / channels }, (_, i) => all[i * channels + c]!),
  );
}

function facts(path: string): Record<string, string> {
  const args = ['-v', 'error', '-show_entries', 'stream:format_tags', '-of', 'default=nw=1', path];
  const lines = execFileSync('ffprobe', args, { encoding: 'utf8' }).trim().split('\n');
  // Splits at the first equals sign only, so a value may contain more of them. The capture leaves
  // an empty third piece, which `slice` drops.
  return Object.fromEntries(lines.map((line) => line.split(/=(.*)/s).slice(0, 2)));
}

function worstDifference(a: Channels, b: Channels): number {
  let worst = 0;
  for (const [c, channel] of a.entries()) {
    // A wrong length fails under any tolerance, instead of comparing only the part that both have.
    if (channel.length !== b[c]!.length) return Number.POSITIVE_INFINITY;
    for (let i = 0; i < channel.length; i++) worst = Math.max(worst, Math.abs(channel[i]! - b[c]![i]!));
  }
  return worst;
}

const song = [mixed(tone(3, 440), noise(3)), mixed(tone(3, 450), noise(3))];

// The error allowed for each format. A 16-bit step is 2 ** -15, so rounding to the nearest is off
// by half of that at most; 32-bit floats must come back exactly.
test.each<[ExportFormat, number]>([
  ['wav-16', 2 ** -16],
  ['wav-24', 2 ** -23],
  ['wav-32', 0],
  ['flac-16', 2 ** -16],
  ['flac-24', 2 ** -23],
])('%s gives every sample back', async (format, error) => {
  const path = await store(`lossless.${format}`, await encodeAs(format, song, RATE));
  expect(worstDifference(song, heard(path, 2))).toBeLessThanOrEqual(error * 1.01);
});

/** Every kind of block: silence, a step, noise at full scale, a tone, both channels alike, and an odd end. */
function manyBlocks(channels: number, length: number): Float32Array[] {
  // The extra millisecond keeps the noise from ending before `length`. At 1.5 it goes beyond full
  // scale, so that cutting it to ±1 leaves many samples right at the limits.
  const loud = noise(length / RATE + 0.001, RATE, 1.5);
  return Array.from({ length: channels }, (_, c) =>
    Float32Array.from({ length }, (_, i) => {
      // The kind changes every 5000 samples and starts over after 30,000.
      switch (Math.floor(i / 5000) % 6) {
        case 0:
          return 0;
        case 1:
          return 0.25;
        case 2:
          return Math.max(-1, Math.min(1, loud[i]!));
        case 3:
          return Math.sin(i / (20 + c));
        case 4:
          // Multiples of 1/128 leave the lower 8 of 16 bits at zero, and without `c` every channel
          // is the same.
          return Math.round(Math.sin(i / 90) * 50) / 128;
        default:
          return i % 2 === 0 ? 1 : -1;
      }
    }),
  );
}

// Covers empty and tiny sounds, one sample more than 4096, an unusual rate, and the most channels
// allowed.
test.each([
  [1, 0, 44_100, 16],
  [2, 1, 44_100, 16],
  [1, 15, 8000, 24],
  [2, 4097, 48_000, 16],
  [2, 99_999, 37_800, 16],
  [2, 99_999, 96_000, 24],
  [8, 30_000, 192_000, 24],
  // Frame numbers go on from window to window, and take two and three bytes.
  [1, 2 * WINDOW + 9, 44_100, 16],
] as const)('FLAC of %d channels and %d samples at %d Hz, %d bits', async (channels, length, rate, bits) => {
  const sound = manyBlocks(channels, length);
  const path = await store('blocks.flac', await encodeFlacInWorker(sound, rate, bits));
  // An empty sound has no samples to compare, but its header must still be right.
  if (length > 0) {
    const full = 2 ** (bits - 1);
    // Full scale upwards has no integer of its own: at 16 bits, 1 becomes 32,768 and is held at
    // 32,767. Integers of up to 24 bits fit a 32-bit float exactly, so the test can ask for no
    // difference at all.
    const exact = sound.map((channel) =>
      channel.map((x) => Math.max(-full, Math.min(full - 1, Math.floor(x * full + 0.5))) / full),
    );
    expect(worstDifference(exact, heard(path, channels))).toBe(0);
  }
  expect(facts(path)).toMatchObject({ sample_rate: String(rate), channels: String(channels) });
});

test('FLAC refuses more channels than it can hold', async () => {
  await expect(encodeFlacInWorker(manyBlocks(9, 10), RATE, 16)).rejects.toThrow('8 channels');
});

test.each<[ExportFormat, string]>([
  ['mp3-128', '128000'],
  ['mp3-ring', '192000'],
])('%s has the length, level and names of the song', async (format, bitrate) => {
  // The umlauts and the emoji, which takes two UTF-16 units, show whether text beyond ASCII
  // survives.
  const tags = { title: 'Nähe 🎵', artist: 'Zoë' };
  const path = await store(`${format}.mp3`, await encodeAs(format, song, RATE, tags));
  expect(facts(path)).toMatchObject({ 'TAG:title': tags.title, 'TAG:artist': tags.artist, bit_rate: bitrate });
  const [left, right] = heard(path, 2);
  // MP3 holds whole frames only, so the exact length comes back only if the player is told what to
  // trim.
  expect(left).toHaveLength(song[0]!.length);
  expect(levelAt(left!, 440)).toBeCloseTo(-6, 1);
  expect(levelAt(right!, 450)).toBeCloseTo(-6, 1);
  // The sound begins where it began: the encoder's delay is not heard.
  const offset = [-1, 0, 1].map((shift) =>
    level(Float32Array.from({ length: 40_000 }, (_, i) => left![i + 2000]! - song[0]![i + 2000 + shift]!)),
  );
  // The difference from the song must be least with no shift; one sample early or late would
  // favour a neighbour.
  expect(Math.min(...offset)).toBe(offset[1]);
});

// MP3 knows a few rates only: 96,000 Hz has to become 48,000 and 37,800 Hz becomes 44,100, while
// 8000 Hz can stay.
test.each([
  [96_000, 1, 48_000],
  [37_800, 3, 44_100],
  [8000, 1, 8000],
])('MP3 of a sound at %d Hz with %d channels plays at %d Hz', async (given, channels, wanted) => {
  const loud = Array.from({ length: channels }, () => tone(1, 300, given, 1));
  const path = await store('rate.mp3', await encodeMp3(loud, given, 128));
  const count = Math.min(2, channels);
  expect(facts(path)).toMatchObject({ sample_rate: String(wanted), channels: String(count) });
  const [sound] = heard(path, count);
  // The tone lasts one second, so the number of samples equals the rate.
  expect(sound).toHaveLength(wanted);
  // Peaks at full scale are lowered a little, so that players don't clip.
  expect(Math.abs(levelAt(sound!, 300, wanted) + 0.75)).toBeLessThan(0.35);
});

test('an MP3 of film sound has its dialogue, which comes from the middle', async () => {
  // In the usual order of six channels, the third is the centre.
  const film = Array.from({ length: 6 }, (_, c) => tone(1, 300, RATE, c === 2 ? 0.5 : 0));
  const path = await store('film.mp3', await encodeMp3(film, RATE, 128));
  // The centre goes to both sides at about 0.71: 0.5 becomes 0.354, which is −9 dB.
  for (const side of heard(path, 2)) expect(levelAt(side, 300)).toBeCloseTo(-9, 0);
});

/** A tone that wanders, with enough noise that no two encoders write the same data. */
function wandering(channels: number, length: number, rate: number): Float32Array[] {
  const hiss = noise(length / rate, rate, 0.05);
  return Array.from({ length: channels }, (_, c) =>
    Float32Array.from(
      { length },
      (_, i) => hiss[i]! + 0.5 * Math.sin(i * 0.05 * (1 + c) + 8 * Math.sin(i / 30_000)),
    ),
  );
}

/** The loudest that the error gets, in dB below the sound. */
function worstError(sound: Float32Array, back: Float32Array): number {
  let worst = Number.NEGATIVE_INFINITY;
  // Measures stretches of 2000 samples, so that a short fault at a seam isn't averaged away over
  // the whole sound. The first 2000 samples and at least the last 2000 are left out.
  for (let at = 2000; at + 4000 < sound.length; at += 2000) {
    // The encoder lowers everything a little.
    worst = Math.max(
      worst,
      level(sound.slice(at, at + 2000).map((sample, i) => back[at + i]! - 0.95 * sample)),
    );
  }
  return worst - level(sound);
}

// Lengths are in whole frames, of 1152 samples, or 576 at 8 kHz.
test.each([
  ['stereo at 44.1 kHz', 44_100, 2, 400 * 1152],
  ['mono at 8 kHz', 8000, 1, 600 * 576],
  // What lies beyond the first part is shorter than the parts' overlap.
  ['a short last part', 48_000, 1, 204 * 1152],
])('MP3 encoded in parts has no seam: %s', async (_, rate, channels, length) => {
  const sound = wandering(channels, length, rate);
  // Parts of 196 frames: the 204 frames of the last row leave just 8 beyond the first part.
  const frames = await encodeFrames({ ch: sound, rate, kbps: 128, gain: 1 }, 4 * 49);
  const back = heard(await store('parts.mp3', new Blob([infoFrame(frames, length), ...frames])), channels);
  for (const [c, x] of sound.entries()) {
    expect(back[c]).toHaveLength(length);
    expect(worstError(x, back[c]!)).toBeLessThan(-18);
  }
});

test('MP3 streams that still differ where they meet are joined as well', async () => {
  const start = 98;
  const [sound] = wandering(1, 250 * 1152, RATE);
  const encoded = async (from: number, to: number) => {
    const file = await encodeMp3([sound!.subarray(from * 1152, to * 1152)], RATE, 128);
    const stream = splitFrames(new Uint8Array(await file.arrayBuffer()));
    // Drops the info frame at the start, so that index 0 is the first frame of sound.
    return { ...stream, frames: stream.frames.slice(1) };
  };
  const first = await encoded(0, 200);
  // The first stream is cut after frame 109 and the second starts at 98, which leaves 12 frames in
  // common. The second was encoded without knowing what came before, so its first frames differ
  // from those of the first stream.
  const frames = joinParts(
    [{ ...first, frames: first.frames.slice(0, start + 12) }, await encoded(start, 250)],
    [0, start],
  );
  const path = await store('joined.mp3', new Blob([infoFrame(frames!, sound!.length), ...frames!]));
  expect(worstError(sound!, heard(path, 1)[0]!)).toBeLessThan(-18);
});

// That is 10 bytes for the tag's header, 10 for the frame's, 1 for the encoding, 2 for the byte
// order mark and 10 for five letters in UTF-16. The empty artist adds nothing.
test('a tag with a title of five letters takes 33 bytes, and without names there is none', () => {
  expect(id3({ title: 'Hello', artist: '' })).toHaveLength(33);
  expect(id3({ title: '', artist: undefined })).toBeNull();
});

test('the AAC configuration and the headers of frames', () => {
  // 44,100 has index 4: (2 << 3) | (4 >> 1) is 0x12, and two channels give 2 << 3, or 0x10. The
  // odd index 3 of 48,000 puts its last bit at the top of the second byte, hence 0x88.
  expect([...buildAacConfig(null, 44_100, 2)]).toEqual([0x12, 0x10]);
  expect([...buildAacConfig(null, 48_000, 1)]).toEqual([0x11, 0x88]);
  // Seven bytes of header and two of data. The length is spread over three bytes, here (0x01 << 3)
  // | (0x3f >> 5) = 9, the size of the whole frame.
  const frame = Uint8Array.of(0xff, 0xf1, 0x50, 0x80, 0x01, 0x3f, 0xfc, 1, 2);
  expect(unwrapAdts(frame)).toEqual({ data: Uint8Array.of(1, 2), asc: Uint8Array.of(0x12, 0x10) });
  // Another length in the header: these bytes only look like one.
  const other = frame.with(4, 0x02);
  // The changed byte makes the length (2 << 3) | 1 = 17 while there are 9 bytes, so the frame
  // comes back untouched.
  expect(unwrapAdts(other)).toEqual({ data: other, asc: null });
});

/** The frames of an AAC stream, each with its header. */
function aacFrames(sound: Float32Array): Uint8Array[] {
  const wav = join(folder, 'aac.f32');
  // Writes the whole buffer behind the array, so `sound` must not be a view of a longer one.
  writeFileSync(wav, new Uint8Array(sound.buffer));
  const input = ['-f', 'f32le', '-ar', String(RATE), '-ac', '1', '-i', wav];
  const stream = execFileSync('ffmpeg', [
    '-v',
    'error',
    ...input,
    '-c:a',
    'aac',
    '-b:a',
    '128k',
    '-f',
    'adts',
    '-',
  ]);
  const frames: Uint8Array[] = [];
  for (let at = 0; at < stream.length; ) {
    // The 13 bits of the length include the header, so adding it leads straight to the next frame.
    const size = ((stream[at + 3]! & 3) << 11) | (stream[at + 4]! << 3) | (stream[at + 5]! >> 5);
    frames.push(new Uint8Array(stream.subarray(at, at + size)));
    at += size;
  }
  return frames;
}

test.each([false, true])(
  'AAC frames become an M4A file that plays from the first sample (index last: %s)',
  async (last) => {
    // A hundred silent samples in front mark a place by which to tell where playback begins.
    const sound = tone(2, 500).map((sample, i) => (i < 100 ? 0 : sample));
    const frames = aacFrames(sound).map(unwrapAdts);
    // ffmpeg's encoder puts one frame in front.
    const file = muxM4A(
      frames.map(({ data }) => data),
      frames[0]!.asc!,
      RATE,
      1,
      128_000,
      'M4A ',
      { prime: 1024, len: sound.length },
      { moovLast: last },
    );
    const path = await store('song.m4a', file);
    expect(facts(path)).toMatchObject({ codec_name: 'aac', sample_rate: String(RATE), duration: '2.000000' });
    const [back] = heard(path, 1);
    expect(Math.abs(back!.length - sound.length)).toBeLessThan(1024);
    // The tone should start near sample 100. With the frame in front still audible it would start
    // near 1124; the bounds leave room for the blur that AAC adds around an onset.
    expect(back!.findIndex((sample) => Math.abs(sample) > 0.05)).toBeGreaterThan(60);
    expect(back!.findIndex((sample) => Math.abs(sample) > 0.05)).toBeLessThan(130);
  },
);

/**
 * Builds a mono file at 8000 Hz. `claimed` can differ from the real size of the data, and fields
 * left at zero, such as the byte rate, are ones the reader has to do without.
 */
function wavFile(format: number, bits: number, data: Uint8Array, claimed = data.length, extensible = false) {
  const size = extensible ? 40 : 16;
  const file = new Uint8Array(28 + size + data.length);
  const view = new DataView(file.buffer);
  file.set(new TextEncoder().encode('RIFF'));
  file.set(new TextEncoder().encode('WAVEfmt '), 8);
  view.setUint32(16, size, true);
  // 0xfffe says that the real format stands further on, in the first two bytes of the identifier
  // at 44.
  view.setUint16(20, extensible ? 0xfffe : format, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, 8000, true);
  view.setUint16(34, bits, true);
  if (extensible) view.setUint16(44, format, true);
  file.set(new TextEncoder().encode('data'), 20 + size);
  view.setUint32(24 + size, claimed, true);
  file.set(data, 28 + size);
  return file;
}

// Integers are little-endian and signed, so 0x8000 is −1, but 8 bits are unsigned around 128: 192
// gives 64 / 128 = 0.5. Floats beyond ±1 are kept, and null means that the reader declines the
// file.
test.each([
  ['8 bits', wavFile(1, 8, Uint8Array.of(0, 128, 192)), [-1, 0, 0.5]],
  ['16 bits', wavFile(1, 16, Uint8Array.of(0, 0x80, 0, 0x40)), [-1, 0.5]],
  ['24 bits', wavFile(1, 24, Uint8Array.of(0, 0, 0x80, 0, 0, 0x40)), [-1, 0.5]],
  ['32 bits', wavFile(1, 32, Uint8Array.of(0, 0, 0, 0x80, 0, 0, 0, 0x40)), [-1, 0.5]],
  ['floats', wavFile(3, 32, new Uint8Array(Float32Array.of(-2, 0.5).buffer)), [-2, 0.5]],
  ['large floats', wavFile(3, 64, new Uint8Array(Float64Array.of(0.25).buffer)), [0.25]],
  ['the longer header', wavFile(1, 16, Uint8Array.of(0, 0x40), 2, true), [0.5]],
  ['a size beyond the file’s end', wavFile(1, 16, Uint8Array.of(0, 0x40), 0xffffffff), [0.5]],
  ['12 bits', wavFile(1, 12, new Uint8Array(12)), null],
  ['thousands of channels', wavFile(1, 16, new Uint8Array(12)).fill(255, 22, 24), null],
  ['no bits', wavFile(1, 0, new Uint8Array(12)), null],
  ['packed sound', wavFile(2, 16, new Uint8Array(12)), null],
  ['no WAV at all', new Uint8Array(100), null],
])('a WAV file with %s', async (_, file, samples) => {
  const found = await decodeWav(new Blob([file]), { progress() {}, signal: new AbortController().signal });
  // A declined file stays null here and is compared with the null in its row.
  expect(found && [...found.ch[0]!]).toEqual(samples);
  if (found) expect(found.sr).toBe(8000);
});
