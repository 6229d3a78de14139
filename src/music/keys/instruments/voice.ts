/** What the synthesised instruments are made of. */

/** Exponential ramps can't start from or reach nothing. */
export const SILENT = 0.0001;

/** Schedules one note. `velocity` is 0 to 1. */
export type PlayNote = (
  context: BaseAudioContext,
  destination: AudioNode,
  pitch: number,
  time: number,
  duration: number,
  velocity: number,
) => void;

/** `release` is how long the note takes to die away once it is let go. */
export interface Envelope {
  peak: number;
  attack: number;
  decay: number;
  /** A share of the peak. */
  sustain: number;
  release: number;
}

/** From there on the value glides towards `target`; what was to come later doesn't. */
export function letGo(param: AudioParam, time: number, target: number, glide: number): void {
  param.cancelAndHoldAtTime?.(time);
  param.setTargetAtTime(target, time, glide);
}

/** Shapes a note by its gain and answers when it has died away. */
export function adsrEnvelope(
  gain: AudioParam,
  time: number,
  duration: number,
  { peak, attack, decay, sustain, release }: Envelope,
): number {
  const top = Math.max(2 * SILENT, peak);
  const released = time + Math.max(duration, attack + 0.01);
  gain.setValueAtTime(SILENT, time);
  gain.linearRampToValueAtTime(top, time + attack);
  gain.setTargetAtTime(Math.max(SILENT, top * sustain), time + attack, decay / 3);
  letGo(gain, released, SILENT, release / 4);
  return released + release;
}

export function oscAt(
  context: BaseAudioContext,
  type: OscillatorType,
  frequency: number,
  start: number,
  stop: number,
  detune = 0,
): OscillatorNode {
  const oscillator = new OscillatorNode(context, { type, frequency, detune });
  oscillator.start(start);
  oscillator.stop(stop);
  return oscillator;
}

const CURVE = Float32Array.from(
  { length: 1024 },
  (_, i) => Math.tanh(2.2 * ((2 * i) / 1023 - 1)) / Math.tanh(2.2),
);

export function softClipShaper(context: BaseAudioContext): WaveShaperNode {
  return new WaveShaperNode(context, { curve: CURVE });
}
