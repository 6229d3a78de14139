/** The video's transcript, and what is done to captions. */
import { decode, expect, media, test } from './kit';
import { serveModel, translationModel } from './kit/models';

/**
 * Just the fields these tests read back. `lang2` is optional: a caption that wasn't translated may
 * come without it, and the last test reads that as an empty string.
 */
interface Text {
  text: string;
  start: number;
  lane: number;
  lang2?: string;
}
/**
 * This lives in the page, so it can only be used inside functions given to `page.evaluate`; in the
 * test's own process the name doesn't exist.
 */
declare const __velmoran: {
  VX: { v1: object[]; texts: Text[]; time: number };
  addCaptions(lines: object[]): void;
  vExportRun(options: object): Promise<unknown>;
};

/** A tone for each word, a second each. */
const TONES = [300, 600, 1200];
/**
 * The tone depends on the time: 300 Hz before 1 s, 600 Hz before 2 s, then 1200 Hz. The commas
 * inside `if` and `lt` are escaped because ffmpeg would otherwise end the filter there.
 */
const talk = () =>
  media(
    'talk.mp4',
    `-f lavfi -i testsrc2=s=320x180:r=25:d=3 -f lavfi -i aevalsrc=0.4*sin(2*PI*t*if(lt(t\\,1)\\,300\\,if(lt(t\\,2)\\,600\\,1200))):d=3:s=48000 -pix_fmt yuv420p -c:v libx264 -c:a aac`,
  );

/** How often the sound goes through zero upwards, a second. */
function pitch(sound: Float32Array, from: number, to: number): number {
  // A steady tone passes zero upwards once a period. At 300 Hz, 0.2 s to 0.8 s holds about 180
  // passes, and 180 / 0.6 gives 300 again.
  let count = 0;
  for (let i = Math.round(from * 48_000); i < to * 48_000; i++)
    if (sound[i - 1]! < 0 && sound[i]! >= 0) count++;
  return count / (to - from);
}

test('deleted words are gone from the video, its captions and the exported file', async ({ editor, page }) => {
  // One word per second with a small gap around it: "two" runs from 1.02 s to 1.98 s. So each word
  // covers one of the three tones.
  const words = ['One', 'two', 'three.'].map((w, i) => ({ w, s: i + 0.02, e: i + 0.98 }));
  await page.route('**/api/ai/transcribe', (route) =>
    route.fulfill({ json: { text: 'One two three.', segs: [{ s: 0, e: 3, t: '', w: words }] } }),
  );
  await editor.openClip(talk());
  // The caption stands at the third word, so that a cut before it has to move it.
  await page.evaluate(() => __velmoran.addCaptions([{ text: 'three', start: 2, dur: 1 }]));
  await page.getByRole('tab', { name: 'Transcript' }).click();
  await page.getByRole('button', { name: 'Read the speech' }).click();
  const shown = page.locator('#vTrText .tw');
  await expect(shown).toHaveText(['One', 'two', 'three.']);

  await shown.nth(2).click();
  expect(await page.evaluate(() => __velmoran.VX.time)).toBeCloseTo(2.02, 1);
  await expect(shown.nth(2)).toHaveClass(/now/);
  const cut = page.getByRole('button', { name: 'Delete selected' });
  await expect(cut).toBeDisabled();
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('Shift+ArrowLeft');
  await page.keyboard.press('Shift+ArrowLeft');
  // The arrows have moved the selection off "three." and over the two words before it, which is
  // why "three." is what remains.
  await page.keyboard.press('Delete');
  await expect(editor.toast()).toHaveText('Cut 2 words · 0:02.0 shorter');
  await expect(shown).toHaveText(['three.']);
  // The toast's button brings both words back. The second half of the test counts on all three
  // being there.
  await page.locator('#toastAct').click();
  await expect(shown).toHaveCount(3);

  await shown.nth(1).dblclick();
  await cut.click();
  await expect(editor.toast()).toHaveText('Cut 1 word · 0:01.0 shorter');
  await expect(shown).toHaveText(['One', 'three.']);
  const [caption] = await page.evaluate(() => __velmoran.VX.texts);
  // The caption began at 2 s, and the one second of "two" before it is gone.
  expect(caption!.start).toBeCloseTo(1, 1);
  const file = await editor.saved(() =>
    page.evaluate(() => __velmoran.vExportRun({ name: 'cut', res: '480', fps: 25 })),
  );
  const [heard] = decode(file, 1, 48_000);
  expect(heard!.length / 48_000).toBeCloseTo(2, 1);
  // The stretches keep 0.2 s away from the cut at 1 s. A ratio within 0.05 of 1 tells the tones
  // apart: had 600 Hz stayed in the second half, it would give 0.5 there.
  expect(pitch(heard!, 0.2, 0.8) / TONES[0]!).toBeCloseTo(1, 1);
  expect(pitch(heard!, 1.2, 1.8) / TONES[2]!).toBeCloseTo(1, 1);
});

test('captions are translated on this device; without the model they stay', async ({ editor, page }) => {
  editor.expectError(/404/);
  // Only the files for English to Spanish are served, under the paths they have on the model host.
  // French therefore finds no model, which is the failure tried first.
  const files = Object.entries(translationModel()).map(
    ([name, file]) => [`opus-mt-en-es/resolve/main/${name}`, file] as const,
  );
  await serveModel(page, 'https://huggingface.co/', Object.fromEntries(files));
  await editor.open('video');
  const translate = async (to: string) => {
    await page.locator('#vCapB').click();
    await page.getByText('Translate captions…').click();
    await page.getByLabel('To', { exact: true }).selectOption(to);
    await page.getByRole('button', { name: 'Translate', exact: true }).click();
  };
  // The later caption is added first, and one has no words at all. The translations still have to
  // come in order of time, with the lone emoji kept.
  await page.evaluate(() =>
    __velmoran.addCaptions([
      { text: '👋', start: 2, dur: 1 },
      { text: 'hello world 🌍', start: 0, dur: 2 },
    ]),
  );
  const texts = () =>
    page.evaluate(() => __velmoran.VX.texts.map(({ text, lane, lang2 }) => [text, lane, lang2 ?? '']));
  const before = await texts();
  await translate('fr');
  await expect(editor.toast()).toHaveText("Couldn't translate. Check your connection and try again.");
  expect(await texts()).toEqual(before);

  await translate('es');
  await expect(editor.toast()).toHaveText('Captions translated to Spanish');
  // The originals stay as they were, and the translations are added on lane 1 with their language.
  expect(await texts()).toEqual([...before, ['hola mundo', 1, 'es'], ['👋', 1, 'es']]);
});
