/** Noise out of speech, by the large model or else by the small one that comes with the program. */
import { buffersOf, clamp, failureCode, isCancel, oneByOne } from '../../../shell';
import type { EffectJob } from '../effects/types';
import { excerpt } from '../kernels/window';
import { resample } from '../process/speed';
import type { Channels } from '../types';
import { runJob } from '../work/pool';
import { newChannels, throughWindows, WINDOW, type WindowWork } from '../work/windows';
import { DFN_RATE } from './deep-filter';
import { smallDenoiserReach } from './small-denoiser';
import { models } from './worker';

type Progress = (fraction: number) => void;

export interface Denoising {
  /** The share of the result in percent; all by default. */
  str?: number;
}

const BLOCK = 60 * DFN_RATE;
/** What each block sees of its neighbours, and half of the way from one to the next. */
const AROUND = DFN_RATE;

/** The model runs on one recording at a time; others wait. */
const inTurn = oneByOne();

export function dfnLoad(progress?: Progress, signal?: AbortSignal): Promise<void> {
  return models.run('loadDenoiser', null, { onProgress: progress, signal });
}

const strengthOf = ({ str = 100 }: Denoising) => clamp(str / 100, 0, 1);

/** Works on the sound at the models' rate; the result has the rate and the length of what was given. */
async function atModelRate(
  ch: Channels,
  sr: number,
  work: (ch: Channels, length: number) => Promise<Channels>,
): Promise<Channels> {
  const given = await resample(ch, sr, DFN_RATE);
  const clean = await resample(await work(given, given[0]?.length ?? 0), DFN_RATE, sr);
  return withLength(clean, ch[0]?.length ?? 0);
}

/** Rates that don't divide each other cost or add a sample. */
export function withLength(ch: Channels, length: number): Channels {
  if (ch[0]?.length === length) return ch;
  return ch.map((channel) => {
    if (channel.length > length) return channel.subarray(0, length);
    const longer = new Float32Array(length);
    longer.set(channel);
    return longer;
  });
}

export function dfnDenoise(
  channels: Channels,
  sampleRate: number,
  settings: Denoising = {},
  progress: Progress = () => {},
  signal?: AbortSignal,
): Promise<Channels> {
  return inTurn(async () => {
    signal?.throwIfAborted();
    await dfnLoad((part) => progress(0.1 * part), signal);
    const strength = strengthOf(settings);
    return atModelRate(channels, sampleRate, async (ch, length) => {
      const out = await newChannels(ch.length, length);
      for (const [c, channel] of ch.entries()) {
        for (let start = 0, to = 0; to < length; start += BLOCK) {
          const from = Math.max(0, start - AROUND);
          // A rest that the next block couldn't fade in over belongs to this one.
          to = Math.min(length, start + BLOCK + AROUND);
          const [x] = excerpt([channel], from, to).ch as [Float32Array<ArrayBuffer>];
          const block = {
            x,
            strength,
            fadeIn: start === 0 ? 0 : 2 * AROUND,
            fadeOut: to === length ? 0 : 2 * AROUND,
          };
          const clean = await models.run('denoise', block, { signal, transfer: buffersOf([x]) });
          const target = out[c]!;
          for (let i = 0; i < clean.length; i++) target[from + i] = target[from + i]! + clean[i]!;
          progress(0.1 + (0.9 * (c + to / length)) / ch.length);
        }
      }
      return out;
    });
  });
}

async function byTheSmallModel(
  channels: Channels,
  sampleRate: number,
  settings: Denoising,
  progress: Progress,
  signal?: AbortSignal,
): Promise<Channels> {
  const strength = strengthOf(settings);
  const work: WindowWork = {
    size: 2 * WINDOW,
    reach: smallDenoiserReach,
    run: (sound, from, to, how) => runJob('denoise', { sound, from, to, strength }, how),
  };
  const options = { signal, progress: (part: number) => progress(0.05 + 0.9 * part) };
  try {
    return await atModelRate(channels, sampleRate, (ch, length) => throughWindows(ch, length, work, options));
  } catch (error) {
    if (failureCode(error) !== 'model') throw error;
    throw new Error("couldn't load the noise model. Check your connection.", { cause: error });
  }
}

/** An effect's run: never fails because the large model isn't there. */
export async function aiDenoise(
  channels: Channels,
  sampleRate: number,
  settings: Denoising = {},
  progress: Progress = () => {},
  { signal }: EffectJob = {},
): Promise<Channels> {
  try {
    return await dfnDenoise(channels, sampleRate, settings, progress, signal);
  } catch (error) {
    if (isCancel(error) || signal?.aborted) throw error;
    console.warn('DeepFilterNet failed, using RNNoise', error);
  }
  return byTheSmallModel(channels, sampleRate, settings, progress, signal);
}
