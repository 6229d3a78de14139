/*
 * Checks face blurring and background removal by measuring pixels, in the preview canvas and in
 * exported files. Clips are generated with ffmpeg so that brightness alone tells the result: white
 * eyes or stripes must vanish under a cover, and a grey wall must turn dark when it is cut out.
 * The tests press the real buttons, then change clips directly through `__velmoran.VX` and measure
 * again. The last test makes the models fail to load and checks that the project stays as it was.
 */
import type { Page } from '@playwright/test';
import { type Editor, expect, media, person, pictureAt, pictures, probe, test } from './kit';

interface Clip {
  id: number;
  mediaId: number;
  out: number;
  turn?: number;
  flipH?: boolean;
  efx?: { mirror: number };
  faces?: { on: boolean };
}
declare const __velmoran: {
  VX: { v1: Clip[]; ovl: Clip[]; undo: unknown[]; time: number; playing: boolean };
  vSeek(t: number): void;
  vSelect(ref: object): void;
  vExportRun(options: object): Promise<unknown>;
  normItem(item: object, kind: string): Clip;
};

declare const __velmoranAI: { MP: { seg: { segment(...given: unknown[]): unknown } } };

/**
 * Both the size the film is made in and the size exports are read back in, so a place in the film
 * has the same coordinates in both.
 */
const [WIDTH, HEIGHT] = [320, 180];

/** The person walks to the right; nothing but the eyes is white. */
function film(): string {
  // The expressions are offsets from the person's middle, which is thus at x = 100 at the start
  // and at 100 + 90 × 1.5 = 235 at the end, still inside the 320 px.
  const [r, g, b] = person('X-100-90*T', 'Y-75', 42);
  const still = `color=gray:s=${WIDTH}x${HEIGHT}:r=10:d=1.5,format=gbrp`;
  return media(
    'person.mp4',
    `-f lavfi -i ${still},geq=r='${r}':g='${g}':b='${b}' -pix_fmt yuv420p -c:v libx264 -crf 12 -g 5`,
  );
}

/** The brightest pixel: as long as an eye can be seen, it is white. */
const brightest = (pixels: ArrayLike<number>, step = 3) => {
  let most = 0;
  for (let i = 0; i < pixels.length; i += step) {
    // A pixel counts by its darkest channel, so a strong colour is not taken for white: (255, 0,
    // 0) counts as 0, (240, 250, 245) as 240.
    most = Math.max(most, Math.min(pixels[i]!, pixels[i + 1]!, pixels[i + 2]!));
  }
  return most;
};
/**
 * Above this, eyes are visible; covered pictures must stay below 210, 15 less. A value in between
 * satisfies neither check.
 */
const OPEN_EYES = 225;

const preview = (page: Page) =>
  page.evaluate(() => {
    const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
    // Spread into a plain array because the result must be serialised on its way from the page to
    // the test. It holds four values a pixel, hence the step of 4 in `brightestShown`.
    return [...canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data];
  });
const brightestShown = async (page: Page) => brightest(await preview(page), 4);

async function openTools(editor: Editor, page: Page): Promise<void> {
  await editor.openClip(film());
  await page.evaluate(() => __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[0]!.id }));
  await page.getByText('AI tools', { exact: true }).click();
}

/**
 * The film has 10 frames a second and the export 20, so the export also has pictures at times
 * between those of the film.
 */
const exported = (editor: Editor, page: Page, name: string) =>
  editor.saved(() =>
    page.evaluate((given) => __velmoran.vExportRun({ name: given, res: '480', fps: 20, mbps: 8 }), name),
  );

async function expectCovered(editor: Editor, page: Page): Promise<void> {
  const file = await exported(editor, page, 'covered');
  // At 20 frames a second, 1.2 s gives about 24 frames. Without this check, an export cut short
  // could pass simply by not containing the later pictures.
  expect(Number(probe(file).streams[0]!.nb_read_frames)).toBeGreaterThan(20);
  const all = pictures(file, WIDTH, HEIGHT);
  // The maximum is taken over the pixels of the whole file at once, so an eye that shows in a
  // single frame is enough to fail.
  expect(brightest(all)).toBeLessThan(OPEN_EYES - 15);
  // The wall behind the person is there.
  expect(brightest(all)).toBeGreaterThan(100);
}

