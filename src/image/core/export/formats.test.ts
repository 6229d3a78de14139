/*
 * Checks which format a design starts with: the last one whose `first` accepts it.
 */
import { expect, test } from 'vitest';
import type { DesignDocument, DesignLayer } from '../types';
import { FORMATS } from './formats';

const first = (w: number, h: number, fields: Partial<DesignDocument> = {}) => {
  const doc = { w, h, bg: '#ffffff', layers: [], ...fields } as unknown as DesignDocument;
  return FORMATS.findLast((format) => format.first?.(doc))?.id;
};

test('pages for paper begin as a PDF, photos as pictures', () => {
  expect(first(2480, 3508)).toBe('pdf');
  // A business card, upright.
  expect(first(600, 1050)).toBe('pdf');
  expect(first(1080, 1350)).toBe('png');
  // Large and oblong enough for paper (4000 > 1.3 × 3000); only being a photo without background
  // rules out PDF.
  expect(first(4000, 3000, { bg: null, layers: [{ type: 'image' } as DesignLayer] })).toBe('png');
});
