/*
 * Checks that designs survive the way into and out of Photoshop and SVG files. Input files are
 * built in memory, opened through the editor's own button, and judged by the message shown, by the
 * layers in the live document and by pixels of the page as the editor would export it. For the way
 * out, a fixed design is exported, drawn or opened again, and compared with the earlier picture
 * value by value. Most steps run inside the page, so each test has to wait for a message or a
 * layer count before it reads the state.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { type Layer, type PixelData, type Psd, writePsdBuffer } from 'ag-psd';
import sharp from 'sharp';
import type { ImageEditorState, PixelLayer, ShapeLayer, TextLayer } from '../src/image/core';
import { type Editor, expect, pictureAt, test } from './kit';

/**
 * `IMB` holds the binary files by id, apart from the layers, which refer to them by that id.
 */
declare const __velmoranImage: {
  IM: ImageEditorState;
  IMB: Map<string, { blob: Blob | null }>;
  imStartDoc(w: number, h: number, name?: string, bg?: string | null): Promise<boolean>;
  imAddShape(kind: string): ShapeLayer;
  imAddText(options: Partial<TextLayer>): TextLayer;
  imLayoutText(layer: TextLayer): void;
  imExportCanvas(doc: object): Promise<HTMLCanvasElement>;
  imSaveNow(): Promise<boolean>;
};

type Colour = readonly [r: number, g: number, b: number, a?: number];

/**
 * Four bytes to a pixel in the order red, green, blue, alpha; a colour without alpha becomes
 * opaque.
 */
function filled(width: number, height: number, [r, g, b, a = 255]: Colour): PixelData {
  const data = new Uint8ClampedArray(4 * width * height);
  for (let i = 0; i < data.length; i += 4) data.set([r, g, b, a], i);
  return { width, height, data };
}

/**
 * The page is 200 × 100 unless `psd` says otherwise, as it is spread last. `noBackground` keeps an
 * opaque bottom layer an ordinary layer instead of Photoshop's background. The empty media type
 * leaves only the name and the bytes to tell what the file is.
 */
const psdFile = (name: string, psd: Omit<Psd, 'width' | 'height'> & Partial<Psd>) => ({
  name,
  mimeType: '',
  buffer: writePsdBuffer({ width: 200, height: 100, ...psd }, { noBackground: true }),
});

/** The id of a file inside. */
const PLACED = '20953ddb-9391-11ec-b4f1-c15674f50bc4';

const RED: Colour = [255, 0, 0];
const BLUE: Colour = [0, 0, 255];
const GREEN: Colour = [0, 255, 0];

/**
 * Gives an empty list while no document is open, so it can be polled right after a reload.
 */
const layers = (page: Page) => page.evaluate(() => __velmoranImage.IM?.doc?.layers ?? []);
/**
 * Works only where `#imOpenB` can be clicked, so a test with a design open presses `#imBack`
 * first.
 */
const openFile = (editor: Editor, page: Page, file: ReturnType<typeof psdFile>) =>
  editor.pick(() => page.locator('#imOpenB').click(), file);

/** Colours of the page at some points, as files of it have them. */
const colours = (page: Page, points: [x: number, y: number][]) =>
  page.evaluate(async (at) => {
    const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
    const context = canvas.getContext('2d')!;
    return at.map(([x, y]) => [...context.getImageData(x, y, 1, 1).data].join());
  }, points);

