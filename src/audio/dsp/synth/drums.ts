/** The drum kit of the beat maker, which songs and made-up music play too. */
import { decayEnvelope, makeFilter, noiseBurst } from './voice-parts';

/** In the order in which they are shown. */
export const DRUM_SOUNDS = [
  { key: 'kick', name: 'Kick' },
  { key: 'snare', name: 'Snare' },
  { key: 'clap', name: 'Clap' },
  { key: 'hat', name: 'Hi-hat' },
  { key: 'ohat', name: 'Open hat' },
  { key: 'ltom', name: 'Low tom' },
  { key: 'htom', name: 'High tom' },
  { key: 'rim', name: 'Rim' },
  { key: 'cow', name: 'Cowbell' },
] as const;

/**
 * Comes from the list, so a sound added there has no voice until `DRUM_VOICES` gets one, and the
 * type checker insists on it.
 */
export type DrumKey = (typeof DRUM_SOUNDS)[number]['key'];

/** Schedules one hit. */
export type DrumVoice = (
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  velocity: number,
) => void;

interface Tone {
  type?: OscillatorType;
  from: number;
  /** Where the pitch glides to, and how long that takes. */
  to?: number;
  /**
   * In seconds; read only when `to` is given.
   */
  glide?: number;
  length: number;
}

/**
 * One oscillator for one hit, since an oscillator can't be started twice. Without `to` the pitch
 * stays at `from`.
 */
function tone(
  context: BaseAudioContext,
  into: AudioNode,
  time: number,
  { type = 'sine', from, to, glide = 0, length }: Tone,
): void {
  const oscillator = new OscillatorNode(context, { type, frequency: from });
  if (to !== undefined) {
    // Fixes where the glide begins. A ramp starts from the event before it, so without this one it
    // would not be tied to the time of the hit.
    oscillator.frequency.setValueAtTime(from, time);
    oscillator.frequency.exponentialRampToValueAtTime(to, time + glide);
  }
  oscillator.connect(into);
  oscillator.start(time);
  oscillator.stop(time + length);
}

function noise(
  context: BaseAudioContext,
  into: AudioNode,
  time: number,
  duration: number,
  highPass: number,
): void {
  noiseBurst(context, time, duration)
    .connect(makeFilter(context, 'highpass', highPass))
    .connect(into);
}

/**
 * Makes a voice from its numbers; nothing sounds until the voice is called. The velocity scales
 * the peak alone, so soft hits last as long as loud ones.
 */
function tom(from: number, to: number, glide: number, peak: number, decay: number, length: number): DrumVoice {
  return (context, destination, time, velocity) =>
    tone(context, decayEnvelope(context, destination, time, peak * velocity, decay), time, {
      from,
      to,
      glide,
      length,
    });
}

function hat(length: number, highPass: number, peak: number, decay: number): DrumVoice {
  return (context, destination, time, velocity) =>
    noise(context, decayEnvelope(context, destination, time, peak * velocity, decay), time, length, highPass);
}

/** When the hands meet: never quite together. */
const CLAPS = [0, 0.011, 0.023] as const;

/**
 * With `decayEnvelope`, the length of a source is longer than the attack of 0.001 s and the decay
 * together, so that it stops when already silent and doesn't click. The kick fades by 0.421 s and
 * stops at 0.5.
 */
export const DRUM_VOICES: Readonly<Record<DrumKey, DrumVoice>> = {
  kick(context, destination, time, velocity) {
    tone(context, decayEnvelope(context, destination, time, velocity, 0.42), time, {
      from: 160,
      to: 48,
      glide: 0.13,
      length: 0.5,
    });
    // A very short burst of high noise gives the blow its edge, on top of the falling tone.
    noise(context, decayEnvelope(context, destination, time, 0.25 * velocity, 0.008), time, 0.01, 1500);
  },
  snare(context, destination, time, velocity) {
    noise(context, decayEnvelope(context, destination, time, 0.7 * velocity, 0.18), time, 0.25, 1200);
    tone(context, decayEnvelope(context, destination, time, 0.45 * velocity, 0.1), time, {
      type: 'triangle',
      from: 190,
      to: 150,
      glide: 0.08,
      length: 0.2,
    });
  },
  clap(context, destination, time, velocity) {
    const band = makeFilter(context, 'bandpass', 1300, 1.2);
    // `decayEnvelope` rises once, but this gain has to jump up three times, so it is written out
    // here.
    const envelope = new GainNode(context, { gain: 0.0001 });
    band.connect(envelope).connect(destination);
    const { gain } = envelope;
    gain.setValueAtTime(0.0001, time);
    for (const offset of CLAPS) {
      noiseBurst(context, time + offset, 0.03).connect(band);
      gain.setValueAtTime(0.9 * velocity, time + offset);
      // Each fall takes 0.01 s, and the next clap comes 0.011 or 0.012 s later, so a ramp is over
      // before the gain jumps again. The velocity must be above 0, as an exponential ramp can't
      // reach nothing.
      gain.exponentialRampToValueAtTime(0.15 * velocity, time + offset + 0.01);
    }
    // The room answers.
    noiseBurst(context, time + CLAPS[2], 0.2).connect(band);
    // Falls from the end of the last clap, at 0.033 s, to near silence at 0.2 s, before the long
    // burst stops at 0.223.
    gain.exponentialRampToValueAtTime(0.0001, time + 0.2);
  },
  hat: hat(0.08, 7500, 0.32, 0.045),
  ohat: hat(0.4, 7000, 0.3, 0.3),
  ltom: tom(130, 75, 0.25, 0.8, 0.32, 0.4),
  htom: tom(220, 130, 0.2, 0.7, 0.26, 0.35),
  rim(context, destination, time, velocity) {
    const band = makeFilter(context, 'bandpass', 2200, 2);
    // The envelope comes after the filter, so what rings on in the filter is faded too.
    band.connect(decayEnvelope(context, destination, time, 0.35 * velocity, 0.03));
    tone(context, band, time, { type: 'square', from: 1700, length: 0.06 });
  },
  cow(context, destination, time, velocity) {
    const band = makeFilter(context, 'bandpass', 800, 3);
    band.connect(decayEnvelope(context, destination, time, 0.4 * velocity, 0.28));
    // Two square waves that are not in tune with each other share one filter and one envelope,
    // which gives the metallic sound.
    for (const from of [540, 800]) tone(context, band, time, { type: 'square', from, length: 0.32 });
  },
};
