/** Videos that edit themselves: one in which somebody talks, and many at once. */
import { writeFileSync } from 'node:fs';
import { basename } from 'node:path';
import type { Page } from '@playwright/test';
import type { stSend } from '../src/quicktools/send/send';
import type { VideoProject } from '../src/video/core';
import { decode, expect, media, pictureAt, probe, speech, test, zipNames } from './kit';
import { matchingModel, serveModel } from './kit/models';

/**
 * These four globals live in the page, not in the test's own process, so they may be used only
 * inside functions handed to page.evaluate. The declarations just give them types here.
 */
declare const __velmoran: {
  VX: VideoProject;
  vExportRun(options: object): Promise<unknown>;
  vNewProject(name: string): Promise<unknown>;
};
declare const __studio: { stSend: typeof stSend };
declare const __vv: { mock(): Promise<void> };
declare const __velmoranPlus: { vBrandKit(): Promise<void> };

const colour = (name: string) => media(`${name}.png`, `-f lavfi -i color=${name}:s=64x64 -frames:v 1`);
/**
 * A silent H.264 clip of one plain colour at 25 frames a second, so 0.4 seconds make ten frames.
 * The ending picks the container and keeps the base name, which lets red.mp4 and red.mov stand
 * side by side.
 */
const film = (name: string, seconds: number, ending = 'mp4') =>
  media(
    `${name}.${ending}`,
    `-f lavfi -i color=${name}:s=320x180:d=${seconds}:r=25 -c:v libx264 -pix_fmt yuv420p`,
  );

const WORDS = 'Hello there. I always begin with the coffee and nothing else matters to me.'.split(' ');

/** Spread evenly over whatever is sent. */
async function hearWords(page: Page): Promise<void> {
  // The stored value is a JSON string, quotes included. Init scripts run only on navigations that
  // come after them, so this helper has to be called before the editor is opened.
  await page.addInitScript(() => localStorage.setItem('velmoran.asr', '"cloud"'));
  await page.route('**/api/ai/transcribe', (route) => {
    const { audio } = route.request().postDataJSON() as { audio: string };
    // Base64 packs three bytes into four characters, and 32,000 bytes are one second of 16-bit
    // mono sound at 16 kHz. 1,280,000 characters are thus 960,000 bytes, or 30 seconds.
    const seconds = (0.75 * audio.length) / 32_000;
    const each = seconds / WORDS.length;
    // Each word fills the first nine tenths of its slot. With fourteen words over 14 seconds the
    // first lasts from 0 to 0.9 and the second starts at 1, so neighbours never overlap and only
    // short gaps lie between them.
    const w = WORDS.map((word, i) => ({ w: word, s: i * each, e: (i + 0.9) * each }));
    return route.fulfill({ json: { text: WORDS.join(' '), segs: [{ s: 0, e: seconds, t: '', w }] } });
  });
}

/** Three films, of which only the last one has the colour of coffee. */
async function findFilms(page: Page): Promise<void> {
  const found = ['blue', 'lime', 'red'];
  const items = found.map((name) => ({
    id: name,
    title: name,
    dur: 5,
    file: `https://cdn.pixabay.com/${name}.mp4`,
    thumb: `https://cdn.pixabay.com/${name}.png`,
  }));
  await page.route('**/api/stock?*', (route) => route.fulfill({ json: { items } }));
  await page.route('**/api/file?*', (route) => {
    // The wanted address travels in the query parameter u. The colour in it picks the film, and
    // its ending decides between the thumbnail and the video.
    const asked = new URL(route.request().url()).searchParams.get('u')!;
    const name = found.find((one) => asked.includes(one))!;
    return route.fulfill(
      asked.endsWith('png')
        ? { path: colour(name), contentType: 'image/png' }
        : { path: film(name, 5), contentType: 'video/mp4' },
    );
  });
  await serveModel(page, 'https://huggingface.co/', matchingModel());
}

