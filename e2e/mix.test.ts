/*
 * Drives the multitrack view in a real browser and judges it mostly by the sound it exports. Tests
 * build tones of known pitch and strength, load them as WAV files, work the page through its own
 * controls, then export and decode the mix. Because each tone in a mix has its own frequency, one
 * measurement can pick a single track out of the sum and say how loud it came through. Where sound
 * isn't the question, the tests read the page's text, its global hooks or its store. Saving
 * happens in the background, so a test that reloads, leaves the page or opens a second tab first
 * polls the store until the tracks have arrived.
 */
import type { Page } from '@playwright/test';
import type { MX } from '../src/audio/mix';
import { decode, Editor, expect, read, test, wav } from './kit';

const RATE = 44_100;

/**
 * The default level of 0.25 is also the 0 dB reference in levelOf, so the two numbers must change
 * together. It leaves room for several tones to add up without passing full scale.
 */
function tone(frequency: number, seconds: number, rate = RATE, level = 0.25): Float32Array {
  return Float32Array.from(
    { length: seconds * rate },
    (_, i) => level * Math.sin((2 * Math.PI * frequency * i) / rate),
  );
}

/** How loud one frequency is between two times, relative to the tones above, in dB. */
function levelOf(sound: Float32Array, frequency: number, from: number, to: number, rate = RATE): number {
  // Two sums a quarter turn apart catch the tone whatever its phase, so a delayed track measures
  // the same. Over a window that holds whole cycles of each tone the other tones cancel out: from
  // 1 to 2 s there are exactly 300 cycles of 300 Hz and 1000 of 1000 Hz.
  let real = 0;
  let imaginary = 0;
  const start = Math.round(from * rate);
  const end = Math.round(to * rate);
  for (let i = start; i < end; i++) {
    const angle = (2 * Math.PI * frequency * i) / rate;
    real += sound[i]! * Math.cos(angle);
    imaginary += sound[i]! * Math.sin(angle);
  }
  // Twice the summed length divided by the number of samples is the tone's amplitude: 0.25 gives 0
  // dB, 0.125 gives about -6 dB. The added 1e-9 keeps the logarithm finite for pure silence, which
  // comes out at -180 dB.
  return 20 * Math.log10((2 * Math.hypot(real, imaginary)) / (end - start) / 0.25 + 1e-9);
}

/** What the exported mix sounds like, left and right. */
async function mixdown(editor: Editor): Promise<Float32Array[]> {
  const { page } = editor;
  await page.click('#mExport');
  // The format is picked on every export, so a measurement doesn't depend on what the dialog was
  // left at.
  await page.locator('#exFmt').selectOption('wav-32');
  // The click that starts the export is handed over as a callback, so that the wait for the file
  // can surround it.
  return decode(await editor.saved(() => page.click('#exGo')), 2);
}

/** How many tracks of the open mix are in the store. */
function savedTracks(page: Page): Promise<number> {
  // This function runs inside the page and can't use variables of the test around it. The id comes
  // from sessionStorage, which each tab has for itself, so the count is for the mix that this very
  // page has open.
  return page.evaluate(async () => {
    const hooks = globalThis as unknown as {
      __velmoran: { Store: { get(key: string): Promise<{ tracks: unknown[] } | undefined> } };
    };
    const key = `pj:mix:${sessionStorage.getItem('velmoran.pj.mix')}`;
    // A record that doesn't exist counts as 0, just like a mix that was saved without tracks.
    return (await hooks.__velmoran.Store.get(key))?.tracks.length ?? 0;
  });
}

/** Moves a slider of a track as a drag does. */
async function slide(page: Page, row: number, key: 'gain' | 'pan', value: number): Promise<void> {
  // Rows count from 0. Filling a range input sets the value in one go and fires its events, and
  // Playwright refuses a value that the slider can't hold.
  await page.locator(`.mrow >> nth=${row} >> [data-k=${key}]`).fill(String(value));
}

