/**
 * The whole mix as one sound. It is rendered in stretches, several at a time, each by the graph that also plays it: so
 * every core helps, and an hour needs no more memory than a minute beside its result.
 */
import { yieldToEventLoop } from '../../shell';
import { newChannels, SampleCopier } from '../dsp';
import { echoSeconds } from './buses';
import { forgetSpareBuffers } from './clip-feed';
import { buildMixGraph, type HeardMix, heardMix, prepareDucking } from './graph';
import { mixLength, mixRate } from './state';

/** In seconds. */
const STRETCH = 10;
/** A stretch is so many times as long as what has to be rendered before it only to be thrown away. */
const WORTH = 5;
const MOST_AT_ONCE = 8;

/** How long the effects remember what they heard, in seconds; after that, nobody can tell. */
const FILTERS = 0.1;
const COMPRESSOR = 2;
const REVERB = 2.3;
/** Each repeat of the echo is a third as loud as the one before. */
const ECHO_REPEATS = 11;

/**
 * Browsers render so many samples at a time, and their compressor looks up as often: parts that begin on such a border
 * are exactly what one long rendering would be.
 */
const QUANTUM = 128;

const SLICE_MS = 8;

export interface MixdownOptions {
  onProgress?: (fraction: number) => void;
  signal?: AbortSignal;
}

/** How much of the mix before a stretch can still be heard in it, in seconds. */
function memoryOf({ tracks }: HeardMix): number {
  const effects = tracks.map(({ fx }) => fx ?? {});
  return Math.max(
    effects.some(({ hp, lo, mid, hi }) => hp || lo || mid || hi) ? FILTERS : 0,
    effects.some(({ comp }) => comp) ? COMPRESSOR : 0,
    effects.some(({ rev }) => rev) ? REVERB : 0,
    effects.some(({ dly }) => dly) ? ECHO_REPEATS * echoSeconds() : 0,
  );
}

/** Samples that last at least so many seconds. */
function wholeQuanta(seconds: number): number {
  return Math.ceil((seconds * mixRate()) / QUANTUM) * QUANTUM;
}

/** What is heard from one timeline sample to another. */
async function renderPart(mix: HeardMix, from: number, to: number, signal?: AbortSignal): Promise<AudioBuffer> {
  const context = new OfflineAudioContext(2, to - from, mixRate());
  const graph = buildMixGraph(context, context.destination, from, 0, mix);
  let began = performance.now();
  while (graph.feed(context.length / context.sampleRate)) {
    if (performance.now() - began < SLICE_MS) continue;
    await yieldToEventLoop();
    signal?.throwIfAborted();
    began = performance.now();
  }
  return context.startRendering();
}

/** Two channels at the mix rate; null for an empty mix. */
export async function mxMixdown({ onProgress, signal }: MixdownOptions = {}): Promise<Float32Array[] | null> {
  const length = mixLength();
  if (length === 0) return null;
  await prepareDucking();
  const mix = heardMix();
  const before = wholeQuanta(memoryOf(mix));
  const stretch = Math.max(wholeQuanta(STRETCH), WORTH * before);
  const mixed = await newChannels(2, length);
  const copier = new SampleCopier();
  let next = 0;
  let done = 0;
  const work = async () => {
    while (next < length) {
      const start = next;
      const end = Math.min(length, start + stretch);
      next = end;
      signal?.throwIfAborted();
      // The first one begins before the mix does: a compressor must have its sound early.
      const from = start - before;
      const part = await renderPart(mix, from, end, signal);
      for (const [index, channel] of mixed.entries()) {
        await copier.copy(channel, start, part.getChannelData(index), start - from);
      }
      done += end - start;
      onProgress?.(done / length);
    }
  };
  const atOnce = Math.min(MOST_AT_ONCE, navigator.hardwareConcurrency || 2, Math.ceil(length / stretch));
  try {
    await Promise.all(Array.from({ length: atOnce }, work));
  } finally {
    forgetSpareBuffers();
  }
  return mixed;
}
