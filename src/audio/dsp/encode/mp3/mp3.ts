/** MP3 files, made in parts on all cores. */
import { buffersOf, clamp, failureCode, isCancel, yieldToEventLoop } from '../../../../shell';
import { toStereo } from '../../basics/channels';
import { SAFE_PEAK } from '../../process/full-scale';
import { resample } from '../../process/speed';
import type { Channels } from '../../types';
import { copyChannels } from '../../work/copy-samples';
import { runJob, threads } from '../../work/pool';
import { inWindows, type WorkOptions } from '../../work/windows';
import { type Mp3Stream, splitFrames } from './frames';
import { infoFrame } from './info-frame';
import { joinParts, OVERLAP } from './join';
import type { Mp3Sound } from './lame';

export const MP3_RATES = [8000, 11_025, 12_000, 16_000, 22_050, 24_000, 32_000, 44_100, 48_000] as const;

/** The encoder makes sound quieter below these rates, by this factor: a clip at -14 LUFS would leave at -14.4. */
const ENCODER_LEVELS = [
  [192, 0.95],
  [224, 0.97],
  [256, 0.98],
] as const;
/** Samples that are looked through before the page may answer. */
const PEAK_PIECE = 1 << 19;
/**
 * Frames are a byte longer now and then, in a pattern that repeats after this many of them; parts begin where it does,
 * so that they are so in the same places.
 */
const PATTERN = 49;
/** Frames per part: half a minute of CD sound, for which starting another encoder pays, to two and a half. */
const SHORTEST_PART = 24 * PATTERN;
const LONGEST_PART = 120 * PATTERN;

/** The library's own words mean nothing to people. */
function inWords(error: unknown): unknown {
  if (isCancel(error)) return error;
  const text =
    failureCode(error) === 'no-mp3-encoder'
      ? 'The MP3 encoder could not load. Check your connection, or export WAV.'
      : 'The MP3 could not be made: the browser may have too little memory. Try a shorter part, or export WAV.';
  return new Error(text, { cause: error });
}

/** Fetches the encoder; after a failure the next call tries again. */
export async function loadMp3Encoder(): Promise<void> {
  await runJob('loadMp3', undefined).catch((error: unknown) => {
    throw inWords(error);
  });
}

/** What every sample is multiplied by, so that the file is as loud as the sound, or a little less loud than full scale. */
async function safeGain(ch: Channels, kbps: number): Promise<number> {
  let peak = 0;
  for (const channel of ch) {
    for (let from = 0; from < channel.length; from += PEAK_PIECE) {
      const to = Math.min(channel.length, from + PEAK_PIECE);
      for (let i = from; i < to; i += 2) peak = Math.max(peak, Math.abs(channel[i]!));
      if (to < channel.length) await yieldToEventLoop();
    }
  }
  const level = ENCODER_LEVELS.find(([below]) => kbps < below)?.[1] ?? 1;
  return Math.min(1, SAFE_PEAK / peak) / level;
}

function rateFor(rate: number): number {
  return MP3_RATES.find((known) => known >= rate) ?? 48_000;
}

/** The sound's frames, encoded side by side in parts of so many frames, a multiple of 49. */
export async function encodeFrames(
  { ch, ...sound }: Mp3Sound,
  framesPerPart: number,
  { progress, signal }: WorkOptions = {},
): Promise<readonly Uint8Array<ArrayBuffer>[]> {
  const length = ch[0]!.length;
  const done = new Map<number, number>();
  const encodePart = async (from: number, to: number, stop?: AbortSignal): Promise<Mp3Stream> => {
    const part = await copyChannels(ch.map((channel) => channel.subarray(from, to)));
    const onProgress = (fraction: number) => {
      done.set(from, fraction * (to - from));
      // The parts overlap, so a little more is done than there is.
      progress?.(Math.min(1, [...done.values()].reduce((sum, samples) => sum + samples, 0) / length));
    };
    const options = { onProgress, signal: stop, transfer: buffersOf(part) };
    return splitFrames(await runJob('mp3', { ch: part, ...sound }, options));
  };

  const samplesPerFrame = sound.rate >= 32_000 ? 1152 : 576;
  const size = framesPerPart * samplesPerFrame;
  const parts: Mp3Stream[] = [];
  await inWindows(
    length,
    async (from, to, stop) => {
      parts[from / size] = await encodePart(from, Math.min(length, to + OVERLAP * samplesPerFrame), stop);
    },
    { signal },
    size,
  );
  const starts = parts.map((_, k) => k * framesPerPart);
  return joinParts(parts, starts) ?? (await encodePart(0, length, signal)).frames;
}

/** The stream without a tag. More than two channels are mixed to two. */
export async function encodeMp3(
  channels: Channels,
  sampleRate: number,
  kbps: number,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  const rate = rateFor(sampleRate);
  // A stream of no sound at all would be no MP3 file.
  const given = channels[0]?.length ? toStereo(channels) : [new Float32Array(1)];
  const ch = await resample(given, sampleRate, rate, { signal });
  const length = ch[0]!.length;
  const share = PATTERN * Math.ceil(length / 1152 / PATTERN / threads());
  const part = clamp(share, SHORTEST_PART, LONGEST_PART);
  try {
    const sound = { ch, rate, kbps, gain: await safeGain(ch, kbps) };
    const frames = await encodeFrames(sound, part, { progress, signal });
    return new Blob([infoFrame(frames, length), ...inRows(frames)], { type: 'audio/mpeg' });
  } catch (error) {
    throw inWords(error);
  }
}

/** Frames that lie behind each other in memory as one piece: an hour has more than a hundred thousand. */
function inRows(frames: readonly Uint8Array<ArrayBuffer>[]): Uint8Array<ArrayBuffer>[] {
  const rows: Uint8Array<ArrayBuffer>[] = [];
  for (const frame of frames) {
    const row = rows.at(-1);
    if (row?.buffer === frame.buffer && row.byteOffset + row.length === frame.byteOffset) {
      rows[rows.length - 1] = new Uint8Array(frame.buffer, row.byteOffset, row.length + frame.length);
    } else rows.push(frame);
  }
  return rows;
}
