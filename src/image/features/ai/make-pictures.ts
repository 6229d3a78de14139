/** Pictures from a description, above the user's own. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { byId, fieldRow, icon, imAiImage, noAiNote, showToast, tileKeys } from '../../../shell';
import { chipRow, IM, imAddImageBlob, type LeftSection, renderLeftPanel } from '../../core';
import { tellAiFailure } from './failure';

/**
 * Builds the section of the left panel where a description, a style and a shape become a picture.
 * The controls write to the shared `IM`, `create` reads from there, and `renderLeftPanel` shows
 * what has changed. Finished pictures stand newest first in `IM.aiResults`, each with an object
 * URL that must live as long as its entry, and pressing one adds its blob to the design.
 */
const AI_STYLES: readonly (readonly [label: string, words: string])[] = [
  ['Any', ''],
  ['Photo', 'professional photo, natural light, high detail'],
  ['Illustration', 'flat vector illustration, clean shapes'],
  ['3D', '3D render, soft studio lighting'],
  ['Watercolour', 'watercolour painting, soft paper texture'],
  ['Icon', 'minimal line icon, simple, white background'],
  ['Neon', 'neon glow, dark background, vibrant'],
  ['Retro', 'vintage poster, grain, muted colours'],
];

/**
 * `IM.aiShape` is an index into this list, so another order changes what a stored choice means.
 * Ratios are width to height: 4 / 5 is taller than wide.
 */
const AI_SHAPES: readonly (readonly [ratio: number, label: string])[] = [
  [1, 'Square'],
  [4 / 5, 'Portrait'],
  [9 / 16, 'Story'],
  [3 / 2, 'Photo'],
  [16 / 9, 'Wide'],
];

const MOST_RESULTS = 12;

/**
 * Disabling the button is not enough, since Enter in the text field calls `create` too; this flag
 * stops both.
 */
let isCreating = false;

async function create(): Promise<void> {
  if (isCreating) return;
  const prompt = IM.aiQ.trim();
  if (!prompt) {
    showToast('Describe the picture you want first.');
    byId('imAiQ').focus();
    return;
  }
  isCreating = true;
  renderLeftPanel();
  try {
    // An index without an entry gives undefined instead of throwing, and 'Any' passes an empty
    // string as its words.
    const blob = await imAiImage(prompt, AI_STYLES[IM.aiStyle]?.[1], AI_SHAPES[IM.aiShape]?.[0]);
    IM.aiResults.unshift({ blob, url: URL.createObjectURL(blob), prompt });
    // `splice` cuts off and returns what lies beyond the limit: with 13 entries, just the oldest.
    // Its URL has to be revoked, or the browser would hold on to the blob for as long as the page
    // is open.
    for (const { url } of IM.aiResults.splice(MOST_RESULTS)) URL.revokeObjectURL(url);
  } catch (error) {
    tellAiFailure(error, "The AI couldn't make that one. Try again or change the words.");
  }
  // Reached after a failure as well, because the catch doesn't throw again. If the flag stayed
  // set, no further picture could be made.
  isCreating = false;
  renderLeftPanel();
}

function onKey(event: KeyboardEvent): void {
  // Shift+Enter still starts a new line, and an Enter that only confirms a composed character
  // doesn't send the text.
  if (event.key !== 'Enter' || event.shiftKey || event.isComposing) return;
  event.preventDefault();
  void create();
}

function results(): TemplateResult | typeof nothing {
  if (IM.aiResults.length === 0) return nothing;
  return html`<div id="imAiRes" class="imres" @keydown=${tileKeys}>${IM.aiResults.map(
    ({ blob, url, prompt }) => {
      const add = () => imAddImageBlob(blob, `AI: ${prompt}`);
      return html`<button title="Add to the design" @click=${add}><img src=${url} alt=${prompt} draggable="false"></button>`;
    },
  )}</div>`;
}

const choose = (key: 'aiStyle' | 'aiShape') => (index: number) => {
  IM[key] = index;
  renderLeftPanel();
};

const group = (label: string, chips: TemplateResult) =>
  fieldRow(label, html`<div role="group" aria-label=${label}>${chips}</div>`);

function body(): TemplateResult {
  const styles = AI_STYLES.map(([label], i) => [i, label] as const);
  const shapes = AI_SHAPES.map(([, label], i) => [i, label] as const);
  // Typing changes `IM.aiQ` without a render, so `live` compares with what the field really holds,
  // not with the value rendered last.
  return html`<div class="fields">${noAiNote('image')}
    <textarea id="imAiQ" rows="3" aria-label="Describe the picture" maxlength="2000"
      placeholder="Describe the picture, for example: a red bicycle against a pastel wall" .value=${live(IM.aiQ)}
      @input=${({ target }: Event) => {
        IM.aiQ = (target as HTMLTextAreaElement).value;
      }} @keydown=${onKey}></textarea>
    ${group('Style', chipRow(styles, IM.aiStyle, choose('aiStyle')))}
    ${group('Shape', chipRow(shapes, IM.aiShape, choose('aiShape')))}
    <button class="btn imwide" id="imAiGo" ?disabled=${isCreating} @click=${create}>${icon('fx_ainr')}${
      isCreating ? 'Creating…' : 'Create image'
    }</button>
    ${results()}
    <p class="note">Free, a few seconds each. Your words are sent to the AI to make the picture.</p>
  </div>`;
}

export const CREATE_WITH_AI: LeftSection = {
  id: 'create with ai',
  tab: 'photos',
  order: 50,
  title: 'Create with AI',
  body,
};
