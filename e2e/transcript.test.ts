/*
 * Checks that a recording can be edited through its transcript: words carry times, and removing
 * words removes the sound between those times. The first test answers the transcription request
 * itself, so that each cut can be reckoned from known times, and goes on to undo, export and
 * playback. The second lets that request fail and serves a speech model to the page instead. The
 * last counts sample buffers that are still alive after more cuts than the history holds.
 */
import { readFileSync } from 'node:fs';
import type { A as Clip } from '../src/audio/editor';
import { expect, media, test } from './kit';
import { serveModel, speechModel } from './kit/models';

declare const __velmoran: { A: typeof Clip };
declare const __velmoranAtr: { cut(ranges: [number, number][], label: string): Promise<void> };

const speech = () =>
  media('speech.wav', '-f lavfi -i sine=300:duration=6:sample_rate=16000 -af volume=2 -ac 1');

/**
 * Runs in the page, where `len` counts samples; divided by the rate it gives seconds.
 */
const length = () => __velmoran.A.len / __velmoran.A.sr;

test('a recording is cut by its words, and its text is kept', async ({ editor, page }) => {
  // The gaps matter: "um," is the one filler, and the 2.8 s between "world." and "Bye." are the
  // one long pause. The route below answers with this very array, so later changes to it change
  // the reply.
  const words = [
    ['So', 0.5, 0.7],
    ['um,', 0.8, 1.1],
    ['hello', 1.2, 1.6],
    ['world.', 1.7, 2.2],
    ['Bye.', 5, 5.4],
  ].map(([w, s, e]) => ({ w, s, e }));
  let sent = 0;
  await page.route('**/api/ai/transcribe', (route) => {
    sent++;
    const asked = route.request().postDataJSON() as Record<string, string>;
    expect([asked['lang'], asked['prompt']]).toEqual(['', '']);
    return route.fulfill({ json: { text: 'So um', segs: [{ s: 0, e: 6, t: '', w: words }] } });
  });
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), speech());
  await expect(editor.toast()).toHaveText('Opened speech.wav');
  await page.evaluate(() => {
    // Markers count in samples; this one stands at 5 s, just where "Bye." begins.
    __velmoran.A.markers = [5 * __velmoran.A.sr];
  });
  await page.locator('#bTr').click();
  // Nothing leaves before one has read where it goes.
  await expect(page.locator('#atrWhere')).toContainText('sent to our servers');
  expect(sent).toBe(0);
  await page.locator('#atrGo').click();
  await expect(page.locator('.tw')).toHaveCount(5);

  await page.locator('#atrFill').click();
  await expect(editor.toast()).toHaveText('Removed 1 filler word: 0:00.5 shorter');
  await page.locator('#atrPause').click();
  await expect(editor.toast()).toHaveText('Shortened 1 pause: 0:02.2 shorter');
  // The filler takes 0.46 s, which the message rounds to 0.5, and the pause shrinks from 2.8 s to
  // 0.6 s. That leaves 3.34 s.
  expect(await page.evaluate(length)).toBeCloseTo(6 - 0.46 - 2.2, 2);
  // The marker went along with the word at which it stood.
  expect(await page.evaluate(() => __velmoran.A.markers[0]! / __velmoran.A.sr)).toBeCloseTo(5 - 0.46 - 2.2, 2);

  await page.getByText('world.', { exact: true }).hover();
  await page.mouse.down();
  await page.getByText('Bye.', { exact: true }).hover();
  await page.mouse.up();
  await expect(page.locator('.tw.on')).toHaveText(['world.', 'Bye.']);
  await page.getByText('So', { exact: true }).click();
  // From "So" the arrow goes to "hello", and with Shift the selection grows to "world.", so these
  // two are deleted.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Shift+ArrowRight');
  await page.keyboard.press('Delete');
  await expect(editor.toast()).toContainText('Deleted 2 words: ');
  await expect(page.locator('.tw')).toHaveText(['So', 'Bye.']);
  // The next selection begins where they were.
  await page.keyboard.press('Shift+ArrowRight');
  await expect(page.locator('.tw.on')).toHaveText(['Bye.']);
  const file = await editor.saved(() => page.locator('#atrSrt').click());
  expect(readFileSync(file, 'utf8')).toMatch(/^1\n00:00:00,500 --> .*\nSo Bye\.\n$/);

  await page.locator('#bUndo').click();
  // One undo brings both words back with their sound. "um," stays away, as it went in an earlier
  // step.
  await expect(page.locator('.tw')).toHaveText(['So', 'hello', 'world.', 'Bye.']);

  // A word whose sound is gone has nothing to play.
  for (const [field, time] of [
    ['#fStart', '0'],
    ['#fEnd', '0.3'],
  ] as const) {
    await page.locator(field).fill(time);
    await page.locator(field).press('Enter');
  }
  await page.locator('#bTrim').click();
  await expect(page.locator('#atrBox')).toContainText('The sound changed since it was read');
  // Only the first 0.3 s are left and even "So" began at 0.5 s, so the words are still shown but
  // have no sound. The button must go on offering to play.
  await page.getByText('Bye.', { exact: true }).dblclick();
  await expect(page.locator('#bPlay')).toHaveAttribute('aria-label', 'Play (Space)');
  await page.locator('#bUndo').click();
  await page.locator('#bStart').click();

  // Without words there is nothing to follow while it plays.
  words.length = 0;
  // The same array, now empty, is sent as the answer this time.
  await page.locator('#atrGo').click();
  await expect(editor.toast()).toHaveText('No speech found in this clip.');
  const position = await page.locator('#tc').textContent();
  await page.keyboard.press('Space');
  await expect(page.locator('#tc')).not.toHaveText(position ?? '');
});

