/*
 * Plays two devices that share designs through one sync code and checks that both end up with the
 * same work, whoever saved last, was offline, deleted or edited live. Each test starts with a red
 * photo saved and the sync dialog open; turnOn then makes the code, and connect enters it in a
 * browser context of its own, which has separate storage. write changes and saves the open design,
 * while hold and first keep requests back to fix which device's change arrives first. The outcome
 * is read from layer names, the stored index and version lists, and canvas pixels.
 */
import type { BrowserContext, Page } from '@playwright/test';
import type { ImageEditorState } from '../src/image/core';
import { expect, test as inEditor, media } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imAddText(options: object): void;
  imSaveNow(): Promise<boolean>;
  imShareStart(): Promise<string | null>;
  imSyncMerge(): Promise<boolean>;
  imSyncPush(id: string): Promise<unknown>;
};
declare const __velmoran: { Store: { get(key: string): Promise<unknown> } };

const layers = (page: Page) =>
  page.evaluate(() => __velmoranImage.IM?.doc?.layers.map(({ name }) => name).join());
const cards = (page: Page) => page.locator('#imRecent .imcard b').allTextContents();
const card = (page: Page) => page.locator('#imRecent .imopen').first();

/** Adds a text, saves, and sends at once what would be sent a little later. */
const write = (page: Page, text: string, isSent = true) =>
  page.evaluate(
    async ([name, send]) => {
      // The name equals the text, so layers shows it and hasVersion finds it. Saving comes before
      // sending, and the design must be open, as its id is read from IM.pid.
      const { imAddText, imSaveNow, imSyncPush, IM } = __velmoranImage;
      imAddText({ text: name, name });
      await imSaveNow();
      if (send) await imSyncPush(IM.pid!);
    },
    [text, isSent] as const,
  );

const hasVersion = (page: Page, text: string) =>
  page.evaluate(async (name) => {
    const versions = (await __velmoran.Store.get(`iver:${__velmoranImage.IM.pid}`)) as { doc: string }[];
    return versions.some(({ doc }) => doc.includes(name));
  }, text);

/** Saves that are half a second apart count as one. */
async function pause(): Promise<void> {
  const saved = Date.now();
  await expect.poll(() => Date.now() - saved).toBeGreaterThan(500);
}

/** Requests like this don't get through from here until the answer is called. */
async function hold(page: Page, url: string): Promise<() => Promise<void>> {
  // The promise runs its function at once, so end is already the resolver when hold returns.
  let end = () => {};
  const over = new Promise<void>((resolve) => {
    end = resolve;
  });
  // A released request falls back to handlers registered earlier, so another hold or stub that
  // matches it still applies.
  await page.route(url, (route) => over.then(() => route.fallback()));
  return () => {
    // Everything waiting is let go before the handler is taken off; unroute without a handler
    // removes every one registered for this same pattern.
    end();
    return page.unroute(url);
  };
}

/** Runs this while nothing gets through from here: the device would send its own design after a while. */
async function first(page: Page, work: () => Promise<unknown>): Promise<void> {
  // The hold must be in place before the work starts, or a request could slip out ahead of it.
  const goOn = await hold(page, '**/api/sync/**');
  await work();
  await goOn();
}

const middle = (page: Page) =>
  page.evaluate(() => {
    // For the red photo this is near 255,0,0,255; JPEG can shift the values a little, so the tests
    // allow 250 to 259 for red and single digits for green and blue.
    const canvas = document.querySelector<HTMLCanvasElement>('#imCanvas')!;
    return canvas
      .getContext('2d')!
      .getImageData(canvas.width / 2, canvas.height / 2 + 100, 1, 1)
      .data.join();
  });

async function enterCode(page: Page, code: string): Promise<void> {
  await page.locator('#imSyncB').click();
  await page.locator('#imCodeIn').fill(code);
  await page.locator('#imCodeIn').press('Enter');
  await expect(page.getByRole('dialog')).toContainText('Synced across your devices');
  await page.getByRole('button', { name: 'Done' }).click();
}

