/** Gives the open design the colours and fonts of the user's brand. */
import { showToast, withBusy, yieldToEventLoop } from '../../../shell';
import {
  allLayers,
  type DesignDocument,
  type DesignPage,
  type Drawable,
  editDesign,
  type Gradient,
  type GradientFill,
  getBrandKit,
  IM,
  IM_MY_FONTS,
  imLayoutText,
  imSyncPage,
  type LayerId,
  lettersBox,
  loadDesignFont,
  pageReady,
  rgbOf,
  type TextLayer,
  takeDesignSnapshot,
  toastWithUndo,
  toHexColor,
} from '../../core';
import { alphaOf, FAINT, inksOf, luminance } from './stand-out';

const seeThrough = (colour: string, alpha: number) =>
  alpha < 1 ? `rgba(${rgbOf(colour).join(', ')}, ${alpha})` : toHexColor(colour);

type Size = Pick<Drawable, 'w' | 'h'>;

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
      // What was a veil over a photo stays one.
      return seeThrough(chosen, alphaOf(before));
    },
  };
}

const isPlain = (fill: unknown): fill is string => typeof fill === 'string' && fill !== 'transparent';

/** Ends of a gradient that are less apart are about equally bright, and stay so. */
const EVEN = 0.3;

function recolour(page: DesignPage, colours: Colours): void {
  let k = 0;
  const next = (before: string) => colours.pick(before, k++);
  const gradient = (fill: Gradient, pick: (before: string, place: number) => string): Gradient => {
    const [a, b] = [pick(fill.a, 0), pick(fill.b, 1)];
    const isEven = Math.abs(luminance(fill.a) - luminance(fill.b)) < EVEN;
    return { ...fill, a, b: isEven ? seeThrough(a, alphaOf(fill.b)) : b };
  };
  if (isPlain(page.bg)) page.bg = next(page.bg);
  else if (page.bg && typeof page.bg === 'object') page.bg = gradient(page.bg, next);
  const ground = typeof page.bg === 'object' ? page.bg?.a : page.bg;
  // A shape doesn't vanish into the page as long as the brand has another colour for it.
  const onPage = (before: string, at: number) => {
    const chosen = colours.pick(before, at);
    return chosen === ground ? colours.pick(before, at + 1) : chosen;
  };
  for (const layer of page.layers) {
    if (layer.type === 'text' || layer.type === 'icon') {
      const { color = '#111111' } = layer;
      layer.color = next(typeof color === 'string' ? color : color.a);
    }
    if (layer.type === 'shape' || layer.type === 'path') {
      const { fill } = layer;
      if (isPlain(fill)) layer.fill = onPage(fill, k++);
      else if (fill && typeof fill === 'object') {
        layer.fill = gradient(fill, (before, place) => onPage(before, k + place));
      }
    }
    if ('stroke' in layer && layer.stroke?.c.startsWith('#')) {
      layer.stroke = { ...layer.stroke, c: colours.pick(layer.stroke.c, k) };
    }
  }
}

/** For words that can be read. */
const CLEAR = 0.4;
/** How much is left of a shape where words begin or end on it and can't be read on both. */
const TINT = 0.2;
const SOME = 0.02;

/** No veil, which words over a photo need. */
function isSolid(fill: GradientFill | null | undefined): boolean {
  const ends = typeof fill === 'object' ? [fill?.a, fill?.b] : [fill];
  return ends.every((end) => end && alphaOf(end) === 1);
}

function faintInks(page: DesignPage, size: Size): Set<LayerId> {
  const ids = new Set<LayerId>();
  for (const { ink, isFaint } of inksOf(page, size)) if (isFaint) ids.add(ink.id);
  return ids;
}

/** Words and icons whose colour is lost on what lies below them take the clearer end of the brand. */
function keepReadable(page: DesignPage, brand: Colours, size: Size, faint: ReadonlySet<LayerId>): void {
  for (const { ink, contrast, shareOn } of inksOf(page, size)) {
    const clear = contrast(brand.dark) > contrast(brand.light) ? brand.dark : brand.light;
    if (faint.has(ink.id)) ink.color = seeThrough(clear, FAINT);
    else if (contrast(ink.color) < CLEAR) ink.color = clear;
    if (faint.has(ink.id) || contrast(ink.color) >= LEAST_CONTRAST) continue;
    const hiding = page.layers.slice(0, page.layers.indexOf(ink)).findLast((layer) => {
      if ((layer.type !== 'shape' && layer.type !== 'path') || !isSolid(layer.fill)) return false;
      const share = shareOn(layer);
      return share > SOME && share < 1 - SOME;
    });
    if (!hiding) continue;
    hiding.opacity = TINT;
    // Other words on it may be lost now.
    keepReadable(page, brand, size, faint);
    return;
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

export function brandPage(page: DesignPage, size: Size, brand: Colours | null, fonts: Fonts): void {
  const faint = brand ? faintInks(page, size) : new Set<LayerId>();
  if (brand) recolour(page, brand);
  if (fonts.heading || fonts.body) setFonts(page, fonts);
  if (brand) keepReadable(page, brand, size, faint);
}

/** Copies of the pages in the brand's look; none when another design was opened meanwhile. */
async function brandedPages(
  doc: DesignDocument,
  colours: readonly string[],
  fonts: Fonts,
): Promise<DesignPage[] | null> {
  const { pid } = IM;
  // Texts are laid out at once, and looked at on what lies below them, so all of it must be there.
  await Promise.all([
    pageReady({ layers: allLayers(doc) }),
    ...[fonts.heading, fonts.body].map(loadDesignFont),
  ]);
  const brand = colours.length > 0 ? brandColours(colours) : null;
  // The page that is shown never stops for all of them, unless others go on with the design meanwhile.
  for (const isPatient of [true, false]) {
    const open = IM.doc;
    if (!open || IM.pid !== pid) return null;
    imSyncPage(open);
    const before = takeDesignSnapshot();
    const pages = structuredClone(open.pages!);
    for (const page of pages) {
      brandPage(page, open, brand, fonts);
      if (isPatient) await yieldToEventLoop();
    }
    if (IM.pid === pid && takeDesignSnapshot() === before) return pages;
  }
  return null;
}

export async function imApplyBrand(): Promise<void> {
  const { doc } = IM;
  if (!doc) return;
  const colours = getBrandKit().colors;
  const fonts = brandFonts();
  if (colours.length === 0 && !fonts.heading && !fonts.body) {
    showToast('Add your brand colours or fonts in Elements first.');
    return;
  }
  const pages = await withBusy('Applying your brand', () => brandedPages(doc, colours, fonts), {
    after: 300,
  });
  if (!pages) return;
  const isDone = editDesign((open) => {
    const { layers, bg } = pages[open.cur ?? 0]!;
    Object.assign(open, { pages, layers, bg });
  });
  if (isDone) toastWithUndo('Your brand is on it.');
}
