/** Enlarges pictures of any size with a model that takes squares of 128 pixels and makes them four times as large. */

const TILE = 128;
/** What each square sees of its neighbours, so that no seam shows. */
const EDGE = 8;
const STEP = TILE - 2 * EDGE;
const FACTOR = 4;
const LARGE = TILE * FACTOR;

export type UpscaleFactor = 2 | 4;

interface Pixels {
  /** Red, green, blue and opacity. */
  readonly data: Uint8ClampedArray;
  readonly width: number;
  readonly height: number;
}

/** Both ways planes of red, green and blue, 0 to 1. The square that is given is used again for the next one. */
type RunTile = (tile: Float32Array<ArrayBuffer>) => Promise<Float32Array>;

function readTile({ data, width, height }: Pixels, left: number, top: number, tile: Float32Array): void {
  const plane = TILE * TILE;
  for (let j = 0; j < TILE; j++) {
    const row = width * Math.min(height - 1, Math.max(0, top + j));
    for (let i = 0; i < TILE; i++) {
      const from = 4 * (row + Math.min(width - 1, Math.max(0, left + i)));
      const to = j * TILE + i;
      tile[to] = data[from]! / 255;
      tile[to + plane] = data[from + 1]! / 255;
      tile[to + 2 * plane] = data[from + 2]! / 255;
    }
  }
}

/** The enlarged pixels, all opaque. */
export async function upscaleTiles(
  picture: Pixels,
  scale: UpscaleFactor,
  run: RunTile,
  progress: (fraction: number) => void = () => {},
): Promise<Uint8ClampedArray<ArrayBuffer>> {
  const { width, height } = picture;
  const tile = new Float32Array(3 * TILE * TILE);
  const result = new Uint8ClampedArray(4 * width * scale * height * scale).fill(255);
  // At twice the size, each pixel is the mean of four.
  const side = FACTOR / scale;
  const share = 255 / side ** 2;
  const plane = LARGE * LARGE;
  const level = (value: number) => Math.min(1, Math.max(0, value));

  const write = (large: Float32Array, x: number, y: number) => {
    const across = scale * Math.min(STEP, width - x);
    const down = scale * Math.min(STEP, height - y);
    for (let j = 0; j < down; j++) {
      let to = 4 * ((scale * y + j) * width * scale + scale * x);
      for (let i = 0; i < across; i++, to += 4) {
        const from = (FACTOR * EDGE + j * side) * LARGE + FACTOR * EDGE + i * side;
        for (let colour = 0; colour < 3; colour++) {
          let sum = 0;
          for (let v = 0; v < side; v++) {
            for (let u = 0; u < side; u++) sum += level(large[colour * plane + from + v * LARGE + u]!);
          }
          result[to + colour] = sum * share;
        }
      }
    }
  };

  const count = Math.ceil(width / STEP) * Math.ceil(height / STEP);
  let done = 0;
  for (let y = 0; y < height; y += STEP) {
    for (let x = 0; x < width; x += STEP) {
      readTile(picture, x - EDGE, y - EDGE, tile);
      write(await run(tile), x, y);
      progress(++done / count);
    }
  }
  return result;
}
