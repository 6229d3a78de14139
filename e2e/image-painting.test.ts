/*
 * Checks the pixel tools of the image editor: selecting, painting, erasing, healing, cloning,
 * filling, masks, Liquify and Smudge. Each test calls `begin`, which puts a photo with known
 * colours on the page and hands back a `Painter`. The painter turns page pixels into mouse
 * positions, and reads colours, selection and undo steps back through the global
 * `__velmoranImage`. Colours are taken from the exported picture, so a test sees what a saved file
 * would hold. Within a test the order matters, because undo counts and pixels add up from one
 * action to the next.
 */
import type { Page } from '@playwright/test';
import { type Editor, expect, test } from './kit';

/**
 * In page pixels, whatever the zoom; `onStage` turns it into a place in the window.
 */
type Point = readonly [x: number, y: number];

/** A photo of 400 × 300 on a page of the same size: blue on the left, green on the right, a red spot in the green. */
const PHOTO = `(async () => {
  const { imStartDoc, IM, IMB, imAll } = __velmoranImage;
  await imStartDoc(400, 300, 'Painted');
  const cv = Object.assign(document.createElement('canvas'), { width: 400, height: 300 });
  const context = cv.getContext('2d');
  for (const [colour, ...box] of [['#0000ff', 0, 0, 200, 300], ['#00ff00', 200, 0, 200, 300], ['#ff0000', 295, 145, 10, 10]]) {
    context.fillStyle = colour;
    context.fillRect(...box);
  }
  IMB.set('photo', { cv, w: 400, h: 300, blob: null });
  IM.doc.layers.push({ id: 'l1', type: 'image', name: 'Photo', x: 0, y: 0, w: 400, h: 300, src: 'photo' });
  IM.sel = ['l1'];
  IM.brush.size = 20;
  imAll();
})()`;

/**
 * Lets the tests speak in page pixels and button names. It keeps no state but the page, so each
 * answer is read fresh from the editor.
 */
class Painter {
  constructor(readonly page: Page) {}

  /** Presses a key that chooses a tool, or does something. */
  key(name: string): Promise<void> {
    return this.page.keyboard.press(name);
  }

  /**
   * Pan and zoom are read at each call, since a crop or a new layout may change them. With ox 30
   * and z 0.5, page x 200 lies 30 + 100 = 130 to the right of the canvas's left edge.
   */
  async onStage([x, y]: Point): Promise<[number, number]> {
    const { ox, oy, z } = await this.page.evaluate<Record<'ox' | 'oy' | 'z', number>>(
      '({ ox: __velmoranImage.IM.ox, oy: __velmoranImage.IM.oy, z: __velmoranImage.IM.z })',
    );
    const { x: left, y: top } = (await this.page.locator('#imCanvas').boundingBox())!;
    return [left + ox + x * z, top + oy + y * z];
  }

  async click(at: Point, held?: string): Promise<void> {
    // The mouse click takes no modifiers of its own, so the key is held around it.
    if (held) await this.page.keyboard.down(held);
    await this.page.mouse.click(...(await this.onStage(at)));
    if (held) await this.page.keyboard.up(held);
  }

  /** From place to place, in page pixels; `during` happens before the button is let go. */
  async drag(way: readonly Point[], held?: string, during?: () => Promise<unknown>): Promise<void> {
    // All places are worked out before the button goes down, so a view that moves during the drag
    // is not followed.
    const [from, ...rest] = await Promise.all(way.map((point) => this.onStage(point)));
    if (held) await this.page.keyboard.down(held);
    await this.page.mouse.move(...from!);
    await this.page.mouse.down();
    // Four moves for each leg give the tool a path to follow instead of one jump.
    for (const to of rest) await this.page.mouse.move(...to, { steps: 4 });
    await during?.();
    await this.page.mouse.up();
    if (held) await this.page.keyboard.up(held);
  }

