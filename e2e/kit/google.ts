/** Sends what a page asks of Google to the test server, which stands in for it. */
import type { BrowserContext, Page } from '@playwright/test';

export async function useGoogle(target: BrowserContext | Page, baseURL: string): Promise<void> {
  await target.route(/^https:\/\/(?:accounts\.google\.com|www\.googleapis\.com)\//, async (route) => {
    const { pathname, search } = new URL(route.request().url());
    const response = await route.fetch({ url: `${baseURL}/api/google${pathname}${search}`, maxRedirects: 0 });
    await route.fulfill({ response });
  });
  await target.addInitScript(() => {
    addEventListener('DOMContentLoaded', () => {
      const hook = (globalThis as unknown as { __velmoranCloud?: { CLOUD_KEYS: object } }).__velmoranCloud;
      Object.assign(hook?.CLOUD_KEYS ?? {}, { googleClientId: 'test' });
    });
  });
}

/** Takes the place of Google's script: its button signs in whom `localStorage['google-account']` names. */
const SIGN_IN = `google = { ...globalThis.google, accounts: { oauth2: {
  initTokenClient: ({ scope, callback }) => ({
    requestAccessToken: () => callback({ access_token: 'a&b=c', expires_in: 3599, scope }),
  }),
}, ...globalThis.google?.accounts, id: {
  initialize(settings) { this.settings = settings; },
  renderButton(into) {
    const button = document.createElement('button');
    button.textContent = 'Continue with Google';
    button.onclick = async () => {
      const who = localStorage.getItem('google-account') || 'someone';
      const answer = await fetch('https://accounts.google.com/token?who=' + encodeURIComponent(who));
      this.settings.callback({ credential: await answer.text() });
    };
    into.append(button);
  },
  disableAutoSelect() {},
} } };`;

/** Lets people sign in to a site that believes this issuer. */
export async function useGoogleSignIn(
  target: BrowserContext | Page,
  issuer: { token(who: string): Promise<string> },
): Promise<void> {
  await target.route('https://accounts.google.com/**', async (route) => {
    const { pathname, searchParams } = new URL(route.request().url());
    const isScript = pathname === '/gsi/client';
    await route.fulfill({
      body: isScript ? SIGN_IN : await issuer.token(searchParams.get('who') ?? ''),
      contentType: isScript ? 'text/javascript' : 'text/plain',
      headers: { 'Access-Control-Allow-Origin': '*' },
    });
  });
}
