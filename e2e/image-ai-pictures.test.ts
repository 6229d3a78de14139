/*
 * Drives the image editor in a browser while the test itself plays the AI service. Routes under
 * /api/ai/ note the body or name of a request and answer with a picture made by sharp, or with an
 * error status, so a test can check both what was asked and what became of the answer. The outcome
 * is read back through __velmoranImage: the layers, the number of undo steps and the colours of
 * the exported page. Playwright tries the newest matching route first, so a later page.route takes
 * over from an earlier one.
 */
import type { Page, Route } from '@playwright/test';
import sharp from 'sharp';
import type { DesignLayer, ImageEditorState } from '../src/image/core';
import { type Editor, expect, media, test } from './kit';
import { brightSubject, evenObjects, serveModel } from './kit/models';

/**
 * Only a type: the object itself lives in the browser page, so it can be used inside callbacks
 * given to page.evaluate and nowhere else. Values from the test have to be handed over as the
 * second argument.
 */
declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name: string, bg: string): Promise<boolean>;
  imExportCanvas(page: object): Promise<HTMLCanvasElement>;
  imAddShape(kind: string): void;
  imAll(): void;
  imSetSel(mask: HTMLCanvasElement): void;
  imShapeMask(kind: string, points: [number, number][]): HTMLCanvasElement;
  imUndo(): void;
};

/**
 * The body of a request, cast without a check. Image and mask are bare base64, as pixels decodes
 * them; a request that only describes a picture carries neither.
 */
interface Asked {
  prompt: string;
  image: string;
  mask: string;
  w: number;
  h: number;
}

const askedBy = (route: Route) => route.request().postDataJSON() as Asked;
const picture = (body: Buffer) => ({ contentType: 'image/png', body });
/**
 * Without alpha a pixel takes three bytes, which the loop in paintGreen and the index into the
 * mask further down rely on.
 */
const pixels = (text: string) =>
  sharp(Buffer.from(text, 'base64')).removeAlpha().raw().toBuffer({ resolveWithObject: true });

/** A model that paints everything magenta green and makes all a tenth darker, and notes what it was asked. */
async function paintGreen(page: Page): Promise<Asked[]> {
  const asked: Asked[] = [];
  await page.route('**/api/ai/edit', async (route) => {
    const given = askedBy(route);
    asked.push(given);
    const { data, info } = await pixels(given.image);
    for (let at = 0; at < data.length; at += 3) {
      // Only pure magenta counts as the marked area; a pixel one level off stays as it is.
      if (data[at] === 255 && data[at + 1] === 0 && data[at + 2] === 255) data.set([0, 160, 0], at);
    }
    const { width, height } = info;
    // The answer has exactly the size that was asked for, stretched if the shape differs.
    // Darkening comes last, so the green of 160 arrives as 144 and a grey of 128 as about 115.
    const made = sharp(data, { raw: { width, height, channels: 3 } }).resize(given.w, given.h, { fit: 'fill' });
    await route.fulfill(picture(await made.linear(0.9, 0).png().toBuffer()));
  });
  return asked;
}

async function begin(editor: Editor, page: Page, w = 1000): Promise<void> {
  await editor.open('image');
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imGenFill')).toBe(true);
  // #808080 is 128 in each channel, the GREY that later checks compare with exactly.
  await page.evaluate((side) => __velmoranImage.imStartDoc(side, 1000, 'Test', '#808080'), w);
}

/**
 * What comes back is a serialised copy, so changing it doesn't touch the design; a test that wants
 * to change a layer does so inside the page.
 */
const layers = (page: Page) => page.evaluate(() => __velmoranImage.IM.doc!.layers as DesignLayer[]);
const steps = (page: Page) => page.evaluate(() => __velmoranImage.IM.undo.length);
const colours = (page: Page, ...places: [x: number, y: number][]) =>
  page.evaluate(async (points) => {
    const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc!);
    const context = canvas.getContext('2d')!;
    return points.map(([x, y]) => [...context.getImageData(x, y, 1, 1).data].slice(0, 3));
  }, places);
