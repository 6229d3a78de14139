/*
 * Walks through the start page and the tool search as a visitor would, and checks that what they
 * offer leads somewhere. The first test gathers the visible links in the page and then goes to
 * each view through the address's hash; the others press one entry and look at the view, dialog or
 * toast that follows. Where a test reloads the page, that is part of the check: it shows what is
 * remembered and what isn't.
 */
import { expect, test } from './kit';

test('the start page offers what works, and nothing else', async ({ editor, page }) => {
  await editor.open();
  await expect(page.locator('.hero h1')).toBeVisible();
  const offered = await page.evaluate(() => {
    // Hidden links are left out, since a view that isn't offered may still have its tile in the
    // page.
    const shown = (selector: string) =>
      [...document.querySelectorAll<HTMLElement>(selector)].filter((link) => link.checkVisibility());
    return {
      views: shown('[data-go]').map((link) => link.dataset['go']),
      tools: shown('[data-tool]').map((link) => link.textContent?.trim()),
    };
  });
  expect(offered.views).toContain('audio');
  expect(offered.tools.length).toBeGreaterThan(3);
  // Several links can lead to the same view; the set visits each one once.
  for (const view of new Set(offered.views)) {
    await page.evaluate((key) => (location.hash = key ?? ''), view);
    await expect(page.locator(`#view-${view}`)).toBeVisible();
    // Other views stay in the document while hidden, so only visible text counts.
    await expect(page.getByText("isn't built yet").locator('visible=true')).toHaveCount(0);
  }
  // The static page already looks like what the editor makes of it, so that nothing jumps.
  const raw = await (await page.request.get('/')).text();
  for (const view of ['audio', 'video', 'image', 'music']) {
    const tile = new RegExp(`class="tile" data-go="${view}"( hidden)?`).exec(raw);
    // The group is undefined when the tile's tag has no `hidden` after its name. That has to agree
    // with whether the running page showed a link to the view.
    expect(tile?.[1] === undefined, `the tile "${view}" in index.html`).toBe(offered.views.includes(view));
  }
});

test('Ctrl+K finds a tool anywhere, by keys alone', async ({ editor, page }) => {
  await editor.open('audio');
  await expect(page.locator('#view-audio')).toBeVisible();
  await page.keyboard.press('Control+K');
  const field = page.getByRole('combobox', { name: 'Find a tool or button' });
  await expect(field).toBeFocused();
  // Sends a key press for each letter, as the test is about using the keyboard alone.
  await field.pressSequentially('multitrack');
  await expect(page.getByRole('option', { selected: true })).toContainText(/mix|multitrack/i);
  await page.keyboard.press('Enter');
  await expect(page.locator('#view-mix')).toBeVisible();
  await expect(field).toHaveCount(0);

  await page.keyboard.press('Control+K');
  await expect(field).toBeFocused();
  // The same keys close the search again; with Shift they must not open it.
  await page.keyboard.press('Control+K');
  await expect(field).toHaveCount(0);
  await page.keyboard.press('Control+Shift+K');
  await expect(field).toHaveCount(0);
});

test('a button of another editor is found, shown and pressed', async ({ editor, page }) => {
  await editor.open();
  const search = page.getByRole('combobox', { name: 'Search tools' });
  await search.fill('keyboard shortcuts');
  const hit = page.getByRole('option', { name: 'Keyboard shortcuts' }).first();
  await expect(hit).toContainText('Audio editor');
  await hit.click();
  await expect(page.locator('#view-audio')).toBeVisible();
  await expect(page.getByRole('dialog')).toContainText('Play or pause');
  // Closes the dialog first, so that the next keys reach the page and not the list of shortcuts.
  await page.keyboard.press('Escape');

  // What needs a file says so instead of doing nothing.
  await page.keyboard.press('Control+K');
  await page.keyboard.type('trim');
  // The word boundary accepts “Trim” with more words after it, but not “Trimming”.
  await page.getByRole('option', { name: /^Trim\b/ }).click();
  await expect(editor.toast()).toHaveText('Open a file first, then try that again.');
});

test('a link to a tool asks for a press, once', async ({ editor, page }) => {
  await editor.open('home', '?tool=cut&from=ad');
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Cut audio');
  await expect(dialog).toContainText('It stays on your device.');
  // The query is taken out of the address once it has been used, so the reload below has nothing
  // to ask about.
  expect(new URL(page.url()).search).toBe('');
  // Listens before the press. Browsers open a file chooser only on a user's action, so a link
  // alone can't do it.
  const chooser = page.waitForEvent('filechooser');
  await dialog.getByRole('button', { name: 'Choose a file' }).click();
  await chooser;
  await page.reload();
  await expect(page.locator('.hero h1')).toBeVisible();
  await expect(dialog).toHaveCount(0);
});

test('somebody without a file can clean a sample recording', async ({ editor, page }) => {
  await editor.open();
  await page.getByRole('button', { name: 'Clean a noisy recording' }).click();
  await expect(page.locator('#view-audio')).toBeVisible();
  await expect(editor.toast()).toContainText('Try Noise reduction');
  await expect(page.locator('#fileName')).toHaveValue('Podcast intro (noisy room)');
});

test('the site’s address can be copied, or read where copying is refused', async ({
  editor,
  page,
  context,
}) => {
  await editor.open();
  await page.evaluate(() => {
    // Set with `evaluate` and not as an init script, so the reload below brings the real method
    // back.
    navigator.clipboard.writeText = () => Promise.reject(new DOMException('', 'NotAllowedError'));
  });
  await page.getByRole('button', { name: 'Copy link' }).click();
  await expect(editor.toast()).toContainText('https://');
  await page.reload();
  // Reading the clipboard back at the end needs its own permission besides the one for writing.
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.getByRole('button', { name: 'Copy link' }).click();
  await expect(page.getByRole('button', { name: 'Link copied' })).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^https:\/\//);
});

test('the video that the start page shows opens as an edit', async ({ editor, page }) => {
  await editor.open();
  await page.getByRole('button', { name: 'Open this edit' }).click();
  await expect(editor.toast()).toContainText('A sample edit is ready');
  await expect(page.locator('#view-video')).toBeVisible();
  expect(await page.evaluate('__velmoran.VX.v1.length')).toBe(3);
});

test('the sample film jumps to where its timeline is pressed', async ({ editor, page }) => {
  // Has to come before the page opens, because the film would otherwise start by itself.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await editor.open();
  const film = page.locator('#uxDemo video');
  const line = page.getByRole('slider', { name: 'Position in the sample' });
  // Without motion it waits; the first press loads it.
  expect(await film.evaluate((video: HTMLVideoElement) => video.paused)).toBe(true);
  const box = (await line.boundingBox())!;
  // Half of the line's width stands for half of the film; the poll allows just under 0.05 on
  // either side.
  await line.click({ position: { x: box.width / 2, y: 40 } });
  await expect
    .poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime / video.duration))
    .toBeCloseTo(0.5, 1);
  await expect(line).toHaveAttribute('aria-valuenow', '50');
  // From 50 percent, one press has to go back by more than 4 percent of the length to get below
  // 0.46.
  await line.press('ArrowLeft');
  await expect
    .poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime / video.duration))
    .toBeLessThan(0.46);
});
