/** What this room asks of rooms above it. A control that needs one shows only once it is provided. */
import { operation } from '../../shell';
import type { NamedAudio, PlanarAudio } from './types';

/** Where a sound or a picture that another editor sent came from: sent again, it takes the earlier one's place. */
export interface MediaOrigin {
  /** What it was, and of which project. */
  key: string;
  /** The editor. */
  src: string;
  name: string;
}

export interface SoundForMixer extends NamedAudio {
  /** What auto-duck listens to. */
  voice?: boolean;
  from?: MediaOrigin;
}

/** Adds sounds to the multitrack, a track each, and shows it. */
export const sendToMixer = operation<(tracks: readonly SoundForMixer[]) => Promise<void>>('sendToMixer');

/** Free music, sound effects, and what the user has saved. */
export type SoundTab = 'music' | 'sfx' | 'mine';

export interface SoundChoice {
  /** What shows first: effects, if nothing is said. */
  tab?: SoundTab;
  /**
   * Gets the chosen sound when it is there, with the file that it came from if there was one, and with what must be written
   * under a work that uses it.
   */
  onAdd(sound: PlanarAudio, name: string, kind: 'music' | 'sfx', file?: File, credit?: string): void;
}

/** What is told of a sound that comes with a credit. */
export const NEEDS_CREDIT = 'It needs a credit, which you find where you export.';

/** All credits of these sounds, each once: those of a file from My library may be several lines. */
export function allCredits(sounds: readonly object[]): string[] {
  const credits = sounds.flatMap((sound) =>
    'credits' in sound ? ((sound.credits as string[] | undefined) ?? []) : [],
  );
  return [...new Set(credits.flatMap((credit) => credit.split('\n')))].filter(Boolean);
}

/** Lets the user choose from the free sounds and music. */
export const soundLibrary = operation<(choice: SoundChoice) => void>('soundLibrary');
