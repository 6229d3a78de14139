import { expect, test } from './kit';

test('views follow the address, the buttons and the browser’s own Back', async ({ editor, page }) => {
  await editor.open('nowhere');
  await expect(page.locator('#view-home')).toBeVisible();
  expect(page.url()).toContain('#nowhere');

  await page.locator('.nav [data-go=audio]').click();
  await expect(page.locator('#view-audio')).toBeVisible();
  await expect(page.locator('#view-home')).toBeHidden();
  await expect(page.locator('.nav [aria-current]')).toHaveText('Audio');

  await page.locator('.brand').click();
  await expect(page.locator('#view-home')).toBeVisible();
  expect(page.url()).not.toContain('#');
  await page.goBack();
  await expect(page.locator('#view-audio')).toBeVisible();
});
