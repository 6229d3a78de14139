/** Texts and simple shapes as SVG draws them, so that they stay sharp at any size. */
import { cornerRadius } from '../../render/outlines';
import { hasLayerFx } from '../../render/styles';
import type { SvgTools } from '../../tables/layer-types';
import { plainFamily } from '../../text/font-css';
import { directionOf, placedLines } from '../../text/lines';
import type { DesignLayer, ShapeLayer, TextLayer } from '../../types';
import { svgNumber as n, svgEscape } from './escape';

/** Masks, warps and styles change pixels, so they need some. */
export const needsPixels = (layer: DesignLayer) => Boolean(layer.mask || layer.warp) || hasLayerFx(layer);

/**
 * Null sends the text to the caller's fallback, a picture. Coordinates have their origin at the
 * middle of the box, where the group around the markup is placed.
 */
export function svgText(layer: TextLayer, { paint, cast }: SvgTools): string | null {
  if (layer.curve) return null;
  const { w, h, size, font, weight = 400, italic, ls, align = 'center', stroke, bgc, color } = layer;
  const isToTheLeft = directionOf(layer) === 'rtl';
  // SVG anchors follow the reading direction: in right-to-left text "start" is the right edge, so
  // the two swap.
  const [left, right] = isToTheLeft ? ['end', 'start'] : ['start', 'end'];
  // Entries that are false, 0 or undefined drop out when joined. The stroke width is doubled
  // because SVG centres a stroke on the outline and the fill is painted over its inner half: a
  // width of 3 is written as 6, and 3 remain visible outside.
  const attributes = [
    `font-family="'${svgEscape(plainFamily(font))}', sans-serif"`,
    `font-size="${n(size)}"`,
    `font-weight="${n(weight)}"`,
    italic && 'font-style="italic"',
    ls && `letter-spacing="${n(ls)}"`,
    isToTheLeft && 'direction="rtl"',
    `text-anchor="${{ left, center: 'middle', right }[align]}"`,
    `fill="${paint(color || '#111')}"`,
    stroke?.w &&
      `stroke="${svgEscape(stroke.c)}" stroke-width="${n(2 * stroke.w)}" stroke-linejoin="round" paint-order="stroke"`,
    'xml:space="preserve"',
  ];
  const lines = placedLines(layer).map(
    ({ text, x, y }) => `<tspan x="${n(x)}" y="${n(y)}">${svgEscape(text) || ' '}</tspan>`,
  );
  // The label stands outside `cast`, so only the letters throw a shadow. Its corners are a quarter
  // of the font size but at most half the height: size 40 and height 30 give 10.
  const label = bgc
    ? `<rect x="${n(-w / 2)}" y="${n(-h / 2)}" width="${n(w)}" height="${n(h)}" rx="${n(Math.min(h / 2, size * 0.25))}" fill="${svgEscape(bgc)}"/>`
    : '';
  return `${label}${cast(`<text ${attributes.filter(Boolean).join(' ')}>${lines.join('')}</text>`)}`;
}

/**
 * The keys also decide which kinds become a rectangle; other kinds except the ellipse give null
 * and end up as a picture.
 */
const USUAL_RADIUS: Readonly<Record<string, number>> = { rect: 0, round: 25 };

/**
 * The tag is left open on purpose: `svgOutline` adds fill and stroke to the same beginning, up to
 * twice, and closes it.
 */
function outlineOf(layer: ShapeLayer): string | null {
  const { kind, w, h } = layer;
  if (kind === 'ellipse') return `<ellipse rx="${n(w / 2)}" ry="${n(h / 2)}"`;
  if (!Object.hasOwn(USUAL_RADIUS, kind)) return null;
  const radius = cornerRadius(layer, layer.radius ?? USUAL_RADIUS[kind]);
  const rounded = radius > 0 ? ` rx="${n(radius)}"` : '';
  return `<rect x="${n(-w / 2)}" y="${n(-h / 2)}" width="${n(w)}" height="${n(h)}"${rounded}`;
}

export function svgShape(layer: ShapeLayer, tools: SvgTools): string | null {
  const outline = outlineOf(layer);
  return outline && svgOutline(outline, layer, tools);
}

/** An element, given by its beginning, that is filled and has a line along it. */
export function svgOutline(
  outline: string,
  { fill, stroke, dash }: Pick<ShapeLayer, 'fill' | 'stroke' | 'dash'>,
  { paint, cast }: SvgTools,
): string {
  const filled = fill ? cast(`${outline} fill="${paint(fill)}"/>`) : '';
  if (!stroke?.w) return filled;
  // Round caps lengthen each dash by the stroke width. At width 5 the pattern is "10 8", which
  // looks like dashes of 15 with gaps of 3.
  const dashes = dash ? ` stroke-dasharray="${n(2 * stroke.w)} ${n(1.6 * stroke.w)}"` : '';
  const line = `${outline} fill="none" stroke="${svgEscape(stroke.c || '#000')}" stroke-width="${n(stroke.w)}" stroke-linecap="round" stroke-linejoin="round"${dashes}/>`;
  // The line casts a shadow only when there is nothing else that could.
  return filled ? filled + line : cast(line);
}
