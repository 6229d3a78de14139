/*
 * Works the settings panel with mouse and keyboard and checks the project behind it. Before each
 * test one 30-second title is put straight into `VX` and selected. Most tests then compare three
 * things: the item's value, what the panel shows, and the length of the undo list, where one
 * gesture must count as one step. Several change the selection in the middle of an edit, to see
 * that a value lands on the item it was meant for.
 */
import type { Page } from '@playwright/test';
import type * as Core from '../src/video/core';
import { expect, media, test } from './kit';

type Hook = Pick<typeof Core, 'VX' | 'normItem' | 'vLoad' | 'vRefresh' | 'vSelect' | 'vSeek' | 'vUndo'>;
/**
 * Also put into strings as `(${hook})()`, which inserts the function's own source for the page to
 * run. It therefore must not use anything from this file.
 */
const hook = () => (globalThis as unknown as { __velmoran: Hook }).__velmoran;

const steps = (page: Page) => page.evaluate(`(${hook})().VX.undo.length`);
/**
 * What comes back is a copy made at that moment. It has to be fetched again after each change, and
 * changing it does nothing in the page.
 */
const title = (page: Page) => page.evaluate(`(${hook})().VX.texts[0]`) as Promise<Core.TextItem>;

test.beforeEach(async ({ editor, page }) => {
  await editor.open('video');
  await page.evaluate(async () => {
    const { VX, normItem, vLoad, vRefresh, vSelect } = (globalThis as unknown as { __velmoran: Hook })
      .__velmoran;
    // Once the last project has been looked for, everything is drawn anew.
    await vLoad();
    VX.aspect = '5:3';
    // `normItem` fills in what isn't given, such as the scale the tests read. The title is pushed
    // directly, without an edit through the panel, so the undo list is still empty when a test
    // begins.
    VX.texts.push(normItem({ id: 1, text: 'Hello', start: 0, dur: 30 }, 'text'));
    vRefresh();
    vSelect({ kind: 'text', id: 1 });
  });
});

test('a slider, its value and the arrow keys change the item in one step each', async ({ page }) => {
  // Found by attribute, because in `#vp_xf.scale` the dot would begin a class name.
  const slider = page.locator('[id="vp_xf.scale"]');
  const { x, y, width, height } = (await slider.boundingBox())!;
  await page.mouse.move(x + width / 4, y + height / 2);
  await page.mouse.down();
  // Three moves with the button held, yet only one undo step may come of them.
  for (const part of [0.4, 0.5, 0.6]) await page.mouse.move(x + width * part, y + height / 2);
  await page.mouse.up();
  const { scale } = (await title(page)).xf;
  expect(scale).toBeGreaterThan(2);
  expect(await steps(page)).toBe(1);

  const value = (await page.locator('[id="vp_xf.scale-o"]').boundingBox())!;
  await page.mouse.move(value.x + 10, value.y + 8);
  await page.mouse.down();
  // Dragging the number itself to the left, by up to 40 pixels, lowers the value. This is a second
  // gesture and so a second step.
  for (const dx of [10, 20, 40]) await page.mouse.move(value.x + 10 - dx, value.y + 8);
  await page.mouse.up();
  expect((await title(page)).xf.scale).toBeLessThan(scale);
  expect(await steps(page)).toBe(2);

  await slider.focus();
  const before = (await title(page)).xf.scale;
  // Pressing again without letting go is how a held key repeats. Three repeats of 0.01 add 0.03,
  // and together they make a single step.
  for (let i = 0; i < 3; i++) await page.keyboard.down('ArrowRight');
  await page.keyboard.up('ArrowRight');
  expect((await title(page)).xf.scale).toBeCloseTo(before + 0.03, 3);
  expect(await steps(page)).toBe(3);
  await page.keyboard.press('Control+z');
  // Undo takes back all three repeats at once, to the value before the key went down.
  await expect(page.locator('[id="vp_xf.scale-o"]')).toHaveText(`${Math.round(before * 100)}%`);

  // The space bar presses what the keyboard has reached, and plays otherwise.
  await page.getByLabel('All capitals').press('Space');
  expect((await title(page)).upper).toBe(true);
  // The key must have only one effect: had it reached the player as well, the video would be
  // playing now.
  expect(await page.evaluate(`(${hook})().VX.playing`)).toBe(false);
});

test('typing goes on while the video plays', async ({ page }) => {
  await page.locator('#vPlay').click();
  await page.locator('#vpText').fill('');
  // The delay spreads the typing over more than half a second of playback. Were the panel rebuilt
  // as the playhead moves, the field would lose its focus or its letters.
  await page.locator('#vpText').pressSequentially('One line, typed while it plays', { delay: 20 });
  await expect(page.locator('#vpText')).toBeFocused();
  expect((await title(page)).text).toBe('One line, typed while it plays');
  expect(await page.evaluate(`(${hook})().VX.playing`)).toBe(true);
  // A click near the edge of the picture leaves the text field. Emptying it and all the typing
  // together are one step.
  await page.locator('#vPrevWrap').click({ position: { x: 3, y: 3 } });
  expect(await steps(page)).toBe(1);
  // A length that is typed isn't rewritten half-way.
  await page.evaluate(`(${hook})().vSelect({ kind: 'text', id: 1 })`);
  const length = page.locator('#vp_dur');
  await length.fill('');
  // Typed key by key, since the half-finished "1" or "12." is the delicate part. Only leaving the
  // field with Tab turns it into "12.50".
  await length.pressSequentially('12.5');
  await page.keyboard.press('Tab');
  await expect(length).toHaveValue('12.50');
  // The title is the whole project, so its length shows here: 12.5 s, with the fraction dropped.
  await expect(page.locator('#vMeta')).toHaveText('5:3 · 0:12');
});

