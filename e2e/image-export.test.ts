/*
 * Drives the image editor in a real browser and checks both its own state and the files it
 * exports. A test starts a design through the page's global object, or opens a picture by the
 * button, changes it and exports it; the saved path then goes to `pictureAt`, `probe`, `pdfinfo`
 * or the zip readers. Pictures are compared as coarse grids of colours, which leaves room for
 * rounding and compression. The later tests follow the page strip, its undo steps and the show
 * instead of files.
 */
import { execFileSync } from 'node:child_process';
import type { Page } from '@playwright/test';
import type { ImageEditorState, ShapeLayer, TextLayer } from '../src/image/core';
import { type Editor, expect, media, pictureAt, probe, test, zipNames, zipRead } from './kit';

/**
 * Types only: the object lives in the browser, so it can be used solely inside functions given to
 * `page.evaluate`.
 */
declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name?: string, bg?: string | null): Promise<boolean>;
  imAddShape(kind: string): ShapeLayer;
  imAddText(options: Partial<TextLayer>): TextLayer;
  imGoPage(index: number): void;
};

/**
 * The name on show proves that the new document is in place before a test goes on. `bg` is either
 * left out or null, and null gives a page one can see through.
 */
async function begin(editor: Editor, page: Page, ...design: [w: number, h: number, name: string, bg?: null]) {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  await page.evaluate((given) => __velmoranImage.imStartDoc(...given), design);
  await expect(page.locator('#imDocName')).toHaveText(design[2]);
}

/** Makes a file by the dialog, with these choices in its fields. */
async function exportAs(editor: Editor, page: Page, fields: Record<string, string>): Promise<string> {
  await page.locator('#imDl').click();
  // The fields are set in the order written, so with `ieF` first the later choices are made with
  // that format already in place.
  for (const [id, value] of Object.entries(fields)) await page.locator(`#${id}`).selectOption(value);
  return editor.saved(() => page.getByRole('dialog').getByRole('button', { name: 'Export' }).click());
}

/**
 * A name given as a string matches any part of a label, so it must fit exactly one button of the
 * strip or the click fails.
 */
const press = (page: Page, name: string) => page.locator('#imPages').getByRole('button', { name }).click();

/** The colours of a picture in a grid, row by row. */
function colours(file: string, across: number, down: number): string[] {
  // There are three bytes to a cell. In a grid of 5 across, column 2 of row 4 is cell 4 × 5 + 2 =
  // 22.
  const bytes = pictureAt(file, 0, across, down);
  return Array.from({ length: across * down }, (_, i) =>
    Buffer.from(bytes.subarray(3 * i, 3 * i + 3)).toString('hex'),
  );
}

test('a photo is opened, adjusted, given a title and saved, and the file shows it all', async ({
  editor,
  page,
}) => {
  await editor.open('image');
  const photo = media('grey: sea.png', '-f lavfi -i color=0x404040:s=600x400 -frames:v 1');
  await editor.pick(() => page.locator('#imOpenB').click(), photo);
  await page.getByRole('slider', { name: 'Brightness' }).fill('100');
  await page.locator('#imTools [data-t=text]').click();
  await page.keyboard.type('HHHHHHHH');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+s');
  await expect(page.locator('#ieInfo')).toHaveText('600 × 400 pixels.');
  // This focus is what lets Enter, pressed below, export without a click.
  await expect(page.locator('#ieF')).toBeFocused();
  await page.locator('#ieS').selectOption('2');
  await expect(page.locator('#ieInfo')).toHaveText('1200 × 800 pixels.');
  const file = await editor.saved(() => page.keyboard.press('Enter'));
  expect(file).toMatch(/grey sea\.png$/);
  expect(probe(file).streams[0]).toMatchObject({ codec_name: 'png', width: 1200, height: 800 });
  const greys = colours(file, 5, 9).map((colour) => Number.parseInt(colour.slice(0, 2), 16));
  // 64 and 35 % of 255, but for the reader's rounding.
  expect(Math.abs(greys[0]! - 153)).toBeLessThan(3);
  // Cell 22 is the middle of the 5 by 9 grid, where the strokes of the H's pull the average below
  // the bare grey of the corner.
  expect(greys[22]).toBeLessThan(140);
});

