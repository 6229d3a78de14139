/** The large library for whoever wants sound, not a file. */
import { decodeAudioFile, type PlanarAudio, type SoundChoice, soundLibrary } from '../../audio/dsp';
import { Failure, showFailure, withBusy } from '../../shell';
import type { SoundKind } from '../made';
import { openLibraryDialog } from './library-dialog';

/** Whatever lasts longer is taken for music. */
const MUSIC_SECONDS = 45;

export const COULD_NOT_OPEN = "Couldn't open that sound.";

export interface OpenedSound {
  sound: PlanarAudio;
  name: string;
  kind: SoundKind;
  file?: File;
}

export async function openSound(file: File, kind?: SoundKind): Promise<OpenedSound> {
  const sound = await decodeAudioFile(file);
  const length = sound.ch[0]?.length ?? 0;
  if (length === 0) throw new Failure('unsupported');
  const name = file.name.replace(/\.[^.]*$/, '');
  return { sound, name, kind: kind ?? (length / sound.sr > MUSIC_SECONDS ? 'music' : 'sfx'), file };
}

export function openSoundLibrary({ tab, onAdd }: SoundChoice): void {
  openLibraryDialog({
    tab,
    title: 'Music and sound effects',
    tabs: ['music', 'sfx', 'mine'],
    aside: { label: 'Quick effects and free music', open: (next = tab) => soundLibrary({ tab: next, onAdd }) },
    async onPick(picked, found, credit) {
      try {
        const { sound, name, kind, file } = await withBusy(
          'Opening sound',
          () => openSound(picked, found?.kind0 || undefined),
          { after: 300 },
        );
        onAdd(sound, name, kind, file, credit);
      } catch (error) {
        showFailure(error, COULD_NOT_OPEN);
      }
    },
  });
}
