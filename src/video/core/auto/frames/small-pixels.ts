/**
 * A few pixels of a decoded frame, taken straight from its planes: to draw a frame small, the platform first turns all of
 * it into colours, which takes longer than decoding it.
 */

/** How much red and blue count for brightness; the rest is green. */
const WEIGHTS: Readonly<Record<string, readonly [red: number, blue: number]>> = {
  bt709: [0.2126, 0.0722],
  'bt2020-ncl': [0.2627, 0.0593],
};
const OLDER_WEIGHTS = [0.299, 0.114] as const;

interface Chroma {
  /** By how many times the colours are coarser than the brightness, across and down. */
  x: number;
  y: number;
  /** Both colours lie in one plane, by turns. */
  mixed?: boolean;
}

const FORMATS: Readonly<Record<string, Chroma>> = {
  I420: { x: 2, y: 2 },
  I420A: { x: 2, y: 2 },
  I422: { x: 2, y: 1 },
  I444: { x: 1, y: 1 },
  NV12: { x: 2, y: 2, mixed: true },
};

let room = new Uint8Array(0);

/** RGBA pixels of the whole frame in that size; none for frames whose planes can't be read. */
export async function smallPixels(
  frame: VideoFrame,
  width: number,
  height: number,
): Promise<Uint8ClampedArray | null> {
  const chroma = FORMATS[frame.format ?? ''];
  const visible = frame.visibleRect;
  if (!chroma || !visible) return null;
  const size = frame.allocationSize();
  const planes = room.length >= size ? room : new Uint8Array(size);
  // Another frame may be read meanwhile; the last one to be done leaves its room for the next.
  room = new Uint8Array(0);
  const [luma, first, second] = await frame.copyTo(planes);
  if (!luma || !first) return null;

  const { matrix, fullRange } = frame.colorSpace;
  const [red, blue] = WEIGHTS[matrix ?? ''] ?? OLDER_WEIGHTS;
  const [black, lumaScale, chromaScale] = fullRange ? [0, 1, 1] : [16, 255 / 219, 255 / 224];
  const data = new Uint8ClampedArray(4 * width * height);
  for (let y = 0; y < height; y++) {
    // The four pixels around the middle of what becomes one.
    const below = Math.max(1, Math.floor(((y + 0.5) * visible.height) / height));
    for (let x = 0; x < width; x++) {
      const right = Math.max(1, Math.floor(((x + 0.5) * visible.width) / width));
      const at = luma.offset + below * luma.stride + right;
      const above = at - luma.stride;
      const bright = (planes[at]! + planes[at - 1]! + planes[above]! + planes[above - 1]!) / 4;
      const column = Math.floor(right / chroma.x);
      const row = Math.floor(below / chroma.y);
      const u = first.offset + row * first.stride + (chroma.mixed ? 2 * column : column);
      const v = chroma.mixed || !second ? u + 1 : second.offset + row * second.stride + column;
      const l = (bright - black) * lumaScale;
      const b = l + 2 * (1 - blue) * (planes[u]! - 128) * chromaScale;
      const r = l + 2 * (1 - red) * (planes[v]! - 128) * chromaScale;
      const place = 4 * (y * width + x);
      data[place] = r;
      data[place + 1] = (l - red * r - blue * b) / (1 - red - blue);
      data[place + 2] = b;
      data[place + 3] = 255;
    }
  }
  room = planes;
  return data;
}
