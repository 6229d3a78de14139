/*
 * Checks how clips, mixes, songs and beats are kept as projects in the browser, from the list and
 * its menu to project files that go to another browser. The tests act through the page and compare
 * the result with the stored index, the entry behind "Continue" and the open clip. Clips are told
 * apart by a constant sample value, so a project that got the sound of another is noticed. Storing
 * happens in the background, so a test that reloads or breaks the store first waits for the entry
 * it relies on, unless it checks that nothing gets lost without waiting.
 */
import type { Page } from '@playwright/test';
import { zipMany } from '../src/shell/zip';
import { Editor, expect, test, wav, zipNames, zipRead } from './kit';

interface Clip {
  ch: Float32Array[] | null;
  name: string;
  dirty: boolean;
}

declare const __velmoran: {
  A: Clip;
  Store: {
    get(key: string): Promise<unknown>;
    put(key: string, value: unknown): Promise<string>;
  };
};
declare const __velmoranAudio: { setAudio(ch: Float32Array[], sr: number, name: string): void };

/** A clip that tells itself apart by its value. */
const put = (page: Page, name: string, value: number, samples = 1000) =>
  page.evaluate(
    ([called, level, length]) => __velmoranAudio.setAudio([new Float32Array(length).fill(level)], 1000, called),
    [name, value, samples] as const,
  );
/**
 * Name and first sample are enough to know a clip by. The values used are 0.25 and 0.5, which a
 * 32-bit float holds exactly, so they can be compared without rounding. Without a clip the second
 * is null.
 */
const clip = (page: Page) => page.evaluate(() => [__velmoran.A.name, __velmoran.A.ch?.[0]?.[0] ?? null]);
/**
 * Reads the stored index and not the dialog, so it also works while the list is closed. A kind
 * that has no index yet gives an empty list. The order is kept, and the tests expect the latest
 * first.
 */
const listed = (page: Page, kind = 'audio') =>
  page.evaluate(async (id) => {
    const entries = (await __velmoran.Store.get(`pj:${id}:index`)) as { name: string }[] | undefined;
    return entries?.map(({ name }) => name) ?? [];
  }, kind);
/** What "Continue" offers at the next visit. */
const offered = (page: Page) =>
  page.evaluate(async () => ((await __velmoran.Store.get('meta')) as { name: string } | undefined)?.name);
/**
 * Has to match exactly: otherwise "Open Two" would also find the card of "Two copy".
 */
const card = (page: Page, name: string) => page.getByRole('button', { name: `Open ${name}`, exact: true });

/**
 * Expects the list of projects to be open. The menu is opened through the button of that one
 * project, again by its exact name.
 */
async function inMenu(page: Page, name: string, item: string): Promise<void> {
  await page.getByRole('button', { name: `More for ${name}`, exact: true }).click();
  await page.getByRole('menuitem', { name: item }).click();
}

test('a long list of projects stays where it was when one is copied', async ({ editor, page }) => {
  // Low enough that twelve projects don't fit and the list has to scroll.
  await page.setViewportSize({ width: 1000, height: 600 });
  await editor.open('audio');
  // Each clip takes the place of the one before, which has to stay as a project; nothing is waited
  // for in between.
  for (let i = 0; i < 12; i++) await put(page, `Clip ${i}`, 0.5);
  await page.locator('#pjBtn-audio').click();
  const scrolled = () => page.locator('.modal > .mbody').evaluate(({ scrollTop }) => Math.round(scrollTop));
  // The oldest clip is far down in the list. It is scrolled to before the position is measured,
  // since a click would otherwise scroll there by itself and spoil the comparison.
  await page.getByRole('button', { name: 'More for Clip 0', exact: true }).scrollIntoViewIfNeeded();
  const before = await scrolled();
  // Makes sure that the list has scrolled at all; with a position of 0 the comparison at the end
  // would prove nothing.
  expect(before).toBeGreaterThan(100);
  await inMenu(page, 'Clip 0', 'Duplicate');
  await expect(card(page, 'Clip 0 copy')).toBeAttached();
  await expect.poll(scrolled).toBe(before);
});

