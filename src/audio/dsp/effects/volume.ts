/** "Volume": loudness, peaks and fades. */
import { dbToGain, gainToDb } from '../../../shell';
import { LOUDNESS_PRESETS } from '../basics/loudness';
import { peakInPieces } from '../process/full-scale';
import { inBackground } from '../work/background';
import { byStretches, onWhole } from './in-worker';
import { check, choice, num, range, signed } from './params';
import { LIMIT_AHEAD } from './sums/volume';
import type { EffectDef } from './types';

/**
 * Effects that change how loud a clip is. Where a dialog shows a line about the sound, `info`
 * measures the clip first, and `run` later does the work through `byStretches` or `onWhole`.
 * Normalizing and amplifying work out a factor here and share `gain`, while the others name sums
 * of their own. Both fades use this one choice of curve.
 */
const CURVE = choice('curve', 'Curve', 'smooth', [
  ['smooth', 'Smooth (S-curve)'],
  ['linear', 'Linear'],
  ['exp', 'Exponential'],
]);

const gain = byStretches('gain');

const SILENT = 'This part is silent.';

/** With one decimal, and never "-0.0". */
function decibels(gain: number): string {
  // Rounding comes before `toFixed`, which would turn −0.017 into "-0.0". A factor of 0.998 is
  // −0.017 dB, rounds to −0, and `|| 0` makes that a plain 0.
  return (Math.round(gainToDb(gain) * 10) / 10 || 0).toFixed(1);
}

export const volume = {
  loud: {
    label: 'Match loudness',
    desc: 'Set loudness in LUFS for each platform',
    group: 'Volume',
    params: [
      choice('target', 'Target', '-14', LOUDNESS_PRESETS),
      check('limit', 'Keep peaks below −1 dB', true),
    ],
    async info(channels, sr, signal) {
      const loudness = await inBackground('measureLufs', [channels, sr], signal);
      // Loudness is a logarithm, so silence has no finite value to print; the peak is then not
      // measured at all.
      if (!Number.isFinite(loudness)) return SILENT;
      return `Now: ${loudness.toFixed(1)} LUFS · peak ${decibels(await peakInPieces(channels, signal))} dBFS`;
    },
    run: onWhole('loud'),
  },
  normalize: {
    label: 'Normalize',
    desc: 'Set the loudest peak',
    group: 'Volume',
    params: [
      range('peak', 'Loudest peak', -1, [-12, 0, 0.1], 'dBFS'),
      check('indep', 'Normalize each channel separately', false),
    ],
    info: async (channels, _sr, signal) =>
      `The loudest peak is now ${decibels(await peakInPieces(channels, signal))} dBFS.`,
    async run(channels, sr, values, progress, job) {
      const target = dbToGain(num(values['peak']));
      // One group keeps the balance between channels. With peaks of 0.5 and 0.25 and a target of
      // 1, both are doubled together; as separate groups they get 2 and 4.
      const groups = values['indep'] ? channels.map((channel) => [channel]) : [channels];
      const even = groups.map(async (group) => {
        const peak = await peakInPieces(group, job?.signal);
        // Silence can't be raised to a target: dividing by its peak of 0 would give an infinite
        // factor, so it keeps 1.
        return gain(group, sr, { gain: peak === 0 ? 1 : target / peak }, progress, job);
      });
      // `Promise.all` keeps the order of the groups, whichever ends first, so the channels come
      // back in their places.
      return (await Promise.all(even)).flatMap((group) => group ?? []);
    },
  },
  amplify: {
    label: 'Amplify',
    desc: 'Louder or quieter',
    group: 'Volume',
    params: [signed('db', 'Gain', 3, [-24, 24, 0.1], 'dB')],
    async info(channels, _sr, signal) {
      const peak = await peakInPieces(channels, signal);
      if (peak === 0) return SILENT;
      // The room left is full scale over the peak: 0.5 gives a factor of 2, shown as 6.0 dB, and a
      // peak of 2 gives −6.0. Silence has to return before this division.
      return `Loudest peak ${decibels(peak)} dBFS. Up to ${decibels(1 / peak)} dB of gain stays clear of clipping.`;
    },
    run: (channels, sr, values, progress, job) =>
      gain(channels, sr, { gain: dbToGain(num(values['db'])) }, progress, job),
  },
  limit: {
    label: 'Limiter',
    desc: 'Stop peaks from clipping, make it louder safely',
    group: 'Volume',
    params: [
      range('gain', 'Push it louder by', 4, [0, 18, 0.5], 'dB'),
      range('ceil', 'Ceiling', -1, [-6, -0.1, 0.1], 'dB'),
    ],
    run: byStretches('limit', { settle: 1, ahead: LIMIT_AHEAD, isLinked: true }),
  },
  fadein: {
    label: 'Fade in',
    desc: 'Ramp up from silence',
    group: 'Volume',
    params: [CURVE],
    run: byStretches('fadein'),
  },
  fadeout: {
    label: 'Fade out',
    desc: 'Ramp down to silence',
    group: 'Volume',
    params: [CURVE],
    run: byStretches('fadeout'),
  },
} satisfies Record<string, EffectDef>;
