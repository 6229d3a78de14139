import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { ImageEditorState, ShapeLayer } from '../src/image/core';
import { type Editor, expect, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name?: string, bg?: string): Promise<boolean>;
  imAddShape(kind: string): ShapeLayer;
};

/**
 * The colon in the name is there on purpose, since file names have to do without it. The rectangle
 * has no stroke, so black starts at 300.
 */
async function begin(editor: Editor, page: Page): Promise<void> {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  await page.evaluate(async () => {
    await __velmoranImage.imStartDoc(600, 300, 'Flyer: A5', '#ff0000');
    const right = __velmoranImage.imAddShape('rect');
    Object.assign(right, { x: 300, y: 0, w: 300, h: 300, fill: '#000000', stroke: null });
  });
}

test('a print shop gets every page in four inks, with bleed and crop marks', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('#imPages').getByRole('button', { name: 'Duplicate page' }).click();
  await page.locator('#imDl').click();
  await page.locator('#ieF').selectOption('ppdf');
  await expect(page.locator('#ieInfo')).toContainText('3 mm bleed added around the edges');
  const file = await editor.saved(() =>
    page.getByRole('dialog').getByRole('button', { name: 'Export' }).click(),
  );
  expect(file).toMatch(/Flyer A5 \(print\)\.pdf$/);
  // At 300 dpi, 600 × 300 pixels are 144 × 72 points, the size of the trim box. The bleed adds 35
  // pixels or 8.4 points on each side, which makes the picture 670 × 370.
  const about = execFileSync('pdfinfo', ['-box', '-l', '2', file], { encoding: 'utf8' }).replace(/ +/g, ' ');
  expect(about).toContain('Pages: 2\n');
  expect(about).toContain('Page 2 MediaBox: 0.00 0.00 217.44 145.44\n');
  expect(about).toContain('Page 2 BleedBox: 28.32 28.32 189.12 117.12\n');
  expect(about).toContain('Page 2 TrimBox: 36.72 36.72 180.72 108.72\n');
  expect(execFileSync('pdfimages', ['-list', file], { encoding: 'utf8' })).toMatch(/670 +370 +cmyk +4 +8/);
  // The sheet at its own 300 dpi: 906 × 606 pixels.
  execFileSync('pdftoppm', ['-r', '300', file, file]);
  // Counting from the end skips the header, whatever its length. It is the second page, so the
  // duplicate is tested too.
  const pixels = readFileSync(`${file}-2.ppm`).subarray(-3 * 906 * 606);
  const at = (x: number, y: number) =>
    [...pixels.subarray(3 * (906 * y + x), 3 * (906 * y + x) + 3)]
      .map((value) => (value > 128 ? 1 : 0))
      .join('');
  // Paper, red bleed in the corner, red, black, black bleed.
  expect([at(60, 300), at(122, 122), at(300, 300), at(600, 300), at(784, 300)]).toEqual([
    '111',
    '100',
    '100',
    '000',
    '000',
  ]);
  // The trim begins at pixel 153, being 36.72 points at 300 dpi. Seven neighbours are searched
  // above the bleed, as the crop mark is thin and may fall beside the exact pixel.
  const column = Array.from({ length: 7 }, (_, i) => at(150 + i, 50));
  expect(column).toContain('000');
});

test('a design goes to another app, also when the press that began it is too old', async ({ editor, page }) => {
  // Has to be in place before the editor loads. The first call is recorded and then refused, as
  // browsers do when the press is too long ago, so a second press is needed.
  await page.addInitScript(() => {
    const shared: string[] = [];
    Object.assign(window, { shared });
    Object.assign(Navigator.prototype, {
      canShare: () => true,
      async share({ files, title }: { files: File[]; title: string }) {
        shared.push(`${title}: ${files[0]!.name}, ${files[0]!.type}`);
        if (shared.length === 1) throw new DOMException('No press', 'NotAllowedError');
      },
    });
  });
  await begin(editor, page);
  await page.locator('#imDl').click();
  await page.locator('#ieShare').click();
  await expect(page.getByRole('dialog')).toContainText('Ready to share');
  await page.getByRole('button', { name: 'Share', exact: true }).last().click();
  // Both attempts carry the same file. The title keeps its colon, the file name loses it.
  await expect.poll(() => page.evaluate('shared')).toEqual(Array(2).fill('Flyer: A5: Flyer A5.png, image/png'));
});

test('where nothing can be shared, the file is saved and the way on is told', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('#imMore').click();
  const file = await editor.saved(() => page.getByRole('menuitem', { name: 'Share to apps…' }).click());
  expect(file).toMatch(/Flyer A5\.png$/);
  await expect(editor.toast()).toHaveText('Saved. Upload it to the app you want to post on.');
});
