/** Telling speech from music by its pauses and its bass. */
import type { PlanarAudio } from '../../../audio/dsp';
import { frameLevels } from '../auto/cuts/speech-levels';
import { decodeAudioRange } from '../media/sound/sound-range';
import type { MediaRecord } from '../types';

const LEVELS = 40;
/** Far below the loudness around it, in decibels. */
const GAP = 10;
/** Says nothing. */
const SILENCE = -60;
/** Between words and syllables a voice is that quiet for at least this part of the time. */
const VOICE_GAPS = 0.15;
/** So is music with a hard beat, but more than this part of its power lies in the bass. */
const VOICE_BASS = 0.15;
/** Averages over one wave of this leave the bass. */
const BASS_HERTZ = 200;

function bassOf([ch]: PlanarAudio['ch'], sr: number): number {
  const size = Math.round(sr / BASS_HERTZ);
  let [bass, all] = [0, 0];
  for (let from = 0; from + size <= ch.length; from += size) {
    let sum = 0;
    for (let i = from; i < from + size; i++) {
      sum += ch[i]!;
      all += ch[i]! ** 2;
    }
    bass += sum ** 2 / size;
  }
  return bass / (all || 1);
}

function isSpeech({ ch, sr }: PlanarAudio): boolean {
  const levels = frameLevels(ch, sr, LEVELS);
  let [quiet, all] = [0, 0];
  for (let from = 0; from + LEVELS <= levels.length; from += LEVELS) {
    const second = levels.subarray(from, from + LEVELS);
    const mean = 10 * Math.log10(second.reduce((sum, level) => sum + 10 ** (level / 10), 0) / LEVELS);
    if (mean < SILENCE) continue;
    all += LEVELS;
    quiet += second.filter((level) => level < mean - GAP).length;
  }
  return all > 0 && quiet / all >= VOICE_GAPS && bassOf(ch, sr) < VOICE_BASS;
}

/** So much of a file is listened to. */
const HEARD_SECONDS = 60;

export async function soundsLikeSpeech(media: MediaRecord): Promise<boolean> {
  const heard = await decodeAudioRange(media, 0, Math.min(media.duration, HEARD_SECONDS));
  return heard !== null && isSpeech(heard);
}
