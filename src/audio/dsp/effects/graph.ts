/**
 * Effects made of the browser's own audio nodes. Long sound is rendered in windows, several at a time, so that
 * memory stays bounded; each window begins early enough that its nodes have settled when its own samples come.
 */
import { renderOffline } from '../render-offline';
import type { Channels } from '../types';
import { SampleCopier } from '../work/copy-samples';
import { threads } from '../work/pool';
import { inWindows, newChannels } from '../work/windows';
import type { EffectJob } from './types';

/** Connects nodes behind the source and answers the last one; `at` is the second at which the window begins. */
export type EffectGraph = (context: OfflineAudioContext, source: AudioNode, at: number) => AudioNode;

export interface GraphOptions {
  /** Seconds until the nodes have forgotten what came before. */
  settle?: number;
  /** Samples by which the nodes delay everything. */
  late?: number;
  progress?: (fraction: number) => void;
  job?: EffectJob;
}

/** The browser renders in blocks of 128 samples; windows that begin with one give the same sound as a whole run. */
const BLOCK = 128;
const WINDOW_SECONDS = 60;
/** What is computed again for each window is a small part of it. */
const TIMES_LEAD = 5;
/** Compressors, convolvers and panners know no more; further channels go through nodes of their own. */
const NODE_CHANNELS = 2;

/** Seconds: so long that no thread is idle while the last windows are computed. */
function evenWindow(seconds: number, least: number): number {
  const lanes = threads();
  const rounds = Math.max(1, Math.ceil(seconds / (lanes * WINDOW_SECONDS)));
  return Math.max(least, seconds / (lanes * rounds));
}

/** So many seconds of silence must come before the first sound, or Firefox's compressors hold that back. */
export const SETTLING_SECONDS = 0.5;

export async function renderGraph(
  ch: Channels,
  sr: number,
  build: EffectGraph,
  { settle = 1, late = 0, progress, job }: GraphOptions = {},
): Promise<Float32Array[]> {
  const length = ch[0]?.length ?? 0;
  const out = await newChannels(ch.length, length);
  const inBlocks = (seconds: number) => Math.ceil((seconds * sr) / BLOCK) * BLOCK;
  const lead = inBlocks(settle);
  // Nodes that look ahead are compressors.
  const silence = late > 0 ? inBlocks(SETTLING_SECONDS) : 0;
  const copier = new SampleCopier();
  await inWindows(
    length,
    async (from, to) => {
      const start = Math.max(-silence, from - lead);
      const end = Math.min(length, to + late);
      for (let c = 0; c < ch.length; c += NODE_CHANNELS) {
        const part = ch.slice(c, c + NODE_CHANNELS).map((channel) => {
          if (start >= 0) return channel.subarray(start, end);
          const padded = new Float32Array(end - start);
          padded.set(channel.subarray(0, end), -start);
          return padded;
        });
        const rendered = await renderOffline(part, sr, to + late - start, (context, source) =>
          build(context, source, start / sr),
        );
        for (const [i, samples] of rendered.entries()) {
          await copier.copy(out[c + i]!, from, samples, from + late - start, to + late - start);
        }
      }
    },
    { progress, signal: job?.signal },
    inBlocks(evenWindow(length / sr, TIMES_LEAD * settle)),
  );
  return out;
}

/** A slow wave that moves a node's setting, in step with the one of the window before. */
export function sweep(context: BaseAudioContext, rate: number, at: number): OscillatorNode {
  const phase = 2 * Math.PI * rate * at;
  const wave = new PeriodicWave(context, { real: [0, Math.sin(phase)], imag: [0, Math.cos(phase)] });
  const oscillator = new OscillatorNode(context, { frequency: rate, periodicWave: wave });
  oscillator.start();
  return oscillator;
}

/** Connects nodes in a row and answers the last one. */
export function chain(first: AudioNode, ...rest: AudioNode[]): AudioNode {
  return rest.reduce((from, to) => from.connect(to), first);
}

export function biquadNode(
  context: BaseAudioContext,
  type: BiquadFilterType,
  frequency: number,
  more: { Q?: number; gain?: number } = {},
): BiquadFilterNode {
  return new BiquadFilterNode(context, { type, frequency, ...more });
}

/** Filters can't reach half the sample rate. */
export function capped(frequency: number, sr: number): number {
  return Math.min(frequency, sr / 2 - 100);
}

/**
 * Silence, until it is stopped. Firefox's compressors rest while nothing plays into them: they hold the next sound back,
 * and keep the last moment of the one before.
 */
export function playSilence(into: AudioNode): AudioScheduledSourceNode {
  const silence = new ConstantSourceNode(into.context, { offset: 0 });
  silence.connect(into);
  silence.start();
  return silence;
}

/** Lets a compressor hear the silence around the sound. */
export function settleCompressor(node: DynamicsCompressorNode): void {
  // It begins anew when the number of its channels changes.
  node.channelCountMode = 'explicit';
  playSilence(node);
}

/** How far ahead every browser's compressor looks, in seconds, and the most samples that it holds for that. */
const LOOK_AHEAD = Math.fround(0.006);
const MOST_HELD = 1023;

/** By how many samples a compressor delays sound. */
export function compressorDelay(sr: number): number {
  return Math.min(MOST_HELD, Math.floor(LOOK_AHEAD * sr));
}
