import { expect, media, test } from './kit';

test('the check before posting finds what is wrong for an app, and its fixes mend it', async ({
  editor,
  page,
}) => {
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
    Object.assign(VX.texts[0]!, { xf: { ...VX.texts[0]!.xf, y: 0.45 } });
  });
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
  await expect(editor.toast()).toHaveText('Cut 1.1 s from the start');
  await expect(row('Safe zones')).toContainText("1 text item sits under Instagram Reels's buttons or caption.");
  await row('Safe zones').getByRole('button').click();
  await expect(page.locator('#vSafe')).toBeVisible();
  await page.screenshot({ path: '/tmp/publish-check.png' });

  await page.locator('#pcPlat').selectOption('shorts');
  await expect(row('Safe zones')).toContainText('Nothing important sits');
  await expect(row('First seconds')).not.toContainText('Nothing happens');
  await page.getByRole('button', { name: 'Export', exact: true }).last().click();
  await expect(page.locator('#mTitle')).toHaveText(/Export/);
});
