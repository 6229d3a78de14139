/*
 * Drives the audio editor in a real browser and checks its editing, opening, saving, recording and
 * playback from the outside. Each test opens the editor through a fixture, mostly puts in a clip
 * of known samples through the objects on the window, and then works with keys, buttons and fields
 * as a person would. Results are read back both from the page and from the clip's state, so a
 * label and the samples behind it are held to the same edit. Because edits and saves finish in
 * their own time, a test has to wait for a toast, a poll or a stored entry before the step that
 * depends on it.
 */
import { Buffer } from 'node:buffer';
import type { Page } from '@playwright/test';
import { decode, expect, read, test, wav } from './kit';

/** What the tests read of the editor, through the objects that it offers on the window. */
declare const __velmoran: {
  A: {
    ch: Float32Array[] | null;
    sr: number;
    len: number;
    name: string;
    /**
     * Null while nothing is selected, as after Escape; otherwise two sample positions, of which
     * the second lies just behind the last selected sample.
     */
    sel: { a: number; b: number } | null;
    cursor: number;
    /**
     * Positions count samples, not seconds: a join at 48 kHz puts the marker for 10 ms at 480.
     */
    markers: number[];
    mnames: Record<number, string>;
    undo: { label: string; ch: Float32Array[] | null }[];
    dirty: boolean;
  };
  Store: { get(key: string): Promise<unknown>; put(key: string, value: unknown): Promise<string> };
  setSel(a: number, b: number): void;
  updateUI(): void;
  saveState(): boolean;
  scheduleSave(): void;
};
declare const __velmoranAudio: {
  setAudio(ch: Float32Array[], sr: number, name: string, options?: { markers?: number[] }): void;
};

/** Sample i is i / 1000, so that every sample tells where it came from. */
const ramp = (length: number, from = 0) => Float32Array.from({ length }, (_, i) => (from + i) / 1000);

/** A clip's samples as the numbers that `ramp` made them from. */
const samples = (page: Page, channel = 0) =>
  page.evaluate((c) => Array.from(__velmoran.A.ch?.[c] ?? [], (value) => Math.round(value * 1000)), channel);

/**
 * Selects by sample position, which dragging couldn't hit exactly. The positions travel as one
 * array, since evaluate passes a single argument into the page. The call to updateUI belongs to
 * it: the state is set directly here, and the buttons and fields have to follow before a test uses
 * them.
 */
const select = (page: Page, a: number, b: number) =>
  page.evaluate(
    ([from, to]) => {
      __velmoran.setSel(from!, to!);
      __velmoran.updateUI();
    },
    [a, b],
  );

