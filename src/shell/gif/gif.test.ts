/*
 * Pictures made by formula go through `gifEncoder`, ffmpeg decodes the file, and its pixels are
 * held against the input. The input has four bytes for each pixel and a decoded frame three, so
 * opacity is dropped before they are compared. The last test needs no file and looks at a palette
 * alone. The others fail where ffmpeg can't be started.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { gifEncoder, medianCutPalette } from '.';

/** Frames as another program reads them, red, green and blue of each pixel. */
function shown(file: Uint8Array, size: number): Uint8Array[] {
  // A decoding error ends ffmpeg with a failure, which makes `execFileSync` throw. Passthrough
  // keeps the frames as they come, none repeated or dropped to suit the delays.
  const args =
    '-v error -xerror -err_detect explode -f gif -i - -fps_mode passthrough -f rawvideo -pix_fmt rgb24 -'.split(
      ' ',
    );
  const raw = execFileSync('ffmpeg', args, { input: file, maxBuffer: 1 << 28 });
  return Array.from({ length: raw.length / size }, (_, i) => raw.subarray(i * size, (i + 1) * size));
}

/** Noise of few colours: none is lost, and the table of sequences fills again and again. */
function noise(pixels: number, colours: number, seed: number): Uint8Array {
  let state = seed;
  return Uint8Array.from({ length: 4 * pixels }, (_, i) => {
    if (i % 4 === 0) state = (1_103_515_245 * state + 12_345) % 2_147_483_648;
    const value = (state >> 12) % colours;
    // Steps of 8 put each colour in a cell of its own in `nearestIn`: value 37 gives red 40 and
    // green 8.
    return [8 * (value & 31), 8 * (value >> 5), 128, 255][i % 4]!;
  });
}

const withoutAlpha = (rgba: Uint8Array) => rgba.filter((_, i) => i % 4 !== 3);

test('another program reads every pixel as it was', () => {
  // These 5490 pixels are fewer than `SAMPLES`, so the palette is made from every one of them.
  const [width, height] = [90, 61];
  const gif = gifEncoder(width, height);
  const pictures = [2, 40, 256].map((colours) => noise(width * height, colours, colours));
  for (const picture of pictures) gif.add(picture, 7, false);
  const frames = shown(gif.end(), 3 * width * height);
  expect(frames).toHaveLength(3);
  // Colours share an entry only within a cell of eight, so few ones come through whole.
  expect(frames[0]).toEqual(Buffer.from(withoutAlpha(pictures[0]!)));
  expect(frames[1]).toEqual(Buffer.from(withoutAlpha(pictures[1]!)));
  const apart = withoutAlpha(pictures[2]!).map((value, i) => Math.abs(value - frames[2]![i]!));
  expect(apart.reduce((sum, value) => sum + value, 0) / apart.length).toBeLessThan(3);
});

test('dithering keeps the brightness that a palette has no colour for', () => {
  const [width, height] = [64, 64];
  const ramp = Uint8Array.from({ length: 4 * width * height }, (_, i) => {
    const pixel = i >> 2;
    return [4 * (pixel % width), 4 * Math.floor(pixel / width), (7 * pixel) % 256, 255][i % 4]!;
  });
  const gif = gifEncoder(width, height);
  gif.add(ramp, 10);
  gif.add(ramp, 10, false);
  const mean = (all: ArrayLike<number>, channel: number) =>
    Array.from({ length: all.length / 3 }, (_, i) => all[3 * i + channel]!).reduce((a, b) => a + b, 0) /
    (all.length / 3);
  const [smooth, plain] = shown(gif.end(), 3 * width * height);
  for (const channel of [0, 1, 2]) {
    // A precision of -0.5 allows a difference below 10^0.5 / 2, about 1.58 levels.
    expect(mean(smooth!, channel)).toBeCloseTo(mean(withoutAlpha(ramp), channel), -0.5);
  }
  expect(smooth).not.toEqual(plain);
});

test('a flat picture has one colour, and the rest of its palette is black', () => {
  // Equal samples give their box a score of 0, so it is never split, though four entries were
  // asked for.
  const { pal, n } = medianCutPalette([9, 8, 7, 9, 8, 7], 2, 4);
  expect([n, ...pal]).toEqual([1, 9, 8, 7, ...Array(9).fill(0)]);
});
