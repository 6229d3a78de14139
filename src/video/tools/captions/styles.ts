/** "Caption style": one look for all captions, and emoji for what they say. */
import { html, type TemplateResult } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import { joinWords, languageOf, openDialog, showToast, tickRow } from '../../../shell';
import {
  aspectParts,
  edit,
  redrawSoon,
  TEXT_FONTS,
  type TextItem,
  textFontStack,
  UNDO_ACTION,
  VX,
} from '../../core';
import { emojiFor, PICTOGRAPH } from './caption-emoji';

/**
 * Apart from `hl`, the fields are copied by name onto a caption, so they must be called what
 * `TextItem` calls them.
 */
type CaptionStyle = Pick<TextItem, 'font' | 'size' | 'style' | 'color' | 'anim' | 'upper'> & {
  /** None for the font's own. */
  weight?: number;
  boxColor?: string;
  /** None when no word is marked. */
  kwc: string | null;
  /**
   * Null takes the field off the caption, while a null `kwc` is stored as null.
   */
  hl: string | null;
  /**
   * When left out, as in "karaoke", each caption keeps the place it has.
   */
  pos?: TextItem['pos'];
};

/**
 * Spread first in each style, so whatever a style names after it wins: "neon" replaces the white
 * with its own color.
 */
const PLAIN = { color: '#ffffff', anim: 'none', upper: false, kwc: null, hl: null } as const;

/**
 * The dialog shows them in this order, and `applyCaptionStyle` finds one by its key.
 */
const CAPTION_STYLES: readonly (readonly [key: string, label: string, style: CaptionStyle])[] = [
  ['clean', 'Clean', { ...PLAIN, font: 'bold', size: 's', style: 'outline', pos: 'bottom' }],
  [
    'karaoke',
    'Karaoke',
    { ...PLAIN, font: 'g:Montserrat', weight: 800, size: 'm', style: 'outline', anim: 'pop', hl: '#ffd23f' },
  ],
  [
    'bold',
    'Big and bold',
    {
      ...PLAIN,
      font: 'g:Anton',
      weight: 400,
      size: 'l',
      style: 'outline',
      anim: 'pop',
      upper: true,
      kwc: '#ffd23f',
      hl: '#39ff88',
    },
  ],
  [
    'boxed',
    'Boxed',
    { ...PLAIN, font: 'sans', size: 's', style: 'box', boxColor: 'rgba(0,0,0,0.75)', hl: '#ffd23f' },
  ],
  [
    'neon',
    'Neon',
    {
      ...PLAIN,
      font: 'g:Poppins',
      weight: 700,
      size: 'm',
      style: 'neon',
      color: '#5ef0ff',
      anim: 'pop',
      hl: '#ff5dc8',
    },
  ],
  ['minimal', 'Minimal', { ...PLAIN, font: 'sans', size: 's', style: 'shadow', anim: 'fade', pos: 'bottom' }],
];

/** The letters show in another font until this has come, and the picture is drawn again then. */
function fetchFont(font: string): void {
  // A font that isn't in the list, or has nothing to load, ends the chain here without a redraw. A
  // failed load is swallowed, so the text simply stays in the other font.
  void TEXT_FONTS.find(font)
    ?.load?.()
    .then(redrawSoon, () => {});
}

/**
 * Eight hard shadows without blur, one to each side and corner, together look like a stroke around
 * the letters. The first becomes `-1px -1px 0 #000`.
 */
const OUTLINE = ['-1px -1px', '1px -1px', '-1px 1px', '1px 1px', '0 2px', '2px 0', '0 -2px', '-2px 0']
  .map((offset) => `${offset} 0 #000`)
  .join(',');

/**
 * Imitates the style with plain CSS: "how" takes the `hl` color and "looks" the `kwc` color, each
 * falling back to the text color when null.
 */