// The steps build on one another: each expected array is the previous one with a single edit
// applied, and the undo at the end walks the same chain back. A step put in between changes what
// follows and also the number of undos.
test('cut, copy, paste, silence, trim and undo move samples and markers exactly', async ({ editor, page }) => {
  await editor.open('audio');
  await expect(page.locator('#empty')).toBeVisible();
  await page.evaluate(() => {
    // Sample i holds i / 1000, and the second channel runs backwards, so a channel that was
    // swapped, or cut at another place than the first, shows in the numbers.
    const one = Float32Array.from({ length: 10 }, (_, i) => i / 1000);
    __velmoranAudio.setAudio([one, one.slice().reverse()], 1000, 'Ten', { markers: [4, 8] });
  });
  // Ten samples at 1000 Hz last 10 ms, hence 0:00.010.
  await expect(page.locator('#fileMeta')).toHaveText('1 kHz · Stereo · 0:00.010');

  // From 2 to 5 takes samples 2, 3 and 4 and leaves 5. The marker at 4 goes with the cut, while
  // the one at 8 moves forward by three to 5.
  await select(page, 2, 5);
  await page.keyboard.press('Control+x');
  await expect(editor.toast()).toHaveText('Cut');
  expect(await samples(page)).toEqual([0, 1, 5, 6, 7, 8, 9]);
  expect(await page.evaluate(() => __velmoran.A.markers)).toEqual([5]);

  // Moves to the end, so that the paste is added behind the seven samples that are left. What was
  // pasted is then selected, from 7 to 10.
  await page.keyboard.press('End');
  await page.keyboard.press('Control+v');
  await expect.poll(() => samples(page)).toEqual([0, 1, 5, 6, 7, 8, 9, 2, 3, 4]);
  // The second channel started as 9 down to 0, so its cut part is 7, 6, 5, and it has to land at
  // the same place as 2, 3, 4 in the first.
  expect(await samples(page, 1)).toEqual([9, 8, 4, 3, 2, 1, 0, 7, 6, 5]);
  expect(await page.evaluate(() => __velmoran.A.sel)).toEqual({ a: 7, b: 10 });

  // Works on the pasted part, which is still selected. Silencing keeps the length and only sets
  // the three samples to zero.
  await page.locator('#bSilence').click();
  await expect.poll(() => samples(page)).toEqual([0, 1, 5, 6, 7, 8, 9, 0, 0, 0]);
  // Trimming to 4 to 8 keeps 7, 8, 9 and the first silent sample. The marker at 5 now counts from
  // the new start: 5 - 4 = 1.
  await select(page, 4, 8);
  await page.keyboard.press('t');
  await expect.poll(() => samples(page)).toEqual([7, 8, 9, 0]);
  expect(await page.evaluate(() => __velmoran.A.markers)).toEqual([1]);
  await expect(page.locator('#bUndo')).toHaveAttribute('title', 'Undo Trim (Ctrl+Z)');

  // Four undos for trim, silence, paste and cut. Markers have to come back with the samples, and
  // the disabled button shows that no fifth step was recorded on the way.
  for (let step = 0; step < 4; step++) await page.keyboard.press('Control+z');
  await expect.poll(() => samples(page)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
  expect(await page.evaluate(() => __velmoran.A.markers)).toEqual([4, 8]);
  await expect(page.locator('#bUndo')).toBeDisabled();
  // A single redo brings back the oldest edit, the cut, and nothing after it.
  await page.keyboard.press('Control+Shift+z');
  await expect.poll(() => samples(page)).toEqual([0, 1, 5, 6, 7, 8, 9]);
});

test('files are opened, joined at the higher rate with a marker, and inserted', async ({ editor, page }) => {
  // Both files last 10 ms, 480 samples at 48 kHz and 441 at 44.1 kHz, so any difference in the
  // lengths below comes from the change of rate.
  const mono = wav('Intro.wav', [ramp(480)], 48_000);
  const stereo = wav('Talk.wav', [ramp(441), ramp(441, 300)], 44_100);
  await editor.open('audio');
  await editor.pick(() => page.locator('#eOpen').click(), mono);
  await expect(editor.toast()).toHaveText(/^Opened .*Intro\.wav$/);
  await expect(page.locator('#fileMeta')).toHaveText('48 kHz · Mono · 0:00.010');

  // Two files at once are joined. The higher rate wins and the mono file becomes stereo, so the
  // 441 samples of the second turn into 480 and the whole lasts 20 ms.
  await editor.pick(() => page.keyboard.press('Control+o'), [mono, stereo]);
  await expect(editor.toast()).toHaveText('Joined 2 files. Markers show where each one starts.');
  await expect(page.locator('#fileName')).toHaveValue(/Intro \(joined\)$/);
  await expect(page.locator('#fileMeta')).toHaveText('48 kHz · Stereo · 0:00.020');
  // Just the second file gets a marker, where it begins; there is none at 0.
  expect(await page.evaluate(() => __velmoran.A.markers)).toEqual([480]);

  // Inserting over a selection replaces it. The 441 samples become 480 at the clip's rate, exactly
  // what was selected, so the length stays 960.
  await select(page, 0, 480);
  await editor.pick(() => page.locator('#bInsFile').click(), stereo);
  await expect(editor.toast()).toHaveText('Inserted 0:00.010');
  expect(await page.evaluate(() => [__velmoran.A.len, __velmoran.A.sel])).toEqual([960, { a: 0, b: 480 }]);

  // A voice from a phone has no room for the treble of what is put into it.
  await page.evaluate(() => __velmoranAudio.setAudio([new Float32Array(800)], 8000, 'Voice'));
  await editor.pick(() => page.locator('#bInsFile').click(), stereo);
  await expect(editor.toast()).toContainText('since this clip holds only 8 kHz');
  // 10 ms at 8 kHz are 80 samples, added to the 800 that were there.
  expect(await page.evaluate(() => __velmoran.A.len)).toBe(880);

  // A file without any bytes has to be refused by name before it touches the clip, and neither a
  // dialog nor the drop hint may stay behind.
  const empty = { name: 'Nothing.mp3', type: 'audio/mpeg', data: Buffer.alloc(0) };
  await editor.drop('#wave', [empty]);
  await expect(editor.toast()).toHaveText('“Nothing.mp3” is empty.');
  expect(await page.evaluate(() => __velmoran.A.len)).toBe(880);
  await expect(page.locator('.overlay, .drop')).toHaveCount(0);

  // The example isn't kept, but what somebody has put into it is.
  await page.locator('#bNew').click();
  await page.locator('#eExample').click();
  await editor.pick(() => page.locator('#bInsFile').click(), stereo);
  // The stored entry may be absent or still belong to an earlier clip, so this polls until the
  // name is the expected one.
  await expect
    .poll(async () => ((await page.evaluate(() => __velmoran.Store.get('meta'))) as { name: string })?.name)
    .toBe('Example');
});

test('sound dropped on the start page opens in the audio editor', async ({ editor, page }) => {
  await editor.open();
  // A drop hands over contents rather than a path, so the file's bytes are read first.
  const data = read(wav('Dropped.wav', [ramp(100)]));
  await editor.drop('#view-home', [{ name: 'Dropped.wav', type: 'audio/wav', data }]);
  await expect(editor.toast()).toHaveText('Opened Dropped.wav');
  await expect(page.locator('#view-audio')).toBeVisible();
  // Both sides are rounded to thousandths, which takes out the small error that storing a sample
  // in a file can bring.
  expect(await samples(page)).toEqual(Array.from(ramp(100), (value) => Math.round(value * 1000)));
});

test('a clip is there again after a reload, and after a new one was started', async ({ editor, page }) => {
  await editor.open('audio');
  // The name holds markup to check that it is shown letter by letter, on the button and in the
  // toast, and not turned into bold text.
  await page.evaluate(() =>
    __velmoranAudio.setAudio([new Float32Array(2000).fill(0.5)], 1000, 'My <b>talk</b>', { markers: [100] }),
  );
  await select(page, 0, 500);
  await page.keyboard.press('Delete');
  await expect(editor.toast()).toHaveText('Deleted');
  // A reload before the shortened clip is stored would bring back an older state, so wait until
  // the entry tells 1500 samples, 2000 less the 500 deleted.
  await expect
    .poll(async () => ((await page.evaluate(() => __velmoran.Store.get('meta'))) as { len: number })?.len)
    .toBe(1500);

  await editor.reload();
  await expect(page.locator('#eResume')).toHaveText('Continue “My <b>talk</b>”');
  await page.locator('#eResume').click();
  await expect(page.locator('#fileMeta')).toHaveText('1 kHz · Mono · 0:01.500');
  // What is said next follows what was said before.
  expect(await page.evaluate(() => __velmoran.A.cursor)).toBe(1500);

  // This time nothing waits for the save. Starting a new clip has to store the last deletion
  // itself, or else the clip would come back with 1.5 seconds instead of 1.
  await select(page, 0, 500);
  await page.keyboard.press('Delete');
  await page.locator('#bNew').click();
  await expect(page.locator('#empty')).toBeVisible();
  await expect(editor.toast()).toHaveText('Started a new clip. “My <b>talk</b>” is saved in Projects');
  await page.locator('#eResume').click();
  await expect(page.locator('#fileMeta')).toHaveText('1 kHz · Mono · 0:01.000');
});

test('the clip is exported as it is heard, and then counts as saved', async ({ editor, page }) => {
  await editor.open('audio');
  await page.evaluate(() =>
    __velmoranAudio.setAudio([Float32Array.from({ length: 900 }, (_, i) => i / 1000)], 44_100, 'My talk'),
  );
  // Cuts 700 of 900 samples out of the middle, so the file must hold 0 to 99 and then 800 to 899.
  // An export of the untouched sound would show at once.
  await select(page, 100, 800);
  await page.keyboard.press('Delete');
  await expect(editor.toast()).toHaveText('Deleted');
  expect(await page.evaluate(() => __velmoran.A.dirty)).toBe(true);
  await page.keyboard.press('Control+s');
  // 32-bit samples are floating point, so the thousandths come back exactly after rounding.
  await page.locator('#exFmt').selectOption('wav-32');
  const file = await editor.saved(() => page.locator('#exGo').click());
  expect(file).toMatch(/My talk\.wav$/);
  expect(Array.from(decode(file)[0]!, (value) => Math.round(value * 1000))).toEqual([
    ...Array.from({ length: 100 }, (_, i) => i),
    ...Array.from({ length: 100 }, (_, i) => 800 + i),
  ]);
  // Polled, as the file can be there before the flag has changed.
  await expect.poll(() => page.evaluate(() => __velmoran.A.dirty)).toBe(false);
});

test('edits that no backup holds are not replaced without a question', async ({ editor, page }) => {
  await editor.open('audio');
  await page.evaluate(() => {
    // Replaced before the clip is put in, so that no save can succeed first. From here on the edit
    // exists in the page alone.
    __velmoran.Store.put = () => Promise.reject(new Error('full'));
    __velmoranAudio.setAudio([new Float32Array(2000)], 1000, 'Kept');
  });
  await select(page, 0, 500);
  await page.keyboard.press('Delete');
  await expect.poll(() => page.evaluate(() => __velmoran.saveState())).toBe(true);
  const files = [1, 2].map((number) => wav(`Other ${number}.wav`, [ramp(100)]));
  // Once with a single file, once with two: opening and joining both have to ask. Escape declines,
  // and the name shows that the clip is still there for the second round.
  for (const picked of [files.slice(1), files]) {
    await editor.pick(() => page.locator('#bOpen').click(), picked);
    await expect(page.locator('#mTitle')).toHaveText('Open a new file?');
    await page.keyboard.press('Escape');
    await expect(page.locator('#fileName')).toHaveValue('Kept');
  }
});

test('nobody leaves with edits that are kept nowhere', async ({ editor, page }) => {
  await editor.open('audio');
  const asked: string[] = [];
  page.on('dialog', (dialog) => {
    asked.push(dialog.type());
    // Dismissing a beforeunload dialog means staying on the page, which keeps it usable for the
    // second attempt.
    void dialog.dismiss();
  });
  await page.evaluate(() => __velmoranAudio.setAudio([new Float32Array(2000)], 1000, 'Mine'));
  await select(page, 0, 500);
  // A real click, not only a call in the page: browsers show the question on leaving only after
  // somebody has interacted with the page.
  await page.locator('#bDel').click();
  await expect(editor.toast()).toHaveText('Deleted');
  // With runBeforeUnload, close doesn't wait for the page to go, so the outcome has to be polled.
  // This first attempt comes right after the edit, before it is stored.
  await page.close({ runBeforeUnload: true });
  await expect.poll(() => asked).toEqual(['beforeunload']);
  const stored = async () => (await page.evaluate(() => __velmoran.Store.get('meta'))) as { len: number };
  await expect.poll(async () => (await stored())?.len).toBe(1500);
  // Now the 1500 samples are stored, so the page has to close without a second question.
  await page.close({ runBeforeUnload: true });
  await expect.poll(() => page.isClosed()).toBe(true);
  expect(asked).toHaveLength(1);
});

test('the microphone is recorded into a new clip, then behind that, then in place of what is selected by hand', async ({
  editor,
  page,
}) => {
  await editor.open('audio');
  await page.locator('#eRec').click();
  await expect(page.locator('#bRec')).toHaveText('Stop');
  // Waits until at least one second was recorded, so that there is something to measure.
  await expect(page.locator('#tc')).toHaveText(/^0:0[1-9]\.\d$/);
  await page.keyboard.press('r');
  await expect(editor.toast()).toHaveText('Recording added');
  await expect(page.locator('#fileName')).toHaveValue('Recording');
  // The length of the first recording marks where the next one has to begin.
  const first = await page.evaluate(() => __velmoran.A.len);
  expect(first).toBeGreaterThan(10_000);

  // Listening to it changes nothing.
  await page.keyboard.press('Space');
  await expect(page.locator('#bPlay')).toHaveAttribute('aria-label', 'Pause (Space)');
  await page.keyboard.press('Space');

  // The second is taken back, and said again.
  for (const isLast of [false, true]) {
    await page.keyboard.press('r');
    await expect(page.locator('#tc')).toHaveText(/^0:0[1-9]\.\d$/);
    await page.keyboard.press('r');
    await expect(page.locator('#bUndo')).toHaveAttribute('title', 'Undo Record (Ctrl+Z)');
    expect(await page.evaluate(() => __velmoran.A.sel?.a)).toBe(first);
    if (!isLast) await page.keyboard.press('Control+z');
  }
  // The last one is selected, but by nobody: all of them are saved, and more is put behind it.
  await page.keyboard.press('Control+s');
  await expect(page.getByRole('radio', { name: 'Whole clip' })).toBeChecked();
  await page.keyboard.press('Escape');
  const second = await page.evaluate(() => __velmoran.A.len);
  // The recording is still selected by the editor, and still the jingle goes behind it: it begins
  // at the former end of the clip and replaces nothing.
  await editor.pick(() => page.locator('#bInsFile').click(), wav('Jingle.wav', [ramp(4800)], 48_000));
  await expect(editor.toast()).toHaveText(/^Inserted/);
  expect(await page.evaluate(() => __velmoran.A.sel?.a)).toBe(second);
  const length = await page.evaluate(() => __velmoran.A.len);
  await select(page, 0, length);
  // Two presses while the browser still asks for the microphone are one.
  await page.evaluate(() => {
    document.getElementById('bRec')?.click();
    document.getElementById('bRec')?.click();
  });
  await expect(page.locator('#tc')).toHaveText(/^0:0[1-9]\.\d$/);
  await page.locator('#bRec').click();
  await expect(page.locator('#bUndo')).toHaveAttribute('title', 'Undo Record (Ctrl+Z)');
  // A selection made by hand is replaced instead: the new recording begins at 0 and reaches to the
  // end of the clip.
  expect(await page.evaluate(() => [__velmoran.A.sel?.a, __velmoran.A.sel?.b === __velmoran.A.len])).toEqual([
    0,
    true,
  ]);
});

test('keys and typed times set the selection; text fields keep their letters', async ({ editor, page }) => {
  await editor.open('audio');
  await page.evaluate(() => __velmoranAudio.setAudio([new Float32Array(100_000)], 10_000, 'Ten seconds'));
  const selection = () => page.evaluate(() => __velmoran.A.sel);
  // At 10,000 samples a second, end 5 and start 2 give 20,000 to 50,000. The length with a decimal
  // comma, 1.5 seconds, then moves the end to 35,000.
  await page.locator('#fEnd').fill('0:05');
  await page.keyboard.press('Enter');
  await page.locator('#fStart').fill('0:02');
  await page.keyboard.press('Enter');
  await page.locator('#fLen').fill('1,5');
  await page.keyboard.press('Enter');
  expect(await selection()).toEqual({ a: 20_000, b: 35_000 });
  // Moves the end by one second, or 10,000 samples, and leaves the start alone.
  await page.keyboard.press('Shift+ArrowRight');
  expect(await selection()).toEqual({ a: 20_000, b: 45_000 });
  // What can't be read as a time changes nothing, and the field goes back to the end that still
  // holds: 45,000 samples, or 4.5 seconds.
  await page.locator('#fEnd').fill('soon');
  await page.keyboard.press('Enter');
  await expect(editor.toast()).toHaveText('Type a time like 1:05.250 or 65.25');
  await expect(page.locator('#fEnd')).toHaveValue('0:04.500');
  // A part that lies behind the selection, typed in the order of the fields.
  await page.locator('#fStart').fill('6');
  await page.keyboard.press('Tab');
  await page.locator('#fEnd').fill('8');
  await page.keyboard.press('Enter');
  expect(await selection()).toEqual({ a: 60_000, b: 80_000 });

  // Colon, slash and question mark are dropped. Both spaces around the slash stay, hence the two
  // in a row.
  await page.locator('#fileName').fill('Most: of / it?');
  await page.keyboard.press('Enter');
  await expect(page.locator('#fileName')).toHaveValue('Most of  it');
  await page.keyboard.press('Escape');
  expect(await selection()).toBeNull();
  // Escape took the selection away but left the cursor at its start, 6 seconds, where the marker
  // goes. The second press finds it there and adds none.
  await page.keyboard.press('m');
  await expect(editor.toast()).toHaveText('Marker 1 at 0:06.000');
  await page.keyboard.press('m');
  await expect(editor.toast()).toHaveText('There is already a marker here.');
});

test('playing goes through a long clip, stops at the end of the selection and can loop', async ({
  editor,
  page,
}) => {
  await editor.open('audio');
  await page.evaluate(() =>
    __velmoranAudio.setAudio([new Float32Array(80_000).fill(0.25)], 8000, 'Ten seconds'),
  );
  // From 1 to 1.5 seconds of a clip of ten.
  await select(page, 8000, 12_000);
  // Half a second of playing could begin and end between two polls. An observer in the page
  // therefore notes each change of the label, and the handle keeps that array alive there to be
  // read later.
  const labels = await page.evaluateHandle(() => {
    const seen: (string | null)[] = [];
    const button = document.getElementById('bPlay')!;
    const note = () => seen.push(button.getAttribute('aria-label'));
    new MutationObserver(note).observe(button, { attributeFilter: ['aria-label'] });
    return seen;
  });
  await page.keyboard.press('Space');
  await expect.poll(() => labels.jsonValue()).toEqual(['Pause (Space)', 'Play (Space)']);

  await page.keyboard.press('l');
  await page.keyboard.press('Space');
  // More than two rounds of the half second, so playback that is still going can only come from
  // the loop. The time has to stay within the second that holds the selection.
  await page.waitForTimeout(1200);
  await expect(page.locator('#bPlay')).toHaveAttribute('aria-label', 'Pause (Space)');
  await expect(page.locator('#tc')).toHaveText(/^0:01\.\d{3}$/);
  // Leaving the editor has to stop the sound.
  await page.locator('.brand').click();
  await expect(page.locator('#bPlay')).toHaveAttribute('aria-label', 'Play (Space)');
});

test('quick edits of a very long recording are steps of their own', async ({ editor, page }) => {
  await editor.open('audio');
  // Thirteen minutes of stereo: more than a step may hold in memory.
  await page.evaluate(() => {
    // 34,398,000 samples for each of two channels at four bytes each come to about 275 MB.
    const half = new Float32Array(13 * 60 * 44_100).fill(0.1);
    __velmoranAudio.setAudio([half, half.slice()], 44_100, 'Long');
  });
  const length = () => page.evaluate(() => __velmoran.A.len);
  const whole = await length();
  // Each deletion is awaited before the next, and takes one second off the start.
  for (const left of [whole - 44_100, whole - 2 * 44_100]) {
    await select(page, 0, 44_100);
    await page.keyboard.press('Delete');
    await expect.poll(length).toBe(left);
  }
  // Going back takes two undos with one second each. Were the edits merged into one step, the
  // first undo would already bring the whole length back.
  for (const left of [whole - 44_100, whole]) {
    await page.keyboard.press('Control+z');
    await expect.poll(length).toBe(left);
  }
  await page.keyboard.press('Control+Shift+z');
  await expect.poll(length).toBe(whole - 44_100);
});
