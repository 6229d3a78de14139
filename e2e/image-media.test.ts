/*
 * Puts real video and sound files through the editor and checks the films that come out. The main
 * clip carries the number of each frame in its picture and is silent in its first half, so a frame
 * or a sound at the wrong moment can be told from the saved file alone. The tests add clips
 * through the panel, by dropping or by pasting, and then look at the design, the player or the
 * decoded film. Others cover files that can't be read, mixed or kept.
 */
import { copyFileSync, rmSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { ImageEditorState, VideoLayer } from '../src/image/core';
import { decode, type Editor, expect, media, pictures, probe, read, test } from './kit';
import { numberedSource } from './kit/numbered';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name?: string, bg?: string | null): Promise<boolean>;
  imSaveNow(): Promise<boolean>;
  imOpenProject(id: string): Promise<boolean>;
  imAll(): void;
  imAddPage(): void;
  imGoPage(index: number): void;
};

const RATE = 30;
const SECONDS = 2;
const LOUD_FROM = 1;

/** Two seconds of numbered frames; in the second one there is a tone. */
const clip = () =>
  media(
    'clip.mp4',
    `-f lavfi -i ${numberedSource(SECONDS)} -f lavfi -i aevalsrc=0.5*sin(880*PI*t)*gte(t\\,${LOUD_FROM}):s=44100:d=${SECONDS} -pix_fmt yuv420p -c:v libx264 -g 20 -c:a aac`,
  );

async function begin(editor: Editor, page: Page, w: number, h: number): Promise<void> {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  await page.evaluate(([width, height]) => __velmoranImage.imStartDoc(width!, height!, 'Film'), [w, h]);
}

/**
 * Returns once the clip's own slider is there. The clip is then selected, so the callers can go
 * straight on with its settings.
 */
async function addClip(editor: Editor, page: Page, file: string): Promise<void> {
  const add = page.locator('#imRight').getByRole('button', { name: 'Add a video clip' });
  await editor.pick(() => add.click(), file);
  await expect(page.locator('#imRight').getByRole('slider', { name: 'Start at' })).toBeVisible();
}

async function saveFilm(editor: Editor, page: Page): Promise<string> {
  await page.locator('#imDl').click();
  await expect(page.locator('#ieF')).toHaveValue('mp4');
  // Enter goes to whatever has the focus, so the key must wait until the dialog has put it on the
  // format.
  await expect(page.locator('#ieF')).toBeFocused();
  return editor.saved(() => page.keyboard.press('Enter'));
}

const BANDS = 12;

/** The numbers that the film's frames show, from the left to the right. */
function numbersIn(file: string, clips: number): number[][] {
  // Each frame is shrunk to one row with a pixel for each band, three bytes each: 72 bytes for two
  // clips. A band brighter than 128 counts as a set bit, the lowest at the left, so bands 0, 1 and
  // 3 give 1 + 2 + 8 = 11.
  const bytes = pictures(file, clips * BANDS, 1);
  const size = 3 * clips * BANDS;
  return Array.from({ length: bytes.length / size }, (_, frame) =>
    Array.from({ length: clips }, (__, c) =>
      Array.from({ length: BANDS }, (___, bit) =>
        bytes[frame * size + 3 * (c * BANDS + bit)]! > 128 ? 2 ** bit : 0,
      ).reduce((sum, value) => sum + value, 0),
    ),
  );
}

test('each clip of a film shows the right frame at every moment, with its sound in step', async ({
  editor,
  page,
}) => {
  await begin(editor, page, 640, 180);
  const panel = page.locator('#imRight');
  await addClip(editor, page, clip());
  await panel.getByRole('slider', { name: 'Start at' }).fill('0.5');
  // The same clip once more, from another moment on, without a sound.
  await page.keyboard.press('Control+d');
  await panel.getByRole('slider', { name: 'Start at' }).fill('1.2');
  await panel.getByRole('slider', { name: 'Sound' }).fill('0');
  // The clips go side by side, 320 pixels apart, which is the layout that `numbersIn` reads.
  // Clearing the selection brings up the settings of the page, where its time is.
  await page.evaluate(() => {
    const [left, right] = __velmoranImage.IM.doc!.layers as VideoLayer[];
    Object.assign(left!, { x: 0, y: 0 });
    Object.assign(right!, { x: 320, y: 0 });
    __velmoranImage.IM.sel = [];
    __velmoranImage.imAll();
  });
  // Longer than the clip's two seconds, so both clips have to start over more than once.
  await panel.getByRole('slider', { name: 'Page time' }).fill('5');
  const film = await saveFilm(editor, page);
  const { streams } = probe(film);
  expect(streams.map(({ codec_type }) => codec_type)).toEqual(['video', 'audio']);

  // The clip's frame that belongs to frame `n` of the film. With a start of 0.5 s, frame 50 shows
  // (15 + 50) % 60 = 5, as the clip begins again after 60 frames.
  const frameAt = (start: number, n: number) => (Math.round(start * RATE) + n) % (SECONDS * RATE);
  const numbers = numbersIn(film, 2);
  expect(numbers).toEqual(Array.from({ length: 5 * RATE }, (_, n) => [frameAt(0.5, n), frameAt(1.2, n)]));

  const [sound] = decode(film, 1, 48_000);
  expect(sound!.length / 48_000).toBeCloseTo(5, 1);
  // The effective loudness of one frame's time, 1600 samples. The tone peaks at 0.5 in the clip,
  // which makes about 0.35 here at full volume, far above the limit of 0.05.
  const isLoud = (t: number) => {
    const part = sound!.subarray(t * 48_000, (t + 1 / RATE) * 48_000);
    return Math.hypot(...part) / Math.sqrt(part.length) > 0.05;
  };
  // The last second fades away.
  const heard = Array.from({ length: 4 * RATE }, (_, n) => isLoud(n / RATE));
  // The first clip starts at its frame 15, so the film is silent for frames 0 to 14, loud for 15
  // to 44 and silent again from 45. The second clip is turned down to 0 and must add nothing.
  expect(heard).toEqual(heard.map((_, n) => frameAt(0.5, n) >= LOUD_FROM * RATE));
});

