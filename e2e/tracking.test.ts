/*
 * Runs the video editor in a browser and checks that masks, colour windows, stabilising and corner
 * pins follow known movement. The clips are drawn from formulas, so the expected place at any time
 * is worked out, not looked up. Buttons and sliders are used through the page, while exact state
 * is set and read through a global object there. The pinning tests also read pictures back from
 * the exported file, in one case after the graphics contexts were lost midway.
 */
import { expect, media, pictureAt, test } from './kit';

interface Clip {
  id: number;
  flipH?: boolean;
  xf: { crop: { l: number } };
  kf: { mx?: object[] };
  mask?: object;
  nodes?: { win: { x: number; y: number; trk?: { t: number; x: number; y: number }[] | null } }[];
  /**
   * A key into `VX.series`, where the sideways shifts lie as parts of the width.
   */
  stab?: { dx: string };
}
interface Hook {
  VX: { v1: Clip[]; ovl: Clip[]; series: Map<string, Float32Array> };
  normItem(item: object, kind: string): Clip;
  vExportRun(options: object): Promise<unknown>;
  vSeek(t: number): void;
  vSelect(ref: object): void;
  maskRect(clip: Clip, kind: string, t: number, width: number, height: number): { cx: number; cy: number };
}
/**
 * Exists only in the page: use it inside `page.evaluate` callbacks, which in turn see no variables
 * of the test unless these are passed in.
 */
declare const __velmoran: Hook;

/** A patch of colours that goes 100 pixels a second to the right, up and down, over 480 x 270 pixels. */
const moving = () =>
  media(
    'moving.mp4',
    '-f lavfi -i color=gray:s=480x270:r=25:d=2 -f lavfi -i smptebars=s=80x60:r=25:d=2 ' +
      '-filter_complex [0][1]overlay=x=60+100*t:y=90+60*sin(3*t) -pix_fmt yuv420p -c:v libx264',
  );
/**
 * The middle of the patch. The overlay places its top left corner and it measures 80 x 60, hence
 * 60 + 40 and 90 + 30. At 1 s it is at (200, 128.5).
 */
const patchAt = (t: number) => [100 + 100 * t, 120 + 60 * Math.sin(3 * t)] as const;

/**
 * Whole frames at 25 a second: 0.48 s is frame 12, 1.92 s is frame 48. `far` pairs places with
 * these times by index, so the order must match.
 */
const TIMES = [0, 0.48, 1, 1.52, 1.92];
const far = (places: { cx: number; cy: number }[]) =>
  Math.max(
    ...places.map(({ cx, cy }, i) => {
      // The crop takes 48 pixels off the left, and the 432 that remain are centred, from 24 to
      // 456. Mirrored, x comes to 24 + 432 - (x - 48), or 504 - x, so 100 shows at 404.
      const [x, y] = patchAt(TIMES[i]!);
      return Math.hypot(cx - (504 - x), cy - y);
    }),
  );

test('masks follow what they lie on, also where the clip is cropped and mirrored', async ({ editor, page }) => {
  await editor.openClip(moving());
  await page.evaluate(() => {
    const [clip] = __velmoran.VX.v1;
    clip!.flipH = true;
    clip!.xf.crop.l = 0.1;
    // Over the patch, which now begins 404 pixels from the left.
    const place = { x: (404 - 240) / 432, y: (120 - 135) / 270, w: 0.2, h: 0.25 };
    clip!.mask = { type: 'rect', feather: 0.1, round: 0, invert: false, ...place };
    __velmoran.vSelect({ kind: 'v1', id: clip!.id });
  });
  const follow = page.getByRole('button', { name: 'Follow the movement' });
  await page.getByText('Mask', { exact: true }).click();
  await follow.click();
  await expect(editor.toast()).toHaveText('The mask follows the movement from here on.');
  const found = (list: 'v1' | 'ovl') =>
    page.evaluate(
      ([name, times]) => times.map((t) => __velmoran.maskRect(__velmoran.VX[name][0]!, '', t, 480, 270)),
      [list, TIMES] as const,
    );
  expect(far(await found('v1'))).toBeLessThan(3);
  await page.getByRole('button', { name: 'Stop following' }).click();

  await page.locator('#vTextB').click();
  await page.getByText('Blur an area…').click();
  await expect(editor.toast()).toContainText('then press Follow the movement.');
  await page.evaluate(() => {
    Object.assign(__velmoran.VX.v1[0]!.mask!, { type: 'none' });
    // The blurred area is an item of its own, placed in parts of the whole 480 x 270 frame, so 404
    // is divided by 480 here and not by the cropped 432.
    Object.assign(__velmoran.VX.ovl[0]!.mask!, { x: 404 / 480 - 0.5, y: 120 / 270 - 0.5 });
  });
  await follow.click();
  // Following writes key frames; without this wait the next check could read a mask that has not
  // moved yet.
  await expect.poll(() => page.evaluate(() => __velmoran.VX.ovl[0]!.kf.mx?.length ?? 0)).toBeGreaterThan(9);
  expect(far(await found('ovl'))).toBeLessThan(3);
});

