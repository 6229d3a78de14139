/** A sound that was chosen from the library goes onto the timeline. */
import { encodeWav, type SoundChoice, soundLibrary } from '../../../audio/dsp';
import { cleanFileName, formatTime, showToast, withBusy, yieldToEventLoop } from '../../../shell';
import {
  edit,
  freeLane,
  importMedia,
  type MediaRecord,
  nextItemId,
  normItem,
  type SoundItem,
  UNDO_ACTION,
  VX,
  vDuration,
  vPause,
  vSelect,
} from '../../core';
import { addMusicCredit, tellOfCredit } from './credits';

type Kind = 'music' | 'sfx';

/** Shorter videos have just begun: more will come for the music to lie under. */
const BEGUN = 1;

/** Music begins with the video, ends with it and steps back for voices; effects come in at the playhead. */
export function placeSound(
  { id: mediaId, duration }: Pick<MediaRecord, 'id' | 'duration'>,
  kind: Kind,
): SoundItem {
  const isMusic = kind === 'music';
  const start = isMusic && VX.audio.length === 0 ? 0 : VX.time;
  const end = vDuration();
  const left = Math.max(1, end - start);
  const out = isMusic && end > BEGUN ? Math.min(duration, left) : duration;
  return normItem(
    {
      id: nextItemId(),
      mediaId,
      start,
      in: 0,
      out,
      lane: freeLane('audio', start, start + out),
      volume: isMusic ? 0.5 : 0.9,
      fadeOut: isMusic ? 1.5 : 0,
      duck: isMusic && VX.v1.length > 0,
    },
    'audio',
  );
}

const addSound: SoundChoice['onAdd'] = async (sound, name, kind, file, credit) => {
  try {
    const media = await withBusy('Adding sound', async () => {
      await yieldToEventLoop();
      const type = 'audio/wav';
      return importMedia(
        file ?? new File([encodeWav(sound.ch, sound.sr, 16)], `${cleanFileName(name)}.wav`, { type }),
      );
    });
    VX.media.set(media.id, media);
    const item = placeSound(media, kind);
    edit(() => {
      VX.audio.push(item);
      addMusicCredit(credit);
      vSelect({ kind: 'audio', id: item.id });
    });
    const where = kind === 'sfx' ? ` at ${formatTime(item.start, 1)}` : '';
    const ducks = item.duck ? '. It gets quieter while people talk.' : '';
    if (credit) tellOfCredit(credit);
    else showToast(`“${name}” added${where}${ducks}`, '', UNDO_ACTION);
  } catch {
    showToast("Couldn't add the sound.", 'warn');
  }
};

/** Opens the free sounds and music; the chosen one is added to the video. */
export function vSounds(tab: SoundChoice['tab'] = 'sfx'): void {
  vPause();
  soundLibrary({ tab, onAdd: addSound });
}
