/** The panels at both sides, put together from what the rooms have added. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { byId, enhanceSliders, icon, query } from '../../../shell';
import { selectedLayers } from '../document';
import { renderLeftPanel, renderRightPanel } from '../operations';
import { IM } from '../state';
import { leftSections, leftTabs, type RightSection, rightSections, type Shown } from '../tables/panels';
import { designTools } from '../tables/tools';

/** On narrow windows the panels are closed until they are asked for, one at a time. */
function openOnly(panel: 'imLeft' | 'imRight', isOpen: boolean): void {
  for (const id of ['imLeft', 'imRight']) byId(id).classList.toggle('open', id === panel && isOpen);
}

const isOpen = (panel: string) => byId(panel).classList.contains('open');

/** Opens a tab; on narrow windows its panel closes when the tab is pressed again. */
export function showPanel(tab: string): void {
  openOnly('imLeft', IM.panel !== tab || !isOpen('imLeft'));
  const isOther = IM.panel !== tab;
  IM.panel = tab;
  renderLeftPanel();
  if (isOther) byId('imLeft').scrollTop = 0;
}

/** Where the tabs' panel lies over the page, a press on the page closes it, and so does what is added from it. */
export function uncoverPage(): void {
  if (getComputedStyle(byId('imLeft')).position === 'absolute') openOnly('imLeft', false);
}

/** Where there is no room for the properties beside the page, a button behind the tabs opens them. */
export function openProperties(isWanted: boolean): void {
  openOnly('imRight', isWanted);
  renderRightPanel();
  renderLeftPanel();
}

/** For layers that are made from words: a double-click leads to where those are typed. */
export function typeInProperties(field: string): void {
  openProperties(true);
  query(`#${field}`)?.focus();
}

let kindOfProperties = '';
let kindSeen = '';

/** The place where somebody was in the properties stays only for the same kind of thing. */
function showFromBeginning(): void {
  const right = byId('imRight');
  // A closed panel can't be scrolled.
  if (kindOfProperties === kindSeen || right.clientHeight === 0) return;
  right.scrollTop = 0;
  kindSeen = kindOfProperties;
}

/** For hints that point to the properties. */
export const whereProperties = () =>
  byId('imRight').getBoundingClientRect().left > innerWidth / 2 ? 'on the right' : 'below';

/**
 * Taking away a field that somebody types in ends that edit, which asks for the panels again in the middle of drawing
 * them: they are drawn once more afterwards.
 */
function oneAtATime(draw: () => void): () => void {
  let isDrawing = false;
  let isDue = false;
  return () => {
    isDue = true;
    if (isDrawing) return;
    isDrawing = true;
    try {
      while (isDue) {
        isDue = false;
        draw();
      }
    } finally {
      isDrawing = false;
    }
  };
}

export const drawLeftPanel = oneAtATime(() => {
  const tabs = leftTabs.rows().map(
    ({ id, icon: name, label }) =>
      html`<button role="tab" data-p=${id} aria-selected=${IM.panel === id} aria-controls="imLeft"
        @click=${() => showPanel(id)}>${icon(name)}${label}</button>`,
  );
  render(
    html`${tabs}<button id="imProps" aria-expanded=${isOpen('imRight')} aria-controls="imRight"
      @click=${() => openProperties(!isOpen('imRight'))}>${icon('fx_eq')}Edit</button>`,
    byId('imTabs'),
  );
  const sections = leftSections.rows().filter(({ tab, shown }) => tab === IM.panel && shown?.() !== false);
  const left = byId('imLeft');
  left.ariaLabel = leftTabs.find(IM.panel)?.label ?? null;
  render(
    repeat(
      sections,
      ({ id }) => id,
      ({ id, title, body }) =>
        html`<section data-sec=${id}>${title ? html`<h4>${title}</h4>` : nothing}${body()}</section>`,
    ),
    left,
  );
  enhanceSliders(left);
});

/** Which sections the user has opened or closed, for whatever is selected next. */
const unfolded = new Map<string, boolean>();

function noteFolding({ currentTarget }: Event): void {
  const { open, dataset } = currentTarget as HTMLDetailsElement;
  unfolded.set(dataset['sec']!, open);
}

function sectionBody(section: RightSection, shown: Shown): TemplateResult {
  const { id, title, folded } = section;
  const text = typeof title === 'function' ? title(shown) : title;
  if (folded) {
    return html`<details class="vsec" data-sec=${id} ?open=${unfolded.get(id) ?? folded === 'open'} @toggle=${noteFolding}><summary>${text}</summary>
      <div class="vsecb rows">${section.body(shown)}</div></details>`;
  }
  return html`<section class="rows" data-sec=${id}>${text ? html`<h3>${text}</h3>` : nothing}${section.body(shown)}</section>`;
}

function headingOf({ layer, layers }: Shown): string {
  if (layer) return layer.name || 'Layer';
  return layers.length > 0 ? `${layers.length} selected` : 'Page';
}

/** On phones, where they open below the page. */
const isSheet = () => getComputedStyle(byId('imRight')).gridRowStart === 'sheet';

/** What people open the sheet for isn't what all layers have. Of photos, it is the tools and the usual sliders. */
function ownFirst(sections: readonly RightSection[]): readonly RightSection[] {
  const at = sections.findIndex(({ makesWay }) => makesWay);
  const [own, next] = sections.slice(at + 1);
  if (at < 0 || !own || own.folded === true) return sections;
  const first = next?.folded === 'open' ? [own, next] : [own];
  return sections.toSpliced(at, first.length + 1, ...first, sections[at]!);
}

export const drawRightPanel = oneAtATime(() => {
  const { doc, tool } = IM;
  if (!doc) return;
  const layers = selectedLayers();
  const shown: Shown = { doc, tool, layers, layer: layers.length === 1 ? layers[0]! : null };
  const ofTool = designTools.find(tool)?.panel?.();
  const suiting = rightSections.rows().filter((section) => section.when(shown));
  const alone = suiting.find((section) => section.alone);
  const right = byId('imRight');
  const ordered = isSheet() ? ownFirst(suiting) : suiting;
  const waiting = ordered === suiting ? undefined : ordered.find(({ makesWay }) => makesWay);
  const sections = alone ? [alone] : ordered;
  render(
    ofTool && !alone
      ? html`<section class="rows" data-sec="tool">${ofTool}</section>`
      : html`${alone ? nothing : html`<div class="phead"><h2>${headingOf(shown)}</h2>${waiting?.makesWay?.()}</div>`}${repeat(
          sections,
          ({ id }) => `${id} ${shown.layer?.id}`,
          (section) => sectionBody(section, shown),
        )}`,
    right,
  );
  enhanceSliders(right);
  kindOfProperties = alone?.id ?? (ofTool ? tool : (shown.layer?.type ?? `${layers.length}`));
  showFromBeginning();
});
