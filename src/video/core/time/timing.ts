/** From items to times: how long a clip lasts, what it shows when, and where everything lies on the timeline. */
import { clamp, firstPlace } from '../../../shell';
import type { MainClip, OverlayClip, SpeedRamp, TextItem, TimelineClip, VideoDocument } from '../types';
import { trackSwitch, VX } from '../vx';

/** Whatever plays a range of a source: a clip or a sound item. */
export interface PlayedRange {
  in: number;
  out: number;
  speed?: number;
  ramp?: SpeedRamp;
  rev?: boolean;
}

// ---------------------------------------------------------------- Inside one clip

/** Steps into which a ramped source range is cut to add up its time on the timeline. */
const RAMP_STEPS = 240;
/** A ramp that comes near a standstill would otherwise never end. */
const SLOWEST = 0.05;
const MOST_RAMPS = 200;

export interface RampTable {
  /** Timeline seconds at each step's edge, from 0. */
  T: Float64Array;
  /** Timeline length of the whole clip. */
  dur: number;
}

const rampTables = new Map<string, RampTable>();

/** Speed at a fraction of the source range. */
function rampSpeedAt(ramp: SpeedRamp, fraction: number): number {
  const ease = (from: number, to: number, p: number) =>
    from + ((to - from) * (1 - Math.cos(Math.PI * clamp(p, 0, 1)))) / 2;
  return fraction < 0.5 ? ease(ramp.a, ramp.b, 2 * fraction) : ease(ramp.b, ramp.c, 2 * (fraction - 0.5));
}

/** When a ramped clip reaches each part of its source. Made once for each range and ramp. */
export function rampTab(clip: PlayedRange & { ramp: SpeedRamp }): RampTable {
  const { in: from, out, ramp } = clip;
  const key = `${from}|${out}|${ramp.a}|${ramp.b}|${ramp.c}`;
  const known = rampTables.get(key);
  if (known) return known;
  const step = (out - from) / RAMP_STEPS;
  const T = new Float64Array(RAMP_STEPS + 1);
  for (let s = 0; s < RAMP_STEPS; s++) {
    T[s + 1] = T[s] + step / Math.max(SLOWEST, rampSpeedAt(ramp, (s + 0.5) / RAMP_STEPS));
  }
  const table = { T, dur: T[RAMP_STEPS] };
  if (rampTables.size > MOST_RAMPS) rampTables.clear();
  rampTables.set(key, table);
  return table;
}

function isRamped<R extends PlayedRange>(clip: R): clip is R & { ramp: SpeedRamp } {
  return clip.ramp !== undefined && clip.ramp !== null;
}

/** Timeline seconds that a clip or sound item lasts. */
export function itemDur(clip: PlayedRange): number {
  return isRamped(clip) ? rampTab(clip).dur : (clip.out - clip.in) / (clip.speed || 1);
}

function forwardSourceTime(clip: PlayedRange, t: number): number {
  if (!isRamped(clip)) return clip.in + t * (clip.speed || 1);
  const { T, dur } = rampTab(clip);
  const time = clamp(t, 0, dur);
  const low = Math.max(0, firstPlace(RAMP_STEPS, (i) => T[i] > time) - 1);
  const part = (time - T[low]) / (T[low + 1] - T[low] || 1);
  return clip.in + ((low + part) / RAMP_STEPS) * (clip.out - clip.in);
}

/** The source second that shows at a time counted from the clip's start. */
export function srcTime(clip: PlayedRange, t: number): number {
  const time = forwardSourceTime(clip, t);
  // Just before the end, since the frame that begins there belongs to what follows.
  return clip.rev ? Math.max(clip.in, clip.in + clip.out - time - 0.002) : time;
}

/** When a source second shows, counted from the clip's start: the way back from `srcTime`. */
export function timeOfSource(clip: PlayedRange, source: number): number {
  const into = clip.rev ? clip.out - source : source - clip.in;
  if (!isRamped(clip)) return into / (clip.speed || 1);
  const { T } = rampTab(clip);
  const step = clamp((into / (clip.out - clip.in || 1)) * RAMP_STEPS, 0, RAMP_STEPS);
  const low = Math.min(RAMP_STEPS - 1, Math.floor(step));
  return T[low] + (step - low) * (T[low + 1] - T[low]);
}

/**
 * A frame that begins this much after a moment shows at it: files round their times, and players that are sent to exactly
 * the time at which a frame begins often still show the one before. An odd number, since at 29.97 frames a second one
 * begins exactly half a millisecond after half a second, where players and decoders disagree.
 */
export const SAME_FRAME = 0.00053;

