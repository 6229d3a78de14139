/** What this room asks of rooms above it. A control that needs one shows only once it is provided. */
import { operation } from '../../shell';
import type { NamedAudio, PlanarAudio } from './types';

export { openLinkDialog } from '../../shell';

/** Adds sounds to the multitrack, a track each, and shows it. The one with `voice` is what auto-duck listens to. */
export const sendToMixer =
  operation<(tracks: readonly (NamedAudio & { voice?: boolean })[]) => Promise<void>>('sendToMixer');

/** Free music, sound effects, and what the user has saved. */
export type SoundTab = 'music' | 'sfx' | 'mine';

export interface SoundChoice {
  /** What shows first. */
  tab: SoundTab;
  /** Opens the large library with this title and these tabs, instead of the small dialog of sounds. */
  library?: { title: string; tabs: readonly SoundTab[] };
  /**
   * Gets the chosen sound when it is there, with the file that it came from if there was one, and with what must be written
   * under a work that uses it.
   */
  onAdd(sound: PlanarAudio, name: string, kind: 'music' | 'sfx', file?: File, credit?: string): void;
}

/** Lets the user choose from the free sounds and music. */
export const soundLibrary = operation<(choice: SoundChoice) => void>('soundLibrary');
