/** The shapes and sizes of a video's frame. */
import { type Row, table } from '../../shell';
import type { Aspect, OutputSize } from './types';
import { VX } from './vx';

export interface AspectRow extends Row {
  readonly id: Aspect;
  readonly label: string;
}

/** The shapes that are offered. A project may have any other: it is read from the aspect's own numbers. */
export const ASPECTS = table<AspectRow>('ASPECTS', [
  { id: '16:9', label: '16:9 · YouTube, landscape' },
  { id: '9:16', label: '9:16 · TikTok, Reels, Shorts' },
  { id: '1:1', label: '1:1 · Square' },
  { id: '4:5', label: '4:5 · Instagram post' },
  { id: '21:9', label: '21:9 · Cinema' },
]);

export function isAspect(text: unknown): text is Aspect {
  return typeof text === 'string' && /^[1-9]\d{0,4}:[1-9]\d{0,4}$/.test(text);
}

/** Width and height of the shape, as its name says them. */
export function aspectParts(aspect: Aspect): [width: number, height: number] {
  const [width = 16, height = 9] = aspect.split(':').map(Number);
  return [width, height];
}

/** Encoders take even sizes only. */
export const evenSide = (side: number) => Math.max(2, 2 * Math.round(side / 2));

/** The finished picture's width and height in pixels. */
export function vOutSize(res: OutputSize, aspect: Aspect = VX.aspect): [width: number, height: number] {
  const exact = /^=(\d+)x(\d+)$/.exec(res);
  if (exact) return [Number(exact[1]), Number(exact[2])];
  const short = ['480', '720', '1440', '2160'].includes(res) ? Number(res) : 1080;
  const [width, height] = aspectParts(aspect);
  const long = evenSide((short * Math.max(width, height)) / Math.min(width, height));
  return width >= height ? [long, short] : [short, long];
}
