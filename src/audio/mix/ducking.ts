/** Auto-duck: how far the other tracks go down while somebody speaks on the voice track. */
import { clamp, dbToGain, sortedAt, yieldToEventLoop } from '../../shell';
import type { Channels } from '../dsp';

/** What the envelope is made from, all at one rate. */
export interface DuckedMix {
  voice: {
    readonly ch: Channels;
    readonly in: number;
    readonly out: number;
    readonly offset: number;
  };
  sr: number;
  /** The mix length in samples. */
  length: number;
  /** How far the others go down, in dB. */
  depth: number;
}

/** Frames of the envelope in a second. */
export const DUCK_RATE = 100;

/** Speech lowers the others this many frames before it begins and after it ends. */
const AHEAD = 15;
const AFTER = 40;
/** Frames that the way down and the way back up take. */
const DOWN = 12;
const UP = 50;

const SILENCE = 1e-6;
/** Speech stands this far above the quiet tenth of the track; the threshold stays within these levels. */
const ABOVE_QUIET_DB = 10;
const LOWEST_DB = -50;
const HIGHEST_DB = -20;

/** Measured in one go, 5 s of sound. */
const SLICE = 500;

interface Levels {
  readonly sr: number;
  readonly values: Float32Array;
  /** How many of them are measured. */
  done: number;
}

/** By sound, so that moving or trimming the voice track costs nothing. */
const known = new WeakMap<Channels, Levels>();

function levelsOf(ch: Channels, sr: number): Levels {
  const found = known.get(ch);
  if (found?.sr === sr) return found;
  const length = ch[0]?.length ?? 0;
  const levels: Levels = { sr, values: new Float32Array(Math.ceil((length / sr) * DUCK_RATE)), done: 0 };
  known.set(ch, levels);
  return levels;
}

/** The loudness of each frame, taken from every second sample. */
function measure(ch: Channels, levels: Levels, to: number): void {
  const hop = levels.sr / DUCK_RATE;
  for (; levels.done < to; levels.done++) {
    const start = Math.floor(levels.done * hop);
    let sum = 0;
    let count = 0;
    for (const channel of ch) {
      const end = Math.min(channel.length, start + Math.ceil(hop));
      for (let i = start; i < end; i += 2) {
        sum += channel[i]! * channel[i]!;
        count++;
      }
    }
    levels.values[levels.done] = Math.sqrt(sum / Math.max(1, count));
  }
}

/** Measures a long voice track ahead of time, in slices that leave the page free. */
export async function prepareVoice(ch: Channels, sr: number): Promise<void> {
  const levels = levelsOf(ch, sr);
  const all = levels.values.length;
  while (levels.done < all) {
    measure(ch, levels, Math.min(all, levels.done + SLICE));
    if (levels.done < all) await yieldToEventLoop();
  }
}

/** Above this level a frame counts as speech. */
function speechLevel(levels: Float32Array): number {
  const heard = new Float32Array(levels.length);
  let count = 0;
  for (let i = 0; i < levels.length; i++) if (levels[i]! > SILENCE) heard[count++] = levels[i]!;
  const quiet = sortedAt(heard.subarray(0, count), Math.floor(count / 10));
  return clamp(quiet * dbToGain(ABOVE_QUIET_DB), dbToGain(LOWEST_DB), dbToGain(HIGHEST_DB));
}

/** One linear gain for every 10 ms of the timeline. */
export function duckEnvelope({ voice, sr, length, depth }: DuckedMix): Float32Array {
  const levels = levelsOf(voice.ch, sr);
  measure(voice.ch, levels, levels.values.length);

  const hop = sr / DUCK_RATE;
  const frames = Math.ceil((length / sr) * DUCK_RATE) + 2;
  const heard = new Float32Array(frames);
  for (let frame = 0; frame < frames; frame++) {
    const position = Math.floor(frame * hop - voice.offset + voice.in);
    if (position < voice.in || position >= voice.out) continue;
    heard[frame] = levels.values[Math.round(position / hop)] ?? 0;
  }

  const threshold = speechLevel(heard);
  const envelope = new Float32Array(frames);
  let level = 0;
  let gain = 1;
  let nextSpeech = 0;
  let lastSpeech = Number.NEGATIVE_INFINITY;
  for (let frame = 0; frame < frames; frame++) {
    while (nextSpeech <= frame + AHEAD && nextSpeech < frames) {
      if (heard[nextSpeech]! > threshold) lastSpeech = nextSpeech;
      nextSpeech++;
    }
    const target = frame <= lastSpeech + AFTER ? -depth : 0;
    if (level !== target) {
      level = target < level ? Math.max(target, level - depth / DOWN) : Math.min(target, level + depth / UP);
      gain = dbToGain(level);
    }
    envelope[frame] = gain;
  }
  return envelope;
}
