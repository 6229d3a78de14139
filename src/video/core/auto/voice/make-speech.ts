/** Speaks a whole text, sentence by sentence. */
import type { CaptionCue } from '../../types';
import { ttsChunks } from './speech-text';
import { engineOf, speakSentence } from './voices';

export interface TtsResult {
  /** One channel. */
  pcm: Float32Array;
  sr: number;
  /** What is said when, in seconds. */
  parts: CaptionCue[];
}

/** Seconds between sentences. */
const GAP = 0.18;
const USUAL_RATE = 24_000;
const SILENCE = 0.004;
/** What is kept of the silence before and after each sentence. */
const BEFORE = 0.03;
const AFTER = 0.08;

/** What is said, with a moment before and after it. */
export function withoutSilence(audio: Float32Array, rate: number): Float32Array {
  const isHeard = (sample: number) => Math.abs(sample) >= SILENCE;
  const first = audio.findIndex(isHeard);
  if (first < 0) return audio.subarray(0, 0);
  const last = audio.findLastIndex(isHeard);
  const from = Math.max(0, first - Math.round(BEFORE * rate));
  return audio.subarray(from, last + 1 + Math.round(AFTER * rate));
}

/** `onProgress` hears how much is done and what was said last, and may throw to stop the work. */
export async function ttsMake(
  text: string,
  voice: string,
  speed = 1,
  onProgress: (fraction: number, said: string) => void = () => {},
): Promise<TtsResult> {
  await engineOf(voice).load?.();
  const chunks = ttsChunks(text);
  const spoken: Float32Array[] = [];
  const parts: CaptionCue[] = [];
  let sr = USUAL_RATE;
  let time = 0;
  for (const [i, chunk] of chunks.entries()) {
    const { audio, sampling_rate } = await speakSentence(chunk, voice, speed);
    sr = sampling_rate;
    const said = withoutSilence(audio, sr);
    spoken.push(said);
    parts.push({ text: chunk, start: time, dur: said.length / sr });
    time += said.length / sr + GAP;
    onProgress((i + 1) / chunks.length, chunk);
  }
  const pcm = new Float32Array(Math.max(1, Math.round(time * sr)));
  for (const [i, said] of spoken.entries()) pcm.set(said, Math.round(parts[i]!.start * sr));
  return { pcm, sr, parts };
}
