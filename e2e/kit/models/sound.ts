/** Models that clean and split sound, with results that can be worked out by hand. */
import { constant, model, node, value, whole } from './onnx';

/**
 * The sizes hang together: a frame of 960 samples has 960 / 2 + 1 = 481 frequency bins, and the
 * tables and both model inputs are laid out by these numbers.
 */
const BINS = 481;
const BANDS = 32;
const FRAME = 960;
const VOICE = 96;

/** Noise removal that halves all sound: its model, and the tables beside it. */
export function halvingDenoiser(): { model: Buffer; tables: Buffer } {
  // Five taps for each of the 96 bins, two numbers to a tap. Only the first number of the middle
  // tap is set; the model adds this to zeros, so whatever comes in, the same coefficients go out.
  const tap = new Float32Array(5 * VOICE * 2);
  for (let bin = 0; bin < VOICE; bin++) tap[2 * (2 * VOICE + bin)] = 0.5;
  const tables = new Float32Array(2 * BINS * BANDS + FRAME);
  for (let bin = 0; bin < BINS; bin++) {
    // Fifteen bins share a band, but bin 480 would get band 32, so it joins band 31. Without the
    // limit its weight would land at 480 * 32 + 32 = 15,392, the first place of the second table.
    const band = Math.min(BANDS - 1, Math.floor(bin / 15));
    tables[bin * BANDS + band] = 1 / 15;
    tables[BINS * BANDS + band * BINS + bin] = 1;
  }
  // A sine window: the squares of two values half a frame apart add up to 1.
  for (let i = 0; i < FRAME; i++) tables[2 * BINS * BANDS + i] = Math.sin((Math.PI * (i + 0.5)) / FRAME);
  return {
    tables: Buffer.from(tables.buffer),
    model: model({
      inputs: [value('feat_erb', [1, 1, 'h', BANDS]), value('feat_spec', [1, 2, 'h', VOICE])],
      outputs: [value('erb_mask', [1, 1, 'h', BANDS]), value('df_coefs', [5, 'h', VOICE, 2])],
      constants: [
        constant('nothing', [], [0]),
        constant('half', [], [0.5]),
        constant('tap', [5, 1, VOICE, 2], tap),
      ],
      nodes: [
        node('Mul', ['feat_erb', 'nothing'], ['bands']),
        node('Add', ['bands', 'half'], ['erb_mask']),
        node('Transpose', ['feat_spec'], ['turned'], { perm: [0, 2, 3, 1] }),
        node('Mul', ['turned', 'nothing'], ['voice']),
        node('Add', ['voice', 'tap'], ['df_coefs']),
      ],
    }),
  };
}

/** Splits a song into 10 % drums, 20 % bass, 30 % others and 40 % vocals. */
export function sharingStems(): Buffer {
  const samples = 343_980;
  // The new axis lets one sound spread over four stems: a sample of 0.5 becomes 0.05, 0.1, 0.15
  // and 0.2. The shares add up to 1, so the stems together give the song again. The other answer
  // is all zeros.
  return model({
    inputs: [value('input', [1, 2, samples]), value('x', [1, 4, 2048, 336])],
    outputs: [value('freq', [1, 4, 4, 2048, 336]), value('time', [1, 4, 2, samples])],
    constants: [
      constant('axis', [1], whole(1)),
      constant('shares', [1, 4, 1, 1], [0.1, 0.2, 0.3, 0.4]),
      constant('nothing', [1, 4, 1, 1, 1], [0, 0, 0, 0]),
    ],
    nodes: [
      node('Unsqueeze', ['input', 'axis'], ['sound']),
      node('Mul', ['sound', 'shares'], ['time']),
      node('Unsqueeze', ['x', 'axis'], ['spectra']),
      node('Mul', ['spectra', 'nothing'], ['freq']),
    ],
  });
}
