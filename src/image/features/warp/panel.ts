/** How a layer is bent. */
import { html, nothing, type TemplateResult } from 'lit-html';
import {
  chipRow,
  type DesignLayer,
  editDesign,
  IM,
  layerSlider,
  type RightSection,
  setLayerProp,
} from '../../core';
import { editPoints } from '../paths/point-edit';
import { cornerEdit } from './corners';
import { cornersOf, limitCorner, SQUARE, USUAL_AMOUNT, WARP_MODES } from './mappings';

type Mode = (typeof WARP_MODES)[number][0];

/**
 * The warp is replaced as a whole, and only after that edit are the corner handles switched. The
 * amount goes along from mode to mode, even when it is 0, but `none` leaves null behind: the mode
 * chosen after it starts from USUAL_AMOUNT.
 */
function choose(layer: DesignLayer, mode: Mode): void {
  editDesign(() => {
    const { warp } = layer;
    // Corners are stored for `pin` alone, so a change to another mode drops those that were moved.
    const corners = mode === 'pin' ? { c: cornersOf(warp ?? {}).map(limitCorner) } : {};
    layer.warp = mode === 'none' ? null : { mode, amt: warp?.amt ?? USUAL_AMOUNT, ...corners };
  });
  editPoints(cornerEdit, mode === 'pin' ? layer.id : null);
}

function corners(layer: DesignLayer): TemplateResult {
  const isEdited = IM.warpEdit === layer.id;
  return html`<p class="note">Drag the pink corners on the page.</p><div class="btnrow fill">
    <button class="btn" id="imWarpReset" @click=${() => setLayerProp(layer, 'warp.c', SQUARE.map(limitCorner))}>Reset corners</button>
    <button class="btn ${isEdited ? 'primary' : ''}" id="imWarpPts"
      @click=${() => editPoints(cornerEdit, isEdited ? null : layer.id)}>${isEdited ? 'Done' : 'Move corners'}</button></div>`;
}

/**
 * A layer without a warp counts as `none`. Only modes other than `none` and `pin` get the slider,
 * since `pin` is set by its corners.
 */
function fields(layer: DesignLayer): TemplateResult {
  const mode = (layer.warp?.mode ?? 'none') as Mode;
  return html`${chipRow(WARP_MODES, mode, (to) => choose(layer, to))}
    ${mode === 'pin' ? corners(layer) : nothing}
    ${mode === 'none' || mode === 'pin' ? nothing : layerSlider(layer, 'warp.amt', 'Amount', [-1, 1, 0.02], USUAL_AMOUNT)}`;
}

export const WARP_FIELDS: RightSection = {
  id: 'warp',
  order: 1060,
  title: 'Warp',
  folded: true,
  // `body` relies on this check when it takes the layer as given.
  when: ({ layer, tool }) => Boolean(layer) && layer!.type !== 'adjust' && tool === 'move',
  body: ({ layer }) => fields(layer!),
};
