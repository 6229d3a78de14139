/** The sound of a passage of a file, decoded from just the packets that lie there. */
import { type PlanarAudio, toStereo } from '../../../../audio/dsp';
import { clamp } from '../../../../shell';
import type { SoundPackets } from '../packets/packets';

/** Packets that wait to be decoded. */
const MOST_WAITING = 32;
/** Decoders need what comes right before a moment to get it right. */
export const WARM_UP = 0.25;
/** Some give out a packet's sound only with the next packet's. */
export const RUN_ON = 0.1;

/**
 * The sound is as long as the passage, in at most two channels, at the rate that the decoder gives: the file's tables may
 * name half of it. Where no packet lies it is silent.
 */
export async function decodePassage(packets: SoundPackets, from: number, to: number): Promise<PlanarAudio> {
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
    return placing.finish();
  } finally {
    if (decoder.state !== 'closed') decoder.close();
  }
}

/** A packet that begins this much later than the one before ended comes after a gap; less is rounding. */
const GAP = 0.002;
/** Half a millisecond, twice. */
const ROUNDED = 0.0011;

/** So many blocks are known before one is placed. */
const LOOK_AHEAD = 8;

interface DecodedBlock {
  /** When its packet says that it plays, in seconds. */
  readonly time: number | undefined;
  readonly heard: readonly Float32Array[];
  readonly length: number;
}

/** Puts decoded blocks where their packets play. Decoders count on from the first one, as if there were no gaps. */
class Placing {
  private readonly sound: PlanarAudio;
  private readonly waiting: DecodedBlock[] = [];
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
    if (block.sampleRate !== this.sound.sr) throw new Error('The sampling rate changes.');
    const { numberOfChannels, numberOfFrames: length } = block;
    const plane = (planeIndex: number) => {
      const samples = new Float32Array(length);
      block.copyTo(samples, { planeIndex, format: 'f32-planar' });
      return samples;
    };
    const heard = toStereo(Array.from({ length: numberOfChannels }, (_, c) => plane(c)));
    this.waiting.push({ time: this.times[this.taken++], heard, length });
    if (this.waiting.length > LOOK_AHEAD) this.place();
  }

  /** The sound, once there are no more blocks. */
  finish(): PlanarAudio {
    while (this.waiting.length > 0) this.place();
    return this.sound;
  }

  private place(): void {
    const { ch, sr } = this.sound;
    const time = this.timeOfFirst();
    const [{ heard, length }] = this.waiting.splice(0, 1) as [DecodedBlock];
    if (time !== undefined) {
      const exact = this.next === -Infinity ? this.unrounded(time, length / sr) : time;
      const at = Math.round((exact - this.from) * sr);
      if (at > this.next + GAP * sr) this.next = at;
    }
    const skipped = Math.max(0, -this.next);
    const start = this.next + skipped;
    this.next += length;
    const end = Math.min(length, skipped + ch[0].length - start);
    if (end <= skipped) return;
    for (const [c, samples] of ch.entries()) samples.set((heard[c] ?? heard[0]!).subarray(skipped, end), start);
  }

  /** Recorders stamp a packet late now and then. It plays right before those that follow, which are in time again. */
  private timeOfFirst(): number | undefined {
    const [{ time } = {}] = this.waiting;
    if (time === undefined) return undefined;
    let earliest = time;
    let before = 0;
    for (const { time: own = Infinity, length } of this.waiting) {
      earliest = Math.min(earliest, own - before);
      before += length / this.sound.sr;
    }
    return time - earliest > GAP ? earliest : time;
  }

  /** Blocks of one length follow each other from the start of the file: so stretches join to the sample. */
  private unrounded(time: number, blockLength: number): number {
    const { origin } = this.packets;
    if (origin === undefined) return time;
    const exact = origin + Math.round((time - origin) / blockLength) * blockLength;
    return Math.abs(exact - time) < ROUNDED ? exact : time;
  }
}
