/** Making files of pixels, which takes too long for the page's own thread. */
import { Failure, pngChunk, transfer } from '../../../shell';

export interface Encoded {
  readonly picture: ImageBitmap;
  readonly type: PictureType;
  /** 0 to 1, for those that lose some. */
  readonly quality?: number;
}

export type PictureType = 'image/png' | 'image/jpeg' | 'image/webp';

/** As far as a PNG says how large it is. Its profile follows. */
const PNG_HEADER_BYTES = 33;
/** Where a profile says what its numbers are. */
const SPACE_AT = 16;
const USUAL_PROFILE = 'sRGB IEC61966';

async function encode({ picture, type, quality }: Encoded): Promise<Blob> {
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
}

/** Not so for profiles of greys and of printers, which pixels can't have, and for the one that they have anyway. */
function changesColours(profile: Uint8Array): boolean {
  const text = new TextDecoder('latin1').decode(profile);
  return text.startsWith('RGB ', SPACE_AT) && !text.replaceAll('\0', '').includes(USUAL_PROFILE);
}

/** The colours that a file's profile gives its numbers. Browsers know how to read them, from a PNG. */
export async function inProfile(
  picture: ImageBitmap,
  profile: Uint8Array<ArrayBuffer> | undefined,
): Promise<ImageBitmap> {
  if (!profile || !changesColours(profile)) return picture;
  const packed = new Blob([profile]).stream().pipeThrough(new CompressionStream('deflate'));
  // A name, which can't be empty, its end, and how the profile is packed.
  const content = new Blob([Uint8Array.of(0x70, 0, 0), await new Response(packed).blob()]);
  const file = await encode({ picture, type: 'image/png' });
  return createImageBitmap(
    new Blob([
      file.slice(0, PNG_HEADER_BYTES),
      pngChunk('iCCP', new Uint8Array(await content.arrayBuffer())),
      file.slice(PNG_HEADER_BYTES),
    ]),
  );
}

export const pixelJobs = {
  encode,

  async inProfile({ picture, profile }: { picture: ImageBitmap; profile: Uint8Array<ArrayBuffer> }) {
    const shown = await inProfile(picture, profile);
    return transfer(shown, [shown]);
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
    const numbers = await createImageBitmap(new ImageData(colours, photo.width, photo.height));
    const profile = photo['t34675'] as Iterable<number> | undefined;
    const picture = await inProfile(numbers, profile && Uint8Array.from(profile));
    return transfer({ picture, turns: { 3: 2, 6: 1, 8: 3 }[number(photo, 't274')] ?? 0 }, [picture]);
  },
};
