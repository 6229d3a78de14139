/** What can be done with the selected pixels, with one press each. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { showToast } from '../../../shell';
import { selectionToMask } from '../masks/mask-commands';
import { IM } from '../state';
import { selectionParts } from '../tables/panels';
import { cropToSelection, fillSelection, imSelDelete, imSelToLayer } from './commands';
import { featherSelection, growSelection, imSelNone, invertSelection } from './selection';

/**
 * Without a document this is 0, and the sizes worked out from it fall back to their minimum of 2.
 */
const pageWidth = () => IM.doc?.w ?? 0;
/**
 * In page pixels: 5 on a page 1000 wide, and 2 on one 300 wide.
 */
const growth = () => Math.max(2, pageWidth() / 200);

/**
 * The message waits for the blur, so it doesn't appear if that fails. A page 1500 wide gets a
 * radius of 10.
 */
async function softenEdge(): Promise<void> {
  const radius = Math.max(2, Math.round(pageWidth() / 150));
  await featherSelection(radius);
  showToast(`Softened the edge by ${radius} px`);
}

/**
 * Each `run` is used directly as a click handler and gets the event as its first argument.
 * Functions with a parameter are therefore wrapped: imSelToLayer would take the event for a true
 * `cut`.
 */
const COMMANDS: readonly (readonly [label: string, run: () => unknown])[] = [
  ['Delete', imSelDelete],
  ['Fill', fillSelection],
  ['Copy to new layer', () => imSelToLayer(false)],
  ['Cut to new layer', () => imSelToLayer(true)],
  ['Crop to selection', cropToSelection],
  ['Use as mask', selectionToMask],
  ['Invert', invertSelection],
  ['Grow', () => growSelection(growth())],
  ['Shrink', () => growSelection(-growth())],
  ['Soften edge', softenEdge],
  ['Deselect', imSelNone],
];

/**
 * The rows of selectionParts are read at each rendering, so parts added later also show up below
 * the buttons.
 */
const commands = () =>
  html`<div class="chips">${COMMANDS.map(([label, run]) => html`<button class="chip" @click=${run}>${label}</button>`)}</div>
    ${selectionParts.rows().map((part) => part.body())}`;

/** For the panels of tools; there only while something is selected. */
export function selectionBlock(): TemplateResult | typeof nothing {
  return IM.selMask ? html`<h3>Selection</h3>${commands()}` : nothing;
}

/** The same as a section of its own. */
export const selectionSection = {
  id: 'pixels',
  order: 50,
  title: 'Selection',
  when: () => IM.selMask !== null,
  body: commands,
};
