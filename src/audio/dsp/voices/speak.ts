/** The voices that come with the program. */
import { jobWorker } from '../../../shell';
import type { SpokenText, VoiceJobs } from './voice-worker';

const worker = jobWorker<VoiceJobs>(
  () => new Worker(new URL('./voice-worker.ts', import.meta.url), { type: 'module' }),
);

/** Downloads the model on first use; a failure is forgotten, so that the next call tries again. */
export function loadVoiceModel(onProgress?: (fraction: number) => void): Promise<void> {
  return worker.run('load', null, { onProgress });
}

/** One sentence in one channel. Voices are called like "af_heart"; those of other languages need its `code`. */
export function speakText(text: SpokenText): Promise<{ audio: Float32Array; sampling_rate: number }> {
  return worker.run('speak', text);
}

/**
 * The same with a voice that is a file of its own, called like "de_DE-thorsten-medium"; it is downloaded on first use.
 */
export function speakPiper(
  text: string,
  voice: string,
  onProgress?: (fraction: number) => void,
): Promise<{ audio: Float32Array; sampling_rate: number }> {
  return worker.run('speakWithPiper', { text, voice }, { onProgress });
}

/** Gives back the memory of the voices, half a gigabyte after a long text. The next one loads its model anew. */
export function endVoices(): void {
  worker.end();
}

/** Text as phonemes, for a language as espeak-ng calls it. */
export function phonemesOf(text: string, code: string): Promise<string> {
  return worker.run('phonemize', { text, code });
}