async function chooseInMenu(page: Page, row: number, label: string): Promise<void> {
  // The button belongs to the row, but the menu item is looked for on the whole page, so only one
  // menu may be open at a time.
  await page.locator(`.mrow >> nth=${row} >> [data-k=more]`).click();
  await page.getByRole('menuitem', { name: label }).click();
}

// Each track has its own frequency, so all four can be measured in one export. The 48 kHz file
// must also be converted: at the wrong speed its tone would miss 1000 Hz and fail the level check.
test('four tracks of several rates are mixed with their volumes and places, and are back after a reload', async ({
  editor,
  page,
}) => {
  await editor.open('mix');
  await editor.pick(
    () => page.click('#meAdd'),
    [
      wav('low.wav', [tone(300, 3)]),
      wav('middle.wav', [tone(1000, 3, 48_000)], 48_000),
      wav('both.wav', [tone(2000, 3), tone(2000, 3)]),
      wav('muted.wav', [tone(5000, 4)]),
    ],
  );
  // The longest file sets the length, and it is the one that gets muted below. Muting must not
  // shorten the mix, which is why the export is still expected to last 4 s.
  await expect(page.locator('#mMeta')).toHaveText('4 tracks · 0:04.000');
  await slide(page, 1, 'pan', -1);
  await slide(page, 2, 'gain', 3);
  await page.locator('.mrow >> nth=3 >> [data-k=mute]').click();
  await expect(page.locator('.mrow >> nth=1 >> output >> nth=1')).toHaveText('L100');

  // New sounds take a moment to be stored; what changes after that is kept even if the page closes at once.
  await expect.poll(() => savedTracks(page)).toBe(4);
  // This change comes right before the reload, with no wait for the store. The -9.01 dB expected
  // below shows that it was kept.
  await slide(page, 0, 'gain', -6);
  const check = async () => {
    const [left, right] = await mixdown(editor);
    expect(left).toHaveLength(4 * RATE);
    // A mono track in the middle goes to both sides 3 dB lower.
    expect(levelOf(left!, 300, 1, 2)).toBeCloseTo(-9.01, 1);
    // The -6 dB of the slider and the 3.01 dB lost in the middle add up to -9.01. A precision of 1
    // lets the result be off by less than 0.05 dB.
    expect(levelOf(right!, 300, 1, 2)).toBeCloseTo(-9.01, 1);
    // Panned fully left, a mono track keeps its whole level on that side and leaves nothing on the
    // other.
    expect(levelOf(left!, 1000, 1, 2)).toBeCloseTo(0, 1);
    expect(levelOf(right!, 1000, 1, 2)).toBeLessThan(-80);
    // A stereo track in the middle has no 3 dB loss, so its slider value of 3 is what comes out.
    expect(levelOf(left!, 2000, 1, 2)).toBeCloseTo(3, 1);
    expect(levelOf(left!, 5000, 1, 2)).toBeLessThan(-80);
  };
  await editor.reload();
  await expect(page.locator('#mMeta')).toHaveText('4 tracks · 0:04.000');
  await check();

  // A sound that another editor sends before the saved mix has been read joins it.
  await page.goto('/#audio');
  // Going to an address that differs only after the # doesn't load the page anew. The reload does,
  // and the page then starts in the audio view with the mix not yet opened.
  await editor.reload();
  await page.evaluate(() => {
    const hooks = globalThis as unknown as {
      __velmoranAudio: { mxAdd(ch: Float32Array[], sr: number, name: string): Promise<unknown> };
    };
    // Returning the promise makes evaluate wait until the sound has been added. One second of
    // silence will do, since only its row is looked at.
    return hooks.__velmoranAudio.mxAdd([new Float32Array(44_100)], 44_100, 'Sent');
  });
  await page.click('[data-go=mix]');
  // Four saved tracks and the sent one: a count of 1 would mean that the sound had replaced the
  // mix instead of joining it.
  await expect(page.locator('.mrow')).toHaveCount(5);
  await expect(page.locator('.mrow >> nth=4 >> [data-k=name]')).toHaveValue('Sent');
});

