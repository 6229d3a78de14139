/** Accounts, on a site that has them: what needs one asks for it, and goes on by itself. */
import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { expect, test } from './kit';
import { useGoogleSignIn } from './kit/google';
import { startIssuer } from './kit/issuer';
import { type RunningSite, runSite } from './kit/site';

/**
 * Started once and shared by the tests below, so an account made in one test still exists in the
 * next. Each test that signs in therefore comes under a name of its own.
 */
let site: RunningSite;
let issuer: Awaited<ReturnType<typeof startIssuer>>;

// The order matters: the folder is filled before the site starts on it, and the issuer runs first
// because the site is started with its settings.
test.beforeAll(async () => {
  const data = test.info().outputPath('data');
  const pictures = join(data, 'ai-image');
  mkdirSync(pictures, { recursive: true });
  copyFileSync('public/icon-192.png', join(pictures, 'made.png'));
  writeFileSync(join(pictures, 'answer.json'), JSON.stringify({ file: 'made.png' }));
  issuer = await startIssuer();
  site = await runSite(data, issuer.settings);
});
test.afterAll(async () => {
  await site.end();
  issuer.stop();
});

const button = (page: Page) => page.locator('#wzaBtn');
const dialog = (page: Page) => page.locator('.wza [role=dialog]');
const made = (page: Page) => page.locator('#imAiRes img');

/** Opens the panel for AI pictures on a new design, as somebody whom Google knows by that name. */
async function openPictures(page: Page, who: string): Promise<void> {
  // This and the init script come before the page is opened, since the name has to be in the
  // storage before any script of the page runs.
  await useGoogleSignIn(page, issuer);
  await page.addInitScript((name) => localStorage.setItem('google-account', name), who);
  await page.goto(`${site.address}/#image`);
  // The next step calls into the editor directly, which fails as long as its functions aren't
  // there.
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imGenFill')).toBe(true);
  await page.evaluate("__velmoranImage.imStartDoc(400, 400, 'Test', '#808080')");
  // What is asked for before the account's script has come is asked twice.
  await expect(button(page)).toBeVisible();
  await page.locator('[data-p=photos]').click();
  await page.locator('#imAiQ').fill('a lighthouse');
}

/**
 * Goes the way of somebody new. It waits for the button that creates an account, so it would hang
 * for a name that already has one.
 */
async function signIn(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Continue with Google' }).click();
  await page.getByRole('button', { name: 'Create my account' }).click();
  await expect(dialog(page)).toHaveCount(0);
}

