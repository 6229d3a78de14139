/*
 * Tries out both ways of pushing pixels on a small picture that is red up to an edge and empty
 * beyond it. Each test drags to the right across that edge along row 30, then compares pixels on
 * the way with some that lie out of reach. `smudge` changes the picture it is given, while
 * `Liquid` gathers pushes and draws the result into a separate one, asking a callback for the
 * source pixels.
 */
import { expect, test } from 'vitest';
import { Liquid, type PushedPixels, smudge } from './push';

const SIZE = 60;

/** Left of the edge there is red paint, right of it nothing. */
function painted(edge: number): PushedPixels {
  const data = new Uint8ClampedArray(4 * SIZE * SIZE);
  for (let i = 0; i < SIZE * SIZE; i++) if (i % SIZE < edge) data.set([200, 0, 0, 255], 4 * i);
  return { data, width: SIZE, height: SIZE };
}

const pixel = ({ data }: PushedPixels, x: number, y = 30) => [
  ...data.slice(4 * (y * SIZE + x), 4 * (y * SIZE + x) + 4),
];

test('smudging drags paint along, no darker for the empty place it comes to', () => {
  const picture = painted(30);
  for (let x = 22; x <= 40; x += 2) smudge(picture, { x, y: 30, dx: 2, dy: 0, radius: 10, strength: 0.8 });
  const [red, green, blue, opacity] = pixel(picture, 34);
  // Empty pixels are black with no opacity, so a plain average of the channels would darken the
  // red. Only the opacity may drop.
  expect([red, green, blue]).toEqual([200, 0, 0]);
  expect(opacity).toBeGreaterThan(60);
  // Beyond the disc all is as it was.
  expect(pixel(picture, 34, 45)).toEqual([0, 0, 0, 0]);
});

test('liquify moves an edge as a whole, and it stays sharp however slowly that is done', () => {
  const first = painted(30);
  const liquid = new Liquid(SIZE, SIZE, 20);
  // 21 pushes of half a pixel, 10.5 pixels in all.
  for (let x = 26; x <= 36; x += 0.5) liquid.push({ x, y: 30, dx: 0.5, dy: 0, radius: 20, strength: 0.8 });
  const part = { data: new Uint8ClampedArray(4 * SIZE * SIZE), width: SIZE, height: SIZE };
  liquid.draw(part, [0, 0], (x, y, w, h) => {
    const data = new Uint8ClampedArray(4 * w * h);
    for (let row = 0; row < h; row++) {
      const at = 4 * ((y + row) * SIZE + x);
      data.set(first.data.slice(at, at + 4 * w), 4 * row * w);
    }
    return { data, width: w, height: h };
  });
  const row = Array.from({ length: SIZE }, (_, x) => pixel(part, x)[3]!);
  // The first column that isn't fully opaque; before the pushes that was 30.
  const edge = row.findIndex((opacity) => opacity < 255);
  expect(edge).toBeGreaterThan(32);
  // Counts the half-transparent pixels, which would grow in number if each push blurred the result
  // of the last.
  expect(row.filter((opacity) => opacity > 0 && opacity < 255).length).toBeLessThanOrEqual(3);
  // Row 55 is 25 below the drag and the radius is 20, so the old edge must still be there.
  expect(pixel(part, 29, 55)).toEqual([200, 0, 0, 255]);
  expect(pixel(part, 30, 55)).toEqual([0, 0, 0, 0]);
});