test('the window of a colour node follows, too, and stops where it is', async ({ editor, page }) => {
  await editor.openClip(moving());
  await page.evaluate(() => {
    const [clip] = __velmoran.VX.v1;
    clip!.flipH = true;
    clip!.xf.crop.l = 0.1;
    // A node's window is placed in the source picture, before crop and mirroring. The patch is
    // therefore at 100 / 480, and the path is compared with `patchAt` without the 504.
    const win = { type: 'rect', x: 100 / 480, y: 120 / 270, w: 0.1, h: 0.14 };
    clip!.nodes = [{ win }];
    __velmoran.vSelect({ kind: 'v1', id: clip!.id });
  });
  await page.getByText('Colour nodes (2)', { exact: true }).click();
  const panel = page.locator('#vNodes');
  await panel.getByRole('tab', { name: '2 Box' }).click();
  await panel.getByRole('button', { name: 'Follow the movement' }).click();
  await expect(editor.toast()).toContainText('The window follows the movement from here on.');
  const path = await page.evaluate(() => __velmoran.VX.v1[0]!.nodes![0]!.win.trk!);
  const errors = path.map(({ t, x, y }) => Math.hypot(480 * x - patchAt(t)[0], 270 * y - patchAt(t)[1]));
  expect(Math.max(...errors)).toBeLessThan(4);
  // Small errors would also fit a path that broke off early, so its last point must lie near the
  // end of the two seconds.
  expect(path.at(-1)!.t).toBeGreaterThan(1.8);

  // The window stops where it is at the playhead, so the time is set first.
  await page.evaluate(() => __velmoran.vSeek(1));
  await panel.getByRole('button', { name: 'Stop following' }).click();
  const { trk, x, y } = await page.evaluate(() => __velmoran.VX.v1[0]!.nodes![0]!.win);
  expect(trk).toBeNull();
  expect(Math.hypot(480 * x - patchAt(1)[0], 270 * y - patchAt(1)[1])).toBeLessThan(4);
});

test('a shaky clip is held still', async ({ editor, page }) => {
  const shaky = media(
    'shaky.mp4',
    '-f lavfi -i testsrc=s=640x360:r=25:d=2 -vf crop=480:270:80+12*sin(17*t):45+9*sin(23*t) -pix_fmt yuv420p -c:v libx264',
  );
  await editor.openClip(shaky);
  await page.evaluate(() => __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[0]!.id }));
  await page.getByRole('button', { name: 'Stabilise shaky footage' }).click();
  await expect(editor.toast()).toHaveText(/^Stabilised \(zoomed in \d+%/);
  const moved = await page.evaluate(() => {
    const { series, v1 } = __velmoran.VX;
    return [...series.get(v1[0]!.stab!.dx)!];
  });
  // Two seconds at 20 samples a second, both ends counted.
  expect(moved).toHaveLength(41);
  for (const [k, x] of moved.slice(0, 30).entries()) {
    // Sample k lies at k / 20 s, so 17 * t becomes 0.85 * k. The sign is that of the crop window:
    // at k = 2 it stands 11.9 pixels to the right, a shift of about 0.025 of the width.
    expect(Math.abs(480 * x - 12 * Math.sin(0.85 * k))).toBeLessThan(4);
  }
});

