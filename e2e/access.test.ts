/*
 * Checks that the editor can be used with a screen reader or by keys alone. Two tests collect
 * controls without a name and texts too faint to read, first in each view, then with a video and a
 * photo open, and expect to find none. The last follows the focus when the focused button is
 * switched off.
 */
import type { Page } from '@playwright/test';
import { expect, media, test } from './kit';
import { faintTexts, namelessControls } from './kit/readable';

const faults = async (page: Page) => [...(await namelessControls(page)), ...(await faintTexts(page))];

test('in every view, each control has a name and each text can be read', async ({ editor, page }) => {
  await editor.open();
  expect(await faults(page)).toEqual([]);
  const sections = await page.locator('main > section').evaluateAll((all) => all.map(({ id }) => id));
  for (const view of sections.map((id) => id.replace('view-', ''))) {
    await editor.arrive(view);
    expect.soft(await faults(page), view).toEqual([]);
  }
});

test('so it is with an open video and an open photo, all their settings unfolded', async ({ editor, page }) => {
  const unfold = () =>
    page.locator('main details').evaluateAll((all) => {
      // Controls in a folded section are not displayed, so a check would miss them.
      for (const section of all) (section as HTMLDetailsElement).open = true;
    });
  await editor.openClip(media('clip.mp4', '-f lavfi -i testsrc2=s=320x180:d=1 -f lavfi -i sine=d=1 -shortest'));
  await page.locator('.vitem').first().focus();
  await page.keyboard.press('Enter');
  await unfold();
  expect.soft(await faults(page)).toEqual([]);

  await editor.arrive('image');
  await editor.pick(
    () => page.locator('#imOpenB').click(),
    media('photo.png', '-f lavfi -i testsrc2=s=320x180 -frames:v 1'),
  );
  await page.locator('#im-opacity').waitFor();
  await unfold();
  expect.soft(await faults(page)).toEqual([]);
});

test('when the button that was pressed is switched off or gone, keys go on close by', async ({
  editor,
  page,
}) => {
  await editor.open('keys');
  await page.locator('#ksAddPart').focus();
  await page.keyboard.press('Enter');
  const undo = page.locator('#ksUndoB');
  await undo.focus();
  await page.keyboard.press('Enter');
  await expect(undo).toBeDisabled();
  // A disabled button takes no keys. The focus must be on a visible element around it, from which
  // Tab goes on to the next control instead of starting at the top of the page.
  await expect(page.locator(':focus', { has: undo })).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(page.locator('#ksLen')).toBeFocused();
});