test('a Photoshop file opens with its layers, masks, styles and texts', async ({ editor, page }) => {
  // The picture spans x from 20 to 80, and the text's origin is at its lower left corner, 60 + 14
  // = 74. The font name decides whether the layer can become text or has to stay a picture.
  const text = (font: string): Layer => ({
    name: font,
    left: 20,
    top: 60,
    imageData: filled(60, 14, [0, 0, 0]),
    text: {
      text: 'Hello',
      transform: [1, 0, 0, 1, 20, 74],
      style: { font: { name: font }, fontSize: 20, fillColor: { r: 0, g: 128, b: 0 } },
    },
  });
  // White shows and `defaultColor` 0 hides what lies outside the rectangle, so only x below 100 is
  // let through.
  const half = { left: 0, top: 0, defaultColor: 0, imageData: filled(100, 100, [255, 255, 255]) };
  const file = psdFile('poster.psd', {
    linkedFiles: [{ id: PLACED, name: 'inside.psb', data: new Uint8Array([1, 2, 3]) }],
    children: [
      { name: 'Ground', imageData: filled(200, 100, RED) },
      // Its group shows the left half only.
      { name: 'Half', mask: half, children: [{ name: 'Inside', imageData: filled(200, 20, BLUE) }] },
      { name: 'Base', left: 150, top: 50, imageData: filled(20, 20, BLUE), opacity: 0.5 },
      { name: 'Clipped', left: 140, top: 40, imageData: filled(60, 60, GREEN), clipping: true },
      {
        name: 'Pair',
        opacity: 0.5,
        children: [
          text('Inter-Bold'),
          {
            ...text('Nowhere-Regular'),
            hidden: true,
            effects: { stroke: [{ enabled: true, size: { units: 'Pixels', value: 3 } }] },
          },
        ],
      },
      {
        name: 'Placed',
        left: 190,
        imageData: filled(5, 5, GREEN),
        placedLayer: { id: PLACED, type: 'raster', width: 5, height: 5, transform: [0, 0, 5, 0, 5, 5, 0, 5] },
      },
      { name: 'Less', adjustment: { type: 'posterize', levels: 4 } },
      { name: 'Negative', adjustment: { type: 'invert' }, mask: half },
    ],
  });
  await editor.open('image');
  await openFile(editor, page, file);
  await expect(editor.toast()).toHaveText(
    "Opened 8 layers. 1 adjustment layer kept. 1 adjustment couldn't be kept. 1 text layer is editable. 1 uses a font Velmoran doesn't have, so it comes in as pictures. Upload the font in Elements to edit it.",
  );
  // Ten named leaves and groups shrink to eight layers: `Half` and `Pair` are groups and give none
  // of their own, and `Less` is the adjustment that can't be kept.
  const made = await layers(page);
  expect(made.map(({ name }) => name)).toEqual([
    ...['Ground', 'Inside', 'Base', 'Clipped', 'Inter-Bold', 'Nowhere-Regular (text as picture)'],
    ...['Placed (smart object)', 'Negative'],
  ]);
  const [, inside, , , hello, nowhere, placed] = made;
  expect(hello).toMatchObject({ type: 'text', text: 'Hello', font: 'Inter', weight: 700, color: '#008000' });
  // The group's opacity of 0.5 has passed to its text, which had none of its own.
  expect(hello!.opacity).toBe(0.5);
  // The letters lie where their picture was.
  expect(Math.abs(hello!.x + hello!.w / 2 - 50)).toBeLessThan(2);
  // Even as a picture the layer keeps its hidden state and its stroke of 3 pixels as an editable
  // effect.
  expect(nowhere).toMatchObject({ type: 'image', hidden: true, fx: { stroke: { on: true, w: 3 } } });
  // The two texts of `Pair` share one group id, while the only child of `Half` gets none.
  expect([hello!.group === nowhere!.group, Boolean(hello!.group), inside!.group]).toEqual([
    true,
    true,
    undefined,
  ]);
  const shown: [number, number][] = [
    [5, 5],
    [150, 5],
    [145, 45],
    [160, 60],
    [5, 90],
  ];
  // The left half is turned into its negative.
  expect(await colours(page, shown)).toEqual([
    ...['255,255,0,255', '255,0,0,255', '255,0,0,255', '0,255,0,255', '0,255,255,255'],
  ]);

  // Saved explicitly, so that the reload finds the layers and the embedded file in storage.
  await page.evaluate(() => __velmoranImage.imSaveNow());
  await editor.reload();
  await expect.poll(() => layers(page)).toHaveLength(8);
  // `placed` was read before the reload; its id must still lead to the same three bytes
  // afterwards.
  const { smart } = placed as PixelLayer;
  const kept = await page.evaluate(async (id) => {
    const file = __velmoranImage.IMB.get(id)!.blob!;
    return [...new Uint8Array(await file.arrayBuffer())];
  }, smart!.id);
  expect([smart!.name, ...kept]).toEqual(['inside.psb', 1, 2, 3]);
});

