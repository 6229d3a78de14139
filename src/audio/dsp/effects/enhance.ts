/** "Enhance voice": rumble out, noise out, clear and even, at the loudness of the place where it is heard. */
import { isCancel } from '../../../shell';
import { dfnDenoise } from '../models/denoise';
import { dsp } from '../process/spectral';
import type { Channels } from '../types';
import { biquadNode, capped, chain, compressorDelay, renderGraph } from './graph';
import { runOnWhole } from './in-worker';
import type { EffectJob, EffectRun } from './types';

interface Level {
  /** For the denoiser without a model, in dB. */
  reduce: number;
  /** The lift at 3.5 kHz, where speech is understood, in dB. */
  presence: number;
  ratio: number;
  threshold: number;
  /** For the model, in percent. */
  str: number;
}

const ENHANCE_LEVELS: Readonly<Record<string, Level>> = {
  light: { reduce: 10, presence: 2, ratio: 2, threshold: -20, str: 70 },
  medium: { reduce: 16, presence: 3, ratio: 3, threshold: -24, str: 90 },
  strong: { reduce: 24, presence: 4, ratio: 4, threshold: -28, str: 100 },
};

/** All of it but the loudness, which long sound that comes in parts can only have as a whole. */
export async function clearVoice(
  channels: Channels,
  sr: number,
  strength: string,
  progress: (fraction: number) => void = () => {},
  job: EffectJob = {},
): Promise<Channels> {
  const level = ENHANCE_LEVELS[strength] ?? ENHANCE_LEVELS['medium']!;
  const { signal } = job;
  progress(0.02);
  const steady = await renderGraph(
    channels,
    sr,
    (context, source) => source.connect(biquadNode(context, 'highpass', 80, { Q: Math.SQRT1_2 })),
    { job },
  );

  const cleaning = (part: number) => progress(0.05 + 0.7 * part);
  const withoutModel = () => {
    const settings = { reduce: level.reduce, sens: 2.5, profile: job.noise };
    return dsp('nr', steady, sr, settings, cleaning, signal);
  };
  const clean = await dfnDenoise(steady, sr, { str: level.str }, cleaning, signal).catch((error: unknown) => {
    if (isCancel(error)) throw error;
    return withoutModel();
  });

  const settings = { threshold: level.threshold, ratio: level.ratio, knee: 8, attack: 0.005, release: 0.12 };
  return renderGraph(
    clean,
    sr,
    (context, source) =>
      chain(
        source,
        biquadNode(context, 'peaking', 300, { gain: -2.5, Q: 1 }),
        biquadNode(context, 'peaking', capped(3500, sr), { gain: level.presence, Q: 0.8 }),
        biquadNode(context, 'highshelf', capped(10_000, sr), { gain: 2 }),
        new DynamicsCompressorNode(context, settings),
      ),
    { job, late: compressorDelay(sr), settle: 3 },
  );
}

export const runEnhance: EffectRun = async (channels, sr, values, progress = () => {}, job = {}) => {
  const even = await clearVoice(channels, sr, String(values['str']), progress, job);
  progress(0.9);
  const loud = await runOnWhole('loud', even, sr, { target: values['target'], limit: true }, job);
  progress(1);
  return loud.ch ?? even;
};
