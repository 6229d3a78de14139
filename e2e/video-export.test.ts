/*
 * Exports real files and looks at them from outside, with `probe`, `decode` and `pictureAt`,
 * instead of relying on what the editor says about them. The films are generated with known
 * colours and tones, so a wrong cut, colour range or volume shows up as a number. `vExportRun` is
 * either reached through the dialog or called directly; cancelling, a failing disk and a lost
 * graphics context are tried too. The tests that choose where to save replace the browser's file
 * picker before the editor is opened.
 */
import { decode, expect, media, pictureAt, probe, test } from './kit';

interface Hook {
  VX: { v1: { id: number; fx: { sat: number } }[]; audio: { id: number }[]; texts: object[]; aspect: string };
  vExportRun(options: object): Promise<unknown>;
  vSeek(t: number): void;
  vSelect(ref: object): void;
}

declare const __velmoran: Hook;

/** Red, then green, then blue, a second each; somebody "speaks" in the first second. */
const clip = () =>
  media(
    'three.mp4',
    '-f lavfi -i color=red:s=320x180:d=1:r=25 -f lavfi -i color=lime:s=320x180:d=1:r=25 -f lavfi -i color=blue:s=320x180:d=1:r=25 -f lavfi -i aevalsrc=0.4*sin(2764.6*t)*lt(t\\,1):d=3:s=48000 -filter_complex [0][1][2]concat=n=3[v] -map [v] -map 3 -c:v libx264 -pix_fmt yuv420p -c:a aac',
  );
/**
 * The sine's factor is 2π times the pitch: 1256.64 gives 200 Hz, and the 2764.6 of the voice gives
 * 440 Hz. They lie far enough apart to be measured separately in the mix.
 */
const music = () => media('music.wav', '-f lavfi -i aevalsrc=0.3*sin(1256.64*t):d=2.4:s=48000');

/**
 * Small enough that fine detail and compression noise average out, while a wrong colour or a
 * missing title still counts.
 */
const SMALL = [32, 18] as const;

/** What the preview shows, in the same form as `pictureAt`. */
const preview = ([width, height]: typeof SMALL) => {
  // This function is sent to the page as text, so it can't see `SMALL` or anything else out here.
  // The size has to come in as its argument.
  const surface = new OffscreenCanvas(width, height).getContext('2d')!;
  surface.imageSmoothingQuality = 'high';
  surface.drawImage(document.getElementById('vPrev') as HTMLCanvasElement, 0, 0, width, height);
  // Every fourth value is opacity and is left out: 32 × 18 pixels give 1728 numbers, red, green
  // and blue in turn.
  return [...surface.getImageData(0, 0, width, height).data].filter((_, i) => i % 4 !== 3);
};

/** How loud a tone is between two moments. */
function toneIn(sound: Float32Array, hertz: number, from: number, to: number): number {
  // The sound is multiplied by a cosine and a sine of the wanted pitch and summed. Other pitches
  // nearly cancel out over a long enough stretch, and `hypot` makes it irrelevant where in its
  // wave the tone begins. Scaled by two over the number of samples, a sine of strength 0.4 comes
  // out as about 0.4.
  let [re, im] = [0, 0];
  for (let i = Math.round(from * 48_000); i < to * 48_000; i++) {
    re += sound[i]! * Math.cos((2 * Math.PI * hertz * i) / 48_000);
    im += sound[i]! * Math.sin((2 * Math.PI * hertz * i) / 48_000);
  }
  return (2 * Math.hypot(re, im)) / ((to - from) * 48_000);
}

