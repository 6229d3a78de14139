/** Layers that change the colours of what lies below them. */
import { html } from 'lit-html';
import { deleteSelected } from '../commands/layers';
import type { RightSection, Shown } from '../tables/panels';
import type { AdjustLayer } from '../types';
import { blendRow } from './arrange';
import { layerSlider } from './fields';
import { lookChips } from './looks';
import { adjustSliders, resetAdjust } from './photo';

/**
 * False without a layer too. Every section below has this as its `when`, and the bodies rely on
 * it: their `layer!` and casts to `AdjustLayer` check nothing when they run.
 */
const isAdjust = ({ layer }: Shown) => layer?.type === 'adjust';

export const ADJUST_LAYER: readonly RightSection[] = [
  {
    id: 'adjust layer',
    order: 100,
    when: isAdjust,
    // Strength is the layer's ordinary opacity from 0 to 1, so there is no setting of its own to
    // keep in step.
    body: ({
      layer,
    }) => html`<p class="note">Changes every layer below this one. Move it up or down in Layers to choose what it affects.</p>
      ${layerSlider(layer!, 'opacity', 'Strength', [0, 1, 0.01], 1)}${blendRow(layer!)}`,
  },
  {
    id: 'adjust layer looks',
    order: 400,
    title: 'Looks',
    when: isAdjust,
    body: ({ layer }) => lookChips(layer as AdjustLayer),
  },
  {
    id: 'adjust layer sliders',
    order: 500,
    title: 'Adjust',
    when: isAdjust,
    body: ({ layer }) => adjustSliders(layer as AdjustLayer),
  },
  {
    id: 'adjust layer reset',
    order: 800,
    when: isAdjust,
    // Reset works on the layer this was drawn for, while Delete takes no layer and goes by the
    // selection.
    body: ({ layer }) => html`<div class="btnrow fill">
      <button class="btn" @click=${() => resetAdjust(layer!)}>Reset</button>
      <button class="btn danger" @click=${deleteSelected}>Delete</button></div>`,
  },
];
