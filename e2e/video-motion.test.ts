/*
 * Drives slow motion and upscaling of a clip in a real browser and measures the files that come
 * out. The test film is a white patch on grey moving at a known speed, so the place of the patch
 * in a picture tells which moment that picture shows. A test opens a clip, picks a menu row with
 * choose or calls the page's own functions, waits for the message, then reads the first clip with
 * shown and downloads its file through result. Since both look up the clip's current medium, they
 * have to run after the message that tells of the finished work.
 */
import type { Page } from '@playwright/test';
import { expect, media, pictures, probe, test } from './kit';
import { crossfading, doublePixels, largerPixels, serveModel } from './kit/models';

interface Clip {
  id: number;
  mediaId: number;
  out: number;
}
interface Media {
  name: string;
  file: File;
  width: number;
  height: number;
  hasAudio: boolean;
}
/**
 * Exists in the page and not in the test's process. Functions given to page.evaluate are sent
 * there as text, so they can name it, but they can't use variables of this file unless these are
 * passed along.
 */
declare const __velmoran: {
  VX: { v1: Clip[]; media: Map<number, Media>; undo: unknown[] };
  vSelect(ref: object): void;
};
declare const __velmoranMotion: {
  vSlowMo(clip: Clip, factor: number): Promise<void>;
  vUpscaleImage(clip: Clip): Promise<void>;
};

/**
 * Numbers in the tests count pixels of this size. Pictures have three bytes a pixel, so one takes
 * 3 × 320 × 180 = 172,800 bytes.
 */
const [WIDTH, HEIGHT] = [320, 180];

/** A bright patch that goes 120 pixels a second to the right, with a tone. */
const moving = (rate: number) =>
  media(
    `at ${rate}.mp4`,
    `-f lavfi -i color=0x303030:s=${WIDTH}x${HEIGHT}:r=${rate}:d=1 -f lavfi -i color=white:s=40x40:r=${rate}:d=1 ` +
      '-f lavfi -i sine=440:d=1 -filter_complex [0][1]overlay=x=40+120*t:y=70 -pix_fmt yuv420p -c:v libx264 -crf 12',
  );

const select = (page: Page) =>
  page.evaluate(() => __velmoran.vSelect({ kind: 'v1', id: __velmoran.VX.v1[0]!.id }));

async function choose(page: Page, button: string, row: string): Promise<void> {
  // Selected anew before the menu is opened, because an earlier step may have put another item in
  // the clip's place or left something else selected.
  await select(page);
  await page.getByRole('button', { name: button }).click();
  await page.getByRole('menuitem', { name: row }).click();
}

const shown = (page: Page) =>
  page.evaluate(() => {
    const { VX } = __velmoran;
    const [{ mediaId, out }] = VX.v1 as [Clip];
    const { name, width, height, hasAudio } = VX.media.get(mediaId)!;
    return { out, name, width, height, hasAudio };
  });

/** The clip's new file, which an anchor saves as any other. */
const result = (page: Page) => () =>
  page.evaluate(() => {
    // Looked up at the moment of the click: after an edit the first clip points to another medium.
    // The outer function only binds the page, so that editor.saved can start the download itself.
    const { file } = __velmoran.VX.media.get(__velmoran.VX.v1[0]!.mediaId)!;
    Object.assign(document.createElement('a'), {
      href: URL.createObjectURL(file),
      download: file.name,
    }).click();
  });

/** How far the patch has come in each picture. */
function ways(file: string): number[] {
  const all = pictures(file, WIDTH, HEIGHT);
  const size = 3 * WIDTH * HEIGHT;
  return Array.from({ length: all.length / size }, (_, k) => {
    // Row 90 crosses the patch, which covers rows 70 to 109. Of the three bytes of each pixel the
    // first is kept, which is enough for grey and white.
    const line = all
      .subarray(k * size + 3 * 90 * WIDTH, k * size + 3 * 91 * WIDTH)
      .filter((_, i) => i % 3 === 0);
    // The background is 48, so subtracting 70 and cutting at 0 leaves it and its coding noise
    // without weight.
    const light = line.reduce((sum, level) => sum + Math.max(0, level - 70), 0);
    // The centre of brightness, less where it began: the patch first covers columns 40 to 79,
    // whose mean is 59.5, so the first picture gives about 0. Without a patch the division gives
    // NaN, which fails the comparisons below.
    return line.reduce((sum, level, x) => sum + x * Math.max(0, level - 70), 0) / light - 59.5;
  });
}

