/** What the voices of made music and effects are built of. Times are seconds of the offline context. */
import {
  DRUM_VOICES,
  type DrumKey,
  reverbImpulse,
  SETTLING_SECONDS,
  settleCompressor,
} from '../../../audio/dsp';

/** All made sound has this rate. */
export const SYNTH_RATE = 44_100;

/** Exponential ramps can't reach nothing. */
export const SILENT = 0.0001;

/** A little longer than the envelope behind it, which ends without a click. */
const SPARE = 0.05;

/** A tone from `time` on. Who wants it detuned or modulated changes the answered node. */
export function startOsc(
  context: BaseAudioContext,
  type: OscillatorType,
  frequency: number,
  time: number,
  length: number,
  destination: AudioNode | AudioParam,
): OscillatorNode {
  const oscillator = new OscillatorNode(context, { type, frequency });
  oscillator.frequency.setValueAtTime(frequency, time);
  // The two kinds of destination are two signatures of one method.
  oscillator.connect(destination as AudioNode);
  oscillator.start(time);
  oscillator.stop(time + length + SPARE);
  return oscillator;
}

/** The same tone several times, out of tune by so many cents: it sounds like many players. */
export function startDetuned(
  context: BaseAudioContext,
  type: OscillatorType,
  frequency: number,
  cents: readonly number[],
  time: number,
  length: number,
  destination: AudioNode,
): OscillatorNode[] {
  return cents.map((detune) => {
    const oscillator = startOsc(context, type, frequency, time, length, destination);
    oscillator.detune.value = detune;
    return oscillator;
  });
}

/** A gain that rises to the peak, holds it and dies away; answers it, for sources to connect to. */
export function gainEnvelope(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  attack: number,
  peak: number,
  hold: number,
  release: number,
): GainNode {
  const node = new GainNode(context, { gain: 0 });
  node.gain.setValueAtTime(0, time);
  node.gain.linearRampToValueAtTime(peak, time + attack);
  if (hold > 0) node.gain.setValueAtTime(peak, time + attack + hold);
  node.gain.exponentialRampToValueAtTime(SILENT, time + attack + hold + release);
  node.connect(destination);
  return node;
}

/** A gain that goes from level to level in straight lines. */
export function breakpointGain(
  context: BaseAudioContext,
  destination: AudioNode,
  points: readonly (readonly [time: number, level: number])[],
): GainNode {
  const [[start, first], ...rest] = points as [(typeof points)[number], ...typeof points];
  const node = new GainNode(context, { gain: first });
  node.gain.setValueAtTime(first, start);
  for (const [time, level] of rest) node.gain.linearRampToValueAtTime(level, time);
  node.connect(destination);
  return node;
}

/** A room: what is sent into it comes out at the destination, `wet` times as loud. */
export function reverbSend(
  context: BaseAudioContext,
  destination: AudioNode,
  seconds: number,
  darkness: number,
  wet: number,
): ConvolverNode {
  const room = new ConvolverNode(context, { buffer: reverbImpulse(context, seconds, darkness) });
  room.connect(new GainNode(context, { gain: wet })).connect(destination);
  return room;
}

/** Puts what plays into it in such a room: it is heard directly too. */
export function inRoom(
  context: BaseAudioContext,
  destination: AudioNode,
  seconds: number,
  darkness: number,
  wet: number,
): GainNode {
  const both = new GainNode(context);
  both.connect(destination);
  both.connect(reverbSend(context, destination, seconds, darkness, wet));
  return both;
}

/** The last steps before the output, which comes `SETTLING_SECONDS` later: loud moments are held back a little. */
export function masterBus(context: BaseAudioContext): AudioNode {
  const bus = new DynamicsCompressorNode(context, {
    threshold: -14,
    ratio: 3,
    attack: 0.01,
    release: 0.2,
    knee: 8,
  });
  bus.connect(new GainNode(context, { gain: 0.9 })).connect(context.destination);
  settleCompressor(bus);
  const later = new DelayNode(context, { delayTime: SETTLING_SECONDS, maxDelayTime: SETTLING_SECONDS });
  later.connect(bus);
  return later;
}

const CURVE_POINTS = 1024;

/** Soft overdrive: the higher the drive, the rougher. */
export function tanhShaper(context: BaseAudioContext, drive: number): WaveShaperNode {
  const curve = Float32Array.from(
    { length: CURVE_POINTS },
    (_, i) => Math.tanh(((2 * i) / (CURVE_POINTS - 1) - 1) * drive) / Math.tanh(drive),
  );
  return new WaveShaperNode(context, { curve, oversample: '2x' });
}

/** Calls the action for each step of "x..x..x." that isn't a dot. */
export function stepPattern(pattern: string, action: (step: number, mark: string) => void): void {
  for (const [step, mark] of [...pattern].entries()) if (mark !== '.') action(step, mark);
}

export function drumHit(
  name: DrumKey,
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  velocity: number,
): void {
  DRUM_VOICES[name](context, destination, time, velocity);
}
