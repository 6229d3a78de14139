import { expect, test } from './kit';

/** What other rooms and the tool search find the editor's parts by. */
const IDS =
  'vPrevWrap vPrev vGz vGzBox vGuideV vGuideH vScroll vInner vHeads vTc vDur vMeta vTools vBin vProps vEmpty vMeter ' +
  'vMc vDock vVolTip vProjName vUndo vRedo vStart vBack vFwd veAdd veLink';

test('the video editor opens empty, with its parts in place, wide and narrow', async ({ editor, page }) => {
  await editor.open('video');
  await expect(page.locator('#vEmpty')).toBeVisible();
  await expect(page.locator('#vUndo')).toBeDisabled();
  for (const id of IDS.split(' ')) await expect(page.locator(`#${id}`), id).toHaveCount(1);

  for (const width of [1440, 900, 390]) {
    await page.setViewportSize({ width, height: 844 });
    const spill = await page.evaluate(() => document.documentElement.scrollWidth - innerWidth);
    expect(spill, `at ${width} px`).toBeLessThanOrEqual(0);
  }
});