test('other tracks give way while somebody speaks', async ({ editor, page }) => {
  await editor.open('mix');
  // Speech from 2 to 3 s, over a steady tone.
  const speech = tone(300, 5).map((value, i) => (i >= 2 * RATE && i < 3 * RATE ? value : 0));
  await editor.pick(
    () => page.click('#meAdd'),
    [wav('voice.wav', [speech]), wav('music.wav', [tone(2000, 5)])],
  );
  await page.click('#mDuck');
  await expect(editor.toast()).toHaveText(/^Auto-duck on: other tracks get quieter while “.*voice” plays$/);
  await expect(page.locator('.mrow >> nth=0 >> text=Voice')).toBeVisible();

  const [ducked] = await mixdown(editor);
  // Adding 3.01 takes out the loss of a mono track in the middle, so 0 means that the music is
  // left as it was.
  const music = (from: number, to: number) => levelOf(ducked!, 2000, from, to) + 3.01;
  // The windows keep away from the edges of the speech at 2 and 3 s, where the music is on its way
  // down or up. The last one starts more than a second after the speech, when the level must be
  // fully back.
  expect(music(0.5, 1.8)).toBeCloseTo(0, 1);
  expect(music(2.1, 2.9)).toBeCloseTo(-12, 1);
  expect(music(4.1, 4.9)).toBeCloseTo(0, 1);

  // Nobody is heard speaking, or only through a group that is muted: nothing gives way.
  const mute = page.locator('.mrow >> nth=0 >> [data-k=mute]');
  // The steps build on each other: the first leaves the voice muted by its own button, and the
  // second starts from there.
  for (const silence of [
    () => mute.click(),
    async () => {
      // This second click lifts the track's own mute, so that only the group's mute can be what
      // silences the voice.
      await mute.click();
      await chooseInMenu(page, 0, 'Effects and group');
      await page.locator('#tfGroup').selectOption('1');
      await page.click('#tfGroupMute');
      await page.getByRole('button', { name: 'Done' }).click();
    },
  ]) {
    await silence();
    const [alone] = await mixdown(editor);
    // This is the stretch that measured -12 dB while the voice could be heard.
    expect(levelOf(alone!, 2000, 2.1, 2.9) + 3.01).toBeCloseTo(0, 1);
  }

  // The next mix begins without all that.
  await page.click('#mNew');
  await editor.pick(
    () => page.click('#meAdd'),
    [wav('singer.wav', [speech]), wav('band.wav', [tone(2000, 5)])],
  );
  // Auto-duck isn't pressed in this mix, so a drop between 2.1 and 2.9 s could only be carried
  // over from the one before.
  const [next] = await mixdown(editor);
  expect(levelOf(next!, 2000, 2.1, 2.9) + 3.01).toBeCloseTo(0, 1);
});

test('tracks that are too loud together are saved and sent quieter, and a compressed one stays in time', async ({
  editor,
  page,
}) => {
  await editor.open('mix');
  const click = new Float32Array(2 * RATE);
  // One single sample at 22,050 makes timing exact: a shift by even one sample shows up as another
  // index.
  click[0.5 * RATE] = 0.9;
  await editor.pick(() => page.click('#meAdd'), [wav('click.wav', [click]), wav('copy.wav', [click])]);
  await chooseInMenu(page, 0, 'Effects and group');
  await page.locator('#tf-comp').fill('0.5');
  await page.getByRole('button', { name: 'Done' }).click();
  const [left] = await mixdown(editor);
  await expect(editor.toast()).toHaveText(/^Saved \d\.\d dB quieter: /);
  const heard = [...left!.keys()].filter((i) => Math.abs(left![i]!) > 0.01);
  // If compression delayed its track, the two clicks would fall apart and a second index would be
  // listed.
  expect(heard).toEqual([0.5 * RATE]);
  // Without compression the two clicks would add up to 2 × 0.9 × 0.707 = 1.27, which is beyond
  // full scale. The peak is expected at 0.944 instead, which is 0.5 dB below it.
  expect(left![heard[0]!]).toBeCloseTo(0.944, 3);

  await page.click('#view-mix .filebar [data-stsend]');
  await page.getByRole('button', { name: 'Send to Audio editor' }).click();
  await expect(editor.toast()).toHaveText(/^Opened in the audio editor\. It is \d\.\d dB quieter: /);
  // The sound sent to the editor must get the same peak as the saved file.
  expect(await page.evaluate('Math.max(...__velmoran.A.ch[0])')).toBeCloseTo(0.944, 3);
});

