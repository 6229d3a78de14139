/** MP3 files, by the LAME encoder, in as many threads as there are parts to encode. */
import { yieldToEventLoop } from '../../../../shell';
import { resample } from '../../speed';
import type { Channels } from '../../types';
import { inWindows } from '../../work/windows';
import { type Mp3Stream, splitFrames } from './frames';
import { infoFrame } from './info-frame';
import { joinParts, OVERLAP } from './join';

export const MP3_RATES = [8000, 11_025, 12_000, 16_000, 22_050, 24_000, 32_000, 44_100, 48_000] as const;

/** 40 frames of the format. */
const SLICE = 46_080;
/** -0.5 dB: what the encoder adds to the highest peaks must not clip in players. */
const HIGHEST = 0.944;
/**
 * Frames per part: half a minute of CD sound. Frames are a byte longer now and then, in a pattern that repeats after
 * 49 of them, and must be so in the same places in every part.
 */
const PART = 49 * 24;

async function load() {
  const [bunny, { registerMp3Encoder }] = await Promise.all([
    import('mediabunny'),
    import('@mediabunny/mp3-encoder'),
  ]);
  registerMp3Encoder();
  return bunny;
}

let loading: ReturnType<typeof load> | null = null;

function encoder(): ReturnType<typeof load> {
  loading ??= load().catch((error: unknown) => {
    loading = null;
    throw new Error('The MP3 encoder could not load. Check your connection, or export WAV.', { cause: error });
  });
  return loading;
}

/** Fetches the encoder, once; after a failure the next call tries again. */
export async function loadMp3Encoder(): Promise<void> {
  await encoder();
}

/** Samples that are looked through before the page may answer. */
const PEAK_PIECE = 1 << 19;

/** What every sample is multiplied by. */
async function safeGain(ch: Channels): Promise<number> {
  let peak = 0;
  for (const channel of ch) {
    for (let from = 0; from < channel.length; from += PEAK_PIECE) {
      const to = Math.min(channel.length, from + PEAK_PIECE);
      for (let i = from; i < to; i += 2) peak = Math.max(peak, Math.abs(channel[i]!));
      if (to < channel.length) await yieldToEventLoop();
    }
  }
  return peak > HIGHEST ? HIGHEST / peak : 1;
}

/** One channel after the other, as 16-bit numbers. */
function slice(ch: Channels, from: number, to: number, gain: number): Int16Array<ArrayBuffer> {
  const size = to - from;
  const data = new Int16Array(size * ch.length);
  for (const [c, channel] of ch.entries()) {
    for (let i = 0; i < size; i++) {
      const sample = Math.max(-1, Math.min(1, channel[from + i]! * gain));
      data[c * size + i] = sample * (sample < 0 ? 32_768 : 32_767);
    }
  }
  return data;
}

function rateFor(rate: number): number {
  return MP3_RATES.find((known) => known >= rate) ?? 48_000;
}

interface Part {
  ch: Channels;
  rate: number;
  kbps: number;
  gain: number;
  from: number;
  to: number;
}

/** A part of the sound as a stream of its own. Each has an encoder, and that a thread. */
async function encodePart(
  { ch, rate, kbps, gain, from, to }: Part,
  onDone: (samples: number) => void,
  signal?: AbortSignal,
): Promise<Mp3Stream> {
  const { AudioSample, AudioSampleSource, BufferTarget, Mp3OutputFormat, Output } = await encoder();
  const target = new BufferTarget();
  const output = new Output({ format: new Mp3OutputFormat({ xingHeader: false }), target });
  const source = new AudioSampleSource({ codec: 'mp3', bitrate: 1000 * kbps });
  output.addAudioTrack(source);
  try {
    await output.start();
    for (let at = from; at < to; at += SLICE) {
      signal?.throwIfAborted();
      const sample = new AudioSample({
        data: slice(ch, at, Math.min(to, at + SLICE), gain),
        format: 's16-planar',
        numberOfChannels: ch.length,
        sampleRate: rate,
        timestamp: (at - from) / rate,
      });
      await source.add(sample);
      sample.close();
      onDone(Math.min(to, at + SLICE) - at);
    }
    await output.finalize();
  } catch (error) {
    await output.cancel();
    throw error;
  }
  return splitFrames(new Uint8Array(target.buffer!));
}

/** The stream without a tag. Of more than two channels the first two are kept. */
export async function encodeMp3(
  channels: Channels,
  sampleRate: number,
  kbps: number,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  await encoder();
  const rate = rateFor(sampleRate);
  const ch = await resample(channels.slice(0, 2), sampleRate, rate, { signal });
  // A stream of no sound at all would be no MP3 file.
  const length = Math.max(1, ch[0]?.length ?? 0);
  const sound = { ch, rate, kbps, gain: await safeGain(ch) };

  const perFrame = rate >= 32_000 ? 1152 : 576;
  const size = PART * perFrame;
  const parts: Mp3Stream[] = [];
  let done = 0;
  const count = (samples: number) => {
    done += samples;
    // The parts overlap, so a little more is done than there is.
    progress?.(Math.min(1, done / length));
  };
  await inWindows(
    length,
    async (from, to, stop) => {
      const end = Math.min(length, to + OVERLAP * perFrame);
      parts[from / size] = await encodePart({ ...sound, from, to: end }, count, stop);
    },
    { signal },
    size,
  );
  const starts = parts.map((_, k) => k * PART);
  const frames =
    joinParts(parts, starts) ?? (await encodePart({ ...sound, from: 0, to: length }, () => {}, signal)).frames;
  return new Blob([infoFrame(frames, length), ...inRows(frames)], { type: 'audio/mpeg' });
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