// The speech holds two breaks of two seconds, and its transcript comes from hearWords whatever is
// really said. The state is taken before and after the edit, so the same snapshot serves to check
// the result and, at the end, the undo.
test('a raw talk becomes a finished short in one step, which can be taken back', async ({ editor, page }) => {
  await hearWords(page);
  await findFilms(page);
  const pause = '<break time="2s"/>';
  const voice = speech(
    'talk.wav',
    `Hello there my friends. ${pause} I always begin with the coffee, and nothing else matters to me. ${pause} That is all for today.`,
  );
  const talk = media(
    'talk.mp4',
    `-f lavfi -i color=gray:s=320x180:r=25 -i ${voice} -shortest -c:v libx264 -pix_fmt yuv420p -c:a aac`,
  );
  const before = Number(probe(talk).format.duration);
  await editor.openClip(talk);
  // Of the undo list only the length is kept, which is enough to count how many steps an edit has
  // added.
  const state = () =>
    page.evaluate(() => {
      const { v1, ovl, texts, audio, aspect, undo } = __velmoran.VX;
      return structuredClone({ v1, ovl, texts, audio, aspect, steps: undo.length });
    });
  const raw = await state();

  await page.locator('#uxmCreate').click();
  await page.getByRole('menuitem', { name: 'Auto edit' }).click();
  await expect(page.getByText('The sound is sent to our servers')).toBeVisible();
  await page.locator('#aeGo').click();
  await expect(editor.toast()).toHaveText('Your video is edited. Press play to watch it.');
  const made = await state();
  // However much the edit changes, it may add just one undo step. Otherwise the single click on
  // Undo at the end couldn't bring everything back.
  expect([made.aspect, made.steps]).toEqual(['9:16', raw.steps + 1]);
  const length = made.v1.reduce((sum, clip) => sum + clip.out - clip.in, 0);
  // The breaks add up to four seconds. Asking for more than three proves that both were shortened,
  // and still leaves room for some breath between the sentences.
  expect(length).toBeLessThan(before - 3);
  expect(made.texts.map(({ text }) => text).join(' ')).toBe(WORDS.join(' '));
  expect(made.audio).toMatchObject([{ start: 0, volume: 0.35, duck: true }]);
  // With one decimal place the two may differ by less than 0.05 seconds, so the music ends
  // together with the shortened picture.
  expect(made.audio[0]!.out).toBeCloseTo(length, 1);
  expect(await page.evaluate(() => __velmoran.VX.exportMem?.lufs)).toBe(-14);

  const [coffee] = made.ovl;
  const saved = await editor.saved(() =>
    page.evaluate(() => __velmoran.vExportRun({ name: 'short', res: '=202x360', fps: 10 })),
  );
  // One second after the overlay starts, the exported picture itself is looked at. Nearly pure red
  // means that the last of the three films was chosen and really drawn, since blue and lime would
  // both fail these limits.
  const [red, green, blue] = pictureAt(saved, coffee!.start + 1, 18, 32).slice(0, 3);
  expect(red!).toBeGreaterThan(200);
  expect(Math.max(green!, blue!)).toBeLessThan(60);

  await page.locator('#vUndo').click();
  // The snapshot includes the length of the undo list, so undoing has to remove its own step as
  // well as restore clips, captions, sound and shape.
  expect(await state()).toEqual(raw);
});

