/** Making files of pixels, which takes too long for the page's own thread. */
import { transfer } from '../../../shell';

const through = (file: Blob, step: ReadableWritablePair<Uint8Array, BufferSource>) =>
  new Response(file.stream().pipeThrough(step));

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

  pack: (file: Blob): Promise<Blob> => through(file, new CompressionStream('deflate-raw')).blob(),

  async unpack(file: Blob): Promise<ArrayBuffer> {
    const bytes = await through(file, new DecompressionStream('deflate-raw')).arrayBuffer();
    return transfer(bytes, [bytes]);
  },
};
