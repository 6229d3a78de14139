/** Charts and tables on the panels at both sides. */
import { html, nothing, svg, type TemplateResult } from 'lit-html';
import { fieldRow, hintText, icon, showToast, tileKeys } from '../../../shell';
import {
  type ChartLayer,
  checkRow,
  chipRow,
  colorField,
  editField,
  endLiveEdit,
  followLayer,
  fontRow,
  type LeftSection,
  type RightSection,
  setLayerProp,
  shownWords,
  type TableLayer,
} from '../../core';
import { imAddChart, imAddTable, switchChart } from './add';
import {
  CHART_KINDS,
  CHART_PALETTES,
  type ChartKind,
  isRound,
  TABLE_ICON,
  USUAL_HEADER,
  USUAL_INK,
} from './content';

/**
 * The path needs lit's `svg` tag: made by `html` in a template of its own, it would not be an SVG
 * element and nothing would show.
 */
const addButton = (id: string, label: string, title: string, drawing: string, add: () => unknown) =>
  html`<button data-chart=${id} title=${title} @click=${add}><svg viewBox="0 0 24 24" fill="none" stroke="currentColor"
    stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${svg`<path d=${drawing} />`}</svg>${label}</button>`;

export const CHART_BUTTONS: LeftSection = {
  id: 'charts',
  tab: 'design',
  order: 750,
  title: 'Charts and tables',
  body: () =>
    html`<div class="imcharts" @keydown=${tileKeys}>${CHART_KINDS.map(({ kind, label, icon: drawing }) =>
      addButton(kind, label, `${label} chart`, drawing, () => imAddChart(kind)),
    )}${addButton('table', 'Table', 'Table', TABLE_ICON, imAddTable)}</div>`,
};

/**
 * Both kinds keep their cells as text in `csv`, so the box, the pasting and the small rows below
 * work for either.
 */
type Sheet = ChartLayer | TableLayer;

/**
 * Replaces all cells with the clipboard's text. If there is none to be had, it says how to paste
 * by hand and puts the cursor into the box.
 */
async function paste(layer: Sheet): Promise<void> {
  // Taken before the wait: the clipboard may ask for permission, and the layer can change or go
  // away meanwhile. `current` is asked again afterwards.
  const current = followLayer(layer);
  // A refusal gives an empty text and a browser without this clipboard gives undefined; both end
  // at the hint below.
  const copied = await navigator.clipboard?.readText().catch(() => '');
  // Tabs stand beside empty cells, at the corner of a sheet, say.
  const cells = copied?.replace(/^\s*\n|[\r\n]+$/g, '');
  const target = current();
  if (!target) return;
  // Trimmed for the test alone. What is stored keeps its outer tabs, or the first row would lose
  // its empty corner cell and its names would move one column to the left.
  if (cells?.trim()) {
    setLayerProp(target, 'csv', cells);
    return;
  }
  showToast(hintText('Copy cells in your spreadsheet, then paste them into the box with Ctrl+V.'));
  document.getElementById('imCsv')?.focus();
}

/**
 * Each key press edits the layer live, and `change`, when the box is left, ends that edit. The id
 * is also what `paste` and a double press on the layer look for.
 */
const cellsBox = (layer: Sheet, label: string, rows: number) =>
  html`<label class="imcells">${label}<textarea id="imCsv" rows=${rows} spellcheck="false" wrap="off"
      ${shownWords(layer.csv)} @input=${({ target }: Event) => editField(layer.id, 'csv', (target as HTMLTextAreaElement).value)}
      @change=${endLiveEdit}></textarea></label>
    <button class="btn imwide" id="imCsvPaste" @click=${() => paste(layer)}>${icon('paste')}Paste from a spreadsheet</button>`;

/**
 * Edits live in the same way as the cells. A missing text shows as an empty input, with the hint
 * in it.
 */
const textRow = (layer: ChartLayer, key: 'title' | 'unit' | 'center', label: string, hint = '') => {
  const id = `imChart-${key}`;
  const typed = ({ target }: Event) => editField(layer.id, key, (target as HTMLInputElement).value);
  return fieldRow(
    label,
    html`<input id=${id} autocomplete="off" placeholder=${hint} ${shownWords(layer[key] ?? '')} @input=${typed}
      @change=${endLiveEdit}>`,
    id,
  );
};

