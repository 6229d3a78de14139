/** The rooms, and what the chat keeps on this device, as plain text. */
import { readPlainSetting, writePlainSetting } from '../../base';

export const ROOMS: readonly (readonly [id: string, label: string])[] = [
  ['general', 'General'],
  ['video', 'Video'],
  ['audio', 'Audio & music'],
  ['design', 'Images & design'],
  ['help', 'Help'],
  ['nl', 'Nederlands'],
  ['de', 'Deutsch'],
  ['es', 'Español'],
  ['fr', 'Français'],
  ['pt', 'Português'],
  ['it', 'Italiano'],
];

type Setting = 'room' | 'name' | 'open' | 'auto';

export const readKept = (setting: Setting) => readPlainSetting(`wzchat.${setting}`);
export const keep = (setting: Setting, value: string) => writePlainSetting(`wzchat.${setting}`, value);

/** Where somebody was last, else the room of the page's language. */
export function firstRoom(pageLanguage: string): string {
  const isRoom = (id: string) => ROOMS.some(([known]) => known === id);
  const kept = readKept('room');
  if (isRoom(kept)) return kept;
  return isRoom(pageLanguage) ? pageLanguage : 'general';
}
