/** The page to which the desktop program sends people, and the way back. */
import { createHash } from 'node:crypto';
import type { Page } from '@playwright/test';
import { expect, test } from './kit';
import { useGoogleSignIn } from './kit/google';
import { startIssuer } from './kit/issuer';
import { runSite } from './kit/site';

/**
 * The program keeps the verifier to itself and sends just its SHA-256 in base64url. 43 characters
 * is the shortest verifier that PKCE allows.
 */
const VERIFIER = 'v'.repeat(43);
const CHALLENGE = createHash('sha256').update(VERIFIER).digest('base64url');

/**
 * Waits for the link to appear. Without an `href` the empty string makes `new URL` throw, which
 * fails the test.
 */
const linkBack = async (page: Page) =>
  new URL((await page.getByRole('link', { name: 'Open Velmoran' }).getAttribute('href')) ?? '');

test('the desktop program is let in by a press, and told when there are no accounts', async ({
  page,
  editor,
  baseURL,
}, info) => {
  // No program takes the link here.
  editor.expectError(/velmoran:/);
  // This first part uses the common test site, which has no accounts. Even so there is a link
  // back, so that the program isn't left waiting.
  await page.goto(`/desktop-signin?mode=signin&state=s1&challenge=${CHALLENGE}`);
  expect(String(await linkBack(page))).toBe('velmoran://signin?state=s1&error=unavailable');
  await page.goto('/desktop-signin?mode=token&state=s1&scope=&hint=');
  // A token's answer stands behind `#`, while that of a sign-in is in the query.
  expect(String(await linkBack(page))).toBe('velmoran://token#state=s1&error=unavailable');
  // Decoded, this state is `s1&code=x`, which would bring a parameter of its own into the link.
  // The page refuses it instead of building one.
  await page.goto(`/desktop-signin?mode=signin&state=s1%26code%3Dx&challenge=${CHALLENGE}`);
  await expect(page.getByRole('heading')).toHaveText('This link isn’t whole');
  const headers = (await page.request.get(`${baseURL}/desktop-signin`)).headers();
  expect(headers['content-security-policy']).toBe("frame-ancestors 'none'");

  // The second part needs accounts, so a site is started with the settings of an issuer that the
  // test runs.
  const issuer = await startIssuer();
  const site = await runSite(info.outputPath('data'), issuer.settings);
  try {
    await useGoogleSignIn(page, issuer);
    await page.goto(`${site.address}/desktop-signin?mode=signin&state=s2&challenge=${CHALLENGE}`);
    await page.getByRole('button', { name: 'Continue with Google' }).click();
    await page.getByRole('button', { name: 'Continue as someone' }).click();
    const link = await linkBack(page);
    expect([link.host, link.searchParams.get('state')]).toEqual(['signin', 's2']);
    // The code alone isn't enough: the verifier has to go with it, and its hash is the challenge
    // that the page was opened with.
    const data = { code: link.searchParams.get('code'), verifier: VERIFIER };
    const redeemed = await page.request.post(`${site.address}/api/account/desktop/redeem`, { data });
    expect(await redeemed.json()).toMatchObject({ signedIn: true, name: 'someone' });

    // What comes from Google or from the address can't add to the link.
    await page.goto(`${site.address}/desktop-signin?mode=token&state=s3&scope=drive%26x&hint=`);
    await page.getByRole('button', { name: 'Continue with Google' }).click();
    const token = new URLSearchParams((await linkBack(page)).hash.slice(1));
    // Compares the whole object, so an additional key would fail. The token `a&b=c` must come back
    // as one value and not as two parameters.
    expect(Object.fromEntries(token)).toEqual({
      state: 's3',
      access_token: 'a&b=c',
      expires_in: '3599',
      scope: 'drive&x',
    });
  } finally {
    await site.end();
    issuer.stop();
  }
});
