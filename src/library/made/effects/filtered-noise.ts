import { makeFilter } from '../../../audio/dsp';
import { type NoiseColour, noiseLoop } from '../voices/noise';
import { gainEnvelope } from '../voices/parts';

/** A recipe plays a whole effect, from 0 s on. */
export type Recipe = (context: BaseAudioContext, destination: AudioNode) => void;

type FilterChoice = readonly [type: BiquadFilterType, frequency: number, q?: number];
type Envelope = readonly [attack: number, peak: number, hold: number, release: number];

/** Noise through a filter and an envelope: clicks, knocks, drops, far explosions. */
export function filteredNoise(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  length: number,
  [type, frequency, q]: FilterChoice,
  envelope: Envelope,
  colour?: NoiseColour,
): void {
  noiseLoop(context, time, length, colour)
    .connect(makeFilter(context, type, frequency, q))
    .connect(gainEnvelope(context, destination, time, ...envelope));
}