test('each clip is a project of its own, to open, rename, copy and delete', async ({ editor, page }) => {
  await editor.open('audio');
  await expect(page.locator('#eProjects')).toBeHidden();
  await put(page, 'One', 0.25);
  // Sooner than anything is saved by itself.
  await put(page, 'Two', 0.5);
  await page.locator('#pjBtn-audio').click();
  await expect(page.locator('.proj')).toHaveCount(2);
  await expect(page.locator('.proj .badge')).toHaveText('Open now');
  // 1000 samples at 1000 Hz make one second. The time of day is matched by its form only.
  await expect(page.locator('.proj small').first()).toHaveText(/^0:01 · Mono · \d\d:\d\d/);
  await card(page, 'One').click();
  await expect(editor.toast()).toHaveText('Opened “One”');
  expect(await clip(page)).toEqual(['One', 0.25]);

  await page.locator('#pjBtn-audio').click();
  await inMenu(page, 'Two', 'Rename');
  // Without the characters that are dropped, this is "Two" again. The project must not take its
  // own name for that of another and get a number.
  await page.locator('.modal input').fill('T:w*o?');
  await page.keyboard.press('Enter');
  await expect.poll(() => listed(page)).toEqual(['Two', 'One']);
  await inMenu(page, 'Two', 'Duplicate');
  await expect(card(page, 'Two copy')).toBeVisible();
  // Deletes the project that is open, so the editor has to let go of its clip too, or the next
  // save would bring it back.
  await inMenu(page, 'One', 'Delete');
  await page.locator('.mfoot').getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => listed(page)).toEqual(['Two copy', 'Two']);
  // It was open.
  await expect.poll(() => clip(page)).toEqual(['Untitled', null]);
  await card(page, 'Two copy').click();
  await expect.poll(() => clip(page)).toEqual(['Two copy', 0.5]);

  // The reload has to wait until the copy is what "Continue" offers.
  await expect.poll(() => offered(page)).toBe('Two copy');
  await editor.reload();
  await expect(page.locator('#eProjects')).toBeVisible();
  await page.locator('#eResume').click();
  await expect.poll(() => clip(page)).toEqual(['Two copy', 0.5]);

  // A clip without any sound couldn't be opened again.
  await page.keyboard.press('Control+a');
  // Deletes all of the sound. The project must keep its last state with sound: the list still
  // tells one second, and after a reload the clip is back with its 0.5.
  await page.keyboard.press('Delete');
  await expect(editor.toast()).toHaveText('Deleted');
  await page.locator('#pjBtn-audio').click();
  await expect(page.locator('.proj small').first()).toHaveText(/^0:01 · Mono/);
  await editor.reload();
  await page.locator('#eResume').click();
  await expect.poll(() => clip(page)).toEqual(['Two copy', 0.5]);
});

test('what can’t be kept is never replaced without a question', async ({ editor, page }) => {
  await editor.open('audio');
  await put(page, 'Kept', 0.25);
  // Has to be stored before the store is broken, because it is the project that is opened later.
  await expect.poll(() => listed(page)).toEqual(['Kept']);
  await page.evaluate(() => {
    // The original stays in the page under another name, since a function can't be handed to the
    // test and back.
    Object.assign(globalThis, { put: __velmoran.Store.put });
    __velmoran.Store.put = () => Promise.reject(new Error('full'));
  });
  await put(page, 'Lost', 0.5);
  await page.evaluate(() => {
    // Set by hand in place of an edit, so that there is something to lose.
    __velmoran.A.dirty = true;
  });
  await page.locator('#pjBtn-audio').click();
  await card(page, 'Kept').click();
  await expect(page.getByRole('dialog')).toContainText('“Lost” could not be saved in this browser.');
  // After Cancel the unsaved clip must still be open, with its name and its sound.
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(await clip(page)).toEqual(['Lost', 0.5]);
  // What failed is tried again.
  await page.evaluate(() => {
    __velmoran.Store.put = (globalThis as unknown as { put: typeof __velmoran.Store.put }).put;
  });
  // With the store working again, starting a new clip first saves the one that failed before.
  await page.locator('#bNew').click();
  await expect(editor.toast()).toHaveText('Started a new clip. “Lost” is saved in Projects');
  expect(await listed(page)).toEqual(['Lost', 'Kept']);
});

