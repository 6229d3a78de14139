/*
 * Checks tracking against pictures, paths and clips built from formulas, so that the right answer
 * is known beforehand. The first tests run the search and the shift on computed brightness; the
 * later ones follow masks, matrices and pinned overlays through edits. `installCornerPin` runs in
 * the first test of a pinned overlay, and its registrations stay in place for the tests after it.
 * The last two tests put their own media and clips into the shared `VX`.
 */
import { expect, test } from 'vitest';
import {
  changePace,
  clipTransform,
  defaultMask,
  followClips,
  followFrame,
  type MediaRecord,
  normItem,
  type OverlayClip,
  pieceOf,
  through,
  VX,
} from '../../core';
import { AREA_MANNER } from './follow';
import { clipMaskWay, maskRect } from './mask-place';
import { thinned } from './path';
import { type Corners, invert3x3, type Matrix3, pinCornersAt, squareToQuad } from './pin/corners';
import { installCornerPin } from './pin/install';
import { beginFollowing, follow, type Grey } from './search';
import { shiftBetween } from './shift';

/** A poster on a wall of another pattern; both are smooth, so that they can lie between pixels. */
function picture(x: number, y: number, noise: number): Grey {
  const [width, height] = [320, 180];
  const data = new Uint8Array(width * height);
  // The noise depends only on the place, so each run sees the same pictures. The added 1 keeps the
  // seed from being 0 for a poster at 0, 0, a value the generator below would never leave.
  let seed = Math.round(1000 * (x + y)) + 1;
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++) {
      const [u, v] = [column - x, row - y];
      const isPoster = Math.abs(u) < 24 && Math.abs(v) < 16;
      // The poster stays within 130 ± 80 and the wall within 110 ± 60. With noise of 12, which
      // adds at most 6 either way, no value leaves 0 to 255 and wraps round in the byte array.
      const value = isPoster
        ? 130 + 50 * Math.sin(u * 0.45 + 1) * Math.cos(v * 0.3) + 30 * Math.sin(u * 0.16 - v * 0.21)
        : 110 + 40 * Math.sin(column * 0.09 + row * 0.05) + 20 * Math.cos(row * 0.13);
      seed = (seed * 16807) % 2147483647;
      data[row * width + column] = value + noise * (seed / 2147483647 - 0.5);
    }
  }
  return { width, height, data };
}

test('what moves is followed to a part of a pixel', () => {
  // The poster moves by up to about 6.7 pixels across and 6 down with each picture, and turns back
  // several times.
  const at = (k: number) => [100 + 60 * Math.sin(k / 9), 90 + 30 * Math.sin(k / 5)] as const;
  // The area is 44 by 28 around the poster's centre, just inside its 48 by 32, so hardly any wall
  // is followed along with it.
  let seen = beginFollowing(picture(...at(0), 12), { x: 100, y: 90, w: 44, h: 28 }, AREA_MANNER);
  for (let k = 1; k <= 60; k++) {
    const [x, y] = at(k);
    // Each result is the start of the next search, so small errors could add up over the 60
    // pictures; the limit holds at every one of them.
    seen = follow(picture(x, y, 12), seen);
    expect(Math.hypot(seen.x - x, seen.y - y)).toBeLessThan(0.3);
  }
});

test('a shaking camera is told from a picture without any detail', () => {
  const [width, height] = [256, 144];
  const filmed = (right: number, down: number) =>
    Uint8Array.from({ length: width * height }, (_, i) => {
      // Subtracting moves the pattern the other way: -7.4 and 3.3 put it 7.4 pixels further left
      // and 3.3 further down.
      const [x, y] = [(i % width) - right, Math.floor(i / width) - down];
      return 120 + 50 * Math.sin(x * 0.21 + y * 0.07) + 40 * Math.cos(y * 0.16) * Math.sin(x * 0.05);
    });
  const [x, y] = shiftBetween(filmed(0, 0), filmed(-7.4, 3.3), width, height);
  // With 0 digits `closeTo` allows less than half a pixel of error.
  expect([x, y]).toEqual([expect.closeTo(-7.4, 0), expect.closeTo(3.3, 0)]);
  const black = new Uint8Array(width * height);
  // All places cost the same here, so this holds the rule that the middle one wins among equals.
  expect(shiftBetween(black, black, width, height)).toEqual([0, 0]);
});

