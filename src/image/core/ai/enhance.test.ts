/*
 * Checks the correction values worked out from small hand-made pixel arrays, with no canvas or
 * layer involved.
 */
import { describe, expect, it } from 'vitest';
import { enhancementFor } from './enhance';

/** Grey levels, each with its share of the pixels. */
function greys(...levels: readonly (readonly [level: number, count: number])[]): Uint8ClampedArray {
  return Uint8ClampedArray.from(
    levels.flatMap(([level, count]) => Array.from({ length: count }, () => [level, level, level, 255]).flat()),
  );
}

describe('automatic enhancement', () => {
  it('lifts dark photos and tames light ones', () => {
    const dark = enhancementFor(greys([10, 5], [60, 90], [200, 5]))!;
    expect(dark).toMatchObject({ lvB: 10, lvW: 200, vib: 25, temp: 0, sharp: 15 });
    // The middle lies at (60 - 10) / (200 - 10) = 0.26, which asks for a gamma of about 1.93, so
    // the upper limit of 1.5 applies.
    expect(dark.gam).toBe(1.5);
    expect(enhancementFor(greys([10, 5], [120, 90], [200, 5]))!.gam).toBeCloseTo(0.79, 2);
    expect(enhancementFor(greys([40, 5], [240, 95]))!.gam).toBe(0.7);
  });

  it('works against a colour cast, and looks at what can be seen', () => {
    // The second pixel has an opacity of 20 and is skipped; counted, its strong blue would turn
    // the temperature from -25 to 25.
    const reddish = [220, 120, 90, 255, 0, 0, 255, 20];
    expect(enhancementFor(Uint8ClampedArray.from(reddish))).toMatchObject({ temp: -25, vib: 10 });
    expect(enhancementFor(Uint8ClampedArray.from([9, 9, 9, 0]))).toBeNull();
  });
});
