/** Music that goes round, as a recording that does so without a seam. */
import {
  compressorDelay,
  newChannels,
  peakOf,
  renderInBars,
  SampleCopier,
  SETTLING_SECONDS,
  settleCompressor,
} from '../audio/dsp';
import { yieldToEventLoop } from '../shell';

export const LOOP_RATE = 48000;

/** What still sounds after the end, at most. It goes on in the beginning. */
const TAIL_SECONDS = 4;
/** About -1 dB. */
const PEAK = 0.89;
const QUIET = 0.02;
const MOST_GAIN = 4;

export interface LoopPlan {
  bars: number;
  /** Seconds. */
  barLength: number;
  /** Schedules what begins in a bar, which starts at `time`. */
  playBar(destination: AudioNode, bar: number, time: number): void;
  /** Without it, several loops together sound as one that has all their notes. */
  compressed?: boolean;
  progress?: (fraction: number) => void;
  /** Ends the work with the failure "cancel". */
  signal?: AbortSignal;
}

/** Two channels that last exactly as long as the bars. The first note begins with the first sample. */
export async function renderLoop({
  bars,
  barLength,
  playBar,
  compressed = true,
  progress,
  signal,
}: LoopPlan): Promise<Float32Array<ArrayBuffer>[]> {
  const length = Math.round(bars * barLength * LOOP_RATE);
  const late = Math.round(SETTLING_SECONDS * LOOP_RATE) + (compressed ? compressorDelay(LOOP_RATE) : 0);
  const context = new OfflineAudioContext(2, length + late + TAIL_SECONDS * LOOP_RATE, LOOP_RATE);
  const output = new GainNode(context, { gain: 0.55 });
  if (compressed) {
    const compressor = new DynamicsCompressorNode(context, { threshold: -12, ratio: 8 });
    settleCompressor(compressor);
    output.connect(compressor).connect(context.destination);
  } else output.connect(context.destination);

  const play = (bar: number) => {
    // What has begun can't be stopped, but ends soon when nothing more comes.
    if (!signal?.aborted) playBar(output, bar, SETTLING_SECONDS + bar * barLength);
  };
  const rendered = await renderInBars(context, bars, barLength, play, progress);
  signal?.throwIfAborted();
  return fold(rendered, length, late);
}

async function fold(rendered: AudioBuffer, length: number, late: number): Promise<Float32Array<ArrayBuffer>[]> {
  const copier = new SampleCopier();
  const loop = await newChannels(2, length);
  for (const [c, channel] of loop.entries()) {
    const samples = rendered.getChannelData(c);
    await copier.copy(channel, 0, samples, late, late + length);
    for (let i = late + length; i < samples.length; i++) {
      channel[(i - late) % length]! += samples[i]!;
    }
  }
  return loop;
}

/** What brings the loudest of these sounds to the level that everything is exported with. Near silence stays. */
export async function exportGain(sounds: readonly (readonly Float32Array[])[]): Promise<number> {
  let peak = 0;
  for (const channel of sounds.flat()) {
    await yieldToEventLoop();
    peak = Math.max(peak, peakOf([channel]));
  }
  return peak > QUIET ? Math.min(MOST_GAIN, PEAK / peak) : 1;
}

export async function amplify(ch: readonly Float32Array[], gain: number): Promise<void> {
  for (const channel of ch) {
    await yieldToEventLoop();
    for (let i = 0; i < channel.length; i++) channel[i]! *= gain;
  }
}
