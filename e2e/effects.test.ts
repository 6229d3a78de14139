/*
 * Drives the audio editor in a browser: it opens generated sound files, clicks through the effect
 * dialogs and then reads the samples back from the page. The clicks show that the dialogs,
 * messages and undo work; the samples show what the effect really did to the sound. Where a file
 * would be a detour, a clip is set straight from code. The tests wait for a toast or a busy
 * message before they go on, because reading earlier could find the clip as it was before.
 */
import type { A as Clip } from '../src/audio/editor';
import { expect, media, test } from './kit';

/**
 * These names exist in the page, not in the test's own process, so they may be used just inside
 * functions given to `page.evaluate`.
 */
declare const __velmoran: { A: typeof Clip };
declare const __velmoranAudio: {
  setAudio(ch: Float32Array[], sr: number, name: string, more?: { markers: number[] }): void;
};

const tone = () => media('tone.wav', '-f lavfi -i sine=440:duration=3:sample_rate=44100 -af volume=0.5 -ac 2');

test('an effect is tried, applied to the selection and undone', async ({ editor, page }) => {
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), tone());
  await expect(editor.toast()).toHaveText('Opened tone.wav');
  await page.locator('#fEnd').fill('2');
  await page.locator('#fStart').fill('1');
  // Enter commits the typed times; the dialog's subtitle below proves that both fields were taken
  // over.
  await page.locator('#fStart').press('Enter');

  await page.getByRole('button', { name: 'Amplify' }).click();
  await expect(page.locator('.msub')).toHaveText('Selection 0:01.000 – 0:02.000');
  await expect(page.locator('#fxInfo')).toContainText('dB of gain stays clear of clipping.');
  await page.locator('#fx-db').fill('6');
  await expect(page.locator('#fx-db-o')).toHaveText('+6.0 dB');
  await page.getByRole('button', { name: 'Preview' }).click();
  await expect(page.locator('#prevState')).toHaveText('Previewing 0:01.0');
  await page.locator('#fx-db').press('Enter');
  await expect(editor.toast()).toHaveText('Amplify applied');

  const levels = () =>
    page.evaluate(() => {
      const [left] = __velmoran.A.ch ?? [];
      const peak = (a: number, b: number) => Math.max(...(left?.subarray(a, b) ?? []).map(Math.abs));
      // The selection runs from sample 44,100 to 88,200. The windows keep 100 samples or more away
      // from both borders, so a slightly different rounding or a short transition there cannot
      // spoil a peak.
      return [peak(0, 44_000), peak(44_200, 88_100), peak(88_300, 132_000)];
    });
  const [before, inside, after] = await levels();
  // 6 dB is a factor of 10^(6/20) = 1.995, which lies within the 0.05 that one digit allows around
  // 2.
  expect(inside! / before!).toBeCloseTo(2, 1);
  expect(after).toBeCloseTo(before!, 3);
  // The button in the toast undoes the effect, so the middle window must fall back to the level of
  // the untouched beginning.
  await page.locator('#toastAct').click();
  await expect(editor.toast()).toHaveText('Undid Amplify');
  expect((await levels())[1]).toBeCloseTo(before!, 3);

  // The settings are remembered.
  await page.getByRole('button', { name: 'Amplify' }).click();
  await expect(page.locator('#fx-db')).toHaveValue('6');
});

test('a song is slowed, then gets its reverb', async ({ editor, page }) => {
  await editor.open('home', '?tool=speed');
  await editor.pick(() => page.getByRole('dialog').getByRole('button', { name: 'Choose' }).click(), tone());
  await expect(page.locator('#fx-pct')).toHaveValue('80');
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(page.getByRole('dialog')).toContainText('Reverb level');
  // At 80 % speed the 132,300 samples of the tone become 132,300 / 0.8 = 165,375. This also shows
  // that the speed change was applied before the reverb is set.
  expect(await page.evaluate(() => __velmoran.A.len)).toBe((3 * 44_100) / 0.8);

  // A preview that failed stays switched on.
  await page.evaluate(() => {
    const { OfflineAudioContext: Context } = globalThis;
    globalThis.OfflineAudioContext = class {
      constructor() {
        // The first construction puts the real class back before it throws, so exactly one preview
        // fails and the next one can render.
        globalThis.OfflineAudioContext = Context;
        throw new Error('busy');
      }
    } as unknown as typeof Context;
  });
  await page.getByRole('button', { name: 'Preview' }).click();
  await expect(page.locator('#prevState')).toHaveText('Preview failed');
  await page.locator('#fx-mix').fill('40');
  // Nobody presses Preview again here: the changed setting alone has to start the next attempt.
  await page.locator('#fx-mix').dispatchEvent('change');
  await expect(page.locator('#prevState')).toContainText('Previewing');
});