test('clips are moved, snap to each other, are trimmed and follow a volume line', async ({ editor, page }) => {
  // After so many saved files, people are asked for support, over whatever message shows by then.
  await page.addInitScript(() => localStorage.setItem('velmoran.nudged', String(Date.now())));
  await editor.open('mix');
  await editor.drop('#mEmpty', [{ name: 'photo.png', type: 'image/png', data: Buffer.from('') }]);
  await expect(editor.toast()).toContainText("Pictures can't go in the multitrack.");
  const file = (name: string, frequency: number) => {
    const data = read(wav(name, [tone(frequency, 4)]));
    return { name, type: 'audio/wav', data };
  };
  await editor.drop('#mEmpty', [file('one.wav', 300), file('two.wav', 2000)]);
  const lane = page.locator('.mlane >> nth=1');
  // Measured once and used for every mouse position below, so the second lane has to stay where it
  // is until the last drag.
  const box = (await lane.boundingBox())!;
  /** Where a second lies on the screen: ten of them and a little more show. */
  const x = (seconds: number) => box.x + (seconds / 10.4) * box.width;
  const drag = async (from: number, to: number, height = 0.5, toHeight = height) => {
    await page.mouse.move(x(from), box.y + box.height * height);
    await page.mouse.down();
    // A short step at the starting height comes before the jump to the target, so the page sees a
    // drag begin and then continue.
    await page.mouse.move(x(from) + 4, box.y + box.height * height);
    await page.mouse.move(x(to), box.y + box.height * toHeight);
    await page.mouse.up();
  };
  // Close to the end of the other clip, it starts exactly there.
  await drag(2, 6.04);
  // Grabbed at 2 s and dropped at 6.04 s, the clip would start at 4.04 s. A length of exactly 8 s
  // shows that it snapped to the other clip's end at 4 s.
  await expect(page.locator('#mMeta')).toHaveText('2 tracks · 0:08.000');
  // A click only sets the cursor, and a trimmed edge leaves the sound where it is.
  await page.mouse.click(x(5), box.y + box.height / 2);
  await expect(page.locator('#mTc')).toContainText('0:05.0');
  // The clip starts at 4 s now, so this takes hold of its left edge and trims one second, where
  // the earlier drag from its middle moved it.
  await drag(4, 5);
  let [mixed] = await mixdown(editor);
  expect(levelOf(mixed!, 2000, 4.1, 4.8)).toBeLessThan(-80);
  // What is left still plays up to 8 s at the -3 dB of a mono track in the middle. A precision of
  // 0 allows half a dB.
  expect(levelOf(mixed!, 2000, 5.2, 7.8)).toBeCloseTo(-3, 0);
  expect(mixed).toHaveLength(8 * RATE);

  await chooseInMenu(page, 1, 'Edit volume line');
  await page.mouse.click(x(6), box.y + box.height * 0.2);
  // In this mode the same gesture works on the line: a point at 6.5 s is pulled down to the
  // bottom. The level of that last point holds to the end, hence the silence measured from 6.7 s
  // on.
  await drag(6.5, 6.5, 0.2, 1);
  await expect(editor.toast()).toContainText('Click the yellow line');
  [mixed] = await mixdown(editor);
  expect(levelOf(mixed!, 2000, 6.7, 7.8)).toBeLessThan(-80);
  await chooseInMenu(page, 1, 'Reset volume line');
  [mixed] = await mixdown(editor);
  expect(levelOf(mixed!, 2000, 6.7, 7.8)).toBeCloseTo(-3, 0);

  // The clip has the same menu, and Delete for its last row.
  await lane.click({ button: 'right' });
  // Opening the menu is all that is checked. Escape closes it again, so that Delete reaches the
  // clip and not the menu.
  await expect(page.getByRole('menuitem', { name: 'Remove track' })).toBeVisible();
  await page.keyboard.press('Escape');
  await lane.press('Delete');
  await expect(page.locator('.mrow')).toHaveCount(1);
  await page.click('#toastAct');
  await expect(page.locator('.mrow')).toHaveCount(2);
  await page.click('#mNew');
  await expect(page.locator('#mEmpty')).toBeVisible();
  // The message before may still be fading.
  await expect(editor.toast()).toHaveText(/is saved in Projects$/);
  await page.click('#toastAct');
  await page.getByRole('button', { name: /^Open Mix/ }).click();
  // The mix comes back from Projects with both tracks and the moved clip in its place, or it
  // wouldn't last 8 s.
  await expect(page.locator('#mMeta')).toHaveText('2 tracks · 0:08.000');
});

