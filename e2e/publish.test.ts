/*
 * Takes videos from the editor to the places they are published or kept: the check before posting,
 * Google Drive, review links, YouTube and TikTok. The tests press what a user would press, and
 * reach into the page's global objects to set up states that no button makes or to read what was
 * really stored. Other computers, broken connections and expired sign-ins are played by
 * intercepting requests or by calling the Drive API directly. Accounts are chosen through a value
 * in localStorage, which has to be there before the sign-in that shall use it.
 */
import type { Page, TestInfo } from '@playwright/test';
import { expect, media, test } from './kit';
import { useGoogle } from './kit/google';

/**
 * Describes just those parts of the page's globals that the tests touch. It is a view for casts
 * inside evaluated functions and is checked against nothing at run time, so a renamed member shows
 * up only when a test fails.
 */
interface Hooks {
  __velmoran: {
    VX: {
      v1: { stab?: { dx: string } }[];
      series: Map<string, Float32Array>;
      luts: Record<string, { name: string; n: number; data: Uint8Array; h: null }>;
      media: Map<number, { width: number }>;
      mix?: { master: number };
    };
    ensureMix(): object;
    Store: { get(key: string): Promise<unknown>; put(key: string, value: unknown): Promise<unknown> };
  };
  __velmoranPost: { YT_TOKEN: object };
  __velmoranCloud: { GD: { token: string }; gdSync(): Promise<string>; gdList(): Promise<object[]> };
}

/** Presses a row of the Export menu. */
async function fromMenu(page: Page, name: string): Promise<void> {
  await page.locator('#vExport').click();
  await page.getByRole('menuitem', { name }).click();
}

test('the check before posting finds what is wrong for an app, and its fixes mend it', async ({
  editor,
  page,
}) => {
  // The tone is silent until 1.2 s and then stays at an amplitude of 0.02. That one track gives
  // the check both a slow start and a low loudness to find. The comma is escaped because ffmpeg
  // would otherwise take it as the end of the filter.
  const sound = '-f lavfi -i aevalsrc=0.02*sin(2765*t)*gt(t\\,1.2):d=3:s=48000';
  const film = media(
    'slow.mp4',
    `-f lavfi -i testsrc2=s=320x180:d=3:r=25 ${sound} -c:v libx264 -pix_fmt yuv420p -c:a aac -shortest`,
  );
  await editor.openClip(film);
  await page.locator('#vTextB').click();
  await page.getByRole('menuitem', { name: /^Plain text/ }).click();
  await page.evaluate(() => {
    const { VX } = (globalThis as unknown as { __velmoran: { VX: { texts: { pos: string; xf: object }[] } } })
      .__velmoran;
    // Where something is to be read, nothing is cut.
    Object.assign(VX.texts[0]!, { start: 1.2, dur: 1.8, xf: { ...VX.texts[0]!.xf, y: 0.45 } });
  });
  // A locator is looked up anew at each use, so the same helper finds the row again after a fix or
  // another app has redrawn the list.
  const row = (title: string) => page.locator('.pcrows li', { hasText: title }).first();
  await page.locator('#vCheckB').click();
  await expect(page.locator('#pcPlat')).toHaveValue('youtube');
  await page.locator('#pcPlat').selectOption('tiktok');
  await expect(row('Shape')).toContainText('This one is 16:9.');
  await row('Shape').getByRole('button').click();
  await expect(row('Shape').getByRole('button')).toHaveText('Done');

  await page.locator('#pcPlat').selectOption('reels');
  await expect(row('Shape')).toContainText('9:16 fits Instagram Reels.');
  await expect(row('Loudness')).toContainText('quieter');
  await expect(row('First seconds')).toContainText('Nothing happens for the first 1.2 s');
  await row('First seconds').getByRole('button').click();
  // The sound and the text both begin at 1.2 s, so cutting 1.1 s leaves a tenth of a second before
  // them.
  await expect(editor.toast()).toHaveText('Cut 1.1 s from the start');
  await expect(row('Safe zones')).toContainText("1 text item sits under Instagram Reels's buttons or caption.");
  await row('Safe zones').getByRole('button').click();
  await expect(page.locator('#vSafe')).toBeVisible();

  await page.locator('#pcPlat').selectOption('shorts');
  await expect(row('Safe zones')).toContainText('Nothing important sits');
  await expect(row('First seconds')).not.toContainText('Nothing happens');
  await page.getByRole('button', { name: 'Export', exact: true }).last().click();
  await expect(page.locator('#mTitle')).toHaveText(/Export/);
});

