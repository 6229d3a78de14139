/*
 * Checks the panels of the image editor and how typing, dragging and fingers work together with
 * the page, on a desktop, a phone and a tablet. Most tests open an empty design with `begin`, act
 * through the visible controls, and then read the layers and undo steps from the global
 * `__velmoranImage`. Where a place on the page has to be hit, its pixels are multiplied by the
 * zoom and moved by the pan. Playwright's own touch support can only tap, so longer gestures are
 * sent through a devtools session.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { DesignLayer, ImageEditorState } from '../src/image/core';
import { type Editor, expect, media, test } from './kit';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name?: string): Promise<boolean>;
  imUndo(): void;
  imAll(): void;
  imAddShape(kind: string): unknown;
  imAddText(fields: { text: string }): unknown;
};

/**
 * Lets a test read a field by its name, without first narrowing the layer to a type that has it.
 */
type Fields = Partial<Record<string, unknown>>;

/** The layers of the page, bottom first, and how many steps can be undone. */
const design = (page: Page) =>
  page.evaluate(() => {
    const { doc, undo } = __velmoranImage.IM;
    const layers = doc!.layers as unknown as Fields[];
    return { names: layers.map(({ name }) => name), layers, steps: undo.length };
  });
/**
 * The last layer is the one drawn on top. The page has to have a layer, or reading a field of the
 * result fails.
 */
const top = async (page: Page) => (await design(page)).layers.at(-1)!;
const undo = (page: Page) => page.evaluate(() => __velmoranImage.imUndo());

/**
 * Starts a design only after the start screen is there, and returns once the name shows that the
 * design is open.
 */
async function begin(editor: Editor, page: Page, w = 1080, h = 1080): Promise<void> {
  await editor.open('image');
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imStartDoc')).toBe(true);
  await expect(page.locator('#imSizes')).toBeVisible();
  // The size goes over as one pair, because `evaluate` hands on a single argument.
  await page.evaluate((size) => __velmoranImage.imStartDoc(...size, 'Test'), [w, h] as const);
  await expect(page.locator('#imDocName')).toHaveText('Test');
}

/** Drags sideways over an element, in steps. */
async function drag(page: Page, selector: string, from: number, to: number): Promise<void> {
  const element = page.locator(selector);
  // The box is measured in the window, so the element must be scrolled into view before that.
  await element.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await element.boundingBox())!;
  await page.mouse.move(x + from * width, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + to * width, y + height / 2, { steps: 6 });
  await page.mouse.up();
}

test('each change in the panel is one step to undo, however long it takes', async ({ editor, page }) => {
  await begin(editor, page, 2160, 2160);
  await page.locator('[data-tx="0"]').click();
  expect(await top(page)).toMatchObject({ text: 'Add a heading', size: 192 });
  // Counts just the steps that `change` adds, so the checks do not depend on what came before.
  const steps = async (change: () => Promise<unknown>) => {
    const before = (await design(page)).steps;
    await change();
    return (await design(page)).steps - before;
  };
  expect(await steps(() => drag(page, '#im-ls', 0.15, 0.8))).toBe(1);
  expect((await top(page))['ls']).toBeGreaterThan(20);
  await undo(page);
  // A field that was never set may be missing after the undo, which counts as 0.
  expect((await top(page))['ls'] ?? 0).toBe(0);
  expect(await steps(() => drag(page, '#im-lh-o', 0.5, 3))).toBe(1);
  expect((await top(page))['lh']).toBeGreaterThan(1.2);
  expect(await steps(() => page.locator('[data-for=imTC][data-c="#ff3b5c"]').click())).toBe(1);
  expect((await top(page))['color']).toBe('#ff3b5c');
  expect(
    await steps(async () => {
      // Emptying the field and typing four letters change the text several times; moving on to
      // another field ends the edit, and all of it is one step.
      await page.locator('#imTxt').fill('');
      await page.locator('#imTxt').pressSequentially('Sale');
      await page.locator('[data-p=x]').click();
    }),
  ).toBe(1);
  expect(await top(page)).toMatchObject({ text: 'Sale', color: '#ff3b5c' });

  // A key that is held down is one step, too.
  expect(
    await steps(async () => {
      await page.locator('#im-opacity').focus();
      // Pressing a key again without letting it go counts as a repeat, as when it is held. Five
      // repeats take opacity from 1 to 0.95.
      for (let i = 0; i < 5; i++) await page.keyboard.down('ArrowLeft');
      await page.keyboard.up('ArrowLeft');
    }),
  ).toBe(1);
  expect((await top(page))['opacity']).toBeCloseTo(0.95);

  // What is no number changes nothing, and what is too small becomes the least.
  expect(
    await steps(() =>
      page
        .locator('#imSize')
        .fill('')
        .then(() => page.keyboard.press('Enter')),
    ),
  ).toBe(0);
  // The refused empty field shows the old size again.
  await expect(page.locator('#imSize')).toHaveValue('192');
  await page.locator('#imSize').fill('-20');
  await page.keyboard.press('Enter');
  expect((await top(page))['size']).toBe(4);

  // Horizons are straightened by less than a degree.
  await page.locator('[data-p=rot]').fill('0.4');
  await page.keyboard.press('Enter');
  // Rounding to whole degrees would turn this into 0.
  await expect(page.locator('[data-p=rot]')).toHaveValue('0.4');
});

