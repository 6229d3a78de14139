/** Colours of Photoshop files, which come in the terms of whatever made them, and ours. */
import type { Color, RGB } from 'ag-psd';
import { clamp, hexColour } from '../../../../shell';
import { rgbOf } from '../../content/colours';
import type { GradientFill } from '../../types';

const BLACK: RGB = { r: 0, g: 0, b: 0 };

/** A hue of 0 to 1 as the canvas knows it. */
function fromHue({ h, s, b }: { h: number; s: number; b: number }): RGB {
  const channel = (n: number) => {
    const k = (n + h * 6) % 6;
    return 255 * (b - b * s * Math.max(0, Math.min(k, 4 - k, 1)));
  };
  return { r: channel(5), g: channel(3), b: channel(1) };
}

function fromInks({ c, m, y, k }: { c: number; m: number; y: number; k: number }): RGB {
  const channel = (ink: number) => 255 * (1 - ink / 255) * (1 - k / 255);
  return { r: channel(c), g: channel(m), b: channel(y) };
}

/** Red, green and blue from 0 to 255. */
export function rgbFromPsd(colour: Color | undefined): RGB {
  if (!colour) return BLACK;
  if ('r' in colour) return colour;
  if ('fr' in colour) return { r: 255 * colour.fr, g: 255 * colour.fg, b: 255 * colour.fb };
  if ('h' in colour) return fromHue(colour);
  if ('c' in colour) return fromInks(colour);
  if ('l' in colour) {
    const grey = 255 * colour.l;
    return { r: grey, g: grey, b: grey };
  }
  return { r: colour.k, g: colour.k, b: colour.k };
}

const byte = (value: number) => clamp(Math.round(value) || 0, 0, 255);

export function hexFromPsd(colour: Color | undefined): string {
  const { r, g, b } = rgbFromPsd(colour);
  return hexColour(byte(r), byte(g), byte(b));
}

export function rgbaFromPsd(colour: Color | undefined, opacity = 0.75): string {
  const { r, g, b } = rgbFromPsd(colour);
  return `rgba(${byte(r)},${byte(g)},${byte(b)},${clamp(opacity, 0, 1)})`;
}

/** Of a gradient, its first colour. */
export function rgbForPsd(fill: GradientFill | null | undefined): RGB {
  const [r, g, b] = rgbOf(typeof fill === 'object' ? fill?.a : fill);
  return { r, g, b };
}

/** Of "rgba(0,0,0,0.5)" the last number; 1 for colours without one. */
export function opacityOf(colour: string): number {
  const [, alpha] = /^rgba\(.*[,/]\s*([\d.]+)(%?)\s*\)$/i.exec(colour) ?? [];
  return alpha === undefined ? 1 : clamp(Number(alpha) / (colour.includes('%)') ? 100 : 1), 0, 1);
}
