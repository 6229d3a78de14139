import type { Page } from '@playwright/test';
import type { saveBlob as shellSaveBlob } from '../src/shell';
import { expect, read, test, zipNames, zipRead } from './kit';

declare const __velmoran: { saveBlob: typeof shellSaveBlob };

/**
 * The Blob is made inside the page, and saveBlob's answer comes back to the test as true or false.
 */
const save = (page: Page, name: string) =>
  page.evaluate((given) => __velmoran.saveBlob(given, new Blob(['sound'])), name);

test('a file is downloaded under its name, and a third one thanks the user, once in two weeks', async ({
  editor,
  page,
}) => {
  // The page's clock has to be replaced before it opens, so that runFor can later let its timers
  // pass without real waiting.
  await page.clock.install();
  await editor.open();
  const file = await editor.saved(() => save(page, 'Über uns.wav'));
  expect(read(file, 'utf8')).toBe('sound');
  await expect(editor.toast()).toHaveText('Downloaded Über uns.wav');
  await save(page, 'b.wav');
  await save(page, 'c.wav');
  await page.clock.runFor(2700);
  await expect(editor.toast()).toHaveText('Glad Velmoran helped. It stays free thanks to people who chip in.');
  // Files four to ten come after the thanks. Another 2.7 s must leave no message, neither a
  // download's nor a second thanks.
  for (let i = 4; i <= 10; i++) await save(page, `${i}.wav`);
  await page.clock.runFor(2700);
  await expect(editor.toast()).toBeHidden();
});

test('a file for which the browser had no room is never called downloaded', async ({ editor, page }) => {
  await editor.open();
  // The replacement holds for every Blob in this page. The failed read has to end in false, not in
  // an error that reaches the caller.
  const isSaved = await page.evaluate(() => {
    // What reading such a file ends in.
    Blob.prototype.arrayBuffer = () => Promise.reject(new DOMException('', 'NotReadableError'));
    return __velmoran.saveBlob('hour.wav', new Blob(['sound']));
  });
  expect(isSaved).toBe(false);
  await expect(editor.toast()).toContainText("Couldn't save hour.wav");
});

test('an embedding program gets the files it takes, others in a ZIP, and its refusals are told', async ({
  editor,
  page,
}) => {
  await page.addInitScript(() => {
    const given: unknown[] = [];
    const save = async ({ filename, data }: { filename: string; data: Blob }) => {
      // The code is what stands between "no " and the last four letters: "no declined.txt" gives
      // "declined". That works because .txt files are passed on without being put in a ZIP.
      if (filename.startsWith('no ')) throw Object.assign(new Error(), { code: filename.slice(3, -4) });
      // Names and contents alternate in one flat list, so given[3] below is the content of the
      // second file, song.wav.zip.
      given.push(filename, data);
    };
    Object.assign(window, { given, embeddingHost: { use: async () => ({ save }) } });
  });
  await editor.open();
  // Each row holds the name, the expected answer and the message. An ending in capitals is
  // accepted, while .wav and a name without an ending are wrapped in a ZIP. "reason" is an unknown
  // code and gets the general message.
  const outcomes = [
    ['clip.MP4', true, 'Saved clip.MP4'],
    ['song.wav', true, 'Saved song.wav.zip'],
    ['notes', true, 'Saved notes.zip'],
    ['no declined.txt', false, 'Download cancelled.'],
    ['no rate_limited.txt', false, 'A download is already waiting for your answer.'],
    ['no too_large.txt', false, 'This file is too large to save here. Export a shorter part.'],
    ['no reason.txt', false, 'Downloads are not available in this view.'],
  ] as const;
  for (const [name, saved, message] of outcomes) {
    // What was said before stays until somebody has pressed something.
    await page.keyboard.press('Shift');
    expect(await save(page, name)).toBe(saved);
    await expect(editor.toast()).toHaveText(message);
  }
  // Of the seven attempts, the three that were saved are counted and the four refusals are not.
  expect(await page.evaluate(() => localStorage.getItem('velmoran.saves'))).toBe('3');
  const archive = await editor.saved(() =>
    page.evaluate(() => {
      const link = document.createElement('a');
      link.download = 'song.zip';
      link.href = URL.createObjectURL((window as unknown as { given: Blob[] }).given[3] as Blob);
      link.click();
    }),
  );
  expect(zipNames(archive)).toEqual(['song.wav']);
  expect(zipRead(archive, 'song.wav').toString()).toBe('sound');
});
