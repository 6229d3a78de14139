/*
 * Compares pixels to check the drawing code: the graphics card against plain sums, a partly
 * renewed picture against a whole one, and exports against colours known beforehand. The first two
 * tests load a module into the page. The others send scripts as strings that begin with DESIGN,
 * which unpacks some of the page's functions and brings helpers for making pictures and layers and
 * for reading pixels. Because DESIGN reads the page's global at once, openEditor has to run first.
 */
import type { Page } from '@playwright/test';
import { ADJUST_SLIDERS } from '../src/image/core/content/photo';
import { type Editor, expect, test } from './kit';
import { pageModule } from './kit/page-module';

test('the graphics card works photos out as plain sums do', async ({ page }) => {
  const sums = await pageModule<typeof import('./parts/photo-sums')>(page, 'e2e/parts/photo-sums.ts');
  // Each alone, since one that the card doesn't know does nothing there. Blurring comes before the sums.
  const alone = ADJUST_SLIDERS.filter(([key]) => key !== 'blur').map(([key, , , most]) => ({ [key]: most }));
  const sliders = [
    ...alone,
    { exp: 20, bri: 10, con: 30, temp: 40, tint: -30 },
    { hi: -70, sh: 60, hue: 70 },
    { sat: 50, vib: 60, sepia: 40 },
    { gray: 60, inv: 30, vig: 80, grain: 100 },
    { sharp: 100 },
    {
      lvB: 30,
      lvW: 220,
      gam: 1.4,
      curve: [
        [0, 0],
        [0.3, 0.2],
        [1, 1],
      ] as [number, number][],
      con: 20,
    },
  ];
  for (const adj of sliders) {
    for (const cell of [1, 2]) {
      const { apart, changed } = await sums.evaluate(({ compare }, args) => compare(...args), [
        adj,
        cell,
      ] as const);
      // A rounding more or less grows with the sharpening and the curve.
      expect(apart, JSON.stringify(adj)).toBeLessThanOrEqual(3);
      // Two pictures that nothing was done to would agree perfectly, so the effect itself must
      // show as well.
      expect(changed).toBeGreaterThan(10);
    }
  }
});

test('after a stroke only its place is worked out anew, and nobody sees where that ends', async ({ page }) => {
  const sums = await pageModule<typeof import('./parts/photo-sums')>(page, 'e2e/parts/photo-sums.ts');
  for (const [adj, longest] of [
    [{ sat: 50, vig: 60, grain: 40 }, 1204],
    [{ con: 30, sharp: 90 }, 1204],
    [{ con: 30, sharp: 90, gam: 1.3 }, 500],
  ] as const) {
    const { apart, changed } = await sums.evaluate(({ paintOn }, args) => paintOn(...args), [
      adj,
      longest,
    ] as const);
    expect(apart, JSON.stringify(adj)).toBeLessThanOrEqual(2);
    expect(changed).toBeGreaterThan(100);
  }
});

/** A design with the pixels of a photo, made by the hook object. */
const DESIGN = `
  const { imStartDoc, IM, IMB } = __velmoranImage;
  const pixels = (w, h) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: w, height: h });
    const context = canvas.getContext('2d');
    const sky = context.createLinearGradient(0, 0, w, h);
    ['#204080', '#f0c080', '#803020', '#f8f8f0'].forEach((colour, i) => sky.addColorStop(i / 3, colour));
    context.fillStyle = sky;
    context.fillRect(0, 0, w, h);
    return canvas;
  };
  const keep = (id, cv) => IMB.set(id, { cv, w: cv.width, h: cv.height, blob: null });
  const dataOf = (cv) => cv.getContext('2d').getImageData(0, 0, cv.width, cv.height).data;
  const far = (a, b) => a.reduce((most, byte, i) => Math.max(most, Math.abs(byte - b[i])), 0);
  const at = (cv, x, y) => [...cv.getContext('2d').getImageData(x, y, 1, 1).data];
  const layer = (fields) => ({ id: 'l' + IM.doc.layers.length, name: '', x: 0, y: 0, w: 200, h: 200, ...fields });
`;

/**
 * The check is sent as a string and goes through window, so it gives false, not an error, as long
 * as the page's global isn't there.
 */
async function openEditor({ editor, page }: { editor: Editor; page: Page }): Promise<void> {
  await editor.open('image');
  await expect.poll(() => page.evaluate('!!window.__velmoranImage?.imStartDoc')).toBe(true);
}

