/** "Volume": loudness, peaks and fades. */
import { gainToDb, yieldToEventLoop } from '../../../shell';
import { inBackground } from '../background';
import { peakOf } from '../channels';
import { LOUDNESS_PRESETS } from '../loudness';
import type { Channels } from '../types';
import { inWorker } from './in-worker';
import { check, choice, range, signed } from './params';
import type { EffectDef } from './types';

const CURVE = choice('curve', 'Curve', 'smooth', [
  ['smooth', 'Smooth (S-curve)'],
  ['linear', 'Linear'],
  ['exp', 'Exponential'],
]);

const PIECE = 1 << 21;

/** As `peakOf`, with pauses in which the page can answer. */
async function peakInPieces(channels: Channels, signal?: AbortSignal): Promise<number> {
  let peak = 0;
  for (const channel of channels) {
    for (let from = 0; from < channel.length; from += PIECE) {
      peak = Math.max(peak, peakOf([channel.subarray(from, from + PIECE)]));
      await yieldToEventLoop();
      signal?.throwIfAborted();
    }
  }
  return peak;
}

const SILENT = 'This part is silent.';

/** With one decimal, and never "-0.0". */
function decibels(gain: number): string {
  return (Math.round(gainToDb(gain) * 10) / 10 || 0).toFixed(1);
}

export const volume: Readonly<Record<string, EffectDef>> = {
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
      if (!Number.isFinite(loudness)) return SILENT;
      return `Now: ${loudness.toFixed(1)} LUFS · peak ${decibels(await peakInPieces(channels, signal))} dBFS`;
    },
    run: inWorker('loud'),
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
    run: inWorker('normalize'),
  },
  amplify: {
    label: 'Amplify',
    desc: 'Louder or quieter',
    group: 'Volume',
    params: [signed('db', 'Gain', 3, [-24, 24, 0.1], 'dB')],
    async info(channels, _sr, signal) {
      const peak = await peakInPieces(channels, signal);
      if (peak === 0) return SILENT;
      return `Loudest peak ${decibels(peak)} dBFS. Up to ${decibels(1 / peak)} dB of gain stays clear of clipping.`;
    },
    run: inWorker('amplify'),
  },
  limit: {
    label: 'Limiter',
    desc: 'Stop peaks from clipping, make it louder safely',
    group: 'Volume',
    params: [
      range('gain', 'Push it louder by', 4, [0, 18, 0.5], 'dB'),
      range('ceil', 'Ceiling', -1, [-6, -0.1, 0.1], 'dB'),
    ],
    run: inWorker('limit'),
  },
  fadein: {
    label: 'Fade in',
    desc: 'Ramp up from silence',
    group: 'Volume',
    params: [CURVE],
    run: inWorker('fadein'),
  },
  fadeout: {
    label: 'Fade out',
    desc: 'Ramp down to silence',
    group: 'Volume',
    params: [CURVE],
    run: inWorker('fadeout'),
  },
};