test('Photoshop files show the colours of their profile', async ({ editor, page }) => {
  // One red pixel is written with the P3 profile merely to get that profile's bytes, which
  // `metadata` returns as `icc`.
  const red = sharp({ create: { width: 1, height: 1, channels: 3, background: '#ff0000' } });
  const { icc } = await sharp(await red.withIccProfile('p3').png().toBuffer()).metadata();
  const imageResources = { iccProfile: icc };
  // Red, as that profile writes it.
  const imageData = filled(200, 100, [234, 51, 34]);
  await editor.open('image');
  // The first file has a flat picture and no layers, the second the same pixels in a layer, so
  // both ways of reading colours are covered.
  for (const pixels of [{ imageData }, { children: [{ name: 'Red', imageData }] }]) {
    await openFile(editor, page, psdFile('red.psd', { imageResources, ...pixels }));
    await expect(editor.toast()).toHaveText('Opened 1 layer.');
    const [[r, g, b]] = (await colours(page, [[100, 50]])).map((colour) => colour.split(',').map(Number));
    // True red gives 255 - 0 - 0 = 255. Unconverted values would give 234 - 51 - 34 = 149 and
    // fail.
    expect(r! - g! - b!).toBeGreaterThan(245);
    await page.locator('#imBack').click();
    // Both rounds expect the same message; without emptying the toast, the second would be content
    // with the first one's text.
    await editor.toast().evaluate((toast) => toast.replaceChildren());
  }
});

test('a Photoshop file that can’t be opened leaves the design as it is', async ({ editor, page }) => {
  await editor.open('image');
  await openFile(editor, page, psdFile('flat.psd', { imageData: filled(200, 100, BLUE) }));
  await expect(editor.toast()).toHaveText('Opened 1 layer.');
  expect(await colours(page, [[100, 50]])).toEqual(['0,0,255,255']);
  // Kept for the last line, which demands that two failed openings have left these very layers in
  // place.
  const opened = await layers(page);
  await page.locator('#imBack').click();
  // Has the right signature but ends within the header.
  const broken = { name: 'broken.psd', mimeType: '', buffer: Buffer.from('8BPS, but no more') };
  await openFile(editor, page, broken);
  await expect(editor.toast()).toContainText("Couldn't read that Photoshop file.");
  // A few bytes that claim to be a wall.
  const huge = psdFile('huge.psd', { children: [{ name: 'a', imageData: filled(2, 2, RED) }] });
  // The header has 4 bytes of signature, 2 of version, 6 reserved and 2 for the channel count, so
  // the height is at byte 14 and the width at 18. Only these numbers change; the pixel data stays
  // tiny, and the refusal has to come from the claimed size.
  huge.buffer.writeUInt32BE(30_000, 14);
  huge.buffer.writeUInt32BE(30_000, 18);
  await openFile(editor, page, huge);
  await expect(editor.toast()).toHaveText('“huge.psd” is larger than this browser can edit.');
  expect(await layers(page)).toEqual(opened);
});

/**
 * Makes one page with three texts and four shapes that between them use turning, mirroring,
 * gradients, shadows, a stroke, a blend mode, opacity and a group. Both export tests share it, and
 * their expected counts and positions depend on its layers and their order, so a change here means
 * changing those too.
 */
