/** Typed text as speech, and speech as captions, with small stand-ins for the models. */
import type { Page } from '@playwright/test';
import { expect, media, test, withoutAi } from './kit';
import { serveModel, toneVoice } from './kit/models';

/**
 * The two fields of a sound that the tests read: where it begins on the timeline and where its
 * source ends, in seconds.
 */
interface Sound {
  start: number;
  out: number;
}
interface Caption {
  text: string;
  start: number;
  dur: number;
  cap: boolean;
  words?: object[];
}

/**
 * Takes source text, in which `hook` stands for the page's `__velmoran`: 'hook.VX.audio' runs as
 * `((hook) => hook.VX.audio)(globalThis.__velmoran)`. The type `R` is only asserted, so the caller
 * must name the right one, and the result must survive serialising.
 */
const inEditor = <R>(page: Page, look: string) =>
  page.evaluate(`((hook) => ${look})(globalThis.__velmoran)`) as Promise<R>;

test('typed text is spoken into the video, with captions, in English and by its sounds', async ({
  editor,
  page,
}) => {
  // The route must be in place before the voice is first asked for, so it is set before the editor
  // opens.
  await serveModel(page, 'https://huggingface.co/', toneVoice());
  await editor.open('video');
  await page.evaluate("document.getElementById('vTts').click()");
  await page.fill('#ttText', 'Hello there. How are you?');
  await page.check('#ttCaps');
  await page.click('text=Add to video');
  await expect(editor.toast()).toHaveText(/^Voice added \(0:0\d\.\d\)$/);
  const [sound] = await inEditor<Sound[]>(page, 'hook.VX.audio');
  const captions = await inEditor<Caption[]>(page, 'hook.VX.texts');
  expect(captions.map(({ text, cap }) => [text, cap])).toEqual([
    ['Hello there.', true],
    ['How are you?', true],
  ]);
  const [first, second] = captions;
  // Each sentence is followed by a pause of 0.18 s, the last one too. If the sentences took 1 s
  // and 0.8 s, the second caption would start at 1.18 and the sound end at 2.16. The first caption
  // is taken to start at 0.
  expect(second!.start).toBeCloseTo(first!.dur + 0.18, 3);
  expect(sound!.out).toBeCloseTo(second!.start + second!.dur + 0.18, 3);

  await page.evaluate("document.getElementById('vTts').click()");
  await page.selectOption('#ttLang', 'es');
  // Choosing the language alone must bring a voice that speaks it; the test selects no voice
  // itself.
  await expect(page.locator('#ttVoice')).toHaveValue('kx:es:ef_dora');
  await page.fill('#ttText', 'Hola');
  await page.click('#ttPrev');
  await expect(page.locator('#ttNote')).toHaveText('Playing the preview.');
  await page.click('text=Add to video');
  // Only the second press of “Add to video” adds a sound. The preview before it must leave none,
  // or the count would be 3.
  await expect.poll(() => inEditor(page, 'hook.VX.audio.length')).toBe(2);
});

test('where the site has no model for speech, the device is chosen and nothing is sent', async ({
  editor,
  page,
}) => {
  const clip = media('talk.mp4', '-f lavfi -i color=s=160x90:d=1 -f lavfi -i sine=d=1');
  // Comes before the clip is opened, so that the editor already starts without the service.
  await withoutAi(page);
  await editor.openClip(clip);
  await page.click('#vCapB');
  await page.getByText('Auto captions').click();
  await expect(page.locator('#acModel')).toHaveValue(/whisper-small/);
  await expect(page.getByRole('dialog')).not.toContainText('our servers');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await editor.arrive('image');
  // The service is missing for pictures too, so the field for a description must not be offered.
  await expect(page.getByLabel('Describe what you want to make')).toHaveCount(0);
});

test('what is said in the clips becomes captions, and what lies on sound lanes does not', async ({
  editor,
  page,
}) => {
  const clip = media(
    'talk.mp4',
    '-f lavfi -i color=teal:s=180x320:r=10:d=4 -f lavfi -i sine=300:duration=4 -c:v libx264 -c:a aac -shortest',
  );
  // The full stop after “world.” and the 1.5 s of silence behind it both separate “Bye.” from the
  // rest, so two captions are expected.
  const words = [
    { w: 'Hello', s: 0.5, e: 0.9 },
    { w: 'world.', s: 1, e: 1.5 },
    { w: 'Bye.', s: 3, e: 3.4 },
  ];
  let asked = 0;
  await page.route('**/api/ai/transcribe', async (route) => {
    // The dialog's “spanish” must reach the service as “es”. The sound comes as base64 and is
    // decoded before it is measured: 44 + 128,000 = 128,044 bytes.
    const { lang, audio } = route.request().postDataJSON() as Record<string, string>;
    expect(lang).toBe('es');
    // A header, and four seconds of one channel with 16,000 samples a second.
    expect(Buffer.from(audio!, 'base64')).toHaveLength(44 + 4 * 2 * 16_000);
    // Counts the requests, so that the end of the test can tell whether silence was sent as well.
    asked++;
    await route.fulfill({ json: { text: 'Hello world. Bye.', segs: [{ s: 0, e: 4, t: '', w: words }] } });
  });
  await editor.openClip(clip);
  const create = async () => {
    await page.click('#vCapB');
    await page.getByText('Auto captions').click();
    await page.selectOption('#acLang', 'spanish');
    await page.click('text=Create captions');
  };
  await create();
  await expect(editor.toast()).toHaveText('2 captions created. Check them and fix any words.');
  // Word times count from the start of their caption: “Hello” is said at 0.5 s, where the caption
  // begins, so its `s` is 0.
  expect(await inEditor<Caption[]>(page, 'hook.VX.texts')).toMatchObject([
    {
      text: 'Hello world.',
      start: 0.5,
      cap: true,
      pos: 'middle',
      words: [{ w: 'Hello', s: 0 }, { w: 'world.' }],
    },
    { text: 'Bye.', start: 3 },
  ]);

  await create();
  await expect(editor.toast()).toHaveText(
    '2 captions created. Check them and fix any words. The old ones are still there.',
  );
  const ids = () => inEditor<number[]>(page, 'hook.VX.texts.map(({ id }) => id)');
  // Skips the first two ids, which belong to the captions of the first run. What remains must be
  // just what is left once the old ones are removed.
  const [, , ...added] = await ids();
  await page.getByRole('button', { name: 'Remove old ones' }).click();
  expect(await ids()).toEqual(added);

  // Its own sound is off: all that is left is silence, with which nobody needs to be bothered.
  await inEditor(page, '(hook.VX.v1[0].mute = true)');
  await create();
  await expect(editor.toast()).toHaveText('No speech was found.');
  // Three runs but two requests: the muted clip's silence was recognised without asking the
  // service.
  expect(asked).toBe(2);
});

test('speech by itself opens in the audio editor', async ({ editor, page }) => {
  await serveModel(page, 'https://huggingface.co/', toneVoice());
  await editor.open('home', '?tool=tts');
  await page.fill('#ttText', 'Hello.');
  await page.click('text=Make the audio');
  await expect(editor.toast()).toHaveText('Speech ready. Edit it or press Export to save it.');
  await expect(page.locator('#view-audio')).toBeVisible();
  // The sound keeps the voice's 24,000 samples a second. More than 5,000 samples is over 0.2 s, so
  // it is not an empty file.
  expect(await inEditor(page, '[hook.A.name, hook.A.sr, hook.A.len > 5000]')).toEqual(['Speech', 24_000, true]);
});
