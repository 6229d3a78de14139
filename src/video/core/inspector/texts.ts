/** Titles, captions and shapes. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type Choice, showToast } from '../../../shell';
import { edit } from '../project/undo';
import { type Inspected, type InspectorBlock, type InspectorSection, SHAPES, TEXT_FONTS } from '../tables';
import type { TextItem } from '../types';
import { VX } from '../vx';
import {
  checkField,
  colourField,
  numberField,
  selectField,
  sliderField,
  startField,
  withCurrent,
} from './fields';
import { inspected } from './inspected';
import { transformFields } from './motion';

/**
 * Builds the inspector's content for text items; captions and shapes are the same kind of record,
 * told apart by `cap` and by their panel. The bodies turn the item into fields named by property
 * path and change nothing themselves. Only `useOnAllCaptions` writes to items, copying one
 * caption's look to the others inside a single `edit`. The two tables at the end hand the bodies
 * to the inspector: folding sections, and a loose text box outside them.
 */
const SIZES: readonly Choice[] = [
  ['s', 'Small'],
  ['m', 'Medium'],
  ['l', 'Large'],
  ['xl', 'Extra large'],
];
const STYLES: readonly Choice[] = [
  ['shadow', 'Shadow'],
  ['outline', 'Outline'],
  ['box', 'Box behind'],
  ['neon', 'Neon glow'],
  ['plain', 'Plain'],
];
/**
 * The ids are those of `STYLES`, but `outline` and `box` aren't offered for shapes.
 */
const SHAPE_STYLES: readonly Choice[] = [
  ['plain', 'Plain'],
  ['shadow', 'Shadow'],
  ['neon', 'Glow'],
];
const PLACES: readonly Choice[] = [
  ['top', 'Top'],
  ['middle', 'Middle'],
  ['bottom', 'Bottom'],
];
const ALIGNMENTS: readonly Choice[] = [
  ['center', 'Centre'],
  ['left', 'Left'],
];
const ANIMATIONS: readonly Choice[] = [
  ['fade', 'Fade'],
  ['pop', 'Pop'],
  ['bounce', 'Bounce'],
  ['zoom', 'Zoom in'],
  ['drop', 'Drop in'],
  ['slide', 'Slide up'],
  ['blur', 'Blur in'],
  ['spin', 'Spin in'],
  ['glitch', 'Glitch'],
  ['rise', 'Letters rise'],
  ['letters', 'Letters fade in'],
  ['wave', 'Wave'],
  ['type', 'Typewriter'],
  ['none', 'None'],
];
/**
 * These work on single letters, which a shape doesn't have, so `shapeBody` takes them out: of
 * fourteen animations ten are left.
 */
const LETTER_BY_LETTER: readonly unknown[] = ['rise', 'letters', 'wave', 'type'];
/** Shapes that can be hollow. */
const FILLABLE: readonly unknown[] = ['rect', 'circle', 'arrow'];

/** What marks spoken words and key words at first. */
export const WORD_COLOUR = '#ffd23f';

/** How a caption looks, as far as all captions can share it. */
const CAPTION_STYLE = [
  'font',
  'weight',
  'size',
  'style',
  'boxColor',
  'pos',
  'anim',
  'color',
  'hl',
  'kwc',
  'upper',
  'align',
] as const satisfies readonly (keyof TextItem)[];

/**
 * Takes the selected caption as the model. The model is in the list as well, but getting its own
 * values back doesn't change its look.
 */
function useOnAllCaptions(): void {
  const { item } = inspected();
  if (!item) return;
  const model = item as TextItem;
  edit(() => {
    for (const caption of VX.texts.filter(({ cap }) => cap)) {
      // Captions in a second language have a place of their own.
      const isElsewhere = caption.lang2 !== model.lang2;
      for (const field of CAPTION_STYLE) {
        // A caption in the other language keeps `pos` here and `xf` below, and takes over the
        // other eleven fields.
        if (isElsewhere && field === 'pos') continue;
        // A field the model lacks is removed, so that the caption falls back to the same default:
        // without `hl`, for one, the spoken word shows in `WORD_COLOUR`. A `kwc` of null is a
        // value and is copied.
        if (model[field] === undefined) delete caption[field];
        else Object.assign(caption, { [field]: model[field] });
      }
      // Each caption needs its own copy; with one shared object, moving one caption would move
      // them all.
      if (!isElsewhere) caption.xf = { ...model.xf };
    }
  });
  showToast('Style applied to all captions');
}

