/** The rooms, and what the chat keeps on this device, as plain text. */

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

export function readKept(setting: Setting): string {
  try {
    return localStorage.getItem(`wzchat.${setting}`) ?? '';
  } catch {
    return '';
  }
}

export function keep(setting: Setting, value: string): void {
  try {
    localStorage.setItem(`wzchat.${setting}`, value);
  } catch {
    // Then it holds for this page.
  }
}

/** Where somebody was last, else the room of the page's language. */
export function firstRoom(pageLanguage: string): string {
  const isRoom = (id: string) => ROOMS.some(([known]) => known === id);
  const kept = readKept('room');
  if (isRoom(kept)) return kept;
  return isRoom(pageLanguage) ? pageLanguage : 'general';
}
