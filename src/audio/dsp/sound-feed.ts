/**
 * Plays a stretch of sound of any length. The samples go to the browser in short buffers, one behind the other, so
 * that an hour begins as fast as a second and takes no second copy.
 */
import { audioBufferOf } from './output';
import type { PlanarAudio, SampleRange } from './types';

const CHUNK_SECONDS = 4;
/** Chunks that wait behind the one being heard, for when the page is held up. */
const AHEAD = 2;

/** Samples beyond a buffer's end, from which the browser works out what lies between the last one and the next. */
const BEYOND = 2;

function commonDivisor(a: number, b: number): number {
  return b === 0 ? a : commonDivisor(b, a % b);
}

/**
 * Samples per buffer. A buffer must end on a frame of the output, or a gap would be heard between it and the next
 * one: 44.1 kHz on a 48 kHz output does so every 147 samples.
 */
export function chunkLength(rate: number, outputRate: number): number {
  const unit = rate / commonDivisor(rate, outputRate);
  return Math.max(1, Math.round((CHUNK_SECONDS * rate) / unit)) * unit;
}

export interface SoundFeed {
  /** When the first sample is heard, on the context's clock. */
  readonly startTime: number;
  stop(): void;
}

/**
 * Plays from `from` to `to`, or from `from` on round and round within `loop`. `onEnd` runs when the sound has ended
 * by itself.
 */
export function playSamples(
  { ch, sr }: PlanarAudio,
  { from, to, loop }: { from: number; to: number; loop: SampleRange | null },
  output: AudioNode,
  onEnd: () => void,
): SoundFeed {
  const { context } = output;
  const length = chunkLength(sr, context.sampleRate);
  const startTime = context.currentTime;
  const waiting = new Set<AudioBufferSourceNode>();
  let next = from;
  let time = startTime;

  const bufferOf = (a: number, b: number) =>
    audioBufferOf({ ch: ch.map((samples) => samples.subarray(a, b)), sr });

  const queue = (buffer: AudioBuffer): AudioBufferSourceNode => {
    const source = context.createBufferSource();
    source.buffer = buffer;
    source.connect(output);
    waiting.add(source);
    source.onended = () => {
      waiting.delete(source);
      source.disconnect();
      fill();
      if (waiting.size === 0) onEnd();
    };
    return source;
  };

  const fill = () => {
    const end = loop?.b ?? to;
    while (waiting.size <= AHEAD && (loop || next < end)) {
      if (loop && next >= end) next = loop.a;
      const until = Math.min(next + length, end);
      const duration = (until - next) / sr;
      queue(bufferOf(next, until + BEYOND)).start(time, 0, duration);
      time += duration;
      next = until;
    }
  };

  if (loop && loop.b - loop.a <= length) {
    // The browser repeats a short one by itself, without a seam.
    const source = queue(bufferOf(loop.a, loop.b));
    source.loop = true;
    source.start(startTime, Math.max(0, from - loop.a) / sr);
  } else {
    fill();
  }

  return {
    startTime,
    stop() {
      for (const source of waiting) {
        source.onended = null;
        source.stop();
        source.disconnect();
      }
      waiting.clear();
    },
  };
}
