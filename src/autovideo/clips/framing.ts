/** Keeps whoever speaks in a frame that is narrower than the film. */
import { firstPlace } from '../../shell';
import { type Aspect, aspectParts, type Keyframe, SAME_FRAME } from '../../video/core';
import { centredOn } from '../centred-on';
import type { ClipAnalysis } from './types';

/** A film that is hardly wider than the frame loses nothing that matters. */
const HARDLY_WIDER = 1.03;

/** Least parts of the picture: a face, skin, what moves. */
const LEAST_FACE = 0.002;
const LEAST_SKIN = 0.006;
const LEAST_MOTION = 0.01;
/** Where faces are seen at so many of the looks, the shot is about them. */
const LEAST_SEEN = 0.3;
/** Elsewhere, a face counts for so many seconds around it. */
const FACE_SECONDS = 0.8;

/** Within longer shots the frame may move. */
const LONG_SHOT = 5;
const WINDOW = 1.5;
/** It does when people go further than this part of what is seen. */
const LEAST_WAY = 0.3;

interface Seen {
  t: number;
  x: number;
}

/** The upper one of two in the middle. */
function middleOf(points: readonly Seen[]): number | null {
  const sorted = points.map(({ x }) => x).sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? null;
}

/** The looks at a shot; what another one shows says nothing of it. */
function looksAt(t: readonly number[], from: number, to: number): number[] {
  const first = firstPlace(t.length, (i) => t[i]! >= from);
  const after = firstPlace(t.length, (i) => t[i]! >= to);
  return Array.from({ length: after - first }, (_, i) => first + i);
}

/** Where the subject of a shot is, look by look: a face, else skin, else what moves. */
function subjects({ S, faces }: ClipAnalysis, from: number, to: number): Seen[] {
  const looks = faces ? looksAt(faces.t, from, to) : [];
  const seen = looks.flatMap((i) => (faces!.m[i]! > LEAST_FACE ? [{ t: faces!.t[i]!, x: faces!.x[i]! }] : []));
  // Somebody who looks away for a moment is still there, whatever else has the colour of skin.
  if (seen.length > LEAST_SEEN * looks.length) return seen;
  for (const i of looksAt(S.t, from, to)) {
    const t = S.t[i]!;
    if (seen.some((face) => Math.abs(face.t - t) <= FACE_SECONDS)) continue;
    if (S.skinM[i]! > LEAST_SKIN) seen.push({ t, x: S.skinX[i]! });
    else if (S.motM[i]! > LEAST_MOTION) seen.push({ t, x: S.motX[i]! });
  }
  return seen.sort((a, b) => a.t - b.t);
}

/** What is missing lies between its neighbours. */
function bridged(centres: readonly (number | null)[]): number[] {
  const known = centres.flatMap((x, i) => (x === null ? [] : [i]));
  return centres.map((x, i) => {
    if (x !== null) return x;
    const next = known.find((k) => k > i);
    const last = known.findLast((k) => k < i);
    if (next === undefined || last === undefined) return centres[next ?? last!]!;
    return centres[last]! + ((centres[next]! - centres[last]!) * (i - last)) / (next - last);
  });
}

/** The way of somebody who walks through a long shot; none when they stay about where they are. */
function wayThrough(seen: readonly Seen[], from: number, to: number, part: number): Seen[] | null {
  if (to - from <= LONG_SHOT || seen.length < 2) return null;
  const count = Math.ceil((to - from) / WINDOW);
  const length = (to - from) / count;
  const windows = Array.from({ length: count }, (_, k) => {
    const [start, end] = [from + k * length, from + (k + 1) * length];
    return middleOf(seen.filter(({ t }) => t >= start && t < end));
  });
  const centres = bridged(windows);
  if (Math.max(...centres) - Math.min(...centres) <= LEAST_WAY * part) return null;
  // At both ends the way goes on as it was, so that nobody is ahead of the frame.
  const at = (k: number) => {
    if (k < 0) return 2 * centres[0]! - centres[1]!;
    return k < count ? centres[k]! : 2 * centres[count - 1]! - centres[count - 2]!;
  };
  const smooth = (k: number) => (at(k - 1) + 2 * at(k) + at(k + 1)) / 4;
  return [
    { t: from, x: (at(-1) + at(0)) / 2 },
    ...centres.map((_, k) => ({ t: from + (k + 0.5) * length, x: smooth(k) })),
    { t: to, x: (at(count - 1) + at(count)) / 2 },
  ];
}

/** Between the old place and the new one at a cut: less than any frame lasts. */
const JUMP = 0.0001;

/**
 * The horizontal place of the film in a frame of this shape, in seconds from the clip's start; none where the film isn't
 * wider. It moves with people inside a shot, evenly, and jumps where the shot changes.
 */
export function followSubject(
  an: ClipAnalysis,
  { s, e }: { s: number; e: number },
  aspect: Aspect,
): Keyframe[] | null {
  const [width, height] = aspectParts(aspect);
  const [source, frame] = [an.w / an.h, width / height];
  const wider = source / frame;
  if (!(wider > HARDLY_WIDER)) return null;
  const part = 1 / wider;
  const place = (x: number) => centredOn(x, source, frame);
  const cuts = an.cuts.filter((t) => t > s + 0.05 && t < e - 0.05);
  const edges = [s, ...cuts, e];
  const keys: Keyframe[] = [];
  let last = 0.5;
  for (const [i, from] of edges.slice(0, -1).entries()) {
    const to = edges[i + 1]!;
    const seen = subjects(an, from, to);
    const centre = middleOf(seen) ?? last;
    const way = wayThrough(seen, from, to, part) ?? [{ t: from, x: centre }];
    // A frame that begins a moment after a cut's time shows at it already.
    const start = i === 0 ? 0 : from - s - SAME_FRAME;
    if (i > 0) keys.push({ t: start - JUMP, v: place(last), e: 'linear' });
    for (const { t, x } of way) {
      // At the end of a shot, the key before the next one tells how far its way goes.
      if (t === to && to < e) continue;
      keys.push({ t: t === from ? start : t - s, v: place(x), e: 'linear' });
    }
    last = way.at(-1)!.x;
  }
  return keys;
}
