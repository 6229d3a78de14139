/** Shadow, glow and outline around any layer, and a shadow inside it. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { setLayerProp } from '../commands/layers';
import { rgbOf, toHexColor } from '../content/colours';
import { IM_FX } from '../render/styles';
import { typeOf } from '../tables/layer-types';
import type { RightSection } from '../tables/panels';
import type { DesignLayer, StyleKey, StyleOptions } from '../types';
import { colorField, editField, layerSlider, sliderRow } from './fields';

/**
 * Takes the last number before the bracket, after a comma or a slash: .45 from `rgba(0,0,0,.45)`.
 */
const ALPHA = /^rgba\(.*[,/]\s*([\d.]+)\s*\)$/i;

/**
 * A colour that does not match, such as `#000000`, counts as opaque.
 */
function alphaOf(colour: string): number {
  return Number(ALPHA.exec(colour)?.[1] ?? 1);
}

function withAlpha(colour: string, alpha: number): string {
  return `rgba(${rgbOf(colour).join(',')},${alpha})`;
}

/**
 * The defaults decide which controls a style has. The strength is not a field of its own: it is
 * the alpha within the colour `c`.
 */
function settings(
  layer: DesignLayer,
  key: StyleKey,
  label: string,
  defaults: Omit<StyleOptions, 'on'>,
): TemplateResult {
  const { id } = layer;
  const path = `fx.${key}`;
  const colour = layer.fx?.[key]?.c ?? defaults.c;
  const isSoft = defaults.b !== undefined;
  // The colour picker knows no alpha, so the present one is put back; otherwise picking a colour
  // would reset the strength to full.
  const setColour = (to: string) => editField(id, `${path}.c`, isSoft ? withAlpha(to, alphaOf(colour)) : to);
  // A field that the defaults lack gets no slider, even if the layer has a value for it.
  const slider = (field: 'b' | 'w' | 'x' | 'y', name: string, min: number, max: number) =>
    defaults[field] === undefined
      ? nothing
      : layerSlider(layer, `${path}.${field}`, name, [min, max], defaults[field]);
  // The key ending in `amount` only names the strength slider and has its value shown as a
  // percentage; its changes go to `c`.
  return html`${colorField(`imFx-${key}`, toHexColor(colour), `${label} colour`, setColour)}
    ${slider('b', 'Size', 0, 120)}${slider('w', 'Width', 1, 60)}
    ${slider('x', 'Across', -80, 80)}${slider('y', 'Down', -80, 80)}
    ${
      isSoft
        ? sliderRow({
            ...{ key: `${path}.amount`, label: 'Strength', min: 0.05, max: 1, step: 0.05 },
            value: alphaOf(colour),
            change: (alpha) => editField(id, `${path}.c`, withAlpha(colour, alpha)),
          })
        : nothing
    }`;
}

/**
 * Switching a style on writes the defaults, then what the layer already had, then `on`. Switching
 * it off keeps the other values, so they are back when it is switched on again.
 */
function styles(layer: DesignLayer): TemplateResult {
  return html`${IM_FX.map(([key, label, defaults]) => {
    const style = layer.fx?.[key];
    const toggle = () => setLayerProp(layer, `fx.${key}`, { ...defaults, ...style, on: !style?.on });
    return html`<label class="check"><input type="checkbox" data-fxon=${key} .checked=${style?.on ?? false}
        @change=${toggle}>${label}</label>${style?.on ? settings(layer, key, label, defaults) : nothing}`;
  })}`;
}

export const LAYER_STYLES: RightSection = {
  id: 'layer styles',
  order: 1100,
  title: 'Layer styles',
  folded: true,
  when: ({ layer }) => layer !== null && !typeOf(layer)?.untouchable,
  body: ({ layer }) => styles(layer!),
};