/** The one that is there is only imitated. */
const passOffCard = (page: Page) =>
  page.addInitScript(() => {
    const { gpu } = navigator as unknown as { gpu: { requestAdapter(): Promise<object> } };
    gpu.requestAdapter = async () => ({ isFallbackAdapter: false });
  });

test('slow motion moves on in every picture', async ({ editor, page }) => {
  await editor.openClip(moving(25));
  await choose(page, 'Smooth slow motion…', 'AI slow motion 4×');
  // This message comes first and the next one takes its place, so the two have to be awaited in
  // this order.
  await expect(editor.toast()).toHaveText(
    'AI slow motion needs graphics acceleration, so the quick version was used.',
  );
  await expect(editor.toast()).toHaveText('Smooth 4× slow motion ready (0:03.9). The sound was left out.');
  expect(await shown(page)).toMatchObject({ name: 'at 25 slow 4x', out: 3.88, hasAudio: false });
  const slow = ways(await editor.saved(result(page)));
  // Between 25 pictures lie 24 gaps, and each gap becomes four steps: 24 × 4 + 1 = 97 pictures,
  // which last 97 / 25 = 3.88 seconds.
  expect(slow).toHaveLength(24 * 4 + 1);
  // Four times 25 pictures make 100 for each second of the scene, so the patch moves 1.2 pixels a
  // picture; picture 96 should stand at 115.2. A picture merely repeated four times would lag by
  // up to 3.6.
  expect(Math.max(...slow.map((way, k) => Math.abs(way - (k * 120) / 100)))).toBeLessThan(3);
  // The one in the bar: the message's may have gone by now.
  await page.getByRole('button', { name: 'Undo', exact: true }).first().click();
  expect(await shown(page)).toMatchObject({ name: 'at 25', out: 1 });
});

test('films of fast cameras have the pictures already', async ({ editor, page }) => {
  await editor.openClip(moving(120));
  await page.evaluate(() => __velmoranMotion.vSlowMo(__velmoran.VX.v1[0]!, 2));
  const file = await editor.saved(result(page));
  // All 120 pictures are kept and shown at half the pace, which gives two seconds. At 120 pictures
  // a second the patch moves one pixel in each, so picture k stands at k.
  expect(Number(probe(file).streams[0]!.duration)).toBeCloseTo(2, 1);
  // The patch can stand on even places only.
  expect(Math.max(...ways(file).map((way, k) => Math.abs(way - k)))).toBeLessThan(1.6);
});

test('with a graphics card, the AI makes the pictures in between, and larger ones', async ({
  editor,
  page,
}) => {
  // The models and the imitated card are set up before the clip is opened, as an init script takes
  // effect with the next page load.
  await serveModel(page, '/models/pictures/', {
    'rife49-ensemble.onnx': crossfading(),
    'real-esrgan-general-x4v3.onnx': largerPixels(),
  });
  await passOffCard(page);
  await editor.openClip(moving(10));
  await choose(page, 'Smooth slow motion…', 'AI slow motion 2×');
  await expect(editor.toast()).toHaveText('2× slow motion ready (0:01.9). The sound was left out.');
  // Half as bright where the patch is in one of both only.
  const all = pictures(await editor.saved(result(page)), WIDTH, HEIGHT);
  const level = (k: number, x: number) => all[3 * (k * WIDTH * HEIGHT + 90 * WIDTH + x)]!;
  // Picture 1 blends a patch at columns 40 to 79 with one at 52 to 91. Column 30 is in neither
  // (48), 45 and 85 are in one ((255 + 48) / 2, about 151), and 65 is in both (255). Picture 2 is
  // the second original, where column 85 is white.
  const levels = [level(1, 30), level(1, 45), level(1, 65), level(1, 85), level(2, 85)];
  for (const [i, expected] of [48, 151, 255, 151, 255].entries()) {
    expect(Math.abs(levels[i]! - expected)).toBeLessThan(12);
  }
  // An imitated card takes long.
  await page.evaluate(() => {
    __velmoran.VX.v1[0]!.out = 0.3;
  });
  await choose(page, 'Upscale 2×…', 'AI upscale 2×');
  await expect(editor.toast()).toHaveText('Upscaled with AI to 640×360');
  expect(await shown(page)).toMatchObject({ name: 'at 10 slow 2x 360p AI', out: 0.3 });
});