test('a picture that needs an account comes once somebody has signed in', async ({ editor, page }) => {
  editor.expectError(/401/);
  await openPictures(page, 'Blue Bird');
  // Collects the body of each request for AI from here on, so that both the number of tries and
  // their sameness can be checked.
  const sent: string[] = [];
  page.on('request', (request) => {
    if (request.url().includes('/api/ai/')) sent.push(request.postData() ?? '');
  });

  // Closing the question is a cancel: nothing else is said.
  await page.locator('#imAiQ').press('Enter');
  await expect(dialog(page)).toContainText('Sign in to use AI');
  await page.keyboard.press('Escape');
  await expect(page.locator('#imAiGo')).toHaveText('Create image');
  await expect(editor.toast()).not.toContainText('AI');
  expect(sent).toHaveLength(1);

  await page.locator('#imAiQ').press('Enter');
  await signIn(page);
  await expect(made(page)).toHaveCount(1);
  // One from the try that was cancelled, one that was refused and led to the sign-in, and one that
  // the page sent by itself afterwards.
  expect(sent).toHaveLength(3);
  // A set keeps equal texts once, so a size of 1 means that the prompt and settings came through
  // the sign-in unchanged.
  expect(new Set(sent).size).toBe(1);
  await expect(button(page)).toHaveAccessibleName('Your account: 49 AI credits left');
  // The value is stored as JSON, hence the quotes within the quotes.
  expect(await page.evaluate("localStorage['wzcm.author']")).toBe('"bluebird"');

  await button(page).click();
  await page.getByRole('button', { name: 'Change username' }).click();
  const name = page.getByRole('textbox', { name: 'Username' });
  const hint = page.locator('#wzaH');
  // The first differs from the present name "bluebird" only in capitals and still counts as one's
  // own. The free name has to stay last, because Enter then saves whatever is in the field.
  const cases = [
    ['BlueBird', 'That’s your username now.'],
    ['ab', 'At least 3 characters.'],
    ['a..b', 'Use letters, numbers, _ and . (not at the start or end).'],
    ['admin', 'That name is reserved. Pick another one.'],
    ['kingfisher', '@kingfisher is free'],
  ] as const;
  for (const [typed, told] of cases) {
    await name.fill(typed);
    await expect(hint).toHaveText(told);
  }
  await name.press('Enter');
  await expect(dialog(page)).toHaveCount(0);

  await button(page).click();
  const menu = page.getByRole('dialog', { name: 'Your account' });
  await expect(menu).toContainText('@kingfisher');
  // Whoever goes on by Tab has left it.
  await menu.getByRole('button').last().focus();
  await page.keyboard.press('Tab');
  await expect(menu).toHaveCount(0);
  // How many credits are left is told late.
  let tell = () => {};
  // A promise runs its function at once, so `tell` is the real one before anybody calls it.
  const told = new Promise<void>((resolve) => {
    tell = resolve;
  });
  // Holds back only the next answer; later requests go straight through. It has to be in place
  // before the menu opens and asks.
  await page.route('**/api/account/me', (route) => told.then(() => route.fallback()), { times: 1 });
  await button(page).click();
  // Many people press twice wherever they press.
  await menu.getByRole('button', { name: 'Delete account' }).dblclick();
  // Waiting begins before the answer is let go, or it could pass unseen.
  const answered = page.waitForResponse('**/api/account/me');
  tell();
  await (await answered).finished();
  // Two things at once: the double click counted as the first step only, and the late answer has
  // not put the button back to its first label.
  await expect(menu.getByRole('button', { name: 'Delete it for good? Click again' })).toBeEnabled();
  // Another size of the window begins anew.
  await page.setViewportSize({ width: 1300, height: 800 });
  await menu.getByRole('button', { name: 'Delete account' }).click();
  await menu.getByRole('button', { name: 'Delete it for good? Click again' }).click();
  await expect(dialog(page)).toContainText('Your account is deleted');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(button(page)).toHaveAccessibleName('Sign in to use the AI tools');
  // Read as a property, a missing entry is undefined; `getItem` would give null.
  expect(await page.evaluate("localStorage['wzcm.author']")).toBeUndefined();
});

test('who has no credits left, or no share of today’s AI, is told once', async ({ editor, page }) => {
  editor.expectError(/401|402|429/);
  await openPictures(page, 'Marit');
  await button(page).click();
  await signIn(page);
  // All that the top row leads to is in sight on a phone.
  await page.setViewportSize({ width: 360, height: 800 });
  for (const name of ['Audio', 'Video', 'Music', 'Image', 'Community']) {
    // A ratio of 1 asks for the whole button, not just an edge of it.
    await expect(page.locator('.topbar .nav').getByRole('button', { name })).toBeInViewport({ ratio: 1 });
  }
  await page.setViewportSize({ width: 1440, height: 900 });

  // The route added last is asked first, so the second refusal takes the place of the first
  // without removing it.
  const refuse = (status: number, json: object) =>
    page.route('**/api/ai/image', (route) => route.fulfill({ status, json }));

  // Noon in UTC is still August 1 in zones up to twelve hours behind and in those less than twelve
  // ahead, so the text below hardly depends on where the test runs.
  await refuse(402, { error: 'credits', credits: 1, need: 3, monthly: 50, resetAt: '2027-08-01T12:00:00Z' });
  await page.locator('#imAiQ').press('Enter');
  await expect(dialog(page)).toContainText('This needs 3 credits and you have 1 left.');
  await expect(dialog(page)).toContainText('topped up again on August 1.');
  await page.getByRole('button', { name: 'OK' }).click();
  // The button has taken the number over from the refusal itself.
  await expect(button(page)).toHaveAccessibleName('Your account: 1 AI credits left');
  await expect(editor.toast()).not.toContainText('AI');

  await refuse(429, { error: 'budget', scope: 'you', resetAt: new Date(Date.now() + 1000).toISOString() });
  await page.locator('#imAiQ').press('Enter');
  await expect(page.locator('.modal')).toContainText('Free AI limit reached');
  await expect(page.locator('.modal')).toContainText('You have used your free AI for today.');
  await expect(editor.toast()).not.toContainText('AI');
});