test('threads work a large photo out without seams, with every slider', async ({ editor, page }) => {
  await openEditor({ editor, page });
  // The same pixels are kept under two ids, so the export has to work out its own picture and
  // can't hand back the one from imAdjusted. The layer covers the page at full size, which puts
  // both results pixel on pixel; far gives the largest difference of any byte.
  const apart = await page.evaluate(`(async () => { ${DESIGN}
    await imStartDoc(2400, 1500, 'Photo');
    const adj = { exp: 10, con: 20, sat: 30, vig: 60, grain: 50, sharp: 60, blur: 20, gam: 1.2 };
    keep('b1', pixels(2400, 1500));
    keep('b2', pixels(2400, 1500));
    IM.doc.layers = [layer({ type: 'image', src: 'b2', w: 2400, h: 1500, adj })];
    const here = __velmoranImage.imAdjusted('b1', adj);
    return far(dataOf(here), dataOf(await __velmoranImage.imExportCanvas(IM.doc)));
  })()`);
  expect(apart).toBeLessThanOrEqual(2);
});

test('opacity counts once, a mask cuts, an outline has its width, and adjustments keep the page see-through', async ({
  editor,
  page,
}) => {
  await openEditor({ editor, page });
  // Three red shapes stand side by side on a page without a background. The first covers x 25 to
  // 225. The second covers 275 to 475, of which the mask, stretched from 10 pixels to 200, keeps
  // the part up to 375. The third covers 550 to 650, with its outline reaching out to 530. Ids are
  // set by hand, since layer derives them from the length of IM.doc.layers, which doesn't grow
  // while the list is being made.
  const seen = (await page.evaluate(`(async () => { ${DESIGN}
    await imStartDoc(1000, 250, 'Layers', null);
    const mask = Object.assign(document.createElement('canvas'), { width: 10, height: 10 });
    mask.getContext('2d').fillRect(0, 0, 5, 10);
    keep('bm', mask);
    const box = { type: 'shape', kind: 'rect', y: 25, fill: '#ff0000' };
    IM.doc.layers = [
      layer({ ...box, x: 25, stroke: { w: 40, c: '#0000ff' }, opacity: 0.5 }),
      layer({ ...box, x: 275, mask: 'bm' }),
      layer({ ...box, x: 550, w: 100, h: 100, fx: { stroke: { on: true, c: '#00ff00', w: 20 } } }),
    ].map((made, i) => ({ ...made, id: 'l' + i }));
    const plain = await __velmoranImage.imExportCanvas(IM.doc);
    IM.doc.layers.push(layer({ type: 'adjust', w: 1000, h: 250, adj: { gray: 100 }, id: 'l9' }));
    const gray = await __velmoranImage.imExportCanvas(IM.doc);
    return {
      border: at(plain, 35, 125), fill: at(plain, 125, 125), kept: at(plain, 300, 125), cut: at(plain, 400, 125),
      outline: at(plain, 535, 75), beside: at(plain, 525, 75), gray: at(gray, 300, 125), empty: at(gray, 900, 125),
    };
  })()`)) as Record<string, number[]>;
  // Half opacity gives 128 of 255, with pure blue on the border: had stroke and fill been faded
  // one by one, red would shine through. Gray turns red into 54, about 0.2126 × 255, and leaves
  // the empty page at alpha 0.
  expect(seen).toEqual({
    border: [0, 0, 255, 128],
    fill: [255, 0, 0, 128],
    kept: [255, 0, 0, 255],
    cut: [0, 0, 0, 0],
    outline: [0, 255, 0, 255],
    beside: [0, 0, 0, 0],
    gray: [54, 54, 54, 255],
    empty: [0, 0, 0, 0],
  });
});

test('an adjustment with a mask stays on its part of the picture when the page gets another size', async ({
  editor,
  page,
}) => {
  await openEditor({ editor, page });
  // The page grows by 400 and the content moves to its middle, so the red shape runs from 200 to
  // 600 and the masked half from 200 to 400. The points lie 10 inside these borders: 210 and 390
  // are gray, 410 and 590 still red. A mask left at 0 to 200 would show as 255 at 210.
  const seen = await page.evaluate(`(async () => { ${DESIGN}
    await imStartDoc(400, 100, 'Wider', null);
    const mask = Object.assign(document.createElement('canvas'), { width: 400, height: 100 });
    mask.getContext('2d').fillRect(0, 0, 200, 100);
    keep('bm', mask);
    IM.doc.layers = [
      layer({ type: 'shape', kind: 'rect', w: 400, h: 100, fill: '#ff0000' }),
      layer({ type: 'adjust', w: 400, h: 100, adj: { gray: 100 }, mask: 'bm', id: 'l1' }),
    ];
    __velmoranImage.imResizeDoc(800, 100, false);
    const wider = await __velmoranImage.imExportCanvas(IM.doc);
    return [210, 390, 410, 590].map((x) => at(wider, x, 50)[0]);
  })()`);
  expect(seen).toEqual([54, 54, 255, 255]);
});

