/** What is said in the video. */
import { type SpeechModel, type TimedWord, transcribe } from '../../../audio/dsp';
import { freeMemory } from '../../../shell';
import { isFilmSound } from '../items';
import { vMixAudio } from '../operations';
import { vDuration } from '../time';
import type { VideoDocument } from '../types';
import { VX } from '../vx';

const SPEECH_RATE = 16_000;
/** An hour of sound is too much to be mixed at once. */
const PART_SECONDS = 60;

export interface ListenOptions {
  onProgress?: (fraction: number, text: string) => void;
  signal?: AbortSignal;
  /** Another document than the open one: a copy with other volumes, say, or a single clip. */
  project?: VideoDocument;
}

/**
 * The project's sound in one channel, 16,000 samples a second, as speech is recognised; none for an empty project.
 * Without the sound lanes it is that of the clips alone, wherever it lies: music would only confuse the listener.
 */
export async function mixPcm16k(
  withLanes = false,
  { onProgress, signal, project = VX }: ListenOptions = {},
): Promise<Float32Array | null> {
  // As it is now, whatever is edited meanwhile.
  const audio = withLanes ? project.audio : project.audio.filter(isFilmSound);
  const heard = { ...project, audio };
  const length = vDuration(heard);
  if (length === 0) return null;
  const samples = new Float32Array(Math.max(1, Math.ceil(length * SPEECH_RATE)));
  for (let from = 0; from < length; from += PART_SECONDS) {
    signal?.throwIfAborted();
    const to = Math.min(length, from + PART_SECONDS);
    const [left, right] = await vMixAudio(SPEECH_RATE, undefined, from, to, heard);
    const offset = from * SPEECH_RATE;
    const count = Math.min(left.length, samples.length - offset);
    for (let i = 0; i < count; i++) samples[offset + i] = (left[i]! + right[i]!) / 2;
    onProgress?.(to / length, 'Preparing the sound…');
  }
  signal?.throwIfAborted();
  return samples;
}

/** Why nothing was heard, as far as that can be told. */
export function noSpeechText(project: VideoDocument = VX): string {
  const hasOtherSounds = !project.audio.every(isFilmSound);
  return hasOtherSounds
    ? 'No speech was found in the clips. What lies on the sound tracks isn’t listened to.'
    : 'No speech was found.';
}

/** How much of the whole the mixing takes. */
const MIXING = 0.08;

/**
 * The words that the clips say, in timeline seconds; none when there is nothing to hear. Any language when it is
 * empty. Fails with "cancel" when the signal stops it.
 */
export async function timelineWords(
  lang = '',
  model: SpeechModel = 'cloud',
  onProgress: (fraction: number, text: string) => void = () => {},
  { signal, project }: Omit<ListenOptions, 'onProgress'> = {},
): Promise<TimedWord[]> {
  const tell = (fraction: number, text: string) => {
    if (!signal?.aborted) onProgress(fraction, text);
  };
  const samples = await mixPcm16k(false, {
    signal,
    project,
    onProgress: (fraction, text) => tell(MIXING * fraction, text),
  });
  if (!samples) return [];
  const words = await transcribe(samples, {
    lang,
    model,
    signal,
    onProg: (fraction, text) => tell(MIXING + (1 - MIXING) * fraction, text),
  });
  signal?.throwIfAborted();
  // An hour takes 230 MB.
  freeMemory(samples);
  return words;
}