test('recording over the mix gives a track in time, then takes, and lets the microphone go', async ({
  editor,
  page,
}) => {
  // Both browser functions are wrapped before the page's scripts run. One wrapper keeps the
  // microphone tracks so that their end can be checked, the other notes when something audible is
  // played.
  await page.addInitScript(() => {
    const opened: MediaStreamTrack[] = [];
    Object.assign(globalThis, { opened });
    // Without bind the browser refuses the call, because getUserMedia needs its mediaDevices
    // object as this.
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wish) => {
      const stream = await ask(wish);
      opened.push(...stream.getTracks());
      return stream;
    };
    const { start } = AudioBufferSourceNode.prototype;
    // A plain function rather than an arrow, since this has to be the node being started. Buffers
    // of pure silence don't count as heard.
    AudioBufferSourceNode.prototype.start = function (...times) {
      if (this.buffer?.getChannelData(0).some((value) => value !== 0))
        Object.assign(globalThis, { heard: true });
      start.apply(this, times);
    };
  });
  const microphones = () =>
    page.evaluate(() =>
      (globalThis as unknown as { opened: MediaStreamTrack[] }).opened.map((t) => t.readyState),
    );
  const track = (index: number) =>
    page.evaluate((at) => {
      const { tracks, sr } = (
        globalThis as unknown as { __velmoranAudio: { MX: { tracks: Record<string, never>[]; sr: number } } }
      ).__velmoranAudio.MX;
      const { name, offset, len, takes, take, ch } = tracks[at] as unknown as {
        name: string;
        offset: number;
        len: number;
        takes: unknown[] | null;
        take: number;
        ch: Float32Array[];
      };
      // Only plain numbers and a name leave the page, with times in seconds. The peak is worked
      // out here so that the samples needn't be carried over to the test.
      return {
        name,
        start: offset / sr,
        length: len / sr,
        takes: takes?.length ?? 0,
        take,
        peak: Math.max(...ch[0]!.subarray(0, 40_000)),
      };
    }, index);

  await editor.open('mix');
  await editor.pick(() => page.click('#meAdd'), [wav('song.wav', [tone(300, 10)])]);
  const lane = page.locator('.mlane >> nth=0');
  await lane.click({ position: { x: 300, y: 40 } });
  await expect(page.locator('#mTc')).not.toHaveText('0:00.000');
  const cursor = await page.locator('#mTc').textContent();

  // Pressed twice in a row, it starts once.
  await page.evaluate(() => {
    // Both clicks happen in one call, so the page can't draw or finish asking for the microphone
    // between them. The single entry in the list of microphones below proves that one recording
    // was started.
    document.getElementById('mRec')?.click();
    document.getElementById('mRec')?.click();
  });
  await expect(page.locator('#mRec')).toHaveText('Stop recording');
  // The clock starts once recording is shown, and the upper limit on the length below allows one
  // second more for what came before.
  const began = Date.now();
  await page.waitForTimeout(1500);
  await page.keyboard.press('r');
  await expect(editor.toast()).toHaveText('Recording 1 added as a new track');
  const passed = (Date.now() - began) / 1000;
  expect(await microphones()).toEqual(['ended']);
  await expect(page.locator('#mTc')).toHaveText(cursor!);
  const first = await track(1);
  // Cutting off two characters turns a text such as 0:02.500 into 2.5, which works while the
  // cursor is within the first minute. The new track has to start within 5 ms of it.
  expect(first.start).toBeCloseTo(Number(cursor!.slice(2)), 2);
  expect(first.length).toBeGreaterThan(0.8);
  expect(first.length).toBeLessThan(passed + 1);
  expect(first.peak).toBeGreaterThan(0.01);

  // It may be the next instrument: that is played to the one before.
  await page.locator('.mrow >> nth=0 >> [data-k=mute]').click();
  // The first recording had the song playing along, so the flag is cleared. With the song now
  // muted, only Recording 1 can set it again.
  await page.evaluate('heard = false');
  await page.click('#mRec');
  await expect(page.locator('#mRec')).toHaveText('Stop recording');
  await editor.staysOpen();
  await page.waitForTimeout(800);
  await page.keyboard.press('Space');
  await expect(editor.toast()).toHaveText('Take 2 of “Recording 1”. Pick the best one in the track menu.');
  // Takes count from 0, so 1 is the new one: the latest take is the one in use.
  expect(await track(1)).toMatchObject({ takes: 2, take: 1 });
  expect(await page.evaluate('heard')).toBe(true);
  await page.click('#toastAct');
  await expect(page.locator('.mrow')).toHaveCount(3);
  // The toast's button turns the second take into a track of its own, and the first must get back
  // exactly the length it had.
  expect(await track(1)).toMatchObject({ name: 'Recording 1', takes: 0, length: first.length });

  // Leaving the view ends a recording and keeps it.
  await page.click('#mRec');
  await expect(page.locator('#mRec')).toHaveText('Stop recording');
  await page.waitForTimeout(700);
  await page.click('.brand');
  await expect(editor.toast()).toContainText('Take 2');
  // The list has grown with each recording. The set drops the repeats, so this holds only if every
  // microphone track has ended.
  expect(new Set(await microphones())).toEqual(new Set(['ended']));
});

