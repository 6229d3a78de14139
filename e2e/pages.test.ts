/** The site's pages beside the editor. */
import { readdirSync } from 'node:fs';
import { expect, test } from './kit';

/**
 * Read when the tests are loaded, so the site must have been built by then. The start page is left
 * out here because it is visited as the empty name below.
 */
const PAGES = readdirSync('dist/site').filter((name) => name.endsWith('.html') && name !== 'index.html');

test('every link of the site leads somewhere, and no page is wider than a phone', async ({ page, request }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  const links = new Set<string>();
  for (const file of ['', ...PAGES]) {
    await page.goto(`/${file.replace('.html', '')}`);
    const found = await page
      .locator('a[href]')
      .evaluateAll((all) => (all as HTMLAnchorElement[]).map(({ href }) => href));
    for (const href of found) {
      const { origin, pathname, hash } = new URL(href);
      // Links to other sites are skipped. Fragments of the start page are dropped, so only the
      // address itself is checked for them.
      if (origin === new URL(page.url()).origin) links.add(pathname + (pathname === '/' ? '' : hash));
    }
    const [wide, window] = await page.evaluate(() => [document.documentElement.scrollWidth, innerWidth]);
    // The name is compared along with the width so that a failure tells which page it was.
    expect([file, wide]).toEqual([file, window]);
  }
  expect(links.size).toBeGreaterThan(8);
  for (const link of links) {
    const answer = await request.get(link);
    expect([link, answer.status()]).toEqual([link, 200]);
    // The fragment isn't sent to the server, so its target is looked for in the HTML that comes
    // back.
    const place = link.split('#')[1];
    if (place) expect(await answer.text(), link).toContain(`id="${place}"`);
  }
});

test('an address without a page says so, and leads on', async ({ editor, page }) => {
  editor.expectError(/404/);
  const answer = await page.goto('/no-such-page');
  expect(answer?.status()).toBe(404);
  await page.getByRole('link', { name: 'Go to the start page' }).click();
  await expect(page.locator('#hOpen')).toBeVisible();
});
