/*
 * Checks which uncaught errors the editor reports to its site, what a report contains and when the
 * user is told. The page is opened under the site's address, but its requests are answered from
 * the local server, and reports are caught in an array. Scripts that throw are then served from
 * the same address, so that their errors count as the editor's own.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './kit';

const SITE = 'https://velmoran.example';

/** Opens the editor at the address of the product's site; what it reports there is collected. */
async function openOnSite(page: Page, baseURL: string, path = '/'): Promise<Record<string, string>[]> {
  // The array is returned at once and goes on filling while the page lives, so callers poll its
  // length.
  const reports: Record<string, string>[] = [];
  await page.route(`${SITE}/**`, async (route) => {
    const request = route.request();
    const { pathname } = new URL(request.url());
    if (pathname === '/api/err') {
      reports.push(request.postDataJSON());
      await route.fulfill({ status: 204 });
    } else {
      // Just the path is passed on; the query stays in the page's address.
      await route.fulfill({ response: await route.fetch({ url: baseURL + pathname }) });
    }
  });
  await page.goto(SITE + path);
  return reports;
}

/** Runs code that counts as the editor's own. */
async function run(page: Page, code: string): Promise<void> {
  const answer = { contentType: 'text/javascript', body: code };
  // Playwright asks the newest route first, so this one wins over the route for the whole site. It
  // answers once, and the next run brings its own code.
  await page.route(/app\.abc1\.js/, (route) => route.fulfill(answer), { times: 1 });
  await page.addScriptTag({ url: `${SITE}/app.abc1.js?x=secret` });
}

test('an error that nobody caught is told to the user who waits, and to the site once, without their work', async ({
  editor,
  page,
  baseURL,
}) => {
  editor.expectError(/^/);
  // The clock has to be in place before the page loads, or the page would start with real timers.
  await page.clock.install();
  const reports = await openOnSite(page, baseURL ?? '', '/?tool=secret#audio');
  const toast = editor.toast();
  await page.clock.runFor(1000);
  await run(page, 'throw new Error("idle")');
  await expect.poll(() => reports.length).toBe(1);
  await expect(toast).toBeHidden();
  // The comparison is exact: an additional field would fail, and so would "secret" from either
  // query.
  expect(reports[0]).toEqual({
    m: 'Uncaught Error: idle',
    w: expect.stringMatching(/^\/app.abc1.js:\d+:\d+$/),
    t: '#audio',
    br: expect.stringMatching(/^Chrome \d+$/),
    v: expect.stringMatching(/^[0-9a-f]{8}$/),
  });

  // Not the editor's own, on purpose, or nobody's fault.
  await run(page, 'Promise.reject("cancel"); Promise.reject(new DOMException("x", "AbortError"));');
  await run(
    page,
    'const e = new Error("other"); e.stack = "at https://elsewhere.example/x.js:1:1"; Promise.reject(e);',
  );
  await run(page, 'throw new Error("idle")');

  await page.mouse.click(5, 5);
  await run(page, 'Promise.reject(new TypeError("pressed"))');
  await expect(toast).toHaveText("That didn't work. Your work is safe. Please try again.");
  for (let i = 0; i < 10; i++) await run(page, `throw new Error("number ${i}")`);
  // Twelve different errors of its own would be 1 + 1 + 10 reports, but they stop at 8: "idle",
  // "pressed" and six of the numbered ones.
  await expect.poll(() => reports.length).toBe(8);
  expect(reports.filter(({ m }) => m?.includes('idle'))).toHaveLength(1);
  // "pressed" comes directly after the first "idle", so the errors between them were not reported.
  expect(reports[1]?.['m']).toBe('pressed');
});
