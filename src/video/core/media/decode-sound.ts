/** The sound of a stretch of a file, decoded from just the packets that lie there. */
import type { PlanarAudio } from '../../../audio/dsp';
import { clamp } from '../../../shell';

export interface SoundPacket {
  /** Seconds in the file. */
  readonly time: number;
  readonly data: Uint8Array;
}

/** Packets that wait to be decoded. */
const MOST_WAITING = 32;
/** Decoders need what comes right before a moment to get it right. */
export const WARM_UP = 0.25;
/** Some give out a packet's sound only with the next packet's. */
export const RUN_ON = 0.1;

/**
 * Decodes packets in order, from `WARM_UP` before the stretch to `RUN_ON` after it. The sound is as long as the stretch, in
 * at most two channels, at the rate that the decoder gives; where no packet lies it is silent.
 */
export async function decodePackets(
  config: AudioDecoderConfig,
  packets: AsyncIterable<SoundPacket>,
  from: number,
  to: number,
): Promise<PlanarAudio> {
  let sound: PlanarAudio | undefined;
  let failure: unknown;
  let wake = () => {};
  const silence = (sr: number, channels: number): PlanarAudio => {
    const length = Math.max(1, Math.round((to - from) * sr));
    return { sr, ch: Array.from({ length: clamp(channels, 1, 2) }, () => new Float32Array(length)) };
  };
  const decoder = new AudioDecoder({
    output(block) {
      // The file's tables may name half the rate and one channel of what is in there.
      sound ??= silence(block.sampleRate, block.numberOfChannels);
      if (block.sampleRate === sound.sr) place(block, sound, from);
      else failure ??= new Error('The sampling rate changes.');
      block.close();
    },
    error(error) {
      failure ??= error;
      wake();
    },
  });
  decoder.ondequeue = () => wake();
  try {
    decoder.configure(config);
    for await (const { time, data } of packets) {
      while (decoder.decodeQueueSize >= MOST_WAITING && failure === undefined) {
        await new Promise<void>((resolve) => {
          wake = resolve;
        });
      }
      if (failure !== undefined) throw failure;
      decoder.decode(
        new EncodedAudioChunk({
          type: 'key',
          timestamp: Math.round(time * 1e6),
          data: data as Uint8Array<ArrayBuffer>,
        }),
      );
    }
    await decoder.flush();
    if (failure !== undefined) throw failure;
    return sound ?? silence(config.sampleRate, config.numberOfChannels);
  } finally {
    if (decoder.state !== 'closed') decoder.close();
  }
}

function place(block: AudioData, { ch, sr }: PlanarAudio, from: number): void {
  const at = Math.round((block.timestamp / 1e6 - from) * sr);
  const frameOffset = Math.max(0, -at);
  const frameCount = Math.min(block.numberOfFrames, ch[0].length - at) - frameOffset;
  if (frameCount <= 0) return;
  for (const [c, samples] of ch.entries()) {
    const start = at + frameOffset;
    block.copyTo(samples.subarray(start, start + frameCount) as Float32Array<ArrayBuffer>, {
      planeIndex: Math.min(c, block.numberOfChannels - 1),
      format: 'f32-planar',
      frameOffset,
      frameCount,
    });
  }
}