test('of two tabs with one clip, the later one goes on under another name', async ({
  editor,
  page,
  context,
}) => {
  await editor.open('audio');
  await put(page, 'Talk', 0.25);
  await expect.poll(() => offered(page)).toBe('Talk');
  // A page of the same context shares the stored data, as a second tab does.
  const other = await context.newPage();
  await other.goto('/#audio');
  await other.locator('#eResume').click();
  await expect.poll(() => clip(other)).toEqual(['Talk', 0.25]);
  // Silences the whole clip, so what this tab saved can later be told by a first sample of 0.
  const cut = async (tab: Page) => {
    await tab.keyboard.press('Control+a');
    await tab.locator('#bSilence').click();
  };
  // This tab saves first and so keeps the project: the list still has a single entry.
  await cut(other);
  await other.locator('#pjBtn-audio').click();
  await expect(other.locator('.proj')).toHaveCount(1);
  // The first tab edits its own state of the clip, which the other has saved over meanwhile. It
  // must not overwrite that, so it goes on as a second project with a number in its name.
  await page.locator('#bAll').click();
  await page.locator('#bTrim').click();
  await page.locator('#fileName').fill('My talk');
  await page.keyboard.press('Enter');
  await expect(page.locator('#fileName')).toHaveValue('My talk (2)');
  await expect.poll(() => listed(page)).toEqual(['My talk (2)', 'Talk']);

  // Another name reaches the tab where the clip is open, and one that was deleted is saved anew from there.
  await page.locator('#pjBtn-audio').click();
  await inMenu(page, 'Talk', 'Rename');
  await page.locator('.modal input').fill('Speech');
  await page.keyboard.press('Enter');
  await expect(card(page, 'Speech')).toBeVisible();
  await other.keyboard.press('Escape');
  // Focus is what makes the tab look for changes. It is sent by hand, as switching between pages
  // in a test needn't cause it.
  await other.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(other.locator('#fileName')).toHaveValue('Speech');
  await inMenu(page, 'Speech', 'Delete');
  await page.locator('.mfoot').getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => listed(page)).toEqual(['My talk (2)']);
  // The project was deleted in the first tab but is still open here. Starting a new clip saves it
  // again, under the name that it was given there.
  await other.locator('#bNew').click();
  await expect.poll(() => listed(page)).toEqual(['Speech', 'My talk (2)']);
  await other.locator('#eResume').click();
  // The 0 is the silence made in this tab, so its own sound was stored and not the 0.25 from the
  // beginning.
  await expect.poll(() => clip(other)).toEqual(['Speech', 0]);
});

test('a mix goes to another browser as a file; damaged ones store nothing', async ({
  editor,
  page,
  browser,
}) => {
  await editor.open('mix');
  // 4410 samples of four bytes come to 17,640 bytes for each channel in the project file.
  const sound = (level: number) => new Float32Array(4410).fill(level);
  // One mono and one stereo file, so that the project has tracks with different numbers of
  // channels.
  await editor.pick(
    () => page.click('#meAdd'),
    [wav('low.wav', [sound(0.25)]), wav('wide.wav', [sound(0.5), sound(-0.5)])],
  );
  await expect(page.locator('.mrow')).toHaveCount(2);
  await page.locator('#pjName-mix').click();
  await page.locator('.modal input').fill('Demo');
  await page.keyboard.press('Enter');
  await expect(page.locator('#pjName-mix')).toHaveText('Demo');
  await page.locator('#pjBtn-mix').click();
  const file = await editor.saved(() => inMenu(page, 'Demo', 'Save as a project file'));
  expect(file).toMatch(/Demo \(Velmoran mix\)\.zip$/);
  // The description comes first, then one file for each channel of each track: one for the first
  // track, two for the second.
  const names = ['project.json', 'audio/t0-ch0.f32', 'audio/t1-ch0.f32', 'audio/t1-ch1.f32'];
  expect(zipNames(file)).toEqual(names);
  const manifest = JSON.parse(zipRead(file, 'project.json').toString());
  // Only the named fields are compared, so others may be added. The tracks refer to their sound by
  // the names in the archive.
  expect(manifest).toMatchObject({
    format: 'velmoran-mix-project',
    version: 1,
    name: 'Demo',
    data: { tracks: [{ ch: ['audio/t0-ch0.f32'], takes: null }, { ch: names.slice(2) }] },
  });

  // A context of its own shares no stored data with the first, like a browser on another device.
  const context = await browser.newContext();
  const elsewhere = await context.newPage();
  await elsewhere.goto(page.url().replace('#mix', '#audio'));
  const there = new Editor(elsewhere, '');
  const toast = there.toast();
  // Packs the good archive again with the contents of one entry replaced, so that nothing but this
  // entry can be the reason for a refusal.
  const zip = async (left: string, data: Buffer) =>
    Buffer.from(
      await (
        await zipMany(
          names.map((name) => ({ name, data: new Uint8Array(name === left ? data : zipRead(file, name)) })),
        )
      ).arrayBuffer(),
    );
  // The first has whole samples but only 1000 of them, fewer than the 4410 of the other channel.
  // The second is one byte short of 17,640 and so ends within a sample.
  for (const damaged of [
    await zip('audio/t1-ch1.f32', Buffer.alloc(4000)),
    await zip('audio/t1-ch1.f32', Buffer.alloc(17_639)),
  ]) {
    const buffer = { name: 'damaged.zip', mimeType: 'application/zip', buffer: damaged };
    await there.pick(() => elsewhere.locator('#bOpen:visible, #mAdd:visible').first().click(), buffer);
    await expect(toast).toHaveText("Couldn't open that project file.");
    // The other entries were intact, so an import that stored things one by one could leave half a
    // mix behind.
    expect(await listed(elsewhere, 'mix')).toEqual([]);
    await elsewhere.goto('/#audio');
  }
  // The same file twice: the second time it must not replace the first project, so it gets a name
  // of its own.
  for (const name of ['Demo', 'Demo (imported)']) {
    await there.pick(() => elsewhere.locator('#bOpen').click(), file);
    await expect(toast).toHaveText(`Opened “${name}”`);
    await expect(elsewhere.locator('.mrow')).toHaveCount(2);
    // Goes back to the audio editor, where the button for the next round is.
    await elsewhere.locator('[data-go=audio]').first().click();
  }
  expect(there.errors).toEqual([]);
  await context.close();
});