  /**
   * The name has to match in full and the button has to be in the right panel, so that a longer
   * name or a tool elsewhere is not hit.
   */
  press(name: string): Promise<void> {
    return this.page.locator('#imRight').getByRole('button', { name, exact: true }).click();
  }

  /** What the file would show at these places, rounded: dabs over each other are never quite the brush's colour. */
  colours(...places: Point[]): Promise<string[]> {
    // The places go into the script as JSON, since a script given as a string takes no arguments.
    // Each byte goes to the nearest multiple of 5: 253 becomes 255 and 2 becomes 0. The colours
    // compared below are all such multiples.
    return this.page.evaluate(`(async () => {
      const canvas = await __velmoranImage.imExportCanvas(__velmoranImage.IM.doc, 1, true);
      const at = ([x, y]) => [...canvas.getContext('2d').getImageData(x, y, 1, 1).data].map((byte) => 5 * Math.round(byte / 5));
      return ${JSON.stringify(places)}.map((place) => at(place).join());
    })()`);
  }

  /**
   * One sign for each place, '#' where the mask's alpha is over 127 and '.' elsewhere. 'none'
   * means that there is no mask, which differs from a mask that misses all the places.
   */
  selected(...places: Point[]): Promise<string> {
    return this.page.evaluate(`(() => {
      const mask = __velmoranImage.IM.selMask?.getContext('2d');
      return mask ? ${JSON.stringify(places)}.map(([x, y]) => mask.getImageData(x, y, 1, 1).data[3] > 127 ? '#' : '.').join('') : 'none';
    })()`);
  }

  /** Steps that can be undone, and the layers. */
  state(): Promise<string> {
    // Two steps with a photo and a drawing read '2 Photo Drawing', the bottom layer first.
    return this.page.evaluate(
      "[__velmoranImage.IM.undo.length, ...__velmoranImage.IM.doc.layers.map(({ name }) => name)].join(' ')",
    );
  }
}

async function begin(editor: Editor, page: Page): Promise<Painter> {
  await editor.open('image');
  // The photo's script needs the editor's global, which may come later than the opened view.
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imStartDoc')).toBe(true);
  // The layer is pushed straight into the document, past the undo list, so the tests start at '0
  // Photo'.
  await page.evaluate(PHOTO);
  return new Painter(page);
}

const BLUE = '0,0,255,255';
const GREEN = '0,255,0,255';
const RED = '255,0,0,255';
/** The brush as it comes. */
const BROWN = '225,195,140,255';
/**
 * Fully transparent, as the export shows it where no layer has a pixel.
 */
const NOTHING = '0,0,0,0';