test('layers are ordered by dragging, renamed, hidden, grouped, and scaled together', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  // Each shape lands on top of the last, so the order from the bottom is Square, Star, Heart.
  for (const kind of ['rect', 'star', 'heart']) await page.locator(`[data-sh=${kind}]`).click();
  await page.locator('#imTabs [data-p=layers]').click();
  const row = (name: string) => page.locator('.imlrow', { hasText: name });
  await row('Square').dragTo(row('Heart'));
  // Dropped on the topmost row, the square becomes the top layer.
  expect((await design(page)).names).toEqual(['Star', 'Heart', 'Square']);
  await row('Star').getByRole('button', { name: 'Star', exact: true }).dblclick();
  await page.locator('.modal input').fill('North');
  await page.keyboard.press('Enter');
  await row('Heart').getByRole('button', { name: 'Hide Heart' }).click();
  // An empty object matches any layer, so the last one is not checked here.
  expect((await design(page)).layers).toMatchObject([{ name: 'North' }, { hidden: true }, {}]);

  await row('North').click();
  await row('Square').click({ modifiers: ['Shift'] });
  await page.keyboard.press('Control+g');
  // A group's layers have to lie next to each other, so the heart, which was between them, moves
  // below.
  expect((await design(page)).names).toEqual(['Heart', 'North', 'Square']);
  await expect(page.locator('.imlgroup')).toContainText('2 layers');
  const before = await top(page);
  // Gives the lower right corner of the top layer in the window. The width serves as the height
  // too, as this layer is a square.
  const corner = await page.evaluate((layer) => {
    const { z, ox, oy } = __velmoranImage.IM;
    const { left, top: above } = document.querySelector('#imCanvas')!.getBoundingClientRect();
    const [x, y] = [layer['x'] as number, layer['y'] as number];
    const side = layer['w'] as number;
    return { x: left + ox + (x + side) * z, y: above + oy + (y + side) * z, side: side * z };
  }, before);
  await page.mouse.move(corner.x, corner.y);
  await page.mouse.down();
  // Going half a side inwards on both axes halves the square.
  await page.mouse.move(corner.x - corner.side / 2, corner.y - corner.side / 2, { steps: 4 });
  await page.mouse.up();
  const [, north, square] = (await design(page)).layers as unknown as DesignLayer[];
  expect(square!.w).toBeCloseTo((before['w'] as number) / 2, 0);
  // Both shapes were added at the same place and size, so scaled as one they still match.
  expect(north).toMatchObject({ x: square!.x, w: square!.w });
  await page.keyboard.press('Control+Shift+g');
  await expect(page.locator('.imlgroup')).toHaveCount(0);
});

