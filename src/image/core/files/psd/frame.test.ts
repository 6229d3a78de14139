/*
 * Checks readFrame against the library itself. A small nested file is written and read twice, once
 * whole and once from the frame, and the pixels and masks that packedLayer fetches from the file
 * afterwards must equal those of the whole reading. A second test cuts a file in half and expects
 * readFrame to fall back to all its bytes.
 */
import { getLayerImageData, getLayerMaskImageData, initializeCanvas, readPsd, writePsdBuffer } from 'ag-psd';
import { describe, expect, it } from 'vitest';
import { readFrame } from './frame';
import { packedLayer, readPacked } from './packed-layer';

/**
 * The squares make neighbouring bytes differ, so pixels read from a wrong offset are likely to be
 * noticed. The mask keeps values within a byte; otherwise the clamped array would turn most into
 * 255.
 */
const filled = (width: number, height: number, first: number) => ({
  width,
  height,
  data: Uint8ClampedArray.from({ length: 4 * width * height }, (_, i) => (first + i * i) & 255),
});

initializeCanvas(
  () => {
    // Fails the test if the library reaches for a canvas, as raw image data is all that is wanted.
    throw new Error('No canvas is needed.');
  },
  (width, height) => ({ width, height, data: new Uint8ClampedArray(4 * width * height) }) as ImageData,
);

/**
 * Has a masked group, a nested layer off the origin and a layer without pixels.
 */
const LAYERS = [
  { name: 'a', imageData: filled(40, 30, 1) },
  {
    name: 'group',
    mask: { left: 2, top: 3, imageData: filled(9, 8, 2), defaultColor: 0 },
    children: [{ name: 'b', left: 5, top: 6, imageData: filled(7, 9, 3) }, { name: 'empty' }],
  },
];

describe('The frame of a Photoshop file', () => {
  it.each([
    ['usual', false],
    ['large', true],
  ])('is enough for %s files: layers get their pixels later', async (_, psb) => {
    const psd = { width: 40, height: 30, imageData: filled(40, 30, 0), children: LAYERS };
    const bytes = writePsdBuffer(psd, { noBackground: true, psb });
    const file = new Blob([new Uint8Array(bytes)]);
    const frame = await readFrame(file);
    // Without this, the fallback to the whole file would let the rest pass as well.
    expect(frame.isWhole).toBe(false);
    const read = (from: ArrayBuffer) => readPsd(from, { useRawData: true, skipThumbnail: true }).children ?? [];
    // Puts each parent before its children, so the same index means the same layer in both lists.
    const all = (layers: ReturnType<typeof read>): ReturnType<typeof read> =>
      layers.flatMap((layer) => [layer, ...all(layer.children ?? [])]);
    const wanted = all(read(await file.arrayBuffer()));
    const layers = all(read(frame.bytes));
    expect(layers.map(({ name }) => name)).toEqual(wanted.map(({ name }) => name));
    for (const [i, layer] of layers.entries()) {
      const pixels = await readPacked(packedLayer(file, layer, 'pixels'));
      const mask = await readPacked(packedLayer(file, layer, 'mask'));
      expect(getLayerImageData(pixels)).toEqual(getLayerImageData(wanted[i]!));
      expect(getLayerMaskImageData(mask)).toEqual(getLayerMaskImageData(wanted[i]!));
    }
  });

  it('is the whole file when something in it is not as it should be', async () => {
    const bytes = new Uint8Array(writePsdBuffer({ width: 40, height: 30, children: LAYERS }));
    const cut = new Blob([bytes.subarray(0, bytes.length / 2)]);
    expect(await readFrame(cut)).toEqual({ isWhole: true, bytes: await cut.arrayBuffer() });
  });
});