/** An account that no other test has. */
function useOwnAccount(page: Page, { testId }: TestInfo): Promise<void> {
  const account = `${testId}-${Date.now()}@example.com`;
  return page.evaluate((email) => localStorage.setItem('google-account', email), account);
}

const beach = () => media('beach.mp4', '-f lavfi -i testsrc2=s=320x180:d=1:r=25 -c:v libx264 -pix_fmt yuv420p');

test('a project goes on in another browser out of Drive, and neither side loses its work', async ({
  editor,
  page,
  browser,
  baseURL,
}, info) => {
  const account = `${info.testId}-${Date.now()}@example.com`;
  // Both browsers get the same account, set by an init script so that it is there before the
  // page's own code runs, on reloads too. Drive is then the one thing they share, as browser
  // contexts have separate storage.
  const connect = async (on: Page) => {
    await useGoogle(on, baseURL!);
    await on.addInitScript((email) => localStorage.setItem('google-account', email), account);
  };
  await connect(page);
  await editor.openClip(beach());
  const sync = (on: Page) => on.evaluate(() => (globalThis as never as Hooks).__velmoranCloud.gdSync());
  const openDrive = async (on: Page) => {
    await on.locator('#vProjB').click();
    await on.getByRole('button', { name: /Google Drive$/ }).click();
  };
  await openDrive(page);
  await page.getByRole('button', { name: 'Sign in with Google' }).click();
  await expect(page.locator('#gdBadge')).toHaveText('Saved to Drive');
  await expect(page.locator('#mTitle')).toHaveText('Google Drive');
  await expect(page.locator('.pubrows li')).toContainText('My video');
  await page.locator('.modal').getByRole('button', { name: 'Close' }).click();

  // What belongs to a project beside its items, and a file that somebody has removed from Drive.
  await page.evaluate(async () => {
    const { __velmoran, __velmoranCloud } = globalThis as never as Hooks;
    const { VX, ensureMix } = __velmoran;
    // One name serves as the key in the series and as both dx and dy of the clip. The second
    // browser can thus follow dx to the numbers, which shows that the reference and its data
    // arrived together.
    const row = `s-${'a'.repeat(32)}`;
    VX.series = new Map([[row, new Float32Array(500).fill(0.25)]]);
    Object.assign(VX.v1[0]!, { stab: { on: true, t0: 0, fps: 20, dx: row, dy: row } });
    VX.luts = { warm: { name: 'Warm', n: 2, data: new Uint8Array(32).fill(99), h: null } };
    VX.mix = { ...ensureMix(), master: -3 };
    const headers = { Authorization: `Bearer ${__velmoranCloud.GD.token}` };
    const files = 'https://www.googleapis.com/drive/v3/files';
    // The media files are found by their tag and deleted behind the editor's back. The sync that
    // follows has to notice the loss and upload them again, or the second browser would have no
    // picture to open.
    const query = encodeURIComponent(
      "appProperties has { key='velmoran' and value='media' } and trashed=false",
    );
    const found = await (await fetch(`${files}?q=${query}`, { headers })).json();
    for (const { id } of found.files) await fetch(`${files}/${id}`, { method: 'DELETE', headers });
    await __velmoranCloud.gdSync();
  });

  const elsewhere = await browser.newContext({ baseURL: baseURL! });
  const second = await elsewhere.newPage();
  await connect(second);
  await second.goto('/#video');
  await openDrive(second);
  await second.getByRole('button', { name: 'Sign in with Google' }).click();
  await second.getByRole('button', { name: 'Open: My video' }).click();
  await expect(second.locator('#toastMsg')).toHaveText('Opened “My video” from Drive');
  const clips = () =>
    second.evaluate('[__velmoran.VX.v1.length, __velmoran.VX.media.size, __velmoran.VX.pname]');
  expect(await clips()).toEqual([1, 1, 'My video']);
  // Playwright sends this function to the browser as source text, so it can't use variables from
  // outside its body. The last of the 500 numbers is read to catch a series that was cut short,
  // and 0.25 is exact in 32-bit floats, so it can be compared without a tolerance.
  const kept = () => {
    const { VX } = (globalThis as never as Hooks).__velmoran;
    const { dx } = VX.v1[0]!.stab!;
    return [
      VX.series.get(dx)?.at(-1),
      VX.luts['warm']?.data[9],
      VX.mix?.master,
      [...VX.media.values()][0]!.width,
    ];
  };
  expect(await second.evaluate(kept)).toEqual([0.25, 99, -3, 320]);

  // Opening a project must not count as changing it. If it did, each browser would keep making new
  // versions for the other one.
  expect(await sync(second)).toBe('same');

  const addText = async (on: Page, text: string) => {
    await on.locator('#vTextB').click();
    await on.getByRole('menuitem', { name: /^Plain text/ }).click();
    await on.locator('#vpText').fill(text);
    return sync(on);
  };

  // One goes on, and the other one catches up in the same place.
  expect(await addText(second, 'first')).toBe('saved');
  // What only this browser knows of a clip: the inside of a compound one.
  await page.evaluate(() => {
    const [clip] = (globalThis as never as Hooks).__velmoran.VX.media.values();
    Object.assign(clip!, { nest: '{}' });
  });
  expect(await sync(page)).toBe('newer');
  const place = () => page.evaluate('__velmoran.VX.pid');
  const before = await place();
  await openDrive(page);
  await page.getByRole('button', { name: 'Get latest: My video' }).click();
  await expect(editor.toast()).toHaveText('Opened “My video” from Drive');
  const texts = () => page.evaluate('__velmoran.VX.texts.map(({ text }) => text)');
  // The same pid before and after means that the newer state replaced the project in place and did
  // not become a second one beside it.
  expect([await texts(), await place()]).toEqual([['first'], before]);
  // The mark was never uploaded, so it can only have survived if fetching the project keeps the
  // local knowledge about media that this browser already has.
  expect(await page.evaluate('[...__velmoran.VX.media.values()][0].nest')).toBe('{}');
  expect(await sync(page)).toBe('same');

  // Both go on: what is synced second keeps its place under a name of its own.
  expect(await addText(second, 'elsewhere')).toBe('saved');
  // Both sides start from "first". Drive already holds "first, elsewhere" when "here" arrives, so
  // this sync has to save a project of its own and leave the other file alone.
  expect(await addText(page, 'here')).toBe('saved');
  await expect(page.locator('#vProjName')).toHaveText('My video (2)');
  expect(await sync(page)).toBe('same');
  await openDrive(page);
  // Without the exact match, the name would also fit the button for "My video (2)".
  await page.getByRole('button', { name: 'Open: My video', exact: true }).click();
  await expect.poll(texts).toEqual(['first', 'elsewhere']);
  await openDrive(page);
  await page.getByRole('button', { name: 'Sync all projects now' }).click();
  await expect(editor.toast()).toHaveText('2 projects saved to Drive');
  await openDrive(page);
  await page.getByRole('button', { name: 'Sign out' }).click();
  await expect(editor.toast()).toHaveText('Signed out of Google Drive');
  await expect(page.locator('#gdBadge')).toBeHidden();
  await elsewhere.close();
});

