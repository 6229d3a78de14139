/** Where the product lives, and what a build can set about it. */

const set: Partial<Record<string, string>> = import.meta.env ?? {};
const list = (name: string) => set[name]?.split(/[\s,]+/).filter(Boolean);

/** The site's own host. The editor reports errors and installs its background script only there. */
export const SITE_HOST = set['VITE_SITE_HOST'] ?? 'velmoran.example';
export const SITE_NAME = 'Velmoran';
/** Where "/api/…" is answered; the page's own site unless a build names another one. */
export const SERVICES = (set['VITE_SERVICES'] ?? '').replace(/\/$/, '');
/** A catalogue of web fonts: it answers `?family=Open+Sans:wght@700` with a stylesheet. */
export const FONT_CATALOGUE = set['VITE_FONTS'] ?? `${SERVICES}/api/fonts/css2`;
/** Tells which families the catalogue has: it answers `/v1/fonts?type=google`. */
export const FONT_INDEX = set['VITE_FONT_INDEX'] ?? `${SERVICES}/api/fonts`;
/** Icons and emoji by words: it answers `/search?query=…` and `/<set>/<name>.svg`. */
export const ICON_SERVICE = set['VITE_ICONS'] ?? `${SERVICES}/api/icons`;
/** Where people chip in. */
export const SUPPORT_URL = set['VITE_SUPPORT_URL'] ?? '/support';
/** A free catalogue of public-domain pictures and sounds, which the editor asks itself. */
export const OPENVERSE = set['VITE_OPENVERSE'] ?? 'https://api.openverse.org/v1';
/** What it finds counts only when the file lies with one of these. */
export const OPENVERSE_PHOTO_HOSTS: readonly string[] = list('VITE_PHOTO_HOSTS') ?? [
  'live.staticflickr.com',
  'upload.wikimedia.org',
  'images.rawpixel.com',
  'cdn.stocksnap.io',
  'cdn.freesound.org',
];
export const OPENVERSE_SOUND_HOST = set['VITE_SOUND_HOST'] ?? 'cdn.freesound.org';
export const OPENVERSE_MUSIC_HOSTS: readonly string[] = list('VITE_MUSIC_HOSTS') ?? [
  'jamendo.com',
  'freesound.org',
];
/** Who is named for the songs that the site itself offers. */
export const MUSIC_COMPOSER = {
  name: set['VITE_COMPOSER'] ?? SITE_NAME,
  page: set['VITE_COMPOSER_PAGE'] ?? '/credits',
};
/** Where Google's services answer. */
export const GOOGLE_APIS = set['VITE_GOOGLE_APIS'] ?? 'https://www.googleapis.com';
/** The right to files that this app makes or the user chooses for it, and to no others. */
export const DRIVE_SCOPE = 'https://www.googleapis.com/auth/drive.file';
/** Where TikTok signs people in and shows their videos. */
export const TIKTOK = set['VITE_TIKTOK'] ?? 'https://www.tiktok.com';
/** Apps of other companies; without its key, each is left out. */
export const CLOUD_KEYS = {
  googleApiKey: set['VITE_GOOGLE_API_KEY'] ?? '',
  googleClientId: set['VITE_GOOGLE_CLIENT_ID'] ?? '',
  dropboxAppKey: set['VITE_DROPBOX_APP_KEY'] ?? '',
  /** Google has approved uploads to YouTube from this site. */
  ytReady: set['VITE_YOUTUBE_READY'] === '1',
  ttKey: set['VITE_TIKTOK_KEY'] ?? '',
  ttReady: set['VITE_TIKTOK_READY'] === '1',
};
/** The name on the window under which an embedding program offers its capabilities. */
export const HOST_OBJECT = set['VITE_HOST_OBJECT'] ?? 'embeddingHost';

/** Whether a host is one of those, or belongs to one. */
export function isHostOf(host: string, hosts: readonly string[]): boolean {
  return hosts.some((known) => host === known || host.endsWith(`.${known}`));
}

export function isSiteHost(host = location.hostname): boolean {
  return isHostOf(host, [SITE_HOST]);
}

/** An address out of a service's answer, whole, when it is secure or the site's own; else empty. */
export function safeAddress(given: string): string {
  const own = new URL(SERVICES || '/', location.href);
  const address = given ? URL.parse(given, own) : null;
  return address?.protocol === 'https:' || address?.origin === own.origin ? address.href : '';
}
