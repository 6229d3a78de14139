/** What whoever runs the server can set, by environment variables. */
import { OPENVERSE_MUSIC_HOSTS, OPENVERSE_PHOTO_HOSTS, OPENVERSE_SOUND_HOST } from '../src/base/site';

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
  return [...OPENVERSE_PHOTO_HOSTS, OPENVERSE_SOUND_HOST, ...OPENVERSE_MUSIC_HOSTS];
}

/** How many bytes the designs of one sync code may take. */
export const syncSpace = () => Number(process.env['VELMORAN_SYNC_BYTES'] ?? 2_000_000_000);

/** Where others reach this server: a program in front of it does https. Without it, only this computer gets in. */
export function siteAddress(): URL | null {
  const set = process.env['VELMORAN_ADDRESS'];
  return set ? new URL(set) : null;
}

/** Then cookies must never travel unencrypted. */
export const isSecure = () => siteAddress()?.protocol === 'https:';

/** How many bytes all that comes from visitors may take together. */
export const diskSpace = () => Number(process.env['VELMORAN_DISK_BYTES'] ?? 20_000_000_000);

/** People sign in with Google, by the owner's client id there. Without one, the site has no accounts. */
export function googleAccounts() {
  const { VELMORAN_GOOGLE_CLIENT_ID, VELMORAN_GOOGLE_KEYS_URL } = process.env;
  return {
    clientId: VELMORAN_GOOGLE_CLIENT_ID ?? '',
    /** Where the issuer of the tokens publishes its keys. */
    keysAddress: VELMORAN_GOOGLE_KEYS_URL || 'https://www.googleapis.com/oauth2/v3/certs',
  };
}
