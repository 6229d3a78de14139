/** Shapes: what fills them, their line, and what their outline is made of. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { setLayerProp } from '../commands/layers';
import { shapeKinds } from '../tables/drawing';
import type { RightSection, Shown } from '../tables/panels';
import type { DesignLayer, ShapeLayer } from '../types';
import { chipRow, colorField, editField, gradientRow, layerSlider } from './fields';

/** What a kind's outline takes beside its box. */
function outlineFields(layer: ShapeLayer): TemplateResult | typeof nothing {
  // Stars and polygons share the field `sides` but not its range: up to 20 points for a star, up
  // to 12 sides for a polygon. Kinds not named here have only their box.
  switch (layer.kind) {
    case 'rect':
      return layerSlider(layer, 'radius', 'Corner rounding', [0, 100]);
    case 'round':
      return layerSlider(layer, 'radius', 'Corner rounding', [0, 100], 25);
    case 'star':
      return html`${layerSlider(layer, 'sides', 'Points', [3, 20], 5)}${layerSlider(layer, 'inner', 'Inner size', [10, 90], 45)}`;
    case 'poly':
      return layerSlider(layer, 'sides', 'Sides', [3, 12], 6);
    default:
      return nothing;
  }
}

function shape(layer: ShapeLayer): TemplateResult {
  const { id, fill, stroke } = layer;
  // A kind that is not in the table counts as no line. Lines lose the fill and gain the check box
  // for dashes, and their stroke is labelled "Line" instead of "Border".
  const isLine = shapeKinds.find(layer.kind)?.line;
  // Colour and gradient both write `fill`, so each takes the place of the other.
  const filling = html`${colorField('imSF2', fill, 'Fill colour', (colour) => editField(id, 'fill', colour), 'Fill')}
    ${gradientRow('layer', (to) => setLayerProp(layer, 'fill', to), { count: 8, none: 'No fill' })}`;
  return html`${isLine ? nothing : filling}
    ${colorField('imSS', stroke?.c ?? '#000000', 'Border colour', (colour) => editField(id, 'stroke.c', colour), isLine ? 'Line' : 'Border')}
    ${layerSlider(layer, 'stroke.w', 'Width', [0, 80])}
    ${outlineFields(layer)}
    ${
      isLine
        ? html`<label class="check"><input type="checkbox" id="imDash" .checked=${layer.dash ?? false}
            @change=${({ target }: Event) => setLayerProp(layer, 'dash', (target as HTMLInputElement).checked)}>Dashed</label>`
        : nothing
    }`;
}

type Cast = 'none' | 'soft' | 'hard';

/** In proportion to the layer. */
function cast(layer: DesignLayer, kind: Cast): void {
  // The smaller side sets the scale, so that a long, thin layer does not get a huge shadow. For
  // 200 by 100 it is 100: soft falls 4 down with a blur of 12, hard falls 5 to the right and 5
  // down without blur.
  const side = Math.min(layer.w, layer.h);
  setLayerProp(
    layer,
    'shadow',
    {
      none: null,
      soft: { x: 0, y: 0.04 * side, b: 0.12 * side, c: 'rgba(0,0,0,.4)' },
      hard: { x: 0.05 * side, y: 0.05 * side, b: 0, c: 'rgba(0,0,0,.9)' },
    }[kind],
  );
}

export function shadowChips(layer: DesignLayer, choices: readonly (readonly [Cast, string])[]): TemplateResult {
  const { shadow } = layer;
  // The kind is not stored but read from the blur, which is 0 only for the hard one of `cast`.
  // Where fewer than three choices are offered, as for photos, there is no chip for hard, so any
  // shadow counts as soft.
  const chosen = !shadow ? 'none' : shadow.b || choices.length < 3 ? 'soft' : 'hard';
  return chipRow(choices, chosen, (kind) => cast(layer, kind));
}

const isShape = ({ layer }: Shown) => layer?.type === 'shape';

export const SHAPE: readonly RightSection[] = [
  { id: 'shape', order: 200, title: 'Shape', when: isShape, body: ({ layer }) => shape(layer as ShapeLayer) },
  {
    id: 'shape shadow',
    order: 300,
    title: 'Shadow',
    when: isShape,
    // `when` has already made sure that there is a layer, which the `!` relies on.
    body: ({ layer }) =>
      shadowChips(layer!, [
        ['none', 'None'],
        ['soft', 'Soft'],
        ['hard', 'Hard'],
      ]),
  },
];