test('a double click on a text, or Enter twice, leads to where it is corrected', async ({ page }) => {
  const box = page.locator('#vpText');
  const item = page.locator('.vitem[data-id="1"]');
  const before = (await title(page)).text;
  await item.dblclick();
  await expect(box).toBeFocused();
  await page.keyboard.type('!');
  // Nothing is selected any more, so that the keyboard has to find its own way to the text box.
  await page.evaluate(`(${hook})().vSelect(null)`);
  await item.focus();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect(box).toBeFocused();
  await page.keyboard.type('!');
  // Both marks stand at the end: each way put the cursor behind the words and didn't select them,
  // or typing would have replaced them.
  expect((await title(page)).text).toBe(`${before}!!`);
  await page.evaluate(`(${hook})().vSelect(null)`);
  await page.locator('#vGz').dblclick();
  await expect(box).toBeFocused();
});

test('what is typed stays with its item when a click selects one of another kind', async ({ page }) => {
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    // Only a record, with no sound file behind it. The item below refers to it by `mediaId`, so
    // the record goes in first.
    VX.media.set(9, { id: 9, name: 'Song', kind: 'audio', duration: 30 } as Core.MediaRecord);
    VX.audio.push(normItem({ id: 2, mediaId: 9, start: 3, in: 0, out: 20 }, 'audio'));
    vRefresh();
  });
  const item = (id: number) => page.locator(`.vitem[data-id="${id}"]`);
  const sound = () => page.evaluate(`(${hook})().VX.audio[0]`) as Promise<Core.SoundItem>;

  // Both kinds have a start field with this same id, and the value isn't confirmed with a key. The
  // click on the sound ends the typing, and 7.5 still has to go to the title.
  await page.locator('#vp_start').fill('7.5');
  await item(2).click();
  await expect(page.locator('#vp_start')).toHaveValue('3.00');
  expect(await sound()).toMatchObject({ start: 3 });
  expect(await title(page)).toMatchObject({ start: 7.5 });

  await item(1).click();
  await page.locator('#vpText').fill('Good morning');
  await item(2).click();
  await expect(page.locator('#vProps h3')).toHaveText('Audio');
  // A sound has no words. A late change from the text box must neither reach it nor be lost.
  expect(await sound()).not.toHaveProperty('text');
  expect(await title(page)).toMatchObject({ text: 'Good morning' });
  // One step for the start and one for the words; selecting adds none.
  expect(await steps(page)).toBe(2);
});

test("a slider's typed value stays with its item when a click selects another", async ({ page }) => {
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    // Shortened to end at 3 s, so that the second title at 4 s stands clear of it.
    VX.texts[0]!.dur = 3;
    VX.texts.push(normItem({ id: 2, text: 'Bye', start: 4, dur: 3 }, 'text'));
    vRefresh();
  });
  await page.locator('[id="vp_xf.scale-o"]').click();
  // The typed number is a percentage, so 50 becomes a scale of 0.5. It isn't confirmed either: the
  // click on the other title has to do that.
  await page.keyboard.type('50');
  await page.locator('.vitem[data-id="2"]').click();
  await expect(page.locator('[id="vp_xf.scale-o"]')).toHaveText('100%');
  expect(await page.evaluate(`(${hook})().VX.texts.map(({ xf }) => xf.scale)`)).toEqual([0.5, 1]);
  expect(await steps(page)).toBe(1);
});

test('a slider in the hand leaves alone what gets selected meanwhile', async ({ page }) => {
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    VX.texts.push(normItem({ id: 2, text: 'Bye', start: 32, dur: 30 }, 'text'));
    vRefresh();
  });
  const scales = () => page.evaluate(`(${hook})().VX.texts.map(({ xf }) => xf.scale)`) as Promise<number[]>;
  const { x, y, width, height } = (await page.locator('[id="vp_xf.scale"]').boundingBox())!;
  await page.mouse.move(x + width / 4, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width / 2, y + height / 2);
  // The scale reached half-way is kept for comparison, as the first title has to keep exactly this
  // value.
  const [scale] = await scales();
  expect(scale).toBeGreaterThan(1.5);
  // The selection changes while the mouse button is still down. The moves that follow must change
  // neither the title that was left nor the new one.
  await page.evaluate(`(${hook})().vSelect({ kind: 'text', id: 2 })`);
  await page.mouse.move(x + width * 0.8, y + height / 2, { steps: 3 });
  await page.mouse.up();
  expect(await scales()).toEqual([scale, 1]);
  // The next hand that takes it moves what is selected now.
  await page.mouse.click(x + width / 2, y + height / 2);
  expect((await scales())[1]).toBeGreaterThan(1.5);
});

