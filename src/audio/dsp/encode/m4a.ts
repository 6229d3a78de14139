/** M4A and M4R files, by the AAC encoder that the platform has, where it has one. */
import { toStereo } from '../basics/channels';
import { resample } from '../process/speed';
import type { Channels } from '../types';
import { buildAacConfig, unwrapAdts } from './aac';
import { AAC_CODEC } from './aac-available';
import { muxM4A } from './m4a-file';

const NO_ENCODER = 'This browser cannot make M4A files. Choose MP3, WAV or FLAC instead.';
/** Seconds of sound that the encoder may hold; more would only take memory. */
const MOST_WAITING = 8;
const FAILED = 'AAC encoding failed in this browser.';

function configFor(sampleRate: number, numberOfChannels: number, bitrate: number): AudioEncoderConfig {
  // Without the headers that some platforms put before each frame.
  return {
    codec: AAC_CODEC,
    sampleRate,
    numberOfChannels,
    bitrate,
    aac: { format: 'aac' },
  } as AudioEncoderConfig;
}

interface AacSound {
  frames: Uint8Array[];
  /** The two-byte AudioSpecificConfig. */
  asc: Uint8Array<ArrayBuffer>;
}

/**
 * Sound goes in one second at a time while the output callback collects frames. An abort is
 * rethrown as it came; other failures surface as FAILED, with the first one as cause.
 */
async function encodeAac(
  ch: Channels,
  config: AudioEncoderConfig,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<AacSound> {
  const { sampleRate } = config;
  const total = ch[0]?.length ?? 0;
  const frames: Uint8Array[] = [];
  let reported: Uint8Array | null = null;
  // The encoder reports errors in a callback, where a throw would not reach the caller, so the
  // first is kept here for the loop to find.
  let failure: unknown = null;
  /** Ends the wait for a full encoder, also when it breaks down. */
  let wake = () => {};
  const encoder = new AudioEncoder({
    output(chunk, about) {
      const bytes = new Uint8Array(chunk.byteLength);
      chunk.copyTo(bytes);
      const { data, asc } = unwrapAdts(bytes);
      frames.push(data);
      const description = about?.decoderConfig?.description;
      // The first config found is kept: the one from a frame's ADTS header goes before the
      // encoder's own description.
      reported ??= asc ?? (description ? bytesOf(description) : null);
    },
    error(error) {
      failure ??= error;
      wake();
    },
  });
  try {
    encoder.configure(config);
    // At 44,100 Hz, 100,000 samples go in as pieces of 44,100, 44,100 and 11,800.
    for (let from = 0; from < total && failure === null; from += sampleRate) {
      signal?.throwIfAborted();
      const size = Math.min(sampleRate, total - from);
      const data = new Float32Array(size * ch.length);
      // Planar data hold one channel whole after the other, so channel c starts at c * size.
      for (const [c, channel] of ch.entries()) data.set(channel.subarray(from, from + size), c * size);
      const piece = new AudioData({
        format: 'f32-planar',
        sampleRate,
        numberOfFrames: size,
        numberOfChannels: ch.length,
        timestamp: Math.round((from / sampleRate) * 1_000_000),
        data,
      });
      encoder.encode(piece);
      // The encoder holds its own reference to the samples, so this one can be released at once.
      piece.close();
      progress?.((from / total) * 0.95);
      // One dequeue may not bring the queue down far enough, so it is measured again after each
      // wake.
      while (encoder.encodeQueueSize > MOST_WAITING && failure === null) {
        await new Promise<void>((resolve) => {
          wake = resolve;
          encoder.ondequeue = () => resolve();
        });
      }
    }
    // Frames still in the encoder come out here; without this the end of the sound would be lost.
    if (failure === null) await encoder.flush();
  } catch (error) {
    if (signal?.aborted) throw error;
    failure ??= error;
  } finally {
    // An encoder that broke down is closed already, and closing it twice would throw over the
    // first error.
    if (encoder.state !== 'closed') encoder.close();
  }
  if (failure !== null) throw new Error(FAILED, { cause: failure });
  return { frames, asc: buildAacConfig(reported, sampleRate, ch.length) };
}

function bytesOf(source: AllowSharedBufferSource): Uint8Array {
  // A view may cover only part of its buffer, so its offset and length must be kept.
  return ArrayBuffer.isView(source)
    ? new Uint8Array(source.buffer, source.byteOffset, source.byteLength)
    : new Uint8Array(source);
}

/** The delays that encoders are known to have. */
const KNOWN_DELAYS = [0, 1024, 2048, 2112, 2624];
/**
 * Promises are stored, not numbers, so that calls made during a measurement share it. A failed one
 * stays as 0.
 */
const aacPrimingCache = new Map<number, Promise<number>>();

/** The samples that this platform's encoder puts in front of the sound; 0 when that can't be told. */
export function probeAacPriming(sampleRate: number): Promise<number> {
  let delay = aacPrimingCache.get(sampleRate);
  if (!delay) {
    delay = measurePriming(sampleRate).catch(() => 0);
    aacPrimingCache.set(sampleRate, delay);
  }
  return delay;
}

/**
 * Encodes a beep, decodes it again and counts the samples before it is heard. The file gets no
 * trim, which would hide the delay.
 */
async function measurePriming(sampleRate: number): Promise<number> {
  // A 1000 Hz tone at any rate; at 44,100 Hz its second sample, about 0.07, already passes the
  // threshold below.
  const beep = Float32Array.from({ length: 8192 }, (_, i) => 0.5 * Math.sin((2000 * Math.PI * i) / sampleRate));
  const { frames, asc } = await encodeAac([beep], configFor(sampleRate, 1, 128_000));
  const file = muxM4A(frames, asc, sampleRate, 1, 128_000, 'M4A ');
  // The context has the encoder's rate, as decoding would otherwise resample and shift the count.
  const decoder = new OfflineAudioContext(1, 1, sampleRate);
  const heard = (await decoder.decodeAudioData(await file.arrayBuffer())).getChannelData(0);
  const onset = heard.findIndex((sample) => Math.abs(sample) >= 0.02);
  if (onset < 0 || onset > 4096) return 0;
  // The onset is only near the true delay, so the closest known one is taken: 2100 gives 2112.
  return KNOWN_DELAYS.reduce((best, known) =>
    Math.abs(known - onset) < Math.abs(best - onset) ? known : best,
  );
}

/** More than two channels are mixed to two. `brand` has four characters. */
export async function encodeM4a(
  channels: Channels,
  sampleRate: number,
  kbps: number,
  brand: string,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  // 32,000 Hz becomes 44,100, and 96,000 becomes 48,000.
  const rate = sampleRate === 48_000 || sampleRate > 44_100 ? 48_000 : 44_100;
  const ch = await resample(toStereo(channels), sampleRate, rate);
  const bitrate = kbps * 1000;
  const config = configFor(rate, ch.length, bitrate);
  const supported =
    typeof AudioEncoder !== 'undefined' &&
    (await AudioEncoder.isConfigSupported(config).catch(() => null))?.supported;
  if (!supported) throw new Error(NO_ENCODER);

  const { frames, asc } = await encodeAac(ch, config, progress, signal);
  // Both numbers count samples at the new rate, so the length is taken after resampling.
  const trim = { prime: await probeAacPriming(rate), len: ch[0]?.length ?? 0 };
  return muxM4A(frames, asc, rate, ch.length, bitrate, brand, trim);
}
