/** Who reads the speech in videos that make themselves, and whether there is any. */
import {
  DEVICE_MODELS,
  type SpeechModel,
  speechChoice,
  type TimedWord,
  type TranscribeOptions,
  transcribe,
  transcribeCloud,
} from '../audio/dsp';
import { mediaOf, type VideoDocument, VX } from '../video/core';

/** As the user last chose it. Until they have, no sound leaves the device. */
export const listeningModel = (): SpeechModel => speechChoice() ?? DEVICE_MODELS.base;

/** Whether the main track has a film that can be heard. */
export function mainTrackHasSound(project: VideoDocument = VX): boolean {
  return project.v1.some((clip) => {
    const media = mediaOf(clip, project);
    return media?.kind === 'video' && media.hasAudio && !clip.mute;
  });
}

/**
 * The words in one channel at 16,000 samples a second. Fails when the cloud gives no answer: for what can do without them,
 * nobody should wait for a model.
 */
export function wordsSaid(
  samples: Float32Array,
  model: SpeechModel,
  signal: AbortSignal,
  { lang = '', onProg }: Pick<TranscribeOptions, 'lang' | 'onProg'> = {},
): Promise<TimedWord[]> {
  return model === 'cloud'
    ? transcribeCloud(samples, lang, onProg, signal)
    : transcribe(samples, { lang, model, onProg, signal });
}