/**
 * `value` is the colour to show, so callers pass the usual one where the layer has none; nothing
 * is stored until somebody picks.
 */
const colourRow = (layer: Sheet, key: string, label: string, value: string) =>
  colorField(`imSheet-${key}`, value, label, (colour) => editField(layer.id, key, colour), label);

/**
 * Stores true or false at once, with no live edit to end.
 */
const switchRow = (layer: Sheet, key: string, label: string, isOn: boolean) =>
  checkRow(label, isOn, (on) => setLayerProp(layer, key, on));

/**
 * A layer without `pal` shows the first set as pressed, the same one `drawChart` takes for it. Up
 * to five colours of each set are shown.
 */
const palettes = (layer: ChartLayer) =>
  html`<div class="field"><div class="frow"><span>Colours</span></div><div class="impals" @keydown=${tileKeys}>${CHART_PALETTES.map(
    (colours, i) =>
      html`<button data-pal=${i} aria-label="Colour set ${i + 1}" aria-pressed=${(layer.pal ?? 0) === i}
        @click=${() => setLayerProp(layer, 'pal', i)}>${colours
          .slice(0, 5)
          .map((colour) => html`<i style="background:${colour}"></i>`)}</button>`,
  )}</div></div>`;

/**
 * Switches compare with false, as the drawing does, so a setting that was never made shows as on.
 * Centre text is offered for a donut and grid lines for charts with axes, since the others don't
 * draw them.
 */
function chartFields(layer: ChartLayer): TemplateResult {
  const { kind, fg = USUAL_INK } = layer;
  const kinds = CHART_KINDS.map((row) => [row.kind, row.label] as const);
  return html`${chipRow(kinds, kind as ChartKind, (to) => switchChart(layer, to))}
    ${textRow(layer, 'title', 'Title', 'Optional')}
    ${cellsBox(layer, 'Data (first row is the names, one row per label)', 7)}
    ${textRow(layer, 'unit', 'Unit', '€, $ or %')}
    ${kind === 'donut' ? textRow(layer, 'center', 'Centre text') : nothing}
    ${palettes(layer)}
    ${colourRow(layer, 'fg', 'Text colour', fg)}
    ${fontRow(layer)}
    ${switchRow(layer, 'values', 'Show values', layer.values !== false)}
    ${isRound(kind) ? nothing : switchRow(layer, 'grid', 'Grid lines', layer.grid !== false)}
    ${switchRow(layer, 'legend', 'Legend', layer.legend !== false)}`;
}

/**
 * Column lines are off until chosen, unlike the header and the stripes. The background's colour
 * and its switch share `bgc`: picking a colour also turns the fill on, the switch starts it with
 * white, and switching it off stores null and forgets the colour.
 */
function tableFields(layer: TableLayer): TemplateResult {
  const { hdr = USUAL_HEADER, fg = USUAL_INK, bgc } = layer;
  return html`${cellsBox(layer, 'Cells (commas or tabs between columns, one row per line)', 8)}
    ${colourRow(layer, 'hdr', 'Header colour', hdr)}
    ${colourRow(layer, 'fg', 'Text colour', fg)}
    ${fontRow(layer)}
    ${switchRow(layer, 'header', 'First row is a header', layer.header !== false)}
    ${switchRow(layer, 'stripe', 'Striped rows', layer.stripe !== false)}
    ${switchRow(layer, 'lines', 'Column lines and border', layer.lines ?? false)}
    ${colourRow(layer, 'bgc', 'Background', bgc || '#ffffff')}
    ${checkRow('Fill the background', Boolean(bgc), (isOn) => setLayerProp(layer, 'bgc', isOn ? '#ffffff' : null))}`;
}

/**
 * `when` decides by the type of the layer, which is what makes the casts in `body` hold. A layer
 * has one type, so the two sections can share an order without meeting.
 */
export const CHART_FIELDS: readonly RightSection[] = [
  {
    id: 'chart',
    order: 200,
    title: 'Chart',
    when: ({ layer }) => layer?.type === 'chart',
    body: ({ layer }) => chartFields(layer as ChartLayer),
  },
  {
    id: 'table',
    order: 200,
    title: 'Table',
    when: ({ layer }) => layer?.type === 'table',
    body: ({ layer }) => tableFields(layer as TableLayer),
  },
];