function sample({ font, weight, style, color, boxColor, upper, hl, kwc }: CaptionStyle): TemplateResult {
  const shadows = { outline: OUTLINE, neon: `0 0 10px ${color}`, shadow: '0 1px 5px rgba(0,0,0,.8)' };
  const look = {
    fontFamily: textFontStack(font),
    fontWeight: String(weight ?? 700),
    color,
    textShadow: style in shadows ? shadows[style as keyof typeof shadows] : 'none',
    textTransform: upper ? 'uppercase' : 'none',
    background: style === 'box' ? (boxColor ?? 'none') : 'none',
  };
  return html`<span class="capsample" style=${styleMap(look)}>This is <span style="color:${hl ?? color}">how</span> it
    <span style="color:${kwc ?? color}">looks</span></span>`;
}

/**
 * Changes the item in place, so it has to run inside `edit`. Text that already matches
 * `PICTOGRAPH` is left alone.
 */
function withEmoji(item: TextItem, language: string): void {
  const emoji = PICTOGRAPH.test(item.text) ? null : emojiFor(item.text, language);
  if (!emoji) return;
  item.text += ` ${emoji}`;
  const last = item.words?.at(-1);
  // The emoji also becomes a word of its own with the last word's timing, so `words` still matches
  // `text`. A caption without words only gets the longer text.
  if (last) item.words = [...item.words!, { ...last, w: emoji }];
}

/** Restyles all captions, those in a second language included. */
export function applyCaptionStyle(key: string, addEmoji = false): void {
  const style = CAPTION_STYLES.find(([id]) => id === key)?.[2];
  if (!style) return;
  // `hl` is held back because a null must delete the field, which copying would not do.
  const { hl, ...fields } = style;
  const [width, height] = aspectParts(VX.aspect);
  const captions = VX.texts.filter(({ cap }) => cap);
  // One of them alone has too few words to tell.
  const spoken = languageOf(joinWords(captions.flatMap(({ lang2, text }) => (lang2 ? [] : text))));
  edit(() => {
    for (const item of captions) {
      // Read before the style is copied over it, since both checks below compare with the old
      // place.
      const { pos } = item;
      // A style without a weight copies none, so the 800 of "karaoke" would otherwise survive a
      // change to "clean".
      delete item.weight;
      Object.assign(item, fields);
      // It stays at the top, or it would cover what it translates.
      if (item.lang2) item.pos = pos;
      // How far it was from the middle says nothing about the bottom.
      else if (item.pos !== pos) item.xf.y = 0;
      if (hl) item.hl = hl;
      else delete item.hl;
      // Has to follow the copying, which sets the size. At 16:9 "bold" drops from `l` to `m`; at
      // 9:16 or 1:1 it keeps `l`.
      if (width > height && item.size === 'l') item.size = 'm';
      if (addEmoji) withEmoji(item, item.lang2 ?? spoken);
    }
  });
  fetchFont(style.font);
  showToast('Caption style applied', '', UNDO_ACTION);
}

export function vCaptionStyle(): void {
  if (!VX.texts.some(({ cap }) => cap)) {
    showToast('Add captions first.');
    return;
  }
  // Read when a style is clicked, so the tick counts whether it was set early or just before.
  let addEmoji = false;
  // Each sample is written in its own font, so all are fetched before one is chosen.
  for (const [, , { font }] of CAPTION_STYLES) fetchFont(font);
  const dialog = openDialog({
    title: 'Caption style',
    width: 620,
    body: html`<div class="capgrid">${CAPTION_STYLES.map(([key, label, style]) => {
      const choose = () => {
        dialog.close();
        applyCaptionStyle(key, addEmoji);
      };
      return html`<button class="btn" data-style=${key} @click=${choose}><span class="capstage">${sample(style)}</span>${label}</button>`;
    })}</div>
      ${tickRow('csEmoji', 'Add emoji to matching words', addEmoji, (isOn) => {
        addEmoji = isOn;
      })}`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
  });
}
