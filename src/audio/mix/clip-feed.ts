/**
 * Feeds a clip into the graph in pieces, one after the other: a mix of an hour starts at once and needs no second
 * copy of its sound. The pieces have the rate of the context and begin on its samples, so that they meet without a
 * seam. Left to the browser, another rate would cost the treble.
 */
import { compressorDelay, giveBack, playSilence, readAt, resampleReach } from '../dsp';
import { clipCurve, shapeClip } from './clip-sound';
import { clipLength, type MixTrack, mixRate } from './state';

/** In seconds; worked out in a few milliseconds. */
const PIECE = 1;

/** Pieces that have been heard: filling them again costs far less than touching fresh memory. */
const spare: AudioBuffer[] = [];
const MOST_SPARE = 320;

function takeBuffer(context: BaseAudioContext, channels: number): AudioBuffer {
  const rate = context.sampleRate;
  const fits = (buffer: AudioBuffer) => buffer.numberOfChannels === channels && buffer.sampleRate === rate;
  const at = spare.findIndex(fits);
  return at < 0 ? context.createBuffer(channels, PIECE * rate, rate) : spare.splice(at, 1)[0]!;
}

/** After long work, when that much memory won't be needed soon. */
export function forgetSpareBuffers(): void {
  spare.length = 0;
}

interface Piece {
  buffer: AudioBuffer;
  /** Samples that are played of it. */
  count: number;
}

export class ClipFeed {
  private readonly curve: ReturnType<typeof clipCurve>;
  private readonly rate: number;
  /** Samples of the mix for one of the context. */
  private readonly step: number;
  /** From here on, everything is counted in samples of the context, from the clip's start. */
  private readonly length: number;
  /** By how much the track's compressor delays it: so much earlier it goes in. */
  private readonly late: number;
  private next: number;
  private ready: Piece | null = null;
  /** What is playing or about to. */
  readonly sources = new Set<AudioScheduledSourceNode>();

  constructor(
    private readonly input: AudioNode,
    private readonly clip: MixTrack,
    duck: Float32Array | null,
    /** The timeline sample at which playing starts. */
    private readonly from: number,
  ) {
    this.curve = clipCurve(clip, mixRate(), duck);
    this.rate = input.context.sampleRate;
    this.step = mixRate() / this.rate;
    this.length = Math.ceil(clipLength(clip) / this.step);
    this.next = Math.ceil(Math.max(0, from - clip.offset) / this.step);
    this.late = clip.fx?.comp ? compressorDelay(this.rate) : 0;
    if (clip.fx?.comp) this.sources.add(playSilence(input));
  }

  /** Works out the next piece ahead of its time. */
  prepare(): Piece {
    if (this.ready) return this.ready;
    const count = Math.min(PIECE * this.rate, this.length - this.next);
    const buffer = takeBuffer(this.input.context, this.clip.ch.length);
    if (this.step === 1) this.shape(this.next, count, (index) => buffer.getChannelData(index));
    else this.resample(buffer, count);
    this.ready = { buffer, count };
    return this.ready;
  }

  /** Writes samples of the clip, with its gain worked in, to where `target` says. */
  private shape(start: number, count: number, target: (channel: number) => Float32Array): void {
    this.clip.ch.forEach((channel, index) => {
      shapeClip(channel, { in: this.clip.in, start, count }, this.curve, target(index));
    });
  }

  private resample(buffer: AudioBuffer, count: number): void {
    const { clip, next, step } = this;
    const to = next + count;
    const [start, end] = resampleReach(next, to, step);
    const ch = clip.ch.map(() => new Float32Array(end - start));
    const first = Math.max(0, start);
    this.shape(first, Math.min(end, clipLength(clip)) - first, (index) => ch[index]!.subarray(first - start));
    const parts = readAt({ sound: { ch, start }, from: next, to, step });
    parts.forEach((part, index) => {
      buffer.getChannelData(index).set(part);
    });
    giveBack(parts);
  }

  /** When the next piece is heard; never when all are scheduled. */
  due(startTime: number): number {
    if (this.next >= this.length) return Number.POSITIVE_INFINITY;
    const start = startTime * this.rate + (this.clip.offset - this.from) / this.step;
    return (Math.round(start) + this.next - this.late) / this.rate;
  }

  /** Schedules the next piece. */
  feed(startTime: number): void {
    const time = this.due(startTime);
    const { buffer, count } = this.prepare();
    this.play(buffer, time, count / this.rate);
    this.next += count;
    this.ready = null;
  }

  private play(buffer: AudioBuffer, time: number, seconds: number): void {
    const { context } = this.input;
    const source = context.createBufferSource();
    source.buffer = buffer;
    source.connect(this.input);
    source.onended = () => {
      source.disconnect();
      this.sources.delete(source);
      if (spare.length < MOST_SPARE) spare.push(buffer);
    };
    // A piece that comes too late, after the page was held up, joins in where the others are.
    const late = Math.max(0, context.currentTime - time);
    source.start(time + late, late, Math.max(0, seconds - late));
    this.sources.add(source);
  }
}
