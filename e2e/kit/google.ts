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
