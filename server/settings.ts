/** What whoever runs the server can set, by environment variables. */
import {
  OPENVERSE,
  OPENVERSE_MUSIC_HOSTS,
  OPENVERSE_PHOTO_HOSTS,
  OPENVERSE_SOUND_HOST,
} from '../src/base/site';

/** Says what to set instead, for whoever starts the server. */
export class WrongSetting extends Error {}

function bytes(name: string, otherwise: number): number {
  const set = process.env[name];
  const given = Number(set?.replaceAll('_', '') || otherwise);
  if (given >= 0) return given;
  throw new WrongSetting(`${name} is a number of bytes, such as 20000000000. "${set}" is none.`);
}

function address(name: string): URL | null {
  const set = process.env[name];
  if (!set) return null;
  const given = URL.canParse(set) ? new URL(set) : null;
  if (given && /^https?:$/.test(given.protocol)) return given;
  throw new WrongSetting(`${name} is a whole address, such as https://studio.example.org. "${set}" is none.`);
}

/** A wrong setting ends the start, where somebody reads why, and not a visitor's request. */
export function checkSettings(): void {
  for (const name of ['VELMORAN_AI_TEXT_URL', 'VELMORAN_AI_IMAGE_URL', 'VELMORAN_GOOGLE_KEYS_URL'])
    address(name);
  siteAddress();
  syncSpace();
  diskSpace();
}

/** A language model behind the chat interface that most of them offer; none without an address. */
export function textModel() {
  const { VELMORAN_AI_TEXT_URL, VELMORAN_AI_TEXT_MODEL, VELMORAN_AI_TEXT_KEY } = process.env;
  return { address: VELMORAN_AI_TEXT_URL, model: VELMORAN_AI_TEXT_MODEL, key: VELMORAN_AI_TEXT_KEY };
}

/** A model for pictures. The address is that of its "images", below which lie "generations" and "edits". */
export function imageModel() {
  const { VELMORAN_AI_IMAGE_URL, VELMORAN_AI_IMAGE_MODEL, VELMORAN_AI_IMAGE_KEY } = process.env;
  return { address: VELMORAN_AI_IMAGE_URL, model: VELMORAN_AI_IMAGE_MODEL, key: VELMORAN_AI_IMAGE_KEY };
}

/** Whose files `/api/file` hands on. */
export function fileHosts(): readonly string[] {
  const set = process.env['VELMORAN_FILE_HOSTS'];
  if (set !== undefined) return set.split(/[\s,]+/).filter(Boolean);
  return [
    new URL(OPENVERSE).hostname,
    ...OPENVERSE_PHOTO_HOSTS,
    OPENVERSE_SOUND_HOST,
    ...OPENVERSE_MUSIC_HOSTS,
  ];
}

/** How many bytes the designs of one sync code may take. */
export const syncSpace = () => bytes('VELMORAN_SYNC_BYTES', 2_000_000_000);

/** Where others reach this server: a program in front of it does https. Without it, only this computer gets in. */
export const siteAddress = () => address('VELMORAN_ADDRESS');

/** Then cookies must never travel unencrypted. */
export const isSecure = () => siteAddress()?.protocol === 'https:';

/** How many bytes all that comes from visitors may take together. */
export const diskSpace = () => bytes('VELMORAN_DISK_BYTES', 20_000_000_000);

/** People sign in with Google, by the owner's client id there. Without one, the site has no accounts. */
export function googleAccounts() {
  const { VELMORAN_GOOGLE_CLIENT_ID, VELMORAN_GOOGLE_KEYS_URL } = process.env;
  return {
    clientId: VELMORAN_GOOGLE_CLIENT_ID ?? '',
    /** Where the issuer of the tokens publishes its keys. */
    keysAddress: VELMORAN_GOOGLE_KEYS_URL || 'https://www.googleapis.com/oauth2/v3/certs',
  };
}