test('what another computer saves during a long upload to Drive stays, and nobody has to wait for that', async ({
  editor,
  page,
  baseURL,
}, info) => {
  await useGoogle(page, baseURL!);
  await editor.openClip(beach());
  await useOwnAccount(page, info);
  const openDrive = async () => {
    await page.locator('#vProjB').click();
    await page.getByRole('button', { name: /Google Drive$/ }).click();
  };
  await openDrive();
  await page.getByRole('button', { name: 'Sign in with Google' }).click();
  await expect(page.locator('.pubrows li')).toContainText('My video');
  await page.locator('.modal').getByRole('button', { name: 'Close' }).click();

  const forest = media('forest.mp4', '-f lavfi -i testsrc=s=320x180:d=1:r=25 -c:v libx264 -pix_fmt yuv420p');
  // The second clip gives the next sync a new file to upload, which is what the route below holds
  // back.
  await editor.pick(() => page.locator('#vAdd').click(), forest);
  await expect.poll(() => page.evaluate('__velmoran.VX.v1.length')).toBe(2);
  let goOn = () => {};
  const isHeld = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  let uploads = 0;
  await page.route('**/sessions/*', async (route) => {
    // Only the first request to an upload session waits. The upload that plays the other computer
    // comes before goOn is called, so holding later ones as well could leave both waiting for each
    // other.
    if (uploads++ === 0) await isHeld;
    await route.fallback();
  });
  // The promise is deliberately not awaited here, because the page has to be used while the sync
  // is running. The poll after it makes sure that the upload has really begun.
  const synced = page.evaluate(() => (globalThis as never as Hooks).__velmoranCloud.gdSync());
  await expect.poll(() => uploads).toBe(1);

  await openDrive();
  await page.getByRole('button', { name: 'Get latest: My video' }).click();
  // With the upload still held, asking for the latest version must bring up a dialog that can be
  // cancelled at once.
  await page.locator('#vpCancel').click();
  await expect(page.locator('#vpCancel')).toBeHidden();

  await page.evaluate(async () => {
    const { GD, gdList } = (globalThis as never as Hooks).__velmoranCloud;
    const [{ fid }] = (await gdList()) as [{ fid: string }];
    const address = `https://www.googleapis.com/upload/drive/v3/files/${fid}?uploadType=resumable`;
    // A resumable upload has two steps: the PATCH announces the size and the new properties and
    // answers with a Location, and the PUT sends the content there. The announced length of 2 is
    // that of the body "{}". The changed rev is how the file shows that somebody else has saved
    // it.
    const begun = await fetch(address, {
      method: 'PATCH',
      headers: { Authorization: `Bearer ${GD.token}`, 'X-Upload-Content-Length': '2' },
      body: JSON.stringify({ appProperties: { velmoran: 'project', rev: 'elsewhere' } }),
    });
    await fetch(begun.headers.get('Location')!, { method: 'PUT', body: '{}' });
  });
  goOn();
  // The held sync began before the other computer saved. It has to look at Drive again before it
  // writes the project, and then keep its own state as "My video (2)", which makes two projects in
  // the list.
  expect(await synced).toBe('saved');
  await expect(page.locator('#vProjName')).toHaveText('My video (2)');
  expect(await page.evaluate(() => (globalThis as never as Hooks).__velmoranCloud.gdList())).toHaveLength(2);
});

