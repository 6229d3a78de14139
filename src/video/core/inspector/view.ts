/** Draws the inspector from its tables. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { isTyping } from '../../../shell';
import { vDuplicateSel } from '../edit/clipboard';
import { vDeleteSel } from '../edit/remove';
import { vSplit } from '../edit/split';
import {
  type Inspected,
  type InspectorBlock,
  type InspectorSection,
  inspectorBlocks,
  inspectorPanels,
  inspectorSections,
} from '../tables';
import { xfAt } from '../time';
import type { TextItem, TimelineClip } from '../types';
import { sheetEnd } from '../view/sheet';
import { inspected } from './inspected';
import { MOVED } from './motion';

/** Which sections the user left open, by their `data-sec`: the same for every item. */
export const openSections = new Map<string, boolean>();

/**
 * This name links a section to its blocks, its remembered state and its key in `repeat`, so two
 * sections shown at once must not share it.
 */
const secOf = (section: InspectorSection) => section.sec ?? section.id;

/**
 * Keeps the table's order. A block without `panels` fits every panel, and one without `shown` has
 * no further condition. With `sec` null it finds the blocks that stand outside the sections.
 */
function blocksOf(sec: string | null, shown: Inspected): InspectorBlock[] {
  return inspectorBlocks
    .rows()
    .filter(
      (block) =>
        block.sec === sec && (block.panels?.includes(shown.panel) ?? true) && (block.shown?.(shown) ?? true),
    );
}

function sectionView(section: InspectorSection, shown: Inspected): TemplateResult {
  const sec = secOf(section);
  const always = section.open === 'always';
  const blocks = blocksOf(sec, shown);
  // Blocks with a negative order come before the section's own body; 0, a missing order and higher
  // ones come after it.
  const isBefore = ({ order = 0 }: InspectorBlock) => order < 0;
  const note = section.note?.(shown);
  const remember = (event: Event) => {
    if (!always) openSections.set(sec, (event.target as HTMLDetailsElement).open);
  };
  // What the user last did goes before the section's default, and without either it is closed. An
  // `always` section isn't remembered, and `live` opens it again at the next drawing if it was
  // folded.
  return html`<details class="vsec" data-sec=${sec} @toggle=${remember}
      ?open=${always ? live(true) : (openSections.get(sec) ?? section.open ?? false)}>
    <summary>${typeof section.title === 'function' ? section.title(shown) : section.title}${
      note ? html`<small>${note}</small>` : nothing
    }</summary>
    <div class="vsecb rows">
      ${blocks.filter(isBefore).map((block) => block.body(shown))}
      ${section.body?.(shown) ?? nothing}
      ${blocks.filter((block) => !isBefore(block)).map((block) => block.body(shown))}
    </div>
  </details>`;
}

function foot({ panel, item, ref }: Inspected): TemplateResult | typeof nothing {
  const several = panel === 'several';
  // A transition's `item` is the clip before it, so testing `item` alone would offer buttons that
  // act on that clip.
  if (!several && (!item || ref?.kind === 'tr')) return nothing;
  // The handlers are wrapped so that the click event isn't passed on: `vDeleteSel` takes a flag,
  // and an event in its place would count as true.
  return html`<div class="vpfoot">
    ${several ? nothing : html`<button class="btn" @click=${() => vSplit()}>Split</button>`}
    <button class="btn" @click=${() => vDuplicateSel()}>Duplicate</button>
    <button class="btn danger" @click=${() => vDeleteSel()}>Delete</button>
    ${
      several
        ? html`<button class="btn danger" @click=${() => vDeleteSel(true)}>Delete and close gap</button>`
        : nothing
    }
  </div>`;
}

function inspectorView(shown: Inspected): TemplateResult {
  // A panel without a row in the table gets an empty title instead of an error.
  const { title, note } = inspectorPanels.find(shown.panel)?.head(shown) ?? { title: '' };
  const sections = inspectorSections
    .rows()
    .filter((section) => section.panels.includes(shown.panel) && (section.shown?.(shown) ?? true));
  const loose = blocksOf(null, shown);
  // `repeat` matches sections by name, so one that the old and the new panel both have keeps its
  // element when the selection changes.
  return html`<div class="vphead">
      ${shown.media?.thumb ? html`<img src=${shown.media.thumb} alt="">` : nothing}
      <div><h3>${title}</h3>${note ? html`<small title=${note}>${note}</small>` : nothing}</div>
      ${sheetEnd()}
    </div>
    ${loose.length > 0 ? html`<div class="vsecb rows">${loose.map((block) => block.body(shown))}</div>` : nothing}
    ${repeat(sections, secOf, (section) => sectionView(section, shown))}
    ${foot(shown)}`;
}

/** Position, size and rotation follow the playhead and the handles in the picture; nothing else is touched. */
function showPlace({ item, local }: Inspected): void {
  // Sets the controls directly instead of drawing the template, so a focused field stays as it is.
  // Controls are found by id, `vp_xf.x` and its read-out `vp_xf.x-o` for example, and those not in
  // the page are skipped.
  const xf = xfAt(item as TimelineClip | TextItem, local);
  for (const { prop, text } of MOVED) {
    const slider = document.getElementById(`vp_xf.${prop}`);
    const readOut = document.getElementById(`vp_xf.${prop}-o`);
    if (slider instanceof HTMLInputElement) slider.value = String(xf[prop]);
    if (readOut instanceof HTMLOutputElement) readOut.value = text(xf[prop]);
  }
}

/** How far each panel was scrolled when another one took its place. */
const scrolled = new Map<string, number>();
/**
 * Name of the panel that was drawn last, which tells a change of panel from a redraw of the same
 * one.
 */
let drawn = '';
let drawing = false;

function draw(shown: Inspected, panel: HTMLElement): void {
  // A field that is taken away while it has the focus ends its step, and asks for the panel once more.
  if (drawing) return;
  const isOther = shown.panel !== drawn;
  // Must be read before rendering, while the old content still gives the panel its height.
  if (isOther) scrolled.set(drawn, panel.scrollTop);
  drawing = true;
  try {
    render(inspectorView(shown), panel);
  } finally {
    // Reset even when rendering fails, or no later call would draw anything.
    drawing = false;
  }
  // Set after rendering, when the new content is there to scroll. A panel shown for the first time
  // starts at the top.
  if (isOther) panel.scrollTop = scrolled.get(shown.panel) ?? 0;
  drawn = shown.panel;
}

/**
 * Either updates the place sliders, draws the whole panel, or does nothing. While the user types
 * and `keepWhileFocused` is set, the panel isn't drawn, as that could disturb the field.
 * `valuesOnly` is a wish: for an item without a place the panel is still drawn in full.
 */
export function showInspector(keepWhileFocused = false, valuesOnly = false): void {
  // Commands are also tested without the editor's page.
  const panel = document.getElementById('vProps');
  if (!panel) return;
  const focused = document.activeElement;
  const typing = keepWhileFocused && panel.contains(focused) && isTyping(focused);
  const shown = inspected();
  // Sounds have no place in the picture, and a transition's item is only the clip before it.
  const canMove = shown.item && shown.ref?.kind !== 'tr' && shown.ref?.kind !== 'audio';
  if (canMove && (valuesOnly || typing)) showPlace(shown);
  else if (!typing) draw(shown, panel);
}