test('clips and music come back with their design, and play in it', async ({ editor, page }) => {
  await begin(editor, page, 320, 180);
  const panel = page.locator('#imRight');
  // The clip takes the place of the frame that it is dropped on.
  await page.locator('[data-frame="wide"]').click();
  // Kept to show later that the clip went into this very layer and wasn't added as a new one.
  const frame = await page.evaluate(() => __velmoranImage.IM.doc!.layers[0]!.id);
  await page.keyboard.press('Escape');
  const { x, y, width, height } = (await page.locator('#imStage').boundingBox())!;
  const middle = { clientX: x + width / 2, clientY: y + height / 2 };
  await editor.drop('#imStage', [{ name: 'clip.mp4', type: 'video/mp4', data: read(clip()) }], middle);
  await expect(panel.getByRole('slider', { name: 'Start at' })).toBeVisible();
  await page.keyboard.press('Escape');
  await editor.pick(
    () => panel.getByRole('button', { name: 'Add music' }).click(),
    media('A song.wav', '-f lavfi -i sine=220:duration=1'),
  );
  await expect(panel.getByText('A song', { exact: true })).toBeVisible();
  // Another design is opened in between, so that the first one has to be loaded again. Its id is
  // read beforehand, while it is still the current one.
  await page.evaluate(async () => {
    await __velmoranImage.imSaveNow();
    const { pid } = __velmoranImage.IM;
    await __velmoranImage.imStartDoc(100, 100);
    await __velmoranImage.imOpenProject(pid!);
  });
  const { layers, pages, music } = await page.evaluate(() => __velmoranImage.IM.doc!);
  expect(layers).toMatchObject([{ id: frame, type: 'video', name: 'Video' }]);
  expect(pages![0]!.dur).toBe(SECONDS);
  expect(music).toMatchObject({ name: 'A song', vol: 0.8 });

  // Players needn't be part of the document, where a selector would find them, so `play` itself is
  // wrapped to note each one. The handle keeps the set in the page, since elements can't be passed
  // out.
  const players = await page.evaluateHandle(() => {
    const all = new Set<HTMLMediaElement>();
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      all.add(this);
      return play.call(this);
    };
    // Closed while the page is still being prepared.
    document.querySelector<HTMLElement>('#imPlay')!.click();
    // Sent in the same task as the click, before anything asynchronous in the preparation can
    // finish.
    dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    return all;
  });
  await page.locator('#imPlay').click();
  const shown = page.locator('.impres canvas');
  /** The bands of the lowest bits differ from frame to frame. */
  const looks = () => shown.evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());
  await expect(page.locator('.impres [role=status]')).toHaveText('1 / 1');
  const first = await looks();
  await expect.poll(looks).not.toBe(first);
  const next = await looks();
  // A second change shows that the clip runs on and didn't just replace its first picture.
  await expect.poll(looks).not.toBe(next);
  await page.keyboard.press('Escape');
  // Covers the player that was closed early as well as the one that ran: nothing may play on after
  // either.
  expect(await players.evaluate((all) => [...all].map(({ paused }) => paused))).not.toContain(false);

  // This browser has no AAC.
  await page.locator('#imDl').click();
  await expect(page.getByRole('dialog')).toContainText("can't play the sound of MP4 files");
  await page.keyboard.press('Escape');

  // Without the clip's sound and the song the film is silent.
  await panel.getByRole('button', { name: 'Remove the music' }).click();
  await page.evaluate(() => Object.assign(__velmoranImage.IM.doc!.layers[0]!, { vol: 0 }));
  const film = await saveFilm(editor, page);
  // Two seconds at 30 frames each make 60, and a list of one stream rules out a sound track.
  expect(probe(film).streams).toMatchObject([{ codec_type: 'video', nb_read_frames: '60' }]);
});

