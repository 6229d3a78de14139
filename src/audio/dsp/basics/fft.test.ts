/*
 * Checks the fast transform against the plain sum that defines it, then runs the inverse on the
 * result and expects the input back.
 */
import { expect, test } from 'vitest';
import { makeFFT } from './fft';
import { noise } from './test-tones';

// Odd and even powers start with different passes, and 128 alone reaches the loop order for
// quarters above 16.
test.each([1, 2, 4, 8, 16, 32, 64, 128])(
  'a transform of %d samples gives their frequencies, and them back',
  (size) => {
    const re = Float64Array.from(noise(1).subarray(0, size));
    const im = Float64Array.from(noise(1).subarray(size, 2 * size));
    const [gotRe, gotIm] = [re.slice(), im.slice()];
    makeFFT(size)(gotRe, gotIm);
    for (let k = 0; k < size; k++) {
      let [r, m] = [0, 0];
      for (let i = 0; i < size; i++) {
        const angle = (-2 * Math.PI * k * i) / size;
        r += re[i]! * Math.cos(angle) - im[i]! * Math.sin(angle);
        m += re[i]! * Math.sin(angle) + im[i]! * Math.cos(angle);
      }
      expect(gotRe[k]).toBeCloseTo(r, 10);
      expect(gotIm[k]).toBeCloseTo(m, 10);
    }
    makeFFT(size)(gotRe, gotIm, true);
    for (let i = 0; i < size; i++)
      expect([gotRe[i], gotIm[i]]).toEqual([expect.closeTo(re[i]!, 12), expect.closeTo(im[i]!, 12)]);
  },
);

test('only powers of two can be transformed', () => {
  // The logarithm of 1000 rounds to 10, and 1024 isn't 1000.
  expect(() => makeFFT(1000)).toThrow('power of two');
});