test('the project shows its own format, and takes another', async ({ page }) => {
  // With nothing selected, the panel shows the settings of the project.
  await page.evaluate(`(${hook})().vSelect(null)`);
  const format = page.locator('#vpAspect');
  await expect(format.locator('option:checked')).toHaveText('5:3 · Same as the video');
  // Another format changes the shape only; the 30 s stay. Undo has to bring back both the format
  // and the name it has in the list.
  await format.selectOption('9:16');
  await expect(page.locator('#vMeta')).toHaveText('9:16 · 0:30');
  await page.evaluate(`(${hook})().vUndo()`);
  await expect(format.locator('option:checked')).toHaveText('5:3 · Same as the video');
});

test('on a phone the settings are a sheet under the picture', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await expect(page.locator('#vpText')).toBeHidden();
  await page.locator('#vDock').getByText('Edit', { exact: true }).click();
  await page.locator('#vpText').fill('From a phone');
  const sheet = (await page.locator('.vprops').boundingBox())!;
  const picture = (await page.locator('#vPrev').boundingBox())!;
  // The picture must end above the sheet, or the title couldn't be seen while it is edited.
  expect(picture.y + picture.height).toBeLessThan(sheet.y);
  await page.locator('#vProps').getByText('Done').click();
  await expect(page.locator('#vpText')).toBeHidden();
  expect((await title(page)).text).toBe('From a phone');
  // What is typed next replaces the words of a new title.
  await page.locator('#vDock').getByText('Text', { exact: true }).click();
  await page.getByRole('menuitem', { name: /^Plain text/ }).click();
  await expect(page.locator('#vpText')).toBeFocused();
  // Typed without clearing the box first: this works only if the words of the new title are
  // already selected.
  await page.keyboard.type('Another');
  await expect(page.locator('#vpText')).toHaveValue('Another');
  await page.locator('#vProps').getByText('Done').click();
  await page.getByRole('button', { name: 'Track T1' }).click();
  await page.getByRole('menuitem', { name: 'Hide track' }).click();
  // Hiding is noted under `th0`, though the button says T1.
  expect(await page.evaluate(`(${hook})().VX.tracks`)).toEqual({ th0: true });
});

test('a green background is picked in the picture, and a colour table brought in', async ({ editor, page }) => {
  const green = media(
    'green.mp4',
    '-f lavfi -i color=0x20c040:s=320x180:d=2:r=25 -c:v libx264 -pix_fmt yuv420p',
  );
  await editor.pick(() => page.locator('#vAdd').click(), green);
  const clip = () => page.evaluate(`(${hook})().VX.v1[0]`) as Promise<Core.MainClip | undefined>;
  // Bringing in a file takes a while, so the clip is asked for until it has an id. Selecting it
  // needs that id.
  await expect.poll(async () => (await clip())?.id).toBeDefined();
  await page.evaluate(`(${hook})().vSelect({ kind: 'v1', id: (${hook})().VX.v1[0].id })`);
  // The key is for what was filmed, however the clip is graded.
  await page.locator('[data-sec=color] summary').click();
  // In black and white the picture has no green left. If the colour were taken from what is shown,
  // red, green and blue would be almost the same.
  await page.locator('#vp_look').selectOption('bw');
  await page.locator('[data-sec=key] summary').click();
  await page.getByText('Pick from picture').click();
  const picture = (await page.locator('#vPrev').boundingBox())!;
  await page.mouse.click(picture.x + picture.width * 0.6, picture.y + picture.height * 0.3);
  await expect(page.locator('[data-p="key.on"]')).toBeChecked();
  const { color } = (await clip())!.key;
  // The colour is text such as `#20c040`; the pairs at 1, 3 and 5 are red, green and blue, here
  // 32, 192 and 64.
  const parts = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
  // For the film's own green this is 192 - 64 = 128. The lower limit leaves room for what
  // compression changes.
  expect(parts[1]! - Math.max(parts[0]!, parts[2]!)).toBeGreaterThan(90);

  const bring = (name: string, text: string) =>
    editor.pick(async () => page.getByText('Import LUT (.cube)').click(), {
      name,
      mimeType: 'text/plain',
      buffer: Buffer.from(text),
    });
  // The ending is right but the content isn't. It has to be refused and leave the clip without a
  // table.
  await bring('notes.cube', 'Not a table');
  await expect(editor.toast()).toHaveText("That file isn't a 3D .cube LUT.");
  expect((await clip())!.fx.lut).toBeNull();
  // A table of size 2 needs 2 × 2 × 2 = 8 rows. The ending in capitals is accepted too, and isn't
  // part of the name shown.
  await bring('Night.CUBE', `LUT_3D_SIZE 2\n${'0 0 0.5\n'.repeat(8)}`);
  await expect(editor.toast()).toHaveText('LUT “Night” applied');
  await expect(page.locator('[id="vp_fx.lut"] option:checked')).toHaveText('Night');
});
