/** Gives the open design the colours and fonts of the user's brand. */
import { greyOf, showToast, withBusy } from '../../../shell';
import {
  type Box,
  type DesignLayer,
  type DesignPage,
  editDesign,
  type Gradient,
  type GradientFill,
  getBrandKit,
  IM,
  IM_MY_FONTS,
  imLayoutText,
  imSyncPage,
  lettersBox,
  loadDesignFont,
  rgbOf,
  type TextLayer,
  toastWithUndo,
  toHexColor,
} from '../../core';

/** 0 for black, 1 for white; gradients count by their first colour. */
export function luminance(fill: GradientFill | null | undefined): number {
  return greyOf(...rgbOf(typeof fill === 'object' ? fill?.a : fill)) / 255;
}

/** What of a colour shows, 0 to 1. */
function alphaOf(colour: string): number {
  if (colour === 'transparent') return 0;
  const hex = /^#(?:[\da-f]{6}([\da-f]{2})|[\da-f]{3}([\da-f]))$/i.exec(colour);
  if (hex) return hex[1] ? Number.parseInt(hex[1], 16) / 255 : Number.parseInt(hex[2]!, 16) / 15;
  const alpha = /^(?:rgb|hsl)a?\((?:[^,/]+[,/\s]+){3}([\d.]+%?)\s*\)$/i.exec(colour)?.[1];
  if (alpha === undefined) return 1;
  return alpha.endsWith('%') ? Number.parseFloat(alpha) / 100 : Number(alpha);
}

/** What was a veil over a photo stays one. */
function withAlphaOf(colour: string, before: string): string {
  const alpha = alphaOf(before);
  if (alpha >= 1) return colour;
  return `rgba(${rgbOf(colour).join(', ')}, ${alpha})`;
}

interface Colours {
  readonly dark: string;
  readonly light: string;
  /** The brand's colour for one of the design's; `k` tells which of the middle ones. */
  pick(before: string, k: number): string;
}

/** Words must be readable on the brand's own colours: where those are all alike, black or white comes in. */
const LEAST_CONTRAST = 0.3;

export function brandColours(colours: readonly string[]): Colours {
  const sorted = colours.map(toHexColor).sort((a, b) => luminance(a) - luminance(b));
  const middle = sorted.length > 2 ? sorted.slice(1, -1) : sorted;
  let [dark, light] = [sorted[0]!, sorted.at(-1)!];
  if (luminance(light) - luminance(dark) < LEAST_CONTRAST) {
    if (luminance(light) > 0.5) dark = '#111111';
    else light = '#ffffff';
  }
  return {
    dark,
    light,
    pick(before, k) {
      const bright = luminance(before);
      const chosen = bright < 0.25 ? dark : bright > 0.82 ? light : middle[k % middle.length]!;
      return withAlphaOf(chosen, before);
    },
  };
}

const isPlain = (fill: unknown): fill is string => typeof fill === 'string' && fill !== 'transparent';

function recolour(page: DesignPage, colours: Colours): void {
  let k = 0;
  const next = (before: string) => colours.pick(before, k++);
  const gradient = (fill: Gradient, pick: (before: string, place: number) => string): Gradient => ({
    ...fill,
    a: pick(fill.a, 0),
    b: pick(fill.b, 1),
  });
  if (isPlain(page.bg)) page.bg = next(page.bg);
  else if (page.bg && typeof page.bg === 'object') page.bg = gradient(page.bg, next);
  for (const layer of page.layers) {
    if (layer.type === 'text' || layer.type === 'icon') {
      const { color = '#111111' } = layer;
      layer.color = next(typeof color === 'string' ? color : color.a);
    }
    if (layer.type === 'shape' || layer.type === 'path') {
      const { fill } = layer;
      if (isPlain(fill)) layer.fill = next(fill);
      else if (fill && typeof fill === 'object') {
        layer.fill = gradient(fill, (before, place) => colours.pick(before, k + place));
      }
    }
    if ('stroke' in layer && layer.stroke?.c.startsWith('#')) {
      layer.stroke = { ...layer.stroke, c: colours.pick(layer.stroke.c, k) };
    }
  }
}

function covers({ x, y, w, h }: Box, [px, py]: readonly [number, number]): boolean {
  return px >= x && px <= x + w && py >= y && py <= y + h;
}

