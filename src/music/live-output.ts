/** Where an instrument of many voices is heard. */
import { getAudioContext, masterOutput, settleCompressor } from '../audio/dsp';

/** Up to here, sound passes as it is; what is louder is bent, so that it stays below full scale. */
const STRAIGHT = 0.75;
const LOUDEST = 4;

function bend(sample: number): number {
  const over = Math.abs(sample) - STRAIGHT;
  if (over <= 0) return sample;
  return Math.sign(sample) * (STRAIGHT + (1 - STRAIGHT) * Math.tanh(over / (1 - STRAIGHT)));
}

/** Several notes at once are louder than full scale: they are held back together, and their first moments rounded. */
export function liveOutput(
  gain: number,
  context: BaseAudioContext = getAudioContext(),
  destination: AudioNode = masterOutput(),
): GainNode {
  const output = new GainNode(context, { gain });
  const curve = Float32Array.from({ length: 4097 }, (_, i) => bend((i / 2048 - 1) * LOUDEST));
  const compressor = new DynamicsCompressorNode(context, { threshold: -12, ratio: 8 });
  settleCompressor(compressor);
  output
    .connect(compressor)
    .connect(new GainNode(context, { gain: 1 / LOUDEST }))
    .connect(new WaveShaperNode(context, { curve }))
    .connect(destination);
  return output;
}
