/**
 * Pictures that reach across the frame still do once that has another shape, with the same spot of them in its middle. Back in the
 * old shape they lie as they did there, also when they were cut meanwhile.
 */
import { clamp, radians } from '../../../shell';
import { vOutSize } from '../frame-size';
import { mediaOf } from '../items';
import type { DrawnBox } from '../operations';
import { boxTransform, fitBox, inverse, through } from '../render';
import { type ClipTimes, followsBelow } from '../tables';
import { itemDur, kfValue, retimeKeyframes, splitKeyframes, xfAt } from '../time';
import type { Aspect, Framing, TimelineClip, VideoDocument } from '../types';

const PLACED = ['x', 'y', 'scale'] as const;
type Placed = (typeof PLACED)[number];
type Track = Pick<Framing, 'xf' | 'kf'>;
type Frame = Pick<Framing, 'aspect' | 'fit'>;

/** Takes each value, and how it moves, from where `source` says. */
function framing({ aspect, fit }: Frame, source: (prop: Placed) => Track): Framing {
  const made: Framing = { aspect, fit, xf: { x: 0, y: 0, scale: 1 }, kf: {} };
  for (const prop of PLACED) {
    const { xf, kf } = source(prop);
    made.xf[prop] = xf[prop];
    if (kf[prop]?.length) made.kf[prop] = kf[prop];
  }
  return made;
}

/** What differs by less was only reckoned in another way. */
const isNear = (a: number, b: number) => Math.abs(a - b) < 1e-6;

/** Whether a value lies or moves alike in both, as far as they go: a cut may have left less of one. */
function isSame(prop: Placed, a: Track, b: Track): boolean {
  const [keys = [], others = []] = [a.kf[prop], b.kf[prop]];
  const [first, last] = [keys[0], keys.at(-1)];
  if (!first || !last || others.length === 0) {
    return keys.length === others.length && isNear(a.xf[prop], b.xf[prop]);
  }
  return (
    keys.every(({ t, v }) => isNear(kfValue(b, prop, t, v), v)) &&
    others.every(({ t, v }) => t < first.t || t > last.t || isNear(kfValue(a, prop, t, v), v))
  );
}

/** In pixels. */
interface Seen {
  frame: readonly [width: number, height: number];
  box: DrawnBox;
  /** How far the frame's middle can go from the picture's, along the picture's sides, until an edge is seen. */
  room: readonly [across: number, down: number];
}

/** A clip's picture as it lies at one moment, in the size of another one. */
type Look = (framing: Framing, t: number, sizeAt?: number) => Seen;

function lookAt(clip: TimelineClip, width: number, height: number): Look {
  return ({ aspect, fit, xf, kf }, t, sizeAt = t) => {
    const frame = vOutSize('1080', aspect);
    const [W, H] = frame;
    const lying = xfAt(
      { xf: { ...clip.xf, ...xf }, kf: { ...kf, ...(clip.kf.rot && { rot: clip.kf.rot }) } },
      t,
    );
    lying.scale = kfValue({ kf }, 'scale', sizeAt, xf.scale);
    const box = fitBox(W, H, width, height, clip.turn ?? 0, fit === 'fill' ? 'fill' : 'fit', lying);
    const [cos, sin] = [Math.cos(radians(box.rot)), Math.sin(radians(box.rot))].map(Math.abs) as [
      number,
      number,
    ];
    return { frame, box, room: [(box.w - W * cos - H * sin) / 2, (box.h - W * sin - H * cos) / 2] };
  };
}

const PIXEL = 1;
const fills = ({ room }: Seen) => room.every((pixels) => pixels > -PIXEL);

const hold = (value: number, room: number) => clamp(value, -Math.max(0, room), Math.max(0, room));

/** Where a picture's middle goes, in parts of the frame from the middle of that. What hung out of the frame still does. */
function settle(was: Seen, now: Seen): readonly [x: number, y: number] {
  const leaning = ({ box }: Seen) => boxTransform({ ...box, cx: 0, cy: 0 });
  const [[oldWidth, oldHeight], [width, height]] = [was.frame, now.frame];
  const [across, down] = through(inverse(boxTransform(was.box)), oldWidth / 2, oldHeight / 2);
  const [x, y] = [hold(across, was.room[0]), hold(down, was.room[1])];
  const [outX, outY] = through(leaning(was), across - x, down - y);
  const spot = [(x / (was.box.w || 1)) * now.box.w, (y / (was.box.h || 1)) * now.box.h] as const;
  const [inX, inY] = through(leaning(now), hold(spot[0], now.room[0]), hold(spot[1], now.room[1]));
  return [0 - inX / width - outX / oldWidth, 0 - inY / height - outY / oldHeight];
}

/** What was zoomed until it filled the frame is as much larger as the new one needs. A picture that is shown whole stays so. */
function grown(from: Framing, to: Frame, look: Look): Track {
  const times = from.kf.scale?.map(({ t }) => t) ?? [0];
  const every = (framing: Framing) => times.every((t) => fills(look(framing, t)));
  const whole = { ...from, xf: { ...from.xf, scale: 1 }, kf: {} };
  const next = { ...from, ...to };
  if (!every(from) || every(next) || (from.fit !== 'fill' && every(whole))) return from;
  const needed = times.flatMap((t) => {
    const { box, room } = look(next, t);
    return [1 - (2 * room[0]) / box.w, 1 - (2 * room[1]) / box.h];
  });
  const factor = Math.max(...needed);
  const scale = from.kf.scale?.map((key) => ({ ...key, v: key.v * factor }));
  return { xf: { ...from.xf, scale: from.xf.scale * factor }, kf: { ...(scale && { scale }) } };
}