test('a clip is found again that was stored as the page closed, before any list knew', async ({
  editor,
  page,
}) => {
  await editor.open('audio');
  await put(page, 'First', 0.25);
  await expect.poll(() => offered(page)).toBe('First');
  await page.evaluate(async () => {
    const { Store } = __velmoran;
    // Empties both the list and the entry behind "Continue", so that only the stored clip itself
    // is left to be found.
    await Promise.all([Store.put('pj:audio:index', []), Store.put('meta', null)]);
  });
  await editor.reload();
  await page.locator('#eResume').click();
  await expect.poll(() => clip(page)).toEqual(['First', 0.25]);
  // Finding the clip has to repair the list too, or it would be missing from Projects.
  expect(await listed(page)).toEqual(['First']);
});

test('the clip and the mix of earlier versions become projects', async ({ editor, page }) => {
  await editor.open();
  await page.evaluate(async () => {
    const ch = [new Float32Array(1000).fill(0.5)];
    const { Store } = __velmoran;
    // Writes the clip and the mix under the single keys "meta", "audio" and "mix", from which they
    // have to be taken over.
    await Store.put('meta', { name: 'Old talk', sr: 1000, len: 1000, nch: 1, at: 1 });
    await Store.put('audio', { ch, sr: 1000, markers: [], mnames: {} });
    const track = { name: 'Old track', ch, in: 0, out: 1000, offset: 0 };
    await Store.put('mix', { sr: 1000, duck: false, duckDb: 12, tracks: [track] });
  });
  await page.goto('/#audio');
  // A change of the hash alone doesn't load the page again, so the reload makes the editor start
  // with these entries.
  await editor.reload();
  await page.locator('#eResume').click();
  await expect.poll(() => clip(page)).toEqual(['Old talk', 0.5]);
  await page.goto('/#mix');
  await expect(page.locator('.mrow')).toHaveCount(1);
  // The stored mix has no name, so it is given one.
  await expect(page.locator('#pjName-mix')).toHaveText('My mix');
  const left = ['audio', 'mix'].map((key) => page.evaluate((k) => __velmoran.Store.get(k), key));
  // The old entries must be gone, or they could be taken over a second time.
  expect(await Promise.all(left)).toEqual([undefined, undefined]);

  // As a page leaves it that came to its end while it opened the mix.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('velmoran.opening') ?? '[]')).toBe('[]');
  await page.evaluate(() =>
    localStorage.setItem('velmoran.opening', JSON.stringify([localStorage.getItem('velmoran.pj.mix')])),
  );
  await editor.reload();
  // The mark tells that the last attempt didn't come to its end, so the mix isn't opened this
  // time. That holds for one start only: after another reload its track is there again.
  await expect(editor.toast()).toContainText('Your last mix stopped the editor');
  await expect(page.locator('.mrow')).toHaveCount(0);
  await editor.reload();
  await expect(page.locator('.mrow')).toHaveCount(1);
});

