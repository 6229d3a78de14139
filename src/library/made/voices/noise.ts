/** Noise of three colours, and sweeps of it. */
import { makeFilter } from '../../../audio/dsp';
import { SILENT } from './parts';

/** Pink has as much treble as bass to the ear; brown rumbles. */
export type NoiseColour = 'white' | 'pink' | 'brown';

/**
 * Length of the stored noise. It must stay above the 2 s within which noiseLoop picks its starting
 * point; longer sounds come from looping.
 */
const SECONDS = 3;

/**
 * Weak keys, so the cache does not keep a context and its buffers alive once nobody else holds it.
 */
const noises = new WeakMap<BaseAudioContext, Partial<Record<NoiseColour, AudioBuffer>>>();

/**
 * Keyed by the colour type, so a new colour does not compile until it has a filler.
 */
const FILL: Readonly<Record<NoiseColour, (samples: Float32Array) => void>> = {
  white(samples) {
    for (let i = 0; i < samples.length; i++) samples[i] = Math.random() * 2 - 1;
  },
  pink(samples) {
    // Three running averages of the same white noise, carried from sample to sample. The nearer
    // the factor is to 1, the slower the average and the deeper its part of the sound; their sum
    // falls off towards the treble.
    let [slow, middle, fast] = [0, 0, 0];
    for (let i = 0; i < samples.length; i++) {
      const white = Math.random() * 2 - 1;
      slow = 0.997 * slow + 0.029591 * white;
      middle = 0.985 * middle + 0.032534 * white;
      fast = 0.95 * fast + 0.048056 * white;
      // A little plain white is added for the very top, and 2.2 brings the sum up to a useful
      // level.
      samples[i] = (slow + middle + fast + 0.0181 * white) * 2.2;
    }
  },
  brown(samples) {
    let level = 0;
    for (let i = 0; i < samples.length; i++) {
      // A random walk with a pull back to zero. The division keeps it from drifting off: at 1 the
      // largest step gives 1.02 / 1.02, which is 1 again.
      level = (level + 0.02 * (Math.random() * 2 - 1)) / 1.02;
      samples[i] = 3.5 * level;
    }
  },
};

/** Made once for each context. */
export function noiseBuffer(context: BaseAudioContext, colour: NoiseColour = 'white'): AudioBuffer {
  let made = noises.get(context);
  // The new record goes into the map and into the variable at once, so the colour stored below is
  // found by the next call.
  if (!made) noises.set(context, (made = {}));
  let buffer = made[colour];
  if (!buffer) {
    buffer = context.createBuffer(1, SECONDS * context.sampleRate, context.sampleRate);
    // getChannelData gives the buffer's own samples, so filling the array fills the buffer.
    FILL[colour](buffer.getChannelData(0));
    made[colour] = buffer;
  }
  return buffer;
}

/** Noise of any length; the caller connects it. */
export function noiseLoop(
  context: BaseAudioContext,
  time: number,
  length: number,
  colour: NoiseColour = 'white',
): AudioBufferSourceNode {
  // The buffer is shared, but the source is new for each call, since a source node can be started
  // only once.
  const source = new AudioBufferSourceNode(context, { buffer: noiseBuffer(context, colour), loop: true });
  // A random starting point within the first 2 s, so that sounds made from the same buffer are not
  // identical.
  source.start(time, Math.random() * 2);
  // The extra 0.05 s lets an envelope of the same length reach its end before the source stops.
  source.stop(time + length + 0.05);
  return source;
}

function sweepingFilter(
  context: BaseAudioContext,
  time: number,
  length: number,
  from: number,
  to: number,
  q: number,
  type: BiquadFilterType,
): BiquadFilterNode {
  const filter = makeFilter(context, type, from, q);
  // Fixes the point from which the ramp starts. The ramp is exponential, so from and to must both
  // be above zero.
  filter.frequency.setValueAtTime(from, time);
  filter.frequency.exponentialRampToValueAtTime(to, time + length);
  return filter;
}

/** Noise that goes by: it swells up and is gone. */
export function noiseSweep(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  length: number,
  from: number,
  to: number,
  q: number,
  peak: number,
  type: BiquadFilterType = 'bandpass',
): void {
  // Quiet from the moment it is made. SILENT, not 0, because an exponential ramp can neither start
  // from zero nor reach it; peak must be above zero too.
  const swell = new GainNode(context, { gain: SILENT });
  swell.gain.setValueAtTime(SILENT, time);
  // Loudest at 60 percent of the length: 1.2 s into a sweep of 2 s.
  swell.gain.exponentialRampToValueAtTime(peak, time + 0.6 * length);
  swell.gain.exponentialRampToValueAtTime(SILENT, time + length);
  noiseLoop(context, time, length)
    .connect(sweepingFilter(context, time, length, from, to, q, type))
    .connect(swell)
    .connect(destination);
}

/**
 * Fields left out give white noise, a bandpass filter and a peak at 0.4 of the length.
 */
export interface Sweep {
  colour?: NoiseColour;
  type?: BiquadFilterType;
  /** When it is loudest, as a part of its length. */
  peakAt?: number;
}

/** The same in any colour, loudest at any moment. */
export function colouredSweep(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  length: number,
  from: number,
  to: number,
  q: number,
  peak: number,
  { colour = 'white', type = 'bandpass', peakAt = 0.4 }: Sweep = {},
): GainNode {
  const swell = new GainNode(context, { gain: SILENT });
  swell.gain.setValueAtTime(SILENT, time);
  // The rise is linear here, not exponential as in noiseSweep, so it is heard sooner. Keep peakAt
  // below 1, or no time is left for the fade.
  swell.gain.linearRampToValueAtTime(peak, time + peakAt * length);
  swell.gain.exponentialRampToValueAtTime(SILENT, time + length);
  noiseLoop(context, time, length, colour)
    .connect(sweepingFilter(context, time, length, from, to, q, type))
    .connect(swell)
    .connect(destination);
  // Already connected to the destination; it is returned so that the caller can lead the same
  // sweep elsewhere as well.
  return swell;
}
