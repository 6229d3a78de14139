/** The sound of a stretch of a file, decoded from just the packets that lie there. */
import { type PlanarAudio, toStereo } from '../../../../audio/dsp';
import { clamp } from '../../../../shell';
import type { SoundPackets } from '../packets/packets';

/** Packets that wait to be decoded. */
const MOST_WAITING = 32;
/** Decoders need what comes right before a moment to get it right. */
const WARM_UP = 0.25;
/** Some give out a packet's sound only with the next packet's. */
const RUN_ON = 0.1;

/**
 * The sound is as long as the stretch, in at most two channels, at the rate that the decoder gives: the file's tables may
 * name half of it. Where no packet lies it is silent.
 */
export async function decodeStretch(packets: SoundPackets, from: number, to: number): Promise<PlanarAudio> {
  const { config } = packets;
  const times: number[] = [];
  let placing: Placing | undefined;
  let failure: unknown;
  let wake = () => {};
  const fail = (error: unknown) => {
    failure ??= error;
    wake();
  };
  const decoder = new AudioDecoder({
    output(block) {
      try {
        placing ??= new Placing(packets, times, from, to, block.sampleRate, block.numberOfChannels);
        placing.add(block);
      } catch (error) {
        fail(error);
      } finally {
        block.close();
      }
    },
    error: fail,
  });
  decoder.ondequeue = () => wake();
  try {
    decoder.configure(config);
    for await (const { time, data } of packets.between(from - WARM_UP, to + RUN_ON)) {
      while (decoder.decodeQueueSize >= MOST_WAITING && failure === undefined) {
        await new Promise<void>((resolve) => {
          wake = resolve;
        });
      }
      if (failure !== undefined) throw failure;
      times.push(time);
      const timestamp = Math.round(time * 1e6);
      decoder.decode(new EncodedAudioChunk({ type: 'key', timestamp, data: data as Uint8Array<ArrayBuffer> }));
    }
    await decoder.flush();
    if (failure !== undefined) throw failure;
    placing ??= new Placing(packets, times, from, to, config.sampleRate, config.numberOfChannels);
    return placing.sound;
  } finally {
    if (decoder.state !== 'closed') decoder.close();
  }
}

/** A packet that begins this much later than the one before ended comes after a gap; less is rounding. */
const GAP = 0.002;
/** Half a millisecond, twice. */
const ROUNDED = 0.0011;

/** Puts decoded blocks where their packets play. Decoders count on from the first one, as if there were no gaps. */
class Placing {
  readonly sound: PlanarAudio;
  /** Where the next block goes if there is no gap before it. */
  private next = -Infinity;
  private taken: number;

  constructor(
    private readonly packets: SoundPackets,
    private readonly times: readonly number[],
    private readonly from: number,
    to: number,
    sr: number,
    channels: number,
  ) {
    const length = Math.max(1, Math.round((to - from) * sr));
    this.sound = { sr, ch: Array.from({ length: clamp(channels, 1, 2) }, () => new Float32Array(length)) };
    // Each block of this codec needs two packets.
    this.taken = packets.config.codec === 'vorbis' ? 1 : 0;
  }

  add(block: AudioData): void {
    const { ch, sr } = this.sound;
    if (block.sampleRate !== sr) throw new Error('The sampling rate changes.');
    const time = this.times[this.taken++];
    const isFirst = this.next === -Infinity;
    if (time !== undefined) {
      const exact = isFirst ? this.unrounded(time, block.numberOfFrames / sr) : time;
      const at = Math.round((exact - this.from) * sr);
      if (at > this.next + GAP * sr) this.next = at;
    }
    const skipped = Math.max(0, -this.next);
    const start = this.next + skipped;
    const frameCount = Math.min(block.numberOfFrames - skipped, ch[0].length - start);
    this.next += block.numberOfFrames;
    if (frameCount <= 0) return;
    const plane = (planeIndex: number) => {
      const samples = new Float32Array(frameCount);
      block.copyTo(samples, { planeIndex, format: 'f32-planar', frameOffset: skipped, frameCount });
      return samples;
    };
    const heard = toStereo(Array.from({ length: block.numberOfChannels }, (_, c) => plane(c)));
    for (const [c, samples] of ch.entries()) samples.set(heard[c] ?? heard[0], start);
  }

  /** Blocks of one length follow each other from the start of the file: so stretches join to the sample. */
  private unrounded(time: number, blockLength: number): number {
    const { origin } = this.packets;
    if (origin === undefined) return time;
    const exact = origin + Math.round((time - origin) / blockLength) * blockLength;
    return Math.abs(exact - time) < ROUNDED ? exact : time;
  }
}
