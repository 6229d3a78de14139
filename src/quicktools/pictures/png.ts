/** PNG files with a palette: a third of the size, and hardly a difference to be seen. */
import { clamp, ditheredIndices, medianCutPalette, pngChunk } from '../../shell';

export interface PngPixels {
  rgba: Uint8ClampedArray<ArrayBuffer>;
  width: number;
  height: number;
}

const SAMPLES = 80_000;
/** More half see-through pixels than this would get hard edges. */
const MOST_SOFT = 0.002;
const NEARLY_SOLID = 250;
/** Less than all, or flat areas turn grainy. */
const ERROR_KEPT = 0.85;

const SIGNATURE = Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10);

function header(width: number, height: number): Uint8Array {
  const data = new Uint8Array(13);
  const view = new DataView(data.buffer);
  view.setUint32(0, width);
  view.setUint32(4, height);
  // Eight bits to a pixel, each an entry of the palette.
  data.set([8, 3], 8);
  return data;
}

/** Every so-many-th pixel that can be seen. */
function samplesOf(rgba: Uint8ClampedArray, pixels: number): { samples: Uint8Array; count: number } {
  const step = Math.max(1, Math.floor(pixels / SAMPLES));
  const samples = new Uint8Array(3 * Math.ceil(pixels / step));
  let count = 0;
  for (let i = 0; i < pixels; i += step) {
    if (rgba[4 * i + 3] === 0) continue;
    samples.set(rgba.subarray(4 * i, 4 * i + 3), 3 * count++);
  }
  return { samples, count: Math.max(1, count) };
}

/** The file, or nothing for a picture with soft see-through edges, which a palette can't show. */
export async function palettedPng({ rgba, width, height }: PngPixels, colours: number): Promise<Blob | null> {
  const pixels = width * height;
  let [clear, soft] = [0, 0];
  for (let i = 3; i < rgba.length; i += 4) {
    if (rgba[i] === 0) clear++;
    else if (rgba[i]! < NEARLY_SOLID) soft++;
  }
  if (soft > MOST_SOFT * pixels) return null;
  const first = clear > 0 ? 1 : 0;
  const { samples, count } = samplesOf(rgba, pixels);
  const { pal } = medianCutPalette(samples, count, clamp(colours - first, 2, 256 - first));
  const indices = ditheredIndices({ rgba, width, height }, pal, { kept: ERROR_KEPT, clear: clear > 0 });

  // Each row begins with the number of its filter: none.
  const rows = new Uint8Array((width + 1) * height);
  for (let y = 0; y < height; y++) {
    rows.set(indices.subarray(y * width, (y + 1) * width), y * (width + 1) + 1);
  }
  const packed = new Response(new Blob([rows]).stream().pipeThrough(new CompressionStream('deflate')));
  const palette = new Uint8Array(3 * first + pal.length);
  palette.set(pal, 3 * first);
  return new Blob(
    [
      SIGNATURE,
      pngChunk('IHDR', header(width, height)),
      pngChunk('PLTE', palette),
      ...(clear > 0 ? [pngChunk('tRNS', Uint8Array.of(0))] : []),
      pngChunk('IDAT', new Uint8Array(await packed.arrayBuffer())),
      pngChunk('IEND', new Uint8Array()),
    ],
    { type: 'image/png' },
  );
}
