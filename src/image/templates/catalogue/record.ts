/** Templates that hold no layers: they make them from words when somebody looks. */
import {
  BASE_FONT_PAIRS,
  BASE_PALETTES,
  type DesignTemplate,
  type DesignTopic,
  type PageDraft,
} from '../../core';
import { fontStubs } from '../topics';
import { layOut } from './page';

export type CatalogueFormat = readonly [size: string, w: number, h: number, category: string];

export function makeGenTemplate(
  name: string,
  [size, w, h, cat]: CatalogueFormat,
  fonts: readonly string[],
  gen: () => PageDraft,
  tags = '',
): DesignTemplate {
  const template: DesignTemplate = [name, size, w, h, {}, fontStubs(fonts)];
  return Object.assign(template, { gen, cat, tags: `${tags} ${name} ${size}` });
}

/** Rows of the palettes and the font pairs, which begin anew after the last one. */
export const paletteAt = (place: number) => BASE_PALETTES[place % BASE_PALETTES.length]!;
export const fontsAt = (place: number) => BASE_FONT_PAIRS[place % BASE_FONT_PAIRS.length]!;

const LONGEST_NAME = 30;

/** Without the quotation marks of a title that is a quotation. */
export const nameOfTopic = ({ t }: DesignTopic): string => t.replace(/[“”]/g, '').slice(0, LONGEST_NAME);

/** A topic's words in one of the layouts. */
export function topicTemplate(
  name: string,
  format: CatalogueFormat,
  layout: string,
  topic: DesignTopic,
  [palettePlace, fontsPlace]: readonly [palette: number, fonts: number],
): DesignTemplate {
  const palette = paletteAt(palettePlace);
  const fonts = fontsAt(fontsPlace);
  return makeGenTemplate(
    name,
    format,
    // Two that some layouts set their titles in.
    [fonts[0], fonts[2], 'Playfair Display', 'Cormorant Garamond'],
    () => layOut(layout, format, palette, fonts, topic),
    [topic.label, layout, topic.tags].filter(Boolean).join(' '),
  );
}
