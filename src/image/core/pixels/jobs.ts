/** Making files of pixels, which takes too long for the page's own thread. */
import { Failure, transfer } from '../../../shell';

export interface Encoded {
  readonly picture: ImageBitmap;
  readonly type: PictureType;
  /** 0 to 1, for those that lose some. */
  readonly quality?: number;
}

export type PictureType = 'image/png' | 'image/jpeg' | 'image/webp';

export const pixelJobs = {
  async encode({ picture, type, quality }: Encoded): Promise<Blob> {
    const canvas = new OffscreenCanvas(picture.width, picture.height);
    const context = canvas.getContext('bitmaprenderer')!;
    context.transferFromImageBitmap(picture);
    const file = await canvas.convertToBlob({ type, quality });
    // An idle thread collects no garbage, and this is a lot. It takes a while, so the answer goes first.
    setTimeout(() => {
      canvas.width = canvas.height = 1;
      context.transferFromImageBitmap(null);
    });
    return file;
  },

  /** The photo in a TIFF file, and how many quarter turns to the right bring it upright. */
  async readTiff(file: Blob): Promise<{ picture: ImageBitmap; turns: number }> {
    const { decode, decodeImage, toRGBA8 } = await import('utif2');
    // For colours of printers it asks the page for an engine, and takes no for an answer, but not that there is no page.
    (globalThis as { window?: unknown }).window ??= globalThis;
    const bytes = await file.arrayBuffer();
    const all = decode(bytes);
    const number = (page: (typeof all)[number], field: `t${number}`) =>
      Number((page[field] as number[])?.[0] ?? 0);
    // Smaller copies may lie beside it.
    const pixels = (page: (typeof all)[number]) => number(page, 't256') * number(page, 't257');
    const [photo] = all.sort((a, b) => pixels(b) - pixels(a));
    if (!photo || pixels(photo) === 0) throw new Failure('decode');
    decodeImage(bytes, photo);
    const colours = new Uint8ClampedArray(toRGBA8(photo));
    const picture = await createImageBitmap(new ImageData(colours, photo.width, photo.height));
    return transfer({ picture, turns: { 3: 2, 6: 1, 8: 3 }[number(photo, 't274')] ?? 0 }, [picture]);
  },
};
