/** Recordings, songs and films, as the sound tools take them. */
import { aboutCut, type DecodedAudio, decodeAudioFile } from '../../audio/dsp';
import { Failure, showToast } from '../../shell';

export const QT_SOUND_ACCEPT = 'audio/*,video/*,.mp3,.wav,.m4a,.aac,.ogg,.opus,.flac,.webm,.mp4,.mov,.mkv';

/** Fails with "nosound" when there is nothing to hear; says so itself when the end of the file is missing. */
export async function decodeToolSound(file: File, signal?: AbortSignal): Promise<DecodedAudio> {
  const sound = await decodeAudioFile(file, { signal });
  if (!sound.ch[0]?.length) throw new Failure('nosound');
  if (sound.isCut) showToast(aboutCut([file]), 'warn');
  return sound;
}

export const secondsOf = ({ ch, sr }: Pick<DecodedAudio, 'ch' | 'sr'>) => (ch[0]?.length ?? 0) / sr;
