/** Which addresses belong to the program, and what its pages may do. */
import { HOST, PRODUCT } from './settings';

/** Its sign-in window reports back to the page, so it has to stay inside the program. */
const SIGN_IN_SITE = 'tiktok.com';

const PERMISSIONS: ReadonlySet<string> = new Set([
  'media',
  'clipboard-read',
  'clipboard-sanitized-write',
  'fullscreen',
  'notifications',
  'pointerLock',
  'fileSystem',
  'window-management',
  'display-capture',
  'midi',
  'midiSysex',
  'speaker-selection',
]);

function parse(address: string): URL | null {
  return URL.canParse(address) ? new URL(address) : null;
}

export function isOurs(address: string): boolean {
  const url = parse(address);
  return url?.protocol === 'https:' && (url.host === HOST || url.host === `www.${HOST}`);
}

export function popupAllowed(address: string): boolean {
  const host = parse(address)?.hostname ?? '';
  return host === SIGN_IN_SITE || host.endsWith(`.${SIGN_IN_SITE}`) || isOurs(address);
}

/** What happens to an address: it opens in the program, in the default browser, or not at all. */
export type Way = 'inside' | 'outside' | 'refuse';

function outsideOrNot(address: string, schemes: readonly string[]): Way {
  return schemes.includes(parse(address)?.protocol ?? '') ? 'outside' : 'refuse';
}

/** A window that a page wants to open. A popup may open windows only outside. */
export function popupWay(address: string, fromPopup: boolean): Way {
  if (fromPopup) return outsideOrNot(address, ['http:', 'https:']);
  if (address === 'about:blank' || address === '' || address.startsWith('blob:') || popupAllowed(address))
    return 'inside';
  return outsideOrNot(address, ['http:', 'https:', 'mailto:']);
}

/** An address that the main window is about to show. */
export function navigationWay(address: string): Way {
  if (isOurs(address) || address.startsWith('blob:')) return 'inside';
  return outsideOrNot(address, ['http:', 'https:', 'mailto:']);
}

/** Whether a page may have a permission; asked for requests and for checks alike. */
export function permissionGranted(permission: string, pageAddress: string): boolean {
  return isOurs(pageAddress) && PERMISSIONS.has(permission);
}

export function windowTitle(pageTitle: string): string {
  if (!pageTitle) return PRODUCT;
  return pageTitle.toLowerCase().includes(PRODUCT.toLowerCase()) ? pageTitle : `${pageTitle} · ${PRODUCT}`;
}

/** The agent of a plain browser: without the words that the runtime and the program add to it. */
export function plainUserAgent(agent: string, runtime: string): string {
  return agent.replace(new RegExp(`\\s+(?:${runtime}|${PRODUCT})/\\S+`, 'gi'), '');
}

export function isWebAddress(address: string): boolean {
  return /^https?:\/\//.test(address);
}
