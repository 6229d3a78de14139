/** What a smaller video is to be like: its picture, its pace and how many bits it gets. */
import { evenSide } from '../../video/core';
import { qtSourceMbps, type Source } from './measures';

export const MB = 1024 * 1024;

export interface CompressPlan {
  W: number;
  H: number;
  fps: number;
  /** Mbit/s of the picture. */
  vmb: number;
  /** Bits a second of the sound. */
  abr: number;
  /** Mbit/s of both. */
  total: number;
  /** Bytes that are to be expected. */
  est: number;
  /** So few bits that the picture looks soft. */
  tooLow: boolean;
}

/** A file size in megabytes, or a step of quality. */
export type CompressAim = { mode: 'size'; mb: number } | { mode: 'quality'; quality: CompressQuality };
export type CompressQuality = 'high' | 'mid' | 'small';
/** The shorter side that is wished for; 0 for what suits the bits. */
export type PictureSide = 0 | 1080 | 720 | 480;

/** So much of the file is planned for: encoders don't meet their rate to the bit, and the container takes some. */
const PLANNED = 0.965;
const CONTAINER = 1.012;
/** Of the source's bits. */
const SHARES: Readonly<Record<CompressQuality, number>> = { high: 0.62, mid: 0.4, small: 0.24 };
/** From so many Mbit/s in all, the sound gets so much. */
const SOUND = [
  [2, 128_000],
  [0.6, 96_000],
  [0.25, 64_000],
  [0, 32_000],
] as const;
const LEAST_PICTURE = 0.05;
/** Below this, half the pictures look better than all of them. */
const SMOOTH_MBPS = 6;
const LADDER = [2160, 1440, 1080, 720, 540, 480, 360, 240];
/** Bits for each pixel of each picture: what looks clean, and what no longer does. */
const CLEAN = 0.05;
const SOFT = 0.02;

export function compressPlan(source: Source, aim: CompressAim, side: PictureSide = 0): CompressPlan {
  const { duration, hasAudio, width, height } = source.media;
  const total =
    aim.mode === 'size'
      ? (aim.mb * 8 * MB * PLANNED) / duration / 1e6
      : qtSourceMbps(source) * SHARES[aim.quality];
  const abr = SOUND.find(([from]) => total > from)?.[1] ?? 32_000;
  const vmb = Math.max(LEAST_PICTURE, total - (hasAudio ? abr / 1e6 : 0));
  const fps = source.fps > 30 && vmb < SMOOTH_MBPS ? 30 : source.fps;

  const short = Math.min(width, height);
  const shape = Math.max(width, height) / Math.max(1, short);
  const steps = [short, ...LADDER.filter((step) => step < short)];
  const looksClean = (p: number) => (vmb * 1e6) / (p * p * shape * fps) >= CLEAN;
  const p = side ? Math.min(short, side) : (steps.find(looksClean) ?? steps.at(-1)!);
  const [W, H] = [evenSide((width * p) / short), evenSide((height * p) / short)];
  return {
    W,
    H,
    fps,
    vmb,
    abr,
    total,
    est: Math.round(((vmb * 1e6 + (hasAudio ? abr : 0)) * duration * CONTAINER) / 8),
    tooLow: (vmb * 1e6) / (W * H * fps) < SOFT,
  };
}

const SIZES = [
  [8, '8 MB'],
  [10, '10 MB'],
  [20, '20 MB · Discord'],
  [25, '25 MB · email'],
  [50, '50 MB'],
  [100, '100 MB'],
] as const;

/** The usual limits that are smaller than the file. */
export const sizesFor = (bytes: number) => SIZES.filter(([mb]) => mb * MB < 0.97 * bytes);

/** About half the file, at a usual limit where there is one. */
export function firstSize(bytes: number): number {
  const half = bytes / MB / 2;
  const wanted = half >= 1 ? Math.min(20, Math.floor(half)) : Math.max(0.1, Math.round(10 * half) / 10);
  const sizes = sizesFor(bytes).map(([mb]) => mb);
  if (sizes.length === 0 || sizes.some((mb) => mb === wanted)) return wanted;
  return sizes[1] ?? sizes[0]!;
}
