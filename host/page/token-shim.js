// @ts-check
// Runs in the site's own pages of the desktop program: their requests for Google tokens are answered through the
// user's browser, since Google allows no consent screen inside a program's window.

(() => {
  /** @typedef {{ scope?: string, hint?: string, callback?: (answer: unknown) => void, error_callback?: (error: unknown) => void }} TokenConfig */
  const page = /** @type {Record<string, any>} */ (/** @type {unknown} */ (globalThis));
  if (!page.velmoranDesktop || page.__wzDesktopShim) return;
  page.__wzDesktopShim = true;

  const mark = () => document.documentElement?.classList.add('wz-desktop');
  mark();
  addEventListener('DOMContentLoaded', mark);

  /** @param {TokenConfig} config */
  const initTokenClient = (config) => {
    const client = {
      callback: config.callback,
      /** @param {{ scope?: string, hint?: string }} [overrides] */
      async requestAccessToken(overrides = {}) {
        const scope = overrides.scope ?? config.scope;
        const hint = overrides.hint ?? config.hint ?? '';
        const tell = () => client.callback ?? config.callback;
        let token;
        try {
          token = await page.velmoranDesktop.googleToken({ scope, hint });
        } catch (error) {
          const message = error instanceof Error ? error.message : String(error);
          const type = /cancel|timeout/.test(message) ? 'popup_closed' : 'popup_failed_to_open';
          if (config.error_callback) config.error_callback({ type, message });
          else tell()?.({ error: type, error_description: message });
          return;
        }
        tell()?.(token);
      },
    };
    return client;
  };

  // The library that asks for tokens is loaded on first use, and nothing tells when.
  const patch = () => {
    const oauth2 = page.google?.accounts?.oauth2;
    if (!oauth2 || oauth2.__wzDesktop) return;
    oauth2.__wzDesktop = true;
    oauth2.initTokenClient = initTokenClient;
  };
  patch();
  setInterval(patch, 250);
})();
