/** Where the product lives, and what a build can set about it. */

const set: Partial<Record<string, string>> = import.meta.env ?? {};

/** The site's own host. The editor reports errors and installs its background script only there. */
export const SITE_HOST = set['VITE_SITE_HOST'] ?? 'velmoran.example';
export const SITE_NAME = 'Velmoran';
/** Where "/api/…" is answered; the page's own site unless a build names another one. */
export const SERVICES = (set['VITE_SERVICES'] ?? '').replace(/\/$/, '');
/** Where people chip in. */
export const SUPPORT_URL = set['VITE_SUPPORT_URL'] ?? `https://${SITE_HOST}/support`;
/** Apps of other companies through which files are chosen; without its key, each is left out. */
export const CLOUD_KEYS = {
  googleApiKey: set['VITE_GOOGLE_API_KEY'] ?? '',
  googleClientId: set['VITE_GOOGLE_CLIENT_ID'] ?? '',
  dropboxAppKey: set['VITE_DROPBOX_APP_KEY'] ?? '',
};
/** The name on the window under which an embedding program offers its capabilities. */
export const HOST_OBJECT = set['VITE_HOST_OBJECT'] ?? 'embeddingHost';

export function isSiteHost(host = location.hostname): boolean {
  return host === SITE_HOST || host.endsWith(`.${SITE_HOST}`);
}
