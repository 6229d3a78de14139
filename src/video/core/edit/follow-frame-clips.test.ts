// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { vOutSize } from '../frame-size';
import { clipTransform, inverse, through } from '../render';
import { clipTimes } from '../tables';
import { useEmptyProject } from '../test-kit';
import { itemDur, v1Starts } from '../time';
import type { Aspect, MainClip, MediaRecord } from '../types';
import { defaultXf, normItem, VX } from '../vx';
import { followFrame } from './follow-frame';
import { framedTimes } from './follow-frame-clips';
import { splitItem } from './split';

useEmptyProject();
// Remembered framings hold keyframe times of their own, so a cut has to shift them too; the test
// that cuts in another format relies on it.
clipTimes.add(framedTimes);

const FILM = 100;
const PHOTO = 200;

beforeEach(() => {
  // Width and height matter here: keepInFrame passes over a clip whose medium has no width.
  VX.media = new Map([
    [FILM, { id: FILM, kind: 'video', duration: 60, width: 1280, height: 720 } as MediaRecord],
    [PHOTO, { id: PHOTO, kind: 'image', duration: 0, width: 1200, height: 900 } as MediaRecord],
  ]);
  VX.aspect = '9:16';
  VX.nextId = 10;
});

const clipWith = (more: Partial<MainClip>) =>
  normItem({ id: 1, mediaId: FILM, in: 0, out: 4, fit: 'fill', ...more }, 'v1');
const xf = (place: Partial<MainClip['xf']>) => ({ ...defaultXf(), ...place });

function setFormat(aspect: Aspect): void {
  // followFrame comes before the change and its answer after it, since keepInFrame compares the
  // old aspect with the new one and returns at once when they are equal.
  const follow = followFrame();
  VX.aspect = aspect;
  follow();
}

/** How much of the frame's corners lies outside of the picture, in parts of that, and what of it lies in the middle. */
function seen(clip: MainClip, t: number) {
  const [width, height] = vOutSize('1080', VX.aspect);
  const toPicture = inverse(clipTransform(clip, t, width, height)!);
  const corners = [0, width].flatMap((x) => [0, height].map((y) => through(toPicture, x, y)));
  // Corners are in parts of the picture, 0 to 1 inside. A corner at 1.05 gives 0.05 and one at
  // -0.02 gives 0.02; a result below zero means that the picture reaches past the frame on all
  // sides.
  const out = Math.max(...corners.flat().map((at) => Math.max(-at, at - 1)));
  return { out, middle: through(toPicture, width / 2, height / 2) };
}

/**
 * Holds 0.9, jumps to -0.4 within a millisecond at 2 s, then glides to -1, so both a hard change
 * and a movement are covered.
 */
const speaker = [
  { t: 0, v: 0.9, e: 'linear' },
  { t: 1.999, v: 0.9, e: 'linear' },
  { t: 2, v: -0.4, e: 'linear' },
  { t: 3.5, v: -1 },
];
const closer = { scale: [1, 1.18].map((v, i) => ({ t: 4 * i, v })) };

// The places stay within what the picture can cover in 9:16. Shown whole, the 16:9 film is as wide
// as the frame and needs a scale of (16/9)² ≈ 3.16 to fill its height, so 3.2 just does; the 4:3
// photo needs about 2.37, so 2.4 does.
test.each<[string, Partial<MainClip>]>([
  ['centred on somebody', { xf: xf({ x: 0.9 }) }],
  ['that follows somebody', { kf: { x: speaker } }],
  ['that follows somebody and comes closer', { kf: { x: speaker, ...closer } }],
  ['that comes closer beside the middle', { xf: xf({ x: -1.05 }), kf: closer }],
  ['zoomed and moved by hand', { xf: xf({ x: 1.2, y: -0.14, scale: 1.3 }) }],
  ['turned upside down', { turn: 180, flipH: true, xf: xf({ x: 0.5 }) }],
  ['on its side', { turn: 90, xf: xf({ y: 0.2, scale: 1.6 }) }],
  ['that leans', { xf: xf({ x: 0.4, rot: 6, scale: 1.15 }) }],
  ['zoomed by hand until it fills the frame', { fit: 'fit', xf: xf({ x: 0.5, scale: 3.2 }) }],
  ['of a photo that was zoomed so', { mediaId: PHOTO, fit: 'blur', xf: xf({ scale: 2.4, y: 0.005 }) }],
])('a clip %s fills every frame, and lies as before in the old one', (_, more) => {
  VX.v1 = [clipWith(more)];
  // A deep copy, because keepInFrame writes the new place into the clip itself.
  const before = structuredClone(VX.v1);
  for (const aspect of ['16:9', '1:1', '4:5', '21:9', '9:16'] as const) {
    setFormat(aspect);
    for (let t = 0; t <= 4; t += 0.125) expect(seen(VX.v1[0]!, t).out).toBeLessThan(0.001);
  }
  // The last format is the first one again. Equality also means that no `framed` is left on the
  // clip.
  expect(VX.v1).toEqual(before);
});

