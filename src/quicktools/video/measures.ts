/** How large, how fast and how fine a saved video is to be. */
import { clamp } from '../../shell';
import { evenSide, type MediaRecord } from '../../video/core';

/** A video that a tool works on, and what the file says that it came in. */
export interface Source {
  media: MediaRecord;
  /** Pictures in a second, as they are saved. */
  fps: number;
  /** Bytes of the file that was chosen. It may have been converted since. */
  bytes: number;
}

export type Size = readonly [width: number, height: number];

const RATES = [24, 25, 30, 50, 60] as const;
const SAME_RATE = 0.03;

/** The usual rate that is meant: 29.97 is 30. */
export function qtFrameRate(rate: number): number {
  return RATES.find((usual) => Math.abs(rate - usual) / usual < SAME_RATE) ?? clamp(Math.round(rate), 10, 60);
}

const LARGEST_SIDE = 3840;
const LARGEST_AREA = 3840 * 2160;

/** The same shape within these limits, never larger than it was. */
export function qtFitSize(width: number, height: number, side = LARGEST_SIDE, area = LARGEST_AREA): Size {
  const factor = Math.min(1, side / Math.max(width, height), Math.sqrt(area / (width * height)));
  return [evenSide(width * factor), evenSide(height * factor)];
}

/** Mbit/s; a usual value where the file doesn't tell. */
export function qtSourceMbps({ bytes, media: { duration } }: Pick<Source, 'bytes' | 'media'>): number {
  return bytes > 0 && duration > 0 ? (bytes * 8) / duration / 1e6 : 8;
}

/** Mbit/s for so many bits in each pixel of each picture. */
export const mbpsFor = ([width, height]: Size, fps: number, bits: number) =>
  (width * height * fps * bits) / 1e6;

/** Enough to keep what is there: a little more than the source has, within what makes sense for the size. */
export function qtKeepMbps(source: Source, size: Size): number {
  const { fps } = source;
  return clamp(1.1 * qtSourceMbps(source), mbpsFor(size, fps, 0.045), mbpsFor(size, fps, 0.12));
}
