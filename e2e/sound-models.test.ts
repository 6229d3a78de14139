/*
 * Runs the audio editor's model-driven effects on generated sounds and judges them by how loud the
 * clip is before and after. Small models made for the test replace the real ones at the addresses
 * where the page fetches them, so the expected ratio is known in advance. Each test opens a file,
 * takes `peaks`, applies an effect, waits for its toast and takes `peaks` again; the toast
 * matters, because the samples may be read only once the effect is done.
 */
import { basename } from 'node:path';
import type { A as Clip } from '../src/audio/editor';
import { type Editor, expect, media, test } from './kit';
import { halvingDenoiser, serveModel, sharingStems } from './kit/models';

declare const __velmoran: { A: typeof Clip };

/**
 * Handed to `page.evaluate` as it stands, so it may use nothing from this module's scope.
 */
const peaks = () =>
  (__velmoran.A.ch ?? []).map((samples) => {
    // Only the middle half counts, which keeps the edges, where an effect may fade or settle, out
    // of the result. Of 132,300 samples these are 33,075 to 99,224.
    const middle = samples.subarray(samples.length / 4, (3 * samples.length) / 4);
    return middle.reduce((peak, value) => Math.max(peak, Math.abs(value)), 0);
  });

async function open(editor: Editor, file: string): Promise<void> {
  await editor.pick(() => editor.page.locator('#bOpen').click(), file);
  await expect(editor.toast()).toHaveText(`Opened ${basename(file)}`);
}

const tone = (channels = 2) =>
  media(
    `tone-${channels}.wav`,
    `-f lavfi -i sine=440:duration=3:sample_rate=44100 -af volume=4 -ac ${channels}`,
  );

test('noise removal runs its model, and keeps its files', async ({ editor, page }) => {
  const { model, tables } = halvingDenoiser();
  await serveModel(page, '/models/deepfilter/', {
    'deepfilter.onnx': model,
    'deepfilter-auxiliary.bin': tables,
  });
  await editor.open('audio');
  await open(editor, tone());
  const [before] = await page.evaluate(peaks);
  const apply = async () => {
    await page.getByRole('button', { name: 'AI noise removal' }).click();
    await page.getByRole('button', { name: 'Apply' }).click();
    await expect(editor.toast()).toHaveText('AI noise removal applied');
  };
  await apply();
  // Two digits allow a difference of just under 0.005 from one half.
  expect((await page.evaluate(peaks))[0]! / before!).toBeCloseTo(0.5, 2);
  // Three seconds at 44,100 Hz: the effect must neither pad nor shorten the clip.
  expect(await page.evaluate(() => __velmoran.A.len)).toBe(3 * 44_100);

  // The next visit needs no network for it.
  await page.context().unrouteAll();
  await editor.reload();
  await open(editor, tone());
  await apply();
  // `before` still holds, as the same tone was opened again after the reload.
  expect((await page.evaluate(peaks))[0]! / before!).toBeCloseTo(0.5, 2);
});

test('without the large model, the small one takes the noise out', async ({ editor, page }) => {
  // No model is served in this test, so the missing file is an expected error.
  editor.expectError(/404/);
  const noisy = media('hissing.wav', '-f lavfi -i anoisesrc=d=4:r=48000:a=0.05:c=white:seed=3 -ac 1');
  await editor.open('audio');
  await open(editor, noisy);
  const [before] = await page.evaluate(peaks);
  await page.getByRole('button', { name: 'AI noise removal' }).click();
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(editor.toast()).toHaveText('AI noise removal applied');
  expect((await page.evaluate(peaks))[0]!).toBeLessThan(0.3 * before!);
});

test('a song is split into tracks of the mixer, or loses its vocals', async ({ editor, page }) => {
  await serveModel(page, 'https://huggingface.co/', { 'htdemucs_embedded.onnx': sharingStems() });
  await editor.open('audio');
  await open(editor, tone(1));
  const [before] = await page.evaluate(peaks);
  await page.getByRole('button', { name: 'Vocal remover' }).click();
  // This option goes with keeping the vocals; it has to appear and vanish with the choice.
  await expect(page.locator('#fx-clean')).toBeHidden();
  await page.locator('#fx-keep').selectOption('vocals');
  await expect(page.locator('#fx-clean')).toBeVisible();
  await page.locator('#fx-keep').selectOption('inst');
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(editor.toast()).toHaveText(
    'Vocals removed. This computer has no graphics acceleration, so a slower model was used',
  );
  const after = await page.evaluate(peaks);
  // A mono file has to stay mono after the effect.
  expect(after).toHaveLength(1);
  expect(after[0]! / before!).toBeCloseTo(0.6, 2);

  await page.getByRole('button', { name: 'Split into stems' }).click();
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(editor.toast()).toHaveText('Stems added to the mixer as four tracks');
  await expect(page.locator('#view-mix')).toBeVisible();
  for (const stem of ['Vocals', 'Drums', 'Bass', 'Other instruments']) {
    await expect(page.getByLabel(`tone-1 – ${stem} clip`)).toBeVisible();
  }
});
