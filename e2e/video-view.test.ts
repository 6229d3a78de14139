/*
 * Drives the video editor in a browser and checks its layout, its transport buttons and its time
 * display. The `editor` fixture opens the editor. Where a project is needed, a text item is pushed
 * straight into `VX` through the page's `__velmoran` hook and `vRefresh` is called, so the view is
 * measured against known data: one item from 0 to 3 s.
 */
import { expect, test } from './kit';

/** What other rooms and the tool search find the editor's parts by. */
const IDS =
  'vPrevWrap vPrev vGz vGzBox vGuideV vGuideH vScroll vInner vHeads vTc vDur vMeta vTools vBin vProps vEmpty vMeter ' +
  'vMc vDock vVolTip vProjName vUndo vRedo vStart vBack vFwd veAdd veLink';

test('the video editor opens empty, with its parts in place, wide and narrow', async ({ editor, page }) => {
  await editor.open('video');
  await expect(page.locator('#vEmpty')).toBeVisible();
  await expect(page.locator('#vUndo')).toBeDisabled();
  // Exactly one is asked for, so a missing part and a doubled id both fail; the id is the message
  // that tells which.
  for (const id of IDS.split(' ')) await expect(page.locator(`#${id}`), id).toHaveCount(1);

  for (const width of [1440, 900, 390]) {
    await page.setViewportSize({ width, height: 844 });
    // `scrollWidth` counts what sticks out to the right, so a positive difference means the page
    // can be scrolled sideways.
    const spill = await page.evaluate(() => document.documentElement.scrollWidth - innerWidth);
    expect(spill, `at ${width} px`).toBeLessThanOrEqual(0);
  }
});

test('the view follows what is in the project', async ({ editor, page }) => {
  await editor.open('video');
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = (window as never)['__velmoran'] as typeof import('../src/video/core');
    VX.texts.push(normItem({ id: 1, text: 'Hello', start: 0, dur: 3 }, 'text'));
    vRefresh();
  });
  await expect(page.locator('#vEmpty')).toBeHidden();
  await expect(page.locator('#vMeta')).toHaveText('16:9 · 0:03');
  await page.locator('#vFwd').click();
  // The playhead now stands at the end, and the button must not switch itself off there.
  await expect(page.locator('#vFwd')).toBeEnabled();
  expect(await page.evaluate(() => ((window as never)['__velmoran'] as { VX: { time: number } }).VX.time)).toBe(
    3,
  );

  // A laptop, a tablet, a phone both ways, and a window at 200 %: picture, buttons and lanes are all in view.
  const shapes = [
    [1280, 640],
    [820, 1180],
    [390, 844],
    [844, 390],
    [720, 450],
  ] as const;
  for (const [width, height] of shapes) {
    await page.setViewportSize({ width, height });
    const picture = page.locator('#vPrev');
    // Polled, since the layout may need a moment after the resize. In the 1280 × 640 window the
    // picture must be higher than 128 px.
    await expect
      .poll(async () => (await picture.boundingBox())?.height, `${width}`)
      .toBeGreaterThan(height / 5);
    for (const part of [picture, page.locator('#vPlay'), page.locator('#vHeads :text-is("V1"):visible')]) {
      await expect(part, `at ${width} × ${height}`).toBeInViewport({ ratio: 1 });
    }
  }
});

test('the time is read in frames, at a rate that can be undone', async ({ editor, page }) => {
  await editor.open('video');
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = (window as never)['__velmoran'] as typeof import('../src/video/core');
    VX.texts.push(normItem({ id: 1, text: 'Hello', start: 0, dur: 3 }, 'text'));
    vRefresh();
  });
  const choose = async (row: string) => {
    await page.locator('#vTc').press('Enter');
    await page.getByRole('menuitem', { name: row }).click();
  };
  await choose('Show timecode');
  await expect(page.locator('#vDur')).toHaveText('00:00:03:00');
  await choose('Project frame rate 29.97');
  // The semicolon before the frames marks drop-frame counting, which goes with 29.97. Three
  // seconds are 89.9 frames, so the nearest is frame 90, read as 3 s and no frames.
  await expect(page.locator('#vTc')).toHaveText('00:00:00;00');
  await page.locator('#vFwd').click();
  await expect(page.locator('#vTc')).toHaveText('00:00:03;00');
  await page.locator('#vUndo').click();
  // One undo takes back the rate alone: the colon returns, while the playhead stays at 3 s.
  await expect(page.locator('#vTc')).toHaveText('00:00:03:00');
  await editor.reload();
  await expect(page.locator('#vRuler label').nth(1)).toHaveText(/^00:00:0\d:00$/);
});
