/** "Creative": sound changed on purpose. */
import { mixToMono } from '../basics/channels';
import type { Channels } from '../types';
import { renderGraph, sweep } from './graph';
import { byStretches } from './in-worker';
import { choice, num, range } from './params';
import type { EffectDef, EffectRun } from './types';

const chorus: EffectRun = async (channels, sr, values, progress, job) => {
  const depth = (0.006 * num(values['depth'])) / 100;
  const rate = num(values['rate']);
  const amount = num(values['mix']) / 100;
  const [only] = channels;
  // Two voices that wander apart need two channels to do it in.
  const stereo: Channels = only && channels.length === 1 ? [only, only] : channels;
  const thick = await renderGraph(
    stereo,
    sr,
    (context, source, at) => {
      const sum = new GainNode(context);
      const apart = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
      const together = new ChannelMergerNode(context, { numberOfInputs: 2 });
      source.connect(new GainNode(context, { gain: 1 - amount / 2 })).connect(sum);
      source.connect(apart);
      for (const side of [0, 1]) {
        const delay = new DelayNode(context, { maxDelayTime: 0.1, delayTime: 0.02 + 0.004 * side });
        sweep(context, side === 1 ? rate * 1.13 : rate, at)
          .connect(new GainNode(context, { gain: depth }))
          .connect(delay.delayTime);
        apart.connect(delay, side);
        delay.connect(new GainNode(context, { gain: amount })).connect(together, 0, side);
      }
      together.connect(sum);
      return sum;
    },
    { progress, job },
  );
  return channels.length === 1 ? [mixToMono(thick)] : thick;
};

export const creative = {
  chorus: {
    label: 'Chorus',
    desc: 'Thicker, shimmering sound',
    group: 'Creative',
    params: [
      range('depth', 'Depth', 50, [0, 100, 1], '%'),
      range('rate', 'Speed', 1.2, [0.1, 5, 0.1], 'Hz'),
      range('mix', 'Amount', 50, [0, 100, 1], '%'),
    ],
    run: chorus,
  },
  flanger: {
    label: 'Flanger',
    desc: 'Swooshing jet sound',
    group: 'Creative',
    params: [
      range('depth', 'Depth', 60, [0, 100, 1], '%'),
      range('rate', 'Speed', 0.25, [0.05, 2, 0.05], 'Hz'),
      range('fb', 'Feedback', 50, [0, 90, 1], '%'),
    ],
    run: byStretches('flanger', { settle: 1 }),
  },
  phaser: {
    label: 'Phaser',
    desc: 'Sweeping, swirling tone',
    group: 'Creative',
    params: [range('rate', 'Speed', 0.5, [0.05, 4, 0.05], 'Hz'), range('depth', 'Depth', 70, [0, 100, 1], '%')],
    run: byStretches('phaser', { settle: 1 }),
  },
  tremolo: {
    label: 'Tremolo',
    desc: 'Pulsing volume',
    group: 'Creative',
    params: [range('rate', 'Speed', 5, [0.5, 16, 0.5], 'Hz'), range('depth', 'Depth', 60, [0, 100, 1], '%')],
    run: byStretches('tremolo'),
  },
  drive: {
    label: 'Distortion',
    desc: 'Warm drive to heavy fuzz',
    group: 'Creative',
    params: [
      range('drive', 'Drive', 40, [0, 100, 1], '%'),
      range('tone', 'Tone', 5000, [500, 12_000, 100], 'Hz'),
      range('mix', 'Amount', 100, [0, 100, 1], '%'),
    ],
    run: byStretches('drive', { settle: 0.5 }),
  },
  crush: {
    label: 'Lo-fi',
    desc: 'Old sampler or game console sound',
    group: 'Creative',
    params: [
      range('bits', 'Bits', 8, [2, 16, 1]),
      range('rate', 'Sample rate', 11_025, [2000, 44_100, 100], 'Hz'),
    ],
    run: byStretches('crush', { settle: 0.1 }),
  },
  phone: {
    label: 'Phone and radio',
    desc: 'Sound like a phone call, radio or walkie-talkie',
    group: 'Creative',
    params: [
      choice('kind', 'Sound like', 'phone', [
        ['phone', 'Phone call'],
        ['radio', 'Old radio'],
        ['walkie', 'Walkie-talkie'],
        ['mega', 'Megaphone'],
      ]),
    ],
    run: byStretches('phone', { settle: 0.5 }),
  },
} satisfies Record<string, EffectDef>;