test('pixels are selected, added and taken away, and what is done with them can be undone', async ({
  editor,
  page,
}) => {
  const paint = await begin(editor, page);
  const places: Point[] = [
    [60, 60],
    [120, 60],
    [180, 60],
    [350, 250],
  ];
  await paint.key('m');
  await paint.drag([
    [50, 50],
    [130, 100],
  ]);
  await paint.drag(
    [
      [170, 50],
      [190, 100],
    ],
    'Shift',
  );
  await paint.drag(
    [
      [110, 40],
      [140, 110],
    ],
    'Alt',
  );
  // The first box covers x 50 to 130, the second adds 170 to 190, and the third takes 110 to 140
  // away. So 60 and 180 are in, while 120 was cut out and 350 was never in.
  expect(await paint.selected(...places)).toBe('#.#.');
  // A Shift-click without a drag must not change the selection, or the inverted result would not
  // be the exact opposite of the one above.
  await paint.click([5, 5], 'Shift');
  await paint.key('Control+Shift+I');
  expect(await paint.selected(...places)).toBe('.#.#');

  await paint.key('w');
  await paint.click([350, 250]);
  // From the green corner the selection runs through the connected green up to the blue edge, and
  // leaves out the red spot, which has another colour.
  await expect.poll(() => paint.selected([350, 10], [300, 150], [199, 10])).toBe('#..');
  await paint.key('Delete');
  expect(await paint.colours([350, 10], [300, 150], [199, 10])).toEqual([NOTHING, RED, BLUE]);
  await paint.key('Control+z');
  expect(await paint.colours([350, 10])).toEqual([GREEN]);
  // Back at no steps, which also shows that selecting was never counted as one.
  expect(await paint.state()).toBe('0 Photo');

  // The selection has outlived the undo, so it is the green that is cut.
  await paint.press('Cut to new layer');
  expect(await paint.state()).toBe('1 Photo Photo (part)');
  expect(await paint.selected([0, 0])).toBe('none');
  // The new layer begins where the green does, at x 200, and not at the page's edge.
  expect(await page.evaluate('__velmoranImage.IM.doc.layers[1].x')).toBe(200);
  // The picture looks the same as before, with the green now in the upper layer and the red left
  // in the photo.
  expect(await paint.colours([350, 10], [300, 150])).toEqual([GREEN, RED]);

  await paint.key('m');
  await paint.drag([
    [50, 50],
    [100, 90],
  ]);
  await paint.drag(
    [
      [40, 40],
      [110, 100],
    ],
    'Alt',
  );
  // A selection with everything taken away has to be no selection, not an empty mask that later
  // actions would respect.
  expect(await paint.selected([60, 60])).toBe('none');
  await paint.drag([
    [50, 50],
    [100, 90],
  ]);
  await paint.press('Crop to selection');
  // The box from 50, 50 to 100, 90 is 50 wide and 40 high.
  expect(await page.evaluate('[__velmoranImage.IM.doc.w, __velmoranImage.IM.doc.h].join()')).toBe('50,40');
  // A box that stays behind would darken the page around it.
  expect(await page.evaluate('__velmoranImage.IM.crop')).toBeNull();
});

test('each stroke is one step, and one that is given up leaves nothing', async ({ editor, page }) => {
  const paint = await begin(editor, page);
  await paint.key('b');
  await paint.drag([
    [50, 50],
    [150, 50],
  ]);
  await paint.drag([
    [50, 100],
    [150, 100],
  ]);
  // The second stroke goes on the layer that the first one made, so there are two steps but one
  // drawing.
  expect(await paint.state()).toBe('2 Photo Drawing');
  // A brush of 20 covers 10 to each side, so the strokes fill y 40 to 60 and 90 to 110, and 75
  // between them stays blue.
  expect(await paint.colours([100, 50], [100, 100], [100, 75])).toEqual([BROWN, BROWN, BLUE]);
  await paint.drag(
    [
      [50, 150],
      [150, 150],
    ],
    undefined,
    () => paint.key('Escape'),
  );
  // The stroke given up by Escape is no step, even though the button is let go afterwards.
  expect(await paint.state()).toBe('2 Photo Drawing');
  expect(await paint.colours([100, 150], [100, 100])).toEqual([BLUE, BROWN]);
  await paint.key('e');
  await paint.drag([
    [100, 30],
    [100, 70],
  ]);
  // The eraser goes down at x 100 and bares the photo there, while 60 is beyond its reach of 10.
  expect(await paint.colours([100, 50], [60, 50])).toEqual([BLUE, BROWN]);
  // Two strokes and the eraser make three steps; undoing the first stroke takes its layer away as
  // well.
  for (let i = 0; i < 3; i++) await paint.key('Control+z');
  expect(await paint.state()).toBe('0 Photo');
  for (let i = 0; i < 3; i++) await paint.key('Control+Shift+Z');
  expect(await paint.colours([100, 50], [60, 50], [100, 100])).toEqual([BLUE, BROWN, BROWN]);
});

