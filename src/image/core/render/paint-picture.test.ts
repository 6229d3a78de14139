import { expect, test } from 'vitest';
import { lengthNeeded } from './paint-picture';

test.each([
  [{ w: 600, h: 400 }, 1, 600],
  [{ w: 600, h: 400, crop: { x: 0, y: 0, w: 0.5, h: 0.5 } }, 1, 1200],
  [{ w: 600, h: 400 }, 2, 1200],
  // Its height shows at a pixel each, so its width has to be there, too.
  [{ w: 100, h: 2000 }, 1, 3000],
  [{ w: 3000, h: 20 }, 1, 3000],
])('a photo of 3000 × 2000 in %j at %d needs a copy %d long', (layer, scale, expected) => {
  expect(lengthNeeded(layer, { w: 3000, h: 2000 }, scale)).toBeCloseTo(expected);
});
