/*
 * Drives the image editor through its buttons and keys, then reads the outcome from the page's
 * live state to see what the AI, a template or a brand has done to a design. Requests to the text
 * endpoint are answered by the tests themselves, so the replies are known and their timing can be
 * chosen. Functions given to page.evaluate run in the browser: they see the page's globals but
 * nothing of the test's scope, and what they return arrives as a copy.
 */
import type { Route } from '@playwright/test';
import type { ImageEditorState, TextLayer } from '../src/image/core';
import { expect, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imAll(): void;
  imApplyBrand(): Promise<void>;
};

/**
 * The title has to turn up twice: as the design's name and as the text of a layer.
 */
const PLAN = {
  ...{ format: 'YouTube thumbnail', kicker: 'Grand opening', title: 'Fresh bread, new corner' },
  ...{ subtitle: 'The first 50 guests get a croissant.', cta: 'Come by', mood: 'playful' },
};

test('some words become designs to pick from, and the picked one is ready to edit', async ({
  editor,
  page,
}) => {
  // The plan is encoded twice, as a JSON string within the JSON reply, because the text field
  // carries plain text that the editor has to parse. The route must be in place before Enter sends
  // the request.
  await page.route('**/api/ai/text', (route) => route.fulfill({ json: { text: JSON.stringify(PLAN) } }));
  await editor.open('image');
  await page.getByLabel('Describe what you want to make').fill('My bakery opens');
  await page.keyboard.press('Enter');
  const designs = page.getByRole('button', { name: 'Use this design' });
  await expect(designs).toHaveCount(6);
  await designs.nth(2).click();
  await expect(editor.toast()).toHaveText('Here it is. Click anything to change it.');
  await expect(page.locator('#imDocName')).toHaveText('Fresh bread, new corner');
  const texts = await page.evaluate(() =>
    __velmoranImage.IM.doc!.layers.flatMap((layer) => (layer.type === 'text' ? layer.text : [])),
  );
  expect(texts).toContain(PLAN.title);
});

test('a design is made in other sizes, laid out again for each', async ({ editor, page }) => {
  await editor.open('image');
  await editor.useTemplate('Sale post');
  await page.getByRole('button', { name: 'Make it in other sizes…' }).click();
  const ticked = page.getByRole('dialog').locator('input:checked');
  // All but its own size.
  await expect(ticked).toHaveCount(4);
  await page.getByLabel('Pinterest pin').uncheck();
  await page.getByLabel('X header').check();
  // One size was taken away and one added, so 4 - 1 + 1 leaves the 4 that the heading counts.
  await page.getByRole('button', { name: 'Make them' }).click();
  await expect(page.getByRole('dialog').getByRole('heading')).toHaveText('Made 4 sizes');
  await page.getByRole('button', { name: 'X header' }).click();
  await expect(page.locator('#imDocName')).toHaveText('Sale post (X header)');
  // The names of layers that stick out come back, so a failure tells which ones they are. A box
  // that touches the edge counts as inside.
  const outside = await page.evaluate(() => {
    const { w, h, layers } = __velmoranImage.IM.doc!;
    const isIn = (layer: { x: number; y: number; w: number; h: number }) =>
      layer.x >= 0 && layer.y >= 0 && layer.x + layer.w <= w && layer.y + layer.h <= h;
    return { size: [w, h], outside: layers.filter((layer) => !isIn(layer)).map(({ name }) => name) };
  });
  expect(outside).toEqual({ size: [1500, 500], outside: [] });
  await page.getByRole('button', { name: 'All designs' }).click();
  await expect(page.locator('#imRecent .imcard')).toHaveCount(5);
});

test('the AI writes a text anew, and asks before it replaces what was typed meanwhile', async ({
  editor,
  page,
}) => {
  // Requests wait here until the test calls answer, which lets it type in between. Taking the
  // route out brings the count back to 0, so write can wait for exactly 1 the next time.
  const asked: Route[] = [];
  await page.route('**/api/ai/text', (route) => void asked.push(route));
  const answer = () => asked.pop()!.fulfill({ json: { text: 'Half price' } });
  await editor.open('image');
  await editor.useTemplate('Sale post');
  await expect(page.locator('#imDocName')).toHaveText('Sale post');
  await page.evaluate(() => {
    const { IM } = __velmoranImage;
    IM.sel = [IM.doc!.layers[2]!.id];
  });
  await page.keyboard.press('ArrowUp');
  const text = () => page.evaluate(() => (__velmoranImage.IM.doc!.layers[2] as TextLayer).text);
  const write = async () => {
    await page.getByRole('button', { name: 'Shorter' }).click();
    await expect.poll(() => asked.length).toBe(1);
  };
  await write();
  await answer();
  await expect(editor.toast()).toHaveText('Changed.');
  expect(await text()).toBe('Half price');
  await page.getByRole('button', { name: 'Undo', exact: true }).first().click();
  expect(await text()).toBe('off everything until Sunday');

  await write();
  // The request is already out when the field is filled, so the reply meets a text that differs
  // from the one it was asked for.
  await page.locator('#imTxt').fill('My own words');
  await answer();
  await expect(page.getByRole('dialog')).toContainText('Use the new text?');
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(await text()).toBe('My own words');

  // More words than the largest text has room for.
  await page.evaluate(() => {
    const { IM } = __velmoranImage;
    IM.sel = [IM.doc!.layers[1]!.id];
  });
  // Focus has to leave the text field first, or the arrow key would move the caret in it instead
  // of reaching the editor.
  await page.keyboard.press('Escape');
  await page.locator('#imTxt').blur();
  await page.keyboard.press('ArrowUp');
  await write();
  await answer();
  await expect(page.locator('#imTxt')).toHaveValue('Half price');
  // Layer 1 holds the largest text and layer 2 lies below it: the bottom edge of the first may
  // touch the top of the second but not pass it.
  const [big, next] = await page.evaluate(() => __velmoranImage.IM.doc!.layers.slice(1, 3));
  expect(big!.y + big!.h).toBeLessThanOrEqual(next!.y);
});

