/*
 * Checks the numbers that decide a print: the ink values of single opaque pixels, and the boxes
 * and marks of a sheet.
 */
import { expect, test } from 'vitest';
import { toInks } from './inks';
import { printSheet } from './print-pdf';

// Dark orange has 200 as its highest channel, so black is 55. Magenta is 255 × 100 / 200 = 127.5,
// which the byte array cuts to 127.
test.each([
  ['white', [255, 255, 255], [0, 0, 0, 0]],
  ['black', [0, 0, 0], [0, 0, 0, 255]],
  ['grey', [128, 128, 128], [0, 0, 0, 127]],
  ['dark orange', [200, 100, 0], [0, 127, 255, 55]],
])('%s in four inks', (_name, colour, inks) => {
  expect([...toInks(new Uint8ClampedArray([...colour, 255]))]).toEqual(inks);
});

test('the sheet has its bleed and marks around the page, and neither when they are switched off', () => {
  const usual = printSheet(1080, 1080, {});
  expect(usual.boxes).toBe(
    '/MediaBox [0 0 332.64 332.64] /BleedBox [28.32 28.32 304.32 304.32] /TrimBox [36.72 36.72 295.92 295.92]',
  );
  // Two strokes at each of four corners.
  expect(usual.content.match(/ S/g)).toHaveLength(8);
  // Down from the left lower corner of the page: from 2 mm beyond the bleed to the end of the sheet.
  expect(usual.content).toContain('w 36.72 22.56 m 36.72 -0.096 l S');
  const bare = printSheet(300, 600, { bleed: 0, marks: false });
  expect(bare.boxes).toBe('/MediaBox [0 0 72 144] /BleedBox [0 0 72 144] /TrimBox [0 0 72 144]');
  // A capital S appears only as the stroke operator of the marks.
  expect(bare.content).not.toContain('S');
});
