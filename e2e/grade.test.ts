/*
 * Renders small pictures through the editor's colour pass and compares single pixels with values
 * worked out by hand. `gradeIn` does the round trip: it paints the colours, builds a clip with the
 * changes, grades it in the page and returns two corner pixels. The tables of cases hold the
 * input, the change and the expected colour, mostly as the formula itself so that the sum can be
 * followed. The page stays open through a table, so project settings last from one case to the
 * next unless they are set again.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './kit';

type Pixel = [red: number, green: number, blue: number, alpha: number];

/** A picture of one colour, or of four: top left, top right, bottom left, bottom right. */
type Colours = [string] | [string, string, string, string];

interface Hook {
  normItem(clip: object, kind: string): Record<string, unknown>;
  colorPass(
    picture: HTMLCanvasElement,
    width: number,
    height: number,
    clip: object,
    largest?: number,
  ): OffscreenCanvas;
  VX: { luts: Record<string, object>; aces?: boolean };
  parseCube(text: string): object;
}

/** The graded colour of the top left and of the bottom right corner. */
const gradeIn =
  (page: Page) =>
  (colours: Colours, change: object, project: object = {}) =>
    page.evaluate(
      ([given, changes, also]) => {
        const hook = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
        const picture = document.createElement('canvas');
        picture.width = picture.height = 16;
        const pen = picture.getContext('2d')!;
        for (const [i, colour] of (given as string[]).entries()) {
          pen.fillStyle = colour;
          if (given.length === 1) pen.fillRect(0, 0, 16, 16);
          else pen.fillRect((i % 2) * 8, (i >> 1) * 8, 8, 8);
        }
        hook.VX.luts['invert'] = hook.parseCube(
          `LUT_3D_SIZE 2\n${Array.from({ length: 8 }, (_, i) => [i & 1, (i >> 1) & 1, i >> 2].map((c) => 1 - c).join(' ')).join('\n')}`,
        );
        // ACES is switched off unless a case asks for it, as the setting would otherwise outlive
        // the case that turned it on.
        Object.assign(hook.VX, { aces: false }, also);
        const clip = hook.normItem({ id: 1, in: 0, out: 1 }, 'v1') as { fx: object };
        const { fx, ...rest } = changes as { fx?: object };
        Object.assign(clip, rest);
        // `fx` is merged into the clip's own so that the settings a case doesn't name keep their
        // defaults. Everything else, such as `key`, `efx` or `nodes`, replaces the clip's value as
        // a whole.
        Object.assign(clip.fx, fx);
        const result = document.createElement('canvas');
        result.width = result.height = 16;
        const out = result.getContext('2d')!;
        out.drawImage(hook.colorPass(picture, 16, 16, clip), 0, 0);
        return [
          [...out.getImageData(1, 1, 1, 1).data],
          [...out.getImageData(14, 14, 1, 1).data],
        ] as unknown as [Pixel, Pixel];
      },
      [colours, change, project] as const,
    );
/**
 * Channels may be off by less than 3, as the wanted values are often fractions and the found ones
 * are whole numbers.
 */
const near = (found: Pixel, wanted: Pixel) => {
  for (const [i, part] of wanted.entries())
    expect(Math.abs(found[i]! - part), `${found} for ${wanted}`).toBeLessThan(3);
};

const grey = (value: number): Pixel => [value, value, value, 255];

