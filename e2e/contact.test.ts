/** Writing to the site's owner, and what the site counts. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from './kit';
import { runSite } from './kit/site';

test('a message is kept when it isn’t taken, and says where it comes from', async ({ editor, page }, info) => {
  // Both are provoked below: the refusal of a blank name and the try without a connection.
  editor.expectError(/400|ERR_INTERNET_DISCONNECTED/);
  const data = info.outputPath('data');
  // A site of its own with its own data folder, so that the kept message can be read from disk at
  // the end.
  const site = await runSite(data);
  try {
    await page.goto(`${site.address}/contact?topic=idea`);
    const message = page.locator('#message');
    await expect(page.locator('#messageLabel')).toHaveText('What would you like Velmoran to do?');
    await expect(page.locator('#deviceBox')).toBeHidden();
    await page.getByText("Something's broken").click();
    await expect(page.locator('#deviceLine')).toHaveText(/^Chrome \d+ on Linux, screen 1440×900, /);
    await message.fill('The title stayed.');
    // A single space isn't an empty field, so the form is still sent and the missing name comes
    // back as an answer.
    await page.getByLabel('Your name').fill(' ');
    // An apostrophe and an umlaut are unusual in an address, but must not keep the message from
    // being sent.
    await page.getByLabel('Your email').fill("marit.o'neil@müller.example");

    await page.context().setOffline(true);
    await page.getByRole('button', { name: 'Send message' }).click();
    await expect(page.locator('#failed')).toContainText('Check your connection and try again.');
    await page.context().setOffline(false);
    await page.getByRole('button', { name: 'Send message' }).click();
    await expect(page.locator('#failed')).toContainText('Please tell us your name.');
    // Neither failure may cost the writer the text.
    await expect(message).toHaveValue('The title stayed.');
    await page.getByLabel('Your name').fill('Marit');
    await page.getByRole('button', { name: 'Send message' }).click();
    await expect(page.locator('#sent')).toBeVisible();
    await expect(page.locator('#failed')).toBeHidden();
    await expect(message).toBeHidden();

    // One JSON object to a line; the first is the message just sent.
    const [kept] = readFileSync(join(data, 'contact/messages.jsonl'), 'utf8').trim().split('\n');
    expect(JSON.parse(kept!)).toMatchObject({ topic: 'Bug report', device: expect.stringContaining('Chrome') });
  } finally {
    await site.end();
  }
});

test('visits are counted until somebody says no', async ({ page }) => {
  // Runs in every new document before the page's own scripts. The list lives in `sessionStorage`,
  // as a variable would be lost on the way to the next page.
  await page.addInitScript(() => {
    const sent: string[] = JSON.parse(sessionStorage.getItem('sent') ?? '[]');
    navigator.sendBeacon = (to, body) => {
      sent.push(`${to} ${body}`);
      sessionStorage.setItem('sent', JSON.stringify(sent));
      return true;
    };
  });
  const sent = async () => JSON.parse((await page.evaluate("sessionStorage.getItem('sent')")) as string);
  await page.goto('/help?edit=secret');
  await page.mouse.click(5, 300);
  await page.goto('/terms');
  // One entry after two pages: `/help` was reported on leaving it, and `/terms` is still open.
  const [first, ...others] = (await sent()) as string[];
  expect(others).toEqual([]);
  // The query keeps its name but not its value: `edit=secret` arrives as `?edit=`.
  expect(JSON.parse(first!.replace('/api/v ', ''))).toMatchObject({ p: '/help', q: '?edit=', x: 1, g: 0 });
  await page.goto('/terms?qj-ignore=1');
  // Read only now, because leaving the earlier `/terms` may have added an entry. From here on the
  // number must stay, on later pages without the parameter, too.
  const before = (await sent()).length;
  await page.goto('/help');
  await page.goto('/terms');
  expect(await sent()).toHaveLength(before);
});
