/** The sounds that keep time. */
import { decayEnvelope, makeFilter } from '../../audio/dsp';

/** 2 for the first beat of a bar, 1 for the others, 0 between beats. */
export type ClickLevel = 0 | 1 | 2;

export type ClickSound = (
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  level: ClickLevel,
) => void;

/**
 * An OscillatorNode can be started only once, so each click gets a new one. Times are in seconds
 * on the context's clock.
 */
function sound(
  context: BaseAudioContext,
  into: AudioNode,
  time: number,
  type: OscillatorType,
  frequency: number,
  length: number,
): void {
  const oscillator = new OscillatorNode(context, { type, frequency });
  oscillator.connect(into);
  oscillator.start(time);
  oscillator.stop(time + length);
}

export const CLICK_SOUNDS = {
  // Wired from the end: the envelope leads to the destination, the band-pass to the envelope, the
  // triangle to the band-pass. Levels 0 and 1 share 900 Hz and differ only in the peak, 0.35
  // against 0.75.
  wood(context, destination, time, level) {
    const frequency = level === 2 ? 1250 : 900;
    const band = makeFilter(context, 'bandpass', frequency, 4);
    band.connect(decayEnvelope(context, destination, time, [0.35, 0.75, 1][level]!, 0.05));
    sound(context, band, time, 'triangle', frequency, 0.08);
  },
  click(context, destination, time, level) {
    // The level serves as the index: 2 takes 0.7 here and 1760 Hz below.
    const into = decayEnvelope(context, destination, time, [0.25, 0.5, 0.7][level]!, 0.035);
    sound(context, into, time, 'sine', [990, 1320, 1760][level]!, 0.06);
  },
  beep(context, destination, time, level) {
    const into = decayEnvelope(context, destination, time, [0.08, 0.18, 0.25][level]!, 0.06, 0.002);
    sound(context, into, time, 'square', level === 2 ? 1320 : 880, 0.09);
  },
} satisfies Record<string, ClickSound>;