test('free photos are searched and put on the page; looks and the frame change them', async ({
  editor,
  page,
}) => {
  const asked: string[] = [];
  const file = media('free.jpg', '-f lavfi -i testsrc2=s=400x200 -frames:v 1');
  // Switches the photo search between an answer and an error while the test runs.
  let isThere = true;
  await page.route('**/api/stock?*', (route) => {
    asked.push(new URL(route.request().url()).searchParams.get('q')!);
    const item = { id: 1, title: 'Quiet shore', file: 'https://photos.example/1.jpg', w: 400, h: 200 };
    return isThere ? route.fulfill({ json: { items: [item] } }) : route.fulfill({ status: 500, json: {} });
  });
  await page.route('**/api/file?*', (route) =>
    route.fulfill({ body: readFileSync(file), contentType: 'image/jpeg' }),
  );
  // A second source is asked too, and finds nothing, so the tile comes from the first. The header
  // is needed because the browser blocks answers from another origin without it.
  await page.route(/openverse/, (route) =>
    route.fulfill({ json: { results: [] }, headers: { 'Access-Control-Allow-Origin': '*' } }),
  );
  await begin(editor, page);
  // The start screen's templates have looked for photos of their own.
  asked.length = 0;
  await page.locator('#imTabs [data-p=photos]').click();
  await page.locator('#imSF button').click();
  await page.locator('[data-si="0"]').click();
  await expect.poll(async () => (await design(page)).names).toEqual(['Quiet shore']);
  // The one click led to exactly one search.
  expect(asked).toEqual(['nature']);

  await page.locator('[data-look]', { hasText: 'Mono' }).click();
  expect((await top(page))['adj']).toMatchObject({ gray: 100, con: 15, sat: 0 });
  await page.getByRole('button', { name: 'Shadow', exact: true }).click();
  expect((await top(page))['shadow']).toMatchObject({ x: 0, y: 8, b: 24 });
  await page.locator('#imFill').click();
  // A photo of 2:1 has to be 2160 wide to fill a height of 1080, and centred it begins at (1080 -
  // 2160) / 2 = -540.
  expect(await top(page)).toMatchObject({ x: -540, y: 0, w: 2160, h: 1080 });

  isThere = false;
  editor.expectError(/500|openverse|net::/);
  // A route added later is tried first, so this one takes the place of the empty answer above.
  await page.route(/openverse/, (route) => route.abort());
  await page.locator('#imSQ').fill('boats');
  await page.keyboard.press('Enter');
  const failure = page.getByRole('alert').filter({ hasText: 'Try again' });
  await expect(failure).toContainText("Couldn't search right now. Check your connection.");
  // The service is back before the button is pressed, so the same words can now find something.
  isThere = true;
  await failure.getByRole('button', { name: 'Try again' }).click();
  await expect(page.locator('[data-si="0"]')).toBeVisible();
});

test('a design is made anew in another size, and the first one stays', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('[data-tx="8"]').click();
  const before = await top(page);
  await page.keyboard.press('Escape');
  // All pages share the size.
  await page.evaluate(() => {
    const { doc } = __velmoranImage.IM;
    // The second page gets a copy of its own. The first page is the current one, whose layers are
    // read from the document itself, so its entry in `pages` can stay empty.
    const layers = structuredClone(doc!.layers);
    Object.assign(doc!, {
      cur: 0,
      pages: [
        { layers: [], bg: null },
        { layers, bg: null },
      ],
    });
  });
  await page.locator('#imResize').click();
  await page.locator('#irS').selectOption({ label: 'YouTube thumbnail · 1280 × 720' });
  await page.getByRole('button', { name: 'Resize', exact: true }).click();
  await expect(editor.toast()).toHaveText('Made a YouTube thumbnail copy.');
  await expect(page.locator('#imDocName')).toHaveText('Test (YouTube thumbnail)');
  const label = await top(page);
  // The smaller of 1280 / 1080 and 720 / 1080 sets the scale, which is 1 / 1.5. Padding has to
  // shrink with the letters.
  expect(label['size']).toBeCloseTo((before['size'] as number) / 1.5);
  expect(label['pad']).toBeCloseTo((before['pad'] as number) / 1.5);
  // The middle of a page 1280 wide.
  expect((label['x'] as number) + (label['w'] as number) / 2).toBeCloseTo(640);
  const other = await page.evaluate(() => __velmoranImage.IM.doc!.pages![1]!.layers[0]);
  // The page that is not on show is resized by the same rules as the current one.
  expect(other).toEqual(label);
  await page.locator('#imBack').click();
  // The new copy comes first, and the original is still there in its old size.
  await expect(page.locator('#imRecent small')).toHaveText([/1280 × 720/, /1080 × 1080/]);
});

