/** Two people in one room, with what goes wrong between them. */
import type { Browser, Page } from '@playwright/test';
import { expect, test } from './kit';
import { runSite } from './kit/site';

/**
 * The same input takes the name first and messages afterwards, so its placeholder is what tells
 * which of the two it is waiting for.
 */
const field = (page: Page) => page.locator('#wzchat form input');
const messages = (page: Page) => page.locator('#wzchat li .body');
/** All that the error line has said: it doesn't stay. */
const errors = (page: Page) => page.evaluate('errors');

/**
 * Opens the site as a new person and returns once the chat takes messages. The error listener is
 * set up before the chat is opened, so that a refusal during joining is recorded as well.
 */
async function join(page: Page, address: string, name: string): Promise<void> {
  await page.goto(address);
  await page.locator('#wzchat .wzc-btn').waitFor();
  await page.evaluate(() => {
    const told: string[] = [];
    // A query from `document` stops at the shadow root, so the listener has to go in through the
    // host. Playwright's locators get through by themselves.
    const { shadowRoot } = document.getElementById('wzchat')!;
    const listen = () => {
      const text = shadowRoot!.querySelector('[role=alert]')?.textContent;
      // A text that comes back is kept once, so the list tells which errors were shown and not how
      // often.
      if (text && !told.includes(text)) told.push(text);
    };
    // `characterData` is needed for an alert whose text node is changed in place; `childList`
    // covers text that is put in or taken out.
    new MutationObserver(listen).observe(shadowRoot!, { subtree: true, childList: true, characterData: true });
    Object.assign(globalThis, { errors: told });
  });
  await page.getByRole('button', { name: 'Chat', exact: true }).click();
  await field(page).fill(name);
  await field(page).press('Enter');
  // Until the placeholder changes, the next text typed would still be taken for a name.
  await expect(field(page)).toHaveAttribute('placeholder', 'Write a message');
}

/**
 * Sends whatever the field is asking for, a message or a name, and doesn't wait for the outcome: a
 * refused text may stay in the field, so callers check for themselves.
 */
async function say(page: Page, text: string): Promise<void> {
  await field(page).fill(text);
  await field(page).press('Enter');
}

/**
 * A context of its own means separate storage, so the site sees a second person and not a second
 * tab. Whoever calls this closes the context.
 */
const another = async (browser: Browser) => (await browser.newContext()).newPage();

test('people in a room read each other at once, and no message is lost', async ({
  browser,
  editor,
  page,
}, info) => {
  editor.expectError(/WebSocket|ERR_CONNECTION_REFUSED/);
  const data = info.outputPath('data');
  let site = await runSite(data);
  // The open pages reconnect to the address they came from, so the restarted site has to listen on
  // the same port.
  const port = Number(new URL(site.address).port);
  const other = await another(browser);
  try {
    await join(page, `${site.address}/`, ' Marit   B ');
    await join(other, `${site.address}/help`, 'Tomas');
    await expect(page.locator('#wzchat .on')).toHaveText('2 online');

    await say(page, 'How do I make a title stay?');
    await expect(messages(other)).toHaveText(['How do I make a title stay?']);
    await expect(other.locator('#wzchat li')).toContainText('Marit B');
    await expect(page.locator('#wzchat li')).toContainText('Marit B (you)');
    await expect(field(page)).toHaveValue('');

    // What is refused is there to be changed.
    await say(other, 'Look at https://example.com');
    await expect(field(other)).toHaveValue('Look at https://example.com');
    expect(await errors(other)).toEqual(["Links aren't allowed in the chat."]);
    await other.getByRole('button', { name: 'Report' }).click();
    await expect(other.getByRole('button', { name: 'Reported. Thanks.' })).toBeDisabled();

    await site.end();
    await expect.poll(() => errors(other)).toContain('Connection lost. Reconnecting…');
    // Sent while the site is down: the text has to stay in the field, where the Enter below finds
    // it again.
    await say(other, 'Drag its right edge.');
    await expect(field(other)).toHaveValue('Drag its right edge.');
    site = await runSite(data, {}, { port });
    // Both have to be back before the message goes out, or one might miss it.
    await expect(other.locator('#wzchat .on')).toHaveText('2 online');
    await field(other).press('Enter');
    // The exact list shows that the first message survived the restart and that reconnecting
    // didn't show it twice.
    await expect(messages(page)).toHaveText(['How do I make a title stay?', 'Drag its right edge.']);

    // Two people can't have one name.
    await say(page, 'Thanks');
    await expect(messages(other)).toHaveCount(3);
    await other.getByRole('button', { name: 'Change name' }).click();
    // The field asks for a name at this point, so this is the taken name and the next call is a
    // message. The field then turns back to asking for a name, and after "Tom" it holds "Hello"
    // again.
    await say(other, 'Marit B');
    await say(other, 'Hello');
    await expect(field(other)).toHaveAttribute('placeholder', 'Your name');
    expect(await errors(other)).toContain('Pick another name (2 to 20 letters).');
    await say(other, 'Tom');
    await expect(field(other)).toHaveValue('Hello');
    // A refusal isn't said any more beside the message that was taken.
    await field(other).press('Enter');
    await expect(messages(other)).toHaveCount(4);
    expect(await other.locator('#wzchat [role=alert]').textContent()).toBe('');
  } finally {
    await other.context().close();
    await site.end();
  }
});

test('the chat leaves the editors alone', async ({ editor, page }) => {
  await editor.open('home');
  const button = page.getByRole('button', { name: 'Chat', exact: true });
  await button.click();
  await expect(field(page)).toBeFocused();
  // Escape closes the chat and hands the focus back to the button that opened it.
  await page.keyboard.press('Escape');
  await expect(button).toBeFocused();
  await editor.arrive('audio');
  await expect(button).toBeHidden();
  await editor.arrive('home');
  await button.click();
  // What is typed there would cut clips, or play them.
  await page.evaluate(() => {
    const heard: string[] = [];
    // The listener sits on `window`, so it hears each key that the chat lets through. An empty
    // list means that the editors' shortcuts got none of them.
    addEventListener('keydown', ({ key }) => heard.push(key));
    Object.assign(globalThis, { heard });
  });
  await field(page).pressSequentially('s t');
  await expect(field(page)).toHaveValue('s t');
  expect(await page.evaluate('heard')).toEqual([]);
  await page.keyboard.press('Escape');
  // On a phone, it would lie on the dialog's own button.
  await page.setViewportSize({ width: 390, height: 844 });
  await page.locator('#hLink').click();
  await expect(button).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(button).toBeVisible();
});
