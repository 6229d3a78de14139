/** Animated GIF files: each frame is a whole picture with 256 colours of its own. */
import { ditheredIndices, nearestIn } from './dither';
import { lzwEncode } from './lzw';
import { medianCutPalette } from './palette';

export interface GifWriter {
  /** Adds a frame: red, green, blue and opacity of each pixel. It shows for `delay` hundredths of a second. */
  add(rgba: ArrayLike<number>, delay: number, dither?: boolean): void;
  /** The whole file. */
  end(): Uint8Array<ArrayBuffer>;
}

export interface GifFrame {
  rgba: ArrayLike<number>;
  width: number;
  height: number;
  /** Hundredths of a second. */
  delay: number;
  dither: boolean;
}

const COLOURS = 256;
/** So many pixels, and up to twice as many, tell which colours a frame has. */
const SAMPLES = 6000;
/** The whole error would make flat areas crawl. */
const ERROR_KEPT = 0.8;
const LONGEST_BLOCK = 255;
const LONGEST_DELAY = 65_535;

const ascii = (text: string) => [...text].map((letter) => letter.charCodeAt(0));
const word = (value: number) => [value & 255, value >> 8];

export const GIF_END = Uint8Array.of(0x3b);

export function gifStart(width: number, height: number, loop = true): Uint8Array<ArrayBuffer> {
  const forever = [0x21, 0xff, 0x0b, ...ascii('NETSCAPE2.0'), 3, 1, ...word(0), 0];
  return Uint8Array.from([
    ...ascii('GIF89a'),
    ...word(width),
    ...word(height),
    0x70,
    0,
    0,
    ...(loop ? forever : []),
  ]);
}

function paletteOf(rgba: ArrayLike<number>, pixels: number): Uint8Array {
  const step = Math.max(1, Math.floor(pixels / SAMPLES));
  const count = Math.ceil(pixels / step);
  const samples = new Uint8Array(3 * count);
  for (let i = 0; i < count; i++) {
    for (let c = 0; c < 3; c++) samples[3 * i + c] = rgba[4 * i * step + c]!;
  }
  return medianCutPalette(samples, count, COLOURS).pal;
}

function indicesOf({ dither, ...picture }: GifFrame, palette: Uint8Array): Uint8Array {
  if (dither) return ditheredIndices(picture, palette, { kept: ERROR_KEPT });
  const { rgba, width, height } = picture;
  const nearest = nearestIn(palette);
  return Uint8Array.from({ length: width * height }, (_, i) =>
    nearest(rgba[4 * i]!, rgba[4 * i + 1]!, rgba[4 * i + 2]!),
  );
}

/** One frame as it stands in the file. */
export function gifFrame(frame: GifFrame): Uint8Array<ArrayBuffer> {
  const { rgba, width, height } = frame;
  const palette = paletteOf(rgba, width * height);
  const packed = lzwEncode(indicesOf(frame, palette));
  const delay = Math.min(LONGEST_DELAY, Math.max(0, Math.round(frame.delay)));
  const head = [
    // It stays until the next frame covers it.
    ...[0x21, 0xf9, 4, 0x04, ...word(delay), 0, 0],
    ...[0x2c, ...word(0), ...word(0), ...word(width), ...word(height), 0x87],
  ];
  const blocks = Math.ceil(packed.length / LONGEST_BLOCK);
  const bytes = new Uint8Array(head.length + palette.length + 1 + packed.length + blocks + 1);
  bytes.set(head);
  bytes.set(palette, head.length);
  let at = head.length + palette.length;
  bytes[at++] = 8;
  for (let from = 0; from < packed.length; from += LONGEST_BLOCK) {
    const block = packed.subarray(from, from + LONGEST_BLOCK);
    bytes[at++] = block.length;
    bytes.set(block, at);
    at += block.length;
  }
  return bytes;
}

/** Writes a file frame by frame, at once. `openGif` does the same in other threads. */
export function gifEncoder(width: number, height: number, loop = true): GifWriter {
  const parts = [gifStart(width, height, loop)];
  return {
    add(rgba, delay, dither = true) {
      parts.push(gifFrame({ rgba, width, height, delay, dither }));
    },
    end() {
      const all = [...parts, GIF_END];
      const file = new Uint8Array(all.reduce((size, part) => size + part.length, 0));
      let at = 0;
      for (const part of all) {
        file.set(part, at);
        at += part.length;
      }
      return file;
    },
  };
}