test('each grid of tiles is one stop for the Tab key, and the arrow keys move in it', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  // Gives the shape's name while a tile has the focus, and otherwise the name of the section
  // around the focused element.
  const focused = () =>
    page.evaluate(() => {
      const { sh } = (document.activeElement as HTMLElement).dataset;
      return sh ?? document.activeElement!.closest('section')?.dataset['sec'];
    });
  const tiles = await page
    .locator('[data-sh]')
    .evaluateAll((all) => all.map((tile) => (tile as HTMLElement).dataset['sh']));
  await page.locator('[data-sh]').first().focus();
  // Down and up cancel each other, so the focus ends one tile to the right of the first, however
  // many columns the grid has.
  for (const key of ['ArrowDown', 'ArrowRight', 'ArrowUp']) await page.keyboard.press(key);
  expect(await focused()).toBe(tiles[1]);
  await page.keyboard.press('Enter');
  expect((await top(page))['kind']).toBe(tiles[1]);
  await page.keyboard.press('Tab');
  // One press of Tab leaves the grid and does not go on to the next tile.
  expect(await focused()).toBe('icons and emoji');
  await page.keyboard.press('Shift+Tab');
  // Coming back from below lands on the last tile, and one more press leaves the grid at its other
  // end.
  expect(await focused()).toBe(tiles.at(-1));
  await page.keyboard.press('Shift+Tab');
  expect(await focused()).toBe('texts');
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });

  test('panels open one at a time below the page, which stays whole', async ({ editor, page }) => {
    await begin(editor, page);
    const left = page.locator('#imLeft');
    const right = page.locator('#imRight');
    await expect(left).toBeHidden();
    await page.locator('#imTabs [data-p=design]').tap();
    await page.locator('[data-sh=star]').tap();
    await page.locator('[data-sh=rect]').tap();
    await page.locator('#imTabs [data-p=layers]').tap();
    // Without a Shift key this button adds a layer to the selection, and the group of two shows
    // that the square stayed selected.
    await page.getByRole('button', { name: 'Select Star, too' }).tap();
    await page.getByRole('button', { name: 'Group', exact: true }).tap();
    await expect(page.locator('.imlgroup')).toContainText('2 layers');
    await page.getByRole('button', { name: 'Star', exact: true }).tap();
    await page.locator('#imProps').tap();
    await expect(left).toBeHidden();
    await expect(right.locator('h2')).toHaveText('Star');
    // What only a star has comes before what all layers have.
    await expect(right.locator('section').first()).toHaveAttribute('data-sec', 'shape');
    // True if the page's upper edge is not above the stage and its lower edge, oy + h × z, is not
    // below it. It runs in the browser, so it can use nothing from the test around it.
    const fits = () => {
      const { z, oy, doc } = __velmoranImage.IM;
      return oy >= 0 && oy + doc!.h * z <= document.querySelector('#imStage')!.clientHeight;
    };
    await expect.poll(() => page.evaluate(fits)).toBe(true);
    await page.locator('#imProps').tap();
    await expect(right).toBeHidden();
    await page.locator('[data-t=crop]').tap();
    await page.getByRole('button', { name: '16:9' }).tap();
    await page.locator('#imCropOk').tap();
    await expect(right).toBeHidden();
    // 1080 × 9 / 16 is 607.5, which becomes 608.
    expect(await page.evaluate(() => __velmoranImage.IM.doc!.h)).toBe(608);
  });

  test('a finger that scrolls the properties changes no slider on its way', async ({ editor, page }) => {
    await begin(editor, page);
    await page.evaluate(() => __velmoranImage.imAddShape('rect'));
    await page.locator('#imProps').tap();
    const steps = (await design(page)).steps;
    const opacity = page.locator('#im-opacity');
    await opacity.evaluate((slider) => slider.scrollIntoView({ block: 'center' }));
    // The distance that the panel has been scrolled, read fresh at each call.
    const scrolled = () => page.locator('#imRight').evaluate(({ scrollTop }) => scrollTop);
    const before = await scrolled();
    const { x, y, width, height } = (await opacity.boundingBox())!;
    const devtools = await page.context().newCDPSession(page);
    // Each number is a finger that many pixels above the slider's middle. An end is sent without
    // numbers, as no finger is left then.
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...up: number[]) =>
      devtools.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: up.map((far) => ({ x: x + width / 2, y: y + height / 2 - far })),
      });
    await touch('touchStart', 0);
    for (const far of [10, 30, 60, 90, 120]) await touch('touchMove', far);
    // After a rest, the panel has no swing that the next tap would have to stop.
    await page.waitForTimeout(150);
    await touch('touchMove', 120);
    await touch('touchEnd');
    // The finger went up by 120, so the panel has to have followed it, and not the slider.
    await expect.poll(scrolled).toBeGreaterThan(before + 50);
    await expect(opacity).toHaveValue('1');
    expect((await top(page))['opacity'] ?? 1).toBe(1);
    expect((await design(page)).steps).toBe(steps);
    // A tap hits the middle of the slider, so the same control still works when it is meant:
    // opacity goes to about 0.5 in one step.
    await page.locator('#im-opacity').tap();
    expect((await top(page))['opacity']).toBeCloseTo(0.5, 1);
    expect((await design(page)).steps).toBe(steps + 1);
  });

  test('two fingers zoom without selecting what is below them, and find back to the whole page', async ({
    editor,
    page,
  }) => {
    await begin(editor, page);
    await page.evaluate(() => __velmoranImage.imAddShape('rect'));
    // An added shape is selected at once, which would hide whether the fingers select it.
    await page.evaluate(() => {
      __velmoranImage.IM.sel = [];
    });
    const { x, y, width, height } = (await page.locator('#imCanvas').boundingBox())!;
    const devtools = await page.context().newCDPSession(page);
    // The numbers are distances from the canvas's middle. Each finger keeps its index as its id,
    // so that the moves belong to the right one.
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
      devtools.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: places.map((at, id) => ({ x: x + width / 2 + at, y: y + height / 2, id })),
      });
    // The fingers come down one after the other, as real ones do, so for a moment a single finger
    // rests on the page and could select something. The zoom changes by `to` / `from`.
    const pinch = async (from: number, to: number) => {
      await touch('touchStart', -from);
      await touch('touchStart', -from, from);
      await touch('touchMove', -to, to);
      await touch('touchEnd');
      return page.evaluate(() => ({ zoom: __velmoranImage.IM.z, selected: __velmoranImage.IM.sel }));
    };
    const fitted = await page.evaluate(() => __velmoranImage.IM.z);
    const { zoom, selected } = await pinch(30, 60);
    expect(zoom).toBeCloseTo(2 * fitted, 2);
    expect(selected).toEqual([]);
    // 32 / 60 of the doubled zoom would be about 1.07 times the fitted one. That is near enough to
    // snap back, so the zoom is exactly what it was.
    expect((await pinch(60, 32)).zoom).toBe(fitted);
  });

  test('a finger moves small and thin things, and still pulls at their corners', async ({ editor, page }) => {
    await begin(editor, page);
    const devtools = await page.context().newCDPSession(page);
    /** The size on the stage, how far beside the middle the finger begins, and the size after it has gone 40 on. */
    const drags = [
      [24, 24, 2, 3, '24 × 24'],
      [200, 4, 50, 5, '200 × 4'],
      [4, 150, 4, 0, '4 × 150'],
      [24, 24, 14, 14, '64 × 64'],
      [200, 4, 103, 0, '240 × 4'],
    ] as const;
    // The first three begin inside or just beside the shape and must move it, leaving its size
    // alone. The last two begin at the corner or end: 24 + 40 gives 64, and 200 + 40 gives 240.
    for (const [w, h, across, down, after] of drags) {
      const [x, y] = await page.evaluate(
        ([wide, high]) => {
          const { IM, imAll } = __velmoranImage;
          // Sizes are given as they appear on the stage, so they are divided by the zoom to get
          // page pixels. 540 is the middle of the page.
          const [width, height] = [wide! / IM.z, high! / IM.z];
          const place = { x: 540 - width / 2, y: 540 - height / 2, w: width, h: height };
          IM.doc!.layers = [{ id: 'l1', name: '', type: 'shape', kind: 'rect', fill: '#000000', ...place }];
          IM.sel = ['l1'];
          imAll();
          const { left, top: above } = document.querySelector('#imCanvas')!.getBoundingClientRect();
          return [left + IM.ox + 540 * IM.z, above + IM.oy + 540 * IM.z] as const;
        },
        [w, h],
      );
      for (const [type, far] of [
        ['touchStart', 0],
        ['touchMove', 20],
        ['touchMove', 40],
        ['touchEnd', null],
      ] as const) {
        // The line of height 4 is pulled sideways only. At the end `far` is null and the finger
        // worked out here is not used.
        const finger = { x: x + across + far!, y: y + down + (h === 4 ? 0 : far!) };
        await devtools.send('Input.dispatchTouchEvent', { type, touchPoints: far === null ? [] : [finger] });
      }
      // Turned back into stage pixels and rounded, so it can be compared with the size in the
      // table.
      const size = await page.evaluate(() => {
        const { doc, z } = __velmoranImage.IM;
        return [doc!.layers[0]!.w, doc!.layers[0]!.h].map((side) => Math.round(side * z)).join(' × ');
      });
      expect(size).toBe(after);
    }
  });

  test('what is typed on a zoomed page stays above the keyboard', async ({ editor, page }) => {
    await begin(editor, page);
    const { x, y, width, height } = (await page.locator('#imCanvas').boundingBox())!;
    await page.evaluate(
      ([across, low]) => {
        const { IM, imAddText, imAll } = __velmoranImage;
        imAddText({ text: 'Some words' });
        Object.assign(IM.doc!.layers[0]!, { x: 340, y: 800, w: 400, size: 60, h: 72 });
        // The text's middle is at 540, 836 on the page. These values put it in the middle of the
        // canvas across and 40 above its lower edge, just where a keyboard would cover it.
        Object.assign(IM, { autoFit: false, z: 0.8, ox: across! / 2 - 540 * 0.8, oy: low! - 40 - 836 * 0.8 });
        imAll();
      },
      [width, height],
    );
    // The same place, 40 above the lower edge, so the double click opens the text for typing.
    await page.mouse.dblclick(x + width / 2, y + height - 40);
    const field = page.locator('#imEdit');
    await expect(field).toBeFocused();
    // As keyboards do that make the window smaller, and as those do that lie over it.
    await page.setViewportSize({ width: 390, height: 600 });
    // The lower edge of the field in the window, which has to stay above the keyboard.
    const end = async () => {
      const box = (await field.boundingBox())!;
      return box.y + box.height;
    };
    await expect.poll(end).toBeLessThan(600);
    await page.evaluate(() => {
      // A keyboard that lies over the page shrinks just the visual viewport. Setting its height
      // sends no event, so the resize is sent by hand.
      Object.defineProperty(visualViewport, 'height', { value: 400 });
      visualViewport!.dispatchEvent(new Event('resize'));
    });
    await expect.poll(end).toBeLessThan(400);
    await page.keyboard.type('One\nTwo\nThree');
    await expect(field).toHaveValue('One\nTwo\nThree');
    // Three lines make the field taller, and it has to grow without going below the keyboard.
    expect(await end()).toBeLessThan(400);
    // A page that was shown whole comes back to its place.
    await page.evaluate(() => Object.assign(__velmoranImage.IM, { autoFit: true }));
    await page.keyboard.press('Escape');
    // A positive pan means that the page's upper edge is in view again.
    await expect.poll(() => page.evaluate(() => __velmoranImage.IM.oy)).toBeGreaterThan(0);
  });

  test('no menu comes between a finger and what it drags or paints', async ({ editor, page }) => {
    await begin(editor, page);
    await page.evaluate(() => __velmoranImage.imAddShape('rect'));
    // `y` changes further down, and `touch` reads it at each call, so later touches follow it.
    let { x, y, width, height } = (await page.locator('#imCanvas').boundingBox())!;
    const devtools = await page.context().newCDPSession(page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
      devtools.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: places.map((at) => ({ x: x + width / 2 + at, y: y + height / 2 })),
      });
    const menu = page.locator('.ctx');
    const before = (await top(page))['x'];
    await touch('touchStart', 0);
    await expect(menu).toBeVisible();
    // The small move alone need not close the menu; by 20 the finger is clearly dragging.
    await touch('touchMove', 5);
    await touch('touchMove', 20);
    await expect(menu).toBeHidden();
    await touch('touchEnd');
    // The drag that closed the menu also moved the shape, so the finger did not have to be put
    // down again.
    expect((await top(page))['x']).toBeGreaterThan(before as number);

    await page.locator('#imTools [data-t=brush]').click();
    // Its settings lie over the lower half.
    y -= height / 4;
    await touch('touchStart', 0);
    // Longer than a finger has to rest.
    await page.waitForTimeout(800);
    await expect(menu).toBeHidden();
    await touch('touchEnd');
    // The resting finger painted, and the drawing it made is now the top layer.
    expect((await top(page))['type']).toBe('raster');
  });
});

