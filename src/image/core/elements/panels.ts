/** Icons, frames, grids and codes on the panels at both sides. */
import { html, nothing, svg, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { unsafeSVG } from 'lit-html/directives/unsafe-svg.js';
import { fieldRow, icon, isTouchScreen, showToast, tickRow, tileKeys } from '../../../shell';
import { setLayerProp } from '../commands/layers';
import { endLiveEdit } from '../history/live-edit';
import { chipRow, colorField, editField, layerSlider } from '../panels/fields';
import type { LeftSection, RightSection } from '../tables/panels';
import type { FrameLayer, IconLayer, QrLayer } from '../types';
import { showPanel } from '../view/panels';
import { addIcon, addQr, type FrameShape, imAddFrame, imAddGrid } from './add';
import { choosePhoto } from './fill-frame';
import { type Cell, PHOTO_GRIDS } from './frames';
import { IM_ICONS, USUAL_LINE } from './icons';
import { qrMatrix } from './qr';

/** Names that don't say what is to be seen. */
const SPOKEN: Partial<Record<string, string>> = {
  x: 'cross',
  pin: 'map pin',
  web: 'website',
  bolt: 'lightning',
  thumb: 'thumbs up',
  arrowR: 'arrow',
  arrowUR: 'arrow up',
};

/**
 * Names missing from SPOKEN serve as their own label, so a new icon needs an entry there only when
 * its name doesn't tell what it shows. `unsafeSVG` parses the drawing as markup without escaping
 * it, so it may only get strings from the IM_ICONS table, not text that somebody typed.
 */
const icons = () =>
  html`<div class="imem imic" @keydown=${tileKeys}>${Object.entries(IM_ICONS).map(
    ([name, drawing]) =>
      html`<button data-ic=${name} title=${SPOKEN[name] ?? name} aria-label=${SPOKEN[name] ?? name} @click=${() => addIcon(name)}>
        <svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width=${USUAL_LINE} stroke-linecap="round"
          stroke-linejoin="round" aria-hidden="true">${svg`${unsafeSVG(drawing)}`}</svg></button>`,
  )}</div>`;

/**
 * The chips stand in this order.
 */
const SHAPES: readonly (readonly [shape: FrameShape, label: string])[] = [
  ['square', 'Square'],
  ['circle', 'Circle'],
  ['round', 'Rounded'],
  ['wide', 'Wide'],
  ['tall', 'Tall'],
];

const frames = () =>
  html`<div class="chips">${SHAPES.map(
    ([shape, label]) =>
      html`<button class="chip" data-frame=${shape} @click=${() => imAddFrame(shape)}>${label}</button>`,
  )}</div>`;

/**
 * Side of the preview's view box. Cells are fractions of the whole grid and are multiplied by it.
 */
const PREVIEW = 30;

/**
 * Each cell is drawn 1 unit smaller on every side, which leaves a gap of 2 between neighbours. The
 * cell [0, 0, 0.5, 1] becomes x 1, y 1, width 13, height 28 and ends at 14; the one to its right
 * starts at 16.
 */
const preview = (cells: readonly Cell[]) =>
  html`<svg viewBox="0 0 ${PREVIEW} ${PREVIEW}" fill="currentColor" aria-hidden="true">${cells.map(
    ([x, y, w, h]) =>
      svg`<rect x=${x * PREVIEW + 1} y=${y * PREVIEW + 1} width=${w * PREVIEW - 2} height=${h * PREVIEW - 2} rx="1.5"/>`,
  )}</svg>`;

/**
 * A click hands over the cells themselves; the index only marks the button.
 */
const grids = () =>
  html`<div class="imsh imgrid" @keydown=${tileKeys}>${PHOTO_GRIDS.map(
    ([label, cells], i) =>
      html`<button data-grid=${i} title=${label} aria-label="Photo grid ${label}" @click=${() => imAddGrid(cells)}>${preview(cells)}</button>`,
  )}</div>`;

const code = () =>
  html`<button class="btn imwide" id="imQrAdd" @click=${addQr}>${icon('plus')}Add a QR code</button>`;

/** The brand follows from 800 on. */
export const ELEMENT_SECTIONS: readonly LeftSection[] = [
  { id: 'icons', tab: 'design', order: 400, title: 'Icons', body: icons },
  { id: 'frames', tab: 'design', order: 500, title: 'Photo frames', body: frames },
  { id: 'grids', tab: 'design', order: 600, title: 'Photo grids', body: grids },
  { id: 'codes', tab: 'design', order: 700, title: 'QR code', body: code },
];

/**
 * Changes nothing in the frame. It opens the photo panel and tells what to do next, so the frame
 * must still be selected when a photo is picked.
 */
function findPhoto(): void {
  showPanel('photos');
  showToast('Pick a photo. It goes into the selected frame.');
}

/**
 * A frame without a clip counts as square, and `?? null` turns a missing field into the null that
 * the first chip stands for. An ellipse has no corners, so its rounding slider is left out; the
 * radius itself stays in the layer and counts again after a change back to square.
 */
function frameFields(layer: FrameLayer): TemplateResult {
  return html`${isTouchScreen() ? nothing : html`<p class="note">Drop a photo on it, or choose one.</p>`}
    <div class="btnrow fill"><button class="btn" id="imFrPick" @click=${() => choosePhoto(layer)}>Choose a photo</button>
    <button class="btn" id="imFrStock" @click=${findPhoto}>Pick from free photos</button></div>
    ${chipRow(
      [
        [null, 'Square'],
        ['ellipse', 'Circle'],
      ] as const,
      layer.clip ?? null,
      (clip) => setLayerProp(layer, 'clip', clip),
    )}
    ${layer.clip === 'ellipse' ? nothing : layerSlider(layer, 'radius', 'Corner rounding', [0, 100])}`;
}

/**
 * USUAL_LINE also draws the buttons in the list of icons, so slider and list share one usual
 * width.
 */
function iconFields(layer: IconLayer): TemplateResult {
  const { id, color, fillIcon = false } = layer;
  return html`${colorField('imIcC', color, 'Icon colour', (colour) => editField(id, 'color', colour))}
    ${layerSlider(layer, 'sw', 'Line width', [0.5, 4, 0.1], USUAL_LINE)}
    ${tickRow('imIcF', 'Filled', fillIcon, (isOn) => setLayerProp(layer, 'fillIcon', isOn))}`;
}

/**
 * Typing edits the text at each input event, and the live edit ends when the field reports its
 * change. `live` compares with what the input holds now, so a text that changed elsewhere still
 * replaces what was typed. An empty text gives no warning, as qrMatrix encodes a space for it.
 * Ticking "No background" overwrites the colour, so unticking gives white and not the earlier one.
 */
function qrFields(layer: QrLayer): TemplateResult {
  const { id, text, color, bg = '#ffffff' } = layer;
  const typed = ({ target }: Event) => editField(id, 'text', (target as HTMLInputElement).value);
  return html`${fieldRow(
    'Link or text',
    html`<input id="imQrT" autocomplete="off" .value=${live(text)} @input=${typed} @change=${endLiveEdit}>`,
    'imQrT',
  )}
    ${qrMatrix(text) ? nothing : html`<p class="note warn" role="status">This is too long for a QR code.</p>`}
    ${colorField('imQrC', color ?? '#000000', 'QR colour', (colour) => editField(id, 'color', colour))}
    ${colorField('imQrB', bg, 'QR background', (colour) => editField(id, 'bg', colour), 'Background')}
    ${tickRow('imQrN', 'No background', bg === 'transparent', (isOn) => setLayerProp(layer, 'bg', isOn ? 'transparent' : '#ffffff'))}`;
}

/**
 * All three may share one order, since a layer has a single type and so at most one of them shows.
 * The casts in `body` hold only because `when` has checked that type; change both together.
 */
export const ELEMENT_FIELDS: readonly RightSection[] = [
  {
    id: 'photo frame',
    order: 200,
    title: 'Photo frame',
    when: ({ layer }) => layer?.type === 'frame',
    body: ({ layer }) => frameFields(layer as FrameLayer),
  },
  {
    id: 'icon',
    order: 200,
    title: 'Icon',
    when: ({ layer }) => layer?.type === 'icon',
    body: ({ layer }) => iconFields(layer as IconLayer),
  },
  {
    id: 'code',
    order: 200,
    title: 'QR code',
    when: ({ layer }) => layer?.type === 'qr',
    body: ({ layer }) => qrFields(layer as QrLayer),
  },
];
