/*
 * Checks how `normItem` completes sparse items of each kind, how the output size follows from
 * resolution and aspect, and how lane switches are named. Expected values are written out, so a
 * change to one of these defaults shows up here.
 */
import { expect, test } from 'vitest';
import { vOutSize } from './frame-size';
import { normItem, trackSwitch } from './vx';

test('an item from an older version gains what it lacks and keeps what it has', () => {
  const clip = normItem(
    {
      id: 7,
      in: 0,
      out: 4,
      speed: 0,
      volume: 0,
      xf: { x: 0.2 },
      fx: { sat: -1 },
      pin: 'of a newer version',
    } as never,
    'v1',
  );
  // The 0 in `speed` counts as missing and becomes 1, while the 0 in `volume` is a real setting
  // and stays. Nested records are filled field by field, so `x` keeps 0.2 beside a default `y`.
  expect(clip).toMatchObject({
    speed: 1,
    volume: 0,
    xf: { x: 0.2, y: 0, scale: 1, opacity: 1, crop: { l: 0, r: 0, t: 0, b: 0 } },
    fx: { sat: -1, lutMix: 1 },
    tr: { type: 'none', dur: 0.6 },
    pin: 'of a newer version',
  });
  expect(clip).not.toHaveProperty('lane');
  expect(normItem({ id: 8, in: 0, out: 4 }, 'ovl')).toMatchObject({ volume: 1, lane: 0, start: 0 });
  expect(normItem({ id: 9 }, 'text').xf).toEqual({ x: 0, y: 0, scale: 1, rot: 0, opacity: 1 });
  expect(normItem({ id: 10, duckDb: 0 }, 'audio')).toMatchObject({ volume: 0.8, duckDb: 12, duck: false });
});

test('an adjustment layer keeps its length when it once began later in itself', () => {
  // `in` is taken off both ends: 4 - 1.5 = 2.5, so the layer still lasts 2.5.
  expect(normItem({ id: 1, adj: true, in: 1.5, out: 4 }, 'ovl')).toMatchObject({ in: 0, out: 2.5 });
});

test.each([
  ['1080', '16:9', 1920, 1080],
  ['1080', '9:16', 1080, 1920],
  ['1080', '4:5', 1080, 1350],
  ['1080', '21:9', 2520, 1080],
  ['480', '16:9', 854, 480],
  ['4k', '1:1', 1080, 1080],
  ['=1280x534', '16:9', 1280, 534],
] as const)('%s at %s is %i by %i', (res, aspect, width, height) => {
  // The size after `=` is expected as it stands, although 1280 by 534 isn't 16:9.
  expect(vOutSize(res as '1080', aspect)).toEqual([width, height]);
});

test('every lane has a switch of its own', () => {
  const names = (['v1', 'ovl', 'text', 'audio'] as const).flatMap((kind) => [
    trackSwitch('hide', kind, 1),
    trackSwitch('mute', kind, 1),
  ]);
  expect(names).toEqual(['v1hide', 'v1mute', 'vh1', 'vm1', 'th1', 'tm1', 'ah1', 'am1']);
});
