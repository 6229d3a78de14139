/*
 * Draws faces out of ellipses, has the editor smooth their skin, and compares the green part of a
 * few pixels before and after. begin starts a design with an 800 × 800 picture as its first layer;
 * lights and spots read from whichever picture that layer points to at the time, so they follow
 * both the smoothing and its undoing. The cases run in turn in one editor: a face upright, the
 * same on its side, two side by side, and none at all.
 */
import { expect, test } from './kit';

/** A drawn face with a spot on its cheek: ellipses by centre, radii and colour, measured in half heads. */
const FACE = [
  [0, 2.55, 1.5, 1.1, '#3c5082'],
  [0, 1.15, 0.38, 0.6, '#cd9b7d'],
  [0, -0.18, 0.93, 1.12, '#3e2a1e'],
  [0, 0.1, 0.78, 1.02, '#e1af91'],
  ...[-0.32, 0.32].flatMap((eye) => [
    [eye, -0.28, 0.2, 0.045, '#463023'],
    [eye, -0.05, 0.17, 0.085, '#ffffff'],
    [eye, -0.05, 0.075, 0.08, '#2d1e14'],
  ]),
  [0, 0.46, 0.14, 0.06, '#b4785f'],
  [0, 0.72, 0.28, 0.075, '#af4646'],
  [-0.42, 0.4, 0.025, 0.025, '#cd9b7d'],
];

test('"Smooth skin" takes spots away and leaves the eyes, as one step', async ({ editor, page }) => {
  await editor.open('image');
  // begin calls the editor's own functions, so the page must have them before the first call.
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imStartDoc')).toBe(true);
  /** One that lies on its side is turned back on the page. */
  const begin = (ellipses: unknown, onSide = false) =>
    page.evaluate(`(async () => {
      const { imStartDoc, IM, IMB, imAll } = __velmoranImage;
      await imStartDoc(800, 800, 'Face');
      const cv = Object.assign(document.createElement('canvas'), { width: 800, height: 800 });
      const context = cv.getContext('2d');
      context.fillStyle = '#969696';
      context.fillRect(0, 0, 800, 800);
      if (${onSide}) context.setTransform(0, 1, -1, 0, 800, 0);
      for (const [x, y, across, down, colour] of ${JSON.stringify(ellipses)}) {
        context.fillStyle = colour;
        context.beginPath();
        context.ellipse(400 + 200 * x, 330 + 200 * y, 200 * across, 200 * down, 0, 0, 7);
        context.fill();
      }
      context.resetTransform();
      IMB.set('face', { cv, w: 800, h: 800, blob: null });
      IM.doc.layers.push({ id: 'l1', type: 'image', name: 'Face', x: 0, y: 0, w: 800, h: 800, rot: ${onSide ? 270 : 0}, src: 'face' });
      IM.sel = ['l1'];
      imAll();
    })()`);
  /** The spot, the skin beside it, and the white of an eye. */
  const lights = (onSide = false) =>
    page.evaluate<number[]>(`(() => {
      const context = __velmoranImage.IMB.get(__velmoranImage.IM.doc.layers[0].src).cv.getContext('2d');
      return [[316, 410], [316, 440], [312, 320]].map(([x, y]) => context.getImageData(...(${onSide} ? [799 - y, x] : [x, y]), 1, 1).data[1]);
    })()`);
  const smooth = page.getByRole('button', { name: 'Smooth skin' });

  // With 200 pixels to a half head from (400, 330), the spot at −0.42, 0.4 is centred on (316,
  // 410), the first point that lights reads.
  await begin(FACE);
  const [spot, skin, eye] = (await lights()) as [number, number, number];
  await smooth.click();
  await expect(editor.toast()).toContainText('Skin smoothed.');
  const [paler, same, white] = (await lights()) as [number, number, number];
  // Green is 175 in the skin and 155 in the spot, 20 apart; afterwards less than half of the
  // measured difference may be left, so under 10.
  expect(skin - spot).toBeGreaterThan(15);
  expect(same - paler).toBeLessThan((skin - spot) / 2);
  expect(Math.abs(white - eye)).toBeLessThan(6);
  await page.keyboard.press('Control+z');
  expect(await lights()).toEqual([spot, skin, eye]);

  // Turned, a point (x, y) is drawn at (800 − y, x), so the spot is read at pixel (389, 316).
  await begin(FACE, true);
  expect(await lights(true)).toEqual([spot, skin, eye]);
  await smooth.click();
  await expect.poll(async () => skin - (await lights(true))[0]!).toBeLessThan((skin - spot) / 2);

  // Cheek to cheek, with a spot on each of the two cheeks.
  const face = (side: 1 | -1) =>
    FACE.map(([x, y, ...size]) => [
      side * (0.55 + 0.75 * Number(x)),
      0.75 * Number(y),
      ...size.map((one) => (typeof one === 'number' ? 0.75 * one : one)),
    ]);
  await begin([...face(-1), ...face(1)]);
  const spots = () =>
    page.evaluate<number[]>(`(() => {
      const context = __velmoranImage.IMB.get(__velmoranImage.IM.doc.layers[0].src).cv.getContext('2d');
      return [353, 447].map((x) => context.getImageData(x, 390, 1, 1).data[1]);
    })()`);
  await smooth.click();
  // At three quarters of the size the spots are at x = 400 ± 47 and y = 390; the darker one
  // counts, and it must rise from 155 to above 163.
  await expect.poll(async () => Math.min(...(await spots()))).toBeGreaterThan(163);

  // Without ellipses only the grey ground is left.
  await begin([]);
  await smooth.click();
  await expect(editor.toast()).toHaveText("Couldn't find a face in this photo.");
});