test('a larger clip keeps its sound and its length; cancelled, it stays as it was', async ({
  editor,
  page,
}) => {
  await editor.openClip(moving(25));
  // A cancelled run must leave neither a medium nor an undo step behind, so both are counted
  // before and after.
  const before = await page.evaluate(() => [__velmoran.VX.media.size, __velmoran.VX.undo.length]);
  await choose(page, 'Upscale 2×…', 'Quick upscale');
  await page.locator('#vpCancel').click();
  await expect(page.locator('#vpTxt')).toBeHidden();
  expect(await page.evaluate(() => [__velmoran.VX.media.size, __velmoran.VX.undo.length])).toEqual(before);

  await choose(page, 'Upscale 2×…', 'Quick upscale');
  await expect(editor.toast()).toHaveText('Upscaled to 640×360');
  expect(await shown(page)).toEqual({ name: 'at 25 360p', width: 640, height: 360, out: 1, hasAudio: true });
  const larger = ways(await editor.saved(result(page)));
  expect(larger).toHaveLength(25);
  // The file is 640×360 but is read at 320×180, so the patch still moves 120 / 25 = 4.8 pixels a
  // picture.
  expect(Math.max(...larger.map((way, k) => Math.abs(way - (k * 120) / 25)))).toBeLessThan(2.5);

  await page.evaluate(() => {
    // Set past the end of the one-second film: the limit goes by the length of the clip, so no
    // long film has to be made.
    __velmoran.VX.v1[0]!.out = 61;
  });
  await choose(page, 'Upscale 2×…', 'Quick upscale');
  await expect(editor.toast()).toContainText('Trim the clip to 60 seconds or less first.');
});

test('photos stay transparent where they were', async ({ editor, page }) => {
  await serveModel(page, 'https://huggingface.co/', doublePixels());
  const photo = media(
    'hole.png',
    "-f lavfi -i color=red:s=300x100,format=rgba,geq=r=200:g=80:b=40:a='if(lt(X,150),0,255)' -frames:v 1",
  );
  await editor.openClip(photo);
  const looks = () =>
    page.evaluate(async () => {
      const { VX } = __velmoran;
      const picture = await createImageBitmap(VX.media.get(VX.v1[0]!.mediaId)!.file);
      const pen = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
      pen.drawImage(picture, 0, 0);
      // Given as a share of the width, so that the same two spots are read at any size: 0.2 lies
      // in the transparent left half, 0.8 in the opaque right one. Row 50 exists in both results.
      const at = (x: number) => [...pen.getImageData(x * picture.width, 50, 1, 1).data];
      return [[picture.width, picture.height], at(0.2), at(0.8)];
    });
  await choose(page, 'Upscale 2×…', 'Quick upscale 2×');
  await expect(editor.toast()).toHaveText('Photo upscaled to 600×200');
  expect(await looks()).toEqual([
    [600, 200],
    [0, 0, 0, 0],
    [200, 80, 40, 255],
  ]);
  // Works on the result of the quick upscale, hence 600×200 doubled to 1200×400.
  await page.evaluate(() => __velmoranMotion.vUpscaleImage(__velmoran.VX.v1[0]!));
  await expect(editor.toast()).toHaveText('Photo upscaled with AI to 1200×400');
  expect(await looks()).toEqual([
    [1200, 400],
    [0, 0, 0, 0],
    [200, 80, 40, 255],
  ]);
});