test('a drawing goes on all over the page, wherever it was moved', async ({ editor, page }) => {
  const paint = await begin(editor, page);
  await paint.key('b');
  const line = (x: number, to: number, y: number): Promise<void> =>
    paint.drag([
      [x, y],
      [to, y],
    ]);
  await line(50, 150, 50);
  await paint.key('v');
  await paint.drag([
    [100, 50],
    [200, 150],
  ]);
  await paint.key('b');
  await line(20, 380, 20);
  expect(await paint.state()).toBe('3 Photo Drawing');
  // The first stroke moved by 100 each way, from y 50 to y 150, and left blue behind. The new line
  // runs far past both ends of the moved one, so the drawing has to have room there.
  expect(await paint.colours([30, 20], [370, 20], [200, 150], [100, 50])).toEqual([BROWN, BROWN, BROWN, BLUE]);
  await paint.key('Control+z');
  // Undo takes back just the last line, and the move before it stays.
  expect(await paint.colours([30, 20], [200, 150])).toEqual([BLUE, BROWN]);
});

test('a mask on a copied adjustment reaches the edges of the page', async ({ editor, page }) => {
  const paint = await begin(editor, page);
  await page.evaluate('__velmoranImage.imAddAdjust({ inv: 100 })');
  // Two inversions give back the blue. If the mask on the copy stopped short of the corner, one
  // inversion would be left there and 5, 5 would be yellow.
  await paint.key('Control+d');
  await paint.press('Add a mask');
  // What is inverted twice is as it was.
  expect(await paint.colours([5, 5], [100, 100])).toEqual([BLUE, BLUE]);
});

test('spots heal, places are copied, and areas get colours', async ({ editor, page }) => {
  const paint = await begin(editor, page);
  await paint.key('j');
  // The spot is 10 wide around 300, 150, so one dab of 20 covers it whole.
  await paint.click([300, 150]);
  // Healing goes on after the click, so its step has to be waited for.
  await expect.poll(() => paint.state()).toBe('1 Photo');
  expect(await paint.colours([300, 150], [297, 152])).toEqual([GREEN, GREEN]);

  await paint.key('s');
  // Without a source nothing is painted and no step is made; the count of 3 after the fill relies
  // on that.
  await paint.click([100, 100]);
  await expect(editor.toast()).toContainText('to choose where to copy from first');
  await paint.click([100, 100], 'Alt');
  await paint.drag([
    [300, 100],
    [320, 100],
  ]);
  // The stroke starts 200 to the right of its source, so 320 copies from 120, which is blue. It
  // reaches to 330, and 340 stays green.
  expect(await paint.colours([300, 100], [320, 100], [340, 100])).toEqual([BLUE, BLUE, GREEN]);

  await paint.key('f');
  await paint.click([350, 250]);
  await expect.poll(() => paint.state()).toBe('3 Photo Fill');
  // The fill spreads over the green and stops at the copied blue patch.
  expect(await paint.colours([390, 10], [300, 100], [10, 10])).toEqual([BROWN, BLUE, BLUE]);

  await paint.key('g');
  // A drag of one pixel is too short for a gradient and must leave no layer.
  await paint.drag([
    [100, 100],
    [101, 100],
  ]);
  expect(await paint.state()).toBe('3 Photo Fill');
  await paint.drag([
    [0, 100],
    [400, 100],
  ]);
  expect(await paint.colours([399, 10])).toEqual(['255,255,255,255']);
  expect(await paint.state()).toBe('4 Photo Fill Gradient');
});