test('sound that lies on the lanes counts as well', async ({ editor, page }) => {
  await hearWords(page);
  // Without B-roll no stock films are asked for, which is why this test gets by without findFilms.
  const options = { shape: 'keep', broll: false };
  await page.addInitScript((kept) => localStorage.setItem('velmoran.autoedit', kept), JSON.stringify(options));
  const edit = async () => {
    await page.locator('#uxmCreate').click();
    await page.getByRole('menuitem', { name: 'Auto edit' }).click();
    await page.locator('#aeGo').click();
    await expect(editor.toast()).toHaveText('Your video is edited. Press play to watch it.');
    // The same message ends every run. Were the old text left standing, the next call would find
    // it at once and read the project before its edit is done.
    await page.evaluate("document.getElementById('toastMsg').textContent = ''");
    return page.evaluate(() => {
      const { v1, texts, audio } = __velmoran.VX;
      return structuredClone({ v1, texts, audio });
    });
  };
  const add = (...files: string[]) => editor.pick(() => page.locator('#vAdd').click(), files);
  const remove = async () => {
    // Waiting for the empty lane keeps the next files from landing in the old project, and the
    // later counts from being met by old clips.
    await page.evaluate(() => __velmoran.vNewProject('Next'));
    await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(0);
  };

  // Photos with a song need no other one.
  await editor.open('video');
  // Tones of 440 and 660 Hz whose level falls from full to half within each half second, which
  // gives a steady beat. The backslash keeps the comma inside mod(), as ffmpeg would otherwise
  // take it for the end of the filter.
  const song = media('song.wav', '-f lavfi -i aevalsrc=(sin(880*PI*t)+sin(1320*PI*t))/4*(1-mod(t\\,0.5)):d=20');
  await add(colour('red'), colour('blue'), song);
  await expect.poll(() => page.evaluate(() => __velmoran.VX.audio.length)).toBe(1);
  // An array given to toMatchObject must also agree in length, so this one entry proves that no
  // second track was added. Nobody speaks here, hence no ducking.
  expect((await edit()).audio).toMatchObject([{ duck: false }]);

  // Music stays well under a narrator, whose file doesn't say what it is.
  await remove();
  const pause = '<break time="2s"/>';
  const voice = speech(
    'narrator.wav',
    `Hello there my friends. ${pause} I always begin with the coffee. ${pause} That is all.`,
  );
  await add(colour('red'), colour('blue'), voice);
  await expect.poll(() => page.evaluate(() => __velmoran.VX.audio.length)).toBe(1);
  const [narrator, music] = (await edit()).audio;
  expect(narrator).toMatchObject({ voice: true });
  expect(music).toMatchObject({ duck: true, autoMusic: true });
  expect(music!.volume).toBeLessThan(0.36);

  // What was cleaned in the audio editor is still what the clip says.
  const talk = media(
    'narrator.mp4',
    `-f lavfi -i color=gray:s=320x180:r=25 -i ${voice} -shortest -c:v libx264 -pix_fmt yuv420p -c:a aac`,
  );
  await remove();
  await add(talk);
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(1);
  // The sound goes to the audio editor and comes back with the old one muted. Each step is
  // awaited, as the second needs what the first has brought over. The clip's end is read last, as
  // the length to compare with.
  const whole = await page.evaluate(async () => {
    await __studio.stSend('video', 'audio', { what: 'sound' });
    await __studio.stSend('audio', 'video', { oldSounds: 'mute' });
    return __velmoran.VX.v1[0]!.out;
  });
  const cleaned = await edit();
  expect(cleaned.v1.reduce((sum, clip) => sum + clip.out - clip.in, 0)).toBeLessThan(whole - 2);
  expect(cleaned.texts.map(({ text }) => text).join(' ')).toBe(WORDS.join(' '));
  // Splits the tracks in two: first those marked inStep, then the rest. The double negation makes
  // a missing mark count as false.
  const [ownSounds, others] = [true, false].map((isOwn) =>
    cleaned.audio.filter((one) => !!one.inStep === isOwn),
  );
  // Every cut in the picture must have a piece of the returned sound with the same in and out
  // points, in the same order. If one differed, lips and voice would drift apart.
  expect(ownSounds!.map(({ in: from, out }) => [from, out])).toEqual(
    cleaned.v1.map(({ in: from, out }) => [from, out]),
  );
  expect(others).toMatchObject([{ autoMusic: true, duck: true }]);

  // So is what was detached from it.
  await remove();
  await add(talk);
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(1);
  await page.locator('.vitem[data-kind=v1]').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Detach sound' }).click();
  const before = await page.evaluate(() => __velmoran.VX.v1[0]!.out);
  const { v1, texts } = await edit();
  // The breaks in the narration last four seconds together, so a loss of over two shows that the
  // detached voice was still found and its pauses cut.
  expect(v1.reduce((sum, clip) => sum + clip.out - clip.in, 0)).toBeLessThan(before - 2);
  expect(texts.map(({ text }) => text).join(' ')).toBe(WORDS.join(' '));

  // One's own song steps back for it.
  await add(song);
  await expect.poll(() => page.evaluate(() => __velmoran.VX.audio.length)).toBeGreaterThan(v1.length);
  const { audio } = await edit();
  // Pieces of the detached voice carry a link and are filtered out. Exactly one track may remain,
  // ducked and at 0.8, so the user's song plays without generated music beside it.
  expect(audio.filter(({ link }) => link === undefined)).toMatchObject([{ duck: true, volume: 0.8 }]);
});

