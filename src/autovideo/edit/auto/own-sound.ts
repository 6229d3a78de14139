/** What somebody has laid on the sound lanes before a video edits itself: music of their own, or a voice. */
import {
  frameLevels,
  type ItemId,
  itemDur,
  mainTrackEnd,
  renderClipSound,
  type SoundItem,
  trackSwitch,
  type VideoDocument,
} from '../../../video/core';
import { mainTrackHasSound } from '../../listening';

const LEVELS = 40;
/** So much is listened to. */
const HEARD_SECONDS = 60;
/** Far below the loudness around it, in decibels. */
const GAP = 10;
/** Says nothing. */
const SILENCE = -60;
/** Between words and syllables a voice is that quiet for a third of the time, music hardly ever. */
const VOICE_GAPS = 0.3;

/** Whether a sound is speech alone, by its levels, `LEVELS` a second. */
function soundsLikeSpeech(levels: Float32Array): boolean {
  let [quiet, all] = [0, 0];
  for (let from = 0; from + LEVELS <= levels.length; from += LEVELS) {
    const second = levels.subarray(from, from + LEVELS);
    const mean = 10 * Math.log10(second.reduce((sum, level) => sum + 10 ** (level / 10), 0) / LEVELS);
    if (mean < SILENCE) continue;
    all += LEVELS;
    quiet += second.filter((level) => level < mean - GAP).length;
  }
  return all > 0 && quiet / all >= VOICE_GAPS;
}

/** What is shorter, and fills less than half of the video, is an effect. */
const SHORTEST_MUSIC = 10;
/** The same of a voice, where nobody speaks in the clips. */
const SHORTEST_VOICE = 3;

const isOff = ({ volume, lane }: SoundItem, { tracks }: VideoDocument) =>
  volume === 0 || tracks[trackSwitch('mute', 'audio', lane)];

/**
 * The music of the user's own. Narrators whose files don't say so are marked as voices, so that music steps back for them.
 */
export async function hearLanes(project: VideoDocument, signal: AbortSignal): Promise<ReadonlySet<ItemId>> {
  const least = Math.min(SHORTEST_MUSIC, mainTrackEnd(project) / 2);
  const leastOfVoice = mainTrackHasSound(project) ? least : Math.min(SHORTEST_VOICE, least);
  const music = new Set<ItemId>();
  for (const sound of project.audio) {
    if (sound.voice || sound.sfx || sound.autoMusic || sound.link !== undefined) continue;
    if (itemDur(sound) < leastOfVoice || isOff(sound, project)) continue;
    const heard = await renderClipSound(sound, { from: 0, to: HEARD_SECONDS }, project).catch(() => null);
    signal.throwIfAborted();
    if (heard && soundsLikeSpeech(frameLevels(heard.ch, heard.sr, LEVELS))) sound.voice = true;
    else if (itemDur(sound) >= least) music.add(sound.id);
  }
  return music;
}