test('a clip is imported, cut, titled, set to music and exported, and other programs see and hear what the preview shows', async ({
  editor,
  page,
}) => {
  // The browser without windows has no picker; files of its own storage are written the same way.
  await page.addInitScript(() => {
    // The handle comes from the browser's private storage, and is created if the name is new, as a
    // save dialog would do.
    const pick = async ({ suggestedName }: { suggestedName: string }) =>
      (await navigator.storage.getDirectory()).getFileHandle(suggestedName, { create: true });
    Object.assign(window, { showSaveFilePicker: pick });
  });
  await editor.openClip(clip());
  await editor.pick(() => page.locator('#vAdd').click(), music());
  await expect.poll(() => page.evaluate(() => __velmoran.VX.audio.length)).toBe(1);
  await page.evaluate(() => __velmoran.vSelect({ kind: 'audio', id: __velmoran.VX.audio[0]!.id }));
  await page.getByLabel('Lower when people talk').check();
  // The second half of the red part, and of what is said, is cut out.
  for (const t of [0.5, 1]) {
    // Cuts at 0.5 s and 1 s leave three clips: 0 to 0.5, 0.5 to 1 and 1 to 3. The middle one is
    // removed below, which leaves 2.5 s.
    await page.evaluate((time) => __velmoran.vSeek(time), t);
    await page.keyboard.press('Shift+S');
  }
  await page.evaluate(() => __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[1]!.id }));
  await page.keyboard.press('Delete');
  await page.evaluate(() => __velmoran.vSeek(0));
  await page.keyboard.press('t');
  await expect.poll(() => page.evaluate(() => __velmoran.VX.texts.length)).toBe(1);

  await page.locator('#vExport').click();
  await page.getByRole('menuitem', { name: 'Video (MP4 or WebM)' }).click();
  await page.locator('#veRes').selectOption('480');
  await page.locator('#veFps').selectOption('25');
  await page.locator('#veLufs').selectOption('');
  // The name is awkward on purpose: the colon has to go, and the ending in capitals must become a
  // single `.mp4`.
  await page.locator('#veName').fill('Day: one.MP4');
  // A height of 480 at 16:9 would be 853.33 wide; the width has to be a whole, even number for
  // this kind of video, hence 854.
  await expect(page.locator('#veInfo')).toContainText('854 × 480 · 25 fps');
  await page.locator('#veGo').click();
  await expect(editor.toast()).toContainText('Saved Day one.mp4');
  const file = await editor.saved(() =>
    page.evaluate(async () => {
      // The export went into the page's private storage, which the test can't read from outside.
      // Clicking a download link hands it over to `editor.saved`.
      const written = await (await navigator.storage.getDirectory()).getFileHandle('Day one.mp4');
      const link = document.createElement('a');
      link.href = URL.createObjectURL(await written.getFile());
      link.download = 'Day one.mp4';
      link.click();
    }),
  );

  const { streams } = probe(file);
  const [video, sound] = ['video', 'audio'].map((type) =>
    streams.find(({ codec_type }) => codec_type === type),
  );
  // Many players show another range of colours wrongly.
  expect(video).toMatchObject({ codec_name: 'h264', width: 854, height: 480, color_range: 'tv' });
  expect(sound).toMatchObject({ channels: 2, sample_rate: '48000' });
  // One moment in each colour of the shortened film: red lasts until 0.5 s, green until 1.5 s and
  // blue until 2.5 s.
  for (const t of [0.3, 1, 2]) {
    const shown = pictureAt(file, t, ...SMALL);
    await page.evaluate((time) => __velmoran.vSeek(time), t);
    // The average difference per colour value, out of 255. The preview is read anew on each try,
    // because it may be drawn some time after the seek.
    const apart = async () => {
      const seen = await page.evaluate(preview, SMALL);
      return seen.reduce((sum, value, i) => sum + Math.abs(value - shown[i]!), 0) / seen.length;
    };
    await expect.poll(apart, { message: `the picture at ${t} s` }).toBeLessThan(4);
  }
  const [heard] = decode(file, 1, 48_000);
  const voice = (from: number, to: number) => toneIn(heard!, 440, from, to);
  const tune = (from: number, to: number) => toneIn(heard!, 200, from, to);
  // Of the spoken second only the first half is left, so the 440 Hz tone has to be there before
  // 0.5 s and gone after it.
  expect(voice(0.1, 0.45)).toBeGreaterThan(0.3);
  expect(voice(0.55, 2.4)).toBeLessThan(0.01);
  // Lowering by 12 dB leaves 10 ** -0.6, about a quarter, so 0.3 becomes about 0.075. The ratio of
  // the two stretches cancels the music's own volume. The first stretch goes on to 0.9 s, past the
  // last speech at 0.5 s, so the music must not rise at once.
  expect(tune(0.25, 0.9) / tune(1.75, 2.3)).toBeCloseTo(10 ** (-12 / 20), 1);
});

