/** Values that change while an item plays. */
import { easeInOutQuad, firstPlace, type Row, table } from '../../../shell';
import type { ClipTransform, Keyframe, KeyframeProp, Keyframes, TextTransform, TimelineClip } from '../types';
import { defaultXf } from '../vx';

/** How a value moves from one keyframe into the next. */
export interface Easing extends Row {
  readonly label: string;
  /** From progress 0..1 to the part of the way that is done. */
  ease(progress: number): number;
}

export const EASINGS = table<Easing>('EASINGS', [
  { id: 'smooth', label: 'Smooth', ease: easeInOutQuad },
  { id: 'linear', label: 'Linear', ease: (progress) => progress },
]);

/** Two keyframes closer than this are one. */
const SAME_TIME = 1 / 60;

interface Animated {
  kf?: Keyframes;
}

/** The place of the keyframe that stands at this time, or -1. Where a path leaps, two are near: the closer one counts. */
export function keyframeAt(keys: readonly Keyframe[] | undefined, t: number): number {
  const away = (i: number) => Math.abs(keys![i]!.t - t);
  const first = keys?.findIndex((_, i) => away(i) < SAME_TIME) ?? -1;
  return first >= 0 && keys![first + 1] && away(first + 1) < away(first) ? first + 1 : first;
}

function between(from: Keyframe, to: Keyframe, t: number): number {
  const ease = EASINGS.find(to.e ?? 'smooth')?.ease ?? easeInOutQuad;
  const progress = (t - from.t) / (to.t - from.t || 1);
  const [first, last] = to.part ?? [0, 1];
  const begun = to.part ? ease(first) : 0;
  const whole = to.part ? ease(last) - begun : 1;
  const done = whole === 0 ? 0 : (ease(first + (last - first) * progress) - begun) / whole;
  return from.v + (to.v - from.v) * done;
}

/** A property's value at a time counted from the item's start; the default when it has no keyframes. */
export function kfValue(item: Animated, prop: KeyframeProp, t: number, fallback: number): number {
  const keys = item.kf?.[prop];
  if (!keys || keys.length === 0) return fallback;
  if (t <= keys[0].t) return keys[0].v;
  if (t >= keys[keys.length - 1].t) return keys[keys.length - 1].v;
  const to = firstPlace(keys.length - 1, (i) => keys[i].t >= t);
  return between(keys[to - 1], keys[to], t);
}

/** An item's transform at a time counted from its start. Its crop never moves. */
export function xfAt(item: Animated & { xf?: TextTransform | ClipTransform }, t: number): ClipTransform {
  const base: ClipTransform = { ...defaultXf(), ...item.xf };
  return {
    x: kfValue(item, 'x', t, base.x),
    y: kfValue(item, 'y', t, base.y),
    scale: kfValue(item, 'scale', t, base.scale),
    rot: kfValue(item, 'rot', t, base.rot),
    opacity: kfValue(item, 'opacity', t, base.opacity),
    crop: base.crop,
  };
}

/** Sets a keyframe's value, or adds one where none stands. */
export function setKf(item: Animated, prop: KeyframeProp, t: number, v: number): void {
  item.kf ??= {};
  const keys = (item.kf[prop] ??= []);
  const at = keyframeAt(keys, t);
  if (at >= 0) {
    keys[at].v = v;
    return;
  }
  keys.push({ t, v });
  keys.sort((a, b) => a.t - b.t);
}

/**
 * Sets a value where the user sees it: as a keyframe when the property has any, else for the whole item. A ready-made
 * motion goes along as a whole, or one of its many keyframes alone would be elsewhere.
 */
export function setAnimatedProp(
  item: Pick<TimelineClip, 'kf' | 'motion'> & { xf: TextTransform },
  prop: keyof TextTransform,
  v: number,
  t: number,
): void {
  const keys = item.kf[prop];
  if (!keys?.length) {
    item.xf[prop] = v;
    return;
  }
  if (!item.motion) {
    setKf(item, prop, t, v);
    return;
  }
  const now = kfValue(item, prop, t, v);
  const isFactor = prop === 'scale';
  if (isFactor && now < 0.01) return;
  for (const key of keys) key.v = isFactor ? (key.v * v) / now : key.v + v - now;
}

/** The same movement at other times, in the opposite order maybe. */
export function retimeKeyframes(
  keys: readonly Keyframe[],
  at: (t: number) => number,
  isTurned = false,
): Keyframe[] {
  if (!isTurned) return keys.map((key) => ({ ...key, t: at(key.t) }));
  // How a keyframe is reached stands in the later one of two.
  return keys.map(({ t, v }, i) => ({ t: at(t), v, e: keys[i + 1]?.e })).reverse();
}

/**
 * Divides an item's movement at a time counted from its start, with a keyframe on both sides of the cut if need be, so that
 * the two parts together move as the whole did. The time may lie before the item's start.
 */
export function splitKeyframes(item: Animated, t: number): [first: Keyframes, second: Keyframes] {
  const first: Keyframes = {};
  const second: Keyframes = {};
  for (const [name, keys] of Object.entries(item.kf ?? {})) {
    if (keys.length === 0) continue;
    const prop = name as KeyframeProp;
    const cut = { t, v: kfValue(item, prop, t, 0) };
    const before = keys.filter((key) => key.t < t).map((key) => ({ ...key }));
    const after = keys.filter((key) => key.t > t).map((key) => ({ ...key, t: key.t - t }));
    const on = keys.find((key) => key.t === t);
    let end: Keyframe = { ...on, ...cut };
    if (!on && before.length > 0 && after.length > 0) {
      const [from, to] = [before[before.length - 1], after[0]];
      const [p0, p1] = to.part ?? [0, 1];
      const reached = p0 + ((p1 - p0) * (t - from.t)) / (to.t + t - from.t);
      end = { ...cut, ...(to.e && { e: to.e }), part: [p0, reached] };
      to.part = [reached, p1];
    }
    // Where nothing moves any more, or not yet, no keyframe is needed.
    first[prop] = !on && after.length === 0 ? before : [...before, end];
    second[prop] = !on && before.length === 0 ? after : [{ t: 0, v: cut.v }, ...after];
  }
  return [first, second];
}