test('mix and tracks go to the editor and back', async ({ editor, page }) => {
  await editor.open('mix');
  await editor.pick(() => page.click('#meAdd'), [wav('song.wav', [tone(300, 3)])]);
  await expect(page.locator('.mrow')).toHaveCount(1);
  await page.click('#view-mix .filebar [data-stsend]');
  await page.getByRole('button', { name: 'Send to Audio editor' }).click();
  await page.getByRole('button', { name: 'Go there' }).click();
  await expect(page.locator('#fileName')).toHaveValue('Mix');
  // The only track is mono, but a mix is sent as stereo.
  await expect(page.locator('#fileMeta')).toHaveText('44.1 kHz · Stereo · 0:03.000');
  await page.click('.subtabs >> visible=true >> text=Multitrack');
  await page.click('#mFromEd');
  await expect(page.locator('.mrow >> nth=1 >> [data-k=name]')).toHaveValue('Mix');

  // The clip that is open there is kept, so nobody is asked.
  await chooseInMenu(page, 0, 'Open this track in the editor');
  // Mono shows that the track itself was opened this time, not the stereo mix that was there
  // before.
  await expect(page.locator('#fileMeta')).toHaveText('44.1 kHz · Mono · 0:03.000');
  await expect(editor.toast()).toHaveText('“Mix” is kept in your audio projects');
});