test('a video that is only cut keeps its pictures as they were', async ({ editor, page }) => {
  // Size, frame rate and colour range already match the export's, so nothing but the cut should
  // make a difference.
  const film = media(
    'film.mp4',
    '-f lavfi -i testsrc2=s=854x480:r=25:d=2 -pix_fmt yuv420p -color_range tv -colorspace bt709 -color_primaries bt709 -color_trc bt709 -c:v libx264 -crf 12',
  );
  await editor.openClip(film);
  await page.evaluate(() => {
    __velmoran.vSeek(1);
    __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[0]!.id });
  });
  await page.keyboard.press('s');
  // After the split, the first clip is the first second. It is selected by its place, because the
  // selection made before the split needn't be the right one.
  await page.evaluate(() => __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[0]!.id }));
  await page.keyboard.press('Delete');
  const exported = () =>
    editor.saved(() =>
      page.evaluate(() => __velmoran.vExportRun({ name: 'cut', res: '480', fps: 25, mbps: 12 })),
    );
  const file = await exported();
  // One second is left of two, at 25 pictures a second. Counting the pictures shows that none was
  // lost or doubled at the cut.
  expect(probe(file).streams[0]).toMatchObject({
    width: 854,
    height: 480,
    color_range: 'tv',
    nb_read_frames: '25',
  });
  // The first picture and the one at 0.52 × 25 = 13. The export's zero is the film's 1 s, hence `1
  // + t`.
  for (const t of [0, 0.52]) {
    const [cut, whole] = [pictureAt(file, t, 213, 120), pictureAt(film, 1 + t, 213, 120)];
    const apart = cut.reduce((sum, value, i) => sum + Math.abs(value - whole[i]!), 0) / cut.length;
    expect(apart, `the picture at ${t} s`).toBeLessThan(2);
  }

  // What grades the whole project changes every clip.
  const plain = pictureAt(file, 0.5, 32, 18);
  // Set without a clip being touched. Had the pictures been passed on as they were, the two
  // exports would be practically equal.
  await page.evaluate(() => Object.assign(__velmoran.VX, { aces: true }));
  const graded = pictureAt(await exported(), 0.5, 32, 18);
  const changed = graded.reduce((sum, value, k) => sum + Math.abs(value - plain[k]!), 0) / plain.length;
  expect(changed).toBeGreaterThan(1);
});

test('a phone’s full range of colours becomes that of all videos, also in a video that is only cut', async ({
  editor,
  page,
}) => {
  const film = media(
    'phone.mp4',
    '-f lavfi -i smptehdbars=s=854x480:r=25:d=0.2 -vf scale=out_range=full,format=yuvj420p -colorspace bt709 -color_primaries bt709 -color_trc bt709 -c:v libx264 -crf 12',
  );
  await editor.openClip(film);
  const file = await editor.saved(() =>
    page.evaluate(() => __velmoran.vExportRun({ name: 'phone', res: '480', fps: 25, mbps: 12 })),
  );
  expect(probe(film).streams[0]!.color_range).toBe('pc');
  expect(probe(file).streams[0]!.color_range).toBe('tv');
  // The label alone isn't enough: if it changed while the values stayed, blacks and whites would
  // shift. So the pictures are compared as well.
  const [ours, filmed] = [pictureAt(file, 0.1, 32, 18), pictureAt(film, 0.1, 32, 18)];
  const apart = ours.reduce((sum, value, i) => sum + Math.abs(value - filmed[i]!), 0) / ours.length;
  expect(apart).toBeLessThan(3);
});

test('an export can be stopped, and WebM is made as well', async ({ editor, page }) => {
  await editor.openClip(clip());
  const run = (options: object) => page.evaluate((given) => __velmoran.vExportRun(given), options);
  // Not awaited yet: the export has to be running while the button is clicked. Its promise is
  // awaited afterwards and gives "cancel".
  const stopped = run({ name: 'a', res: '1080', fps: 60 });
  await page.locator('#vpCancel').click();
  expect(await stopped).toBe('cancel');
  await expect(editor.toast()).toHaveText('Export cancelled.');
  const file = await editor.saved(() => run({ name: 'b', res: '480', fps: 12, container: 'webm' }));
  // Sorted, because the order of the streams in the file doesn't matter.
  expect(
    probe(file)
      .streams.map(({ codec_name }) => codec_name)
      .sort(),
  ).toEqual(['opus', 'vp9']);
});

