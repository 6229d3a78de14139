import type { Page } from '@playwright/test';
import type { ImageEditorState, ShapeLayer, TextLayer } from '../src/image/core';
import { type Editor, expect, pictures, probe, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name?: string, bg?: string | null): Promise<boolean>;
  imAddShape(kind: string): ShapeLayer;
  imAddText(options: Partial<TextLayer>): TextLayer;
  imAll(): void;
};

/** A red page whose blue square comes in from the left, and a green one. */
async function beginFilm(editor: Editor, page: Page): Promise<void> {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  await page.evaluate(async () => {
    await __velmoranImage.imStartDoc(320, 160, 'Moving', '#ff0000');
    Object.assign(__velmoranImage.imAddShape('rect'), { x: 160, y: 0, w: 160, h: 160, fill: '#0000ff' });
    __velmoranImage.imAll();
  });
  const panel = page.locator('#imRight');
  await panel.getByText('Animate', { exact: true }).click();
  await panel.getByRole('button', { name: 'Wipe' }).click();
  await panel.getByRole('slider', { name: 'Starts at' }).fill('0.5');
  await panel.getByRole('slider', { name: 'Takes' }).fill('0.5');
  await page.locator('#imPages').getByRole('button', { name: 'Add a page' }).click();
  await page.evaluate(() => {
    __velmoranImage.IM.doc!.bg = '#00ff00';
    __velmoranImage.imAll();
  });
  await panel.getByRole('slider', { name: 'Page time' }).fill('1');
  await panel.getByRole('button', { name: 'Slide', exact: true }).last().click();
}

const SIDE = 8;

/** The main colours at the left and the right of each picture. */
function ends(file: string): string[] {
  const bytes = pictures(file, SIDE, SIDE);
  const main = (at: number) => {
    const colour = bytes.subarray(at, at + 3);
    return 'rgb'[colour.indexOf(Math.max(...colour))]!;
  };
  const size = 3 * SIDE * SIDE;
  return Array.from(
    { length: bytes.length / size },
    (_, i) => main(size * i) + main(size * i + 3 * (SIDE - 1)),
  );
}

test('an animated design is saved as a film in which every layer comes when it is due', async ({
  editor,
  page,
}) => {
  await beginFilm(editor, page);
  await page.locator('#imDl').click();
  await expect(page.locator('#ieF')).toHaveValue('mp4');
  await expect(page.locator('#ieF option').first()).toHaveText('MP4 video (animated)');
  await expect(page.locator('#ieInfo')).toContainText('4.0 seconds, 2 pages.');
  const video = await editor.saved(() => page.keyboard.press('Enter'));
  const [stream, ...others] = probe(video).streams;
  expect(stream).toMatchObject({ codec_name: 'h264', width: 320, height: 160 });
  expect(others).toEqual([]);
  const looks = ends(video);
  expect(looks).toHaveLength(120);
  expect(looks.slice(0, 15)).toEqual(Array(15).fill('rr'));
  expect(looks.slice(30, 91)).toEqual(Array(61).fill('rb'));
  // The green page pushes the others out to the left.
  expect(looks[91]).toBe('rg');
  expect(looks[96]).toBe('bg');
  expect(looks.slice(105)).toEqual(Array(15).fill('gg'));

  await page.locator('#imDl').click();
  await page.locator('#ieF').selectOption('agif');
  const gif = await editor.saved(() => page.keyboard.press('Enter'));
  expect(gif).toMatch(/Moving\.gif$/);
  expect(Number(probe(gif).format.duration)).toBeCloseTo(4, 1);
  expect(new Set(ends(gif))).toEqual(new Set(['rr', 'rb', 'rg', 'bg', 'gg']));
});

test('the player goes on by itself and keeps to the design as it was', async ({ editor, page }) => {
  await beginFilm(editor, page);
  await page.locator('#imPlay').click();
  const at = page.locator('.impres [role=status]');
  await expect(at).toHaveText('2 / 2');
  await expect(at).toHaveText('1 / 2');
  await expect(at).toHaveText('2 / 2');
  await page.keyboard.press('Escape');
  await expect(page.locator('.impres')).toHaveCount(0);
  // One chip moves all layers and shows it.
  await page.locator('.impgt').first().click();
  await page.locator('#imRight').getByRole('button', { name: 'Pop', exact: true }).click();
  await expect(at).toHaveText('1 / 2');
  await page.getByRole('button', { name: 'Close (Esc)' }).click();
  const animation = () => page.evaluate(() => __velmoranImage.IM.doc!.layers[0]!.anim?.in);
  expect(await animation()).toBe('pop');
  await page.locator('#imUndo').click();
  expect(await animation()).toBe('wipe');
});
