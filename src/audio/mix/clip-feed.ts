/**
 * Feeds a clip into the graph in pieces, one after the other: a mix of an hour starts at once and needs no second
 * copy of its sound.
 */
import { clipCurve, shapeClip } from './clip-sound';
import { clipLength, type MixTrack, mixRate } from './state';

/**
 * In seconds. Whole ones are whole samples at every rate, so that the pieces of a clip meet without a seam; one is
 * worked out in a few milliseconds.
 */
const PIECE = 1;
/** Samples that a piece holds past its end, for a context that has to read between two of them. */
const MARGIN = 2;

/** Pieces that have been heard: filling them again costs far less than touching fresh memory. */
const spare: AudioBuffer[] = [];
const MOST_SPARE = 320;

function takeBuffer(context: BaseAudioContext, channels: number, rate: number): AudioBuffer {
  const fits = (buffer: AudioBuffer) => buffer.numberOfChannels === channels && buffer.sampleRate === rate;
  const at = spare.findIndex(fits);
  return at < 0 ? context.createBuffer(channels, PIECE * rate + MARGIN, rate) : spare.splice(at, 1)[0]!;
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
  private readonly sr = mixRate();
  private readonly length: number;
  private readonly curve: ReturnType<typeof clipCurve>;
  /** The clip's first sample that isn't scheduled. */
  private next: number;
  private ready: Piece | null = null;
  /** What is playing or about to. */
  readonly sources = new Set<AudioBufferSourceNode>();

  constructor(
    private readonly input: AudioNode,
    private readonly clip: MixTrack,
    duck: Float32Array | null,
    /** The timeline sample at which playing starts. */
    private readonly from: number,
  ) {
    this.length = clipLength(clip);
    this.curve = clipCurve(clip, this.sr, duck);
    this.next = Math.max(0, from - clip.offset);
  }

  /** Works out the next piece ahead of its time. */
  prepare(): Piece {
    if (this.ready) return this.ready;
    const { clip, next, sr } = this;
    const count = Math.min(PIECE * sr, this.length - next);
    const held = Math.min(count + MARGIN, this.length - next);
    const buffer = takeBuffer(this.input.context, clip.ch.length, sr);
    clip.ch.forEach((channel, index) => {
      const target = buffer.getChannelData(index);
      shapeClip(channel, { in: clip.in, start: next, count: held }, this.curve, target);
      target.fill(0, held, count + MARGIN);
    });
    this.ready = { buffer, count };
    return this.ready;
  }

  /** When the next piece is heard; never when all are scheduled. */
  due(startTime: number): number {
    if (this.next >= this.length) return Number.POSITIVE_INFINITY;
    return startTime + (this.clip.offset + this.next - this.from) / this.sr;
  }

  /** Schedules the next piece. */
  feed(startTime: number): void {
    const time = this.due(startTime);
    const { buffer, count } = this.prepare();
    this.play(buffer, time, count / this.sr);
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
