/** The mask of the selected layer. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { isPixelLayer } from '../paint/layer-pixels';
import type { RightSection } from '../tables/panels';
import type { DesignLayer } from '../types';
import { addMask, applyLayerMask, invertMask, paintOnMask, removeMask } from './mask-commands';

function commands(layer: DesignLayer): TemplateResult {
  // The click handler closes over the layer of this rendering, so a chip acts on the layer that it
  // was drawn for.
  const chip = (command: string, label: string, run: (layer: DesignLayer) => void) =>
    html`<button class="chip" data-mk=${command} @click=${() => run(layer)}>${label}</button>`;
  if (!layer.mask) {
    return html`<div class="chips">${chip('add', layer.type === 'adjust' ? 'Add a mask' : 'Add mask', addMask)}</div>`;
  }
  // Where `isPixelLayer` says no, `nothing` makes lit-html leave the place of that chip empty.
  return html`<div class="chips">
    ${chip('edit', 'Paint on mask', paintOnMask)}
    ${chip('inv', 'Invert mask', invertMask)}
    ${isPixelLayer(layer) ? chip('apply', 'Apply mask', applyLayerMask) : nothing}
    ${chip('del', 'Remove mask', removeMask)}</div>`;
}

export const MASK: RightSection = {
  id: 'mask',
  order: 1000,
  title: 'Mask',
  when: ({ layer }) => layer !== null,
  // The `!` counts on `when` having turned away `null`: without a layer, reading `layer.mask` in
  // `commands` would throw.
  body: ({ layer }) => commands(layer!),
};
