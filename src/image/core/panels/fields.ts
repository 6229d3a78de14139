/** The controls of the panels. What is bound to a layer changes it while it is used, as one undo step. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { clamp, fieldRow, fmtPercent, roundTo, tileKeys } from '../../../shell';
import { setLayerProp } from '../commands/layers';
import { GRADIENT_PRESETS, SWATCHES, toHexColor } from '../content/colours';
import { layerById } from '../document';
import { fieldOf } from '../fields';
import { editLive, endLiveEdit } from '../history/live-edit';
import { renderRightPanel } from '../operations';
import type { FieldPath } from '../tables/layer-types';
import type { DesignLayer, GradientFill, LayerId } from '../types';

const SHARES = ['opacity', 'op', 'mix', 'amount', 'amt', 'focus', 'vol', 'hard', 'strength'];

export function formatSliderValue(key: string, value: number): string {
  const isShare = SHARES.includes(key.split('.').at(-1)!) && value <= 1;
  return isShare ? fmtPercent(value) : String(roundTo(value, 0.01));
}

export interface SliderSpec {
  /** Its `data-k`, and in its element id. */
  readonly key: string;
  readonly label: string;
  readonly min: number;
  readonly max: number;
  readonly step?: number;
  readonly value: number;
  /** Stands after the value. */
  readonly unit?: string;
  /** While it moves. */
  change(value: number): void;
}

export function sliderRow({
  key,
  label,
  min,
  max,
  step = 1,
  value,
  unit = '',
  change,
}: SliderSpec): TemplateResult {
  const id = `im-${key.replaceAll('.', '-')}`;
  const moved = ({ target }: Event) => change((target as HTMLInputElement).valueAsNumber);
  return html`<div class="field"><div class="frow"><label for=${id}>${label}</label><output id="${id}-o"
      .value=${live(formatSliderValue(key, value) + unit)}></output></div>
    <input type="range" id=${id} data-k=${key} min=${min} max=${max} step=${step} .value=${live(String(value))}
      @input=${moved} @change=${endLiveEdit}></div>`;
}

/** What a record that a layer lacks begins with when one of its fields is set. */
const FIRST: Readonly<Record<string, object>> = {
  stroke: { w: 4, c: '#000000' },
  border: { w: 8, c: '#ffffff' },
  shadow: { x: 0, y: 8, b: 20, c: 'rgba(0,0,0,.45)' },
};

/** Sets a field of a layer while its control is used. */
export function editField(id: LayerId, path: FieldPath, value: unknown): void {
  const layer = layerById(id);
  if (!layer) return;
  const [record, ...inner] = path.split('.') as [string, ...string[]];
  editLive(() => {
    const first = inner.length > 0 && !fieldOf(layer, record) ? FIRST[record] : undefined;
    if (first) setLayerProp(layer, record, first, true);
    setLayerProp(layer, path, value, true);
  });
}

type Range = readonly [min: number, max: number, step?: number];

/** A slider for a field; `usual` is what the layer has without it. */
export function layerSlider(
  layer: DesignLayer,
  path: FieldPath,
  label: string,
  [min, max, step]: Range,
  usual = 0,
): TemplateResult {
  const value = Number(fieldOf(layer, path) ?? usual);
  const change = (to: number) => editField(layer.id, path, to);
  return sliderRow({ key: path, label, min, max, step, value, change });
}

/** How a fill looks, for a button or a field that stands for it. */
export function fillCss(fill: GradientFill | null | undefined): string {
  if (!fill) return 'transparent';
  if (typeof fill === 'string') return fill;
  return fill.radial
    ? `radial-gradient(${fill.a}, ${fill.b})`
    : `linear-gradient(${(fill.ang ?? 135) + 90}deg, ${fill.a}, ${fill.b})`;
}

/** A colour, with quick ones beside it. `set` is called while one is being picked. */
export function colorField(
  id: string,
  value: GradientFill | null | undefined,
  label: string,
  set: (colour: string) => void,
  name = 'Colour',
): TemplateResult {
  const pick = (colour: string) => {
    set(colour);
    endLiveEdit();
  };
  const isPlain = typeof value === 'string' && value !== 'transparent';
  return fieldRow(
    name,
    html`<div class="imcol"><input type="color" id=${id} aria-label=${label} title=${label}
        class=${isPlain ? '' : value && value !== 'transparent' ? 'grad' : 'clear'}
        style="--shown:${isPlain ? 'none' : fillCss(value)}" .value=${live(toHexColor(value))}
        @input=${({ target }: Event) => set((target as HTMLInputElement).value)} @change=${endLiveEdit}>
      <span class="imsws" @keydown=${tileKeys}>${SWATCHES.slice(0, 8).map(
        (colour) =>
          html`<button class="imsw2" data-for=${id} data-c=${colour} style="background:${colour}" title=${colour}
            aria-label="${label} ${colour}" @click=${() => pick(colour)}></button>`,
      )}</span></div>`,
    id,
  );
}

/** Gradients to fill with; `null` is no fill at all, which is offered with a name only. */
export function gradientRow(
  of: 'page' | 'layer',
  choose: (fill: GradientFill | null) => void,
  { count = GRADIENT_PRESETS.length, none = '' } = {},
): TemplateResult {
  const button = (place: string | number, label: string, fill: GradientFill | null) =>
    html`<button class="imgr ${fill ? '' : 'clear'}" data-gr=${of === 'page' ? place : nothing}
      data-sgr=${of === 'layer' ? place : nothing} style="--shown:${fill ? fillCss(fill) : 'none'}" title=${label}
      aria-label=${label} @click=${() => choose(fill)}>${fill ? nothing : '∅'}</button>`;
  return html`<div class="imgrs" @keydown=${tileKeys}>${GRADIENT_PRESETS.slice(0, count).map(([a, b], i) =>
    button(i, `Gradient ${i + 1}`, { a, b, ang: 135 }),
  )}${none ? button('none', none, null) : nothing}</div>`;
}

/** One of a few; the chosen one is marked. */
export function chipRow<T>(
  choices: readonly (readonly [value: T, label: string | TemplateResult])[],
  chosen: T | undefined,
  choose: (value: T) => void,
): TemplateResult {
  return html`<div class="chips">${choices.map(
    ([value, label]) =>
      html`<button class="chip ${value === chosen ? 'on' : ''}" aria-pressed=${value === chosen}
        @click=${() => choose(value)}>${label}</button>`,
  )}</div>`;
}

/** What is typed there: nothing, or a number within the limits. Anything else brings back what was there. */
export function takeNumber(event: Event, set: (value: number) => void): void {
  const field = event.target as HTMLInputElement;
  const { valueAsNumber: typed } = field;
  const limit = (text: string, none: number) => (text === '' ? none : Number(text));
  if (Number.isFinite(typed)) set(clamp(typed, limit(field.min, -1e6), limit(field.max, 1e6)));
  endLiveEdit();
  renderRightPanel();
}
