/*
 * Opens sound files by their address, with a made-up host answered by the test itself. Bad,
 * refused and good links go through the audio editor first, then a good one through the mixer.
 */
import { readFileSync } from 'node:fs';
import { expect, media, test } from './kit';

test('files are opened from links, and refusals are explained', async ({ editor, page }) => {
  editor.expectError(/403/);
  const tone = media('tone.wav', '-f lavfi -i sine=440:duration=1:sample_rate=44100');
  // The host is foreign to the page, which could read neither answer without this header.
  const headers = { 'Access-Control-Allow-Origin': '*' };
  await page.route('https://sounds.example/**', (route) =>
    route.request().url().endsWith('closed')
      ? route.fulfill({ status: 403, headers })
      : route.fulfill({ body: readFileSync(tone), contentType: 'audio/wav', headers }),
  );
  await editor.open('audio');
  const link = async (address: string) => {
    // The field may still be open from the link before.
    if (!(await page.locator('#lnUrl').isVisible())) await page.locator('#bLink').click();
    await page.locator('#lnUrl').fill(address);
    await page.keyboard.press('Enter');
  };
  await link('no link');
  await expect(editor.toast()).toHaveText("That doesn't look like a link.");
  await link('https://sounds.example/closed');
  await expect(editor.toast()).toContainText("Couldn't download that link.");
  await link('https://sounds.example/My%20tone');
  // The space is decoded, and the ending is one that the link lacks.
  await expect(editor.toast()).toHaveText('Opened My tone.wav');

  await editor.open('mix');
  await page.locator('#meLink').click();
  await page.locator('#lnUrl').fill('https://sounds.example/bell.wav');
  await page.getByRole('button', { name: 'Open', exact: true }).click();
  await expect(page.getByLabel('bell clip')).toBeVisible();
});