test('a round photo with a shadow shows however near one looks at it', async ({ editor, page }) => {
  await openEditor({ editor, page });
  // view draws a window of 4 by 4 page units at 16 times the size and reads its middle, which is
  // the page point x + 2. The photo ends at 2000 and its shadow, moved by 9, at 2009: 2006 must be
  // blue and 2012 empty. Drawn whole at this scale, the layer would be 32000 pixels wide.
  const seen = (await page.evaluate(`(async () => { ${DESIGN}
    await imStartDoc(2000, 2000, 'Near', null);
    keep('b1', pixels(20, 20));
    const photo = layer({ type: 'image', src: 'b1', w: 2000, h: 2000, radius: 50, shadow: { x: 9, y: 0, b: 0, c: '#0000ff' } });
    const view = (x) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 64 });
      const context = canvas.getContext('2d');
      context.setTransform(16, 0, 0, 16, -16 * x, -16 * 1000);
      __velmoranImage.imDrawLayer(context, photo, { scale: 16, full: false }, IM.doc);
      return at(canvas, 32, 32);
    };
    return { middle: view(1000), shadow: view(2004), beside: view(2010) };
  })()`)) as Record<string, number[]>;
  expect(seen['middle']![3]).toBe(255);
  expect(seen['shadow']).toEqual([0, 0, 255, 255]);
  expect(seen['beside']![3]).toBe(0);
});

test('a text is saved in its own font, which the site brings', async ({ editor, page }) => {
  await openEditor({ editor, page });
  // The right end of the text is the last column with a dark pixel: i runs over the red values,
  // and (i / 4) % 900 is the column on a page 900 wide. The three runs share IM.doc, so they
  // follow one another.
  const widths = (await page.evaluate(`(async () => { ${DESIGN}
    await imStartDoc(900, 200, 'Text');
    const widthIn = async (font) => {
      IM.doc.layers = [layer({ type: 'text', text: 'Wide words', size: 90, w: 900, align: 'left', font })];
      const data = dataOf(await __velmoranImage.imExportCanvas(IM.doc));
      let right = 0;
      for (let i = 0; i < data.length; i += 4) if (data[i] < 128) right = Math.max(right, (i / 4) % 900);
      return right;
    };
    return [await widthIn('Instrument Sans'), await widthIn('Bebas Neue'), await widthIn('Press Start 2P')];
  })()`)) as number[];
  const [fallback, narrow, wide] = widths as [number, number, number];
  // A font that failed to load would be drawn in another one and could come out as wide as the
  // fallback; the margins show real differences.
  expect(narrow).toBeLessThan(0.9 * fallback);
  expect(wide).toBeGreaterThan(1.3 * fallback);
});

test('while one of many layers moves, the others are not drawn again, and the page looks the same', async ({
  editor,
  page,
}) => {
  await openEditor({ editor, page });
  // The count hangs on the prototype, so it takes in other canvases of the page too. The loop
  // moves l30 by 50 to the right and back in turn until one frame needs fewer than 25 calls, or
  // 500 tries are over. frame waits for the animation frame and a timeout after it, so that the
  // canvas is read once it is drawn. Shifting ox and back then forces a full drawing of the same
  // picture to compare with.
  const seen = (await page.evaluate(`(async () => { ${DESIGN}
    await imStartDoc(1200, 900, 'Many');
    IM.doc.layers = Array.from({ length: 60 }, (_, i) => ({
      ...layer(i % 2 ? { type: 'text', text: 'Words', size: 40 } : { type: 'shape', kind: 'star', fill: '#3b82f6' }),
      ...{ id: 'l' + i, x: (i * 97) % 1000, y: (i * 61) % 700, h: 100, blend: i === 45 ? 'multiply' : undefined },
    }));
    // Until the font is there. The page stays where it is, whatever else arrives.
    await __velmoranImage.imExportCanvas(IM.doc);
    IM.autoFit = false;
    let strokes = 0;
    for (const name of ['fill', 'fillText', 'drawImage']) {
      const draw = CanvasRenderingContext2D.prototype[name];
      CanvasRenderingContext2D.prototype[name] = function (...given) {
        strokes++;
        return draw.apply(this, given);
      };
    }
    const frame = async () => {
      __velmoranImage.imDraw();
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      return dataOf(document.getElementById('imCanvas'));
    };
    IM.sel = ['l30'];
    await frame();
    await frame();
    // Fonts may still arrive, and then one frame draws everything; the start screen paints its templates meanwhile.
    await document.fonts.ready;
    let moved;
    let few = Infinity;
    for (let i = 0; i < 500 && few >= 25; i++) {
      IM.doc.layers[30].x += i % 2 ? -50 : 50;
      strokes = 0;
      moved = await frame();
      few = strokes;
    }
    // Another place on the stage, and back: everything is drawn anew.
    IM.ox += 7;
    await frame();
    IM.ox -= 7;
    strokes = 0;
    const anew = await frame();
    return { few, all: strokes, apart: far(moved, anew) };
  })()`)) as Record<'few' | 'all' | 'apart', number>;
  expect(seen.all).toBeGreaterThan(60);
  expect(seen.few).toBeLessThan(25);
  // Edges that lie over each other are rounded in another order.
  expect(seen.apart).toBeLessThanOrEqual(8);
});