test.describe('on a tablet', () => {
  test.use({ viewport: { width: 820, height: 1180 }, hasTouch: true, isMobile: true });

  test('a panel leaves the tools free, and closes when something is added from it', async ({
    editor,
    page,
  }) => {
    await begin(editor, page);
    await page.locator('#imTabs [data-p=design]').tap();
    // Playwright taps only what is not covered, so this fails if the open panel lies over the
    // tools.
    await page.locator('#imTools [data-t=hand]').tap();
    await page.locator('[data-sh=star]').tap();
    await expect(page.locator('#imLeft')).toBeHidden();
    const right = page.locator('#imRight');
    await expect(right.locator('h2')).toHaveText('Star');
    // Nothing in the panel is wider than the panel, so it cannot be scrolled sideways.
    expect(await right.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  });
});

test('a text is typed where it will be drawn', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('#imCanvas').press('t');
  const field = page.locator('#imEdit');
  await page.keyboard.type('New words');
  await expect(field).toHaveValue('New words');
  // Compares the middle of the field with that of the stage; less than 5 pixels apart on both axes
  // is near enough.
  const isInMiddle = async () => {
    const [stage, typed] = [(await page.locator('#imStage').boundingBox())!, (await field.boundingBox())!];
    const apart = [
      typed.x + typed.width / 2 - stage.x - stage.width / 2,
      typed.y + typed.height / 2 - stage.y - stage.height / 2,
    ];
    return apart.every((way) => Math.abs(way) < 5);
  };
  expect(await isInMiddle()).toBe(true);
  await page.setViewportSize({ width: 1100, height: 600 });
  // The field has to follow when the window changes during typing.
  await expect.poll(isInMiddle).toBe(true);
  // A word that is too long stands out on both sides, as it will be drawn, and scrolls neither field nor page.
  await page.keyboard.type(` and ${'long'.repeat(12)}`);
  const scrolled = () =>
    ['#imStage', '#imEdit'].flatMap((id) => {
      const { scrollLeft, scrollTop } = document.querySelector(id)!;
      return [scrollLeft, scrollTop];
    });
  // Browsers scroll to keep the caret in view, and that would shift the field away from where the
  // text is drawn.
  expect(await page.evaluate(scrolled)).toEqual([0, 0, 0, 0]);
  await field.fill('New words');
  await page.keyboard.press('Escape');
  // Escape ends the typing and keeps the words.
  expect((await top(page))['text']).toBe('New words');
});