/**
 * Some fields depend on the item: the box colour on the `box` look, the spoken word on timed
 * words, the key word colour on `kwc`. `kwOn` isn't stored; `writeValue` turns it into a `kwc`
 * colour or null. A box colour that isn't written with `#` shows as black, since a colour input
 * takes only the hex form.
 */
function styleBody({ item }: Inspected): TemplateResult {
  const text = item as TextItem;
  const { font, boxColor } = text;
  const fonts: Choice[] = TEXT_FONTS.rows().map(({ id, label }) => [id, label]);
  // The label for the current font is its id without a leading `g:`, so `g:Example` reads
  // `Example`.
  return html`${selectField('font', 'Font', withCurrent(fonts, font, font.replace(/^g:/, '')), font)}
    ${selectField('size', 'Size', SIZES, text.size)}
    ${selectField('style', 'Look', STYLES, text.style)}
    ${selectField('pos', 'Placement', PLACES, text.pos)}
    ${selectField('anim', 'Animation', ANIMATIONS, text.anim)}
    ${selectField('align', 'Align', ALIGNMENTS, text.align)}
    ${colourField('color', 'Colour', text.color)}
    ${text.style === 'box' ? colourField('boxColor', 'Box colour', boxColor?.startsWith('#') ? boxColor : '#000000') : nothing}
    ${text.words?.length ? colourField('hl', 'Spoken word', text.hl ?? WORD_COLOUR) : nothing}
    ${text.kwc ? colourField('kwc', 'Key words', text.kwc) : nothing}
    ${checkField('upper', 'All capitals', Boolean(text.upper))}
    ${checkField('kwOn', 'Colour key words (numbers, strong words)', Boolean(text.kwc))}
    ${
      text.cap
        ? html`<div class="btnrow"><button class="btn" @click=${useOnAllCaptions}>Use this style on all captions</button></div>`
        : nothing
    }`;
}

function shapeBody({ item }: Inspected): TemplateResult {
  // The defaults for `sw` and `sh` are only shown; the item gets a value once a slider is moved. A
  // missing `fill` likewise counts as filled.
  const { shape, color, style, anim, fill, sw = 1.6, sh = 1 } = item as TextItem;
  const animations = ANIMATIONS.filter(([id]) => !LETTER_BY_LETTER.includes(id));
  return html`${selectField(
    'shape',
    'Shape',
    SHAPES.rows().map(({ id, label }) => [id, label]),
    shape,
  )}
    ${colourField('color', 'Colour', color)}
    ${selectField('style', 'Look', SHAPE_STYLES, style)}
    ${selectField('anim', 'Animation', animations, anim)}
    ${FILLABLE.includes(shape) ? checkField('fill', 'Filled', fill !== false) : nothing}
    ${sliderField('sw', 'Width', 0.2, 5, 0.05, sw, sw.toFixed(2))}
    ${sliderField('sh', 'Height', 0.1, 4, 0.05, sh, sh.toFixed(2))}`;
}

function timingBody({ item }: Inspected): TemplateResult {
  const { start, dur } = item as TextItem;
  // A text lasts at least 0.2 s and has no upper limit.
  return html`${startField(start)}
    ${numberField('dur', 'Length (s)', 0.2, Number.POSITIVE_INFINITY, 0.1, dur, 2)}`;
}

/**
 * The shape section uses `sec: 'text'`, so blocks meant for `text` and the remembered open state
 * apply to it too. That works because the two sections belong to different panels and never show
 * together.
 */
export const TEXT_SECTIONS: readonly InspectorSection[] = [
  { id: 'text', order: 50, panels: ['text'], title: 'Style', open: true, body: styleBody },
  { id: 'shape', sec: 'text', order: 50, panels: ['shape'], title: 'Shape', open: true, body: shapeBody },
  {
    id: 'text-transform',
    sec: 'transform',
    order: 100,
    panels: ['text', 'shape'],
    title: 'Position and animation',
    open: true,
    // The transform can change over the item's length, so its fields also need `local`, the time
    // within the item.
    body: ({ item, local }) => transformFields(item as TextItem, local),
  },
  {
    id: 'text-timing',
    sec: 'speed',
    order: 900,
    panels: ['text', 'shape'],
    title: 'Timing',
    open: true,
    body: timingBody,
  },
];

export const TEXT_BLOCKS: readonly InspectorBlock[] = [
  {
    id: 'text',
    sec: null,
    panels: ['text'],
    // `live` checks the box's real content, so typed text doesn't hide a change made elsewhere,
    // such as an undo.
    body: ({ item }) =>
      html`<textarea id="vpText" data-p="text" rows="3" aria-label="Text" .value=${live((item as TextItem).text)}></textarea>`,
  },
];