const GREY = [128, 128, 128];
/**
 * Wide enough for a green of 144 as well as 160, while GREY fails on red and blue.
 */
const isGreen = ([r, g, b]: number[]) => g! > 100 && r! < 60 && b! < 60;

test('pictures are made from a description, and every refusal is told in its own words', async ({
  editor,
  page,
}) => {
  editor.expectError(/status of 4/);
  await begin(editor, page);
  await page.locator('[data-p=photos]').click();
  await page.locator('#imAiGo').click();
  await expect(editor.toast()).toHaveText('Describe the picture you want first.');

  const sent: Asked[] = [];
  // The handler looks at this for each request, so setting it later changes the next answer
  // without a new route.
  let refusal: { status: number; json: object } | null = null;
  const made = sharp({ create: { width: 768, height: 1360, channels: 3, background: '#00a000' } });
  await page.route('**/api/ai/image', async (route) => {
    sent.push(askedBy(route));
    await route.fulfill(refusal ?? picture(await made.png().toBuffer()));
  });
  await page.getByRole('button', { name: 'Neon' }).click();
  await page.getByRole('button', { name: 'Story' }).click();
  await page.locator('#imAiQ').fill('a cat. On a roof');
  await page.keyboard.press('Enter');
  await page.getByTitle('Add to the design').click();
  // The picture came 1360 pixels high and takes 800 of the page's 1000. Its layer is named after
  // the typed words alone, without the style.
  await expect
    .poll(() => layers(page))
    .toMatchObject([{ name: 'AI: a cat. On a roof', type: 'image', h: 800 }]);
  // The whole list is compared, so a second request, or an image or mask in the body, would fail
  // here. The style is put after the description.
  expect(sent).toEqual([{ prompt: 'a cat. On a roof, neon glow, dark background, vibrant', w: 768, h: 1360 }]);

  refusal = { status: 403, json: { error: 'daily' } };
  await page.locator('#imAiGo').click();
  await expect(editor.toast()).toHaveText(
    'The free AI images for today have run out. They come back tomorrow.',
  );
  // After a refusal the button must have its label back, ready for another try.
  await expect(page.locator('#imAiGo')).toHaveText('Create image');
});

