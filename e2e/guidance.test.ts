/*
 * Follows the help that the editor offers: suggestions when it is empty, tips, short messages, the
 * tour and dialogs. Much of it concerns what must be gone or must not be covered, so positions are
 * measured and absence is checked after something had time to appear. The second half repeats the
 * visit with a touch screen, where holding, tapping and the on-screen keyboard change what is
 * right.
 */
import { expect, test } from './kit';

test('an empty editor suggests what to begin with', async ({ editor, page }) => {
  await editor.open('audio');
  // The wait begins before the click, or the event could pass unnoticed. It is awaited afterwards,
  // as nothing would open a chooser until then.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Remove background noise' }).click();
  await chooser;
  await page.getByRole('button', { name: 'No file handy? Try a voice recorded in a noisy room' }).click();
  await expect(page.locator('#fileName')).toHaveValue('Podcast intro (noisy room)');
  await expect(page.getByText('What do you want to do?')).toBeHidden();
});

test('a view’s tip comes back until it is understood', async ({ editor, page }) => {
  await editor.open('mix', '?uxtips');
  const tip = page.getByRole('status').filter({ hasText: 'Drag a track to move it in time' });
  await expect(tip).toBeVisible();
  await page.locator('.nav [data-go=audio]').click();
  // Leaving the view takes the tip away but doesn't count as having understood it, so it has to be
  // back when the view is opened again.
  await expect(tip).toHaveCount(0);
  await page.locator('#view-audio [data-go=mix]').click();
  await tip.getByRole('button', { name: 'Got it' }).click();
  await page.reload();
  await expect(page.locator('#view-mix')).toBeVisible();
  // Right after loading there is no tip in any case, so an immediate check would prove nothing.
  // This gives one time to turn up.
  await page.waitForTimeout(2600);
  await expect(tip).toHaveCount(0);
});

test('messages and tips lie over nobody’s work, and go with their view, as dialogs do', async ({
  editor,
  page,
}) => {
  await editor.open('home', '?uxtips');
  await page.locator('.nav [data-go=audio]').click();
  const box = async (selector: string) => (await page.locator(selector).boundingBox())!;
  // The box is kept because the tip will be gone when the message is compared with it.
  const tip = await box('.uxtip');
  const bar = await box('#view-audio .filebar');
  expect(tip.y + tip.height).toBeLessThanOrEqual(bar.y);
  const transport = await box('#view-audio .transport');
  // Even with a tip above the file bar, the transport has to end within the first 900 pixels.
  expect(transport.y + transport.height).toBeLessThanOrEqual(900);

  await page.locator('#eExample').click();
  // Who has done something needs no tip.
  await expect(page.locator('.uxtip')).toHaveCount(0);
  const toast = page.locator('.toast.show');
  const loop = async () => {
    await page.keyboard.press('l');
    await expect(toast).toContainText('Loop');
  };
  await loop();
  const message = await box('.toast');
  // The message appears above the place where the tip had been, and so above the file bar too.
  expect(message.y + message.height).toBeLessThanOrEqual(tip.y);
  await page.keyboard.press('?');
  await expect(page.getByRole('dialog')).toBeVisible();
  await expect(toast).toHaveCount(0);
  await page.keyboard.press('Escape');
  // Raises a new message, since the dialog has removed the first one.
  await loop();
  await page.locator('#view-audio [data-go=mix]').click();
  await expect(toast).toHaveCount(0);

  await page.goBack();
  await expect(page.locator('#view-audio')).toBeVisible();
  await page.keyboard.press('?');
  await expect(page.getByRole('dialog')).toBeVisible();
  // One step back does both: it leaves for the start page and takes the open dialog along.
  await page.goBack();
  await expect(page.locator('.hero')).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test.describe('on a touch screen', () => {
  test.use({ hasTouch: true, viewport: { width: 390, height: 844 } });

  test('a held icon button says its name instead of acting', async ({ editor, page }) => {
    await editor.open('audio');
    const search = page.locator('#uxSearchB');
    const box = (await search.boundingBox())!;
    // `tap` lets go at once, so a held finger needs raw touch events. The finger stays down for as
    // long as the name takes to appear.
    const touch = await page.context().newCDPSession(page);
    const at = [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }];
    await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at });
    await expect(page.locator('.tip').filter({ hasText: 'Find a tool' })).toBeVisible();
    await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    // Leaves time for a late click, which would open the dialog that must stay closed.
    await page.waitForTimeout(300);
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await search.tap();
    const tools = page.getByRole('dialog', { name: 'Find a tool' });
    await tools.getByText('Close').tap();
    await expect(tools).toHaveCount(0);
  });

  test('the tour of the video editor begins where files are added, and dialogs cover it', async ({
    editor,
    page,
  }) => {
    await editor.open('video', '?uxtips');
    const tour = page.getByRole('status').filter({ hasText: '1 of 4' });
    await expect(tour).toContainText('Add your videos');
    await page.locator('#uxSearchB').tap();
    await expect(page.getByRole('dialog', { name: 'Find a tool' })).toBeVisible();
    const { x, y, width, height } = (await tour.boundingBox())!;
    // Asks what lies topmost at the centre of the tour. Being visible wouldn't tell, since an
    // element that is covered still counts as visible.
    const top = await page.evaluate(
      ([left, down]) => document.elementFromPoint(left!, down!)?.closest('[role=status]') ?? null,
      [x + width / 2, y + height / 2],
    );
    expect(top).toBeNull();
  });

  test('a dialog opens without the keyboard, which would cover it', async ({ editor, page }) => {
    await editor.open('audio');
    await page.locator('#eExample').tap();
    await page.locator('#bExport').tap();
    // The dialog itself takes the focus. If its text field did, a phone would bring up the
    // keyboard; that may happen once the user taps the field.
    await expect(page.getByRole('dialog')).toBeFocused();
    await page.locator('#exName').tap();
    await expect(page.locator('#exName')).toBeFocused();
  });
});
