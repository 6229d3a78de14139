/*
 * Checks how the editor copes when its parts come late, fail, or were fetched ahead. Requests are
 * held, aborted or cut off at the network, and the page is then used as a visitor would. What
 * matters is the order: listeners and routes are set up before the page is opened.
 */
import { expect, media, test } from './kit';

const tone = () => media('tone.wav', '-f lavfi -i sine=440:duration=1');

test('once the page has rested, what was never used before works without a connection', async ({
  context,
  editor,
  page,
}) => {
  // As long as the bench answers requests, the browser keeps nothing.
  await context.unrouteAll();
  const list = (await (await page.request.get('/ahead.json')).json()) as string[];
  // The editor that is opened may load the same file for itself, before the others.
  const last = page.waitForEvent(
    'requestfinished',
    (request) => request.resourceType() === 'fetch' && request.url().endsWith(list.at(-1)!),
  );
  await editor.open('audio', '?ahead');
  // Going offline any sooner would cut off files that are still on their way.
  await last;
  await context.setOffline(true);
  await editor.pick(() => page.locator('#eOpen').click(), tone());
  await expect(page.locator('#fileName')).toHaveValue('tone');
  await page.keyboard.press('Control+s');
  await page.locator('#exFmt').selectOption('flac-16');
  // Export and its FLAC encoder weren't used before the connection went.
  expect(await editor.saved(() => page.locator('#exGo').click())).toMatch(/\.flac$/);
});

test('a part that can’t be had says so, and comes at a later try', async ({ editor, page }) => {
  editor.expectError(/Failed to load|ERR_FAILED/);
  await page.route(/\/lib\/exporter/, (route) => route.abort());
  await editor.open('audio');
  await editor.pick(() => page.locator('#eOpen').click(), tone());
  await expect(page.locator('#fileName')).toHaveValue('tone');
  await page.keyboard.press('Control+s');
  await expect(editor.toast()).toContainText("couldn't be loaded");
  await expect(page.getByRole('button', { name: 'Reload' })).toBeVisible();
  // The same key is pressed again without a reload, so a failed load must not be remembered.
  await page.unroute(/\/lib\/exporter/);
  await page.keyboard.press('Control+s');
  await expect(page.locator('#exGo')).toBeVisible();
});

test('a button pressed before the script has come does its work once it is there', async ({ editor, page }) => {
  // The promise's function runs at once, so "release" is the real one before anything can call it.
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route(/\/app\.[0-9a-f]+\.js/, async (route) => {
    await held;
    await route.continue();
  });
  // The page can't finish loading while its script is held, so only the start of the answer is
  // awaited.
  await page.goto('/', { waitUntil: 'commit' });
  await page.getByRole('button', { name: 'Music', exact: true }).click();
  await page.getByRole('button', { name: 'Audio', exact: true }).click();
  release();
  await expect(page.locator('#eOpen')).toBeVisible();
  expect(editor.errors).toEqual([]);
});