test('a stroke is whole, though a spot heals in the middle of it', async ({ editor, page }) => {
  const paint = await begin(editor, page);
  await paint.key('e');
  const way: Point[] = [
    [50, 50],
    [150, 50],
  ];
  // The eraser is already down when the healing is asked for. Its promise is kept on `window` and
  // not awaited here, because it may finish only after the stroke, and waiting for it would hold
  // up the drag for good.
  await paint.drag(way, undefined, async () => {
    await page.evaluate(`(async () => {
      const { IM, imHealLayer, imShapeMask } = __velmoranImage;
      window.healed = imHealLayer(IM.doc.layers[0], imShapeMask('ellipse', [[290, 140], [310, 160]]));
      // Long enough for a spot that waits for nobody.
      for (let i = 0; i < 60; i++) await new Promise(requestAnimationFrame);
    })()`);
    // The rest of the stroke comes after the healing was asked for, and has to end up in the same
    // step as its beginning.
    await page.mouse.move(...(await paint.onStage([150, 250])), { steps: 4 });
  });
  // Reading the promise waits for the healing to end and gives its result.
  expect(await page.evaluate('healed')).toBe(true);
  expect(await paint.colours([100, 50], [150, 150], [150, 240], [300, 150])).toEqual([
    NOTHING,
    NOTHING,
    NOTHING,
    GREEN,
  ]);
  // The healing is the later step, so the first undo brings back the red spot and leaves the
  // stroke, and the second takes back the whole stroke.
  await paint.key('Control+z');
  expect(await paint.colours([150, 240], [300, 150])).toEqual([NOTHING, RED]);
  await paint.key('Control+z');
  expect(await paint.colours([150, 240], [300, 150])).toEqual([BLUE, RED]);
});

test('a mask hides and shows, and a photo moves inside its frame', async ({ editor, page }) => {
  const paint = await begin(editor, page);
  await paint.key('m');
  await paint.drag([
    [0, 0],
    [200, 300],
  ]);
  await paint.press('Use as mask');
  // The selected left half stays, and the green outside it is hidden.
  expect(await paint.colours([100, 100], [300, 100])).toEqual([BLUE, NOTHING]);
  await paint.key('v');
  // This also takes up the brush, which shows what it passes over; the eraser further down hides
  // it.
  await paint.press('Paint on mask');
  await paint.drag([
    [290, 100],
    [310, 100],
  ]);
  await paint.key('e');
  await paint.drag([
    [90, 100],
    [110, 100],
  ]);
  expect(await paint.colours([100, 100], [300, 100], [300, 200])).toEqual([NOTHING, GREEN, NOTHING]);
  await paint.key('v');
  await paint.press('Invert mask');
  // Inverting swaps shown and hidden at all three places, and applying the mask must then change
  // nothing that is seen.
  expect(await paint.colours([100, 100], [300, 100], [300, 200])).toEqual([BLUE, NOTHING, GREEN]);
  await paint.press('Apply mask');
  expect(await paint.colours([100, 100], [300, 100], [300, 200])).toEqual([BLUE, NOTHING, GREEN]);
  // The mask, two strokes on it, the inversion and the applying make five steps.
  expect(await paint.state()).toBe('5 Photo');

  await paint.press('Crop photo');
  await page.getByLabel('Zoom', { exact: true }).fill('2');
  await paint.drag([
    [200, 150],
    [0, 150],
  ]);
  await paint.key('Enter');
  expect(await paint.state()).toBe('6 Photo');
  // At zoom 2 the frame shows half the photo's width, x 100 to 300. The drag pulls it left by 200
  // page pixels, which are 100 of the photo, so the left edge now shows green from x 200 on.
  expect(await paint.colours([10, 290])).toEqual([GREEN]);
  await paint.key('Control+z');
  expect(await paint.colours([10, 290])).toEqual([NOTHING]);
});