test('selected pixels are painted anew on a layer of their own, as often as one likes', async ({
  editor,
  page,
}) => {
  editor.expectError(/status of/);
  const asked = await paintGreen(page);
  await begin(editor, page);
  await page.evaluate(() => {
    __velmoranImage.imSetSel(
      __velmoranImage.imShapeMask('rect', [
        [0, 400],
        [200, 600],
      ]),
    );
  });
  await page.keyboard.press('m');
  await page.locator('#imGenQ').fill('a tree');
  await page.keyboard.press('Enter');
  await expect(editor.toast()).toHaveText('Done. It is on its own layer, so you can move it or try again.');
  // The layer checked next is the selection with 90 pixels more on each side: 400 - 90 = 310 at
  // the top, 200 + 2 × 90 = 380 in height. On the left there is no room, so the width is 200 + 90
  // = 290.
  expect(asked[0]!.prompt).toContain('Replace the magenta area with a tree.');
  // The part around the selection ends at the page's edge.
  expect(await layers(page)).toMatchObject([
    { name: 'AI: a tree', type: 'raster', x: 0, y: 310, w: 290, h: 380 },
  ]);
  // Both places lie within the new layer, which reaches to x = 290, but the selection ends at 200.
  // So the second must show the page unchanged.
  const [inside, outside] = await colours(page, [100, 500], [250, 500]);
  expect(outside).toEqual(GREY);
  // As bright as its surroundings.
  expect(Math.abs(inside![1]! - 160)).toBeLessThan(4);
  expect(await steps(page)).toBe(1);

  await page.locator('#toastAct').click();
  // Trying again adds an undo step but no second layer: the new picture takes the place of the one
  // before.
  await expect.poll(() => steps(page)).toBe(2);
  expect(await layers(page)).toHaveLength(1);

  // What is refused because it was too much isn't asked again in another way; anything else is.
  const filled: Asked[] = [];
  await page.route('**/api/ai/fill', async (route) => {
    filled.push(askedBy(route));
    await route.fulfill({ status: 502, json: { error: 'failed' } });
  });
  // This route is newer than the one from paintGreen and answers instead of it.
  await page.route('**/api/ai/edit', (route) => route.fulfill({ status: 429, json: { error: 'limit' } }));
  await page.locator('#imGenGo').click();
  await expect(editor.toast()).toHaveText(
    'You have made a lot of AI images this hour. Try again in a little while.',
  );
  expect(filled).toHaveLength(0);
  // With this failure the editor goes on to /api/ai/fill, which fails here too, so the message
  // comes after both attempts.
  await page.route('**/api/ai/edit', (route) => route.fulfill({ status: 500, body: 'broken' }));
  await page.locator('#imGenGo').click();
  await expect(editor.toast()).toHaveText("The AI couldn't make that one. Try again or change the words.");
  const { data, info } = await pixels(filled[0]!.mask);
  expect([info.width, info.height]).toEqual([512, 512]);
  // Turns a place in the 290 × 380 cutout into an index into the 512 × 512 mask, which is
  // stretched to a square. For (100, 190) that is column 177, row 256; on the page it is (100,
  // 500), inside the selection, so the mask is white there.
  const at = (x: number, y: number) =>
    data[3 * (Math.round((y * 512) / 380) * 512 + Math.round((x * 512) / 290))];
  expect([at(100, 190), at(250, 190)]).toEqual([255, 0]);
  // Neither failure may leave an undo step behind.
  expect(await steps(page)).toBe(2);

  // One step for the second picture and one for the first, after which the page is empty again.
  await page.evaluate(() => __velmoranImage.imUndo());
  await page.evaluate(() => __velmoranImage.imUndo());
  expect(await layers(page)).toHaveLength(0);
});

test('a page grows, and only what is new is painted', async ({ editor, page }) => {
  const asked = await paintGreen(page);
  await begin(editor, page);
  await page.evaluate(() => {
    __velmoranImage.imAddShape('rect');
    const [shape] = __velmoranImage.IM.doc!.layers;
    // White at half opacity over 128 gives about 192. If the shape were also painted into the new
    // background, it would come out near 223, which the comparison with the earlier colour
    // catches.
    Object.assign(shape!, { x: 400, y: 400, w: 200, h: 200, fill: '#ffffff', opacity: 0.5 });
    __velmoranImage.IM.sel = [];
    __velmoranImage.imAll();
  });
  await page.locator('#imRight').getByText('Square').click();
  await expect(editor.toast()).toHaveText('The page already has that shape. Try another one.');
  // The refusal has to come before any request is sent.
  expect(asked).toHaveLength(0);

  const before = await colours(page, [500, 500]);
  await page.getByRole('button', { name: '16:9', exact: true }).click();
  await expect(editor.toast()).toHaveText(
    'Expanded to 1778 × 1000. The new area is its own layer at the bottom.',
  );
  // The model is asked for a square although the page becomes 1778 × 1000, so its answer has to be
  // fitted to the page again.
  expect(asked[0]).toMatchObject({ w: 1536, h: 1536 });
  expect(await layers(page)).toMatchObject([
    { name: 'AI expanded background', type: 'raster', x: 0, y: 0, w: 1778, h: 1000 },
    { x: 789, y: 400 },
  ]);
  // The page gains 778 pixels, 389 on each side, so the old one now spans 389 to 1389. The first
  // two places are new ground, 391 is just inside the old edge and must be exactly grey, and 889
  // is the old 500 in the middle of the shape.
  const [left, right, edge, shape] = await colours(page, [100, 500], [1700, 500], [391, 500], [889, 500]);
  expect([isGreen(left!), isGreen(right!), edge]).toEqual([true, true, GREY]);
  // What is half transparent must not lie there twice.
  expect(shape).toEqual(before[0]);
  // Where the shape was, nothing of it is left behind.
  await page.evaluate(() => {
    // The shape is the topmost layer, so taking off the last one bares the expanded background.
    __velmoranImage.IM.doc!.layers.pop();
  });
  expect(await colours(page, [889, 500])).toEqual([GREY]);
});

