/*
 * Checks which centred part of a picture fills a frame, and how the side of a QR code depends on
 * its text.
 */
import { describe, expect, it } from 'vitest';
import { coveringPart } from './frames';
import { qrMatrix } from './qr';

describe('photo frames', () => {
  it('show the middle of a picture, as much of it as fits', () => {
    const box = { w: 200, h: 100 };
    expect(coveringPart({ width: 400, height: 100 }, box)).toEqual({ x: 0.25, y: 0, w: 0.5, h: 1 });
    expect(coveringPart({ width: 100, height: 100 }, box)).toEqual({ x: 0, y: 0.25, w: 1, h: 0.5 });
  });
});

describe('QR codes', () => {
  it('say nothing, or as much as a code can hold', () => {
    expect(qrMatrix('')).toHaveLength(21);
    // Each "ö" takes two bytes in UTF-8: 2330 bytes fit, 2332 don't.
    expect(qrMatrix('ö'.repeat(1165))).toHaveLength(177);
    expect(qrMatrix('ö'.repeat(1166))).toBeNull();
  });
});
