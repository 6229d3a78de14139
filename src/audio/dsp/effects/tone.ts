/** "Tone": equalizer, filter and compressor. */
import { dbToGain } from '../../../shell';
import { biquadNode, capped, chain, compressorDelay, renderGraph } from './graph';
import { choice, num, presets, range, signed } from './params';
import type { EffectDef } from './types';

/**
 * Three effects that run as chains of audio nodes. Each `run` turns its settings into numbers,
 * builds the chain from the source inside the callback that it hands to `renderGraph`, and returns
 * what comes out of that. The values in a preset row follow the order of the ids listed before the
 * rows, so the two must be changed together. The effects share no state with each other.
 */
export const tone = {
  eq: {
    label: 'Equalizer',
    desc: 'Bass, mids, treble, cuts',
    group: 'Tone',
    params: [
      range('lowcut', 'Low cut', 80, [0, 400, 5], 'Hz', {
        // Zero is the off position and not a frequency; `run` has to agree, and adds the filter
        // only above 0.
        fmt: (value) => (value === 0 ? 'Off' : `${value} Hz`),
      }),
      signed('bass', 'Bass (120 Hz)', 0, [-12, 12, 0.5], 'dB'),
      signed('mid', 'Mids (1 kHz)', 0, [-12, 12, 0.5], 'dB'),
      signed('treble', 'Treble (6 kHz)', 2, [-12, 12, 0.5], 'dB'),
      range('highcut', 'High cut', 20_000, [2000, 20_000, 100], 'Hz', {
        // The top of the range means off, matched by `highcut < 20_000` in `run`; 3400 reads "3.4
        // kHz".
        fmt: (value) => (value >= 20_000 ? 'Off' : `${(value / 1000).toFixed(1)} kHz`),
      }),
    ],
    presets: presets(['lowcut', 'bass', 'mid', 'treble', 'highcut'], {
      'Voice clarity': [90, -2, 1, 3, 20_000],
      'Bass boost': [0, 6, 0, 0, 20_000],
      'Treble boost': [0, 0, 0, 5, 20_000],
      Warm: [40, 3, -1, -2, 16_000],
      'Remove rumble': [120, 0, 0, 0, 20_000],
      Telephone: [400, 0, 6, -6, 3400],
    }),
    run(channels, sr, values, progress, job) {
      const lowcut = num(values['lowcut']);
      const bass = num(values['bass']);
      const mid = num(values['mid']);
      const treble = num(values['treble']);
      const highcut = num(values['highcut']);
      return renderGraph(
        channels,
        sr,
        (context, source) => {
          // A filter reaches no higher than half the sample rate: at 8000 Hz that is 4000, below
          // the 6000 of the treble shelf, so the rate goes into `capped` too.
          const node = (type: BiquadFilterType, frequency: number, more: { Q?: number; gain?: number }) =>
            biquadNode(context, type, capped(frequency, sr), more);
          const nodes: AudioNode[] = [];
          // Bands at their neutral setting get no node. "Telephone" gives four: high-pass at 400,
          // +6 dB at 1000, −6 dB from 6000 and low-pass at 3400, with no bass shelf.
          if (lowcut > 0) nodes.push(node('highpass', lowcut, { Q: Math.SQRT1_2 }));
          if (bass !== 0) nodes.push(node('lowshelf', 120, { gain: bass }));
          if (mid !== 0) nodes.push(node('peaking', 1000, { Q: 0.9, gain: mid }));
          if (treble !== 0) nodes.push(node('highshelf', 6000, { gain: treble }));
          if (highcut < 20_000) nodes.push(node('lowpass', highcut, { Q: Math.SQRT1_2 }));
          return chain(source, ...nodes);
        },
        { progress, job },
      );
    },
  },
  filter: {
    label: 'Filter',
    desc: 'Cut lows or highs',
    group: 'Tone',
    params: [
      choice('type', 'Type', 'highpass', [
        ['highpass', 'Cut the lows (high-pass)'],
        ['lowpass', 'Cut the highs (low-pass)'],
      ]),
      range('f', 'Frequency', 100, [20, 16_000, 10], 'Hz'),
    ],
    run(channels, sr, values, progress, job) {
      // Any value but 'lowpass', a missing one included, means high-pass, which is also the
      // default choice.
      const type = values['type'] === 'lowpass' ? 'lowpass' : 'highpass';
      const frequency = capped(num(values['f']), sr);
      // A function, because the chain needs two separate nodes: two equal second-order filters in
      // a row fall by 24 dB per octave instead of 12.
      const node = (context: BaseAudioContext) => biquadNode(context, type, frequency, { Q: Math.SQRT1_2 });
      return renderGraph(channels, sr, (context, source) => chain(source, node(context), node(context)), {
        progress,
        job,
      });
    },
  },
  comp: {
    label: 'Compressor',
    desc: 'Even out loud and quiet parts',
    group: 'Tone',
    params: [
      range('thr', 'Threshold', -24, [-60, 0, 1], 'dBFS'),
      range('ratio', 'Ratio', 4, [1, 20, 0.5], '', { fmt: (value) => `${value}:1` }),
      range('attack', 'Attack', 5, [0, 200, 1], 'ms'),
      range('release', 'Release', 150, [10, 1000, 5], 'ms'),
      signed('makeup', 'Makeup gain', 6, [0, 24, 0.5], 'dB'),
    ],
    presets: presets(['thr', 'ratio', 'attack', 'release', 'makeup'], {
      'Podcast voice': [-22, 3, 5, 120, 5],
      Gentle: [-18, 2, 20, 250, 3],
      Heavy: [-32, 8, 2, 80, 10],
      Music: [-16, 2, 30, 200, 2],
    }),
    async run(channels, sr, values, progress, job) {
      const release = num(values['release']) / 1000;
      // The node takes seconds, so 150 ms becomes 0.15. A ratio of 20 and a release of 1 second
      // are the most it accepts, and the sliders end there.
      const settings = {
        threshold: num(values['thr']),
        ratio: num(values['ratio']),
        knee: 6,
        attack: num(values['attack']) / 1000,
        release,
      };
      // Comes on top of the makeup gain that the node applies by itself; 6 dB is a factor of about
      // 2.
      const gain = dbToGain(num(values['makeup']));
      // The compressor's gain depends on sound that came before, for longer with a slow release,
      // so `settle` grows with it: 150 ms gives 3.5, 1000 ms gives 12.
      return renderGraph(
        channels,
        sr,
        (context, source) =>
          chain(source, new DynamicsCompressorNode(context, settings), new GainNode(context, { gain })),
        { progress, job, late: compressorDelay(sr), settle: 2 + 10 * release },
      );
    },
  },
} satisfies Record<string, EffectDef>;