test.each([
  ['as it is', {}],
  ['mirrored', { flipH: true }],
  ['turned and mirrored', { turn: 90, flipV: true }],
])('a mask lies on the same part of the picture in the clip and in the frame: %s', (_, look) => {
  VX.media.set(1, { id: 1, kind: 'video', width: 640, height: 480 } as MediaRecord);
  // Left and bottom lose different amounts, so taking one side for another, as mirroring or
  // turning might, would move the result.
  const crop = { l: 0.2, r: 0, t: 0, b: 0.1 };
  const xf = { x: 0.1, y: -0.2, scale: 0.7, rot: 25, opacity: 1, crop };
  const mask = { ...defaultMask(), x: 0.3, y: -0.2 };
  const clip = normItem({ id: 2, mediaId: 1, in: 0, out: 4, xf, mask, ...look }, 'v1');
  const { cx, cy } = maskRect(clip, 'v1', 1, 1920, 1080);
  const way = clipMaskWay(clip, 640, 480);
  // The same point is reached in two ways: `maskRect` gives the mask's centre in the frame
  // directly, while here it goes into the picture first and then through the clip's transform.
  const place = way.toPicture(0.3, -0.2);
  const [x, y] = through(clipTransform(clip, 1, 1920, 1080)!, ...place);
  expect([x, y]).toEqual([expect.closeTo(cx, 6), expect.closeTo(cy, 6)]);
  expect(way.toMask(...place)).toEqual([expect.closeTo(0.3, 9), expect.closeTo(-0.2, 9)]);
});

test('a path keeps its turns', () => {
  // `x` jumps between 2 and 3. Both must stay, or the jump would be spread over a longer time; 1,
  // 5 and 7 lie on level stretches and can go.
  const path = Array.from({ length: 9 }, (_, t) => ({ t, x: t < 3 ? 0 : 0.1, y: 0.5 }));
  expect(thinned(path).map(({ t }) => t)).toEqual([0, 2, 3, 4, 6, 8]);
});

test('a square is laid onto four corners, and found again from there', () => {
  const corners: Corners = [
    [0.2, 0.1],
    [0.9, 0.3],
    [0.7, 0.8],
    [0.1, 0.6],
  ];
  // Multiplies row by row with (x, y, 1) and divides by the third result, which is what makes it
  // perspective.
  const along = ([a, b, c, d, e, f, g, h, i]: Matrix3, [x, y]: readonly [number, number]) => {
    const depth = g * x + h * y + i;
    return [(a * x + b * y + c) / depth, (d * x + e * y + f) / depth];
  };
  const there = squareToQuad(corners);
  const square = [
    [0, 0],
    [1, 0],
    [1, 1],
    [0, 1],
  ] as const;
  // The order of the square's corners must match that of `corners`: top left, top right, bottom
  // right, bottom left. Each one is taken there and, with the inverse, back again.
  for (const [i, corner] of square.entries()) {
    const near = (place: readonly number[]) => place.map((value) => expect.closeTo(value, 9));
    expect(along(there, corner)).toEqual(near(corners[i]!));
    expect(along(invert3x3(there), corners[i]!)).toEqual(near(corner));
  }
});

test('a pinned picture that is cut goes on where it was', () => {
  // Registers the pin's `shift`, which moves `from` when a piece is cut off the front.
  installCornerPin();
  // One row of a track: the time, then four corners. Only the two left ones move with `x`.
  const moment = (t: number, x: number) => [t, x, 0, 1, 0, 1, 1, x, 1];
  const trk = [...moment(0, 0), ...moment(4, 0.4)];
  const off: Corners = [
    [0.1, 0],
    [0, 0],
    [0, 0],
    [0, 0],
  ];
  const pin = { on: true, feather: 0, trk, off };
  const clip = normItem<'ovl'>({ id: 3, in: 0, out: 4, pin }, 'ovl');
  const rest = pieceOf(clip, 1, 4);
  const corner = (of: OverlayClip, t: number) => pinCornersAt(of, t)?.[0][0];
  // All three are the same moment. At 3 seconds the track gives 0.3 and `off` adds 0.1, so 0.4.
  // The rest begins 1 second later and is asked at 2, and the piece of it 2 seconds later and
  // asked at 1.
  expect([corner(clip, 3), corner(rest, 2), corner(pieceOf(rest, 1, 3), 1)]).toEqual(
    Array(3).fill(expect.closeTo(0.4, 6)),
  );
});