async function turnOn(page: Page): Promise<string> {
  // The dialog about sync has to be open already, which is how the beforeEach leaves it.
  await page.locator('#imSyncOn').click();
  const code = await page.locator('#imCodeTxt').textContent();
  await page.getByRole('button', { name: 'Done' }).click();
  return code!;
}

const test = inEditor.extend<{
  /** Another device gets the code, and shows the designs. */
  connect(code: string): Promise<Page>;
}>({
  async connect({ browser, baseURL }, use) {
    const devices: BrowserContext[] = [];
    await use(async (code) => {
      const device = await browser.newContext({ baseURL });
      devices.push(device);
      const page = await device.newPage();
      await page.goto('/#image');
      await enterCode(page, code);
      return page;
    });
    // This runs once use has returned, after the test and also when it failed.
    await Promise.all(devices.map((device) => device.close()));
  },
});

// A red photo lies among the saved designs, and the dialog about sync is open.
test.beforeEach(async ({ editor, page }) => {
  const photo = media('shore.jpg', '-f lavfi -i color=red:s=640x480 -frames:v 1');
  await editor.open('image');
  await editor.pick(() => page.locator('#imOpenB').click(), photo);
  await expect.poll(() => layers(page)).toBe('shore');
  await page.locator('#imBack').click();
  await page.locator('#imSyncB').click();
});

