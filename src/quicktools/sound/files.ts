/** Recordings, songs and films, as the sound tools take them. */
import { aboutCut, type DecodedAudio, decodeAudioFile, type WorkOptions } from '../../audio/dsp';
import { openErrorText } from '../../audio/editor';
import { Failure, failureCode, isCancel, showToast, withBusy } from '../../shell';

export const QT_SOUND_ACCEPT = 'audio/*,video/*,.mp3,.wav,.m4a,.aac,.ogg,.opus,.flac,.webm,.mp4,.mov,.mkv';

/** Fails with "nosound" when there is nothing to hear; says so itself when the end of the file is missing. */
export async function decodeToolSound(file: File, options: WorkOptions): Promise<DecodedAudio> {
  const sound = await decodeAudioFile(file, options);
  if (!sound.ch[0]?.length) throw new Failure('nosound');
  if (sound.isCut) showToast(aboutCut([file]), 'warn');
  return sound;
}

/** What to tell of a file for which that failed. */
export async function toolSoundProblem(file: File, error: unknown): Promise<string> {
  return failureCode(error) === 'nosound' ? 'This file has no sound in it.' : openErrorText(file, error);
}

/** Shorter work isn't worth a word. */
const QUICK_MS = 300;

/** Shows how far a long file is; null when it was cancelled or can't be read, which the user has been told. */
export async function openToolSound(file: File): Promise<DecodedAudio | null> {
  try {
    return await withBusy(
      `Opening ${file.name}`,
      ({ progress }, signal) => decodeToolSound(file, { progress, signal }),
      { after: QUICK_MS, cancellable: true },
    );
  } catch (error) {
    if (!isCancel(error)) showToast(await toolSoundProblem(file, error), 'warn');
    return null;
  }
}

export const secondsOf = ({ ch, sr }: Pick<DecodedAudio, 'ch' | 'sr'>) => (ch[0]?.length ?? 0) / sr;