async function design(editor: Editor, page: Page): Promise<void> {
  await editor.open('image');
  await expect(page.locator('#imSizes')).toBeVisible();
  await page.evaluate(async () => {
    const { imStartDoc, imAddShape, imAddText, imLayoutText } = __velmoranImage;
    await imStartDoc(600, 400, 'Both', '#f5f0e6');
    const shape = (kind: string, fields: Partial<ShapeLayer>) => Object.assign(imAddShape(kind), fields);
    // The fields are assigned once more after adding, so they hold whatever `imAddText` has set,
    // and the layout comes last because it has to reckon with the final font, size and width.
    const text = (fields: Partial<TextLayer>) => imLayoutText(Object.assign(imAddText(fields), fields));
    const shadow = { x: 8, y: 12, b: 6, c: 'rgba(0,0,0,0.6)' };
    text({
      text: 'Heavier than it has <&>',
      font: 'Anton',
      weight: 800,
      size: 50,
      x: 20,
      y: 10,
      w: 300,
      align: 'left',
      ls: 2,
    });
    text({
      text: 'Turned',
      font: 'Montserrat',
      weight: 800,
      size: 50,
      x: 340,
      y: 40,
      w: 220,
      rot: 25,
      flipX: true,
      color: { a: '#ff0000', b: '#0000ff', ang: 30 },
      shadow,
    });
    text({
      text: 'Label',
      font: 'Inter',
      size: 30,
      x: 20,
      y: 180,
      w: 200,
      pad: 10,
      bgc: '#ff3b5c',
      color: '#ffffff',
      align: 'right',
    });
    shape('rect', {
      x: 260,
      y: 180,
      w: 120,
      h: 60,
      fill: { a: '#00ff00', b: '#ff00ff' },
      stroke: { w: 6, c: '#000000' },
      shadow,
    });
    // `round` and `star` share `g1`, and are the two grouped layers looked for when the Photoshop
    // file comes back.
    shape('round', { x: 420, y: 180, w: 120, h: 60, fill: '#3b82f6', rot: -20, opacity: 0.5, group: 'g1' });
    shape('star', { x: 20, y: 270, w: 100, h: 100, fill: '#ffd400', blend: 'multiply', group: 'g1' });
    shape('ellipse', { x: 160, y: 270, w: 150, h: 100, fill: { a: '#ffffff', b: '#000000', radial: true } });
  });
}

async function exportAs(editor: Editor, page: Page, type: string): Promise<string> {
  await page.locator('#imDl').click();
  await page.locator('#ieF').selectOption(type);
  return editor.saved(() => page.getByRole('dialog').getByRole('button', { name: 'Export' }).click());
}