test('a picture is pinned over something that moves, in the preview and in the file', async ({
  editor,
  page,
}) => {
  await editor.openClip(moving());
  const picture = media('lime.png', '-f lavfi -i color=lime:s=64x64 -frames:v 1');
  await editor.pick(() => page.locator('#vAdd').click(), picture);
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(2);
  await page.evaluate(() => {
    const { ovl, v1 } = __velmoran.VX;
    const [photo] = v1.splice(1, 1);
    // The picture was added to the main track behind the clip; as an overlay from 0 s to 2 s it
    // lies over all of it.
    ovl.push(__velmoran.normItem({ ...photo!, out: 2, start: 0, lane: 0 }, 'ovl'));
    __velmoran.vSelect({ kind: 'ovl', id: photo!.id });
    __velmoran.vSeek(0);
  });
  await page.getByLabel('Corner pin').check();
  const frame = (await page.locator('#vPrev').boundingBox())!;
  // The patch's corners at 0 s, clockwise from the top left as the sliders are numbered, in
  // picture pixels that are scaled below to the preview's size on the page.
  for (const [i, [x, y]] of [
    [60, 90],
    [140, 90],
    [140, 150],
    [60, 150],
  ].entries()) {
    await page.getByRole('slider', { name: `Corner ${i + 1}` }).hover();
    await page.mouse.down();
    await page.mouse.move(frame.x + (x! / 480) * frame.width, frame.y + (y! / 270) * frame.height, {
      steps: 2,
    });
    await page.mouse.up();
  }
  await page.locator('#vPinTrack').click();
  await expect(editor.toast()).toHaveText('The corners follow the movement from here on.');
  await expect(page.getByText(/^Tracked through \d\d frames/)).toBeVisible();
  await page.evaluate(() => __velmoran.vSeek(1.6));

  const file = await editor.saved(() =>
    page.evaluate(() => __velmoran.vExportRun({ name: 'pinned', res: '480', fps: 25, mbps: 4 })),
  );
  const [width, height] = [48, 27];
  const written = pictureAt(file, 1.6, width, height);
  const shown = await page.evaluate(() => {
    const small = new OffscreenCanvas(48, 27).getContext('2d')!;
    small.imageSmoothingQuality = 'high';
    small.drawImage(document.getElementById('vPrev') as HTMLCanvasElement, 0, 0, 48, 27);
    // Without alpha there are three values a pixel, as in the picture from the file, so one index
    // serves both.
    return [...small.getImageData(0, 0, 48, 27).data].filter((_, i) => i % 4 !== 3);
  });
  const [x, y] = patchAt(1.6);
  for (const pixels of [written, shown]) {
    const green = (dx: number) => {
      // One small pixel covers 10 x 10 of the picture. At 1.6 s the middle is (260, 60.2), so
      // column 26 of row 6, index 3 * (6 * 48 + 26) = 942. Green minus red is 255 for lime and 0
      // for gray.
      const at = 3 * (Math.floor(y / 10) * width + Math.floor((x + dx) / 10));
      return pixels[at + 1]! - pixels[at]!;
    };
    // The patch reaches 40 pixels to either side: 26 is inside it, 55 outside.
    expect(Math.min(green(-26), green(0), green(26))).toBeGreaterThan(200);
    expect(Math.max(green(-55), green(55))).toBeLessThan(50);
  }
});

test('a pinned picture keeps its place when the graphics card is taken away during an export', async ({
  editor,
  page,
}) => {
  // Init scripts only run in documents loaded afterwards, so this must come before the clip is
  // opened.
  await page.addInitScript(() => {
    const { getContext } = OffscreenCanvas.prototype;
    const cards = new Set<WebGL2RenderingContext>();
    let back = 0;
    OffscreenCanvas.prototype.getContext = function (this: OffscreenCanvas, ...how: unknown[]) {
      if (how[0] !== 'webgl2') return Reflect.apply(getContext, this, how);
      if (performance.now() < back) return null;
      const card = Reflect.apply(getContext, this, how);
      cards.add(card);
      return card;
    } as typeof getContext;
    // It comes back after half a second.
    const takeCard = () => {
      // Set before the contexts are lost, so that whoever reacts to the loss by asking for a new
      // one gets null until the time is up.
      back = performance.now() + 500;
      for (const card of cards) card.getExtension('WEBGL_lose_context')?.loseContext();
    };
    Object.assign(window, { takeCard });
  });
  await editor.openClip(moving());
  const picture = media('lime.png', '-f lavfi -i color=lime:s=64x64 -frames:v 1');
  await editor.pick(() => page.locator('#vAdd').click(), picture);
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(2);
  const file = await editor.saved(() =>
    page.evaluate(async () => {
      const { ovl, v1 } = __velmoran.VX;
      const [photo] = v1.splice(1, 1);
      // Gives [0.5, 0.5], [1, 0.5], [1, 1], [0.5, 1], the lower right quarter. The second row runs
      // backwards because the corners go round; otherwise the sides would cross.
      const p = [0.5, 1].flatMap((y) => (y === 1 ? [1, 0.5] : [0.5, 1]).map((x) => [x, y]));
      const pin = { on: true, feather: 0, p };
      ovl.push(__velmoran.normItem({ ...photo!, out: 2, start: 0, lane: 0, pin }, 'ovl'));
      let taken = false;
      const set = (fraction: number) => {
        // Progress is reported repeatedly, but the card goes only once, at the first report of 0.4
        // or more.
        if (fraction < 0.4 || taken) return;
        taken = true;
        (window as unknown as { takeCard(): void }).takeCard();
      };
      await __velmoran.vExportRun({ name: 'pinned', res: '480', fps: 25, ui: { set } });
    }),
  );
  for (let t = 0.1; t < 1.9; t += 0.1) {
    const pixels = pictureAt(file, t, 4, 4);
    // Of 4 x 4 pixels the quarter fills the lower right four, so (3, 3) must be green while (0, 3)
    // and (0, 0) on the left must not.
    const green = (x: number, y: number) => pixels[3 * (4 * y + x) + 1]! - pixels[3 * (4 * y + x)]!;
    expect([green(3, 3) > 150, green(0, 3) < 100, green(0, 0) < 100], `after ${t} s`).toEqual([
      true,
      true,
      true,
    ]);
  }
});
