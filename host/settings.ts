/** Where the product lives, and what a build of the program can set. */

/** The site's host name. */
export const HOST = process.env['VELMORAN_HOST'] ?? 'velmoran.example';
export const ORIGIN = `https://${HOST}`;
export const PRODUCT = 'Velmoran';
export const SCHEME = 'velmoran';
/** How the operating system tells the program's windows from others. */
export const APP_ID = 'example.velmoran.desktop';
export const BACKGROUND = '#0f1216';

/**
 * Whose signature newer versions must carry on Windows: the name in the certificate. Without one, they are only checked
 * against what the site says of them. On macOS the system asks for the same signer by itself.
 */
export const PUBLISHER = process.env['VELMORAN_PUBLISHER'];

/** Lies beside the packaged program's own file, and says where newer versions are. */
export const UPDATE_SETTINGS = 'updates.json';

/** For tests only: the site's network requests go to this address instead. */
export function upstream(): string {
  return (process.env['VELMORAN_UPSTREAM'] ?? '').replace(/\/$/, '');
}
