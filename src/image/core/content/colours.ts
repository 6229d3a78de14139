/** Colours, gradients and ways to mix them that are offered with one press. */
import { clamp, greyOf, hexText } from '../../../shell';

export const BLEND_MODES: readonly (readonly [blend: GlobalCompositeOperation, label: string])[] = [
  ['source-over', 'Normal'],
  ['multiply', 'Multiply'],
  ['screen', 'Screen'],
  ['overlay', 'Overlay'],
  ['darken', 'Darken'],
  ['lighten', 'Lighten'],
  ['color-dodge', 'Color dodge'],
  ['color-burn', 'Color burn'],
  ['hard-light', 'Hard light'],
  ['soft-light', 'Soft light'],
  ['difference', 'Difference'],
  ['exclusion', 'Exclusion'],
  ['hue', 'Hue'],
  ['saturation', 'Saturation'],
  ['color', 'Color'],
  ['luminosity', 'Luminosity'],
];

/** Colour fields show the first eight. */
export const SWATCHES = [
  '#ffffff',
  '#000000',
  '#e3c58c',
  '#ff3b5c',
  '#ff8a00',
  '#ffd400',
  '#22c55e',
  '#06b6d4',
  '#3b82f6',
  '#8b5cf6',
  '#ec4899',
  '#64748b',
  '#f5f0e6',
  '#1f2937',
  '#7c2d12',
  '#065f46',
] as const;

export const GRADIENT_PRESETS: readonly (readonly [a: string, b: string])[] = [
  ['#ff9a8b', '#ff6a88'],
  ['#a1c4fd', '#c2e9fb'],
  ['#fbc2eb', '#a6c1ee'],
  ['#84fab0', '#8fd3f4'],
  ['#f6d365', '#fda085'],
  ['#0f2027', '#2c5364'],
  ['#232526', '#414345'],
  ['#ee0979', '#ff6a00'],
  ['#11998e', '#38ef7d'],
  ['#8e2de2', '#4a00e0'],
  ['#f12711', '#f5af19'],
  ['#000428', '#004e92'],
];

const HEX = /^#?([0-9a-f]{6}|[0-9a-f]{3})$/i;

/** Whether white text reads better on it; gradients and named colours count as light. */
export function isDarkColor(colour: unknown): boolean {
  if (typeof colour !== 'string' || !HEX.test(colour)) return false;
  return greyOf(...rgbOf(colour)) < 110;
}

/** A colour as colour fields take it; black for what is no plain one. */
export function toHexColor(colour: unknown): string {
  const text = typeof colour === 'string' ? colour.trim() : '';
  const hex = HEX.exec(text)?.[1]?.toLowerCase();
  if (hex) return `#${hex.length === 3 ? hex.replace(/./g, '$&$&') : hex}`;
  const parts = /^rgba?\(([^)]*)\)$/i.exec(text)?.[1]?.split(/[\s,/]+/) ?? [];
  const bytes = [0, 1, 2].map((i) => clamp(Math.round(Number(parts[i])) || 0, 0, 255));
  return `#${hexText(bytes)}`;
}

/** The bytes of a colour; those of black for what is no plain one. */
export function rgbOf(colour: unknown): [r: number, g: number, b: number] {
  const hex = toHexColor(colour);
  const byte = (at: number) => Number.parseInt(hex.slice(at, at + 2), 16);
  return [byte(1), byte(3), byte(5)];
}
