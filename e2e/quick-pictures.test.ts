/*
 * Runs the quick picture tools from the home page: reading text, converting, resizing, compressing
 * and making memes. Inputs are drawn on a canvas or made by ffmpeg, so their sizes and words are
 * known, and saved files are opened again with sharp to check the pixels and not just the
 * messages. Several tests act while work is still going on or mix in files that can't be read,
 * because a tool has to finish with the right result there too.
 */
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import { expect, media, read, test, zipNames, zipRead } from './kit';

/** A scan of a page, with these lines on it. */
async function scan(page: Page, name: string, ...lines: string[]) {
  const text = await page.evaluate((all) => {
    const canvas = Object.assign(document.createElement('canvas'), {
      width: 900,
      height: 90 + 60 * all.length,
    });
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#fff';
    // A new canvas is transparent, so the white has to be painted before the black text. Two lines
    // give a height of 210, with baselines at 80 and 140.
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.fillStyle = '#000';
    context.font = '34px sans-serif';
    for (const [i, line] of all.entries()) context.fillText(line, 50, 80 + 60 * i);
    return canvas.toDataURL().split(',')[1]!;
  }, lines);
  return { name, mimeType: 'image/png', buffer: Buffer.from(text, 'base64') };
}

test('text is read out of pictures, also without a connection once a language is known', async ({
  context,
  editor,
  page,
}) => {
  await editor.open('home', '?tool=ocr');
  const dialog = page.getByRole('dialog');
  const choose = () => page.locator('.qtdrop').click();
  const text = page.locator('#qtText');
  await editor.pick(choose, await scan(page, 'one.png', 'The lazy dog sleeps', 'until seven o’clock.'));
  await expect(dialog.getByRole('status')).toHaveText(/^Done · 7 words · \d+% sure$/);
  // The dot in "o.clock" accepts a straight or a curly apostrophe, since the reader may return
  // either.
  await expect(text).toHaveValue(/^The lazy dog sleeps\s+until seven o.clock\.$/);

  await editor.reload();
  await page.evaluate(() => document.querySelector<HTMLElement>('[data-tool=ocr]')!.click());
  await choose();
  // From here on the reader's files can't be fetched, so English has to work from what the browser
  // kept of the first reading.
  await context.route(/\/lib\/.*(tesseract|traineddata)/, (route) => route.abort());
  const broken = { name: 'damaged.png', mimeType: 'image/png', buffer: Buffer.from('no picture') };
  const both = [await scan(page, 'a.png', 'Bread and butter'), await scan(page, 'b.png', 'Coffee with milk')];
  // The damaged file stands between two good ones to show that reading goes on after it. It gets
  // no heading in the text and is named in the status instead.
  await editor.pick(choose, [both[0]!, broken, both[1]!]);
  await expect(text).toHaveValue('— a.png —\nBread and butter\n\n— b.png —\nCoffee with milk');
  await expect(dialog.getByRole('status')).toHaveText(
    '“damaged.png” could not be opened as a picture. It may be damaged. Try a PNG or JPG.',
  );
  // Minutes of reading aren't lost by a slip.
  await page.keyboard.press('Escape');
  await page.mouse.click(5, 5);
  await expect(text).toBeVisible();

  editor.expectError(/ERR_FAILED/);
  // German was never loaded and its files are blocked now, so starting it must fail. The text that
  // was already read has to stay.
  await page.getByRole('button', { name: 'German' }).click();
  await expect(dialog.getByRole('status')).toHaveText(
    'The reader could not start. Check your connection and try again.',
  );
  await expect(text).toHaveValue(/Coffee with milk$/);
});

test('a language that is chosen while a picture is read is the one that it is read in', async ({
  context,
  editor,
  page,
}) => {
  await editor.open('home', '?tool=ocr');
  // The first reading never gets any further.
  let asked = 0;
  // Returning nothing leaves the first request for the English data open, neither answered nor
  // failed, so that reading hangs. Switching the language has to get past it without waiting for
  // it to end.
  await context.route(/eng\..*traineddata/, (route) => (++asked > 1 ? route.continue() : undefined));
  const picture = await scan(page, 'sign.png', 'Größere Füße', 'grüßen müde Bären');
  await editor.pick(() => page.locator('.qtdrop').click(), picture);
  await expect.poll(() => asked).toBe(1);
  await page.getByRole('button', { name: 'German' }).click();
  await expect(page.locator('#qtText')).toHaveValue(/^Größere Füße\s+grüßen müde Bären$/);
});