test('a song that another takes the place of stays among the projects', async ({ editor, page }) => {
  // Tempo and number of parts are enough to tell one song from another.
  const parts = () =>
    page.evaluate(() => {
      const { KS } = (globalThis as unknown as { __keys: { KS: { bpm: number; parts: object[] } } }).__keys;
      return [KS.bpm, KS.parts.length];
    });
  // Starts a song in a style and waits for the message, so that the returned values belong to the
  // new song.
  const start = async (style: string) => {
    await page.locator('#ksStyleB').click();
    await page.getByRole('button', { name: style }).click();
    await expect(editor.toast()).toContainText(`${style} song in`);
    return parts();
  };
  await editor.open('keys');
  await expect(page.locator('#pjName-keys')).toHaveText('New song');
  const first = await start('Lo-fi');
  await start('House');
  // The first song is not replaced but stays as "Song 1".
  await expect(page.locator('#pjName-keys')).toHaveText('Song 2');
  await page.locator('#pjBtn-keys').click();
  await card(page, 'Song 1').click();
  await expect(editor.toast()).toHaveText('Opened “Song 1”');
  expect(await parts()).toEqual(first);

  // Closed at once after a change.
  await page.locator('#ksBpm').fill('111');
  await page.keyboard.press('Enter');
  // No wait before the reload: the tempo has to be stored while the page closes.
  await editor.reload();
  await expect(page.locator('#pjName-keys')).toHaveText('Song 1');
  expect(await parts()).toEqual([111, first[1]]);

  // Undoing goes on with the same project, by the message or the key.
  for (const undo of [() => page.locator('#toastAct').click(), () => page.keyboard.press('Control+z')]) {
    await start('Trap');
    await expect(page.locator('#pjName-keys')).toHaveText(/Song [34]/);
    await undo();
    await expect(page.locator('#pjName-keys')).toHaveText('Song 1');
  }
  expect(await parts()).toEqual([111, first[1]]);
  await page.locator('#ksNewB').click();
  await expect(editor.toast()).toHaveText('Started a new song. “Song 1” is saved in Projects');
  // The two songs that were undone stay in the list. The new one has nothing in it yet and isn't
  // listed.
  expect(await listed(page, 'keys')).toEqual(['Song 4', 'Song 3', 'Song 2', 'Song 1']);
});

test('a preset takes no beat away, and beats go into files without sounds', async ({ editor, page }) => {
  // Exact, because a step that is set has "on" at the end of its name and would be found as well.
  const cell = (name: string) => page.getByRole('button', { name, exact: true });
  await editor.open('beats');
  // Looking on is no work, nor is trying presets.
  await expect(page.locator('#pjName-beat')).toHaveText('New beat');
  for (const preset of ['Rock', 'House', 'Hip-hop']) await page.locator('#bmPreset').selectOption(preset);
  // Three presets in a row share one project; trying them out doesn't fill the list.
  await expect.poll(() => listed(page, 'beat')).toEqual(['Beat 1']);
  await page.locator('#bmClear').click();
  await expect(editor.toast()).toContainText('Started a new beat');
  // A step set by hand makes this a beat of somebody's own, which the next preset has to keep as a
  // project.
  await cell('Clap step 3').click();
  await page.locator('#bmPreset').selectOption('Disco');
  await expect(editor.toast()).toHaveText('“Beat 2” is kept in Projects');
  // The button in the message leads to the list, where the beat is opened again with its step
  // still set.
  await page.locator('#toastAct').click();
  await card(page, 'Beat 2').click();
  await expect(cell('Clap step 3 on')).toBeVisible();
  await editor.reload();
  await expect(page.locator('#pjName-beat')).toHaveText('Beat 2');
  await page.locator('#pjBtn-beat').click();
  const file = await editor.saved(() => inMenu(page, 'Beat 2', 'Save as a project file'));
  // A beat has no sound of its own to store, so the archive consists of the description alone.
  expect(zipNames(file)).toEqual(['project.json']);
  expect(JSON.parse(zipRead(file, 'project.json').toString())).toMatchObject({
    format: 'velmoran-beat-project',
    name: 'Beat 2',
    data: { bpm: 90, swing: 0 },
  });
});

test('a project file holds what the browser has no more room for', async ({ editor, page }) => {
  await editor.open('beats');
  await page.getByRole('button', { name: 'Clap step 3', exact: true }).click();
  // The beat with its first step has to be stored before saving is made to fail, so that the
  // stored state and the open one differ.
  await expect.poll(() => listed(page, 'beat')).toEqual(['Beat 1']);
  await page.evaluate(() => {
    __velmoran.Store.put = () => Promise.reject(new Error('full'));
  });
  await page.getByRole('button', { name: 'Clap step 4', exact: true }).click();
  await page.locator('#pjBtn-beat').click();
  const file = await editor.saved(() => inMenu(page, 'Beat 1', 'Save as a project file'));
  const { data } = JSON.parse(zipRead(file, 'project.json').toString());
  // The names count steps from 1 and the array from 0, so steps 3 and 4 are at 2 and 3. Step 4 was
  // set after the store had failed, so the file has to come from the open beat and not from what
  // was stored.
  expect(data.grid.clap.slice(0, 5)).toEqual([0, 0, 1, 1, 0]);
});