test('the desktop program signs in by the system’s browser', async ({ page }) => {
  // Stands in for the desktop program and has to be there before the page's scripts look for it.
  await page.addInitScript(() => {
    const bridge = {
      cancelled: 0,
      // The promise stays open until the test calls `refuse`. Each call puts a new `refuse` in
      // place of the last, so the test always ends the latest attempt.
      signIn: () =>
        new Promise((_, reject) => {
          Object.assign(bridge, { refuse: (why: string) => reject(new Error(why)) });
        }),
      cancel: () => bridge.cancelled++,
    };
    Object.assign(globalThis, { velmoranDesktop: bridge });
  });
  await page.goto(`${site.address}/help`);
  await button(page).click();
  const go = dialog(page).locator('#wzaDk');
  const told = dialog(page).locator('.wrong');
  // The empty text comes after a failure on purpose: it shows that a cancelled attempt also clears
  // the message that stood there before.
  for (const [why, text] of [
    ['timeout', 'Signing in took too long. Try again.'],
    ['cancelled', ''],
    ['state', 'Signing in didn’t work. Try again in a moment.'],
  ] as const) {
    await go.click();
    // `refuse` belongs to this attempt only once `signIn` has been called, so the label is awaited
    // first.
    await expect(go).toHaveText('Waiting for your browser…');
    await page.evaluate(`velmoranDesktop.refuse('${why}')`);
    await expect(go).toHaveText('Continue with Google');
    await expect(told).toHaveText(text);
  }
  // This attempt is left open, so that closing the dialog has something to cancel. The three
  // before it ended by themselves and must not have called `cancel`, which is why the count is 1.
  await go.click();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(dialog(page)).toHaveCount(0);
  expect(await page.evaluate('velmoranDesktop.cancelled')).toBe(1);
  await expect(button(page)).toBeFocused();
});

test('a site without accounts never asks for one', async ({ editor, page }) => {
  await editor.open();
  // Gives undefined until the account's script is there and has its answer. Without this wait, the
  // missing button would prove nothing.
  await expect.poll(() => page.evaluate('window.__account?.me()?.clientId')).toBe('');
  await expect(button(page)).toHaveCount(0);
  expect(await page.evaluate('__account.signIn()')).toBe(false);
  await expect(dialog(page)).toHaveCount(0);
});

test.describe('by finger', () => {
  test.use({ hasTouch: true, viewport: { width: 390, height: 844 } });

  test('a tap beside the sign-in closes it, and follows no link beneath', async ({ page }) => {
    await useGoogleSignIn(page, issuer);
    await page.goto(`${site.address}/help`);
    await button(page).tap();
    await expect(dialog(page)).toBeVisible();
    // The open dialog may hide the page beneath from assistive technology, and a search by role
    // then leaves the link out unless told otherwise.
    const link = await page.getByRole('link', { name: 'the start page', includeHidden: true }).boundingBox();
    // Taps a point on the screen, not the link: a tap on the link itself would first wait until
    // nothing covers it.
    await page.touchscreen.tap(link!.x + link!.width / 2, link!.y + link!.height / 2);
    await expect(dialog(page)).toHaveCount(0);
    expect(new URL(page.url()).pathname).toBe('/help');
  });
});