test('friends comment on a shared video until its link is removed, which hides the copy as well', async ({
  editor,
  page,
  baseURL,
}) => {
  await useGoogle(page, baseURL!);
  await editor.openClip(beach());
  await fromMenu(page, 'Share for review…');
  await page.locator('#rvT').fill('Beach <b>');
  // The connection breaks in the middle of the upload, which goes on from there.
  let uploads = 0;
  await page.route('**/sessions/*', async (route) => {
    const body = route.request().postDataBuffer();
    // Requests without a body pass uncounted. The first one with a body is broken off, later ones
    // go through.
    if (!body || uploads++ > 0) return route.fallback();
    const address = `${baseURL}/api/google${new URL(route.request().url()).pathname}`;
    // The first 1000 bytes are delivered outside the page, so the server has them although the
    // page sees a failure. Redirects are not followed because a resumable upload answers an
    // unfinished part with status 308, which here means "go on" and not "look elsewhere".
    await page.request.put(address, { data: body.subarray(0, 1000), maxRedirects: 0 });
    return route.abort();
  });
  editor.expectError(/ERR_FAILED|Quota|storage/i);
  await page.getByRole('button', { name: 'Make the link' }).click();
  await expect(page.locator('#mTitle')).toHaveText('Review link ready');
  // One broken request and one for the rest make two. A third would mean that the upload had been
  // cut up or begun again.
  expect(uploads).toBe(2);
  const link = await page.locator('#rvU').inputValue();

  const friend = await page.context().newPage();
  await friend.goto(link);
  await expect(friend.locator('h1')).toHaveText('Beach <b>');
  await expect.poll(() => friend.evaluate('document.querySelector("video").duration')).toBeCloseTo(1, 0);
  // The comment is tied to the moment where the video stands. Pressing it in the editor later has
  // to bring the playhead to the same 0.6 s.
  await friend.evaluate('document.querySelector("video").currentTime = 0.6');
  // The markup must come out as plain text on the friend's page and in the editor's list; if it
  // were built into the page, the text compared below would lack the tag.
  await friend.locator('[name=text]').fill('<img src=x onerror=alert(1)> lovely');
  await friend.locator('button').click();
  await expect(friend.locator('li')).toContainText('lovely');
  const copy = await friend.locator('video').evaluate((video) => (video as HTMLVideoElement).src);
  expect((await page.request.get(copy)).status()).toBe(200);

  await page.locator('.modal').getByRole('button', { name: 'Close' }).click();
  await fromMenu(page, 'Review comments…');
  await expect(page.locator('.rvc')).toContainText('Someone<img src=x onerror=alert(1)> lovely');
  await page.locator('.rvc').click();
  await expect.poll(() => page.evaluate('__velmoran.VX.time')).toBeCloseTo(0.6, 1);

  // From a video that can't be stored, a comment on another one leads away only if the user agrees.
  await page.locator('#vNewB').click();
  // Until the open one is stored, it is the one that gets the title.
  await expect(page.locator('#vProjName')).toHaveText('My video 2');
  await page.locator('#vTextB').click();
  await page.getByRole('menuitem', { name: /^Plain text/ }).click();
  await page.evaluate(() => {
    const { VX } = (globalThis as never as Hooks).__velmoran;
    // Browser databases copy values by structured cloning, which throws on functions. Putting one
    // into the project makes saving it fail, and that brings up the question below.
    Object.assign(VX, { trans: { 1: () => {} } });
  });
  await fromMenu(page, 'Review comments…');
  await page.locator('.rvc').click();
  await expect(page.getByRole('dialog')).toContainText('could not be saved in this browser');
  await page.getByRole('button', { name: 'Cancel' }).click();
  // Cancelling has to leave the unsaved video open, with the one text that was added to it.
  expect(await page.evaluate('__velmoran.VX.texts.length')).toBe(1);
  await fromMenu(page, 'Review comments…');
  await page.getByRole('button', { name: 'Remove link' }).click();
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  await expect(editor.toast()).toHaveText('Review link removed');
  // Removing the link must cut off the copy itself too, as the friend may have kept its address.
  // The same request was answered with 200 before.
  expect((await page.request.get(copy)).status()).toBe(401);
  expect((await friend.goto(link))?.status()).toBe(404);
});