/** How fast the source plays at that time. */
export function rateAt(clip: PlayedRange, t: number): number {
  if (!isRamped(clip)) return clip.speed || 1;
  const fraction = (forwardSourceTime(clip, t) - clip.in) / (clip.out - clip.in || 1);
  return rampSpeedAt(clip.ramp, clamp(fraction, 0, 1));
}

/** How far an item has come in, or gone out, at a time counted from its start. */
export function fadeFactor(item: TimelineClip | TextItem, t: number): number {
  const length = 'dur' in item ? item.dur : itemDur(item);
  const into = item.fadeIn ? t / item.fadeIn : 1;
  const left = item.fadeOut ? (length - t) / item.fadeOut : 1;
  return clamp(Math.min(1, into, left), 0, 1);
}

// ---------------------------------------------------------------- The main track

/** Seconds that the clip at this place shares with the next one. */
export function transitionOverlap(index: number, project: VideoDocument = VX): number {
  const clip = project.v1[index];
  const next = project.v1[index + 1];
  if (!clip || !next || !clip.tr || clip.tr.type === 'none') return 0;
  return Math.min(clip.tr.dur, itemDur(clip) / 2, itemDur(next) / 2);
}

/** Where each main-track clip starts. Ask once for a whole redraw or drag, not once for each clip. */
export function v1Starts(project: VideoDocument = VX): number[] {
  let time = 0;
  return project.v1.map((clip, i) => {
    const start = time;
    time += itemDur(clip) - transitionOverlap(i, project);
    return start;
  });
}

export function mainTrackEnd(project: VideoDocument = VX): number {
  const last = project.v1.at(-1);
  return last ? v1Starts(project).at(-1)! + itemDur(last) : 0;
}

/** The project's length. Sounds and the brand's logo don't lengthen it: they end with the picture. */
export function vDuration(project: VideoDocument = VX): number {
  let end = mainTrackEnd(project);
  for (const clip of project.ovl) if (clip.brand !== 'logo') end = Math.max(end, clip.start + itemDur(clip));
  for (const text of project.texts) end = Math.max(end, text.start + text.dur);
  return end;
}

export interface ClipAtTime {
  /** The clip, and its place on the main track. */
  c: MainClip;
  i: number;
  start: number;
  /** Seconds from its start. */
  local: number;
}

export interface MainTrackAtTime {
  a: ClipAtTime | null;
  /** The clip that is coming in; only inside a transition. */
  b: ClipAtTime | null;
  /** Progress of the transition, 0 to 1. */
  p: number;
}

/** What the main track shows at a time. */
export function v1At(t: number, starts?: readonly number[], project: VideoDocument = VX): MainTrackAtTime {
  const from = starts ?? v1Starts(project);
  const at = (i: number): ClipAtTime => ({ c: project.v1[i], i, start: from[i], local: t - from[i] });
  const found: ClipAtTime[] = [];
  for (let i = 0; i < project.v1.length && found.length < 2; i++) {
    if (from[i] > t + 1e-9) break;
    if (t < from[i] + itemDur(project.v1[i])) found.push(at(i));
  }
  if (found.length === 0 && project.v1.length > 0) {
    // The very end still shows the last picture.
    const last = project.v1.length - 1;
    const length = itemDur(project.v1[last]);
    if (Math.abs(t - from[last] - length) < 1e-6) found.push({ ...at(last), local: length - 0.0001 });
  }
  const [a = null, b = null] = found;
  const p = a && b ? clamp((t - b.start) / (transitionOverlap(a.i, project) || 1), 0, 1) : 0;
  return { a, b, p };
}

// ---------------------------------------------------------------- Everything

/** The time inside an overlay at which it is seen; none when it isn't. */
export function overlayTime(clip: OverlayClip, t: number, project: VideoDocument = VX): number | null {
  const length = itemDur(clip);
  const local = t - clip.start;
  if (local >= 0 && local < length) return local;
  // The very end still shows the last picture, and what covers that.
  const isLast = Math.abs(local - length) < 1e-6 && Math.abs(t - mainTrackEnd(project)) < 1e-6;
  return isLast ? length - 0.0001 : null;
}

/** The clips that are seen at a time, with the time inside each; the main track first. */
export function visibleAt(
  t: number,
  project: VideoDocument = VX,
): [clip: MainClip | OverlayClip, local: number][] {
  const seen: [MainClip | OverlayClip, number][] = [];
  if (!project.tracks[trackSwitch('hide', 'v1')]) {
    const { a, b } = v1At(t, undefined, project);
    if (a) seen.push([a.c, a.local]);
    if (b) seen.push([b.c, b.local]);
  }
  for (const clip of project.ovl) {
    const local = overlayTime(clip, t, project);
    if (local !== null && !project.tracks[trackSwitch('hide', 'ovl', clip.lane)]) seen.push([clip, local]);
  }
  return seen;
}
