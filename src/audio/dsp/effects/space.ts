/** "Space": echo, reverb and width. */
import { reverbImpulse } from '../basics/reverb-impulse';
import { renderGraph } from './graph';
import { byStretches, onWhole } from './in-worker';
import { num, presets, range } from './params';
import type { EffectDef } from './types';

const widen = byStretches('widen');

export const space = {
  echo: {
    label: 'Echo',
    desc: 'Repeating delay',
    group: 'Space',
    params: [
      range('delay', 'Delay', 320, [20, 1500, 5], 'ms'),
      range('fb', 'Repeats (feedback)', 35, [0, 90, 1], '%'),
      range('mix', 'Echo level', 40, [0, 100, 1], '%'),
    ],
    presets: presets(['delay', 'fb', 'mix'], {
      Slapback: [110, 0, 35],
      Stadium: [420, 40, 38],
      Canyon: [850, 55, 45],
      Robot: [25, 75, 60],
    }),
    run: onWhole('echo'),
  },
  reverb: {
    label: 'Reverb',
    desc: 'Room and hall sound',
    group: 'Space',
    params: [
      range('size', 'Room size (decay)', 2, [0.3, 6, 0.1], 's'),
      range('damp', 'Darkness', 40, [0, 100, 1], '%'),
      range('mix', 'Reverb level', 28, [0, 100, 1], '%'),
    ],
    presets: presets(['size', 'damp', 'mix'], {
      'Small room': [0.6, 50, 18],
      Studio: [1.1, 60, 15],
      Hall: [2.8, 35, 30],
      Cathedral: [5.5, 20, 42],
    }),
    // Mixes the sound with its convolution by a made-up room. The room is built before
    // `renderGraph` is called, and the callback only wires nodes around it.
    run(channels, sr, values, progress, job) {
      const seconds = num(values['size']);
      // At 28 % the echoes get a gain of 0.28 and the dry sound 1 − 0.14 = 0.86. Even at 100 % the
      // dry sound keeps half its level.
      const level = num(values['mix']) / 100;
      // One room for all windows: its echoes are drawn by chance.
      const room = reverbImpulse(new OfflineAudioContext(1, 1, sr), seconds, num(values['damp']) / 100);
      // Convolution remembers exactly as far back as its impulse is long, so the room's duration
      // is the time to settle.
      return renderGraph(
        channels,
        sr,
        (context, source) => {
          // Both branches end in this node, which adds them: the dry path first, then the one
          // through the convolver.
          const sum = new GainNode(context);
          source.connect(new GainNode(context, { gain: 1 - level * 0.5 })).connect(sum);
          source
            .connect(new ConvolverNode(context, { buffer: room }))
            .connect(new GainNode(context, { gain: level }))
            .connect(sum);
          return sum;
        },
        { progress, job, settle: room.duration },
      );
    },
  },
  widen: {
    label: 'Stereo width',
    desc: 'Make it wider or narrower',
    group: 'Space',
    params: [range('w', 'Width', 140, [0, 200, 5], '%')],
    async run(channels, sr, values, progress, job = {}) {
      // Width is the difference between two sides, so a single channel ends here with a message
      // and null for no change.
      if (channels.length < 2) {
        job.msg = 'This clip is mono, so there is nothing to widen';
        return null;
      }
      const sides = await widen(channels.slice(0, 2), sr, values, progress, job);
      // Channels past the second follow unchanged and in their old order. A null from `widen` is
      // passed on as it is, since spreading it would throw.
      return sides && [...sides, ...channels.slice(2)];
    },
  },
} satisfies Record<string, EffectDef>;
