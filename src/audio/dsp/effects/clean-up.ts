/** "Clean up": recordings made clear. */
import { clickReach } from '../kernels/clicks';
import { aiDenoise } from '../models/denoise';
import { deEss, noiseGate } from '../process/ess-and-gate';
import { deHum } from '../process/hum-removal';
import { dsp } from '../process/spectral';
import { runJob } from '../work/pool';
import { throughWindows } from '../work/windows';
import { runEnhance } from './enhance';
import { onWhole } from './in-worker';
import { choice, num, range } from './params';
import type { EffectDef, EffectRun } from './types';

/** `sens` is "low", "medium" or "high"; nothing comes back when there are no clicks. */
export const deClick: EffectRun = async (channels, sr, values, progress, job = {}) => {
  const length = channels[0]?.length ?? 0;
  let found = 0;
  const ch = await throughWindows(
    channels,
    length,
    {
      reach: (from, to) => clickReach(from, to, length, sr),
      async run(sound, from, to, how) {
        const window = { sound, from, to, rate: sr, sens: String(values['sens']) };
        const cleaned = await runJob('removeClicks', window, how);
        found += cleaned.found;
        return cleaned.ch;
      },
    },
    { progress, signal: job.signal },
  );
  job.msg = found === 0 ? 'No clicks found' : `Removed ${found} ${found === 1 ? 'click' : 'clicks'}`;
  return found === 0 ? null : ch;
};

export const cleanUp = {
  enhance: {
    label: 'Enhance voice',
    desc: 'Clean, clear and even speech in one step',
    group: 'Clean up',
    heavy: true,
    learnsNoise: true,
    params: [
      choice('str', 'Strength', 'medium', [
        ['light', 'Light'],
        ['medium', 'Medium'],
        ['strong', 'Strong'],
      ]),
      choice('target', 'Loudness', '-16', [
        ['-16', 'Podcasts (−16 LUFS)'],
        ['-14', 'YouTube, Spotify, TikTok (−14 LUFS)'],
        ['-19', 'Quieter (−19 LUFS)'],
      ]),
    ],
    run: runEnhance,
  },
  ainr: {
    label: 'AI noise removal',
    desc: 'Remove background noise from speech with AI',
    group: 'Clean up',
    heavy: true,
    params: [range('str', 'Strength', 100, [20, 100, 5], '%')],
    run: (channels, sr, values, progress, job) =>
      aiDenoise(channels, sr, { str: num(values['str']) }, progress, job),
  },
  nr: {
    label: 'Noise reduction',
    desc: 'Remove hiss, hum and room noise',
    group: 'Clean up',
    heavy: true,
    learnsNoise: true,
    params: [
      range('reduce', 'Reduction', 18, [6, 36, 1], 'dB'),
      range('sens', 'Sensitivity', 2.5, [1, 4, 0.1], '', {
        fmt: (value) =>
          value < 1.6 ? 'Gentle' : value < 2.6 ? 'Normal' : value < 3.4 ? 'Strong' : 'Very strong',
      }),
    ],
    run(channels, sr, values, progress, job) {
      const settings = { reduce: num(values['reduce']), sens: num(values['sens']), profile: job?.noise };
      return dsp('nr', channels, sr, settings, progress, job?.signal);
    },
  },
  deess: {
    label: 'De-esser',
    desc: 'Soften harsh S and T sounds',
    group: 'Clean up',
    heavy: true,
    params: [
      choice('freq', 'Sharp sounds above', '5500', [
        ['4000', '4 kHz (deep voices)'],
        ['5500', '5.5 kHz (most voices)'],
        ['7000', '7 kHz (bright voices)'],
      ]),
      range('reduce', 'Reduce by up to', 8, [3, 18, 1], 'dB'),
    ],
    run: (channels, sr, values, progress, job) =>
      deEss(channels, sr, { freq: num(values['freq']), reduce: num(values['reduce']) }, progress, job),
  },
  declick: {
    label: 'Click removal',
    desc: 'Remove clicks, crackle and mouth clicks',
    group: 'Clean up',
    heavy: true,
    params: [
      choice('sens', 'Sensitivity', 'medium', [
        ['low', 'Low (only loud clicks)'],
        ['medium', 'Medium'],
        ['high', 'High (also small ticks)'],
      ]),
    ],
    run: deClick,
  },
  hum: {
    label: 'Hum removal',
    desc: 'Remove electrical hum and buzz',
    group: 'Clean up',
    params: [
      choice('freq', 'Hum', 'auto', [
        ['auto', 'Find it for me'],
        ['50', '50 Hz (Europe, Asia, Africa)'],
        ['60', '60 Hz (Americas)'],
      ]),
      range('harm', 'Buzz (overtones)', 6, [1, 10, 1]),
    ],
    run(channels, sr, values, progress, job) {
      const settings = { freq: String(values['freq']), harm: num(values['harm']) };
      return deHum(channels, sr, settings, progress, job);
    },
  },
  gate: {
    label: 'Noise gate',
    desc: 'Silence the quiet bits between words or notes',
    group: 'Clean up',
    params: [
      choice('thr', 'Close below', 'auto', [
        ['auto', 'Find it for me'],
        ['-60', '-60 dB (very quiet room)'],
        ['-50', '-50 dB'],
        ['-40', '-40 dB'],
        ['-30', '-30 dB (noisy room)'],
      ]),
      range('reduce', 'Lower quiet parts by', 30, [6, 60, 2], 'dB'),
      range('hold', 'Hold open for', 150, [20, 500, 10], 'ms'),
    ],
    run(channels, sr, values, progress, job) {
      const thr = values['thr'] === 'auto' ? 'auto' : num(values['thr']);
      const settings = { thr, reduce: num(values['reduce']), hold: num(values['hold']) } as const;
      return noiseGate(channels, sr, settings, progress, job);
    },
  },
  silence: {
    label: 'Remove silence',
    desc: 'Shorten long pauses',
    group: 'Clean up',
    params: [
      range('thr', 'Counts as silence below', -40, [-70, -20, 1], 'dBFS'),
      range('min', 'Shortest pause to shorten', 0.5, [0.1, 3, 0.05], 's'),
      range('keep', 'Pause length to keep', 0.25, [0, 1.5, 0.05], 's'),
    ],
    run: onWhole('silence'),
  },
} satisfies Record<string, EffectDef>;
