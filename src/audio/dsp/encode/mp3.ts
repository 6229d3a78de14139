/** MP3 files, by the LAME encoder, which runs in a thread of its own. */
import { yieldToEventLoop } from '../../../shell';
import { resample } from '../speed';
import type { Channels } from '../types';
import { trimEnd } from './mp3-length';

export const MP3_RATES = [8000, 11_025, 12_000, 16_000, 22_050, 24_000, 32_000, 44_100, 48_000] as const;

/** 40 frames of the format. */
const SLICE = 46_080;
/** -0.5 dB: what the encoder adds to the highest peaks must not clip in players. */
const HIGHEST = 0.944;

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

/** What every sample is multiplied by. */
async function safeGain(ch: Channels): Promise<number> {
  let peak = 0;
  for (const channel of ch) {
    for (let from = 0; from < channel.length; from += 1 << 21) {
      const to = Math.min(channel.length, from + (1 << 21));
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

/** The stream without a tag. Of more than two channels the first two are kept. */
export async function encodeMp3(
  channels: Channels,
  sampleRate: number,
  kbps: number,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  const { AudioSample, AudioSampleSource, BufferTarget, Mp3OutputFormat, Output } = await encoder();
  const rate = rateFor(sampleRate);
  const ch = await resample(channels.slice(0, 2), sampleRate, rate);
  const length = ch[0]?.length ?? 0;
  const gain = await safeGain(ch);

  const target = new BufferTarget();
  const output = new Output({ format: new Mp3OutputFormat(), target });
  const source = new AudioSampleSource({ codec: 'mp3', bitrate: 1000 * kbps });
  output.addAudioTrack(source);
  try {
    await output.start();
    for (let from = 0; from < length; from += SLICE) {
      signal?.throwIfAborted();
      const data = slice(ch, from, Math.min(length, from + SLICE), gain);
      const sample = new AudioSample({
        data,
        format: 's16-planar',
        numberOfChannels: ch.length,
        sampleRate: rate,
        timestamp: from / rate,
      });
      await source.add(sample);
      sample.close();
      progress?.(from / length);
    }
    await output.finalize();
  } catch (error) {
    await output.cancel();
    throw error;
  }
  const file = new Uint8Array(target.buffer!);
  trimEnd(file, length);
  return new Blob([file], { type: 'audio/mpeg' });
}
