/*
 * Builds a two-second tone, opens it in the audio editor, raises its note by one drag and one
 * arrow key, previews it and applies the change. The result is judged by running the page's own
 * detector over the samples the editor then holds, not by what the canvas shows.
 */
import type { A as Clip } from '../src/audio/editor';
import { expect, test, wav } from './kit';

declare const __velmoran: {
  A: typeof Clip;
  detectPitch(x: Float32Array, rate: number): { freq: number } | null;
};

const RATE = 44_100;

test('a sung note is moved to another pitch by mouse and by keys, heard and applied', async ({
  editor,
  page,
}) => {
  const sung = Float32Array.from({ length: 2 * RATE }, (_, i) => {
    // A little above A, so that the rows around it are known.
    const phase = (2 * Math.PI * 221 * i) / RATE;
    return 0.3 * (Math.sin(phase) + Math.sin(2 * phase) / 2 + Math.sin(3 * phase) / 3);
  });
  const file = wav('sung.wav', [sung]);
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), file);
  await expect(editor.toast()).toContainText('Opened');
  await page.getByRole('button', { name: 'Pitch editor' }).click();
  const canvas = page.locator('#tnCv');
  // Moving there waits until the dialog stands still.
  await canvas.hover();
  // Seven rows show, and the one note lies four below the top.
  const { height, width, x, y } = (await canvas.boundingBox())!;
  const row = (count: number) => [x + width / 2, y + (count * height) / 7] as const;
  await page.mouse.move(...row(4));
  await page.mouse.down();
  await page.mouse.move(...row(3), { steps: 4 });
  await page.mouse.up();
  await page.keyboard.press('ArrowUp');
  await page.getByRole('button', { name: 'Preview' }).click();
  await expect(page.getByRole('button', { name: 'Stop preview' })).toBeVisible();
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(editor.toast()).toHaveText('Pitch changes applied');
  const pitch = await page.evaluate(() => {
    const { ch, sr } = __velmoran.A;
    return __velmoran.detectPitch(ch![0]!.subarray(sr, sr + 8192), sr);
  });
  // One row by mouse and one by key make two semitones, so 220 becomes about 246.9 Hz. A precision
  // of -0.5 allows about 1.58 Hz either way: 221 raised by the same two steps, about 248.1, still
  // passes, while a miss by a semitone, some 14 Hz, fails.
  expect(pitch?.freq).toBeCloseTo(220 * 2 ** (2 / 12), -0.5);
});