test('a graphics card that is taken away meanwhile leaves no picture without its colours', async ({
  editor,
  page,
}) => {
  await editor.openClip(clip());
  const file = await editor.saved(() =>
    page.evaluate(async () => {
      // Takes all colour from the clip. The film is a single clip here, so red, green and blue
      // must all come out grey.
      __velmoran.VX.v1[0]!.fx.sat = -1;
      // It comes back after half a second.
      const { getContext } = OffscreenCanvas.prototype;
      let card: WebGL2RenderingContext | undefined;
      let back = 0;
      // A plain `function`, since it needs the canvas as `this`. Requests for other kinds of
      // context go through untouched; `webgl2` gets null until the time in `back`, and the latest
      // context is kept so that it can be taken away.
      OffscreenCanvas.prototype.getContext = function (this: OffscreenCanvas, ...how: unknown[]) {
        if (how[0] !== 'webgl2') return Reflect.apply(getContext, this, how);
        card = performance.now() < back ? null : Reflect.apply(getContext, this, how);
        return card;
      } as typeof getContext;
      // Called with the export's progress. At 40 % the context is lost, once only, as `back` is no
      // longer zero from then on. `back` is set first, so that a new context asked for at once is
      // already refused.
      const set = (fraction: number) => {
        if (fraction < 0.4 || back > 0) return;
        back = performance.now() + 500;
        card!.getExtension('WEBGL_lose_context')!.loseContext();
      };
      await __velmoran.vExportRun({ name: 'grey', res: '480', fps: 25, ui: { set, close() {} } });
    }),
  );
  // Fifteen moments from 0.02 s to 2.82 s, each averaged into one pixel. In grey the three values
  // are nearly equal; pure red would be some 250 apart.
  for (let t = 0.02; t < 3; t += 0.2) {
    const [red, green, blue] = pictureAt(file, t, 1, 1);
    expect(Math.max(red!, green!, blue!) - Math.min(red!, green!, blue!), `after ${t} s`).toBeLessThan(12);
  }
});

test('a stopped or failed export leaves the chosen file as it was', async ({ editor, page }) => {
  await page.addInitScript(() => {
    const pick = async ({ suggestedName }: { suggestedName: string }) => {
      const handle = await (await navigator.storage.getDirectory()).getFileHandle(suggestedName, {
        create: true,
      });
      if (!suggestedName.startsWith('full')) return handle;
      // The original method is kept and bound before it is replaced, or the new one would call
      // itself. The writer opens normally, and then each write to it fails.
      const open = handle.createWritable.bind(handle);
      handle.createWritable = async () =>
        Object.assign(await open(), { write: () => Promise.reject(new Error('The disk is full.')) });
      return handle;
    };
    Object.assign(window, { showSaveFilePicker: pick });
  });
  await editor.openClip(clip());
  await page.evaluate(async () => {
    const old = await (await navigator.storage.getDirectory()).getFileHandle('old.mp4', { create: true });
    const file = await old.createWritable();
    await file.write('last year');
    await file.close();
  });
  const run = (options: object) =>
    page.evaluate((given) => __velmoran.vExportRun({ ...given, stream: true }), options);
  // One name exists already and one doesn't. The picker creates the file for the second, so
  // cancelling has to keep the first one's content and remove the second altogether.
  for (const name of ['old', 'new']) {
    const stopped = run({ name, res: '1080', fps: 60 });
    // Waits until progress is shown, so that the export is stopped in the middle and not before it
    // began.
    await expect(page.locator('#vpTxt')).toContainText('%');
    await page.locator('#vpCancel').click();
    expect(await stopped).toBe('cancel');
  }
  // A failure gives null, where cancelling gives "cancel"; the reason is left to the toast.
  expect(await run({ name: 'full', res: '480', fps: 5 })).toBeNull();
  await expect(editor.toast()).toHaveText('Export failed: The disk is full.');
  const left = await page.evaluate(async () => {
    const files: string[] = [];
    for await (const file of (await navigator.storage.getDirectory()).values()) {
      if (file.kind === 'file')
        files.push(`${file.name}: ${await (await (file as FileSystemFileHandle).getFile()).text()}`);
    }
    return files;
  });
  // Neither `new.mp4` nor `full.mp4` may remain, not even empty, and the old text must be
  // unharmed.
  expect(left).toEqual(['old.mp4: last year']);
});

test('exports that were downloaded long ago leave the browser’s storage at the next start', async ({
  editor,
  page,
}) => {
  await editor.open();
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    // The second file is there to show that only exports are cleared away, not whatever lies in
    // the storage.
    for (const name of ['velmoran-export-1', 'other']) await root.getFileHandle(name, { create: true });
  });
  const names = () =>
    page.evaluate(async () => {
      const found: string[] = [];
      for await (const name of (await navigator.storage.getDirectory()).keys()) found.push(name);
      return found;
    });
  await editor.reload();
  // At this start the export is only moments old and has to stay, since its download might still
  // be running.
  expect((await names()).toSorted()).toEqual(['other', 'velmoran-export-1']);
  // The page's clock goes two hours ahead while the file keeps its real time, so it now looks old.
  // The clearing may end after the page has loaded, hence the poll.
  await page.clock.setSystemTime(Date.now() + 2 * 3_600_000);
  await editor.reload();
  await expect.poll(names).toEqual(['other']);
});
