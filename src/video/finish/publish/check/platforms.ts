/** Where short videos go, and what the apps lay over them. */
import { aspectParts, VX } from '../../../core';

/** Left, top, right and bottom, as fractions of the frame. */
export type Box = readonly [x0: number, y0: number, x1: number, y1: number];

export interface SafeZone {
  name: string;
  /** The bar at the top, the buttons on the right, the caption at the bottom. */
  boxes: readonly [Box, Box, Box];
}

export const SAFE_ZONES = {
  tiktok: {
    name: 'TikTok',
    boxes: [
      [0, 0, 1, 0.085],
      [0.84, 0.36, 1, 0.86],
      [0, 0.8, 1, 1],
    ],
  },
  reels: {
    name: 'Instagram Reels',
    boxes: [
      [0, 0, 1, 0.075],
      [0.86, 0.46, 1, 0.9],
      [0, 0.79, 1, 1],
    ],
  },
  shorts: {
    name: 'YouTube Shorts',
    boxes: [
      [0, 0, 1, 0.065],
      [0.84, 0.44, 1, 0.88],
      [0, 0.82, 1, 1],
    ],
  },
} as const satisfies Record<string, SafeZone>;

export type SafeZoneKey = keyof typeof SAFE_ZONES;

export interface PostPlatform {
  name: string;
  /** Made for 9:16. */
  tall: boolean;
  /** Seconds; 0 for none. */
  ideal: number;
  max: number;
}

export const POST_PLATFORMS = {
  tiktok: { name: 'TikTok', tall: true, ideal: 60, max: 600 },
  reels: { name: 'Instagram Reels', tall: true, ideal: 60, max: 180 },
  shorts: { name: 'YouTube Shorts', tall: true, ideal: 60, max: 180 },
  youtube: { name: 'YouTube', tall: false, ideal: 0, max: 0 },
} as const satisfies Record<string, PostPlatform>;

export type PlatformKey = keyof typeof POST_PLATFORMS;

export function isTall(): boolean {
  const [width, height] = aspectParts(VX.aspect);
  return height > width;
}

/** The area that two boxes share. */
export function rectOverlap(a: Box, b: Box): number {
  const width = Math.min(a[2], b[2]) - Math.max(a[0], b[0]);
  const height = Math.min(a[3], b[3]) - Math.max(a[1], b[1]);
  return Math.max(0, width) * Math.max(0, height);
}
