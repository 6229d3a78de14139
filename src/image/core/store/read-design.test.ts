/*
 * Passes whole designs and single damaged fields through readDesign and compares what comes out.
 * Most tests go through the design helper, which wraps layers in a small valid page, so that a
 * failure points to the layer or field under test. The painters are installed before any of them
 * runs.
 */
import { beforeAll, expect, test } from 'vitest';
import { installPainters } from '../render/install';
import type { DesignDocument } from '../types';
import { readDesign } from './read-design';

// readLayers takes a type's own fields from the layerTypes table. A type that isn't found there
// gets only the common checks, and those don't look at the src of an image.
beforeAll(installPainters);

const BOX = { x: 1, y: 2, w: 3, h: 4 };
/**
 * What is in more comes last, so a test can replace the size, too.
 */
const design = (layers: unknown[], more: object = {}) =>
  readDesign({ name: 'Mine', w: 100, h: 50, bg: '#fff', v: 1, layers, ...more });

test('a design comes out as it went in', () => {
  const doc: DesignDocument = {
    name: 'Mine',
    w: 1080,
    h: 1350,
    bg: { a: '#fff', b: 'rgba(0, 0, 0, 0.5)', ang: 90 },
    v: 1,
    layers: [
      { id: 'l1', type: 'text', name: 'Title', ...BOX, text: 'Ä "b"', size: 20, font: 'Inter', bgc: null },
      { id: 'l2', type: 'image', name: '', ...BOX, src: 'b1', adj: { exp: 5 }, mask: 'b2', group: 'g1' },
    ],
    pages: [{ layers: [], bg: null, dur: 3 }],
    cur: 0,
  };
  // The empty layers of page 0 don't replace those of the design: cur is valid and the design has
  // layers of its own.
  expect(readDesign(doc)).toEqual(doc);
});

// Each row holds a title, the fields that are put over a sound text layer, and what must be read
// from them. A width of null fails, as does a missing one, so the third attempt gives 100; rot may
// be missing and is dropped. The limit for bending is 8 * 100 = 800 here, which 1e4 exceeds.
test.each([
  ['a length that is no number gets one', { w: null, rot: 'x' }, { w: 100 }],
  ['a colour that is none goes', { color: 'red"/><script>' }, { color: undefined }],
  ['a font name loses what would end it', { font: `In"t'er\\` }, { font: 'Inter' }],
  ['a font weight that no font has gets near one', { weight: -1 }, { weight: 1 }],
  [
    'a shadow is no larger than a picture can be',
    { shadow: { x: 0, y: 1e9, b: 3, c: 'red' } },
    { shadow: { y: 600 } },
  ],
  ['a box around letters has room for them', { pad: -9, lh: -1 }, { pad: 0, lh: 0 }],
  [
    'what is many times as large as the page is not bent',
    { w: 1e4, warp: { mode: 'arc' } },
    { warp: undefined },
  ],
  ['opacity stays within its limits', { opacity: 7 }, { opacity: 1 }],
  ['an id that is no plain one is replaced', { id: '"><b>' }, { id: expect.stringMatching(/^l\w+$/) }],
  ['what a later version has added stays', { later: { a: 1 } }, { later: { a: 1 } }],
])('%s', (_, fields, read) => {
  const [layer] = design([
    { id: 'l1', type: 'text', name: 'T', ...BOX, text: 'Hello', size: 20, ...fields },
  ]).layers;
  // toMatchObject wants a key to exist even when undefined is expected. The two defaults stand in
  // for deleted fields, and a value that was wrongly kept would override them.
  expect({ color: undefined, warp: undefined, ...layer }).toMatchObject(read);
});

test('layers of unknown types stay, those without what they show go, and ids are unique', () => {
  const layers = [
    { id: 'l1', type: 'hologram', name: '', ...BOX, depth: 3 },
    { id: 'l1', type: 'text', name: '', ...BOX, text: 'Twice', size: 20 },
    { id: 'l3', type: 'image', name: '', ...BOX, src: { evil: true } },
    null,
  ];
  // The image goes because src accepts neither the object nor a replacement, and null is no
  // record. The second l1 comes after the id is taken, so it gets a new one.
  const read = design(layers).layers;
  expect(read.map(({ type }) => type)).toEqual(['hologram', 'text']);
  expect(read[0]).toMatchObject({ id: 'l1', depth: 3 });
  expect(read[1]!.id).not.toBe('l1');
});

test('the page that is edited may stand in the list alone', () => {
  const [first, second] = [1, 2].map((x) => ({ bg: null, layers: [{ id: `l${x}`, type: 'adjust', ...BOX }] }));
  // With two pages, a cur of 7 is cut to 1. The design's own layers are empty, so both cases take
  // layers and background from the second page.
  const opened = [1, 7].map((cur) => design([], { pages: [first, second], cur }));
  for (const { cur, bg, layers } of opened) expect([cur, bg, layers[0]!.id]).toEqual([1, null, 'l2']);
});

test('a page has a size that can be drawn, and what is no design is refused', () => {
  expect(design([], { w: -5, h: 1e9 })).toMatchObject({ w: 1, h: 65_535 });
  // The sides have no fallback, unlike most other fields: without two numbers there is no page.
  for (const raw of [null, 'text', { layers: [] }, { w: 'a', h: 1 }]) expect(() => readDesign(raw)).toThrow();
});
