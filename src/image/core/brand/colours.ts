/** The brand's colours: one press gives them to what is selected. */
import { html, type TemplateResult } from 'lit-html';
import { hintText } from '../../../shell';
import { selectedLayers } from '../document';
import { setField } from '../fields';
import { editDesign } from '../history/undo';
import { renderLeftPanel } from '../operations';
import { shapeKinds } from '../tables/drawing';
import type { DesignLayer, ShapeLayer } from '../types';
import { getBrandKit, saveBrandKit } from './kit';

/**
 * Line width for a shape that has no stroke yet, or one of width 0.
 */
const USUAL_LINE = 6;

/** Shapes that begin without a fill are all line, too. */
function isLine({ kind }: ShapeLayer): boolean {
  // Only an explicit null means no fill; a kind that leaves the field out, or isn't in the table,
  // counts as a filled shape.
  const row = shapeKinds.find(kind);
  return row?.line === true || row?.fields?.(0).fill === null;
}

/**
 * Puts the colour where each type of layer shows it. Lines get it as their stroke and keep their
 * width, since a fill wouldn't show their colour; other shapes get it as their fill. Types not
 * named here, such as photos, stay unchanged.
 */
function giveColour(layer: DesignLayer, colour: string): void {
  if (layer.type === 'text' || layer.type === 'icon' || layer.type === 'qr') setField(layer, 'color', colour);
  if (layer.type !== 'shape') return;
  if (isLine(layer)) layer.stroke = { w: layer.stroke?.w || USUAL_LINE, c: colour };
  else layer.fill = colour;
}

/**
 * Colours the whole selection in one edit, or the page's background when nothing is selected.
 */
export function useBrandColour(colour: string): void {
  editDesign((doc) => {
    const layers = selectedLayers();
    if (layers.length === 0) doc.bg = colour;
    for (const layer of layers) giveColour(layer, colour);
  });
}

/**
 * The change gets the current list and returns the one to save. Redrawing must come after saving,
 * because the panel reads the kit anew.
 */
function changeColours(change: (colours: string[]) => string[]): void {
  const kit = getBrandKit();
  saveBrandKit({ ...kit, colors: change(kit.colors) });
  renderLeftPanel();
}

function remove(event: Event, place: number): void {
  // Keeps the browser's own context menu from opening over the panel.
  event.preventDefault();
  changeColours((colours) => colours.toSpliced(place, 1));
}

function add({ target }: Event): void {
  const { value } = target as HTMLInputElement;
  // A colour already in the list isn't added twice; the comparison is by exact text.
  changeColours((colours) => (colours.includes(value) ? colours : [...colours, value]));
}

export function brandColours(): TemplateResult {
  // Each button removes by its index at the time of drawing, which stays right because every
  // change of the list here redraws the panel.
  return html`<div class="imbrand">${getBrandKit().colors.map(
    (colour, i) =>
      html`<button data-bc=${i} style="background:${colour}" title="${colour}. Right-click to remove." aria-label="Use ${colour}"
        @click=${() => useBrandColour(colour)} @contextmenu=${(event: Event) => remove(event, i)}></button>`,
  )}<label title="Add a brand colour">+<input type="color" id="imBcAdd" value="#e3c58c" aria-label="Add a brand colour" @change=${add}></label></div>
  <p class="note">${hintText("Click a colour to use it on what's selected.")}</p>`;
}