test('whoever has shared a video from one account may keep their projects in another one', async ({
  editor,
  page,
  baseURL,
}, info) => {
  await useGoogle(page, baseURL!);
  await editor.openClip(beach());
  await fromMenu(page, 'Share for review…');
  await page.getByRole('button', { name: 'Make the link' }).click();
  await expect(page.locator('#mTitle')).toHaveText('Review link ready');
  await page.locator('.modal').getByRole('button', { name: 'Close' }).click();

  // The account changes only after the link was made, so the sign-in for Drive meets another user
  // than the one who shared. It must take the new one and not insist on the first.
  await useOwnAccount(page, info);
  await page.locator('#vProjB').click();
  await page.getByRole('button', { name: /Google Drive$/ }).click();
  await page.getByRole('button', { name: 'Sign in with Google' }).click();
  await expect(page.locator('.modal')).toContainText(`Signed in as ${info.testId}`);
  await expect(page.locator('.pubrows li')).toContainText('My video');
});

test('a video goes to the user’s YouTube channel, with a new sign-in when the old one ran out', async ({
  editor,
  page,
  baseURL,
}, info) => {
  await useGoogle(page, baseURL!);
  const as = (name: string) =>
    page.evaluate(
      (email) => localStorage.setItem('google-account', email),
      `${name}@${Date.now()}${info.workerIndex}`,
    );
  await editor.open('video', '?beta=yt');
  await editor.pick(() => page.locator('#vAdd').click(), beach());
  await expect.poll(() => page.evaluate('__velmoran.VX.v1.length')).toBe(1);
  await as('nochannel');
  editor.expectError(/40[01]/);
  // The offered title is checked before it is replaced. The second call expects "Nowhere", which
  // shows that the title typed for the failed post was kept.
  const post = async (offered: string, title: string) => {
    await fromMenu(page, 'Post to YouTube…');
    await expect(page.locator('#ytT')).toHaveValue(offered);
    await page.locator('#ytT').fill(title);
    await page.locator('#ytP').selectOption('public');
    await page.locator('#ytQ').selectOption('720');
    await page.getByRole('button', { name: 'Post', exact: true }).click();
  };
  await post('My video', 'Nowhere');
  await expect(editor.toast()).toHaveText(/^This Google account has no YouTube channel yet/);

  // The token is taken back while the video renders.
  await as('ann');
  // An expiry of 0 lies far in the past, so the token of the account without a channel can't be
  // used again and a new one has to be fetched for "ann".
  await page.evaluate(() => Object.assign((globalThis as never as Hooks).__velmoranPost.YT_TOKEN, { exp: 0 }));
  let refused = false;
  await page.route('**/upload/youtube/v3/videos?*', async (route) => {
    if (refused) return route.fallback();
    refused = true;
    // The header lets the page read the 401 of another origin. Without it the browser would report
    // a mere network error, and the page could not tell that a new sign-in is needed.
    return route.fulfill({ status: 401, headers: { 'Access-Control-Allow-Origin': '*' }, body: '{}' });
  });
  await post('Nowhere', 'My “beach”');
  await page.getByRole('button', { name: 'Sign in and go on' }).click();
  await expect(page.locator('#mTitle')).toHaveText('Posted');
  await expect(page.locator('.modal')).toContainText("“My “beach”” is on ann's channel.");
  // The post asked for "public", so the dialog has to tell the user that YouTube decided
  // otherwise.
  await expect(page.locator('.modal')).toContainText('YouTube kept it private for now.');
});

