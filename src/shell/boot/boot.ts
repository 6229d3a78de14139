/** What must hold before any room is installed: how the browser differs from what the editors expect. */
import { isSiteHost, listen } from '../../base';
import { canvasFilterPolyfill } from './canvas-filters';

/** Phones would otherwise show every playing video full screen. */
function playVideosInline(): void {
  const create = document.createElement;
  document.createElement = function (this: Document, ...args: Parameters<typeof create>) {
    const element = create.apply(this, args);
    if (element instanceof HTMLVideoElement) {
      element.playsInline = true;
      element.setAttribute('playsinline', '');
    }
    return element;
  } as typeof create;
}

/** Where pictures can't be saved as WebP, the browser silently gives a PNG. */
function canEncodeWebp(): boolean {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 2;
  try {
    return canvas.toDataURL('image/webp').startsWith('data:image/webp');
  } catch {
    return false;
  }
}

/** The background script takes what other apps share to the installed site. */
function registerBackgroundScript(): void {
  if (!isSiteHost() || !('serviceWorker' in navigator)) return;
  const register = () => void navigator.serviceWorker.register('/sw.js').catch(() => {});
  if (document.readyState === 'complete') register();
  else listen(window, 'load', register, { once: true });
}

export function installBoot(): void {
  playVideosInline();
  Object.assign(globalThis, { __canWebp: canEncodeWebp() });
  canvasFilterPolyfill();
  registerBackgroundScript();
}
