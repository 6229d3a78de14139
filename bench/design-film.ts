/** An animated design saved as MP4, against the platform's encoder alone on the very same finished frames. */
import type { ImageEditorState, PixelLayer, ShapeLayer, TextLayer } from '../src/image/core';
import type { FileSink } from '../src/shell';
import { inEditor } from './kit/page';
import { againstBareEncoder, tellRates } from './parts/bare-encoder';
import type { Bench } from './run';

declare const __velmoranImage: {
  IM: ImageEditorState;
  imStartDoc(w: number, h: number, name?: string, bg?: string | null): Promise<boolean>;
  imAddText(options: Partial<TextLayer>): TextLayer;
  imAddShape(kind: string): ShapeLayer;
  imAddImageBlob(file: Blob, name?: string, options?: { cover?: boolean }): Promise<PixelLayer | undefined>;
  imAnimateAll(preset: string): void;
  imAddPage(copy?: boolean): void;
  imExportMotion(kind: string, size: number, options: { sink: FileSink }): Promise<void>;
};
/**
 * Declares for the type checker what run puts on the page's global object under this name.
 */
declare const compare: typeof againstBareEncoder;

/** How fast memory is changes by the second on shared machines, and with it each round. */
const ROUNDS = 12;

const run = () =>
  inEditor(async (page) => {
    await page.goto('/#image');
    await page.locator('#imSizes').waitFor();
    // The function travels as its source text, so it can use only what it defines itself and what
    // the page offers. Anything from its module's scope would be undefined there.
    await page.evaluate(`globalThis.compare = ${againstBareEncoder}`);
    const rates = await page.evaluate(async (rounds) => {
      const editor = __velmoranImage;
      await editor.imStartDoc(1280, 720, 'Film', '#203040');
      const photo = await (await fetch('/demo/bunny-photo.jpg')).blob();
      // Awaited, so that the photo is in the design before the shape and the texts are added.
      await editor.imAddImageBlob(photo, 'Photo', { cover: true });
      Object.assign(editor.imAddShape('rect'), { x: 80, y: 420, w: 700, h: 220, fill: '#e3c58c', radius: 20 });
      const shadow = { x: 0, y: 6, b: 18, c: '#000000' };
      const texts: Partial<TextLayer>[] = [
        { text: 'The weekend is yours', size: 90, x: 100, y: 100, w: 1000, shadow },
        { text: 'Two nights by the sea, with breakfast', size: 44, x: 100, y: 440, w: 640 },
        { text: 'Book now', size: 60, x: 860, y: 520, w: 360 },
      ];
      for (const text of texts) editor.imAddText(text);
      // Has to come after the last layer is added and before the next line, which relies on that
      // layer having an animation.
      editor.imAnimateAll('mix');
      editor.IM.doc!.layers.at(-1)!.anim!.loop = 'pulse';
      // Copies the finished page three times, which makes four. Earlier copies would lack the
      // layers or their animation.
      for (let pages = 1; pages < 4; pages++) editor.imAddPage(true);
      // The sink keeps nothing, so writing to a disk is not part of the time.
      return compare(() => editor.imExportMotion('mp4', 1, { sink: () => true }), rounds, 300);
    }, ROUNDS);
    tellRates(rates);
  });

export default { name: 'An animated design of four pages as MP4, at 720p', run } satisfies Bench;
