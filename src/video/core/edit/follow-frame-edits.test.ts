// @vitest-environment happy-dom
import { array, constantFrom, double, integer, oneof, property, record } from 'fast-check';
import { expect, test } from 'vitest';
import { judgeEdits } from '../../../base/test-kit';
import { vOutSize } from '../frame-size';
import { clipTransform, inverse, through } from '../render';
import { clipTimes } from '../tables';
import { useEmptyProject } from '../test-kit';
import { itemDur, setAnimatedProp, v1Starts } from '../time';
import type { Aspect, MainClip, MediaRecord } from '../types';
import { normItem, VX } from '../vx';
import { SourceEdge } from './edge';
import { followFrame } from './follow-frame';
import { framedTimes } from './follow-frame-clips';
import { changePace } from './pace';
import { splitItem } from './split';

// Runs random chains of up to twelve edits over two clips, one wide and one tall, and checks what
// a new frame shape does to them. An edit other than a format change is taken back if it leaves a
// part of the frame empty. A format change first leads through fixed shapes and back home, which
// must restore what each clip showed, and then to the drawn shape. All of this works on the shared
// `VX`, which is set up anew for each chain.
useEmptyProject();
clipTimes.add(framedTimes);

const ASPECTS = ['16:9', '9:16', '1:1', '4:5', '21:9'] as const;
const part = double({ min: 0, max: 1, noNaN: true });
const edits = oneof(
  record({ do: constantFrom('format'), to: constantFrom<Aspect>(...ASPECTS) }),
  record({ do: constantFrom('split'), at: part }),
  record({
    do: constantFrom('trim'),
    clip: integer({ min: 0, max: 3 }),
    side: constantFrom('l', 'r'),
    by: part,
  }),
  record({ do: constantFrom('pace'), clip: integer({ min: 0, max: 3 }), speed: constantFrom(0.5, 1, 2) }),
  record({ do: constantFrom('turn'), clip: integer({ min: 0, max: 3 }) }),
  record({
    do: constantFrom('move'),
    clip: integer({ min: 0, max: 3 }),
    prop: constantFrom('x', 'y', 'scale'),
    at: part,
    to: part,
  }),
  record({ do: constantFrom('zoom'), clip: integer({ min: 0, max: 3 }), to: part }),
);
interface Edit {
  do: string;
  clip?: number;
  at?: number;
  by?: number;
  to?: number;
  speed?: number;
  side?: 'l' | 'r';
  prop?: 'x' | 'y' | 'scale';
}

/** What of a clip's picture lies in the corners of the frame, all through the clip. */
const corners = (clip: MainClip) => {
  const [width, height] = vOutSize('1080', VX.aspect);
  // Nine moments from start to end: a clip of 6 s is looked at every 0.75 s. The inverse turns
  // pixels of the frame into parts of the picture, 0 to 1 on each axis. Two opposite corners are
  // enough, as no edit here rotates the picture.
  return Array.from({ length: 9 }, (_, i) => {
    const toPicture = inverse(clipTransform(clip, (i / 8) * itemDur(clip), width, height)!);
    return [...through(toPicture, 0, 0), ...through(toPicture, width, height)];
  });
};
/**
 * How far the worst corner lies outside the picture: -0.1 and 1.1 both give 0.1, while 0.3 gives
 * -0.3. Zero or less means that the frame is filled at these moments.
 */
const gap = (places: readonly number[][]) => Math.max(...places.flat().map((at) => Math.max(-at, at - 1)));

function setFormat(aspect: Aspect): void {
  const before = VX.v1.map((clip) => gap(corners(clip)));
  // Copies the clips and the shape, so it must come before the new aspect is set.
  const follow = followFrame();
  VX.aspect = aspect;
  follow();
  for (const [i, clip] of VX.v1.entries()) {
    // A clip that left a gap before is not judged.
    if (before[i]! < 0.0001) expect(gap(corners(clip))).toBeLessThan(0.003);
  }
}

function apply(edit: Edit): void {
  const { at = 0, by = 0, to = 0 } = edit;
  // The drawn index may exceed the clips there are: with two of them, 3 means the second.
  const clip = VX.v1[(edit.clip ?? 0) % VX.v1.length]!;
  const length = itemDur(clip);
  if (edit.do === 'split') {
    const t = at * (v1Starts().at(-1)! + itemDur(VX.v1.at(-1)!));
    // Loops over a copy, because splitting may add to the list.
    for (const one of [...VX.v1]) splitItem('v1', one, t);
  }
  // Takes away at most 80 % of the clip, so something of it is left.
  if (edit.do === 'trim') new SourceEdge(clip, edit.side!).grow(-by * length * 0.8, 0.1);
  if (edit.do === 'pace') changePace(clip, () => Object.assign(clip, { speed: edit.speed }));
  if (edit.do === 'turn') changePace(clip, () => Object.assign(clip, { rev: !clip.rev }));
  if (edit.do === 'move') {
    // With `to` at 0.75 the scale becomes 1.75, and a place 0.5; places range from -1 to 1.
    const value = edit.prop === 'scale' ? 1 + to : 2 * to - 1;
    setAnimatedProp(clip, edit.prop!, value, at * length);
  }
  if (edit.do === 'zoom') clip.kf.scale = [1, 1 + to].map((v, i) => ({ t: i * length, v }));
}

test('clips fill each frame that they filled before, and nothing is lost on the way through others', () =>
  judgeEdits(
    property(array(edits, { maxLength: 12 }), (chain) => {
      VX.media = new Map([
        [1, { id: 1, kind: 'video', duration: 60, width: 1280, height: 720 } as MediaRecord],
        [2, { id: 2, kind: 'video', duration: 60, width: 720, height: 1280 } as MediaRecord],
      ]);
      VX.aspect = '9:16';
      VX.nextId = 100;
      VX.v1 = [1, 2].map((id) => normItem({ id, mediaId: id, in: 0, out: 6, fit: 'fill' }, 'v1'));
      VX.v1[0]!.kf.x = [0.9, 0.9, -0.6].map((v, i) => ({ t: 2 * i, v }));
      for (const edit of chain) {
        if (edit.do !== 'format') {
          const before = structuredClone(VX.v1);
          apply(edit as Edit);
          // Who leaves a part of the frame empty wants it so.
          if (VX.v1.some((clip) => gap(corners(clip)) > 0.0001)) VX.v1 = before;
          continue;
        }
        const home = VX.aspect;
        // Nothing is edited between here and the return to `home`, so each corner must show the
        // same place again, to within 0.00005 of the picture.
        const before = VX.v1.map(corners);
        for (const aspect of ['1:1', '16:9', home] as const) setFormat(aspect);
        for (const [i, clip] of VX.v1.entries()) {
          const now = corners(clip).flat();
          for (const [j, value] of before[i]!.flat().entries()) expect(now[j]).toBeCloseTo(value, 4);
        }
        setFormat((edit as { to: Aspect }).to);
      }
    }),
    150,
  ));