test('a clip that is pasted onto a shorter page shows there to its end', async ({ editor, page }) => {
  await begin(editor, page, 320, 180);
  await addClip(editor, page, clip());
  // Its file is read anew.
  await page.evaluate(() => __velmoranImage.imSaveNow());
  await editor.reload();
  await expect.poll(() => page.evaluate(() => __velmoranImage.IM.doc?.layers.length)).toBe(1);
  await page.locator('#imStage').click();
  await page.keyboard.press('Control+c');
  await page.evaluate(() => {
    const { IM, imAddPage } = __velmoranImage;
    imAddPage();
    IM.doc!.pages![1]!.dur = 1;
  });
  await page.keyboard.press('Control+v');
  const times = () => page.evaluate(() => __velmoranImage.IM.doc!.pages!.map(({ dur }) => dur));
  // The pasted clip stretches the second page from 1 to 2 seconds; the undo below gives it back
  // its own length.
  await expect.poll(times).toEqual([SECONDS, SECONDS]);
  await page.keyboard.press('Control+z');
  expect(await times()).toEqual([SECONDS, 1]);

  // Its own page may be shorter on purpose.
  await page.evaluate(() => {
    const { IM, imGoPage } = __velmoranImage;
    imGoPage(0);
    IM.doc!.pages![0]!.dur = 0.5;
  });
  await page.keyboard.press('Control+v');
  // The wait for the second layer makes sure that the paste is over before the times are read.
  await expect.poll(() => page.evaluate(() => __velmoranImage.IM.doc!.layers.length)).toBe(2);
  expect(await times()).toEqual([0.5, 1]);
});

test('what this browser can’t play is not added, and named', async ({ editor, page }) => {
  await begin(editor, page, 320, 180);
  // The name ends in .mp4 and yet the video inside is HEVC, so the message can't be drawn from the
  // name.
  const hevc = media(
    'phone.mp4',
    '-f lavfi -i testsrc=s=320x180:d=1 -f lavfi -i sine=d=1 -pix_fmt yuv420p -c:v libx265 -x265-params log-level=none -tag:v hvc1 -c:a aac',
  );
  await editor.pick(
    () => page.locator('#imRight').getByRole('button', { name: 'Add a video clip' }).click(),
    hevc,
  );
  await expect(editor.toast()).toContainText(
    "“phone.mp4” is in a format that this browser can't read (HEVC). A copy as MP4 (H.264)",
  );
  await editor.pick(
    () => page.locator('#imRight').getByRole('button', { name: 'Add music' }).click(),
    media('song.aiff', '-f lavfi -i sine=d=1'),
  );
  await expect(editor.toast()).toContainText("“song.aiff” is in a format that this browser can't read (AIFF).");
  const { layers, music } = await page.evaluate(() => __velmoranImage.IM.doc!);
  expect([layers, music]).toEqual([[], undefined]);
});

test('a film whose sound can’t be mixed is saved, and says what is missing', async ({ editor, page }) => {
  await begin(editor, page, 320, 180);
  // H.264 pictures with AC-3 sound: the clip can be shown, but its sound can't be mixed in.
  const film = media(
    'cinema.mp4',
    '-f lavfi -i testsrc=s=320x180:d=1 -f lavfi -i sine=d=1:r=48000 -pix_fmt yuv420p -c:v libx264 -c:a ac3',
  );
  await addClip(editor, page, film);
  expect(probe(await saveFilm(editor, page)).streams).toMatchObject([{ codec_type: 'video' }]);
  await expect(editor.toast()).toHaveText('The video is ready, but sound is missing from it.');
});

test('a clip that was moved before it was kept holds up nothing else', async ({ editor, page }) => {
  await begin(editor, page, 320, 180);
  // A copy of its own, because the file is deleted below and other tests use the clip itself.
  const moved = test.info().outputPath('gone.mp4');
  copyFileSync(clip(), moved);
  await addClip(editor, page, moved);
  // Gone after the editor has taken it and before the design is saved, so its contents can no
  // longer be read when they are to be stored.
  rmSync(moved);
  expect(await page.evaluate(() => __velmoranImage.imSaveNow())).toBe(true);
  await expect(editor.toast()).toContainText("“gone.mp4” can't be kept here");
  await page.reload();
  await expect.poll(() => page.evaluate(() => __velmoranImage.IM?.doc?.layers.length)).toBe(1);
  const film = await saveFilm(editor, page);
  expect(probe(film).streams).toMatchObject([{ codec_type: 'video' }]);
});