test('two devices with one code have the same designs, and neither loses its work', async ({
  editor,
  page,
  connect,
}) => {
  await page.locator('#imCodeIn').fill('abcd-efgh');
  await page.locator('#imCodeJoin').click();
  await expect(editor.toast()).toContainText('That code looks too short.');
  const code = await turnOn(page);
  // Six groups of four make 24 characters, without 0 and 1.
  expect(code).toMatch(/^([a-z2-9]{4}-){5}[a-z2-9]{4}$/);

  // Spaces around the code and capital letters must not matter when it is entered.
  const phone = await connect(` ${code.toUpperCase()} `);
  expect(await cards(phone)).toEqual(['shore']);
  await card(phone).click();
  await expect.poll(() => layers(phone)).toBe('shore');
  await expect.poll(() => middle(phone)).toMatch(/^25\d,\d,\d,255$/);

  // Both change it; the later save wins, and the other one goes into the version history.
  await card(page).click();
  // Holds only the designs themselves, not the list of them, so the page can learn of a newer one
  // but not get it yet.
  const bring = await hold(page, '**/api/sync/*/p/*');
  await first(page, async () => {
    await write(page, 'On the computer', false);
    // The pause makes the phone's save clearly the later one, which therefore wins.
    await pause();
    await write(phone, 'On the phone');
  });
  // Whoever goes back to the list while it comes stays there.
  const comeBack = () => window.dispatchEvent(new Event('online'));
  // The online event sets off a comparison with the cloud, as if the connection had just returned.
  await page.evaluate(comeBack);
  await expect(page.getByText('Getting your design from the cloud')).toBeVisible();
  // The event is sent straight to the button, since a click would first wait until nothing covers
  // it.
  await page.locator('#imBack').dispatchEvent('click');
  await expect(page.locator('#imStart')).toBeVisible();
  await bring();
  await expect.poll(() => layers(page)).toBe('shore,On the phone');
  await expect(page.locator('#imStart')).toBeVisible();
  // Reads the mark in the stored index, not the screen; the one design is the first entry.
  const isNewer = () =>
    page.evaluate(async () => {
      const [entry] = (await __velmoran.Store.get('iproj:index')) as { cloudNewer?: boolean }[];
      return entry!.cloudNewer;
    });
  await card(page).click();
  await expect.poll(() => layers(page)).toBe('shore,On the phone');
  await expect.poll(() => hasVersion(page, 'On the computer')).toBe(true);
  await expect(editor.toast()).toContainText('How it was here is in the version history.');
  await page.locator('#toastAct').click();
  await expect(page.getByRole('dialog')).toContainText('Version history');
  await page.getByRole('button', { name: 'Close' }).click();

  // Looking at it makes nothing new.
  const changed = () =>
    phone.evaluate(async () => {
      await __velmoranImage.imSaveNow();
      const [entry] = (await __velmoran.Store.get('iproj:index')) as { updated: number }[];
      return entry!.updated;
    });
  // Saving an unchanged design must leave its time alone, otherwise merely looking would make this
  // copy the later one and beat real changes.
  const before = await changed();
  await phone.locator('#imBack').click();
  await card(phone).click();
  await phone.reload();
  await expect.poll(() => layers(phone)).toBe('shore,On the phone');
  expect(await changed()).toBe(before);
  await write(phone, 'Later');
  // While something is being stored, nothing else takes its place.
  await expect(async () => {
    await page.evaluate(comeBack);
    expect(await layers(page)).toBe('shore,On the phone,Later');
  }).toPass();

  // Without a connection, what is newer elsewhere can't be had, and what is here stays.
  await write(page, 'Unseen');
  await pause();
  // The phone hasn't seen "Unseen", so its later save wins and "Unseen" moves to its version
  // history.
  await write(phone, 'Last');
  await expect(phone.locator('#toastMsg')).toContainText('was changed on another device, too');
  await expect.poll(() => hasVersion(phone, 'Unseen')).toBe(true);
  await page.locator('#imBack').click();
  // The page now knows of "Last" without having it, which the offline steps below need.
  await expect.poll(isNewer).toBe(true);
  editor.expectError(/Failed to load resource/);
  await page.route('**/api/sync/**', (route) => route.abort());
  await card(page).click();
  await expect(editor.toast()).toHaveText("Couldn't get that design. Check your connection.");
  expect(await layers(page)).toBe('shore,On the phone,Later,Unseen');

  // Once the cloud has it no more, what is here opens.
  await page.route('**/api/sync/*/p/**', (route) => route.fulfill({ status: 404 }));
  // The route registered last is asked first: designs get a 404 while the rest of sync is still
  // cut off.
  await card(page).click();
  await expect(page.locator('#imEditor')).toBeVisible();
  expect(await layers(page)).toBe('shore,On the phone,Later,Unseen');
  await page.locator('#imBack').click();
  await page.unroute('**/api/sync/*/p/**');
  await page.unroute('**/api/sync/**');

  // Without the code, the list tells of what is here, and another code's cloud would get it.
  await page.evaluate(() => __velmoranImage.imSyncMerge());
  expect(await isNewer()).toBe(true);
  await page.locator('#imSyncB').click();
  await page.getByRole('button', { name: 'Turn off sync on this device' }).click();
  await expect.poll(isNewer).toBe(false);
  // The mark was cleared with the code, and comes back when the same code compares the two copies
  // anew.
  await enterCode(page, code);
  expect(await isNewer()).toBe(true);
  await page.route('**/api/sync/**', (route) => route.abort());

  // Deleted while offline: it doesn't come back from the cloud, and the phone keeps its own without sending it again.
  await page.locator('.imdel').click();
  await expect(page.getByRole('dialog')).toContainText('from your cloud space');
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect.poll(() => cards(page)).toEqual([]);
  await page.unroute('**/api/sync/**');
  const inCloud = async () => {
    // Requests made through page.request don't pass the page's routes, so this is what the server
    // really lists. It takes the code without dashes.
    const answer = await page.request.get(`/api/sync/${code.replaceAll('-', '')}/list`);
    return ((await answer.json()) as { items: unknown[] }).items.length;
  };
  expect(await inCloud()).toBe(1);
  await editor.reload();
  await expect.poll(inCloud).toBe(0);
  await phone.locator('#imBack').click();
  // Only when the merge is over do the counts mean something, since the phone could otherwise
  // still be about to send its copy.
  await expect.poll(() => phone.evaluate(() => __velmoranImage.IM.syncMerging)).toBe(false);
  expect(await cards(phone)).toEqual(['shore']);
  expect(await inCloud()).toBe(0);
  expect(await cards(page)).toEqual([]);
});