test('a drag that begins beside the page selects no words, which the next drag would carry away', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  const stage = (await page.locator('#imStage').boundingBox())!;
  const [x, y] = [stage.x + stage.width / 2, stage.y + stage.height / 2];
  // Both drags end at the same place beyond the stage's middle, and differ in the height at which
  // they start.
  const pull = async (fromY: number) => {
    await page.mouse.move(x, fromY);
    await page.mouse.down();
    await page.mouse.move(x + 90, y + 90, { steps: 4 });
    await page.mouse.up();
  };
  // Starts 12 pixels above the stage, where a browser would begin to select the words of the page.
  await pull(stage.y - 12);
  await page.keyboard.press('m');
  await pull(y);
  // The button is there only with a selection, so the second drag has reached the editor's own
  // tool.
  await expect(page.getByRole('button', { name: 'Deselect' })).toBeVisible();
});

test('a page that was shown whole still is when undo changes its size', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('#imCanvas').press('c');
  await page.getByRole('button', { name: '16:9' }).click();
  await page.locator('#imCropOk').click();
  // The page's height in screen pixels.
  const heightShown = () => page.evaluate(() => __velmoranImage.IM.z * __velmoranImage.IM.doc!.h);
  await undo(page);
  const stage = (await page.locator('#imStage').boundingBox())!;
  // The cropped page is lower and may be shown larger. At that zoom the full height would no
  // longer fit, so undo has to fit the page again.
  await expect.poll(heightShown).toBeLessThan(stage.height);
});