test('when pauses go, markers stay at their sound', async ({ editor, page }) => {
  await editor.open('audio');
  await page.evaluate(() => {
    // Three rounds of 20,000 samples at 8000 Hz: one second at 0.3, then 1.5 seconds of silence.
    // Both markers sit where a loud part begins.
    const talk = Float32Array.from({ length: 60_000 }, (_, i) => (i % 20_000 < 8000 ? 0.3 : 0));
    __velmoranAudio.setAudio([talk], 8000, 'Talk', { markers: [20_000, 40_000] });
  });
  await page.getByRole('button', { name: 'Remove silence' }).click();
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(editor.toast()).toContainText('of silence');
  // Each round shrinks from 20,000 to 10,000 samples: 8000 loud ones and 2000 that remain of the
  // pause. The second loud part thus starts at 10,000 and the third at 20,000.
  expect(await page.evaluate(() => __velmoran.A.markers)).toEqual([10_000, 20_000]);
});

test('a long effect can be cancelled, and never reaches a clip that was opened meanwhile', async ({
  editor,
  page,
}) => {
  const long = media('long.wav', '-f lavfi -i anoisesrc=d=120:r=44100:a=0.1:seed=1 -ac 2');
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), long);
  await expect(editor.toast()).toHaveText('Opened long.wav');
  const apply = async () => {
    await page.getByRole('button', { name: 'Noise reduction' }).click();
    await page.getByRole('button', { name: 'Apply' }).click();
    // Returning while the busy message is up makes sure that what follows meets an effect that is
    // still running. That is why the clip is two minutes long.
    await expect(page.locator('.busy')).toContainText('Noise reduction…');
  };
  await apply();
  await page.locator('.busy').getByRole('button', { name: 'Cancel' }).click();
  await expect(page.locator('.busy')).toBeHidden();
  // A cancelled effect must leave no step behind that could be undone.
  await expect(page.locator('#bUndo')).toBeDisabled();

  await apply();
  // The clip is replaced behind the running effect's back. Its result belongs to the old clip and
  // has to be dropped; 0.25 and 0.5 are exact in 32-bit floats, so they can be compared without
  // tolerance.
  await page.evaluate(() => __velmoranAudio.setAudio([Float32Array.of(0.25, 0.5)], 44_100, 'Another'));
  await expect(editor.toast()).toHaveText('The clip has changed meanwhile, so this was left out.');
  expect(await page.evaluate(() => [...(__velmoran.A.ch?.[0] ?? [])])).toEqual([0.25, 0.5]);
});

test('noise reduction learns the noise that it is shown', async ({ editor, page }) => {
  // Half a second of hiss, then a tone in it.
  const noisy = media(
    'noisy.wav',
    '-f lavfi -i anoisesrc=d=4:r=44100:a=0.02:seed=1 -f lavfi -i sine=1000:duration=3:sample_rate=44100 -filter_complex [1]adelay=1000[late];[0][late]amix=2:normalize=0',
  );
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), noisy);
  await expect(editor.toast()).toHaveText('Opened noisy.wav');
  await page.getByRole('button', { name: 'Noise reduction' }).click();
  await expect(page.locator('#nrNote')).toHaveText('Noise sample: automatic');
  // With nothing selected there is no part to learn from, so the button has to explain itself
  // instead of taking the whole clip.
  await page.getByRole('button', { name: 'Use selection as noise sample' }).click();
  await expect(editor.toast()).toHaveText('Select a part with only noise first.');
  await page.keyboard.press('Escape');

  // Some people record the empty room before they speak.
  await page.keyboard.press('Control+a');
  await page.getByRole('button', { name: 'Noise reduction' }).click();
  await page.getByRole('button', { name: 'Use selection as noise sample' }).click();
  await expect(page.locator('#nrNote')).toHaveText('Noise sample: 0:00.000 – 0:04.000');
  await page.keyboard.press('Escape');

  // The tone sets in after one second, so a selection that ends at 0.9 holds nothing but hiss.
  await page.locator('#fEnd').fill('0.9');
  await page.locator('#fEnd').press('Enter');
  await page.getByRole('button', { name: 'Noise reduction' }).click();
  await page.getByRole('button', { name: 'Use selection as noise sample' }).click();
  await expect(page.locator('#nrNote')).toHaveText('Noise sample: 0:00.000 – 0:00.900');
  // Taking the sample must not leave the effect limited to that selection, or the hiss under the
  // tone would stay.
  await expect(page.locator('.msub')).toHaveText('Whole clip');
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(editor.toast()).toHaveText('Noise reduction applied');
  const [hiss, tone] = await page.evaluate(() => {
    const level = (a: number, b: number) => {
      // Mean power in dB: a sine with a peak of 0.125 has a mean square of 0.0078, which gives -21
      // dB. Both ranges stay clear of the moment when the tone begins.
      const part = __velmoran.A.ch?.[0]?.subarray(a * 44_100, b * 44_100) ?? new Float32Array(1);
      return 10 * Math.log10(part.reduce((sum, x) => sum + x * x, 0) / part.length);
    };
    return [level(0.1, 0.8), level(1.5, 3.5)];
  });
  // The noise was at -40 dB, the tone is at -21 dB.
  expect(hiss).toBeLessThan(-55);
  expect(tone).toBeCloseTo(-21, 0);
});
