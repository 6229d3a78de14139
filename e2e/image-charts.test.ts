/*
 * Tests charts and tables in the image editor by typing into their data fields and looking at the
 * page that comes out. The layer is read from the editor's state for its place and size, while
 * count exports the page and counts pixels of one exact colour, which shows how large a bar or
 * ring was drawn. Both work on the document that begin starts, 1000 × 1000 pixels, so counts are
 * out of a million.
 */
import type { Page } from '@playwright/test';
import type { ChartLayer, ImageEditorState } from '../src/image/core';
import { type Editor, expect, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number): Promise<boolean>;
  imExportCanvas(page: object): Promise<HTMLCanvasElement>;
  imUndo(): void;
};

const chart = (page: Page) => page.evaluate(() => __velmoranImage.IM.doc!.layers[0] as ChartLayer);
const begin = async (editor: Editor, page: Page) => {
  await editor.open('image');
  // Starting a document waits until the chart function is there. The string is evaluated in the
  // page and needs no type for it.
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imAddChart')).toBe(true);
  await page.evaluate(() => __velmoranImage.imStartDoc(1000, 1000));
};
/** How many pixels of the finished page have that colour. */
const count = (page: Page, colour: readonly number[]) =>
  page.evaluate(async (wanted) => {
    const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    let found = 0;
    // Steps from pixel to pixel, four bytes each, and compares the three colours exactly, so
    // blended edge pixels don't count.
    for (let i = 0; i < data.length; i += 4) if (wanted.every((value, c) => data[i + c] === value)) found++;
    return found;
  }, colour);

test('a chart follows what is typed and pasted, and changes its kind about its middle', async ({
  editor,
  page,
  context,
}) => {
  await begin(editor, page);
  await page.locator('[data-chart=bar]').click();
  const { x, w } = await chart(page);
  // January's bar, which has the first colour, grows from 120 to 500.
  const indigo = [0x63, 0x66, 0xf1];
  const before = await count(page, indigo);
  const data = page.getByLabel('Data (first row');
  await data.fill((await data.inputValue()).replace('120', '500'));
  expect(await count(page, indigo)).toBeGreaterThan(2 * before);
  // Leaving the field comes before the undo, and a single undo has to bring the 120 back.
  await data.blur();
  await page.evaluate(() => __velmoranImage.imUndo());
  await expect(data).toHaveValue(/120/);

  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  // Cells parted by tabs, with a comma inside a label and one in a number. Neither may be taken
  // for a separator, and the line ends become plain ones.
  await page.evaluate(() => navigator.clipboard.writeText('\tCosts\r\nFood, drinks\t1.200,50\r\n'));
  await page.locator('#imCsvPaste').click();
  await expect(data).toHaveValue('\tCosts\nFood, drinks\t1.200,50');

  await page.locator('#imRight').getByRole('button', { name: 'Donut' }).click();
  const round = await chart(page);
  expect(round.w).toBe(round.h);
  // The chart becomes square, so its left edge moves; the middle is what must stay.
  expect(round.x + round.w / 2).toBe(x + w / 2);
  // One label has the whole ring.
  expect(await count(page, indigo)).toBeGreaterThan(100_000);
});

test('tables and charts draw whatever is typed', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('[data-chart=table]').click();
  const cells = page.getByLabel('Cells (commas');
  // Nothing at all, a lone separator, empty rows and a quote that is never closed.
  for (const text of ['', ',', 'a\n\n,,,\n"']) await cells.fill(text);
  await cells.fill('Only\nrows');
  expect(await count(page, [0x11, 0x18, 0x27])).toBeGreaterThan(50_000);

  const long = Array.from({ length: 300 }, (_, i) => `a rather long label ${i}, -${i}`).join('\n');
  await page.locator('[data-chart=bar]').click();
  for (const kind of ['Bars', 'Rows', 'Line', 'Area', 'Pie', 'Donut']) {
    await page.locator('#imRight').getByRole('button', { name: kind, exact: true }).click();
    for (const text of ['x\ny', 'x, y\nz', long]) {
      await page.getByLabel('Data (first row').fill(text);
      // The number found doesn't matter: counting exports the page, which makes the chart be drawn
      // with this text.
      await count(page, [0, 0, 0]);
    }
  }
});

test('a double-click on a table or chart leads to its cells', async ({ editor, page }) => {
  await begin(editor, page);
  for (const add of ['imAddTable()', "imAddChart('pie')"]) {
    await page.evaluate(`__velmoranImage.${add}`);
    const position = await page.evaluate(() => {
      const { IM } = __velmoranImage;
      // With nothing selected, the double-click itself has to find the layer. The page's middle,
      // 500, is turned into canvas coordinates by zoom and offset.
      IM.sel = [];
      return { x: IM.ox + 500 * IM.z, y: IM.oy + 500 * IM.z };
    });
    await page.locator('#imCanvas').dblclick({ position });
    await expect(page.locator('#imCsv')).toBeFocused();
  }
});