test("where speech can't be read the rest is done, and its loud music isn't cut off", async ({
  editor,
  page,
}) => {
  // With no model files to serve, the requests for them fail. The browser logs that as an error,
  // so it is announced to the kit beforehand.
  await serveModel(page, 'https://huggingface.co/', {});
  editor.expectError(/Failed to load resource/);
  const options = { music: 'funk-v3', lufs: false };
  await page.addInitScript((kept) => localStorage.setItem('velmoran.autoedit', kept), JSON.stringify(options));
  const voice = speech('loud.wav', 'Nobody will ever know what I have said here today, and that is a pity.');
  // The voice is raised by 9 dB and held at 0.99 of full scale; level=0 stops the limiter from
  // turning it up again. Any music on top can then push the sum past 1, which is the case under
  // test.
  const talk = media(
    'loud.mp4',
    `-f lavfi -i color=gray:s=320x180:r=25 -i ${voice} -af volume=9dB,alimiter=level=0:limit=0.99 -shortest -c:v libx264 -pix_fmt yuv420p -c:a aac`,
  );
  await editor.openClip(talk);
  await page.locator('#uxmCreate').click();
  await page.getByRole('menuitem', { name: 'Auto edit' }).click();
  await page.locator('#aeGo').click();
  await expect(editor.toast()).toHaveText(
    "Your video is edited, but without captions and B-roll (the speech couldn't be read, check your connection).",
  );
  const made = await page.evaluate(() => {
    const { aspect, texts, audio } = __velmoran.VX;
    return { aspect, texts, music: audio.map(({ duck }) => duck) };
  });
  expect(made).toEqual({ aspect: '9:16', texts: [], music: [true] });

  const saved = await editor.saved(() =>
    page.evaluate(() => __velmoran.vExportRun({ name: 'loud', res: '=90x160', fps: 5 })),
  );
  // At four times the rate, samples stand where players' peaks are.
  const sound = decode(saved, 2, 192_000);
  // Takes the largest absolute sample over both channels, carrying the result of one into the
  // next. Above 0.7 the mix is still loud, and below 1 nothing is cut off.
  const peak = sound.reduce((most, channel) => channel.reduce((a, b) => Math.max(a, Math.abs(b)), most), 0);
  expect(peak).toBeGreaterThan(0.7);
  expect(peak).toBeLessThan(1);
});

