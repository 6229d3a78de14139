/*
 * Runs the batch view on generated tones and judges it by the files it saves as well as by its
 * list. Files are picked, steps ticked and a format chosen before the run starts; what was saved
 * is then unpacked, probed or decoded. The runs cover mixed input, quiet sound, cancelling between
 * and within files, and batches opened from a single tool. Exact comparisons work because the
 * tones have a known length and WAV and FLAC lose nothing.
 */
import { decode, expect, media, probe, test, zipNames, zipRead } from './kit';

/**
 * A tone followed by one second of silence, in stereo at 44,100 Hz. A length of 1 thus gives a
 * file of two seconds, with something to trim and two channels to mix down.
 */
const tone = (name: string, seconds: number) =>
  media(name, `-f lavfi -i sine=440:duration=${seconds}:sample_rate=44100 -af apad=pad_dur=1 -ac 2`);

test('many files get the same steps; one that is no sound doesn’t stop the others', async ({
  editor,
  page,
}) => {
  await editor.open('batch');
  await expect(page.locator('#bRun')).toBeDisabled();
  // The names talk.wav and Talk.mp3 differ only in case once both end in .wav. The second gets a
  // number, as they would overwrite each other on systems that ignore case.
  const given = [tone('talk.wav', 1), 'package.json', tone('Talk.mp3', 2)];
  await editor.pick(() => page.locator('#bAddF').click(), given);
  await expect(page.locator('#bMeta')).toHaveText('3 files');
  // Trimming leaves a tenth of a second after the tone: 44,100 samples become 48,510. At two bytes
  // each, with a header of 44, the mono file has 97,064 bytes.
  await page.getByLabel('Trim silence at start and end').check();
  await page.getByLabel('Convert to mono').check();
  // Labels match by part of their text unless told otherwise. Without exact this would also find
  // "Match loudness setting", and Playwright refuses to act on two elements.
  await page.getByLabel('Match loudness', { exact: true }).check();
  await page.getByLabel('Match loudness setting').selectOption('−23 LUFS');
  await page.getByLabel('Output format').selectOption('wav-16');

  const archive = await editor.saved(() => page.getByRole('button', { name: 'Process 3 files' }).click());
  expect(archive).toMatch(/\/Velmoran batch\.zip$/);
  expect(zipNames(archive)).toEqual(['talk.wav', 'Talk (2).wav']);
  // One second of sound and the tenth that stays behind it; 16 bits, mono.
  expect(zipRead(archive, 'talk.wav').length).toBe(44 + 2 * 48_510);
  await expect(page.locator('#bList li')).toContainText(['Done · 0:01', "Couldn't process", 'Done · 0:02']);
  await expect(editor.toast()).toHaveText('“package.json” is text, not sound.');

  // A single file isn't packed, and without steps it is only converted.
  await page.getByRole('button', { name: 'Clear' }).click();
  // Clearing the list doesn't untick the steps, so each is switched off by hand. Any one left on
  // would change the samples compared below.
  await page.getByLabel('Trim silence at start and end').uncheck();
  await page.getByLabel('Convert to mono').uncheck();
  await page.getByLabel('Match loudness', { exact: true }).uncheck();
  await page.getByLabel('Output format').selectOption('flac-16');
  await editor.pick(() => page.locator('#bDrop').click(), tone('talk.wav', 1));
  const file = await editor.saved(() => page.getByRole('button', { name: 'Process file' }).click());
  expect(file).toMatch(/\/talk\.flac$/);
  expect(probe(file).streams[0]).toMatchObject({ codec_name: 'flac', channels: 2 });
  // FLAC is lossless, so every sample has to match, the silent second at the end included.
  expect(decode(file)).toEqual(decode(tone('talk.wav', 1)));
});

