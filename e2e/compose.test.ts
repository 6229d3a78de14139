/*
 * Draws small made-up projects through the page's own `compose` and compares pixels of the result
 * with expected colours. Before a test the editor is opened and a function `colours` is put on the
 * page's global object: it normalises the items, composes one frame at time t and reads the wanted
 * points. The table of cases, the transitions and the spoken word go through `colours`; tests that
 * need another size, other pictures or rendered frames call the `__velmoran` hook themselves. What
 * crosses into `page.evaluate` has to be serialisable, so pictures and surfaces are made in the
 * page and stay there.
 */
import { expect, test } from './kit';

/**
 * Loose, since a test writes just the fields it is about and leaves the rest to `normItem`.
 */
type Item = Record<string, unknown>;

/** A project as the tests write it; what is left out has its default. */
interface Given {
  v1?: Item[];
  ovl?: Item[];
  texts?: Item[];
  /**
   * Keyed by track: `vh2: true` hides the overlays of lane 2.
   */
  tracks?: Record<string, boolean>;
  bg?: string;
  noGrade?: boolean;
  /**
   * Limits the levels: white comes out as 235 and black as 16.
   */
  legal?: boolean;
}

/**
 * The part of the page's global hook that is used here, typed by hand. It is reached through a
 * cast, so a change of these signatures in the editor shows when the tests run, not when they are
 * compiled. The keys of `frames` are the `mediaId`s of clips, and `VX` is spread under a project
 * to supply what the test leaves out.
 */
interface Hook {
  normItem(item: object, kind: string): object;
  compose(surface: object, width: number, height: number, t: number, frames: object, project: object): void;
  renderFrames(...given: unknown[]): AsyncIterable<{ g: OffscreenCanvasRenderingContext2D }>;
  VX: object;
}

/** 160 x 90 pixels: clip 1 is red, 2 green, 3 blue, 4 white, each with a black left quarter. */
const SIZE = { width: 160, height: 90 };