test('a short that made itself keeps its cuts and gets other music, and new shorts have the brand', async ({
  editor,
  page,
}) => {
  await editor.open('video');
  await page.evaluate(() => __vv.mock());
  const make = async () => {
    await page.locator('#uxmCreate').click();
    await page.getByRole('menuitem', { name: 'Viral shorts' }).click();
    await page.locator('[data-format=wyr]').click();
    await page.getByRole('button', { name: 'Make my video' }).click();
    await expect(editor.toast()).toContainText('is ready with a voiceover');
  };
  const look = () =>
    page.evaluate(() => {
      const { v1, texts, audio } = __velmoran.VX;
      const music = audio.filter(({ autoMusic }) => autoMusic);
      return { cuts: v1.map((clip) => clip.out - clip.in), texts, music };
    });
  await make();
  const made = await look();
  await page.locator('#uxmCreate').click();
  await page.getByRole('menuitem', { name: 'Auto edit' }).click();
  await page.locator('#aeGo').click();
  await expect(editor.toast()).toHaveText('Your video is edited. Press play to watch it.');
  const edited = await look();
  // The clips' lengths and the captions must come through unchanged: a video that is already cut
  // to its texts isn't cut or captioned a second time.
  expect([edited.cuts, edited.texts]).toEqual([made.cuts, made.texts]);
  expect(edited.music).toHaveLength(1);
  expect(edited.music[0]).toMatchObject({ duck: true });
  // One music track with another mediaId means that the old one was replaced, not kept or joined
  // by a second.
  expect(edited.music[0]).not.toMatchObject({ mediaId: made.music[0]!.mediaId });

  await page.evaluate(() => __velmoranPlus.vBrandKit());
  await editor.pick(() => page.locator('#bkUp').click(), [colour('blue')]);
  await page.selectOption('#bkLogo', { label: 'blue' });
  await page.locator('#bkAuto').check();
  await page.keyboard.press('Escape');
  await make();
  // The setting applies to shorts made after it was ticked, so a second one is made, and its only
  // overlay has to be the logo.
  expect(await page.evaluate(() => __velmoran.VX.ovl)).toMatchObject([{ brand: 'logo' }]);
});

test('a batch goes on after a broken file, and Cancel leaves what is finished', async ({
  editor,
  page,
}, info) => {
  // Every optional step is off, which leaves the batch little to do but read, export and name the
  // files.
  const plain = { pauses: false, caps: '', shape: 'keep', music: 'none', broll: false, lufs: false };
  await page.addInitScript(
    (options) => localStorage.setItem('velmoran.autoedit', options),
    JSON.stringify(plain),
  );
  await editor.openClip(film('blue', 5));
  await page.locator('#vExport').click();
  await page.getByRole('menuitem', { name: 'Batch: edit many videos…' }).click();
  await page.locator('#bvGo').click();
  await expect(editor.toast()).toHaveText('Choose some videos first.');
  const broken = info.outputPath('broken.mp4');
  writeFileSync(broken, 'no film');
  editor.expectError(/batch video/);
  // Both red files would be saved under the same name, so the second gets a number. The broken one
  // stands in the middle to show that the film after it is still edited.
  const files = [film('red', 0.4), film('red', 0.4, 'mov'), broken, film('lime', 0.4)];
  await editor.pick(() => page.locator('#bvPick').click(), files);
  await expect(page.getByText('4 videos chosen')).toBeVisible();
  await page.selectOption('#bvRes', '720');
  const archive = await editor.saved(() => page.locator('#bvGo').click());
  await expect(editor.toast()).toHaveText("3 videos edited and saved. “broken.mp4” couldn't be edited.");
  expect(zipNames(archive)).toEqual(['red (edited).mp4', 'red (edited) (2).mp4', 'lime (edited).mp4']);
  // The five-second film opened at the start is still the only clip, so a batch doesn't touch the
  // project on screen.
  expect(await page.evaluate(() => __velmoran.VX.v1.map(({ out }) => out))).toEqual([5]);

  await editor.reload();
  await page.locator('#vExport').click();
  await page.getByRole('menuitem', { name: 'Batch: edit many videos…' }).click();
  await editor.pick(() => page.locator('#bvPick').click(), [film('red', 0.4), film('blue', 5)]);
  // In the page itself: from here, the second one might be finished before Cancel is pressed.
  await page.evaluate(() => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector('#vpTxt')?.textContent.includes('Video 2 of 2')) return;
      // Disconnecting comes first because the click may change the watched text again, and a
      // further call would press Cancel twice.
      observer.disconnect();
      document.querySelector<HTMLButtonElement>('#vpCancel')!.click();
    });
    observer.observe(document.body, { subtree: true, childList: true, characterData: true });
  });
  // Only the first of the two videos was finished, and a single result is saved as it is, not in
  // an archive.
  const first = await editor.saved(() => page.locator('#bvGo').click());
  expect(basename(first)).toBe('red (edited).mp4');
  await expect(editor.toast()).toHaveText('Batch cancelled. Saved 1 finished video.');
});
