import { expect, media, test } from './kit';

interface Clip {
  id: number;
  flipH?: boolean;
  xf: { crop: { l: number } };
  kf: { mx?: object[] };
  mask?: object;
}
interface Hook {
  VX: { v1: Clip[]; ovl: Clip[] };
  vSelect(ref: object): void;
  maskRect(clip: Clip, kind: string, t: number, width: number, height: number): { cx: number; cy: number };
}
declare const __velmoran: Hook;

/** A patch of colours that goes 100 pixels a second to the right, up and down, over 480 x 270 pixels. */
const moving = () =>
  media(
    'moving.mp4',
    '-f lavfi -i color=gray:s=480x270:r=25:d=2 -f lavfi -i smptebars=s=80x60:r=25:d=2 ' +
      '-filter_complex [0][1]overlay=x=60+100*t:y=90+60*sin(3*t) -pix_fmt yuv420p -c:v libx264',
  );
const patchAt = (t: number) => [100 + 100 * t, 120 + 60 * Math.sin(3 * t)] as const;

const TIMES = [0, 0.48, 1, 1.52, 1.92];
const far = (places: { cx: number; cy: number }[]) =>
  Math.max(
    ...places.map(({ cx, cy }, i) => {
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
  await expect(editor.toast()).toHaveText('The mask now follows the movement.');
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
    Object.assign(__velmoran.VX.ovl[0]!.mask!, { x: 404 / 480 - 0.5, y: 120 / 270 - 0.5 });
  });
  await follow.click();
  await expect.poll(() => page.evaluate(() => __velmoran.VX.ovl[0]!.kf.mx?.length ?? 0)).toBeGreaterThan(9);
  expect(far(await found('ovl'))).toBeLessThan(3);
});
