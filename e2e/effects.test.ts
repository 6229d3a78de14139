import type { A as Clip } from '../src/audio/editor';
import { expect, media, test } from './kit';

declare const __velmoran: { A: typeof Clip };

const tone = () => media('tone.wav', '-f lavfi -i sine=440:duration=3:sample_rate=44100 -af volume=0.5 -ac 2');

test('an effect is tried, applied to the selection and undone', async ({ editor, page }) => {
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), tone());
  await expect(editor.toast()).toHaveText('Opened tone.wav');
  await page.locator('#fEnd').fill('2');
  await page.locator('#fStart').fill('1');
  await page.locator('#fStart').press('Enter');

  await page.getByRole('button', { name: 'Amplify' }).click();
  await expect(page.locator('.msub')).toHaveText('Selection 0:01.000 – 0:02.000');
  await expect(page.locator('#fxInfo')).toContainText('dB of gain stays clear of clipping.');
  await page.locator('#fx-db').fill('6');
  await expect(page.locator('#fx-db-o')).toHaveText('+6.0 dB');
  await page.getByRole('button', { name: 'Preview' }).click();
  await expect(page.locator('#prevState')).toHaveText('Previewing 0:01.0');
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(editor.toast()).toHaveText('Amplify applied');

  const levels = () =>
    page.evaluate(() => {
      const [left] = __velmoran.A.ch ?? [];
      const peak = (a: number, b: number) => Math.max(...(left?.subarray(a, b) ?? []).map(Math.abs));
      return [peak(0, 44_000), peak(44_200, 88_100), peak(88_300, 132_000)];
    });
  const [before, inside, after] = await levels();
  expect(inside! / before!).toBeCloseTo(2, 1);
  expect(after).toBeCloseTo(before!, 3);
  await page.locator('#toastAct').click();
  await expect(editor.toast()).toHaveText('Undid Amplify');
  expect((await levels())[1]).toBeCloseTo(before!, 3);

  // The settings are remembered.
  await page.getByRole('button', { name: 'Amplify' }).click();
  await expect(page.locator('#fx-db')).toHaveValue('6');
});