/** What lies behind the middle of a text; none where that is a picture. */
function behind(text: TextLayer, { layers, bg }: DesignPage): GradientFill | null {
  const middle = [text.x + text.w / 2, text.y + text.h / 2] as const;
  const isSolid = (fill: GradientFill | null | undefined) =>
    Boolean(fill) && alphaOf(typeof fill === 'object' ? fill!.a : fill!) > 0.5;
  const below = layers.slice(0, layers.indexOf(text)).findLast((layer) => {
    if (layer.hidden || !covers(layer, middle)) return false;
    if (layer.type === 'shape' || layer.type === 'path') return isSolid(layer.fill);
    return ['image', 'raster', 'video', 'frame'].includes(layer.type);
  });
  if (!below) return bg ?? '#ffffff';
  return below.type === 'shape' || below.type === 'path' ? below.fill! : null;
}

/** Small letters need more. They are less high than this part of the page's middle side. */
const SMALL = 0.045;
const SMALL_CONTRAST = 0.4;

function keepReadable(page: DesignPage, { dark, light }: Colours, side: number): void {
  for (const text of page.layers.filter((layer: DesignLayer) => layer.type === 'text')) {
    const ground = text.stroke?.w ? text.stroke.c : (text.bgc ?? behind(text, page));
    if (!ground) continue;
    const bright = luminance(ground);
    const least = text.size < SMALL * side ? SMALL_CONTRAST : LEAST_CONTRAST;
    if (Math.abs(luminance(text.color) - bright) < least) text.color = bright > 0.5 ? dark : light;
  }
}

interface Fonts {
  readonly heading?: string;
  readonly body?: string;
}

function brandFonts(): Fonts {
  const kit = getBrandKit();
  const [first, second] = Object.keys(IM_MY_FONTS);
  const heading = kit.heading || first;
  return { heading, body: kit.body || second || heading };
}

const LEAST_SIZE = 0.5;

/** Their only weight is called regular, and looks bold. */
const BOLD_BY_NATURE =
  /^(Anton|Archivo Black|Abril|Alfa|Bangers|Bebas|Black Ops|Bungee|DM Serif|Lobster|Luckiest|Righteous|Russo)/;

const STEP = 0.96;

/** In a wider font a text gets smaller rather than longer. */
function setFont(text: TextLayer, font: string): void {
  const lines = imLayoutText(text).length;
  if (BOLD_BY_NATURE.test(text.font ?? '') && !BOLD_BY_NATURE.test(font)) {
    text.weight = Math.max(700, text.weight ?? 400);
  }
  text.font = font;
  const isTooLarge = () => imLayoutText(text).length > lines || lettersBox(text).w > text.w;
  const smallest = LEAST_SIZE * text.size;
  while (!text.curve && text.size > smallest && isTooLarge()) text.size *= STEP;
  imLayoutText(text);
}

/** Of the page's largest type, from which on a text is a heading. */
const HEADING_SHARE = 0.75;

function setFonts({ layers }: DesignPage, { heading, body }: Fonts): void {
  const texts = layers.filter((layer) => layer.type === 'text');
  const largest = Math.max(...texts.map(({ size }) => size));
  for (const text of texts) {
    const font = text.size >= HEADING_SHARE * largest ? heading : body;
    if (font) setFont(text, font);
  }
}

export async function imApplyBrand(): Promise<void> {
  const { doc, pid } = IM;
  if (!doc) return;
  const colours = getBrandKit().colors;
  const fonts = brandFonts();
  if (colours.length === 0 && !fonts.heading && !fonts.body) {
    showToast('Add your brand colours or fonts in Elements first.');
    return;
  }
  // Texts are laid out at once, so their letters must be there.
  await withBusy('Loading your fonts', () => Promise.all([fonts.heading, fonts.body].map(loadDesignFont)), {
    after: 300,
  });
  if (IM.pid !== pid) return;
  const isDone = editDesign((open) => {
    imSyncPage(open);
    const brand = colours.length > 0 ? brandColours(colours) : null;
    for (const page of open.pages!) {
      if (brand) recolour(page, brand);
      if (fonts.heading || fonts.body) setFonts(page, fonts);
      if (brand) keepReadable(page, brand, Math.sqrt(open.w * open.h));
    }
    open.bg = open.pages![open.cur ?? 0]!.bg;
  });
  if (isDone) toastWithUndo('Your brand is on it.');
}
