// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { vOutSize } from '../frame-size';
import { adjustBox, clipTransform, inverse, through } from '../render';
import { useEmptyProject } from '../test-kit';
import { kfValue } from '../time';
import type { MediaRecord, OverlayClip } from '../types';
import { defaultMask, normItem, VX } from '../vx';
import { followFrame } from './follow-frame';

// Puts a cover over a clip, changes the frame or the clip between `followFrame()` and the call of
// its answer, and checks what the cover then hides. Places are mostly compared as parts of the
// picture, since those must survive a change that moves every pixel. The cases range from covers
// with and without a path, over a layer that spans two clips and a clip that starts at size zero,
// to a steadied picture.
useEmptyProject();

test.each([
  ['follows a movement', { mx: [0, 2, 4].map((t) => ({ t, v: t / 10 - 0.2 })) }],
  ['stands still', {}],
])('a cover that %s stays on its place of the picture, whatever the frame does', (_, kf) => {
  VX.media = new Map([
    [100, { id: 100, kind: 'video', duration: 60, width: 1280, height: 720 } as MediaRecord],
  ]);
  VX.aspect = '16:9';
  VX.v1 = [normItem({ id: 1, mediaId: 100, in: 0, out: 4 }, 'v1')];
  const mask = { ...defaultMask(), type: 'rect', x: 0.1, y: 0.2, w: 0.2, h: 0.1 } as const;
  VX.ovl = [normItem({ id: 2, adj: true, start: 0, in: 0, out: 4, mask, kf }, 'ovl')];
  // Where the cover lies and how large it is, in parts of the picture below. Clip and cover both
  // start at 0, so one `t` serves as the time within either. The moment at 1 s lies between two
  // keys of the path, which shows that the way between them is kept, too.
  const seen = () =>
    [0, 1, 3.9].flatMap((t) => {
      const cover = VX.ovl[0]!;
      const frame = vOutSize('1080', VX.aspect);
      const { cx, cy, w, h } = adjustBox(cover, t, ...frame);
      const picture = clipTransform(VX.v1[0]!, t, ...frame)!;
      const [left, top] = through(picture, 0, 0);
      const [right, bottom] = through(picture, 1, 1);
      const x = cx + kfValue(cover, 'mx', t, cover.mask!.x) * w;
      const y = cy + kfValue(cover, 'my', t, cover.mask!.y) * h;
      const [width, height] = [right - left, bottom - top];
      const { w: across, h: down } = cover.mask!;
      return [(x - left) / width, (y - top) / height, (across * w) / width, (down * h) / height];
    });
  // Taken once: the four changes add up, and after each one the cover must still match the very
  // first state.
  const before = seen();
  for (const change of [
    () => Object.assign(VX, { aspect: '9:16' }),
    () => Object.assign(VX.v1[0]!, { fit: 'fill' }),
    () => Object.assign(VX.v1[0]!.xf, { x: 0.3, scale: 1.5 }),
    () => Object.assign(VX, { aspect: '1:1' }),
  ]) {
    const follow = followFrame();
    change();
    follow();
    for (const [i, value] of seen().entries()) expect(value).toBeCloseTo(before[i]!, 6);
  }
});

test('where only one clip has moved, the others keep their cover', () => {
  VX.media = new Map([
    [100, { id: 100, kind: 'video', duration: 60, width: 1280, height: 720 } as MediaRecord],
  ]);
  VX.aspect = '16:9';
  VX.v1 = [1, 2].map((id) => normItem({ id, mediaId: 100, in: 0, out: 4 }, 'v1'));
  const mask = { ...defaultMask(), type: 'rect', x: 0.1, y: 0.2, w: 0.2, h: 0.1 } as const;
  VX.ovl = [normItem({ id: 3, adj: true, start: 1, in: 0, out: 6, mask }, 'ovl')];
  // The cover runs from 1 s to 7 s and the clips meet at 4 s, so it is cut 3 s after its start.
  // The first clip has not moved and its piece keeps 0.1; the second went 0.25 of the frame to the
  // right, and its piece goes from 0.1 to 0.35.
  const follow = followFrame();
  VX.v1[1]!.xf.x = 0.25;
  follow();
  expect(VX.ovl.map(({ start, out, mask }) => [start, out, Number(mask?.x.toFixed(3))])).toEqual([
    [1, 3, 0.1],
    [4, 3, 0.35],
  ]);
});