test('TikTok gets what the user has chosen, and drafts without a choice', async ({
  context,
  editor,
  page,
  baseURL,
}, info) => {
  // The route is set on the context, not on the page, because the sign-in opens in a popup, which
  // is a page of its own. Path and query are passed on to the local server.
  await context.route('https://www.tiktok.com/**', async (route) => {
    const { pathname, search } = new URL(route.request().url());
    await route.fulfill({ response: await route.fetch({ url: `${baseURL}/api/tiktok${pathname}${search}` }) });
  });
  await editor.open('video', '?beta=tt');
  await editor.pick(() => page.locator('#vAdd').click(), beach());
  await expect.poll(() => page.evaluate('__velmoran.VX.v1.length')).toBe(1);
  await page.evaluate('__velmoranCloud.CLOUD_KEYS.ttKey = "test"');
  await fromMenu(page, 'Post to TikTok…');
  // Waiting for the popup starts together with the click. If it started afterwards, a popup that
  // opened quickly could be missed.
  const [popup] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('button', { name: 'Continue with TikTok' }).click(),
  ]);
  await popup.getByLabel('Account').fill(`creator${info.repeatEachIndex}`);
  await popup.getByRole('button', { name: 'Allow' }).click();
  const go = page.locator('#ttGo');
  await expect(go).toBeDisabled();
  await expect(go).toHaveAttribute('title', 'Choose who can see this video.');
  await expect(page.locator('#ttD')).toBeDisabled();
  await page.locator('#ttP').selectOption('SELF_ONLY');
  await expect(go).toBeEnabled();
  await page.locator('#ttCC').check();
  await expect(go).toHaveAttribute('title', 'Pick what you are promoting.');
  await page.locator('#ttBC').check();
  // Ticking #ttBC takes back the earlier SELF_ONLY, so the user has to choose an audience again
  // before posting.
  await expect(page.locator('#ttP')).toHaveValue('');
  await page.locator('#ttP').selectOption('PUBLIC_TO_EVERYONE');
  await go.click();
  await expect(page.locator('#mTitle')).toHaveText('Posted to TikTok');
  await expect(page.locator('.modal')).toContainText(`It's on creator${info.repeatEachIndex} now.`);
  await page.locator('.modal').getByRole('button', { name: 'Close' }).click();

  await fromMenu(page, 'Post to TikTok…');
  await page.getByLabel('Send to my TikTok drafts').check();
  await expect(page.locator('#ttP')).toBeHidden();
  await go.click();
  await expect(page.locator('#mTitle')).toHaveText('Sent to TikTok');
});

