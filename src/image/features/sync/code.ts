/** The code that names a space for designs on the site's server, and is the only key to it. */
import { sha256Text } from '../../../shell';

/** No 0, 1, i, l and o, which people mistake for each other. */
const LETTERS = 'abcdefghjkmnpqrstuvwxyz23456789';
const LENGTH = 24;

export function makeSyncCode(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(LENGTH));
  return Array.from(bytes, (byte) => LETTERS[byte % LETTERS.length]).join('');
}

/** In groups, as it is shown. */
export const formatSyncCode = (code: string): string => code.match(/.{1,4}/g)?.join('-') ?? '';

/** As somebody typed it from another screen. */
export const readTypedCode = (text: string): string => text.toLowerCase().replace(/[^a-z\d]/g, '');

const SETTING = 'velmoran.sync';

/** The code of this device; empty while sync is off. */
export function syncCode(): string {
  try {
    return localStorage.getItem(SETTING) ?? '';
  } catch {
    return '';
  }
}

/** Tells whether the browser keeps it. Sync is off without one. */
export function setSyncCode(code: string): boolean {
  try {
    if (code) localStorage.setItem(SETTING, code);
    else localStorage.removeItem(SETTING);
    return syncCode() === code;
  } catch {
    return false;
  }
}

/** Tells by which code a design was synced, without giving it away. */
export async function codeMark(code: string): Promise<string> {
  return (await sha256Text(code)).slice(0, 12);
}