test('a template whose words are changed and changed back looks as it did', async ({ editor, page }) => {
  await editor.open('image');
  await editor.useTemplate('Autumn menu');
  // Numbers are rounded and joined to strings, so differences that vanish in rounding don't count.
  // Layers without text get size 0.
  const places = () =>
    page.evaluate(() =>
      __velmoranImage.IM.doc!.layers.map((layer) => {
        const size = layer.type === 'text' ? layer.size : 0;
        return [layer.x, layer.y, layer.w, layer.h, size].map(Math.round).join(' ');
      }),
    );
  const before = await places();
  // A copy from before any change: its words stay the original ones while the page's layers
  // change, so write('') can put them back.
  const texts = await page.evaluate(() =>
    __velmoranImage.IM.doc!.layers.flatMap((layer) => (layer.type === 'text' ? [layer] : [])),
  );
  const write = async (more: string) => {
    for (const { id, text } of texts) {
      await page.evaluate((chosen) => {
        __velmoranImage.IM.sel = [chosen];
        __velmoranImage.imAll();
      }, id);
      await page.locator('#imTxt').fill(text + more);
      await page.locator('#imTxt').blur();
    }
  };
  await write(' and a good deal more words than there were');
  // Without this the last check would also pass if longer words moved nothing.
  expect(await places()).not.toEqual(before);
  await write('');
  expect(await places()).toEqual(before);
});

test("a design takes on the brand's fonts, and its colours where there are any", async ({ editor, page }) => {
  await editor.open('image');
  await editor.useTemplate('Sale post');
  // The inner brackets survive flatMap, which flattens one level, so each text stays a group of
  // words, font and colour.
  const texts = () =>
    page.evaluate(() =>
      __velmoranImage.IM.doc!.layers.flatMap((layer) =>
        layer.type === 'text' ? [[layer.text, layer.font, layer.color]] : [],
      ),
    );
  await expect.poll(texts).toHaveLength(4);
  const before = await texts();
  // Without colours there is no brand to recolour by.
  await page.locator('#imLeft [data-bc="0"]').click({ button: 'right' });
  await page.locator('#imLeft [data-bc="0"]').click({ button: 'right' });
  await page.locator('#imLeft [data-bc="0"]').click({ button: 'right' });
  await page.getByLabel('Headings').selectOption('Lobster');
  await page.getByRole('button', { name: 'Apply my brand to this design' }).click();
  await expect(editor.toast()).toHaveText('Your brand is on it.');
  const after = await texts();
  expect(after[1]).toEqual(['50%', 'Lobster', before[1]![2]]);
  expect(after.map(([, , colour]) => colour)).toEqual(before.map(([, , colour]) => colour));
  await page.locator('#imUndo').click();
  expect(await texts()).toEqual(before);
});

test('a brand comes onto a design that others go on with', async ({ editor, page }) => {
  await editor.open('image');
  await editor.useTemplate('Sale post');
  await expect.poll(() => page.evaluate(() => __velmoranImage.IM.doc?.layers.length)).toBeGreaterThan(0);
  // Someone else's work is played by two ports that keep a message going: each arrival moves the
  // first layer by 1 and sends the next. These turns get in wherever imApplyBrand gives way to the
  // event loop. The position is read anew through IM.doc at the end, so the moves count only if
  // they are still in the design that the brand left behind.
  const moves = await page.evaluate(async () => {
    const { port1, port2 } = new MessageChannel();
    const [layer] = __velmoranImage.IM.doc!.layers;
    const { x } = layer!;
    port1.onmessage = () => {
      layer!.x += 1;
      port2.postMessage(null);
    };
    port2.postMessage(null);
    await __velmoranImage.imApplyBrand();
    port1.close();
    return __velmoranImage.IM.doc!.layers[0]!.x - x;
  });
  await expect(editor.toast()).toHaveText('Your brand is on it.');
  expect(moves).toBeGreaterThan(0);
});

test('links lead straight to a chart, and to a post that plays', async ({ editor, page }) => {
  await editor.open('home', '?tool=chart');
  await expect(editor.toast()).toHaveText('Type or paste your numbers on the right.');
  const types = () => page.evaluate(() => __velmoranImage.IM.doc!.layers.map(({ type }) => type));
  expect(await types()).toEqual(['chart']);

  await editor.open('home', '?tool=animate');
  await page.getByRole('button', { name: 'Close (Esc)' }).click();
  await expect(page.locator('#imDocName')).toHaveText('Sale post');
  expect(await page.evaluate(() => __velmoranImage.IM.doc!.layers.every(({ anim }) => anim?.in))).toBe(true);
});