test('an SVG file shows what the page shows, with its fonts', async ({ editor, page }) => {
  await design(editor, page);
  // Two graphics that use one name for different things.
  await page.evaluate(() => {
    // Both graphics call their gradient `a`. Put into one SVG without telling them apart, the
    // second would be painted with the first one's red. `currentColor` has to follow the layer's
    // `color`, and the `1em` size must give way to the layer's box.
    const graphic = (x: number, from: string) => {
      const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="1em" height="1em" viewBox="0 0 20 10"><linearGradient id="a"><stop stop-color="${from}"/><stop offset="1" stop-color="#fff"/></linearGradient><path fill="url(#a)" d="M0 0h20v10z"/><path fill="currentColor" d="M0 5h5v5H0z"/></svg>`;
      const box = { x, y: 330, w: 90, h: 60, rot: 10, flipX: true };
      return { id: `g${x}`, type: 'svg' as const, name: 'Graphic', svg, color: '#008000', ...box };
    };
    __velmoranImage.IM.doc!.layers.push(graphic(330, '#ff0000'), graphic(450, '#0000ff'));
  });
  const svg = readFileSync(await exportAs(editor, page, 'svg'), 'utf8');
  // Each of the three texts stays text, and just one picture is allowed in the file.
  expect(svg.match(/<text /g)).toHaveLength(3);
  expect(svg.match(/<image /g)).toHaveLength(1);
  const difference = await page.evaluate(async (markup) => {
    const own = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
    const image = new Image();
    // An SVG shown as an image loads nothing from outside, so the letters match only if the fonts
    // are in the file itself.
    image.src = URL.createObjectURL(new Blob([markup], { type: 'image/svg+xml' }));
    await image.decode();
    const { width, height } = own;
    const pixels = (picture: CanvasImageSource) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height });
      const context = canvas.getContext('2d')!;
      context.drawImage(picture, 0, 0);
      return context.getImageData(0, 0, width, height).data;
    };
    const [a, b] = [pixels(own), pixels(image)];
    // Edges may be smoothed in another way; whatever has moved differs a lot.
    return a.filter((value, i) => Math.abs(value - b[i]!) > 60).length / a.length;
  }, svg);
  // The share is of single channel values: 600 × 400 × 4 = 960,000, so fewer than 960 may differ
  // by more than 60.
  expect(difference).toBeLessThan(0.001);
});

test('a design saved for Photoshop keeps its layers, also when it comes back', async ({ editor, page }) => {
  await design(editor, page);
  const file = await exportAs(editor, page, 'psd');
  // Another program sees the whole page.
  expect([...pictureAt(file, 0, 600, 400).subarray(0, 3)]).toEqual([0xf5, 0xf0, 0xe6]);
  // Drawn before leaving the design, as the picture to which the reopened file is compared.
  const before = await page.evaluate(async () =>
    (await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!)).toDataURL(),
  );
  await page.locator('#imBack').click();
  await editor.pick(() => page.locator('#imOpenB').click(), file);
  await expect(editor.toast()).toHaveText('Opened 9 layers. 3 text layers are editable.');
  const made = await layers(page);
  // Seven layers went out and nine come back. The first text is now at index 1, with a layer
  // beneath it, and the group is found at 6 and 7.
  expect(made.map(({ group }) => Boolean(group))).toEqual([...Array(6).fill(false), true, true, false]);
  expect(made[7]).toMatchObject({ blend: 'multiply', opacity: 1 });
  // The text was one line of words wrapped at a width of 300; the place of that wrap comes back as
  // a line break.
  expect(made[1]).toMatchObject({ text: 'Heavier than\nit has <&>', font: 'Anton', size: 50 });
  const moved = await page.evaluate(async (address) => {
    const image = new Image();
    image.src = address;
    await image.decode();
    const now = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
    const data = (picture: CanvasImageSource) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 600, height: 400 });
      const context = canvas.getContext('2d')!;
      context.drawImage(picture, 0, 0);
      // Without the text whose gradient becomes one colour.
      return [...context.getImageData(0, 0, 330, 400).data, ...context.getImageData(330, 160, 270, 240).data];
    };
    // The two areas leave out x from 330 on above y 160, where `Turned` stands. They hold 196,800
    // pixels, or 787,200 values, so the limit of 0.002 allows about 1,570 to differ.
    const [a, b] = [data(image), data(now)];
    return a.filter((value, i) => Math.abs(value - b[i]!) > 60).length / a.length;
  }, before);
  expect(moved).toBeLessThan(0.002);
});

test('a drawing with text of a web page in it is kept, and so is a very narrow picture', async ({
  editor,
  page,
}) => {
  // The HTML paragraph lies in the upper left quarter; blue fills the rest of the drawing.
  const diagram =
    '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="200"><rect width="400" height="200" fill="#0000ff"/>' +
    '<foreignObject width="200" height="100"><p xmlns="http://www.w3.org/1999/xhtml">Step 1</p></foreignObject></svg>';
  const narrow =
    '<svg xmlns="http://www.w3.org/2000/svg" width="30" height="8000"><path d="M0 0h30v8000H0z"/></svg>';
  const svg = (name: string, text: string) => ({ name, mimeType: 'image/svg+xml', buffer: Buffer.from(text) });
  await editor.open('image');
  await editor.pick(() => page.locator('#imOpenB').click(), svg('diagram.svg', diagram));
  await expect.poll(async () => (await layers(page)).length).toBe(1);
  await page.evaluate(() => __velmoranImage.imAddText({ text: 'Our plan' }));
  // The result is checked, as a drawing that can't be stored would otherwise show only after the
  // reload.
  expect(await page.evaluate(() => __velmoranImage.imSaveNow())).toBe(true);
  await editor.reload();
  await expect.poll(async () => (await layers(page)).length).toBe(2);
  const { w, h } = await page.evaluate(() => __velmoranImage.IM.doc!);
  // The page's size is asked of the document, and the point near its lower right corner is blue
  // only if the drawing itself has come back, not just its layer.
  await expect.poll(() => colours(page, [[w - 4, h - 4]])).toEqual(['0,0,255,255']);

  await page.locator('#imBack').click();
  await editor.pick(() => page.locator('#imOpenB').click(), svg('narrow.svg', narrow));
  await expect.poll(async () => (await layers(page)).length).toBe(1);
  // At 30 × 8000, a copy scaled to 100 pixels high would be just 0.375 pixels wide, so any size
  // derived from it is easily rounded to nothing. Saving must succeed all the same.
  expect(await page.evaluate(() => __velmoranImage.imSaveNow())).toBe(true);
});
