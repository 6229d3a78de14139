import { decode, expect, media, probe, test } from './kit';

interface Hook {
  VX: { v1: object[]; aspect: string };
  vExportRun(options: object): Promise<unknown>;
}

/** Red, then green, then blue, a second each, with a tone that stops after two. */
const clip = () =>
  media(
    'three.mp4',
    '-f lavfi -i color=red:s=320x180:d=1:r=25 -f lavfi -i color=lime:s=320x180:d=1:r=25 -f lavfi -i color=blue:s=320x180:d=1:r=25 -f lavfi -i aevalsrc=0.5*sin(2764*t)*lt(t\\,2):d=3:s=48000 -filter_complex [0][1][2]concat=n=3[v] -map [v] -map 3 -c:v libx264 -pix_fmt yuv420p -c:a aac',
  );

test('a clip is imported, cut, titled and exported, and other programs see and hear what was made', async ({
  editor,
  page,
}) => {
  // The browser without windows has no picker; files of its own storage are written the same way.
  await page.addInitScript(() => {
    const pick = async ({ suggestedName }: { suggestedName: string }) =>
      (await navigator.storage.getDirectory()).getFileHandle(suggestedName, { create: true });
    Object.assign(window, { showSaveFilePicker: pick });
  });
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), clip());
  await expect
    .poll(() => page.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.VX.v1.length))
    .toBe(1);
  // Half a second from the green part is cut out.
  const hook = () =>
    (globalThis as unknown as { __velmoran: { vSeek(t: number): void; vSplit(): void } }).__velmoran;
  await page.evaluate(`(${hook})().vSeek(1.25)`);
  await page.keyboard.press('Shift+S');
  await page.evaluate(`(${hook})().vSeek(1.75)`);
  await page.keyboard.press('Shift+S');
  await page.evaluate(() => {
    const { VX } = (globalThis as unknown as { __velmoran: { VX: { v1: { id: number }[] } } }).__velmoran;
    (globalThis as unknown as { __velmoran: { vSelect(ref: object): void } }).__velmoran.vSelect({
      kind: 'v1',
      id: VX.v1[1]?.id,
    });
  });
  await page.keyboard.press('Delete');

  await page.locator('#vExport').click();
  await page.locator('#veRes').selectOption('480');
  await page.locator('#veFps').selectOption('25');
  await page.locator('#veLufs').selectOption('');
  await page.locator('#veName').fill('Day: one.MP4');
  await expect(page.locator('#veInfo')).toContainText('854 × 480 · 25 fps · 0:02');
  await page.locator('#veGo').click();
  await expect(editor.toast()).toHaveText('Saved Day one.mp4', { timeout: 50_000 });
  const file = await editor.saved(() =>
    page.evaluate(async () => {
      const written = await (await navigator.storage.getDirectory()).getFileHandle('Day one.mp4');
      const link = document.createElement('a');
      link.href = URL.createObjectURL(await written.getFile());
      link.download = 'Day one.mp4';
      link.click();
    }),
  );

  const { streams, format } = probe(file);
  const [video, sound] = ['video', 'audio'].map((type) =>
    streams.find(({ codec_type }) => codec_type === type),
  );
  expect(video).toMatchObject({ codec_name: 'h264', width: 854, height: 480, nb_read_frames: '63' });
  expect(sound).toMatchObject({ channels: 2, sample_rate: '48000' });
  expect(Number(format.duration)).toBeCloseTo(2.5, 1);
  const [left] = decode(file, 1, 48_000);
  const level = (from: number, to: number) => {
    const part = left!.slice(from * 48_000, to * 48_000);
    return Math.sqrt(part.reduce((sum, sample) => sum + sample * sample, 0) / part.length);
  };
  expect(level(0.2, 1.4)).toBeGreaterThan(0.3);
  expect(level(1.6, 2.4)).toBeLessThan(0.01);
});

test('an export can be stopped, and WebM is made as well', async ({ editor, page }) => {
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), clip());
  await expect
    .poll(() => page.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.VX.v1.length))
    .toBe(1);
  const run = (options: object) =>
    page.evaluate(
      (given) => (globalThis as unknown as { __velmoran: Hook }).__velmoran.vExportRun(given),
      options,
    );
  const stopped = run({ name: 'a', res: '1080', fps: 60 });
  await page.locator('#vpCancel').click();
  expect(await stopped).toBe('cancel');
  await expect(editor.toast()).toHaveText('Export cancelled.');
  const file = await editor.saved(() => run({ name: 'b', res: '480', fps: 12, container: 'webm' }), 120_000);
  expect(
    probe(file)
      .streams.map(({ codec_name }) => codec_name)
      .sort(),
  ).toEqual(['opus', 'vp9']);
});
