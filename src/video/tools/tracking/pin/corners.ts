/** Where the corners of a pinned picture are, and how a square gets there. */
import { clamp, firstPlace } from '../../../../shell';
import {
  boxTransform,
  type FrameWay,
  fitBox,
  keepSeries,
  type MediaRecord,
  type OverlayClip,
  type Series,
  through,
  type VideoDocument,
  VX,
  valuesOf,
  xfAt,
} from '../../../core';

export type Corner = [x: number, y: number];
/** In parts of the frame: upper left, upper right, lower right, lower left. */
export type Corners = [Corner, Corner, Corner, Corner];

/** An overlay laid onto a screen, a sign or a wall in perspective. */
export interface CornerPin {
  on: boolean;
  /** The soft edge, as a part of the picture's side. */
  feather: number;
  /** Where the corners lie; absent until the pin was first switched on. */
  p?: Corners;
  /** Takes the place of `p`: for each moment its seconds, then x and y of the four corners. */
  trk?: Series;
  /** Where the clip starts in the seconds of its track: its head may have been cut since. */
  from?: number;
  /** How far each corner was moved away from the track by hand. */
  off?: Corners;
}

declare module '../../../core' {
  interface OverlayClip {
    pin?: CornerPin;
  }
}

export const defaultPin = (): CornerPin => ({ on: false, feather: 0.004 });

/** Numbers of a track for each of its moments. */
export const ROW = 9;

export function eachCorner(corner: (i: 0 | 1 | 2 | 3) => Corner): Corners {
  return [corner(0), corner(1), corner(2), corner(3)];
}

/** The corners at a time counted from the clip's start; none when it isn't pinned. */
export function pinCornersAt(
  { pin }: Pick<OverlayClip, 'pin'>,
  local: number,
  project: VideoDocument = VX,
): Corners | null {
  if (!pin?.on) return null;
  const track = pin.trk ? valuesOf(pin.trk, project) : [];
  const last = Math.floor(track.length / ROW) - 1;
  if (last < 0) return pin.p ?? null;
  const t = local + (pin.from ?? 0);
  const next = firstPlace(last, (i) => track[i * ROW]! > t);
  const [before, after] = [Math.max(0, next - 1) * ROW, next * ROW];
  const part = clamp((t - track[before]!) / (track[after]! - track[before]! || 1), 0, 1);
  const value = (i: number) => track[before + i]! + (track[after + i]! - track[before + i]!) * part;
  return eachCorner((i) => {
    const [x, y] = pin.off?.[i] ?? [0, 0];
    return [value(2 * i + 1) + x, value(2 * i + 2) + y];
  });
}

/** The moments of a pin's track, counted from the clip's start. */
export const trackTimes = ({ trk, from = 0 }: CornerPin): number[] =>
  trk ? Array.from(valuesOf(trk)).flatMap((t, i) => (i % ROW === 0 ? [t - from] : [])) : [];

/** What the corners follow is seen at other times now, or backwards. */
export function retimePin(clip: OverlayClip, at: (t: number) => number): void {
  if (!clip.pin?.trk) return;
  const { from = 0, trk, ...pin } = clip.pin;
  const values = Float32Array.from(valuesOf(trk), (value, i) => (i % ROW === 0 ? at(value - from) : value));
  const rows = Array.from({ length: values.length / ROW }, (_, i) => values.subarray(i * ROW, (i + 1) * ROW));
  rows.sort((one, other) => one[0]! - other[0]!);
  clip.pin = { ...pin, trk: keepSeries(Float32Array.from(rows.flatMap((row) => [...row]))) };
}

/** What the corners lie on has another place in the frame now. */
export function movePin(clip: OverlayClip, { times, isPath, at }: FrameWay): void {
  if (!clip.pin) return;
  const { off: _, from: __, ...pin } = clip.pin;
  const moments = pin.trk ? trackTimes(clip.pin) : times;
  const corners = moments.flatMap((t): Corners[] => {
    const before = pinCornersAt(clip, t);
    return before ? [eachCorner((i) => at(t, before[i]))] : [];
  });
  if (corners.length === 0) return;
  if (pin.trk || isPath) {
    const rows = corners.flatMap((places, i) => [moments[i]!, ...places.flat()]);
    clip.pin = { ...pin, trk: keepSeries(Float32Array.from(rows)) };
    return;
  }
  const mean = (i: 0 | 1 | 2 | 3, side: 0 | 1) =>
    corners.reduce((sum, places) => sum + places[i][side], 0) / corners.length;
  clip.pin = { ...pin, p: eachCorner((i) => [mean(i, 0), mean(i, 1)]) };
}

const SQUARE: Corners = [
  [-0.5, -0.5],
  [0.5, -0.5],
  [0.5, 0.5],
  [-0.5, 0.5],
];
/** Corners at the very edge of the frame could hardly be grasped. */
const EDGE = 0.02;

/** Where the picture lies without a pin, but upright. */
export function defaultPinCorners(
  clip: OverlayClip,
  media: Pick<MediaRecord, 'width' | 'height'> | undefined,
  width: number,
  height: number,
): Corners {
  const { turn = 0 } = clip;
  const mode = clip.fit === 'fill' ? 'fill' : 'fit';
  const box = media?.width
    ? fitBox(width, height, media.width, media.height, turn, mode, { ...xfAt(clip, 0), rot: 0 })
    : { cx: width / 2, cy: height / 2, w: width / 2, h: height / 2, rot: 0 };
  const toFrame = boxTransform(box, clip);
  return eachCorner((i) => {
    const [x, y] = through(toFrame, SQUARE[i][0] * box.w, SQUARE[i][1] * box.h);
    return [clamp(x / width, EDGE, 1 - EDGE), clamp(y / height, EDGE, 1 - EDGE)];
  });
}

/** Row by row. */
export type Matrix3 = readonly [number, number, number, number, number, number, number, number, number];

/** The perspective that lays a square, 0 to 1 across and down, with its corners onto these. */
export function squareToQuad([[x0, y0], [x1, y1], [x2, y2], [x3, y3]]: Corners): Matrix3 {
  const [c, d, h] = [x1 - x2, x3 - x2, x0 - x1 + x2 - x3];
  const [u, f, p] = [y1 - y2, y3 - y2, y0 - y1 + y2 - y3];
  const m = c * f - d * u || 1e-9;
  const g = (h * f - d * p) / m;
  const b = (c * p - h * u) / m;
  return [x1 - x0 + g * x1, x3 - x0 + b * x3, x0, y1 - y0 + g * y1, y3 - y0 + b * y3, y0, g, b, 1];
}

export function invert3x3([a, b, c, d, e, f, g, h, i]: Matrix3): Matrix3 {
  const [A, B, C] = [e * i - f * h, f * g - d * i, d * h - e * g];
  const size = a * A + b * B + c * C || 1e-12;
  return [
    A / size,
    (c * h - b * i) / size,
    (b * f - c * e) / size,
    B / size,
    (a * i - c * g) / size,
    (c * d - a * f) / size,
    C / size,
    (b * g - a * h) / size,
    (a * e - b * d) / size,
  ];
}