test('a second tab changes the same mix, and neither takes the other’s tracks', async ({ editor, page }) => {
  await editor.open('mix');
  await editor.pick(() => page.click('#meAdd'), [wav('one.wav', [tone(300, 2)])]);
  await expect.poll(() => savedTracks(page)).toBe(1);
  // A page of the same context shares the stored projects but has its own sessionStorage, so it
  // has to find the mix by itself.
  const other = await page.context().newPage();
  await other.goto('/#mix');
  await expect(other.locator('.mrow')).toHaveCount(1);
  await new Editor(other, '').pick(() => other.click('#mAdd'), [wav('two.wav', [tone(2000, 2)])]);
  await expect.poll(() => savedTracks(other)).toBe(2);

  await page.bringToFront();
  // The event is sent by hand, so the check for changes doesn't depend on whether the browser
  // fires it when the page comes to the front.
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(editor.toast()).toContainText('was changed in another tab. This is how it is now.');
  await expect(page.locator('.mrow')).toHaveCount(2);
  // From here on the page counts as left. It gets no focus event before the slider moves, so it
  // still holds two tracks while the store has three.
  await page.evaluate(() => dispatchEvent(new Event('blur')));

  await new Editor(other, '').pick(() => other.click('#mAdd'), [wav('three.wav', [tone(500, 2)])]);
  await expect.poll(() => savedTracks(other)).toBe(3);
  await slide(page, 0, 'pan', 1);
  // Saving the older copy over the newer one would lose the third track. The change goes into a
  // second mix instead, which the (2) in the name shows.
  await expect(page.locator('#pjName-mix')).toHaveText(/^Mix .* \(2\)$/);
});

test('a mix that couldn’t be read for a moment isn’t lost to the next one', async ({ editor, page }) => {
  const add = (frequency: number) =>
    editor.pick(() => page.click('#mAdd'), wav(`${frequency}.wav`, [tone(frequency, 0.5)]));
  await editor.open('mix');
  await add(440);
  await expect.poll(() => savedTracks(page)).toBe(1);
  await editor.open();
  await page.evaluate(() => {
    const { Store } = (globalThis as unknown as { __velmoran: { Store: { get(key: string): unknown } } })
      .__velmoran;
    const { get } = Store;
    Store.get = (key) => {
      // Only the first read of such a key fails. The real function is put back before the error is
      // returned, so the next try and savedTracks work again.
      if (!/^pj:mix:a/.test(key)) return get(key);
      Store.get = get;
      return Promise.reject(new Error('The disk is busy.'));
    };
    // Changing the hash keeps the page and the replaced function alive, while loading the page
    // would discard both.
    location.hash = 'mix';
  });
  await add(880);
  // Two rows mean that the 440 Hz track was read after all and the new one was added to it, not to
  // an empty mix.
  await expect(page.locator('.mrow')).toHaveCount(2);
  await expect.poll(() => savedTracks(page)).toBe(2);
});