function lieIn(to: Frame, from: Framing, look: Look, size: Track = grown(from, to, look)): Framing {
  if (to.aspect === from.aspect && to.fit === from.fit && isSame('scale', from, size)) return from;
  const now = framing(to, (prop) => (prop === 'scale' ? size : from));
  // Between two keyframes it may be smaller than at either.
  const [smallest] = (from.kf.scale ?? []).filter(({ t }) => fills(look(from, t))).sort((a, b) => a.v - b.v);
  for (const [side, prop] of (['x', 'y'] as const).entries()) {
    const placed = (t: number, v: number) => {
      const [place] = [t, smallest?.t ?? t]
        .map((sizeAt) => settle(look(from, t, sizeAt), look(now, t, sizeAt))[side]!)
        .sort((a, b) => Math.abs(a) - Math.abs(b));
      return isNear(place!, v) ? v : place!;
    };
    now.xf[prop] = placed(0, from.xf[prop]);
    const keys = from.kf[prop]?.map((key) => ({ ...key, v: placed(key.t, key.v) }));
    if (keys) now.kf[prop] = keys;
  }
  return now;
}

/** What lies in the clip of movements that go on beyond its cuts. */
function within(clip: TimelineClip, { kf }: Framing): Framing['kf'] {
  const isHeadCut = Object.values(kf).some(([first]) => first && first.t < 0);
  return splitKeyframes({ kf: isHeadCut ? splitKeyframes({ kf }, 0)[1] : kf }, itemDur(clip))[0];
}

/** How a clip lies in the frames that it was placed for, with what was changed by hand since. The first one counts for others. */
function framingsOf(clip: TimelineClip, aspect: Aspect, look: Look): Framing[] {
  const { fit, framed = [] } = clip;
  const here = framing({ aspect, fit }, () => clip);
  const made = framed.at(-1);
  if (!made) return [here];
  const known = framed.slice(0, -1);
  const isKept = (prop: Placed) => isSame(prop, here, made);
  if (fit === made.fit && PLACED.every(isKept)) return known;
  const changed = known
    .filter((was) => was.aspect !== aspect)
    .map((was) => {
      const frame = { aspect: was.aspect, fit };
      const moved = lieIn(frame, here, look);
      const kept = lieIn(frame, was, look, isKept('scale') ? was : moved);
      return framing(frame, (prop) => (isKept(prop) ? kept : moved));
    });
  return [...changed, here];
}

/** Call it once the project has its new shape. Clips that got a new place with that keep it. */
export function keepInFrame(before: VideoDocument, project: VideoDocument): void {
  if (before.aspect === project.aspect) return;
  const earlier = new Map(before.v1.map((clip) => [clip.id, clip]));
  for (const clip of [...project.v1, ...project.ovl]) {
    const media = mediaOf(clip, project);
    if (!media?.width || followsBelow(clip)) continue;
    const old = earlier.get(clip.id) ?? clip;
    const isPlaced = PLACED.some((prop) => !isSame(prop, old, clip));
    const look = lookAt(clip, media.width, media.height);
    const known = framingsOf(old, before.aspect, look);
    delete clip.framed;
    if (isPlaced) continue;
    const own = known.find(({ aspect }) => aspect === project.aspect) ?? known[0]!;
    const now = lieIn({ aspect: project.aspect, fit: clip.fit }, own, look);
    clip.xf = { ...clip.xf, ...now.xf };
    clip.kf = { ...clip.kf, ...within(clip, now) };
    const isFoundAgain = known.every((was) => JSON.stringify(lieIn(was, now, look)) === JSON.stringify(was));
    if (!isFoundAgain) clip.framed = structuredClone([...known, now]);
  }
}

/** What a clip remembers of other frames goes along with its cuts and its speed. */
export const framedTimes: ClipTimes = {
  id: 'framed',
  shift: (clip, cut) => retime(clip, (t) => t - cut),
  hold(clip, t) {
    const framed = clip.framed?.map((framing): Framing => {
      const { x, y, scale } = xfAt({ xf: { ...clip.xf, ...framing.xf }, kf: framing.kf }, t);
      return { ...framing, xf: { x, y, scale }, kf: {} };
    });
    if (framed) clip.framed = framed;
  },
  retime(clip, at) {
    // Movements are a clip's own, whichever way it plays.
    if (at(1) > at(0)) retime(clip, at);
  },
};

function retime(clip: TimelineClip, at: (t: number) => number): void {
  const framed = clip.framed?.map((framing): Framing => {
    const kf = Object.entries(framing.kf).map(([prop, keys]) => [prop, retimeKeyframes(keys, at)]);
    return { ...framing, kf: Object.fromEntries(kf) };
  });
  if (framed) clip.framed = framed;
}
