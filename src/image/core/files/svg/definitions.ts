/** What parts of a drawing refer to by an id: gradients and shadows. */
import type { Box } from '../../geometry';
import { gradientLine } from '../../pixels/fill';
import type { GradientFill, Shadow } from '../../types';
import { svgEscape, svgNumber } from './escape';

export class Definitions {
  private readonly all: string[] = [];

  get markup(): string {
    return this.all.length > 0 ? `<defs>${this.all.join('')}</defs>` : '';
  }

  /** The value of a "fill" or "stroke", for what fills that box. */
  paint(fill: GradientFill | null | undefined, box: Box): string {
    if (!fill) return 'none';
    if (typeof fill === 'string') return svgEscape(fill);
    const id = `g${this.all.length + 1}`;
    const { cx, cy, radius, dx, dy } = gradientLine(fill, box);
    const stops = [fill.a, fill.b]
      .map((colour, i) => `<stop offset="${i}" stop-color="${svgEscape(colour)}"/>`)
      .join('');
    const n = svgNumber;
    this.all.push(
      fill.radial
        ? `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="${n(cx)}" cy="${n(cy)}" r="${n(radius)}">${stops}</radialGradient>`
        : `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="${n(cx - dx)}" y1="${n(cy - dy)}" x2="${n(cx + dx)}" y2="${n(cy + dy)}">${stops}</linearGradient>`,
    );
    return `url(#${id})`;
  }

  /** The value of a "filter"; nothing outside that box is drawn with it. */
  shadow({ x, y, b, c }: Shadow, area: Box): string {
    const id = `f${this.all.length + 1}`;
    const n = svgNumber;
    // Step by step: not every program knows the one that does it all.
    this.all.push(
      `<filter id="${id}" filterUnits="userSpaceOnUse" x="${n(area.x)}" y="${n(area.y)}" width="${n(area.w)}" height="${n(area.h)}" color-interpolation-filters="sRGB">` +
        `<feGaussianBlur in="SourceAlpha" stdDeviation="${n(Math.max(0, b) / 2)}"/><feOffset dx="${n(x)}" dy="${n(y)}" result="s"/>` +
        `<feFlood flood-color="${svgEscape(c)}"/><feComposite in2="s" operator="in"/>` +
        '<feMerge><feMergeNode/><feMergeNode in="SourceGraphic"/></feMerge></filter>',
    );
    return `url(#${id})`;
  }
}
