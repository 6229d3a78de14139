/** Pictures of 16 bits a colour: whether this browser has them, and how they become what FFmpeg reads. */
import { glState, prepareGradeGl, toHalfFloat } from '../../../core';
import { canPipe } from '../ffmpeg/pipe';

/** Newer than the types that the program is checked with. */
export const HALF_FLOATS = { pixelFormat: 'rgba-float16' } as unknown as ImageDataSettings;
/** It is read after each picture, but what is drawn on it lies on the graphics card. */
const DEEP = {
  colorType: 'float16',
  alpha: false,
  willReadFrequently: false,
} as CanvasRenderingContext2DSettings;

export function deepSurface(width: number, height: number): OffscreenCanvasRenderingContext2D {
  const surface = new OffscreenCanvas(width, height).getContext('2d', DEEP);
  if (!surface) throw new Error('The picture is too large for this browser.');
  return surface;
}

/** The halves' own bits. */
export const halvesOf = ({ data: { buffer, byteOffset, length } }: ImageData) =>
  new Uint16Array(buffer as ArrayBuffer, byteOffset, length);

let able: boolean | undefined;

export function canDeepColour(): boolean {
  able ??= probe();
  return able;
}

function probe(): boolean {
  try {
    if (!canPipe() || !('Float16Array' in globalThis)) return false;
    const surface = deepSurface(2, 2);
    const kind = (surface as { getContextAttributes?(): { colorType?: string } }).getContextAttributes?.()
      .colorType;
    // Bytes would be half as many.
    const isRead = surface.getImageData(0, 0, 2, 2, HALF_FLOATS).data.byteLength === 2 * 2 * 4 * 2;
    return (
      kind === 'float16' && isRead && prepareGradeGl() && glState.cbf && 'drawingBufferStorage' in glState.gl!
    );
  } catch {
    return false;
  }
}

const FULL = 65_535;

/** The 16-bit value of every half float; what lies outside 0 to 1 is cut off. */
function levels(): Uint16Array {
  const table = new Uint16Array(65_536);
  for (let bits = 0; bits < 0x7c00; bits++) {
    const exponent = bits >> 10;
    const fraction = bits & 1023;
    const value = exponent === 0 ? fraction * 2 ** -24 : (1 + fraction / 1024) * 2 ** (exponent - 15);
    table[bits] = Math.min(FULL, Math.round(value * FULL));
  }
  table[0x7c00] = FULL;
  return table;
}
let toLevel: Uint16Array | undefined;

/** Red, green and blue of each pixel, 16 bits each; the fourth value is left out. */
export function packPicture(halves: Uint16Array, into: Uint16Array): void {
  toLevel ??= levels();
  const table = toLevel;
  for (let from = 0, to = 0; from < halves.length; from += 4, to += 3) {
    into[to] = table[halves[from]!]!;
    into[to + 1] = table[halves[from + 1]!]!;
    into[to + 2] = table[halves[from + 2]!]!;
  }
}

let toHalf: Uint16Array | undefined;

/** The other way round, for pictures that FFmpeg has read. */
export function unpackPicture(values: Uint16Array, into: Uint16Array): void {
  toHalf ??= Uint16Array.from({ length: 65_536 }, (_, level) => toHalfFloat(level / FULL));
  const table = toHalf;
  for (let i = 0; i < values.length; i++) into[i] = table[values[i]!]!;
}