test('without the service, the device listens, and finds out the language', async ({ editor, page }) => {
  // No route answers the transcription request here, so its failure is expected and has to be
  // announced before it happens.
  editor.expectError(/503|404/);
  const files = Object.entries(speechModel('de')).map(
    ([name, file]) => [`onnx-community/whisper-small_timestamped/resolve/main/${name}`, file] as const,
  );
  await serveModel(page, 'https://huggingface.co/', Object.fromEntries(files));
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), speech());
  await page.locator('#bTr').click();
  await page.locator('#atrGo').click();
  await expect(editor.toast()).toHaveText(
    "Couldn't reach the cloud model, so this runs on your device instead.",
  );
  await expect(page.locator('.tw')).toHaveText(['hallo', 'brave', 'new', 'world.']);
});

test('sound that no step holds any more leaves memory', async ({ editor, page }) => {
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), speech());
  await expect(editor.toast()).toHaveText('Opened speech.wav');
  // A handle keeps the list in the page between calls; weak references could not be carried over
  // to the test. They do not keep the samples alive themselves.
  const clips = await page.evaluateHandle(() => [new WeakRef(__velmoran.A.ch![0]!)]);
  for (const [field, time] of [
    ['#fStart', '0.1'],
    ['#fEnd', '5.9'],
  ] as const) {
    await page.locator(field).fill(time);
    await page.locator(field).press('Enter');
  }
  await page.locator('#bTrim').click();
  await expect(editor.toast()).toContainText('Trimmed');
  await clips.evaluate(async (refs) => {
    // The history has 40 steps.
    for (let i = 0; i < 45; i++) {
      refs.push(new WeakRef(__velmoran.A.ch![0]!));
      // Each cut takes 0.05 s. After 45 of them about 3.5 of the 5.8 s remain, so the range from 1
      // s to 1.05 s exists every time.
      await __velmoranAtr.cut([[1, 1.05]], 'Deleted a word');
    }
  });
  const held = async () => {
    await page.requestGC();
    return clips.evaluate((refs) => refs.filter((clip) => clip.deref()).length);
  };
  // The list holds 46 references, the first sound and one before each cut, so at least six must
  // have been collected. This is polled because collection may take more than one request.
  await expect.poll(held).toBeLessThanOrEqual(40);
});
