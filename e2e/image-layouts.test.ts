/*
 * Runs legibility checks on the editor's layouts inside a browser page. Each test loads the same
 * helper module there through `designs` and calls its functions by `evaluate`, which hands back
 * plain lists of faults or colours. An empty list means success, and the last test feeds in spoilt
 * words to prove that faults are found at all.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from './kit';
import { pageModule } from './kit/page-module';

const designs = (page: Parameters<typeof pageModule>[0]) =>
  pageModule<typeof import('./parts/designs')>(page, 'e2e/parts/designs.ts');

test('every word of every layout can be read, on all pages and photos', async ({ page }) => {
  const parts = await designs(page);
  expect(await parts.evaluate(({ failures }) => failures())).toEqual([]);
});

test('titles have room in a font whose small letters are wider', async ({ page }) => {
  const parts = await designs(page);
  // Read as base64 because arguments of `evaluate` are serialised, and a string passes unharmed.
  const file = readFileSync('src/shell/fonts/bricolage-grotesque-latin-opsz-normal.woff2', 'base64');
  const faults = await parts.evaluate(({ failuresIn }, data) => failuresIn('Bricolage Grotesque', data), file);
  expect(faults).toEqual([]);
});

test('words can still be read in the colours of a brand', async ({ page }) => {
  const parts = await designs(page);
  for (const brand of [
    ['#1d4ed8', '#ffffff'],
    ['#0b3954', '#ff6663', '#bfd7ea', '#e0ff4f'],
  ]) {
    expect(await parts.evaluate(({ lostInBrand }, colours) => lostInBrand(50, colours), brand)).toEqual([]);
  }
});

test('only words in nearly the colour of what lies below stay faint in a brand', async ({ page }) => {
  const parts = await designs(page);
  const inBrand = (words: string, photo: string) =>
    parts.evaluate(({ colourInBrand }, [a, b]) => colourInBrand(a, b, ['#1d4ed8', '#ffffff']), [
      words,
      photo,
    ] as const);
  // Yellow on a meadow is as bright as that.
  expect(await inBrand('#facc15', '#9be07a')).toBe('#1d4ed8');
  expect(await inBrand('#f2f2f2', '#ffffff')).toMatch(/^rgba\(.*, 0\.12\)$/);
});

test('words that are hard to read are found out', async ({ page }) => {
  const parts = await designs(page);
  const faults = await parts.evaluate(({ read, spoilt }) => read(spoilt()).faults);
  // The list must match in number and order, so a fault too many fails as well as one missed.
  expect(faults).toEqual([
    expect.stringMatching(/^"pale" has a contrast of 1\.\d$/),
    expect.stringMatching(/^"outside" leaves the page/),
    expect.stringMatching(/^"small" is too small: 9 px/),
    expect.stringMatching(/^"covered" is covered/),
    expect.stringMatching(/^"above" lies on "below"/),
    expect.stringMatching(/^"on a photo" has a contrast of 1\.\d$/),
  ]);
});
