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

const NAMED: readonly Aspect[] = ['16:9', '9:16', '1:1', '4:5', '21:9'];
const SAME_SHAPE = 0.004;

const divisor = (a: number, b: number): number => (b === 0 ? a : divisor(b, a % b));

/** The shape as projects name it: the usual name where one is meant, else its own numbers. */
export function aspectName(width: number, height: number): Aspect {
  const [w, h] = [Math.max(1, Math.round(width)), Math.max(1, Math.round(height))];
  const named = NAMED.find((aspect) => {
    const [across, down] = aspectParts(aspect);
    return Math.abs(w / h / (across / down) - 1) < SAME_SHAPE;
  });
  const common = divisor(w, h);
  return named ?? `${w / common}:${h / common}`;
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