test('many pictures are made smaller at once, and what can’t be read stands in nobody’s way', async ({
  editor,
  page,
}) => {
  const photo = media('photo.jpg', '-f lavfi -i testsrc2=size=800x600 -frames:v 1 -q:v 1');
  const drawing = media('photo.png', '-f lavfi -i testsrc2=size=400x300 -frames:v 1');
  await editor.open('home', '?tool=imconvert');
  // The empty type leaves only the name to tell that this is a HEIC photo. It stays in the list
  // with a message, while the text file is refused at once, so two of the four can be downloaded.
  const bad = { name: 'bad.heic', mimeType: '', buffer: Buffer.from('no picture') };
  const notes = { name: 'notes.txt', mimeType: 'text/plain', buffer: Buffer.from('bread') };
  await editor.pick(
    () => page.locator('.qtdrop').click(),
    [
      { name: 'photo.jpg', mimeType: 'image/jpeg', buffer: read(photo) },
      { name: 'photo.png', mimeType: 'image/png', buffer: read(drawing) },
      bad,
      notes,
    ],
  );
  await expect(editor.toast()).toHaveText("“notes.txt” isn't a picture and was left out.");
  const save = page.locator('.mfoot .primary');
  await expect(save).toHaveText('Download all (2)');
  await expect(page.getByText('This HEIC photo could not be opened.')).toBeVisible();
  await page.getByRole('button', { name: 'WebP' }).click();
  await page.locator('#qtMax').selectOption('800');
  await expect(save).toBeEnabled();
  const file = await editor.saved(() => save.click());
  // Both names turn into "photo.webp" once converted, so the second needs a number or it would
  // clash with the first in the archive.
  expect(zipNames(file)).toEqual(['photo.webp', 'photo (2).webp']);
  expect(await sharp(zipRead(file, 'photo.webp')).metadata()).toMatchObject({ format: 'webp', width: 800 });
});

test('Enter right after a new size saves pictures of that size', async ({ editor, page }) => {
  const photo = media('photo.jpg', '-f lavfi -i testsrc2=size=800x600 -frames:v 1 -q:v 1');
  await editor.open('home', '?tool=resize');
  await editor.pick(() => page.locator('.qtdrop').click(), photo);
  await page.getByRole('button', { name: 'Exact size' }).click();
  await expect(page.getByText('1 of 1 ready')).toBeVisible();
  const width = page.locator('#qtW');
  // Filling and Enter follow each other directly, while the picture made for the old size is still
  // marked as ready. Saving has to wait for the new one: 200 wide makes 600 × 200 / 800 = 150
  // high.
  const file = await editor.saved(async () => {
    await width.fill('200');
    await width.press('Enter');
  });
  expect(await sharp(file).metadata()).toMatchObject({ width: 200, height: 150 });
});

test('files that are dropped beside a tool’s zone go to the tool, not into the editor behind it', async ({
  editor,
  page,
}) => {
  const data = read(media('photo.jpg', '-f lavfi -i testsrc2=size=800x600 -frames:v 1 -q:v 1'));
  const photo = (name: string) => ({ name, type: 'image/jpeg', data });
  await editor.open('home', '?tool=imconvert');
  await page.locator('.qtdrop').waitFor();
  await editor.drop('.mfoot', [photo('one.jpg')]);
  await expect(page.getByText('1 of 1 ready')).toBeVisible();
  // The second drop lands on the file list and must add to what is there: one and two make three.
  await editor.drop('.qtfiles', [photo('two.jpg'), photo('three.jpg')]);
  await expect(page.getByText('3 of 3 ready')).toBeVisible();
  await expect(page.locator('#imStage')).toBeHidden();
});

test('an animation is told from a picture, and compressing leaves it as it is', async ({ editor, page }) => {
  // Five pictures a second for one second make a real animation. JPG can hold just one picture, so
  // the tool has to say that it took the first.
  const moving = media('moving.gif', '-f lavfi -i testsrc2=size=160x120:rate=5 -t 1');
  await editor.open('home', '?tool=imcompress');
  await editor.pick(() => page.locator('.qtdrop').click(), moving);
  await expect(page.getByText('Kept original, since it moves')).toBeVisible();
  await page.getByRole('button', { name: 'JPG' }).click();
  await expect(page.getByText('160 × 120 · its first picture')).toBeVisible();
});

test('a meme goes on in the image editor, its words still words', async ({ editor, page }) => {
  const photo = media('photo.jpg', '-f lavfi -i testsrc2=size=800x600 -frames:v 1 -q:v 1');
  await editor.open('home', '?tool=meme');
  await editor.pick(() => page.locator('.qtdrop').click(), photo);
  await page.locator('#qtTop').fill('When you finally');
  // Taking the alpha channel away leaves three bytes a pixel for the JPEG and the PNG alike, so
  // the same index means the same pixel in both.
  const pixels = (file: string) => sharp(file).removeAlpha().raw().toBuffer();
  const [before, after] = [
    await pixels(photo),
    await pixels(await editor.saved(() => page.getByText('Save PNG').click())),
  ];
  /** How much of a stripe has changed; decoders differ a little. */
  const changed = (from: number, to: number) => {
    // Rows are turned into byte offsets at 800 pixels of three bytes each: row 20 begins at byte
    // 48,000. A difference counts only above 60 of 255.
    const stripe = [...after.subarray(3 * 800 * from, 3 * 800 * to)];
    return (
      stripe.filter((value, i) => Math.abs(value - before[3 * 800 * from + i]!) > 60).length / stripe.length
    );
  };
  expect(changed(20, 80)).toBeGreaterThan(0.2);
  expect(changed(300, 600)).toBeLessThan(0.01);
  await page.getByText('Edit in the photo editor').click();
  await expect(editor.toast()).toHaveText('Double-click a text to change it. Export when you are done.');
  const layers = await page.evaluate(
    '__velmoranImage.IM.doc.layers.map(({ type, name, text }) => [type, name, text ?? null])',
  );
  // The photo and the words are separate layers, and the bottom text that was left empty adds
  // none.
  expect(layers).toEqual([
    ['image', expect.any(String), null],
    ['text', 'Top text', 'When you finally'],
  ]);
});