test.describe('a frame', () => {
  test.beforeEach(async ({ editor, page }) => {
    await editor.open('video');
    // The function runs in the page and can't see this module's constants, so the size is handed
    // over as an argument.
    await page.evaluate(({ width, height }) => {
      const hook = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      // `lime` is the pure 0, 255, 0 that GREEN expects; the CSS colour `green` would be 0, 128,
      // 0.
      const pictures = ['red', 'lime', 'blue', 'white'].map((colour) => {
        const img = new OffscreenCanvas(width, height);
        const pen = img.getContext('2d')!;
        pen.fillStyle = colour;
        pen.fillRect(0, 0, width, height);
        // The black quarter, columns 0 to 39 of 160, makes a picture lopsided. Without it
        // mirroring or cropping would leave a plain colour as it was.
        pen.fillStyle = 'black';
        pen.fillRect(0, 0, width / 4, height);
        return { img, iw: width, ih: height, rot: 0 };
      });
      Object.assign(globalThis, {
        // Points are fractions of the frame, so [0.9, 0.5] is pixel 144, 45. They have to stay
        // below 1, as 1 lies just outside the canvas and reads as zeros. The answer has one red,
        // green, blue triple for a point; alpha is dropped.
        colours(given: Given, t: number, points: [number, number][]) {
          const normal = (items: object[] = [], kind: string) => items.map((item) => hook.normItem(item, kind));
          // The order of the spreads matters: defaults first, then what the test gives, then the
          // normalised lists, which replace the raw ones from `given`. A list that is left out
          // becomes empty here, whatever the defaults hold.
          const project = {
            ...hook.VX,
            ...given,
            v1: normal(given.v1, 'v1'),
            ovl: normal(given.ovl, 'ovl'),
            texts: normal(given.texts, 'text'),
          };
          // A new surface for each call, so that nothing of an earlier frame can shine through.
          const surface = new OffscreenCanvas(width, height).getContext('2d')!;
          hook.compose(
            surface,
            width,
            height,
            t,
            { 1: pictures[0], 2: pictures[1], 3: pictures[2], 4: pictures[3] },
            project,
          );
          // Fractions of a pixel are cut off by `getImageData`: 0.97 × 160 = 155.2 reads column
          // 155.
          return points.map(([x, y]) => [
            ...surface.getImageData(x * width, y * height, 1, 1).data.slice(0, 3),
          ]);
        },
      });
    }, SIZE);
  });

  const RED = [255, 0, 0];
  const GREEN = [0, 255, 0];
  const BLUE = [0, 0, 255];
  const BLACK = [0, 0, 0];
  const WHITE = [255, 255, 255];
  // Four seconds long, with the id choosing the picture as well. `more` comes last and can
  // therefore replace any of these values.
  const clip = (id: number, more: Item = {}) => ({ id, mediaId: id, in: 0, out: 4, ...more });
  // The transition of 2 s overlaps the two clips: the first lasts from 0 to 4, the second begins
  // at 2 instead of 4. So the transition runs from 2 to 4 and is half-way at 3.
  const cut = (type: string) => ({ v1: [clip(1, { tr: { type, dur: 2 } }), clip(2)] });
  // Outside the black quarter of an unchanged picture, but inside it once the picture is mirrored.
  const right: [number, number] = [0.9, 0.5];
  const centre: [number, number] = [0.5, 0.5];

  // Name, project, time, points and the colour wanted at each point; the name continues "a frame".
  // Half-way through a crossfade red and green give 127, 128, 0. A dip reaches its full colour at
  // 3, so at 2.5 red has sunk to 127. Ends differ by kind: an overlay from 0 to 4 is gone at 4,
  // while a shape from 0 to 2 is still drawn at 2.
  const cases: [string, Given, number, [number, number][], number[][]][] = [
    ['of an empty project is its background', { bg: '#336699' }, 0, [centre], [[0x33, 0x66, 0x99]]],
    [
      'keeps to broadcast levels',
      { v1: [clip(4)], legal: true },
      1,
      [centre, [0.1, 0.5]],
      [
        [235, 235, 235],
        [16, 16, 16],
      ],
    ],
    ['shows the clip of its time', { v1: [clip(1), clip(2)] }, 5, [centre, [0.1, 0.5]], [GREEN, BLACK]],
    ['half-way through a crossfade has both', cut('cross'), 3, [centre], [[127, 128, 0]]],
    [
      'half-way between photos has both, with what fills the frame behind them',
      { v1: [clip(1, { fit: 'blur', tr: { type: 'cross', dur: 2 } }), clip(3, { fit: 'blur' })] },
      3,
      [centre, [0.99, 0.02]],
      [
        [127, 0, 128],
        [127, 0, 128],
      ],
    ],
    [
      'is filled to its edges behind a narrow photo',
      { v1: [clip(4, { fit: 'blur', xf: { x: 0, y: 0, scale: 0.1, rot: 0, opacity: 1 } })] },
      1,
      [[0.99, 0.5]],
      [[140, 140, 140]],
    ],
    ['under a dip is half black', cut('black'), 2.5, [centre], [[127, 0, 0]]],
    ['under a dip is all white in the middle', cut('white'), 3, [centre], [WHITE]],
    [
      'of a wipe is cut in the middle',
      cut('wipe'),
      3,
      [
        [0.4, 0.5],
        [0.6, 0.5],
      ],
      [GREEN, RED],
    ],
    ['of a circle has the next clip inside', cut('circle'), 3, [centre, [0.97, 0.05]], [GREEN, RED]],
    ['of an unknown transition is a crossfade', cut('sparkles'), 3, [centre], [[127, 128, 0]]],
    [
      'has higher lanes and later clips on top',
      { ovl: [clip(3, { start: 0, lane: 2 }), clip(1, { start: 0, lane: 0 }), clip(2, { start: 1, lane: 0 })] },
      2,
      [right],
      [BLUE],
    ],
    [
      'leaves hidden lanes out',
      { ovl: [clip(3, { start: 0, lane: 2 })], v1: [clip(1)], tracks: { vh2: true } },
      1,
      [right],
      [RED],
    ],
    [
      'no longer has an overlay at its end',
      { ovl: [clip(3, { start: 0, lane: 0 })], bg: '#ffffff' },
      4,
      [right],
      [WHITE],
    ],
    ['turns and mirrors clips', { v1: [clip(1, { flipH: true })] }, 1, [[0.1, 0.5], right], [RED, BLACK]],
    [
      'mirrors clips within their leaning box',
      {
        v1: [clip(1, { flipH: true, xf: { x: 0, y: 0, scale: 0.8, rot: 30, opacity: 1 } })],
        bg: '#0000ff',
      },
      1,
      // Its upper left corner stands high, its lower left one is outside; the black part is at the right.
      [
        [0.35, 0.12],
        [0.65, 0.12],
        [0.75, 0.75],
      ],
      [RED, BLUE, BLACK],
    ],
    ['is filled by a blurred clip', { v1: [clip(4, { efx: { blur: 1 } })] }, 1, [[0.99, 0.5]], [WHITE]],
    [
      'crops before it fits',
      {
        v1: [
          clip(1, { xf: { x: 0, y: 0, scale: 1, rot: 0, opacity: 1, crop: { l: 0.5, r: 0, t: 0, b: 0.5 } } }),
        ],
      },
      1,
      [[0.05, 0.5], right],
      [RED, RED],
    ],
    [
      'keeps what lies inside a mask',
      {
        v1: [
          clip(4, {
            mask: { type: 'rect', x: 0.25, y: 0, w: 0.3, h: 0.5, feather: 0, round: 0, invert: false },
          }),
        ],
        bg: '#0000ff',
      },
      1,
      [
        [0.75, 0.5],
        [0.55, 0.5],
        [0.75, 0.9],
      ],
      [WHITE, BLUE, BLUE],
    ],
    [
      'keeps what lies outside an inverted mask',
      {
        v1: [
          clip(4, {
            mask: { type: 'ellipse', x: 0.25, y: 0, w: 0.3, h: 0.5, feather: 0, round: 0, invert: true },
          }),
        ],
        bg: '#0000ff',
      },
      1,
      [
        [0.75, 0.5],
        [0.5, 0.5],
      ],
      [BLUE, WHITE],
    ],
    [
      'is graded under an adjustment layer, and only there',
      { v1: [clip(4)], ovl: [{ id: 9, adj: true, in: 0, out: 2, start: 0, lane: 0, fx: { exposure: -30 } }] },
      1,
      [right],
      [BLACK],
    ],
    [
      'is ungraded for comparing',
      {
        v1: [clip(4)],
        ovl: [{ id: 9, adj: true, in: 0, out: 2, start: 0, lane: 0, fx: { exposure: -30 } }],
        noGrade: true,
      },
      1,
      [right],
      [WHITE],
    ],
    [
      'has a fading title whose box doesn’t show through its letters',
      {
        v1: [clip(3)],
        texts: [
          {
            ...{ id: 7, text: '█', start: 0, dur: 4, lane: 0, anim: 'none', style: 'box', pos: 'middle' },
            ...{ color: '#ffffff', boxColor: '#000000', xf: { x: 0, y: 0, scale: 3, rot: 0, opacity: 0.5 } },
          },
        ],
      },
      1,
      [centre],
      [[128, 128, 255]],
    ],
    [
      'has shapes over everything, up to their very end',
      {
        v1: [clip(1)],
        texts: [
          { id: 7, text: '', shape: 'rect', start: 0, dur: 2, lane: 0, color: '#ffffff', sw: 3, anim: 'none' },
        ],
      },
      2,
      [centre, [0.5, 0.95]],
      [WHITE, RED],
    ],
  ];
  // The cases share one page, since `colours` leaves nothing behind on its surface. The first case
  // that fails ends the test.
  test('is drawn as the project says', async ({ page }) => {
    for (const [name, given, t, points, wanted] of cases) {
      const found = await page.evaluate(
        ([project, time, places]) =>
          (globalThis as unknown as { colours(...all: unknown[]): number[][] }).colours(project, time, places),
        [given, t, points] as const,
      );
      // Both lists are flattened, so index i is the same channel of the same point in each. Three
      // levels of tolerance let rounding pass, such as 127 or 128 for a half.
      const far = found.flat().some((part, i) => Math.abs(part - (wanted.flat()[i] ?? 0)) > 3);
      // Comparing names puts the case and the colours it really had into the failure message.
      expect(far ? `${name}: ${JSON.stringify(found)}` : name).toBe(name);
    }
  });

  test('begins and ends every transition without a jump, whatever the shapes of its clips', async ({
    page,
  }) => {
    const jumps = await page.evaluate(() => {
      const { __velmoran, colours } = globalThis as unknown as {
        __velmoran: { TRANSITIONS: [id: string, label: string][] };
        colours(...all: unknown[]): number[][];
      };
      const xf = { x: 0, y: 0, scale: 1, rot: 0, opacity: 1 };
      // Cropping 0.3 from both sides leaves 64 × 90 of the 160 × 90 pixels and takes the black
      // quarter away, too. That gives an upright picture, once fitted as usual and once filling
      // the frame, beside the whole one.
      const shapes = {
        whole: { xf },
        upright: { xf: { ...xf, crop: { l: 0.3, r: 0.3, t: 0, b: 0 } } },
        filling: { xf: { ...xf, crop: { l: 0.3, r: 0.3, t: 0, b: 0 } }, fit: 'fill' },
      };
      // Nine points, near the corners, the edges' middles and the centre, so that a jump beside an
      // upright picture is seen as well.
      const points = [0.03, 0.5, 0.97].flatMap((x) => [0.03, 0.5, 0.97].map((y) => [x, y]));
      const found: string[] = [];
      // The first entry of the list is skipped. The others are tried with nine pairs of shapes at
      // two borders, which makes 18 comparisons for a transition.
      for (const [id] of __velmoran.TRANSITIONS.slice(1)) {
        for (const [from, a] of Object.entries(shapes)) {
          for (const [to, b] of Object.entries(shapes)) {
            const clip = { in: 0, out: 4 };
            const tr = { type: id, dur: 2 };
            const v1 = [
              { ...clip, ...a, id: 1, mediaId: 1, tr },
              { ...clip, ...b, id: 2, mediaId: 2 },
            ];
            const at = (t: number) => colours({ v1, bg: '#0000ff' }, t, points).flat();
            // The moments just before and after the transition's start at 2 and its end at 4. They
            // are 0.002 s apart, a thousandth of its 2 s, so steady movement changes the colours
            // very little, and more than 20 levels counts as a jump.
            for (const [before, after] of [
              [1.999, 2.001],
              [3.999, 4.001],
            ] as const) {
              const old = at(before);
              if (at(after).some((part, i) => Math.abs(part - old[i]!) > 20))
                found.push(`${id}: ${from}, ${to}`);
            }
          }
        }
      }
      // Collected in the page instead of asserted there, so that a failure lists all the pairs
      // that jump. One that jumps at both borders is listed twice.
      return found;
    });
    expect(jumps).toEqual([]);
  });

  test('is filled to its edges by a graded clip, in a size that its picture doesn’t divide into', async ({
    page,
  }) => {
    const edge = await page.evaluate(
      (item) => {
        // The hook is called directly because `colours` is bound to 160 × 90 and its own four
        // pictures.
        const hook = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
        const img = new OffscreenCanvas(640, 360);
        const pen = img.getContext('2d')!;
        pen.fillStyle = 'white';
        pen.fillRect(0, 0, 640, 360);
        // At a height of 319 a picture of 640 × 360 is 567.1 pixels wide, not 568. Centred, it
        // would leave almost half a pixel free at either side.
        const surface = new OffscreenCanvas(568, 319).getContext('2d')!;
        const project = { ...hook.VX, v1: [hook.normItem(item, 'v1')] };
        hook.compose(surface, 568, 319, 1, { 1: { img, iw: 640, ih: 360, rot: 0 } }, project);
        return surface.getImageData(0, 160, 1, 1).data[0];
      },
      clip(1, { fx: { exposure: 1 } }),
    );
    // The leftmost column may be mixed with what lies behind the clip, but it must not be left
    // dark.
    expect(edge).toBeGreaterThan(100);
  });

  test('colours the word that is spoken', async ({ page }) => {
    // Each word is spoken for one second: 0 to 1, 1 to 2 and 2 to 3. The times 0.5, 1.5 and 2.5
    // below fall into the middle of them.
    const words = ['one', 'two', 'three'].map((w, i) => ({ w, s: i, e: i + 1 }));
    const caption = {
      id: 1,
      text: 'HHHHH HHHHH HHHHH',
      start: 0,
      dur: 3,
      lane: 0,
      pos: 'middle',
      style: 'plain',
      anim: 'none',
      color: '#ff0000',
      hl: '#0000ff',
      words,
    };
    const blues = await page.evaluate((item) => {
      const { colours } = globalThis as unknown as { colours(...all: unknown[]): number[][] };
      // A hundred points across the middle of the frame, so an index is also a percentage of the
      // width.
      const row = Array.from({ length: 100 }, (_, x): [number, number] => [x / 100, 0.5]);
      return [0.5, 1.5, 2.5].map((t) => {
        const found = colours({ texts: [item] }, t, row);
        // Keeps the columns in the highlight's blue and passes over the red of the other words.
        const at = found.flatMap(([r = 0, , b = 0], x) => (b > 128 && r < 128 ? [x] : []));
        // The mean column tells where the coloured word stands. With no blue column 0 / 0 gives
        // NaN, which fails the comparisons below.
        return at.reduce((sum, x) => sum + x, 0) / at.length;
      });
    }, caption);
    expect(blues[0]).toBeLessThan(40);
    expect(blues[1]).toBeGreaterThan(42);
    expect(blues[1]).toBeLessThan(58);
    expect(blues[2]).toBeGreaterThan(60);
  });

  test('has its titles broken into the same lines at every size', async ({ page }) => {
    const apart = await page.evaluate(async () => {
      const hook = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      // Lines break by the widths of letters, so the font has to be there before the first title
      // is measured.
      await document.fonts.load('700 40px "Bricolage Grotesque"');
      // Title n is shown from n to n + 0.9, so at n + 0.5 it stands alone in the frame. The first
      // has size `l`, as its id 0 counts as false, the others `m`.
      const texts = [
        'the and word everybody over it in the quick a lazy fox',
        'lazy in everybody a while nobody dog word',
        'fox it it it while word and the jumps because dog',
      ].map((text, id) => hook.normItem({ id, text, start: id, dur: 0.9, size: id ? 'm' : 'l' }, 'text'));
      // Composes at the given size, then shrinks the picture to 96 × 54, where frames of different
      // sizes can be compared value by value.
      const small = (width: number, height: number, t: number) => {
        const surface = new OffscreenCanvas(width, height).getContext('2d')!;
        hook.compose(surface, width, height, t, {}, { ...hook.VX, texts });
        const shrunk = new OffscreenCanvas(96, 54).getContext('2d')!;
        shrunk.imageSmoothingQuality = 'high';
        shrunk.drawImage(surface.canvas, 0, 0, 96, 54);
        return shrunk.getImageData(0, 0, 96, 54).data;
      };
      return texts.map((_, t) => {
        const large = small(1920, 1080, t + 0.5);
        // The largest difference in a single channel. Edges of letters differ a little between
        // sizes, but a word on another line puts letters where there was background.
        return small(568, 319, t + 0.5).reduce((most, v, i) => Math.max(most, Math.abs(v - large[i]!)), 0);
      });
    });
    for (const most of apart) expect(most).toBeLessThan(130);
  });

  test('has soft masks and blurred titles, too, where canvases know no filters', async ({ editor, page }) => {
    /** How many pixels are neither black nor white, of a mask's edge and of a title that comes in. */
    const soft = () =>
      page.evaluate(async () => {
        const hook = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
        // Needed on both runs, since the page opened in between is a new document with fonts of
        // its own.
        await document.fonts.load('700 40px "Bricolage Grotesque"');
        const white = new OffscreenCanvas(640, 360);
        const pen = white.getContext('2d')!;
        pen.fillStyle = 'white';
        pen.fillRect(0, 0, 640, 360);
        const mask = { type: 'rect', x: 0, y: 0, w: 0.5, h: 0.5, feather: 0.5, round: 0, invert: false };
        const clip = hook.normItem({ id: 1, mediaId: 1, in: 0, out: 4, mask }, 'v1');
        // Looked at 0.25 s after its start, while its blur is still clearing.
        const title = { id: 2, text: 'HHHH', start: 0, dur: 4, anim: 'blur', size: 'xl', style: 'plain' };
        const greys = (t: number, given: object) => {
          const surface = new OffscreenCanvas(640, 360).getContext('2d')!;
          const frames = { 1: { img: white, iw: 640, ih: 360, rot: 0 } };
          hook.compose(surface, 640, 360, t, frames, { ...hook.VX, ...given });
          const { data } = surface.getImageData(0, 0, 640, 360);
          // Every fourth value is the red one, which counts a pixel once. The bounds leave out
          // what is nearly black or nearly white.
          return data.filter((value, i) => i % 4 === 0 && value > 40 && value < 215).length;
        };
        return [greys(1, { v1: [clip] }), greys(0.25, { texts: [hook.normItem(title, 'text')] })];
      });
    // The browser's own filters give the measure, so this has to run before the page is opened
    // again.
    const own = await soft();
    // Opening the page anew drops the `colours` function of `beforeEach`; `soft` gets by with the
    // hook alone.
    await editor.open('video', '?cfshim');
    for (const [i, count] of (await soft()).entries()) {
      // The count may differ by some 30 to 40 per cent, as two ways of blurring don't agree
      // exactly. Hard edges would leave far fewer greys and fall below 0.7.
      expect(count / own[i]!, ['mask', 'title'][i]).toBeGreaterThan(0.7);
      expect(count / own[i]!, ['mask', 'title'][i]).toBeLessThan(1.4);
    }
  });

  test('has rarer letters in their font from the first one on', async ({ page }) => {
    const [first, second] = await page.evaluate(async () => {
      const hook = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      const title = { id: 1, text: 'Щука', start: 0, dur: 1, size: 'xl', font: 'g:Montserrat', anim: 'none' };
      const project = { ...hook.VX, texts: [hook.normItem(title, 'text')] };
      const picture = async () => {
        // Returning from within the loop takes the first frame and closes the iterator.
        for await (const { g } of hook.renderFrames(0.5, 0.51, 100, 160, 90, undefined, project)) {
          return g.getImageData(0, 0, 160, 90).data.join();
        }
      };
      // This must come before the wait for the fonts: the first picture shows whether
      // `renderFrames` itself waits for the Cyrillic letters. The second is drawn when they are
      // surely loaded.
      const before = await picture();
      await document.fonts.ready;
      return [before, await picture()];
    });
    // Compares to a boolean, so that a failure doesn't print two strings of 57,600 values each.
    expect(first === second).toBe(true);
  });
});
