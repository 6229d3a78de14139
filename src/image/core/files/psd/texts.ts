/** Texts of Photoshop files that can still be typed in, both ways. */
import type { LayerTextData } from 'ag-psd';
import { lineHeight, plainFamily } from '../../text/font-css';
import type { PlacedLine } from '../../text/lines';
import type { TextLayer } from '../../types';
import { hexFromPsd, rgbForPsd } from './colours';

const WEIGHTS: readonly (readonly [style: RegExp, weight: number])[] = [
  [/black|heavy/, 900],
  [/extrabold|ultrabold/, 800],
  [/semibold|demibold/, 600],
  [/bold/, 700],
  [/medium/, 500],
  [/light|thin/, 300],
];

export interface FontChoice {
  /** None when we don't have it. */
  readonly family: string | null;
  readonly weight: number;
  readonly italic: boolean;
}

/** "OpenSans-SemiBoldItalic" is Open Sans, as far as `families` has that. */
export function psdFontToFamily(name: string, families: readonly string[]): FontChoice {
  const [raw = '', ...rest] = name.split('-');
  const style = rest.join('-').toLowerCase();
  const spaced = raw.replace(/(MT|PS|Std|Pro)$/, '').replace(/([a-z])([A-Z])/g, '$1 $2');
  const same = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();
  return {
    family:
      families.find((family) => same(family, spaced)) ??
      families.find((family) => same(family.replaceAll(' ', ''), raw)) ??
      null,
    weight: WEIGHTS.find(([pattern]) => pattern.test(style))?.[1] ?? 400,
    italic: /italic|oblique/.test(style),
  };
}

/** Where a line ends within a paragraph. */
const LINE_END = '\u0003';
const ALL_CAPITALS = 2;
const LEAST_LEADING = 0.7;

export interface PsdText {
  readonly look: Pick<TextLayer, 'text' | 'size'> & Partial<TextLayer>;
  /** Of texts that broke their lines by themselves. */
  readonly boxWidth: number | null;
  /** Of the others: where on the page the first line stands, at its left end, middle or right end. */
  readonly start: { readonly x: number; readonly y: number } | null;
}

/** None for what has to stay a picture: a bent text, or a font that we don't have. */
export function textFromPsd(data: LayerTextData, families: readonly string[]): PsdText | null {
  const isBent = (data.warp?.style ?? 'none') !== 'none' || data.textPath || data.orientation === 'vertical';
  const style = { ...data.style, ...data.styleRuns?.[0]?.style };
  const { family, weight, italic } = psdFontToFamily(style.font?.name ?? '', families);
  const [across = 1, slope = 0] = data.transform ?? [];
  const scale = Math.hypot(across, slope);
  const { fontSize = 24, leading, tracking = 0 } = style;
  const size = fontSize * scale;
  if (isBent || !family || !(size > 1)) return null;
  const paragraph = { ...data.paragraphStyle, ...data.paragraphStyleRuns?.[0]?.style };
  const [, align = 'left'] = /(center|right)$/.exec(paragraph.justification ?? '') ?? [];
  const [left = 0, , right = 0] = data.boxBounds ?? [];
  const isBox = data.shapeType === 'box' && right > left;
  const look: PsdText['look'] = {
    text: data.text.replaceAll(LINE_END, '\n').replace(/\r\n?/g, '\n').replace(/\n$/, ''),
    font: family,
    weight: style.fauxBold ? 700 : weight,
    italic: italic || Boolean(style.fauxItalic),
    upper: style.fontCaps === ALL_CAPITALS,
    size,
    color: hexFromPsd(style.fillColor),
    align: align as TextLayer['align'],
    lh: leading && style.autoLeading === false ? Math.max(LEAST_LEADING, leading / fontSize) : 1.2,
    ls: (tracking / 1000) * size,
    rot: (Math.atan2(slope, across) * 180) / Math.PI,
  };
  return {
    look,
    boxWidth: isBox ? (right - left) * scale : null,
    start: isBox || !data.transform ? null : { x: data.transform[4] ?? 0, y: data.transform[5] ?? 0 },
  };
}

function fontForPsd({ font, weight = 400, italic }: TextLayer): string {
  const named: readonly (readonly [least: number, name: string])[] = [
    [850, 'Black'],
    [750, 'ExtraBold'],
    [650, 'Bold'],
    [550, 'SemiBold'],
    [301, 'Regular'],
    [0, 'Light'],
  ];
  const [, style] = named.find(([least]) => weight >= least)!;
  return `${plainFamily(font).replaceAll(' ', '')}-${style}${italic ? 'Italic' : ''}`;
}

/** The lines stay as they are broken on the page. */
export function textToPsd(layer: TextLayer, lines: readonly PlacedLine[]): LayerTextData {
  const { x, y, w, h, size, align = 'center', ls = 0, rot = 0 } = layer;
  const angle = (rot * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // From the middle of the box, around which it is turned.
  const { x: dx, y: dy } = lines[0]!;
  return {
    text: lines.map(({ text }) => text).join('\r'),
    transform: [cos, sin, -sin, cos, x + w / 2 + dx * cos - dy * sin, y + h / 2 + dx * sin + dy * cos],
    antiAlias: 'smooth',
    style: {
      font: { name: fontForPsd(layer) },
      fontSize: size,
      fillColor: rgbForPsd(layer.color ?? '#111'),
      tracking: Math.round((ls / size) * 1000),
      autoLeading: false,
      leading: size * lineHeight(layer),
    },
    paragraphStyle: { justification: align },
  };
}
