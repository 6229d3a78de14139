/** Making files of pixels, which takes too long for the page's own thread. */
import { transfer } from '../../../shell/worker-jobs';

const through = (file: Blob, step: ReadableWritablePair<Uint8Array, BufferSource>) =>
  new Response(file.stream().pipeThrough(step));

export const pixelJobs = {
  png(picture: ImageBitmap): Promise<Blob> {
    const canvas = new OffscreenCanvas(picture.width, picture.height);
    canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(picture);
    return canvas.convertToBlob();
  },

  pack: (file: Blob): Promise<Blob> => through(file, new CompressionStream('deflate-raw')).blob(),

  async unpack(file: Blob): Promise<ArrayBuffer> {
    const bytes = await through(file, new DecompressionStream('deflate-raw')).arrayBuffer();
    return transfer(bytes, [bytes]);
  },
};
