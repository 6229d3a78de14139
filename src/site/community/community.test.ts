/*
 * Checks in Vitest the parts of sharing that turn data into files or words. Designs and colour
 * tables are written, read back and compared, and damaged ones must be refused; beats, sizes,
 * lengths and ages are compared with fixed results. packageWith takes a real package apart, lets a
 * test change its header and joins it again, which gives headers that packDesign wouldn't write.
 * The tests share no state that changes, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import { cubeText, parseCubeLite, throughTable } from './colour-table';
import { packDesign, unpackDesign } from './design-package';
import { ageText, lengthText, sizeText } from './kinds';
import { fitBeat } from './use';

/**
 * The eight bytes that begin a PNG and four more: 12 in all, as many as typed looks at. It knows
 * the type by these, so nothing has to be a picture that opens.
 */
const PNG = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 1, 2, 3, 4]);
const picture = (...more: number[]) => new Blob([PNG, new Uint8Array(more)], { type: 'image/png' });

/** A package whose header says what it likes. */
async function packageWith(
  change: (header: { blobs: { len: number }[] }) => void,
  files: Blob[],
): Promise<Blob> {
  const whole = packDesign(
    { name: 'x' },
    files.map((blob, i) => ({ id: `b${i}`, blob })),
  );
  // The header's length stands at byte 4, after the four letters, and the header itself begins at
  // byte 8.
  const length = new DataView(await whole.slice(4, 8).arrayBuffer()).getUint32(0, true);
  const header = JSON.parse(await whole.slice(8, 8 + length).text());
  change(header);
  const text = new TextEncoder().encode(JSON.stringify(header));
  const size = new Uint8Array(new Uint32Array([text.length]).buffer);
  return new Blob(['WZDS', size, text, ...files]);
}

test('a shared design comes back with its pictures, and without what is the maker’s alone', async () => {
  const doc = {
    name: 'Ä',
    layers: [{ src: 'b1' }],
    room: 'secret',
    smartOf: { pid: 'i1' },
    music: { id: 'm' },
  };
  const packed = packDesign(doc, [
    { id: 'b1', blob: picture(7) },
    { id: 'b2', blob: picture(8, 9) },
  ]);
  const { bm, doc: read } = await unpackDesign(packed);
  expect(read).toEqual({ name: 'Ä', layers: [{ src: 'b1' }] });
  // 12 bytes of PNG with one or two more make 13 and 14, which shows that each file was cut at its
  // own place.
  expect([bm['b1']!.size, bm['b2']!.size, bm['b2']!.type]).toEqual([13, 14, 'image/png']);
  expect(new Uint8Array(await bm['b2']!.arrayBuffer()).at(-1)).toBe(9);
});

test('packages that are cut short, lie about their lengths or hold other things are refused', async () => {
  const whole = packDesign({ name: 'x' }, [{ id: 'b', blob: picture() }]);
  // Says that it is a PNG, but its first bytes aren't those of any type that typed knows.
  const page = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"><script/></svg>'], { type: 'image/png' });
  const wrong = [
    new Blob([]),
    new Blob(['WZDS']),
    new Blob(['WZDS', new Uint8Array([255, 255, 255, 255]), '{}']),
    new Blob(['PK', whole]),
    whole.slice(0, whole.size - 1),
    new Blob([whole, 'more']),
    packDesign({ name: 'x' }, [{ id: 'b', blob: page }]),
    await packageWith(({ blobs }) => (blobs[0]!.len = 1e12), [picture()]),
    await packageWith(({ blobs }) => (blobs[0]!.len = -5), [picture()]),
    await packageWith((header) => Object.assign(header, { blobs: 3 }), []),
  ];
  for (const file of wrong) await expect(unpackDesign(file)).rejects.toThrow();
});

test('a colour table reads as it was written, and changes colours between its points', () => {
  // Swaps red and blue.
  const data = Uint8Array.from({ length: 32 }, (_, i) => {
    // Point i >> 2 has red in its lowest bit and blue in its highest; writing them the other way
    // round swaps them. Point 1, pure red, becomes 0 0 255, the second row expected below.
    const point = i >> 2;
    return [point >> 2, (point >> 1) & 1, point & 1, 1][i & 3]! * 255;
  });
  const text = cubeText('My "blue" look', { n: 2, data });
  expect(text.split('\n').slice(0, 4)).toEqual([
    'TITLE "My blue look"',
    'LUT_3D_SIZE 2',
    '0.0000 0.0000 0.0000',
    '0.0000 0.0000 1.0000',
  ]);
  const pixels = new Uint8ClampedArray([200, 100, 30, 255]);
  throughTable(pixels, parseCubeLite(text));
  expect([...pixels]).toEqual([30, 100, 200, 255]);
  // In turn: no size, a size below 2, far too little text for 256³ points, and a table cut off in
  // its third point. The last is long enough to pass the check of length and fails on the count of
  // points.
  for (const wrong of ['', 'LUT_3D_SIZE 1\n0 0 0', 'LUT_3D_SIZE 256\n0 0 0', text.slice(0, 90)]) {
    expect(() => parseCubeLite(wrong)).toThrow();
  }
});

test('a shorter beat repeats until it fills the pattern', () => {
  const { grid } = fitBeat({ bpm: 90, grid: { kick: [1, 0, 2], clap: [] } }, 8);
  // The three steps of kick start again at steps 3 and 6, and the last round is cut at 8; an empty
  // row becomes silence.
  expect(grid).toEqual({ kick: [1, 0, 2, 1, 0, 2, 1, 0], clap: Array(8).fill(0) });
  expect(() => fitBeat({ bpm: 90 }, 16)).toThrow();
});

test('sizes, lengths and ages read as people say them', () => {
  expect([300, 1_440_000, 12_400_000].map(sizeText)).toEqual(['0.1 MB', '1.4 MB', '12 MB']);
  expect([undefined, 0, 42, 59.6, 125].map(lengthText)).toEqual(['', '', '0:42', '1:00', '2:05']);
  // Months count from 0, so this is 20 May, and 40 days earlier is 10 April.
  const now = Date.UTC(2027, 4, 20, 12);
  expect([0, 1, 29, 40].map((days) => ageText(now - days * 86_400_000, now))).toEqual([
    'today',
    'yesterday',
    '29 days ago',
    '10 Apr 2027',
  ]);
});