test('each step of the grade changes colours as its formula says', async ({ editor, page }) => {
  await editor.open('video');
  const grade = gradeIn(page);
  // 42.52 + 71.52 + 3.61 = 117.65, the grey that is left when the colour is taken out.
  const luma = 0.2126 * 200 + 0.7152 * 100 + 0.0722 * 50;

  // Some of the sums: a stop more takes 80 to 80 × 1.37 = 109.6, since light doubles before the
  // 2.2 gamma. The contrast turns around the middle, so 180 becomes 52.5 × 1.5 + 127.5 = 206.25.
  // Black and white does the same to the luma with 1.7, from 117.65 to 110.8. Blue outside the
  // chosen hue is left as a dim grey of 3.7, which just tells it from black.
  const cases: [string, Colours, object, Pixel, object?][] = [
    ['nothing', ['rgb(200,100,50)'], {}, [200, 100, 50, 255]],
    ['a stop brighter', ['rgb(80,80,80)'], { fx: { exposure: 1 } }, grey(80 * 2 ** (1 / 2.2))],
    ['without colour', ['rgb(200,100,50)'], { fx: { sat: -1 } }, grey(luma)],
    ['more contrast', ['rgb(180,180,180)'], { fx: { contrast: 0.5 } }, grey((180 - 127.5) * 1.5 + 127.5)],
    ['faded', ['rgb(0,0,0)'], { fx: { fade: 1 } }, grey(25.5)],
    ['colour table', ['rgb(200,100,50)'], { fx: { lut: 'invert' } }, [55, 155, 205, 255]],
    ['half a colour table', ['rgb(255,255,255)'], { fx: { lut: 'invert', lutMix: 0.5 } }, grey(127.5)],
    [
      'curve',
      ['rgb(255,255,255)'],
      {
        fx: {
          curves: {
            g: [
              [0, 0],
              [1, 0.5],
            ],
          },
        },
      },
      [255, 127.5, 255, 255],
    ],
    ['wheel', ['rgb(0,0,0)'], { fx: { wheels: { off: { x: 0, y: 0, l: 1 } } } }, grey(0.12 * 255)],
    [
      'the chosen colour alone',
      ['rgb(0,0,255)'],
      { fx: { qh: 0, qw: 40, qsoft: 0.1, qshow: 1 } },
      grey(0.0722 * 0.2 * 255),
    ],
    [
      'green screen',
      ['#00ff00'],
      { key: { on: true, color: '#00ff00', sim: 0.2, smooth: 0.1, spill: 0.5 } },
      [0, 0, 0, 0],
    ],
    [
      'unkeyed red',
      ['#ff0000'],
      { key: { on: true, color: '#00ff00', sim: 0.2, smooth: 0.1, spill: 0 } },
      [255, 0, 0, 255],
    ],
    ['black and white', ['rgb(200,100,50)'], { efx: { noir: 1 } }, grey((luma - 127.5) * 1.7 + 127.5)],
    ['ACES and back', ['rgb(120,120,120)'], {}, grey(120), { aces: true }],
  ];
  for (const [name, colours, change, wanted, project] of cases) {
    // The cases run one after the other, as they share the page's project settings.
    await test.step(name, async () => near((await grade(colours, change, project))[0], wanted));
  }
  const [left, right] = await grade(['#ff0000', '#00ff00', '#0000ff', '#ffffff'], { efx: { mirror: 2 } });
  near(left, [255, 0, 0, 255]);
  // The bottom right was white. Red there shows that the top left corner was mirrored across both
  // axes.
  near(right, [255, 0, 0, 255]);
});