test('a cover stays on a clip that pops up from nothing', () => {
  VX.media = new Map([
    [100, { id: 100, kind: 'video', duration: 60, width: 1280, height: 720 } as MediaRecord],
  ]);
  VX.aspect = '16:9';
  // `t && 1` gives 0 at the start and 1 at 0.35 s. At size zero no place in the picture can be
  // worked out, so the key there has to keep its old value.
  const scale = [0, 0.35].map((t) => ({ t, v: t && 1 }));
  VX.v1 = [normItem({ id: 1, mediaId: 100, in: 0, out: 4, kf: { scale } }, 'v1')];
  const mask = { ...defaultMask(), type: 'rect', y: 0.2 } as const;
  const mx = [0, 4].map((t) => ({ t, v: 0.1 }));
  VX.ovl = [normItem({ id: 2, adj: true, start: 0, in: 0, out: 4, mask, kf: { mx } }, 'ovl')];
  const follow = followFrame();
  // Moves nothing, but makes the clip differ from its copy; otherwise the answer of `followFrame`
  // would return at once and leave the cover untouched.
  VX.v1[0]!.xf.opacity = 0.5;
  follow();
  for (const t of [0, 4]) expect(kfValue(VX.ovl[0]!, 'my', t, 0.2)).toBeCloseTo(0.2);
});

test('what is hidden in a shaky picture stays hidden when that is held still, and when it shakes again', () => {
  VX.media = new Map([
    [100, { id: 100, kind: 'video', duration: 60, width: 1280, height: 720 } as MediaRecord],
  ]);
  VX.aspect = '16:9';
  // 81 samples at 20 a second reach from 0 to 4 s, the whole clip.
  const shake = Array.from({ length: 81 }, (_, i) => 0.03 * Math.sin(i / 3));
  const stab = { on: false, t0: 0, fps: 20, dx: shake, dy: shake.map((by) => -by), zoom: 1.1 };
  VX.v1 = [normItem({ id: 1, mediaId: 100, in: 0, out: 4, stab }, 'v1')];
  const mask = { ...defaultMask(), type: 'rect', x: 0.1, y: 0.2, w: 0.2, h: 0.2 } as const;
  VX.ovl = [normItem({ id: 2, adj: true, start: 0, in: 0, out: 4, mask }, 'ovl')];
  const frame = vOutSize('1080', VX.aspect);
  /** Where the cover lies in the frame, and what of the picture that hides. */
  const covered = () =>
    [0.5, 1, 2, 3.5].map((t) => {
      const [cover] = VX.ovl as [OverlayClip];
      const { cx, cy, w, h } = adjustBox(cover, t, ...frame);
      const x = cx + kfValue(cover, 'mx', t, cover.mask!.x) * w;
      const y = cy + kfValue(cover, 'my', t, cover.mask!.y) * h;
      return { place: [x, y], hidden: through(inverse(clipTransform(VX.v1[0]!, t, ...frame)!), x, y) };
    });
  const near = (places: readonly (readonly number[])[], digits: number) =>
    places.map((place) => place.map((value) => expect.closeTo(value, digits)));
  // Each call is a full change of its own, so the three below build on what the one before made of
  // the cover.
  const setHeld = (on: boolean) => {
    const follow = followFrame();
    VX.v1[0]!.stab = { ...stab, on };
    follow();
  };
  // The cover has no path, so it is laid where it was in the mean of 81 moments, and stays without
  // one. Its width grows with the zoom, 0.2 × 1.1 = 0.22.
  setHeld(true);
  const held = covered();
  expect(VX.ovl[0]).toMatchObject({ kf: {}, mask: { w: expect.closeTo(0.22) } });
  // Now the cover must shake along with the picture and gets keys 0.05 s apart. It is compared
  // with the held state, not with the beginning, because the mean has moved it.
  setHeld(false);
  expect(covered().map(({ hidden }) => hidden)).toEqual(
    near(
      held.map(({ hidden }) => hidden),
      3,
    ),
  );
  // The path is there by now, so its keys are moved one by one instead of being averaged. They
  // must come back to within half a pixel.
  setHeld(true);
  expect(covered().map(({ place }) => place)).toEqual(
    near(
      held.map(({ place }) => place),
      0,
    ),
  );
});
