/** Where Generative fill and Expand are started. */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { icon, noAiNote } from '../../../shell';
import { IM, type RightSection, type SelectionPart } from '../../core';
import type { ExpandShape } from './expand';
import { imGenExpand, imGenFill } from './on-demand';

/**
 * Offers a text box for filling the selected area and a row of shapes for enlarging the page. Both
 * only pass on the user's choice to functions from `on-demand`, which load the real work when it
 * is first asked for. The typed text is kept in `IM.genQ`, so it outlasts a new rendering of the
 * box.
 */
const CLOUD = 'AI on our servers, free daily allowance';

function fillBox(): TemplateResult {
  // Reads the text at the moment of the press. Empty is allowed: the area is then filled with what
  // would naturally be there.
  const fill = () => imGenFill(IM.genQ.trim());
  return html`<h3>Generative fill</h3>${noAiNote('image')}
    <input id="imGenQ" aria-label="Generative fill" maxlength="1000" autocomplete="off"
      placeholder="What should be here? Leave empty to remove" .value=${live(IM.genQ)}
      @input=${({ target }: Event) => {
        IM.genQ = (target as HTMLInputElement).value;
      }} @keydown=${(event: KeyboardEvent) => {
        if (event.key === 'Enter' && !event.isComposing) void fill();
      }}>
    <button class="btn" id="imGenGo" title=${CLOUD} @click=${fill}>${icon('fx_ainr')}Fill with AI</button>`;
}

export const GENERATIVE_FILL: SelectionPart = { id: 'generative fill', body: fillBox };

/**
 * Numbers are width to height, and the page only grows: from 1000 × 1000, 3 leads to 3000 × 1000
 * and 'more' to 1250 × 1250.
 */
const SHAPES: readonly (readonly [shape: ExpandShape, label: string])[] = [
  [1, 'Square'],
  [4 / 5, '4:5'],
  [9 / 16, '9:16'],
  [16 / 9, '16:9'],
  [3, 'Banner'],
  ['more', 'All sides'],
];

export const EXPAND_WITH_AI: RightSection = {
  id: 'expand with ai',
  order: 300,
  title: 'Expand with AI',
  when: ({ layers, tool }) => layers.length === 0 && tool === 'move',
  body: () => html`${noAiNote('image')}<p class="note">Makes the page bigger and paints what's around your picture.</p>
    <div class="chips">${SHAPES.map(
      ([shape, label]) =>
        html`<button class="chip" title=${CLOUD} @click=${() => imGenExpand(shape)}>${label}</button>`,
    )}</div>`,
};
