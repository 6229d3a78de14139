import type { Page } from '@playwright/test';
import type { ST_DEST } from '../src/quicktools/send/tables';
import type { Store } from '../src/shell';
import type { VX as Video, vNewProject } from '../src/video/core';
import { expect, test } from './kit';

declare const __velmoran: { VX: typeof Video; Store: typeof Store; vNewProject: typeof vNewProject };
declare const __studio: { ST_DEST: typeof ST_DEST };

/** The sound that the video plays: its name, and how much of it. */
const heard = (page: Page) =>
  page.evaluate(() => {
    const { audio, media } = __velmoran.VX;
    return audio.map((item) => [media.get(item.mediaId)!.name, Math.round((item.out - item.in) * 10) / 10]);
  });

test('a beat in a video is changed in the beat maker it came from, and the video follows', async ({
  editor,
  page,
}) => {
  await editor.open('beats');
  await page.locator('#bmPreset').selectOption('Disco');
  await page.locator('#view-beats .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to Video' }).click();
  await expect(editor.toast()).toHaveText('Added to your video.');
  await page.getByRole('button', { name: 'Go there' }).click();
  // What was said to be there is kept already.
  await editor.reload();
  await expect(page.locator('.vmedia .stfrom')).toHaveText('from Beat maker');
  expect(await heard(page)).toEqual([['Beat 118 BPM', 8.1]]);

  // The next day: another beat is open.
  await editor.open('beats');
  await page.locator('#bmClear').click();
  await page.getByRole('button', { name: 'Kick step 1', exact: true }).click();
  await editor.open('video');
  await page.getByRole('button', { name: 'Edit in Beat maker' }).click();
  await expect(page.locator('.stret')).toContainText('Editing Beat 118 BPM for your video');
  await expect(page.getByRole('button', { name: 'Kick step 5 accent' })).toBeVisible();
  await page.locator('#bmBpm').fill('60');
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toHaveText('Updated in your video.');
  await page.getByRole('button', { name: 'Go there' }).click();
  expect(await heard(page)).toEqual([['Beat 60 BPM', 16]]);

  await page.locator('#vUndo').click();
  expect(await heard(page)).toEqual([['Beat 118 BPM', 8.1]]);
  await expect(page.locator('.vmedia .nm')).toHaveText(['Beat 118 BPM']);
  await page.locator('#vRedo').click();
  await expect(page.locator('.vmedia .nm')).toHaveText(['Beat 60 BPM']);
  await editor.reload();
  await expect(page.locator('.vmedia .stfrom')).toHaveText('from Beat maker');
  expect(await heard(page)).toEqual([['Beat 60 BPM', 16]]);

  // A silent one takes the place of nothing.
  await page.getByRole('button', { name: 'Edit in Beat maker' }).click();
  await expect(page.locator('.stret')).toBeVisible();
  const hits = page.locator('.bmcell[aria-pressed=true]');
  while ((await hits.count()) > 0) await hits.first().click();
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toHaveText('Add some steps to your beat first.');
  expect(await heard(page)).toEqual([['Beat 60 BPM', 16]]);
});

test('what somebody turns to meanwhile never takes the place of the copy', async ({ editor, page }) => {
  const bar = page.locator('.stret');
  const send = async () => {
    await page.locator('#view-beats .filebar [data-stsend]').click();
    await page.getByRole('button', { name: 'Send to Video' }).click();
    await expect(editor.toast()).toHaveText('Added to your video.');
  };
  await editor.open('beats');
  await page.locator('#bmPreset').selectOption('Disco');
  await send();
  await page.locator('#bmClear').click();
  await page.getByRole('button', { name: 'Kick step 1', exact: true }).click();
  await page.locator('#bmBpm').fill('60');
  await send();
  await page.getByRole('button', { name: 'Go there' }).click();
  const both = [
    ['Beat 118 BPM', 8.1],
    ['Beat 60 BPM', 16],
  ];
  expect(await heard(page)).toEqual(both);

  await page.getByRole('button', { name: 'Edit in Beat maker: Beat 118 BPM' }).click();
  await expect(bar).toContainText('Beat 118 BPM');
  await page.locator('#bmClear').click();
  await expect(bar).toHaveCount(0);

  // Another video is open, and the one that the beat belongs to has been deleted.
  await editor.open('video');
  await page.getByRole('button', { name: 'Edit in Beat maker: Beat 118 BPM' }).click();
  await expect(bar).toContainText('Beat 118 BPM');
  await page.evaluate(async () => {
    const { pid } = __velmoran.VX;
    await __velmoran.vNewProject('Holiday');
    await __velmoran.Store.del(`vproj:${pid}`);
  });
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toContainText("Couldn't send it there. Try again.");
  expect(await heard(page)).toEqual([]);
});

test('a page script offers a place of its own, and gets what is sent there', async ({ editor, page }) => {
  await editor.open('beats');
  await page.evaluate(() => {
    __studio.ST_DEST['wall'] = {
      label: 'On the wall',
      icon: 'send',
      takes: ['audio'],
      sub: () => 'For all to hear',
      put: async (item) => `${item.kind} ${item.name} from ${item.src} hangs there`,
    };
  });
  await page.locator('#bmPreset').selectOption('Disco');
  await page.locator('#view-beats .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to On the wall' }).click();
  await expect(editor.toast()).toHaveText('audio Beat 118 BPM from beats hangs there.');
});