test('other brushes paint, and a pen as wide as it is pressed', async ({ editor, page }) => {
  const paint = await begin(editor, page);
  await paint.key('b');
  await paint.press('Calligraphy');
  await paint.drag([
    [60, 100],
    [140, 100],
  ]);
  // The nib is narrow across its own direction.
  expect(await paint.colours([100, 100], [100, 108])).toEqual([BROWN, BLUE]);
  await paint.press('Round');
  // Playwright's mouse has no pressure, so pointer events are made by hand. Capturing a pointer
  // that the browser does not know throws, which is why `setPointerCapture` is replaced first.
  const pen = async (y: number, pressure: number) => {
    const [x, top] = await paint.onStage([100, y]);
    await page.evaluate(`(() => {
      const canvas = document.getElementById('imCanvas');
      canvas.setPointerCapture = () => {};
      for (const type of ['pointerdown', 'pointerup']) {
        canvas.dispatchEvent(new PointerEvent(type, { pointerId: 7, pointerType: 'pen', pressure: ${pressure}, clientX: ${x}, clientY: ${top} }));
      }
    })()`);
  };
  await pen(200, 0.1);
  await pen(250, 1);
  // At 6 from the middle a full press has painted, while a press of 0.1 makes a dab too narrow to
  // get there.
  expect(await paint.colours([106, 200], [106, 250])).toEqual([BLUE, expect.not.stringContaining(BLUE)]);
  await page.getByLabel('Use pen pressure').uncheck();
  // The same light press at the same place now paints at full width.
  await pen(200, 0.1);
  expect(await paint.colours([106, 200])).not.toEqual([BLUE]);
});

test('Liquify and Smudge push what is there, each stroke as one step', async ({ editor, page }) => {
  const paint = await begin(editor, page);
  await page.evaluate('__velmoranImage.IM.brush.size = 80');
  await paint.key('y');
  // A press without a move pushes nothing, so it must not become a step.
  await paint.click([200, 100]);
  expect(await paint.state()).toBe('0 Photo');
  await paint.drag([
    [190, 100],
    [230, 100],
  ]);
  // Blue is carried over the edge at 200 to 208. The row at 200 lies 100 lower, beyond the brush's
  // reach of 40.
  expect(await paint.colours([208, 100], [208, 200])).toEqual([BLUE, GREEN]);
  await paint.key('u');
  await paint.drag([
    [190, 200],
    [230, 200],
  ]);
  const [mixed] = await paint.colours([208, 200]);
  // Smudging blends the two sides, so the result is neither of the pure colours.
  expect([BLUE, GREEN]).not.toContain(mixed);
  expect(await paint.state()).toBe('2 Photo');
  await paint.key('Control+z');
  await paint.key('Control+z');
  expect(await paint.colours([208, 100], [208, 200])).toEqual([GREEN, GREEN]);
  // The same on a photo that is turned around and takes only the lower right part of the page.
  await page.evaluate(
    'Object.assign(__velmoranImage.IM.doc.layers[0], { x: 200, y: 150, w: 200, h: 150, rot: 180 })',
  );
  await paint.key('y');
  await paint.drag([
    [290, 200],
    [330, 200],
  ]);
  // Turned around, the photo has its green on the left and its edge at x 300. The push takes green
  // to 308, and 290 further down is out of reach.
  expect(await paint.colours([308, 200], [308, 290])).toEqual([GREEN, BLUE]);
  await paint.key('Control+z');
  expect(await paint.colours([308, 200])).toEqual([BLUE]);
  // With nothing selected there is no photo to push, and the editor has to say so.
  await page.evaluate('(() => { __velmoranImage.IM.sel = []; __velmoranImage.imAll(); })()');
  await paint.click([200, 100]);
  await expect(page.getByText('Select a photo or drawing first.')).toBeVisible();
});

test('a drawing is picked up where it has colour, and elsewhere the photo below it', async ({
  editor,
  page,
}) => {
  const paint = await begin(editor, page);
  await paint.key('b');
  await paint.drag([
    [50, 50],
    [150, 50],
  ]);
  await paint.key('v');
  // Clicks and gives the name of the layer that is then selected first.
  const chosen = async (at: Point) => {
    await paint.click(at);
    return page.evaluate(
      '__velmoranImage.IM.doc.layers.find(({ id }) => id === __velmoranImage.IM.sel[0])?.name',
    );
  };
  expect(await chosen([100, 150])).toBe('Photo');
  // The stroke covers y 40 to 60, so 52 is on its colour, while the places before and after are
  // beside it.
  expect(await chosen([100, 52])).toBe('Drawing');
  expect(await chosen([250, 50])).toBe('Photo');
});