test('a covered face shows in no frame, however the clip is turned, bent or made longer', async ({
  editor,
  page,
}) => {
  await openTools(editor, page);
  // Preview and source file must show the eyes first; otherwise the darker values further down
  // would prove nothing about the cover.
  await expect.poll(() => brightestShown(page)).toBeGreaterThan(OPEN_EYES);
  expect(brightest(pictures(film(), WIDTH, HEIGHT))).toBeGreaterThan(OPEN_EYES);
  // The clip is shortened before the faces are looked for. The later `out: 1.5` then brings in 0.3
  // s that were outside the clip when the button was pressed.
  await page.evaluate(() => {
    __velmoran.VX.v1[0]!.out = 1.2;
  });
  await page.getByRole('button', { name: 'Blur faces' }).click();
  await expect(editor.toast()).toHaveText('Faces blurred. They stay covered as people move.');
  await expect.poll(() => brightestShown(page)).toBeLessThan(OPEN_EYES - 15);

  const changes = [{}, { turn: 90, flipH: true, efx: { mirror: 1 } }, { out: 1.5 }];
  for (const change of changes) {
    // The changes add up, as they are assigned to the same clip: the longer clip is still turned,
    // flipped and mirrored. `void` keeps the clip from being sent back as the result.
    await page.evaluate((given) => void Object.assign(__velmoran.VX.v1[0]!, given), change);
    await expectCovered(editor, page);
  }
  await page.getByLabel('Faces blurred').uncheck();
  // The eyes come back, so the blur is a switch on the clip and the picture beneath is kept.
  await expect.poll(() => brightestShown(page)).toBeGreaterThan(OPEN_EYES);

  // Laid into perspective over the rest.
  await page.evaluate(() => {
    const { ovl, v1 } = __velmoran.VX;
    // Taken off the main track, so that the pinned overlay is the only clip left and nothing else
    // can supply the brightness measured.
    const [{ id, mediaId, faces }] = v1.splice(0, 1) as [Clip];
    const pin = {
      on: true,
      feather: 0,
      p: [
        [0, 0],
        [1, 0.1],
        [1, 0.9],
        [0, 1],
      ],
    };
    // The faces already found are carried over. `on` has to be set again because the checkbox was
    // just cleared.
    const clip = { id, mediaId, in: 0, out: 1.2, start: 0, lane: 0, pin, faces: { ...faces, on: true } };
    ovl.push(__velmoran.normItem(clip, 'ovl'));
  });
  await expectCovered(editor, page);
});

test('the cover keeps to the picture while it plays fast, and backwards without gaps', async ({
  editor,
  page,
}) => {
  // Thin stripes: under a cover they are grey, as all around them.
  const patch = media(
    'patch.mp4',
    "-f lavfi -i color=gray:s=640x360:r=30:d=5 -f lavfi -i color=gray:s=32x60:r=30:d=5,geq=lum='if(lt(mod(X,8),4),235,16)':cb=128:cr=128 " +
      '-filter_complex [0][1]overlay=x=10+110*t:y=150 -pix_fmt yuv420p -c:v libx264 -crf 12 -g 15',
  );
  // The stripes are 4 px wide, with a luma of 235 and 16 in turn. Blurred together they come to
  // about 126, so very bright or very dark pixels mean that the cover is off its place.
  await editor.openClip(patch);
  await expect.poll(() => brightestShown(page)).toBeGreaterThan(OPEN_EYES);
  for (const change of [{ speed: 3 }, { speed: 1, rev: true }]) {
    await page.evaluate((given) => {
      const { VX, vSeek } = __velmoran;
      // Each row holds the frame number, then x, y, width and height as fractions of the picture.
      // At k = 8, one second in, the box spans 110 to 160 px and the patch 120 to 152 px. A cover
      // that lags by more than about 10 px therefore bares stripes. With 8 rows a second, 41 rows
      // reach to 5 s, the length of the film.
      const frames = Array.from({ length: 41 }, (_, k) => [
        k,
        (110 * k) / 8 / 640,
        140 / 360,
        50 / 640,
        80 / 360,
      ]);
      const faces = { on: true, t0: 0, fps: 8, frames: frames.flat(), style: 'blur', amount: 1 };
      Object.assign(VX.v1[0]!, given, { faces });
      vSeek(0.2);
    }, change);
    await expect.poll(() => brightestShown(page)).toBeLessThan(175);
    const seen = await page.evaluate(async () => {
      const { VX } = __velmoran;
      document.getElementById('vPlay')!.click();
      const seen = new OffscreenCanvas(640, 360).getContext('2d', { willReadFrequently: true })!;
      const levels: number[] = [];
      // At triple speed, 1.4 s on the timeline is 4.2 s into the 5 s film, so the clip has not run
      // out yet.
      while (VX.time < 1.4) {
        await new Promise(requestAnimationFrame);
        seen.drawImage(document.getElementById('vPrev') as HTMLCanvasElement, 0, 0, 640, 360);
        // Row 180 runs through the middle of the patch, which lies between 150 and 210. One
        // channel is enough, since the picture is grey.
        const line = seen.getImageData(0, 180, 640, 1).data.filter((_, i) => i % 4 === 0);
        if (VX.playing) levels.push(...line);
      }
      document.getElementById('vPlay')!.click();
      // Reduced pair by pair because the list gets 640 levels for each frame, and spreading that
      // many into one `Math.min` call can exceed the argument limit.
      const [darkest, brightest] = [Math.min, Math.max].map((pick) => levels.reduce((a, b) => pick(a, b), 128));
      return { darkest: darkest!, brightest: brightest! };
    });
    expect(seen.brightest, JSON.stringify(change)).toBeLessThan(175);
    expect(seen.darkest).toBeGreaterThan(50);
  }
});

