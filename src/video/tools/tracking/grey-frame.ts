/** The brightness of a decoded frame, made small. Drawing it would first turn all of it into colours. */
import type { Grey } from './search';

/** Their first plane holds a byte of brightness for each pixel. */
const FORMATS: ReadonlySet<string | null> = new Set(['I420', 'I420A', 'I422', 'I444', 'NV12']);

export const hasGreyPlane = ({ format }: VideoFrame) => FORMATS.has(format);

/** So many pixels across and down become one: more would take longer and tell no more. */
const LOOKED_AT = 2;

let room = new Uint8Array(0);

export async function smallGrey(frame: VideoFrame, width: number, height: number): Promise<Grey> {
  const size = frame.allocationSize();
  const planes = room.length >= size ? room : new Uint8Array(size);
  // Another frame may be read meanwhile.
  room = new Uint8Array(0);
  const [plane] = await frame.copyTo(planes);
  const { width: across = frame.codedWidth, height: down = frame.codedHeight } = frame.visibleRect ?? {};
  const { offset, stride } = plane!;
  const places = (length: number, count: number) =>
    Int32Array.from({ length: count * LOOKED_AT }, (_, i) => ((i + 0.5) * length) / (count * LOOKED_AT));
  const columns = places(across, width);
  const rows = places(down, height).map((row) => offset + row * stride);
  const data = new Uint8Array(width * height);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      let sum = 0;
      for (let row = y * LOOKED_AT; row < (y + 1) * LOOKED_AT; row++) {
        const line = rows[row]!;
        for (let column = x * LOOKED_AT; column < (x + 1) * LOOKED_AT; column++)
          sum += planes[line + columns[column]!]!;
      }
      data[at++] = sum / LOOKED_AT ** 2 + 0.5;
    }
  }
  room = planes;
  return { width, height, data };
}
