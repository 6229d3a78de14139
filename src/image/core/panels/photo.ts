/** Photos and drawings: looks, sliders, and their frame. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { PHOTO_FILES, pickFiles } from '../../../shell';
import { setLayerProp } from '../commands/layers';
import { ADJUST_SLIDERS, DEFAULT_ADJ } from '../content/photo';
import { centerBox, layerById } from '../document';
import { swapPhoto } from '../elements/fill-frame';
import { editDesign } from '../history/undo';
import { IMB } from '../state';
import { type PhotoAction, photoActions, type RightSection, type Shown } from '../tables/panels';
import type { AdjustLayer, DesignLayer, PixelLayer } from '../types';
import { colorField, editField, layerSlider } from './fields';
import { looksStrip } from './looks';
import { shadowChips } from './shape';

/**
 * The path joins `adj.` and the key of the row, so a new row in ADJUST_SLIDERS gets its slider
 * here without further code.
 */
export function adjustSliders(layer: PixelLayer | AdjustLayer): TemplateResult {
  return html`${ADJUST_SLIDERS.map(([key, label, min, max]) => layerSlider(layer, `adj.${key}`, label, [min, max]))}`;
}

/**
 * Replaces `adj` as a whole. A chosen look goes with it, since looks are kept in the same field.
 * The spread gives the layer an object of its own, so setting a key on it later does not change
 * DEFAULT_ADJ.
 */
export function resetAdjust(layer: DesignLayer): void {
  setLayerProp(layer, 'adj', { ...DEFAULT_ADJ });
}

function frame(layer: PixelLayer): TemplateResult {
  // The colour of the border is offered only while the border has a width; at 0, or with no border
  // yet, there would be nothing to see of it.
  const { id, border } = layer;
  return html`${layerSlider(layer, 'radius', 'Corner rounding', [0, 100])}
    ${layerSlider(layer, 'border.w', 'Border', [0, 80])}
    ${border?.w ? colorField('imIB', border.c, 'Border colour', (colour) => editField(id, 'border.c', colour), 'Border colour') : nothing}
    ${shadowChips(layer, [
      ['none', 'No shadow'],
      ['soft', 'Shadow'],
    ])}`;
}

/**
 * An action without a `shown` test is offered for each photo; only a test that answers exactly
 * false hides its button.
 */
const actions = (layer: PixelLayer) =>
  html`<div class="btnrow fill">${photoActions
    .rows()
    .filter(({ shown }) => shown?.(layer) !== false)
    .map(
      ({ id, label, run }) => html`<button class="btn" id=${id} @click=${() => run(layer)}>${label}</button>`,
    )}</div>`;

function fillPage({ id, src }: PixelLayer): void {
  editDesign((doc) => {
    // Looked up again by its id, since the layer the panel was drawn with may be gone or replaced
    // by now. Without a layer or a bitmap the edit reports false.
    const layer = layerById(id);
    const bitmap = IMB.get(src);
    if (layer?.type !== 'image' && layer?.type !== 'raster') return false;
    if (!bitmap) return false;
    // What of it shows goes on filling the box.
    const { w: across = 1, h: down = 1 } = layer.crop ?? {};
    const [width, height] = [bitmap.w * across, bitmap.h * down];
    // The larger factor covers the page, and the smaller would leave bands. A bitmap of 400 by 200
    // on a page of 300 by 300 gives 0.75 and 1.5, so it becomes 600 by 300 and hangs over by 150
    // on the left and right. Cropped to half its width it counts as 200 by 200 and fits exactly.
    const factor = Math.max(doc.w / width, doc.h / height);
    const [w, h] = [width * factor, height * factor];
    Object.assign(layer, { rot: 0, w, h, ...centerBox(w, h, doc) });
    // The photo moves to the head of the list, and the others keep their order.
    doc.layers = [layer, ...doc.layers.filter((other) => other !== layer)];
    return true;
  });
}

/**
 * Closing the picker without a choice leaves `file` undefined, and the photo stays as it is.
 */
async function replacePhoto(photo: PixelLayer): Promise<void> {
  const [file] = await pickFiles({ accept: PHOTO_FILES, multiple: false });
  if (file) await swapPhoto(photo, file);
}

export const PHOTO_ACTIONS: readonly PhotoAction[] = [
  { id: 'imFill', order: 200, label: 'Fill the page', run: fillPage },
  { id: 'imReplace', order: 300, label: 'Replace', run: replacePhoto },
];

/**
 * The casts to PixelLayer in the sections below rest on this test, so a type added here must have
 * the fields they use.
 */
const isPhoto = ({ layer }: Shown) => layer?.type === 'image' || layer?.type === 'raster';

export const PHOTO: readonly RightSection[] = [
  { id: 'photo', order: 150, when: isPhoto, body: ({ layer }) => actions(layer as PixelLayer) },
  {
    id: 'adjust',
    order: 360,
    title: 'Adjust',
    folded: 'open',
    when: isPhoto,
    body: ({ layer }) => html`${adjustSliders(layer as PixelLayer)}
      <button class="btn" id="imAdjReset" @click=${() => resetAdjust(layer!)}>Reset adjustments</button>`,
  },
  {
    id: 'looks',
    order: 400,
    title: 'Looks',
    folded: 'open',
    when: isPhoto,
    body: ({ layer }) => looksStrip(layer as PixelLayer),
  },
  {
    id: 'frame',
    order: 900,
    title: 'Frame',
    folded: 'open',
    when: isPhoto,
    body: ({ layer }) => frame(layer as PixelLayer),
  },
];
