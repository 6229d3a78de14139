/** What somebody has laid on the sound lanes before a video edits itself: music of their own, or a voice. */
import {
  type ItemId,
  itemDur,
  mainTrackEnd,
  mediaOf,
  type SoundItem,
  trackSwitch,
  type VideoDocument,
} from '../../../video/core';
import { mainTrackHasSound } from '../../listening';

/** What is shorter, and fills less than half of the video, is an effect. */
const SHORTEST_MUSIC = 10;
/** The same of a voice, where nobody speaks in the clips. */
const SHORTEST_VOICE = 3;

const isOff = ({ volume, lane }: SoundItem, { tracks }: VideoDocument) =>
  volume === 0 || tracks[trackSwitch('mute', 'audio', lane)];

/**
 * The music of the user's own. Narrators whose files don't say so are marked as voices, so that music steps back for them.
 */
export function hearLanes(project: VideoDocument): ReadonlySet<ItemId> {
  const least = Math.min(SHORTEST_MUSIC, mainTrackEnd(project) / 2);
  const leastOfVoice = mainTrackHasSound(project) ? least : Math.min(SHORTEST_VOICE, least);
  const music = new Set<ItemId>();
  for (const sound of project.audio) {
    if (sound.voice || sound.sfx || sound.autoMusic || sound.link !== undefined) continue;
    if (itemDur(sound) < leastOfVoice || isOff(sound, project)) continue;
    // The film's own sound may have come back with music in it.
    if (mediaOf(sound, project)?.speaks) sound.voice = !sound.inStep;
    else if (itemDur(sound) >= least) music.add(sound.id);
  }
  return music;
}