test('a recording that is quiet all through is no pause', async ({ editor, page }) => {
  // ffmpeg's sine has a peak of one eighth, so a volume of 0.02 leaves 0.0025 of full scale, about
  // 82 steps of 16 bits. If that counted as a pause, the file would come back shorter.
  const quiet = media('quiet.wav', '-f lavfi -i sine=440:duration=2:sample_rate=44100 -af volume=0.02');
  await editor.open('batch');
  await editor.pick(() => page.locator('#bAddF').click(), quiet);
  await page.getByLabel('Shorten long pauses', { exact: true }).check();
  await page.getByLabel('Output format').selectOption('wav-16');
  const file = await editor.saved(() => page.getByRole('button', { name: 'Process file' }).click());
  expect(decode(file)).toEqual(decode(quiet));
});

test('nobody leaves a run by accident; cancelling it keeps what is done and skips the rest', async ({
  editor,
  page,
}) => {
  await editor.open('batch');
  // The second tone is long enough for the run to be caught in the middle of it, with one file
  // done and one still waiting.
  const given = [tone('a.wav', 1), tone('b.wav', 200), tone('c.wav', 1)];
  await editor.pick(() => page.locator('#bAddF').click(), given);
  await page.getByLabel('Remove background noise', { exact: true }).check();
  await page.getByLabel('Output format').selectOption('wav-16');
  const archive = await editor.saved(async () => {
    await page.getByRole('button', { name: 'Process 3 files' }).click();
    await expect(page.locator('#bList li').nth(1)).toContainText('Working…');
    await editor.staysOpen();
    await page.getByRole('button', { name: 'Cancel' }).click();
  });
  // The file being worked on when Cancel is pressed is saved too; only the one not yet begun is
  // left out.
  expect(zipNames(archive)).toEqual(['a.wav', 'b.wav']);
  await expect(page.locator('#bList li').nth(2)).toContainText('Skipped');
});

test('a file that was stopped half-way says which steps it lacks', async ({ editor, page }) => {
  await editor.open('batch');
  await editor.pick(() => page.locator('#bAddF').click(), tone('a.wav', 1));
  const steps = ['Trim silence at start and end', 'Convert to mono', 'Match loudness'];
  for (const step of steps) await page.getByLabel(step, { exact: true }).check();
  await page.getByLabel('Output format').selectOption('wav-16');
  const file = await editor.saved(() =>
    page.evaluate(() => {
      const run = document.getElementById('bRun')!;
      // Pressed before the first step is through, however fast that is.
      const press = new MutationObserver(() => {
        if (!document.getElementById('bList')!.textContent.includes('Working…')) return;
        press.disconnect();
        run.click();
      });
      press.observe(document.getElementById('bList')!, { subtree: true, characterData: true, childList: true });
      run.click();
    }),
  );
  const line = page.locator('#bList li small');
  await expect(line).toHaveText('Stopped · 0:01 · not done: Convert to mono, Match loudness');
  // Trimming was under way and got finished, while the mix to mono never began, so the saved file
  // still has both channels.
  expect(probe(file).streams[0]).toMatchObject({ channels: 2 });
});

test('several files for one tool are worked on one by one, and only with that', async ({ editor, page }) => {
  await editor.open('home', '?tool=nr');
  const given = [tone('a.wav', 1), tone('b.wav', 1), tone('c.wav', 1)];
  await editor.pick(() => page.getByRole('button', { name: 'Choose a file' }).click(), given);
  await expect(page.locator('#bMeta')).toHaveText('3 files');
  await expect(page.getByLabel('Remove background noise', { exact: true })).toBeChecked();
  await expect(page.getByRole('button', { name: 'Process 3 files' })).toBeEnabled();

  // Two other ones are only to be converted.
  await page.keyboard.press('Control+k');
  await page.getByRole('combobox', { name: 'Find a tool or button' }).fill('convert audio');
  const convert = page.getByRole('option', { name: 'Convert audio' }).first();
  await editor.pick(() => convert.click(), given.slice(1));
  // Three files were in the list before. Two now means that the new choice replaces them and isn't
  // added to them.
  await expect(page.getByRole('button', { name: 'Process 2 files' })).toBeEnabled();
  // Selected options of a drop-down match :checked as well, so they are excluded and only ticked
  // steps count.
  await expect(page.locator('#bSteps :checked:not(option)')).toHaveCount(0);
});
