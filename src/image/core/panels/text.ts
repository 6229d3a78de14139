/** Texts: what they say, how they are set, and effects. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { fieldRow, icon, selectRow, typedValue } from '../../../shell';
import { setLayerProp } from '../commands/layers';
import { isDarkColor } from '../content/colours';
import { layerById } from '../document';
import { editLive, endLiveEdit } from '../history/live-edit';
import { editDesign } from '../history/undo';
import { openFontPicker } from '../operations';
import { typeOf } from '../tables/layer-types';
import type { RightSection, Shown } from '../tables/panels';
import { plainFamily } from '../text/font-css';
import { endTyping, typeWords } from '../text/room';
import { shownWords } from '../text/show-words';
import type { TextLayer } from '../types';
import { colorField, editField, gradientRow, layerSlider, takeNumber } from './fields';

const LEAST_TYPE = 4;

const WEIGHTS = [
  [300, 'Light'],
  [400, 'Regular'],
  [700, 'Bold'],
  [900, 'Black'],
] as const;

/** The nearest of the weights that are offered. */
function shownWeight({ weight = 400 }: TextLayer): number {
  // Only for the list: the layer keeps its own weight until another is picked. So 800 is shown as
  // 900, 600 as 700, 500 as 400 and 200 as 300.
  if (weight >= 800) return 900;
  if (weight >= 600) return 700;
  return weight <= 300 ? 300 : 400;
}

/**
 * In each row: the value stored in `align`, the name of the icon, and the label.
 */
const ALIGNMENTS = [
  ['left', 'txl', 'Left'],
  ['center', 'txc', 'Centre'],
  ['right', 'txr', 'Right'],
] as const;

/** The family of a layer with letters, shown by them; a press opens the list of all. */
export function fontRow({ id, font }: Pick<TextLayer, 'id' | 'font'>): TemplateResult {
  const family = plainFamily(font);
  const choose = (chosen: string) => {
    // The list of fonts may still be open when the layer is gone, so it is looked up at the moment
    // of the choice, and nothing happens without it.
    const layer = layerById(id);
    if (layer) setLayerProp(layer, 'font', chosen);
  };
  return fieldRow(
    'Font',
    html`<button class="sel fpbtn" id="imFontSel" aria-label="Font: ${family}" aria-haspopup="dialog"
      style="font-family:'${family}',var(--sans)"
      @click=${({ currentTarget }: Event) => openFontPicker(currentTarget as HTMLElement, family, choose)}>${family}</button>`,
    'imFontSel',
  );
}

function setting(layer: TextLayer): TemplateResult {
  // These stand in for fields the layer does not have, for showing only; nothing is written to the
  // layer until a control is used.
  const { text, size, align = 'center', italic = false, upper = false, color = '#111111' } = layer;
  // Sets the opposite of the state the button was drawn with, so a button has to be drawn anew
  // before it can switch back.
  const toggle = (key: 'italic' | 'upper', isOn: boolean, label: string, sign: TemplateResult) =>
    html`<button aria-pressed=${isOn} title=${label} aria-label=${label}
      @click=${() => setLayerProp(layer, key, !isOn)}>${sign}</button>`;
  // Each input event changes the words within a live edit. The change event, which comes when the
  // field is left, ends the typing and then that edit, so that later typing begins a new one.
  const write = ({ target }: Event) => editLive(() => typeWords(layer, (target as HTMLTextAreaElement).value));
  const written = () => {
    endTyping();
    endLiveEdit();
  };
  return html`<textarea id="imTxt" rows="3" aria-label="Text" @input=${write} @change=${written} ${shownWords(text)}></textarea>
    ${fontRow(layer)}
    ${fieldRow(
      'Size',
      html`<input type="number" id="imSize" data-p="size" min=${LEAST_TYPE} .value=${typedValue(String(Math.round(size * 10) / 10))}
        @change=${(event: Event) => takeNumber(event, (value) => editField(layer.id, 'size', value))}>`,
      'imSize',
    )}
    ${selectRow('imWeight', 'Weight', WEIGHTS, shownWeight(layer), (weight) => setLayerProp(layer, 'weight', Number(weight)))}
    <div class="field"><div class="frow"><span>Align</span></div><div class="btnrow">
      <div class="seg icons">${ALIGNMENTS.map(
        ([value, sign, label]) =>
          html`<button data-al=${value} aria-pressed=${align === value} title=${label} aria-label=${label}
            @click=${() => setLayerProp(layer, 'align', value)}>${icon(sign)}</button>`,
      )}</div>
      <div class="seg icons">${toggle('italic', italic, 'Italic', html`<i class="imital">I</i>`)}${toggle('upper', upper, 'Capitals', html`AA`)}</div>
    </div></div>
    ${colorField('imTC', color, 'Text colour', (colour) => editField(layer.id, 'color', colour))}
    ${gradientRow('layer', (fill) => setLayerProp(layer, 'color', fill), { count: 8 })}
    ${layerSlider(layer, 'lh', 'Line spacing', [0.7, 2.5, 0.05], 1.2)}
    ${layerSlider(layer, 'ls', 'Letter spacing', [-10, 60, 0.5])}`;
}