test.each([
  ['twice as fast', { speed: 2 }, { start: 4.5, out: 1.5, x: [0.1, 0.4] }],
  ['backwards', { rev: true }, { start: 4, out: 3, x: [0.4, 0.1] }],
])('a pinned picture follows a clip that plays %s', (_, pace, { start, out, x }) => {
  VX.media = new Map([
    [100, { id: 100, kind: 'video', duration: 60, width: 1280, height: 720 } as MediaRecord],
    [200, { id: 200, kind: 'image', width: 100, height: 100 } as MediaRecord],
  ]);
  // Two clips of 4 seconds, one after the other: the second runs from 4 to 8 and lies under the
  // overlay, which runs from 5 to 8.
  VX.v1 = [1, 2].map((id) => normItem({ id, mediaId: 100, in: 0, out: 4 }, 'v1'));
  const trk = [0, 4].flatMap((t) => [t, t / 10, 0, 1, 0, 1, 1, 0, 1]);
  // The overlay begins 1 second into the second clip, so its track is read from 1 on: the first
  // corner goes from 0.1 to 0.4.
  const pin = { on: true, feather: 0, trk, from: 1 };
  VX.ovl = [normItem({ id: 3, mediaId: 200, start: 5, in: 0, out: 3, pin }, 'ovl')];
  // Called before the change, since the function it returns needs the state from before to bring
  // the overlay along.
  const follow = followClips();
  changePace(VX.v1[1]!, () => Object.assign(VX.v1[1]!, pace));
  follow();
  // At double speed the second clip fills 4 to 6, so 1 second in becomes 4.5 and 3 seconds become
  // 1.5. Backwards, the overlay's seconds 1 to 4 of the clip are played as 0 to 3, so it starts at
  // 4 and the corner runs from 0.4 to 0.1.
  expect(VX.ovl).toEqual([expect.objectContaining({ id: 3, start, out })]);
  const corners = [0, out].map((t) => pinCornersAt(VX.ovl[0]!, t)?.[0][0]);
  expect(corners).toEqual(x.map((value) => expect.closeTo(value, 6)));
});

test('a pinned picture stays on its sign when the clip below lies elsewhere, or an earlier one is cut', () => {
  VX.media = new Map([
    [100, { id: 100, kind: 'video', duration: 60, width: 1280, height: 720 } as MediaRecord],
    [200, { id: 200, kind: 'image', width: 100, height: 100 } as MediaRecord],
  ]);
  VX.v1 = [1, 2].map((id) => normItem({ id, mediaId: 100, in: 0, out: 4 }, 'v1'));
  const p: Corners = [
    [0.5, 0.5],
    [0.6, 0.5],
    [0.6, 0.6],
    [0.5, 0.6],
  ];
  // The same corners once fixed and once as a track that stands still, so both kinds of pin must
  // give the same result.
  const pins = [{ p }, { trk: [0, 2].flatMap((t) => [t, ...p.flat()]) }].map((more) => ({
    ...{ on: true, feather: 0 },
    ...more,
  }));
  VX.ovl = pins.map((pin, i) => normItem({ id: 3 + i, mediaId: 200, start: 5, in: 0, out: 2, pin }, 'ovl'));
  const follow = followFrame();
  VX.v1[1]!.xf.scale = 2;
  follow();
  const followCut = followClips();
  // The first clip ends 1 second sooner, so the second moves up and the overlays go from 5 to 4
  // with it.
  VX.v1[0]!.out = 3;
  followCut();
  for (const clip of VX.ovl) {
    expect(clip.start).toBe(4);
    // Doubling the size about the middle of the frame takes 0.6 to 0.5 + 2 × 0.1 = 0.7. The cut
    // that follows must leave that as it is.
    expect(pinCornersAt(clip, 1)?.[2]).toEqual([expect.closeTo(0.7), expect.closeTo(0.7)]);
  }
});