test('what an older version has synced goes on in its file in Drive, and its media stay there', async ({
  editor,
  page,
  baseURL,
}, info) => {
  await useGoogle(page, baseURL!);
  await editor.openClip(beach());
  await useOwnAccount(page, info);
  await page.locator('#vProjB').click();
  await page.getByRole('button', { name: /Google Drive$/ }).click();
  await page.getByRole('button', { name: 'Sign in with Google' }).click();
  await expect(page.locator('.pubrows li')).toContainText('My video');
  await page.locator('.modal').getByRole('button', { name: 'Close' }).click();

  const before = await page.evaluate(async () => {
    const { __velmoran, __velmoranCloud } = globalThis as never as Hooks;
    const { GD, gdList } = __velmoranCloud;
    const [{ fid, pid }] = (await gdList()) as [{ fid: string; pid: string }];
    // The stored notes are put back into an older shape: the inner media object alone, without the
    // level around it. The project's file id goes into the index entries for the same reason, and
    // the sync has to understand both.
    const { media } = Object.values(JSON.parse(localStorage['velmoran.gd.media']))[0] as { media: object };
    localStorage['velmoran.gd.media'] = JSON.stringify(media);
    const entries = (await __velmoran.Store.get('vproj:index')) as object[];
    const noted = { gd: fid, synced: Date.now() };
    await __velmoran.Store.put(
      'vproj:index',
      entries.map((entry) => ({ ...entry, ...noted })),
    );
    const begun = await fetch(`https://www.googleapis.com/upload/drive/v3/files/${fid}?uploadType=resumable`, {
      method: 'PATCH',
      headers: { Authorization: `Bearer ${GD.token}`, 'X-Upload-Content-Length': '2' },
      body: JSON.stringify({ appProperties: { velmoran: 'project', pid } }),
    });
    await fetch(begun.headers.get('Location')!, { method: 'PUT', body: '{}' });
    return fid;
  });
  // Counting begins only now, so the uploads made while preparing the older state don't matter.
  let uploads = 0;
  page.on('request', (request) => {
    if (request.method() === 'PUT') uploads++;
  });
  const synced = await page.evaluate(async () => {
    const { gdSync, gdList } = (globalThis as never as Hooks).__velmoranCloud;
    return [await gdSync(), ...((await gdList()) as { fid: string }[]).map(({ fid }) => fid)];
  });
  // The list holds the same file id as before and no second one, so the project went on in its
  // file. One PUT is the project itself; a second would mean that media were uploaded again.
  expect([synced, uploads]).toEqual([['saved', before], 1]);
});
