/** Cards of templates: those that make themselves, beside drawing the same designs when they are finished. */
import { inEditor, openImages } from './kit/page';
import type { Bench } from './run';

/**
 * The page builds and draws a set of template cards, then the time is divided by that of drawing
 * the same designs already built. A ratio of 1 would mean that building costs nothing. compare
 * runs wholly in the page, so it gets its numbers as arguments and finds the editor's functions on
 * the window. The limit is only printed beside the ratio; going over it doesn't fail.
 */
interface Page {
  bg: unknown;
  layers: object[];
}
type Template = [string, string, w: number, h: number, object, { font: string }[]];

interface Hook {
  IM_TEMPLATES: Template[];
  VC26?: { mat(id: number): number };
  font(family: string): Promise<void>;
  imTplBuild(template: Template, w: number, h: number): Page;
  imRender(context: CanvasRenderingContext2D, page: object, how: object): void;
}

const CARDS = 18;
const SIDE = 440;
const MOST = 2;

/** In the page: how many times as long it takes to build and draw. */
async function compare([count, side]: readonly [number, number]): Promise<number> {
  const { IM_TEMPLATES, VC26, font, imTplBuild, imRender } = (window as never as { __velmoranImage: Hook })
    .__velmoranImage;
  // mat turns a running number into a place in IM_TEMPLATES, so these are the first 18 by that
  // numbering.
  const templates = Array.from({ length: count }, (_, id) => IM_TEMPLATES[VC26!.mat(id)]!);
  // Fonts are loaded before the clock starts, or the first drawing would pay for them.
  await Promise.all(templates.flatMap(([, , , , , stubs]) => stubs.map((stub) => font(stub.font))));
  // Spreading reads each element of the template, yet imTplBuild is handed the entry itself and
  // not the copy.
  const build = ([...template]: Template, i: number) => imTplBuild(templates[i]!, template[2], template[3]);
  const finished = templates.map(build);
  const draw = (page: Page, i: number) => {
    const [, , w, h] = templates[i]!;
    // The longer side becomes 440 pixels: a design of 1080 by 1920 is scaled by 0.229 to 247 by
    // 440, as a canvas drops the fraction of its width.
    const scale = side / Math.max(w, h);
    const canvas = Object.assign(document.createElement('canvas'), { width: w * scale, height: h * scale });
    const context = canvas.getContext('2d')!;
    context.scale(scale, scale);
    // The template's size comes first, so a size that the page itself carries would win.
    imRender(context, { w, h, ...page }, { scale, full: true });
    // Whatever was put off is drawn now.
    context.getImageData(0, 0, 1, 1);
  };
  const time = (work: () => void) => {
    const times = Array.from({ length: 15 }, () => {
      const start = performance.now();
      work();
      return performance.now() - start;
    });
    // The eighth of fifteen sorted times is the middle one, which a few slow runs can't shift.
    return times.sort((a, b) => a - b)[7]!;
  };
  const drawn = time(() => finished.forEach(draw));
  return time(() => templates.map(build).forEach(draw)) / drawn;
}

function run(): Promise<void> {
  return inEditor(async (page) => {
    await openImages(page);
    // compare takes VC26 for granted, so it has to be there first.
    await page.waitForFunction(() => (window as never as { __velmoranImage: Hook }).__velmoranImage.VC26);
    const ratio = await page.evaluate(compare, [CARDS, SIDE] as const);
    console.log(`  building and drawing ${CARDS}: ${ratio.toFixed(2)} times as long (at most ${MOST})`);
  });
}

export default { name: 'Cards of templates', run } satisfies Bench;
