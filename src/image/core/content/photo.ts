/** Sliders and looks for photos. */
import type { AdjustKey, PhotoAdjust } from '../types';

/** Spread into a new layer, so that its sliders stand in the middle. */
export const DEFAULT_ADJ: Readonly<Record<AdjustKey, number>> = {
  exp: 0,
  bri: 0,
  con: 0,
  sat: 0,
  vib: 0,
  hue: 0,
  temp: 0,
  tint: 0,
  hi: 0,
  sh: 0,
  vig: 0,
  blur: 0,
  sharp: 0,
  grain: 0,
  gray: 0,
  sepia: 0,
  inv: 0,
};

/**
 * In the order in which they are listed for the user. Zero leaves a photo unchanged, so sliders
 * that work both ways have it in the middle, and those from 0 to 100 at their start. The keys
 * gray, sepia and inv have no slider; the looks below set the first two. DEFAULT_ADJ must name
 * every AdjustKey or it won't compile, but this list isn't checked that way: a new key without a
 * row here simply gets no slider.
 */
export const ADJUST_SLIDERS: readonly (readonly [key: AdjustKey, label: string, min: number, max: number])[] = [
  ['exp', 'Exposure', -100, 100],
  ['bri', 'Brightness', -100, 100],
  ['con', 'Contrast', -100, 100],
  ['hi', 'Highlights', -100, 100],
  ['sh', 'Shadows', -100, 100],
  ['sat', 'Saturation', -100, 100],
  ['vib', 'Vibrance', -100, 100],
  ['temp', 'Warmth', -100, 100],
  ['tint', 'Tint', -100, 100],
  ['hue', 'Hue', -180, 180],
  ['sharp', 'Sharpen', 0, 100],
  ['blur', 'Blur', 0, 100],
  ['vig', 'Vignette', -100, 100],
  ['grain', 'Grain', 0, 100],
];

/** The user's own looks are appended, with "mine". */
export const PHOTO_LOOKS: [name: string, adj: PhotoAdjust, mine?: 'mine'][] = [
  ['None', {}],
  ['Vivid', { con: 15, sat: 30, vib: 20 }],
  ['Warm', { temp: 35, sat: 8 }],
  ['Cool', { temp: -30, tint: -5 }],
  ['Film', { con: -10, sat: -15, temp: 12, grain: 25, vig: 25 }],
  ['Fade', { con: -30, bri: 8, sat: -20 }],
  ['Drama', { con: 40, sh: -20, hi: -25, vig: 35, sat: -10 }],
  ['Mono', { gray: 100, con: 15 }],
  ['Noir', { gray: 100, con: 45, vig: 40 }],
  ['Sepia', { sepia: 80, con: 5 }],
  ['Golden', { temp: 45, exp: 8, sat: 10, vig: 15 }],
  ['Teal & orange', { temp: 15, tint: -12, sat: 18, con: 12 }],
  ['Pop', { sat: 55, con: 20 }],
  ['Matte', { con: -20, sh: 25, sat: -8 }],
];