test('pages are saved together or one by one, on white where one could see through them', async ({
  editor,
  page,
}) => {
  await begin(editor, page, 1800, 1800, 'a/b:c', null);
  const fill = (colour: string) =>
    page.evaluate((c) => {
      // Covers the left half of the current page; the right half stays see-through, so it must
      // come out white in the PDF.
      const { w, h } = __velmoranImage.IM.doc!;
      Object.assign(__velmoranImage.imAddShape('rect'), { x: 0, y: 0, w: w / 2, h, fill: c });
    }, colour);
  await fill('#ff0000');
  // The copy becomes the current page. The blue rectangle therefore covers the red one there,
  // while page 1 stays red.
  await press(page, 'Duplicate page');
  await fill('#0000ff');
  const pdf = await exportAs(editor, page, { ieF: 'pdf' });
  expect(pdf).toMatch(/abc\.pdf$/);
  const about = execFileSync('pdfinfo', [pdf], { encoding: 'utf8' });
  expect(about).toMatch(/Pages: +2\n/);
  // 1800 pixels at 300 dpi are 6 inches, and 6 × 72 = 432 points.
  expect(about).toMatch(/Page size: +432 x 432 pts/);
  // The PDF's own path is the prefix of the pictures, hence the names ending in `-1.png` and
  // `-2.png`.
  execFileSync('pdftoppm', ['-r', '72', '-png', pdf, pdf]);
  // Evens out small errors of rendering: `fe0100` becomes `ff0000`.
  const near = (colour: string) => colour.replace(/f[a-f\d]/g, 'ff').replace(/0[\da-f]/g, '00');
  expect(colours(`${pdf}-1.png`, 2, 1).map(near)).toEqual(['ff0000', 'ffffff']);
  expect(colours(`${pdf}-2.png`, 2, 1).map(near)).toEqual(['0000ff', 'ffffff']);

  const zip = await exportAs(editor, page, { ieF: 'png', ieS: '0.5' });
  expect(zipNames(zip)).toEqual(['abc 1.png', 'abc 2.png']);
  // A PNG has 8 bytes of signature, 4 of length and 4 of chunk type before its width, so that is
  // read at byte 16. Half of 1800 is 900.
  expect(zipRead(zip, 'abc 1.png').readUInt32BE(16)).toBe(900);
  await page.locator('#imDl').click();
  await page.locator('#ieF').selectOption('png');
  await expect(page.locator('#ieT')).toBeChecked();
  await page.keyboard.press('Escape');
  // One with a background keeps it, whichever page is looked at.
  await page.evaluate(() => {
    // Page 2 is the current one, so this changes the other page. The tick goes while all pages are
    // to be saved and returns once only the current page is.
    __velmoranImage.IM.doc!.pages![0]!.bg = '#00ff00';
  });
  await page.locator('#imDl').click();
  await page.locator('#ieF').selectOption('png');
  await expect(page.locator('#ieT')).not.toBeChecked();
  await page.locator('#ieP').selectOption('cur');
  await expect(page.locator('#ieT')).toBeChecked();
  await page.keyboard.press('Escape');
  const one = await exportAs(editor, page, { ieF: 'jpg', ieP: 'cur' });
  expect(one).toMatch(/abc 2\.jpg$/);
  // Of a JPG, colours are halved before the size is.
  const row = colours(one, 8, 2).map(near);
  // The colours meet in the middle and may bleed there, so only the outermost cells of the top row
  // count.
  expect([row[0], row[7]]).toEqual(['0000ff', 'ffffff']);
});

test('the dialog offers what suits the design and what can be made', async ({ editor, page }) => {
  await begin(editor, page, 2480, 3508, 'A4');
  await page.locator('#imDl').click();
  await expect(page.locator('#ieF')).toHaveValue('pdf');
  await expect(page.locator('#ieInfo')).toHaveText('2480 × 3508 pixels, sized for printing at 300 dpi.');
  await expect(page.locator('#ieQ')).toBeDisabled();
  await page.keyboard.press('Escape');
  await page.evaluate(() => __velmoranImage.imStartDoc(12_000, 12_000, 'Wall', null));
  await expect(page.locator('#imDocName')).toHaveText('Wall');
  await page.locator('#imDl').click();
  await page.locator('#ieF').selectOption('png');
  await expect(page.locator('#ieT')).toBeChecked();
  // Twice the size would be 24000 × 24000, or 576 million pixels, and is not offered; the small
  // photo in the first test could be doubled.
  await expect(page.locator('#ieS option')).toHaveText(['0.5×', '1× (12000 × 12000)']);
});