test('letters typed right after a new heading are its words, and no shortcuts', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('[data-tx="0"]').click();
  // Some of these letters, such as m and e, choose tools when no text is being typed.
  await page.keyboard.type('Summer fest');
  await page.keyboard.press('Escape');
  expect((await design(page)).layers).toMatchObject([{ text: 'Summer fest' }]);
  await undo(page);
  // The typed words are a step of their own, so undo brings back the first words and not an empty
  // page.
  expect(await top(page)).toMatchObject({ text: 'Add a heading' });
  await page.keyboard.press('t');
  // With the typing over, t is a shortcut again and adds a second text.
  expect((await design(page)).names).toHaveLength(2);
});

test('longer words stay in the middle of a button, and larger than what stands below them', async ({
  editor,
  page,
}) => {
  await editor.open('image');
  // Finds the layer by its present words, opens it with a double click and replaces them. The
  // click goes to a tenth of the width and half the height, which is inside the layer even if its
  // box is wide.
  const write = async (before: string, words: string) => {
    const { x, y } = await page.evaluate((text) => {
      const { doc, ox, oy, z } = __velmoranImage.IM;
      const layers = doc!.layers as unknown as Record<'x' | 'y' | 'w' | 'h', number>[];
      const one = layers.find((layer) => (layer as Fields)['text'] === text)!;
      return { x: ox + (one.x + 0.1 * one.w) * z, y: oy + (one.y + one.h / 2) * z };
    }, before);
    await page.locator('#imCanvas').dblclick({ position: { x, y } });
    await page.locator('#imEdit').fill(words);
    await page.keyboard.press('Escape');
  };
  // Looks the layer up by its words, so after `write` it has to be asked for with the new ones.
  const named = async (text: string) =>
    (await design(page)).layers.find((layer) => layer['text'] === text) as Record<'y' | 'h' | 'size', number>;
  await editor.useTemplate('Weekend sale');
  const middle = ({ y, h }: { y: number; h: number }) => y + h / 2;
  const before = middle(await named('Shop now'));
  await write('Shop now', 'Shop now and save a lot');
  // The button's label may change its size or lines, but its middle has to stay where it was.
  expect(middle(await named('Shop now and save a lot'))).toBeCloseTo(before);

  await page.getByRole('button', { name: 'All designs' }).click();
  await editor.useTemplate('Restaurant menu');
  const dish = 'Slow-roasted shoulder of lamb with rosemary and garlic';
  await write('Leek and potato soup', dish);
  const [name, note] = [await named(dish), await named('Seasonal, made in our kitchen')];
  expect(name.size).toBeGreaterThan(note.size);
  // The longer name has to end above its note, and the note above the next dish, so nothing below
  // is run over.
  expect(name.y + name.h).toBeLessThan(note.y);
  expect(note.y + note.h).toBeLessThan((await named('Baked goat’s cheese')).y);
});

test('a press on the page ends what is typed in the panel', async ({ editor, page }) => {
  await begin(editor, page);
  await page.locator('[data-tx="0"]').click();
  // Puts the caret behind the last letter, so that the words are added and do not replace the
  // heading.
  await page.locator('#imTxt').press('End');
  await page.keyboard.type(' and more');
  await page.locator('#imCanvas').click({ position: { x: 8, y: 8 } });
  await expect(page.locator('#imTxt')).toBeHidden();
  expect(await top(page)).toMatchObject({ text: 'Add a heading and more' });
  // Adding the heading is one step and the typing another; the press on the page adds none.
  expect((await design(page)).steps).toBe(2);
  // With no layer selected the panel shows the page's own size. The press has to take over this
  // number as well, without Enter.
  await page.locator('#imRight').getByLabel('Width').fill('1200');
  await page.locator('#imCanvas').click({ position: { x: 8, y: 8 } });
  await expect.poll(() => page.evaluate(() => __velmoranImage.IM.doc!.w)).toBe(1200);
});