type Effect = Partial<Pick<TextLayer, 'shadow' | 'stroke' | 'bgc' | 'pad'>>;

/**
 * Picks the colour that stands out from the letters: the first for dark ones, the second for light
 * ones. Text without a colour counts as #111111, the same as in the colour field, and so gets a
 * white outline or label.
 */
const onIt = (dark: string, light: string, { color }: TextLayer) =>
  isDarkColor(color ?? '#111111') ? dark : light;

/** Each takes the place of the one before. */
const EFFECTS: readonly (readonly [label: string, effect: (layer: TextLayer) => Effect])[] = [
  ['None', () => ({})],
  ['Shadow', ({ size: s }) => ({ shadow: { x: 0.04 * s, y: 0.06 * s, b: 0.12 * s, c: 'rgba(0,0,0,.55)' } })],
  [
    'Glow',
    ({ size: s, color }) => ({
      shadow: { x: 0, y: 0, b: 0.35 * s, c: typeof color === 'string' ? color : '#ffffff' },
    }),
  ],
  [
    'Outline',
    (layer) => ({ stroke: { w: Math.max(2, 0.05 * layer.size), c: onIt('#ffffff', '#000000', layer) } }),
  ],
  ['Label', (layer) => ({ bgc: onIt('#ffffff', '#111111', layer), pad: 0.3 * layer.size })],
  ['Lift', ({ size: s }) => ({ shadow: { x: 0, y: 0.08 * s, b: 0.3 * s, c: 'rgba(0,0,0,.35)' } })],
];

/** Which effect a text has, as far as one can tell by its parts. */
function effectOf({ shadow, stroke, bgc }: TextLayer): string {
  // The order decides for texts with several parts: a label wins over an outline, and an outline
  // over a shadow. An outline of width 0 does not count, so the shadow is looked at next.
  if (bgc) return 'Label';
  if (stroke?.w) return 'Outline';
  if (!shadow) return 'None';
  // At size 50, "Shadow" lies at 2 and 3, "Lift" at 0 and 4, and "Glow" at 0 and 0, so the offsets
  // tell them apart. Setting the distance of a "Lift" to 0 therefore makes it read as "Glow".
  if (shadow.x === 0 && shadow.y === 0) return 'Glow';
  return shadow.x === 0 ? 'Lift' : 'Shadow';
}

function applyEffect(layer: TextLayer, effect: (layer: TextLayer) => Effect): void {
  editDesign(() => {
    // All four parts are cleared first and the new ones laid over them, so nothing of the earlier
    // effect stays behind. "None" adds nothing and leaves just the clearing.
    Object.assign(layer, { shadow: null, stroke: null, bgc: null, pad: 0, ...effect(layer) });
    // Has to follow the assignment, so that the layout is worked out with the new parts, such as
    // the padding of a label.
    typeOf(layer)?.layOut?.(layer);
  });
}

function effects(layer: TextLayer): TemplateResult {
  const { id, stroke, shadow, bgc } = layer;
  // `field` is the id of the input, while `path` says where in the layer the colour is written.
  const colour = (field: string, label: string, value: string, path: string) =>
    colorField(field, value, label, (picked) => editField(id, path, picked), label);
  // The chips show what `effectOf` reads from the layer, but the controls below follow the parts
  // themselves. An outline of width 0 lights no "Outline" chip, yet its slider stays, so that the
  // width can be raised again.
  return html`<div class="chips">${EFFECTS.map(([label, effect]) => {
    const isOn = effectOf(layer) === label;
    return html`<button class="chip ${isOn ? 'on' : ''}" data-te=${label.toLowerCase()} aria-pressed=${isOn}
      @click=${() => applyEffect(layer, effect)}>${label}</button>`;
  })}</div>
  ${layerSlider(layer, 'curve', 'Curve', [-100, 100])}
  ${stroke ? html`${colour('imTS', 'Outline', stroke.c, 'stroke.c')}${layerSlider(layer, 'stroke.w', 'Outline width', [0, 40, 0.5])}` : nothing}
  ${
    shadow
      ? html`${colour('imTSh', 'Shadow', shadow.c, 'shadow.c')}${layerSlider(layer, 'shadow.b', 'Blur', [0, 80])}${layerSlider(layer, 'shadow.y', 'Distance', [-60, 60])}`
      : nothing
  }
  ${bgc ? html`${colour('imTB', 'Label colour', bgc, 'bgc')}${layerSlider(layer, 'pad', 'Padding', [0, 120])}` : nothing}`;
}

/**
 * The casts to TextLayer in both sections below depend on this test.
 */
const isText = ({ layer }: Shown) => layer?.type === 'text';

export const TEXT: readonly RightSection[] = [
  { id: 'text', order: 200, title: 'Text', when: isText, body: ({ layer }) => setting(layer as TextLayer) },
  {
    id: 'effects',
    order: 300,
    title: 'Effects',
    when: isText,
    body: ({ layer }) => effects(layer as TextLayer),
  },
];
