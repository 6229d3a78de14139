/** Who speaks when, for the whole project. */
import { buffersOf, jobWorker } from '../../../../shell';
import { mixPcm16k, VX } from '../../../core';
import type { SpeakerTurn } from './turns';
import type { SpeakerJobs } from './worker';

declare module '../../../core' {
  interface VideoProject {
    /** Who speaks when, as it was last found out. Neither saved nor undone. */
    speakers?: readonly SpeakerTurn[] | undefined;
  }
}

type Tell = (fraction: number, text?: string) => void;

const worker = jobWorker<SpeakerJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
);

/** The samples, in one channel at 16 kHz, are handed over: they can't be used any more. */
export function detectSpeakers(
  samples: Float32Array,
  onProgress: Tell = () => {},
  signal?: AbortSignal,
): Promise<SpeakerTurn[]> {
  return worker.run('find', samples, { onProgress, signal, transfer: buffersOf([samples]) });
}

/** What of the whole the mixing takes. */
const MIXING = 0.08;
const LISTENING = 'Listening for different voices…';

/** Listens to the project, music and all, and keeps the result with it. */
export async function findSpeakers(tell: Tell, signal: AbortSignal): Promise<readonly SpeakerTurn[]> {
  tell(0.02, 'Preparing the sound…');
  const samples = await mixPcm16k(true, { signal });
  tell(MIXING, LISTENING);
  const listened: Tell = (fraction, text = LISTENING) => tell(MIXING + 0.9 * fraction, text);
  const turns = samples ? await detectSpeakers(samples, listened, signal) : [];
  signal.throwIfAborted();
  VX.speakers = turns;
  return turns;
}
