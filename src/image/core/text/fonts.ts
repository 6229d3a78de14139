/** Families are fetched from the catalogue when a design first uses them. */
import { FONT_CATALOGUE, loadStyles } from '../../../shell';
import { PAGE_FONTS } from '../content/fonts';
import { allLayers } from '../document';
import { redrawLayers } from '../pixels/kept';
import { IM } from '../state';
import type { TextLayer } from '../types';
import { fontCss, plainFamily, USUAL_FONT } from './font-css';
import { measuringContext, shownText } from './lines';
import { noteFont } from './missing-fonts';

const WEIGHTS = [400, 700, 900];
/** Catalogues refuse a list with a style that the family hasn't got. The shorter ones follow. */
const STYLES = [
  ':ital,wght@0,400;0,700;0,900;1,400;1,700',
  ':ital,wght@0,400;0,700;1,400;1,700',
  ':wght@400;700;900',
  ':wght@400;700',
  '',
];
/** Then the text is drawn without it. */
const LONGEST_WAIT_MS = 5000;
/** After a failure nobody asks again sooner: panels and pages would with every refresh. */
const PAUSE_MS = 10_000;

/** One for each family, which completes when it can be drawn or can't be had. */
const loads = new Map<string, Promise<void>>(PAGE_FONTS.map((family) => [family, Promise.resolve()]));

/** Whether its letters are here, or on their way. */
export const fontWasAsked = (family: string): boolean => loads.has(plainFamily(family));

export function fontAddress(family: string, styles = STYLES[0]): string {
  return `${FONT_CATALOGUE}?family=${family.replaceAll(' ', '+')}${styles}&display=swap`;
}

/** To be asked in this order, until one has an answer. */
export const fontAddresses = (family: string): string[] => STYLES.map((styles) => fontAddress(family, styles));

async function fetchFont(family: string): Promise<void> {
  const [first, ...others] = fontAddresses(family);
  // Without a network the other addresses have no answer either.
  const next = (address: string) => (error: unknown) =>
    navigator.onLine ? loadStyles(address) : Promise.reject(error);
  await others.reduce((load, address) => load.catch(next(address)), loadStyles(first!));
  await Promise.allSettled(WEIGHTS.map((weight) => document.fonts.load(`${weight} 40px "${family}"`)));
}

const timeUp = () => new Promise<void>((resolve) => setTimeout(resolve, LONGEST_WAIT_MS));

/** Other weights, italics and rarer letters have files of their own. */
type Lettering = Pick<TextLayer, 'font' | 'weight' | 'italic' | 'text' | 'upper'>;
const ownFont = (layer: Lettering) => [fontCss({ ...layer, size: 40 }), shownText(layer) || ' '] as const;

/** Until a text can be drawn with its very font. */
export async function textReady(layer: Lettering): Promise<void> {
  await loadDesignFont(layer.font || USUAL_FONT);
  const font = ownFont(layer);
  if (document.fonts.check(...font)) return;
  await Promise.race([document.fonts.load(...font).catch(() => {}), timeUp()]);
}

/** Families that the page knows. It may have thousands of faces. */
const here = new Set<string>();

/** Whether it can be drawn so at once. A family that the page doesn't know at all passes for a font that is there. */
export function isTextReady(layer: TextLayer): boolean {
  const family = plainFamily(layer.font);
  if (!here.has(family)) for (const face of document.fonts) here.add(plainFamily(face.family));
  return here.has(family) && document.fonts.check(...ownFont(layer));
}

/** The page has this family already, such as one of the user's own files: it is never fetched. */
export function fontIsHere(family: string): void {
  noteFont(plainFamily(family), false);
  loads.set(plainFamily(family), Promise.resolve());
  redrawLayers();
}

/**
 * Files with rarer letters are fetched only when a text needs them. Other fonts, such as those that a list shows, change
 * no design.
 */
export function redrawWithFonts(event: Event): void {
  const layers = IM.doc ? allLayers(IM.doc) : [];
  const families = new Set([
    ...PAGE_FONTS,
    ...layers.map((layer) => plainFamily('font' in layer ? layer.font : undefined)),
  ]);
  const { fontfaces } = event as FontFaceSetLoadEvent;
  if (fontfaces.some(({ family }) => families.has(plainFamily(family)))) redrawLayers();
}

/** Fonts of the computer have no face on the page, but letters of their own. */
function hasLetters(family: string): boolean {
  if ([...document.fonts].some((face) => plainFamily(face.family) === family)) return true;
  const context = measuringContext();
  const widthIn = (font: string) => {
    context.font = `40px ${font}`;
    return context.measureText('Hamburgefonstiv').width;
  };
  return ['monospace', 'serif'].some((other) => widthIn(`"${family}", ${other}`) !== widthIn(other));
}

/** Completes when the family can be drawn, or can't be had. */
export function loadDesignFont(given: string | undefined): Promise<void> {
  if (!given) return Promise.resolve();
  const family = plainFamily(given);
  const known = loads.get(family);
  if (known) return known;
  const failed = () => {
    noteFont(family, !hasLetters(family));
    setTimeout(() => loads.get(family) === load && loads.delete(family), PAUSE_MS);
  };
  const arrived = () => {
    noteFont(family, false);
    redrawLayers();
  };
  const load: Promise<void> = Promise.race([fetchFont(family).then(arrived, failed), timeUp()]);
  loads.set(family, load);
  return load;
}