test('a design counts as sent once its pictures are, and is never opened without them unasked', async ({
  editor,
  page,
  connect,
}) => {
  editor.expectError(/Failed to load resource/);
  // Only requests for pictures fail, so the design itself reaches the cloud without its photo.
  await page.route('**/api/sync/*/b/**', (route) => route.fulfill({ status: 507 }));
  const code = await turnOn(page);
  await expect(editor.toast()).toHaveText('Your cloud space is full. Delete some designs to keep syncing.');
  await page.locator('#imSyncB').click();
  await expect(page.getByRole('dialog')).toContainText('One of your designs is still on the way to your');
  await page.getByRole('button', { name: 'Done' }).click();

  const phone = await connect(code);
  await card(phone).click();
  await expect(phone.getByRole('dialog')).toContainText('A picture is still on the device');
  await phone.getByRole('button', { name: 'Cancel' }).click();
  await expect(phone.locator('#imEditor')).toBeHidden();

  // Back at its designs, the first device tries again.
  await page.unroute('**/api/sync/*/b/**');
  await card(page).click();
  await write(page, 'More', false);
  // Waiting starts before the click, or a quick answer could be missed.
  const sent = page.waitForResponse((answer) => /\/b\//.test(answer.url()) && answer.ok());
  await page.locator('#imBack').click();
  await sent;
  const isSent = () =>
    page.evaluate(async () => {
      const [entry] = (await __velmoran.Store.get('iproj:index')) as { updated: number; synced?: number }[];
      // A design that was never sent has no synced time, which counts as 0 and so as not sent.
      return (entry!.synced ?? 0) >= entry!.updated;
    });
  await expect.poll(isSent).toBe(true);
  // What the cloud had of it was this device's own.
  await expect(editor.toast()).not.toContainText('another device');
  await card(phone).click();
  await expect.poll(() => layers(phone)).toBe('shore,More');
  await expect.poll(() => middle(phone)).toMatch(/^25\d,\d,\d,255$/);

  // Whoever deletes a design doesn't delete what another device has made of it unseen.
  await write(phone, 'Unseen');
  await page.locator('.imdel').click();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect(editor.toast()).toContainText('“shore” was changed on another device meanwhile');
  // The deletion has to give way: after a merge and a reload the design is there with the phone's
  // layer.
  await page.evaluate(() => __velmoranImage.imSyncMerge());
  await editor.reload();
  await card(page).click();
  await expect.poll(() => layers(page)).toBe('shore,More,Unseen');
});

test('a design that is edited together on two devices with one code stays one', async ({ page, connect }) => {
  const code = await turnOn(page);
  await card(page).click();
  expect(await page.evaluate(() => __velmoranImage.imShareStart())).toMatch(/^[a-z2-9]{24}$/);
  await write(page, 'Shared');

  const phone = await connect(code);
  await card(phone).click();
  await expect(phone.locator('#imShareB')).toHaveText('Live');
  await expect.poll(() => layers(phone)).toBe('shore,Shared');
  // On the list, the phone stays in the shared design and must still receive what the other one
  // adds.
  await phone.locator('#imBack').click();
  await write(page, 'Meanwhile');
  await expect.poll(() => layers(phone)).toBe('shore,Shared,Meanwhile');
  await write(phone, 'On the phone');
  await expect.poll(() => layers(page)).toBe('shore,Shared,Meanwhile,On the phone');
  // Leaving and opening again has to join the same shared design, not start a copy.
  await page.locator('#imBack').click();
  await card(page).click();
  await expect(page.locator('#imShareB')).toHaveText('Live');
  await write(page, 'Last');
  await expect.poll(() => layers(phone)).toBe('shore,Shared,Meanwhile,On the phone,Last');
});
