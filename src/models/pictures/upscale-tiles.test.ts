import { describe, expect, it } from 'vitest';
import { upscaleTiles } from './upscale-tiles';

/** Repeats each pixel four times in both directions. */
async function repeat(tile: Float32Array): Promise<Float32Array> {
  return Float32Array.from({ length: 3 * 512 * 512 }, (_, i) => {
    // Colours lie in planes, one after the other, so the index splits into plane, row and column.
    const [colour, y, x] = [Math.floor(i / 512 ** 2), Math.floor(i / 512) % 512, i % 512];
    return tile[colour * 128 ** 2 + Math.floor(y / 4) * 128 + Math.floor(x / 4)]!;
  });
}

describe('enlarging in squares', () => {
  it.each([2, 4] as const)('puts every pixel where it belongs, %i times as large', async (scale) => {
    // With steps of 112, this makes 3 * 2 squares, the last ones only 6 wide and 1 high.
    const [width, height] = [230, 113];
    const data = Uint8ClampedArray.from({ length: 4 * width * height }, (_, i) => (i * 7919) % 251);
    const shares: number[] = [];
    const large = await upscaleTiles({ data, width, height }, scale, repeat, (share) => shares.push(share));
    const expected = new Uint8ClampedArray(large.length);
    for (let y = 0; y < height * scale; y++) {
      for (let x = 0; x < width * scale; x++) {
        const from = 4 * (Math.floor(y / scale) * width + Math.floor(x / scale));
        expected.set([data[from]!, data[from + 1]!, data[from + 2]!, 255], 4 * (y * width * scale + x));
      }
    }
    expect(Buffer.compare(Buffer.from(large.buffer), Buffer.from(expected.buffer))).toBe(0);
    expect(shares).toHaveLength(6);
    expect(shares.at(-1)).toBe(1);
  });
});