test.each<[string, Partial<MainClip>]>([
  ['shown whole', { fit: 'fit', xf: xf({ y: 0.2 }) }],
  ['in a corner', { xf: xf({ x: 0.3, y: -0.3, scale: 0.25 }) }],
])('a picture %s stays at its place of the frame', (_, more) => {
  VX.v1 = [clipWith(more)];
  const before = structuredClone(VX.v1);
  setFormat('16:9');
  // Places are in parts of the frame. Without room to spare, settle counts the whole offset as
  // hanging out and hands it on unchanged: 0.3 stays 0.3.
  expect(VX.v1).toEqual(before);
});

test('whoever is in the middle of the picture stays as near to it as can be', () => {
  VX.v1 = [clipWith({ xf: xf({ x: 0.5 }) })];
  const [x] = seen(VX.v1[0]!, 0).middle;
  setFormat('4:5');
  expect(seen(VX.v1[0]!, 0).middle[0]).toBeCloseTo(x);
  // Here only the left half fits.
  setFormat('16:9');
  // In 16:9 the film exactly fills the frame, which forces its middle to 0.5. Getting back to x
  // from there takes the remembered framing, not the current place.
  setFormat('1:1');
  expect(seen(VX.v1[0]!, 0).middle[0]).toBeCloseTo(x);
});

test.each<Aspect>(['16:9', '1:1'])(
  'cut in %s, the pieces lie like those that were cut in the old format',
  (aspect) => {
    const cut = (seconds: number[]) => {
      // Each cut takes the piece that is last by then, so two cuts leave three pieces.
      for (const t of seconds) splitItem('v1', VX.v1.at(-1)!, t);
      return VX.v1;
    };
    const clip = () => clipWith({ kf: { x: speaker, ...closer } });
    const lying = () =>
      VX.v1.flatMap((piece, i) =>
        [0.01, 0.3, 0.6, 0.99].map((part) => {
          const { out, middle } = seen(piece, part * itemDur(piece));
          expect(out).toBeLessThan(0.001);
          // Rows hold matchers, so that one run can serve as the expectation for another; the
          // piece's start is in them to compare the cuts as well.
          return [v1Starts()[i], ...middle].map((value) => expect.closeTo(value!, 5));
        }),
      );
    VX.v1 = [clip()];
    cut([1, 2.7]);
    const there = lying();
    VX.v1 = [clip()];
    setFormat(aspect);
    cut([1, 2.7]);
    setFormat('9:16');
    // The second run is unwrapped to its plain numbers, which the matchers of the first then
    // check.
    expect(lying().map((row) => row.map(({ sample }) => sample))).toEqual(there);
    expect(VX.v1.map(({ framed }) => framed)).toEqual([undefined, undefined, undefined]);
  },
);

test('what was moved by hand in another format stays so, and all else is as before', () => {
  VX.v1 = [clipWith({ xf: xf({ x: 0.9, scale: 1.2 }) })];
  setFormat('16:9');
  VX.v1[0]!.xf.y = 0.1;
  setFormat('9:16');
  // At scale 1.2 the picture is 1.2 frames high in both formats, which leaves (1.2 - 1) / 2 = 0.1
  // to move, so y fits exactly. The untouched x and scale come from the remembered framing.
  expect(VX.v1[0]!.xf).toMatchObject({ x: 0.9, y: expect.closeTo(0.1), scale: 1.2 });
  setFormat('16:9');
  VX.v1[0]!.xf.scale = 1.5;
  const zoomed = { ...VX.v1[0]!.xf };
  setFormat('9:16');
  // A scale changed by hand replaces the remembered 1.2, as 1.5 fills this frame too and needs no
  // growing.
  expect(VX.v1[0]!.xf.scale).toBe(1.5);
  expect(seen(VX.v1[0]!, 0).out).toBeLessThan(0);
  setFormat('16:9');
  expect(VX.v1[0]!.xf).toMatchObject({ x: zoomed.x, y: zoomed.y, scale: 1.5 });
});