/** A grey photo: brighter above than below. */
const photo = () =>
  media(
    'sky.png',
    "-f lavfi -i color=black:s=400x300,format=gray,geq=lum='if(lt(Y,150),200,60)',format=rgb24 -frames:v 1",
  );

async function openPhoto(editor: Editor, page: Page): Promise<void> {
  await editor.open('image');
  await editor.pick(() => page.locator('#imOpenB').click(), photo());
  await expect(page.locator('[data-ai=sky]')).toBeVisible();
}

async function makeBlue(page: Page): Promise<Asked[]> {
  const asked: Asked[] = [];
  // The same flat blue goes out whatever size was asked for, so fitting it is left to the editor.
  const made = sharp({ create: { width: 300, height: 200, channels: 3, background: '#0000ff' } });
  await page.route('**/api/ai/image', async (route) => {
    asked.push(askedBy(route));
    await route.fulfill(picture(await made.png().toBuffer()));
  });
  return asked;
}
const BLUE = [0, 0, 255];

test('a photo gets another sky, or another background', async ({ editor, page }) => {
  editor.expectError(/status of/);
  const asked = await makeBlue(page);
  // With no model to serve, finding the sky fails first, and no picture may be asked for in vain.
  await serveModel(page, 'https://huggingface.co/', {});
  await openPhoto(editor, page);
  await page.locator('[data-ai=sky]').click();
  await page.getByRole('button', { name: 'Sunset' }).click();
  await expect(editor.toast()).toHaveText(
    "Couldn't load the object finder. Check your connection and try again.",
  );
  expect(asked).toHaveLength(0);

  await serveModel(page, 'https://huggingface.co/', evenObjects());
  // What lies over the photo doesn't hide its sky.
  await page.evaluate(() => {
    const { IM, imAddShape, imAll } = __velmoranImage;
    const [photo] = IM.sel;
    imAddShape('rect');
    Object.assign(IM.doc!.layers[1]!, { x: 150, y: 0, w: 100, h: 30, fill: '#ff0000', name: 'Title' });
    // The photo has to be the selected layer again, since the AI buttons are meant to work on it
    // and not on the title.
    IM.sel = [photo!];
    imAll();
  });
  await page.locator('[data-ai=sky]').click();
  await page.getByRole('button', { name: 'Sunset' }).click();
  await expect(editor.toast()).toHaveText('New sky added on its own layer. Paint its mask to fix any edge.');
  expect(asked[0]!.prompt).toMatch(/^golden sunset sky .*, wide landscape, high quality$/);
  // The new sky belongs directly above the photo and below the title, not simply on top.
  expect((await layers(page)).map(({ name }) => name)).toEqual(['sky', 'New sky', 'Title']);
  expect(await colours(page, [200, 50], [100, 0], [200, 250])).toEqual([BLUE, BLUE, [60, 60, 60]]);
  // One step for the title and one for the sky. The button in the toast takes back the sky, the
  // undo after it the title.
  expect(await steps(page)).toBe(2);
  await page.locator('#toastAct').click();
  expect(await layers(page)).toHaveLength(2);
  await page.evaluate(() => __velmoranImage.imUndo());

  // A photo that stood on its head has its sky at the top as well.
  await page.evaluate(() => {
    Object.assign(__velmoranImage.IM.doc!.layers[0]!, { rot: 180 });
    __velmoranImage.imAll();
  });
  await page.mouse.click(730, 400);
  await page.locator('[data-ai=sky]').click();
  await page.getByRole('button', { name: 'Sunset' }).click();
  await expect.poll(() => layers(page)).toMatchObject([{ rot: 180 }, { rot: 0 }]);
  // Upside down, the dark half is at the top and is replaced, while the bright half now lies below
  // and stays at 200.
  expect(await colours(page, [200, 50], [200, 250])).toEqual([BLUE, [200, 200, 200]]);
  await page.evaluate(() => {
    __velmoranImage.imUndo();
    // The turn was written straight into the layer, so it is also taken back by hand once the sky
    // is undone.
    Object.assign(__velmoranImage.IM.doc!.layers[0]!, { rot: 0 });
    __velmoranImage.imAll();
  });

  await serveModel(page, '/models/pictures/', { 'isnet-general-use.onnx': brightSubject() });
  await page.mouse.click(730, 400);
  const behind = async () => {
    await page.locator('[data-ai=bgnew]').click();
    await page.locator('#ippQ').fill('a lake');
    await page.keyboard.press('Enter');
  };
  await page.route('**/api/ai/image', (route) => route.fulfill({ status: 500, json: {} }));
  await behind();
  await expect(editor.toast()).toHaveText("The AI couldn't make that one. Try again or change the words.");
  // Without a new background, it keeps its own.
  expect((await layers(page))[0]!.mask ?? null).toBeNull();

  await makeBlue(page);
  // While it paints, nobody may take back the half that is done.
  let offersUndo = true;
  await page.route('**/api/ai/image', async (route) => {
    offersUndo = await page.locator('#toastAct').isVisible();
    // Hands the request on to the route registered before, the one from makeBlue, which paints the
    // answer.
    await route.fallback();
  });
  await behind();
  await expect(editor.toast()).toHaveText('New background added below your photo.');
  expect(offersUndo).toBe(false);
  expect((await layers(page)).map(({ name }) => name)).toEqual(['AI background', 'sky']);
  // The lower half of the photo was a grey of 60, so a high blue means it was cut away and the
  // background shows through.
  expect((await colours(page, [200, 290]))[0]![2]).toBeGreaterThan(200);
  // Cutting the photo out was part of it.
  await page.locator('#toastAct').click();
  // One click has to remove the new layer and the photo's mask together.
  expect((await layers(page)).map(({ name, mask }) => [name, mask ?? null])).toEqual([['sky', null]]);
});

test('an old photo gets colours and keeps its own light', async ({ editor, page }) => {
  editor.expectError(/status of/);
  const asked: string[] = [];
  await page.route(/\/api\/ai\/\w+$/, async (route) => {
    const [service] = route.request().url().split('/').slice(-1);
    asked.push(service!);
    // Whatever service isn't recolor fails, so the list of names shows the order in which they are
    // tried.
    if (service !== 'recolor') {
      await route.fulfill({ status: 500, json: {} });
      return;
    }
    const made = sharp({
      create: { width: 64, height: 64, channels: 3, background: { r: 140, g: 100, b: 60 } },
    });
    await route.fulfill(picture(await made.png().toBuffer()));
  });
  await editor.open('home', '?tool=colorize');
  await editor.pick(() => page.getByRole('button', { name: 'Choose a photo' }).click(), photo());
  await expect(editor.toast()).toHaveText('Colour added. Adjust warmth or saturation on the right to taste.');
  expect(asked).toEqual(['edit', 'recolor']);
  // The answer's brightness is 107.4: what its colours differ from that, and a tenth more, is added to the photo's.
  expect(await colours(page, [200, 50], [200, 250])).toEqual([
    [236, 192, 148],
    [96, 52, 8],
  ]);
});
