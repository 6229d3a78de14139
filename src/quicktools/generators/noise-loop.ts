/** Noises of six colours, as loops that repeat without a seam. */

export const NOISE_KINDS = [
  [
    'white',
    'White',
    'Every frequency equally loud. Bright and hissy, like a detuned radio. Good for masking voices.',
  ],
  ['pink', 'Pink', 'Softer and more natural, like steady rain. Often used for sleep and focus.'],
  [
    'brown',
    'Brown',
    'Deep and rumbling, like a waterfall or the inside of a plane. Many people find it the most relaxing.',
  ],
  ['blue', 'Blue', 'Bright and airy, the opposite of brown. Used for testing and tinnitus relief.'],
  ['violet', 'Violet', 'Very high and hissy. Mostly for tinnitus relief and testing.'],
  ['grey', 'Grey', 'Tuned to sound equally loud at every pitch to human ears. Very even.'],
] as const;

export type NoiseKind = (typeof NOISE_KINDS)[number][0];

/**
 * Each function remembers earlier samples in its closure, so one instance serves one channel and
 * is called once per sample, in order.
 */
type NextSample = (white: number) => number;

/** Falls by 3 dB an octave: six poles that together follow that slope. */
function pink(): NextSample {
  let [b0, b1, b2, b3, b4, b5, b6] = [0, 0, 0, 0, 0, 0, 0];
  return (w) => {
    b0 = 0.99886 * b0 + 0.0555179 * w;
    b1 = 0.99332 * b1 + 0.0750759 * w;
    b2 = 0.969 * b2 + 0.153852 * w;
    b3 = 0.8665 * b3 + 0.3104856 * w;
    b4 = 0.55 * b4 + 0.5329522 * w;
    b5 = -0.7616 * b5 - 0.016898 * w;
    const sample = b0 + b1 + b2 + b3 + b4 + b5 + b6 + 0.5362 * w;
    // Written after the sum is taken, so this sample's white noise is heard one sample later.
    b6 = 0.115926 * w;
    return sample;
  };
}

const COLOURS: Readonly<Record<NoiseKind, () => NextSample>> = {
  white: () => (w) => w,
  pink,
  brown() {
    let level = 0;
    return (w) => {
      // The division lets the level leak back towards zero. It stays between -1 and 1: a steady
      // input of 1 settles at (1 + 0.02) / 1.02 = 1.
      level = (level + 0.02 * w) / 1.02;
      return 3.5 * level;
    };
  },
  blue() {
    let before = 0;
    return (w) => {
      const step = w - before;
      before = w;
      return step;
    };
  },
  violet() {
    let [before, earlier] = [0, 0];
    return (w) => {
      // The change of the change: an input of 1, 1, 1 gives 1, -1, 0.
      const bend = w - 2 * before + earlier;
      [before, earlier] = [w, before];
      return bend;
    };
  },
  grey() {
    const soft = pink();
    let before = 0;
    return (w) => {
      const sample = 0.6 * soft(w) + 0.25 * w + 0.12 * (w - before);
      before = w;
      return sample;
    };
  },
};

const LOUDNESS = 0.2;
/** The end runs into the beginning over this long. */
const SEAM_SECONDS = 0.5;

function noiseChannel(kind: NoiseKind, rate: number, seconds: number): Float32Array<ArrayBuffer> {
  const next = COLOURS[kind]();
  const samples = Float32Array.from({ length: Math.round(rate * seconds) }, () => next(2 * Math.random() - 1));
  const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
  // Brings every colour to the same root mean square, whatever gain its filter has. An empty or
  // silent channel has a power of NaN or 0, and the 1 stands in for both.
  const scale = LOUDNESS / Math.sqrt(power || 1);
  const seam = Math.round(rate * SEAM_SECONDS);
  // The last half second is cut off and blended into the start. At a rate of 48,000, ten seconds
  // give 480,000 samples and a loop of 456,000.
  const length = samples.length - seam;
  const loop = samples.slice(0, length);
  for (let i = 0; i < length; i++) {
    // At i = 0 only the cut-off part sounds, so the loop begins with the sample that followed its
    // last one. The squares of sine and cosine add up to 1, which keeps the power even while two
    // unrelated noises cross.
    const angle = (Math.min(1, i / seam) * Math.PI) / 2;
    const rest = i < seam ? samples[length + i]! * Math.cos(angle) : 0;
    loop[i] = scale * (loop[i]! * Math.sin(angle) + rest);
  }
  return loop;
}

/** Left and right, half a second shorter than asked for. */
export function makeNoiseLoop(kind: NoiseKind, rate: number, seconds: number): Float32Array<ArrayBuffer>[] {
  return [noiseChannel(kind, rate, seconds), noiseChannel(kind, rate, seconds)];
}

/** Fills a long channel with the loop, fading in and out at its ends. */
export function layLoop(into: Float32Array, loop: Float32Array, volume: number, fade: number): void {
  const louder = loop.map((sample) => sample * volume);
  for (let at = 0; at < into.length; at += louder.length) {
    // The last lap is cut to what still fits, because `set` throws when it would write past the
    // end.
    into.set(louder.subarray(0, Math.min(louder.length, into.length - at)), at);
  }
  // `fade` counts samples. In a channel shorter than that the ramps overlap and never reach full
  // volume; with 0 nothing is faded or divided.
  const edge = Math.min(fade, into.length);
  for (let i = 0; i < edge; i++) {
    into[i]! *= i / fade;
    into[into.length - 1 - i]! *= i / fade;
  }
}
