/** The LAME encoder. This file is loaded when the first MP3 is made; the encoder's work has a thread of its own. */
import { registerMp3Encoder } from '@mediabunny/mp3-encoder';
import { AudioSample, AudioSampleSource, BufferTarget, Mp3OutputFormat, Output } from 'mediabunny';
import type { JobTools } from '../../../../shell';
import { soundPiece } from '../sound-piece';

/** 40 frames of the format. */
const SLICE = 46_080;

export interface Mp3Sound {
  /** One channel or two. */
  ch: readonly Float32Array[];
  rate: number;
  kbps: number;
  /** What every sample is multiplied by. */
  gain: number;
}

/** One channel after the other, as 16-bit numbers. */
function slice({ ch, gain }: Mp3Sound, from: number, to: number): Int16Array<ArrayBuffer> {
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

/** The bare stream. */
export async function encodeStream(
  sound: Mp3Sound,
  { progress, signal }: Pick<JobTools, 'progress' | 'signal'>,
): Promise<Uint8Array<ArrayBuffer>> {
  registerMp3Encoder();
  const { ch, rate, kbps } = sound;
  const length = ch[0]?.length ?? 0;
  const target = new BufferTarget();
  const output = new Output({ format: new Mp3OutputFormat({ xingHeader: false }), target });
  const source = new AudioSampleSource({ codec: 'mp3', bitrate: 1000 * kbps });
  output.addAudioTrack(source);
  try {
    await output.start();
    for (let from = 0; from < length; from += SLICE) {
      signal.throwIfAborted();
      const piece = {
        data: slice(sound, from, Math.min(length, from + SLICE)),
        format: 's16-planar',
        numberOfFrames: Math.min(length, from + SLICE) - from,
        numberOfChannels: ch.length,
        sampleRate: rate,
      } as const;
      const sample = new AudioSample(soundPiece(piece, from / rate));
      await source.add(sample);
      sample.close();
      progress(from / length);
    }
    await output.finalize();
  } catch (error) {
    await output.cancel();
    throw error;
  }
  return new Uint8Array(target.buffer!);
}