test('by keys a clip is moved, deleted and had back; a mix that was emptied stays empty', async ({
  editor,
  page,
}) => {
  await editor.open('mix');
  await editor.pick(() => page.click('#meAdd'), [wav('song.wav', [tone(300, 3)])]);
  const lane = page.locator('.mlane');
  await lane.focus();
  await page.keyboard.press('Shift+ArrowRight');
  await expect(lane).toHaveAttribute('aria-valuetext', '0:01.0 to 0:04.0');
  await page.locator('#mRuler').focus();
  await page.keyboard.press('ArrowRight');
  await expect(page.locator('#mRuler')).toHaveAttribute('aria-valuetext', '0:01.000');
  await expect.poll(() => savedTracks(page)).toBe(1);
  await page.getByLabel('Track name').fill('Anna');
  await page.keyboard.press('Control+s');
  await expect(page.getByLabel('File name')).toHaveValue('Mix');
  await page.keyboard.press('Escape');
  await expect(lane).toHaveAttribute('aria-label', 'Anna clip');

  await lane.focus();
  await page.keyboard.press('Delete');
  await expect(lane).toHaveCount(0);
  await expect(page.locator('#toastAct')).toHaveText('Undo');
  await page.keyboard.press('Control+z');
  await expect(lane).toHaveAttribute('aria-valuetext', '0:01.0 to 0:04.0');
  // The button would take back another step now.
  await expect(page.locator('#toast')).not.toHaveClass(/show/);
  // The steps so far are the move, the new name and the deletion, which has just been taken back.
  // Two more undo the name and the move, so the clip is at 0 again. Three redos then end with the
  // deletion.
  for (let i = 0; i < 2; i++) await page.keyboard.press('Control+z');
  await expect(lane).toHaveAttribute('aria-valuetext', '0:00.0 to 0:03.0');
  for (let i = 0; i < 3; i++) await page.keyboard.press('Control+Shift+Z');
  await expect(lane).toHaveCount(0);
  await expect.poll(() => savedTracks(page)).toBe(0);
  await editor.reload();
  // A page that hasn't drawn its tracks yet has no lanes either, so the name is awaited first to
  // show that the mix has been opened.
  await expect(page.locator('#pjName-mix')).toContainText('Mix');
  await expect(lane).toHaveCount(0);
});

test.describe('on a phone', () => {
  // At a height of 500 pixels six tracks don't fit, which gives the list something to scroll.
  test.use({ viewport: { width: 390, height: 500 }, hasTouch: true, isMobile: true });

  test('fingers scroll the tracks up and down, and move clips sideways', async ({ editor, page }) => {
    await editor.open('mix');
    const files = [1, 2, 3, 4, 5, 6].map((n) => wav(`${n}.wav`, [tone(220 * n, 4)]));
    await editor.pick(() => page.click('#meAdd'), files);
    await expect(page.locator('.mlane')).toHaveCount(6);
    // Touches are sent through the DevTools protocol, which ties this test to Chromium, so that
    // the browser itself decides between scrolling and handing them to the page.
    const session = await page.context().newCDPSession(page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints });
    const swipe = async (row: number, right: number, down: number) => {
      const box = (await page.locator('.mlane').nth(row).boundingBox())!;
      const [x, y] = [box.x + 60, box.y + 30];
      await touch('touchStart', { x, y });
      // Eight small steps let the direction show early, as with a real finger. The lane is
      // measured anew for each swipe because scrolling moves it.
      for (let i = 1; i <= 8; i++) await touch('touchMove', { x: x + (right * i) / 8, y: y + (down * i) / 8 });
      await touch('touchEnd');
    };
    const mix = () =>
      page.evaluate(() => {
        const scope = globalThis as unknown as { __velmoran: { MX: Pick<typeof MX, 'tracks'> } };
        return scope.__velmoran.MX.tracks.map(({ offset, env }) => [offset, env?.length ?? 0]);
      });
    await swipe(1, 60, 4);
    await expect.poll(async () => (await mix())[1]![0]).toBeGreaterThan(0);

    // A volume line has points that go up and down.
    await chooseInMenu(page, 0, 'Edit volume line');
    await swipe(0, 0, 20);
    // The clip is still at 0 and its line has one point: an upright swipe drew on the line and
    // didn't scroll.
    await expect.poll(async () => (await mix())[0]).toEqual([0, 1]);
    const box = (await page.locator('.mlane').nth(0).boundingBox())!;
    await editor.pinch(box.x + 100, box.y + 30, [60, 90, 120]);

    const before = await mix();
    // Pinching with two fingers on the same lane must neither add a point nor move the clip.
    expect(before[0]).toEqual([0, 1]);
    await swipe(1, 12, -120);
    await expect.poll(() => page.locator('#mRows').evaluate((rows) => rows.scrollTop)).toBeGreaterThan(50);
    // The swipe also went 12 pixels sideways, but mostly upwards, so it has to count as scrolling
    // alone. Comparing after the scroll has been seen makes sure that the gesture took effect.
    expect(await mix()).toEqual(before);
  });
});