test('people stay when the background goes, from the first frame of the file on', async ({ editor, page }) => {
  await openTools(editor, page);
  await page.evaluate(() => {
    const { getContext } = OffscreenCanvas.prototype;
    const cards: WebGL2RenderingContext[] = [];
    Object.assign(globalThis, { cards });
    // Wrapped before the button is pressed, so that WebGL2 contexts made on offscreen canvases
    // from here on are collected in `cards`. The test takes them away further down.
    OffscreenCanvas.prototype.getContext = function (this: OffscreenCanvas, ...given: unknown[]) {
      const context = Reflect.apply(getContext, this, given);
      if (context instanceof WebGL2RenderingContext) cards.push(context);
      return context;
    } as typeof getContext;
  });
  await page.getByRole('button', { name: 'Remove background' }).click();
  await expect(editor.toast()).toHaveText(
    'Background removed. Put a photo or video on the main track below, or set a background colour.',
  );
  /** Brightness beside the person, and of the forehead. */
  const places = (pixels: ArrayLike<number>, width: number, height: number, step: number) =>
    [
      [0.8, 0.2],
      [100 / WIDTH, 60 / HEIGHT],
    ].map(([x, y]) => pixels[step * (Math.floor(y! * height) * width + Math.floor(x! * width))]!);
  const shown = async () => {
    const { width, height } = await page.evaluate(() => {
      const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
      return { width: canvas.width, height: canvas.height };
    });
    // The first place is column 256, row 36 of a 320 × 180 picture, on the wall; the second is
    // column 100, row 60, on the person at the start. As fractions they fit the preview's own size
    // too.
    const [beside, forehead] = places(await preview(page), width, height, 4);
    return [beside! < 20, forehead! > 180];
  };
  await expect.poll(shown).toEqual([true, true]);
  const file = await exported(editor, page, 'person');
  const [beside, forehead] = places(pictureAt(file, 0, WIDTH, HEIGHT), WIDTH, HEIGHT, 3);
  expect(beside).toBeLessThan(20);
  expect(forehead).toBeGreaterThan(180);

  // The model may fail for a moment, as when the graphics card is taken away.
  await page.evaluate(() => {
    const model = __velmoranAI.MP.seg;
    const { segment } = model;
    let looks = 0;
    model.segment = (...given: unknown[]) => {
      // Counting from 0, calls 3, 8, 13 and so on throw, so failures fall between calls that work,
      // and the first three calls succeed.
      if (looks++ % 5 === 3) throw new Error('The card is away.');
      return Reflect.apply(segment, model, given);
    };
  });
  const expectCutOut = async (name: string) => {
    const again = await exported(editor, page, name);
    for (let t = 0.05; t < 1.4; t += 0.1) {
      const [wall, face] = places(pictureAt(again, t, WIDTH, HEIGHT), WIDTH, HEIGHT, 3);
      expect(wall, `after ${t} s`).toBeLessThan(20);
      // The person walks away from the fixed place: the middle has moved 4.5 px at 0.05 s and 13.5
      // px at 0.15 s. After that the place no longer shows the forehead.
      if (t < 0.2) expect(face).toBeGreaterThan(180);
    }
  };
  await expectCutOut('again');
  // Reset, it has forgotten the model.
  await page.evaluate(() => {
    const { cards } = globalThis as unknown as { cards: WebGL2RenderingContext[] };
    // The extension takes the context away as a driver reset would, and nothing here restores it.
    // The next export has to manage without the old contexts.
    for (const card of cards) if (!card.isContextLost()) card.getExtension('WEBGL_lose_context')?.loseContext();
  });
  await expectCutOut('reset');
  await expect.poll(shown).toEqual([true, true]);
  await page.getByRole('button', { name: 'Keep the background' }).click();
  await expect.poll(shown).toEqual([false, true]);
});

test('without a model nothing changes, and the next press tries again', async ({ editor, page }) => {
  // The aborted requests log errors in the page, which are announced here as expected.
  editor.expectError(/ERR_FAILED|Failed to fetch/);
  await page.context().route('**/selfie_segmentation*', (route) => route.abort());
  // A handler that does nothing leaves the request hanging. Loading thus goes on until it is
  // cancelled, whereas the aborted cut-out model fails at once.
  await page.context().route('**/face_detection*', () => {});
  await openTools(editor, page);
  const steps = () => page.evaluate(() => __velmoran.VX.undo.length);
  const before = await steps();

  await page.getByRole('button', { name: 'Remove background' }).click();
  await expect(editor.toast()).toHaveText(
    "Couldn't load the cut-out model. Check your connection and try again.",
  );
  await page.getByRole('button', { name: 'Blur faces' }).click();
  await expect(page.locator('#vpTxt')).toHaveText('Loading the face model…');
  await page.locator('#vpCancel').click();
  await expect(page.locator('#vpTxt')).toBeHidden();
  // Neither the failed load nor the cancelled one may leave a step to undo.
  expect(await steps()).toBe(before);

  // The page is not reloaded, so this press succeeds only if the earlier failure has not been kept
  // as the model's final state.
  await page.context().unrouteAll();
  await page.getByRole('button', { name: 'Remove background' }).click();
  await expect(editor.toast()).toContainText('Background removed.');
});