test('colour nodes build on each other, each for its part of the picture', async ({ editor, page }) => {
  await editor.open('video');
  const grade = gradeIn(page);
  // Exposure in stops, worked out on the gamma-coded value: 80 becomes 109.6 with one stop and
  // 150.2 with two.
  const stops = (value: number, ex: number) => value * 2 ** (ex / 2.2);
  const [dark, half, double] = [grey(80), grey(stops(80, 1)), grey(stops(80, 2))];
  const brighter = { ex: 1 };
  // A hard edge: of the two pixels looked at, the one at the top left is inside and the one at the
  // bottom right is outside.
  const left = { win: { type: 'rect', x: 0, y: 0.5, w: 0.5, h: 2, soft: 0 } };
  const upper = { win: { type: 'grad', soft: 0.1 } };
  const red = { q: { on: true, h: 0, w: 40 } };
  // The `id` has to be the one that `gradeIn` gives its clip, and `n` is the index of the node to
  // show.
  const shown = { nodeShow: { id: 1, n: 0 } };
  const none = { nodeShow: null };

  // Nodes without a mode work on the result before them, so two stops add up. Parallel ones start
  // from the same picture and are averaged, with the first node counted in: (109.6 + 80 + 150.2) /
  // 3 = 113.3. A layer also starts from there, or its two stops would come to three where it
  // covers the first node. A node without a mode ends the group: (80 + 150.2) / 2 = 115.1 goes on
  // and becomes 157.8. The last case must follow the one before it, because it takes back
  // `nodeShow`.
  const cases: [string, Colours, object[], [Pixel, Pixel], object?][] = [
    ['one', ['#505050'], [brighter], [half, half]],
    ['without strength', ['#505050'], [{ ...brighter, mix: 0 }], [dark, dark]],
    ['one after the other', ['#505050'], [brighter, brighter], [double, double]],
    ['turned off', ['#505050'], [brighter, { ...brighter, on: false }], [half, half]],
    [
      'side by side',
      ['#505050'],
      [brighter, { mode: 'parallel' }, { mode: 'parallel', ex: 2 }],
      [grey((half[0] + 80 + double[0]) / 3), grey((half[0] + 80 + double[0]) / 3)],
    ],
    ['one over the other', ['#505050'], [brighter, { mode: 'layer', ex: 2, ...left }], [double, half]],
    [
      'after a group',
      ['#505050'],
      [{ mode: 'parallel' }, { mode: 'parallel', ex: 2 }, { con: 0 }, { sat: -1, ...brighter }],
      [grey(stops((80 + double[0]) / 2, 1)), grey(stops((80 + double[0]) / 2, 1))],
    ],
    ['the sky', ['#505050'], [{ ...brighter, ...upper }], [half, dark]],
    ['the ground', ['#505050'], [{ ...brighter, win: { ...upper.win, inv: true } }], [dark, half]],
    [
      'one colour',
      ['#ff0000', '#000000', '#000000', '#0000ff'],
      [{ sat: -1, ...red }],
      [grey(0.2126 * 255), [0, 0, 255, 255]],
    ],
    [
      'a curve',
      ['#ffffff'],
      [
        {
          curves: {
            g: [
              [0, 0],
              [1, 0.5],
            ],
          },
        },
      ],
      [
        [255, 127.5, 255, 255],
        [255, 127.5, 255, 255],
      ],
    ],
    [
      'what is selected',
      ['#505050'],
      [{ ...left }],
      [[0.75 * 255 + 25, 0.69 * 255 + 25, 0.225 * 255 + 25, 255], grey(20)],
      shown,
    ],
    ['in the file', ['#505050'], [{ ...left }], [dark, dark], none],
  ];
  for (const [name, colours, nodes, [first, last], project] of cases) {
    await test.step(name, async () => {
      // The nodes reach the clip as a property of their own, not through `fx`.
      const found = await grade(colours, { nodes }, project);
      near(found[0], first);
      near(found[1], last);
    });
  }
});

test('effects are as coarse in a small picture as in a large one', async ({ editor, page }) => {
  await editor.open('video');
  const apart = await page.evaluate(() => {
    const hook = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    const picture = document.createElement('canvas');
    Object.assign(picture, { width: 960, height: 540 });
    const pen = picture.getContext('2d')!;
    pen.fillStyle = pen.createLinearGradient(0, 0, 960, 0);
    pen.fillStyle.addColorStop(0, '#000');
    pen.fillStyle.addColorStop(1, '#fff');
    pen.fillRect(0, 0, 960, 540);
    const clip = hook.normItem({ id: 1, in: 0, out: 1, efx: { pix: 1 } }, 'v1');
    // The same picture and clip, once with 960 and once with 240 as the largest size. If the
    // blocks had a fixed number of pixels, they would look four times as wide in the small result.
    const [large, small] = [960, 240].map((largest) => {
      const result = new OffscreenCanvas(240, 1).getContext('2d')!;
      // Smoothing would blur the edges of the blocks and hide a difference in their width.
      result.imageSmoothingEnabled = false;
      result.drawImage(hook.colorPass(picture, 960, 540, clip, largest), 0, 0, 240, 1);
      return result.getImageData(0, 0, 240, 1).data;
    });
    // 240 pixels of 4 bytes are 960 values, so this is the mean difference per value. Alpha is
    // counted too.
    return large!.reduce((sum, value, i) => sum + Math.abs(value - small![i]!), 0) / 960;
  });
  expect(apart).toBeLessThan(0.5);
});
