/** Cymbals, bells and shakers, beside the drum kit. */
import { decayEnvelope, makeFilter, noiseBurst } from '../../../audio/dsp';
import { noiseLoop } from './noise';
import { breakpointGain, drumHit, gainEnvelope, SILENT, startOsc } from './parts';

/**
 * Two layers start together, high-passed noise and three square waves whose frequencies aren't
 * whole multiples of one another (5150 / 3700 is about 1.39), so that no clear pitch stands out.
 */
export function crashCymbal(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  level: number,
): void {
  noiseLoop(context, time, 2.2)
    .connect(makeFilter(context, 'highpass', 4200))
    .connect(decayEnvelope(context, destination, time, 0.4 * level, 1.8, 0.002));
  const metal = decayEnvelope(context, destination, time, 0.08 * level, 1.2, 0.002);
  for (const hz of [3700, 5150, 6900]) {
    const filter = makeFilter(context, 'highpass', 3000);
    filter.connect(metal);
    // Each tone runs until 1.3 s, `startOsc`'s extra 0.05 s included, past the 1.2 s given to the
    // envelope.
    startOsc(context, 'square', hz, time, 1.25, filter);
  }
}

export function rideCymbal(context: BaseAudioContext, destination: AudioNode, time: number, level = 0.1): void {
  // The hiss dies within 0.451 s, the bell tones below within 0.601 s, so the ring outlasts the
  // noise.
  noiseLoop(context, time, 0.6)
    .connect(makeFilter(context, 'highpass', 6000))
    .connect(gainEnvelope(context, destination, time, 0.001, 0.5 * level, 0, 0.45));
  const bell = gainEnvelope(context, destination, time, 0.001, 0.15 * level, 0, 0.6);
  for (const hz of [3150, 4700]) startOsc(context, 'sine', hz, time, 0.65, bell);
}

/** Noise that swells up to `level` and is gone at the end. */
function swell(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  level: number,
  rise: number,
  length: number,
): GainNode {
  // `length` counts from `time` and includes the rise, while `gainEnvelope` adds its release after
  // the attack. `rise` must stay below `length`, or the fall would be due before the peak.
  const node = new GainNode(context, { gain: SILENT });
  node.gain.setValueAtTime(SILENT, time);
  node.gain.linearRampToValueAtTime(level, time + rise);
  node.gain.exponentialRampToValueAtTime(SILENT, time + length);
  node.connect(destination);
  return node;
}

export function brushSwish(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  level = 0.1,
  length = 0.18,
): void {
  // With the default length the noise peaks after 0.072 s and is gone at 0.18 s.
  noiseLoop(context, time, length, 'pink')
    .connect(makeFilter(context, 'bandpass', 3500, 0.8))
    .connect(swell(context, destination, time, level, 0.4 * length, length));
}

export function shakerHit(context: BaseAudioContext, destination: AudioNode, time: number, level = 0.1): void {
  noiseLoop(context, time, 0.04)
    .connect(makeFilter(context, 'highpass', 6500))
    .connect(swell(context, destination, time, level, 0.02, 0.08));
}

export function sleighBells(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  level = 0.12,
): void {
  noiseLoop(context, time, 0.07)
    .connect(makeFilter(context, 'bandpass', 9000, 1.5))
    .connect(gainEnvelope(context, destination, time, 0.002, level, 0, 0.09));
  const bells = gainEnvelope(context, destination, time, 0.001, 0.12 * level, 0, 0.12);
  // No two shakes are quite alike.
  for (const hz of [5300, 7100, 8800]) {
    // The factor lies between 0.98 and 1.02, so 5300 Hz lands between 5194 and 5406 Hz. The three
    // ranges don't overlap.
    startOsc(context, 'sine', hz * (0.98 + 0.04 * Math.random()), time, 0.1, bells);
  }
}

export function noiseHit(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  length: number,
  peak = 0.12,
  cutoff = 1000,
): void {
  // `length` serves as the release too: the peak comes after 1 ms, and all that follows is decay.
  noiseLoop(context, time, length)
    .connect(makeFilter(context, 'highpass', cutoff))
    .connect(gainEnvelope(context, destination, time, 0.001, peak, 0, length));
}

/** A snare whose room is cut off, as in the eighties. */
export function gatedSnare(
  context: BaseAudioContext,
  dry: AudioNode,
  wet: AudioNode,
  time: number,
  level = 0.5,
): void {
  // The drum goes to `dry` and the noise to `wet`, so callers can route the two apart.
  drumHit('snare', context, dry, time, level);
  // At level 0.5 the noise sinks only from 0.3 to 0.25 in 0.22 s, then drops to `SILENT` within 30
  // ms. That sudden drop is the gate.
  noiseLoop(context, time, 0.35)
    .connect(makeFilter(context, 'bandpass', 1800, 0.7))
    .connect(
      breakpointGain(context, wet, [
        [time, 0.6 * level],
        [time + 0.22, 0.5 * level],
        [time + 0.25, SILENT],
      ]),
    );
}

const CRACKLES_A_SECOND = 9;

export function vinylCrackle(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  seconds: number,
  level = 0.02,
): void {
  // The count is fixed and only the moments are random: 10 seconds get 90 crackles, and less than
  // about 0.056 s gets none. All are scheduled at once, each with its own nodes, so long stretches
  // cost many nodes.
  for (let left = Math.round(seconds * CRACKLES_A_SECOND); left > 0; left--) {
    const at = time + Math.random() * seconds;
    // At the default level the peaks vary from 0.006 to 0.026.
    noiseBurst(context, at, 0.004)
      .connect(makeFilter(context, 'highpass', 2000))
      .connect(gainEnvelope(context, destination, at, 0.0005, level * (0.3 + Math.random()), 0, 0.004));
  }
}
