/** Speech to words: by the site's service, or on this device. */
import {
  buffersOf,
  Failure,
  fmtPercent,
  isCancel,
  jobWorker,
  lacksAi,
  showToast,
  withoutAiNotice,
} from '../../../shell';
import { resample } from '../process/speed';
import type { PlanarAudio, TimedWord } from '../types';
import { inBackground } from '../work/background';
import { copyChannels } from '../work/copy-samples';
import { CloudFailure, piecesOf, SPEECH_RATE, type SpeechProgress, transcribeCloud } from './cloud';
import { MODEL_FAILED } from './failure-text';
import type { SpeechJobs } from './speech-worker';

export const DEVICE_MODELS = {
  small: 'onnx-community/whisper-small',
  base: 'onnx-community/whisper-base',
} as const;

export type SpeechModel = 'cloud' | (typeof DEVICE_MODELS)[keyof typeof DEVICE_MODELS];

export interface TranscribeOptions {
  /** "english" or "en"; found out when empty. */
  lang?: string;
  model?: SpeechModel;
  onProg?: SpeechProgress;
  signal?: AbortSignal;
}

const worker = jobWorker<SpeechJobs>(
  () => new Worker(new URL('./speech-worker.ts', import.meta.url), { type: 'module' }),
);

/** One channel at the rate that speech is recognised at. */
export async function pcm16k({ ch, sr }: PlanarAudio, signal?: AbortSignal): Promise<Float32Array> {
  const slow = await resample(ch, sr, SPEECH_RATE, { signal });
  return slow.length === 1 ? slow[0]! : inBackground('mixToMono', [slow], signal);
}

/** What of the whole it takes to load the model. */
const LOADING = 0.1;

/** Ending the thread gives the model's memory back: what comes next, a translation or a voice, needs models of its own. */
async function onDevice(samples: Float32Array, options: TranscribeOptions): Promise<TimedWord[]> {
  try {
    return await inPieces(samples, options);
  } catch (error) {
    if (isCancel(error) || options.signal?.aborted) throw error;
    throw new Failure(MODEL_FAILED, { cause: error });
  } finally {
    if (worker.pending === 0) worker.end();
  }
}

const HEARD_AT_ONCE = 30 * SPEECH_RATE;

/** From the middle: films begin with music. */
async function languageIn(piece: Float32Array, id: string, signal?: AbortSignal): Promise<string> {
  const from = Math.max(0, Math.floor((piece.length - HEARD_AT_ONCE) / 2));
  const own = await copyChannels([piece.subarray(from, from + HEARD_AT_ONCE)]);
  return worker.run('language', { id, samples: own[0]! }, { signal, transfer: buffersOf(own) });
}

/** The model gets all that it is given ready before it listens, which for an hour fills the memory. */
async function inPieces(samples: Float32Array, options: TranscribeOptions): Promise<TimedWord[]> {
  const { lang: asked = '', model = DEVICE_MODELS.base, onProg = () => {}, signal } = options;
  const id = model === 'cloud' ? DEVICE_MODELS.small : model;
  const pieces = piecesOf(samples);
  if (pieces.length === 0) return [];
  const onLoading = (share: number, text = 'Downloading the speech model…') => onProg(LOADING * share, text);
  await worker.run('load', id, { onProgress: onLoading, signal });
  const lang = asked || (await languageIn(samples.subarray(...pieces[0]!), id, signal));
  const words: TimedWord[] = [];
  for (const [start, end] of pieces) {
    const done = start / samples.length;
    onProg(LOADING + (1 - LOADING) * done, `Listening to the speech… ${fmtPercent(done)}`);
    const own = await copyChannels([samples.subarray(start, end)]);
    const piece = { id, samples: own[0]!, lang };
    const heard = await worker.run('listen', piece, { signal, transfer: buffersOf(own) });
    const offset = start / SPEECH_RATE;
    for (const { w, s, e } of heard) words.push({ w, s: offset + s, e: offset + e });
  }
  onProg(1, 'Done');
  return words;
}

/** The samples have one channel and 16,000 of them make a second. */
export async function transcribe(samples: Float32Array, options: TranscribeOptions = {}): Promise<TimedWord[]> {
  if (options.model !== 'cloud' || lacksAi('transcribe')) return onDevice(samples, options);
  try {
    return await withoutAiNotice(() => transcribeCloud(samples, options.lang, options.onProg, options.signal));
  } catch (error) {
    if (isCancel(error) || options.signal?.aborted) throw error;
    const usedUp = error instanceof CloudFailure && error.budget;
    showToast(
      usedUp
        ? 'The free cloud listening for today has run out, so this runs on your device instead.'
        : "Couldn't reach the cloud model, so this runs on your device instead.",
      'warn',
    );
  }
  return onDevice(samples, options);
}
