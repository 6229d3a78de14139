/*
 * Checks the limits that are found by trying out canvases, against a fake canvas whose area and
 * side are set for each device. The stubs must be in place before the module is imported, since it
 * tries the canvases once and keeps the answer.
 */
import { expect, test, vi } from 'vitest';

const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0) AppleWebKit/605 Version/17.1 Mobile/15E Safari/604';
const CHROME = 'Mozilla/5.0 (X11) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/126.0.0.0 Safari/537.36';
const FIREFOX = 'Mozilla/5.0 (X11; Linux x86_64; rv:128.0) Gecko/20100101 Firefox/128.0';

/** Canvases that stay empty when they are larger, as browsers' do. */
function stubCanvas(pixels: number, side: number): void {
  class Canvas {
    constructor(
      public width: number,
      public height: number,
    ) {}

    getContext() {
      const { width, height } = this;
      // The alpha of the last pixel is what tells a canvas that holds from one that stayed empty.
      const isDrawn = width * height <= pixels && Math.max(width, height) <= side;
      return { fillRect() {}, getImageData: () => ({ data: [0, 0, 0, isDrawn ? 255 : 0] }) };
    }
  }
  vi.stubGlobal('OffscreenCanvas', Canvas);
}

// In the first row 4097 × 4096 already fails, so the area is 4096². The Mac shares the iPhone's
// user agent, but both small squares pass there, which leaves the largest area.
test.each<[string, string, number, number, fits: readonly [number, number], not: readonly [number, number]]>([
  ['an iPhone up to iOS 17', IPHONE, 4096 ** 2, 65_535, [4096, 4096], [6000, 4000]],
  ['an iPhone since', IPHONE, 8192 ** 2, 65_535, [6000, 4000], [9000, 8000]],
  ['a Mac', IPHONE, 16_384 ** 2, 65_535, [16_000, 16_000], [17_000, 16_000]],
  ['Chrome', CHROME, 16_384 ** 2, 65_535, [65_535, 100], [17_000, 16_000]],
  ['Firefox', FIREFOX, 16_384 ** 2, 32_767, [32_000, 100], [40_000, 100]],
])('pictures are as large as a canvas can be in %s', async (_, userAgent, pixels, side, fits, not) => {
  // Without this, the limits of the row before would still be known.
  vi.resetModules();
  vi.stubGlobal('navigator', { userAgent });
  stubCanvas(pixels, side);
  const { fitsCanvas, fittingScale } = await import('./canvas-limits');
  expect([fitsCanvas(...fits), fitsCanvas(...not)]).toEqual([true, false]);
  const scale = fittingScale(...not);
  // Rounding down keeps within the area: 6000 × 4000 becomes 5016 × 3344, just under 4096².
  expect(fitsCanvas(Math.floor(not[0] * scale), Math.floor(not[1] * scale))).toBe(true);
});
