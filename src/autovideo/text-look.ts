/** Titles as they look in a video, made of page text: for cards. */
import { type TextItem, textFontStack } from '../video/core';
import { ensureFont } from '../video/tools';

export type LookFields = Partial<
  Pick<TextItem, 'font' | 'weight' | 'style' | 'color' | 'boxColor' | 'upper' | 'align' | 'bar' | 'outline'>
> & { readonly italic?: boolean };

const SHADOW = '0 .08em .38em rgba(0,0,0,.63)';

function styleOf({ style, color = '#ffffff', boxColor, bar, outline }: LookFields): string[] {
  switch (style) {
    case 'box':
      return [
        `background:${boxColor ?? 'rgba(0,0,0,.61)'}`,
        'padding:.19em .48em',
        'border-radius:.24em',
        ...(bar ? [`border-left:.22em solid ${bar}`] : []),
      ];
    case 'neon':
      return [`text-shadow:0 0 .38em ${color},0 0 .85em ${color}`];
    case 'outline':
      return [`-webkit-text-stroke:.14em ${outline ?? '#000000'}`, 'paint-order:stroke fill'];
    case 'plain':
      return [];
    default:
      return [`text-shadow:${SHADOW}`];
  }
}

/** The style of an element that shows such a text. Colours come from the program or through a schema. */
export function textLook(fields: LookFields): string {
  const { font, weight = 700, color = '#ffffff', upper, align, italic } = fields;
  return [
    `font-family:${textFontStack(font)}`,
    `font-weight:${weight}`,
    `color:${color}`,
    ...(upper ? ['text-transform:uppercase'] : []),
    ...(align ? [`text-align:${align}`] : []),
    ...(italic ? ['font-style:italic'] : []),
    ...styleOf(fields),
  ].join(';');
}

export function loadLookFont(font = ''): void {
  if (font.startsWith('g:')) void ensureFont(font.slice(2));
}
