/** Pictures in the four inks of print shops, packed for a PDF. */

/** Cyan, magenta, yellow and black, of opaque pixels. What all three colours share is black alone. */
export function toInks(pixels: Uint8ClampedArray): Uint8Array<ArrayBuffer> {
  const inks = new Uint8Array(pixels.length);
  for (let i = 0; i < pixels.length; i += 4) {
    const [r, g, b] = [pixels[i]!, pixels[i + 1]!, pixels[i + 2]!];
    const most = Math.max(r, g, b);
    inks[i + 3] = 255 - most;
    if (most === 0) continue;
    inks[i] = (255 * (most - r)) / most;
    inks[i + 1] = (255 * (most - g)) / most;
    inks[i + 2] = (255 * (most - b)) / most;
  }
  return inks;
}

const BAND_PIXELS = 1_000_000;

/** Band by band, so that the whole picture never lies in memory as numbers. */
function bandsOf(picture: ImageBitmap): ReadableStream<BufferSource> {
  const { width, height } = picture;
  const rows = Math.max(1, Math.floor(BAND_PIXELS / width));
  const canvas = new OffscreenCanvas(width, Math.min(rows, height));
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  let top = 0;
  return new ReadableStream({
    pull(stream) {
      const count = Math.min(rows, height - top);
      context.drawImage(picture, 0, -top);
      stream.enqueue(toInks(context.getImageData(0, 0, width, count).data));
      top += count;
      if (top < height) return;
      picture.close();
      stream.close();
    },
  });
}

export const inkJobs = {
  /** In the zlib format, which PDF readers unpack by themselves. */
  inks: (picture: ImageBitmap): Promise<Blob> =>
    new Response(bandsOf(picture).pipeThrough(new CompressionStream('deflate'))).blob(),
};
