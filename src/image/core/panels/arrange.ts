/** What every layer has: order, place, size, how it mixes with what lies below. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon, selectRow, typedValue } from '../../../shell';
import { imGroup, imUngroup, selectedGroup, selectGroup } from '../commands/groups';
import {
  alignSelected,
  arrangeSelected,
  deleteSelected,
  duplicateSelected,
  type Edge,
  setLayerProp,
  toggleLayerFlag,
} from '../commands/layers';
import { BLEND_MODES } from '../content/colours';
import { typeOf } from '../tables/layer-types';
import type { RightSection } from '../tables/panels';
import type { DesignLayer } from '../types';
import { editField, layerSlider, takeNumber } from './fields';
import { type BoxKey, boxValue } from './sync-box';

/**
 * The run function gets the click event as its argument when it is passed directly, as with
 * `duplicateSelected`; the arrow entries drop it.
 */
type Action = readonly [command: string, icon: string, title: string, run: () => void];

/**
 * The order counts: `wantedOften` takes the last two entries with `slice(-2)`, so duplicate and
 * delete must stay at the end. A new action belongs before them.
 */
const ACTIONS: readonly Action[] = [
  ['fwd', 'fwd', 'Bring forward (Ctrl+])', () => arrangeSelected(1)],
  ['back', 'back', 'Send backward (Ctrl+[)', () => arrangeSelected(-1)],
  ['fx', 'flipx', 'Flip horizontally', () => toggleLayerFlag('flipX')],
  ['fy', 'flipy', 'Flip vertically', () => toggleLayerFlag('flipY')],
  ['dup', 'copy', 'Duplicate (Ctrl+D)', duplicateSelected],
  ['del', 'del', 'Delete', deleteSelected],
];

const EDGES: readonly (readonly [edge: Edge, icon: string, title: string])[] = [
  ['l', 'all1', 'Align left'],
  ['c', 'alc', 'Centre horizontally'],
  ['r', 'alr', 'Align right'],
  ['t', 'alt', 'Align top'],
  ['m', 'alm', 'Centre vertically'],
  ['b', 'alb', 'Align bottom'],
];

/** Without its shortcut. */
const spoken = (title: string) => title.replace(/ \(.*/, '');

/**
 * Repeats the last two actions as small buttons without `data-cmd`, so that attribute stays with
 * the full bar.
 */
const wantedOften = () =>
  html`${ACTIONS.slice(-2).map(
    ([, name, title, run]) =>
      html`<button class="btn ghost icon" title=${title} aria-label=${spoken(title)} @click=${run}>${icon(name)}</button>`,
  )}`;

function layerActionBarHtml(): TemplateResult {
  // A button gets either `cmd` or `edge`. For the other one lit-html receives `nothing` and leaves
  // the attribute out, so a selector on `data-cmd` or `data-alg` finds only its own kind.
  const button = (name: string, title: string, run: () => void, attributes: { cmd?: string; edge?: Edge }) =>
    html`<button class="btn icon" data-cmd=${attributes.cmd ?? nothing} data-alg=${attributes.edge ?? nothing}
      title=${title} aria-label=${spoken(title)} @click=${run}>${icon(name)}</button>`;
  return html`<div class="imact">
    ${ACTIONS.map(([cmd, name, title, run]) => button(name, title, run, { cmd }))}
    ${EDGES.map(([edge, name, title]) => button(name, title, () => alignSelected(edge), { edge }))}
  </div>`;
}

/** As with the handles. */
const LEAST_SIDE = 4;
/**
 * A text layer needs more room than other layers, so its width stops at 10 where theirs stops at
 * 4.
 */
const LEAST_TEXT = 10;

function boxFields(layer: DesignLayer): TemplateResult {
  // A type with `layOut` gets a disabled H field: the height can be read there but not typed.
  const hasOwnHeight = Boolean(typeOf(layer)?.layOut);
  const leastWidth = layer.type === 'text' ? LEAST_TEXT : LEAST_SIDE;
  // Without a least value the `min` attribute is left out, and `takeNumber` then falls back to
  // -1e6, so X, Y and the rotation may be negative. With one, what is typed is raised to it: 2 in
  // the W field of a shape becomes 4.
  const field = (key: BoxKey, label: string, min: number | typeof nothing = nothing) =>
    html`<label><span>${label}</span><input type="number" data-p=${key} aria-label=${label} min=${min} step="any"
      ?disabled=${key === 'h' && hasOwnHeight} .value=${typedValue(boxValue(layer, key))}
      @change=${(event: Event) => takeNumber(event, (value) => editField(layer.id, key, value))}></label>`;
  return html`<div class="imxy">${field('x', 'X')}${field('y', 'Y')}${field('w', 'W', leastWidth)}${field(
    'h',
    'H',
    LEAST_SIDE,
  )}${field('rot', 'Rotate')}</div>`;
}

const inGroup = ({ group }: DesignLayer) =>
  group
    ? html`<p class="note">In a group · <button class="lnk" @click=${() => selectGroup(group)}>Select the group</button></p>`
    : nothing;

/**
 * A layer without a blend mode shows `source-over`, but nothing is written to it until a mode is
 * chosen.
 */
export function blendRow(layer: DesignLayer): TemplateResult {
  return selectRow('imBlend', 'Blend', BLEND_MODES, layer.blend || 'source-over', (blend) =>
    setLayerProp(layer, 'blend', blend),
  );
}

export const ARRANGE: readonly RightSection[] = [
  {
    id: 'several',
    order: 100,
    when: ({ layers }) => layers.length > 1,
    body: () => html`${layerActionBarHtml()}
      <div class="btnrow fill"><button class="btn" @click=${duplicateSelected}>Duplicate</button>
        <button class="btn danger" @click=${deleteSelected}>Delete</button></div>
      ${
        selectedGroup()
          ? html`<button class="btn" @click=${imUngroup}>Ungroup</button>`
          : html`<button class="btn" @click=${imGroup}>Group (Ctrl+G)</button>`
      }`,
  },
  {
    id: 'layer',
    order: 100,
    // The null test is what allows `layer!` in the body. A layer whose type is not in the table
    // passes too, since only a set `untouchable` keeps the section away.
    when: ({ layer }) => layer !== null && !typeOf(layer)?.untouchable,
    makesWay: wantedOften,
    // The last argument of the slider is what a layer without an opacity shows: 1, which
    // `formatSliderValue` turns into a percentage.
    body: ({ layer }) => html`${inGroup(layer!)}${layerActionBarHtml()}${boxFields(layer!)}
      ${layerSlider(layer!, 'opacity', 'Opacity', [0, 1, 0.01], 1)}${blendRow(layer!)}`,
  },
];