test('a photo stays a JPG unless one can see through it', async ({ editor, page }) => {
  await editor.open('image');
  const photo = media('shore.jpg', '-f lavfi -i testsrc2=s=600x400 -frames:v 1');
  await editor.pick(() => page.locator('#imOpenB').click(), photo);
  await expect(page.locator('#imDocName')).toHaveText('shore');
  const offered = async () => {
    await page.locator('#imDl').click();
    const format = await page.locator('#ieF').inputValue();
    // Closed again, so that the next call can open the dialog anew.
    await page.keyboard.press('Escape');
    return format;
  };
  expect(await offered()).toBe('jpg');
  await page.evaluate(() => {
    // A photo turned by 5 degrees no longer covers the corners of its page, and a JPG can't hold
    // see-through corners.
    __velmoranImage.IM.doc!.layers[0]!.rot = 5;
  });
  expect(await offered()).toBe('png');
});

test('pages are added, moved and deleted, each with one step back, and their pictures follow', async ({
  editor,
  page,
}) => {
  await begin(editor, page, 400, 200, 'Pages');
  // Sums up the state in one string: `A B, 1 after 3` is two pages, the second current, with three
  // steps to undo. The current page is read from `doc.layers`, the others from their own entries.
  // Without a document it yields "undefined" instead of throwing, so it can be polled after a
  // reload.
  const names = () =>
    page.evaluate(() => {
      const { doc, undo } = __velmoranImage.IM ?? {};
      const texts = doc?.pages?.map(({ layers }, i) =>
        (i === doc.cur ? doc.layers : layers).map(({ name }) => name).join('+'),
      );
      return `${texts?.join(' ')}, ${doc?.cur} after ${undo?.length}`;
    });
  const add = (name: string) => page.evaluate((text) => __velmoranImage.imAddText({ text, name: text }), name);
  const thumbs = () =>
    page
      .locator('.impgt canvas')
      .evaluateAll((all) => all.map((canvas) => (canvas as HTMLCanvasElement).toDataURL()));
  await add('A');
  await press(page, 'Add a page');
  await expect.poll(async () => new Set(await thumbs()).size).toBe(2);
  await add('B');
  expect(await names()).toBe('A B, 1 after 3');
  await press(page, 'Duplicate page');
  await press(page, 'Move page left');
  await press(page, 'Move page left');
  // The page is already first, so this press does nothing and adds no step: 3 before, one copy and
  // two moves make 6.
  await press(page, 'Move page left');
  expect(await names()).toBe('B A B, 0 after 6');
  await expect.poll(async () => (await thumbs()).map((url, _, all) => all.indexOf(url))).toEqual([0, 1, 0]);
  // Going to another page is no step; only the deletion raises the count to 7.
  await press(page, 'Page 2');
  await press(page, 'Delete page');
  expect(await names()).toBe('B B, 1 after 7');
  await page.locator('#imUndo').click();
  expect(await names()).toBe('B A B, 1 after 6');
  for (let i = 0; i < 4; i++) await page.locator('#imUndo').click();
  // The second page is empty, so nothing but the joining space stands for it.
  expect(await names()).toBe('A , 1 after 2');
  await page.locator('#imUndo').click();
  expect(await names()).toBe('A, 0 after 1');
  await expect(page.locator('.impgt')).toHaveCount(1);
  // A mere click on the page is no step, whatever the strip has done meanwhile.
  await page.locator('#imCanvas').click();
  expect(await names()).toBe('A, 0 after 1');
  await editor.reload();
  // The page outlives a reload, but its undo steps don't.
  await expect.poll(names).toBe('A, 0 after 0');
});

test('a show turns its pages by keys and presses, and no key reaches the design', async ({ editor, page }) => {
  await begin(editor, page, 400, 200, 'Show');
  await page.evaluate(() => __velmoranImage.imAddShape('star'));
  // The second press meets the same button.
  await page.getByRole('button', { name: 'Duplicate page' }).dblclick();
  await press(page, 'Present');
  const at = page.locator('.impres [role=status]');
  await expect(at).toHaveText('3 / 3');
  for (const [key, shown] of [
    ['ArrowRight', 3],
    ['ArrowLeft', 2],
    ['Backspace', 1],
    ['Delete', 1],
    [' ', 2],
  ] as const) {
    // The ends hold: ArrowRight stays at 3 and Delete at 1.
    await page.keyboard.press(key);
    await expect(at).toHaveText(`${shown} / 3`);
  }
  // A press near the left edge goes back, one further right goes on.
  await page.mouse.click(20, 300);
  await expect(at).toHaveText('1 / 3');
  await page.mouse.click(700, 300);
  await expect(at).toHaveText('2 / 3');
  await page.getByRole('button', { name: 'Close (Esc)' }).click();
  await expect(page.locator('.impres')).toHaveCount(0);
  // Backspace and Delete were pressed during the show, yet each page still has its star.
  expect(await page.evaluate(() => __velmoranImage.IM.doc!.pages!.map(({ layers }) => layers.length))).toEqual([
    1, 1, 1,
  ]);
});
