/** The Colour page: the picture with a clip's nodes, scopes, wheels and curves around it. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { byId, optionsHtml, query, showToast } from '../../../shell';
import {
  closePage,
  fitPreview,
  gizmoTarget,
  isPageOpen,
  listenToControls,
  mediaOf,
  redrawSoon,
  renderInspector,
  type TimelineClip,
  VX,
  vPause,
  vSelect,
} from '../../core';
import { hasOwnPicture, selectedNodeIndex } from '../nodes';
import { toggleCompare } from './compare';
import { curvesTab } from './curves-tab';
import { armPicker, keyTab } from './key-tab';
import { nodesPanel } from './node-graph';
import { primariesTab } from './primaries';
import { SCOPES, type Scope } from './scope-drawing';
import { drawColourScope } from './scopes';
import { COLOUR_PAGE, PAGE } from './state';
import { grabStill, stillsTab } from './stills';
import { clipStrip } from './strip';
import { applyToAll, colourClip, copyThisGrade, pasteGrade, resetGrade, shots, showClip } from './target';
import { drawWindowOverlay } from './window-handles';
import { windowTab } from './window-tab';

/** The one that it begins with comes first. */
const [wave, parade, ...otherScopes] = SCOPES;
/**
 * The swap goes by position in SCOPES, so another order in that list would put a different scope
 * on top of this menu.
 */
const PAGE_SCOPES = [parade, wave, ...otherScopes];

/**
 * The ids are the values that COLOUR_PAGE.tab may hold. They also form the keys of TAB_BODIES, so
 * a tab added here without a body there does not compile.
 */
const TABS = [
  ['prim', 'Primaries'],
  ['curves', 'Curves'],
  ['qual', 'Qualifier'],
  ['win', 'Window'],
  ['stills', 'Gallery'],
] as const;

const TAB_BODIES: Readonly<Record<(typeof TABS)[number][0], (clip: TimelineClip) => TemplateResult>> = {
  prim: primariesTab,
  curves: curvesTab,
  qual: keyTab,
  win: windowTab,
  stills: stillsTab,
};

export const closeColourPage = () => closePage(PAGE);

export function toggleBypass(): void {
  COLOUR_PAGE.bypass = !COLOUR_PAGE.bypass;
  renderInspector();
  redrawSoon();
}

/**
 * The picker is disarmed as well, or the next press on the picture would still choose a colour
 * while the controls for it are out of sight.
 */
function chooseTab(tab: (typeof TABS)[number][0]): void {
  COLOUR_PAGE.tab = tab;
  if (COLOUR_PAGE.pick) armPicker(false);
  renderInspector();
}

function head(clip: TimelineClip | null): TemplateResult {
  // Index 0 is the clip's own grade and shows as node 1, so the first entry of `clip.nodes` has
  // index 1 and shows as node 2.
  const name = clip
    ? `${mediaOf(clip)?.name ?? 'Clip'} · node ${selectedNodeIndex(clip) + 1}`
    : 'No clip selected';
  const { bypass } = COLOUR_PAGE;
  // Compare is called through a function of its own, since toggleCompare takes an optional value
  // and would otherwise receive the click event as that value.
  return html`<header class="pane cphead">
    <h2>Colour</h2><span class="meta" id="cpName">${name}</span><span class="grow"></span>
    <button class="btn" id="cpCompare" title="Compare with the ungraded picture or a still (W)" aria-pressed=${String(Boolean(VX.compare))}
      @click=${() => toggleCompare()}>Compare</button>
    <button class="btn" title="Keep this frame and its grade in the gallery" ?disabled=${!clip} @click=${grabStill}>Grab still</button>
    <button class="btn" title="See the picture without any grading (Shift+D)" aria-pressed=${String(bypass)} @click=${toggleBypass}>Bypass</button>
    <button class="btn primary" id="cpClose" @click=${closeColourPage}>Back to edit</button>
  </header>`;
}

function scopePanel(): TemplateResult {
  // Drawn by force, since the limit of one drawing in 90 milliseconds could put off the scope just
  // chosen.
  const choose = (event: Event) => {
    COLOUR_PAGE.scope = (event.target as HTMLSelectElement).value as Scope;
    drawColourScope(true);
  };
  // The canvas size is fixed text in the template, which lit-html does not write again on later
  // renders, so the height that drawColourScope sets stays.
  return html`<section class="pane cpscopes" aria-label="Scopes">
    <div class="phead"><h2>Scopes</h2><select aria-label="Scope" @change=${choose}>${optionsHtml(PAGE_SCOPES, COLOUR_PAGE.scope)}</select></div>
    <canvas id="cpScope" width="720" height="300" role="img" aria-label="Scope of the picture"></canvas>
  </section>`;
}

function tools(clip: TimelineClip | null): TemplateResult {
  const { tab } = COLOUR_PAGE;
  const button = (label: string, press: () => void) =>
    html`<button class="btn" ?disabled=${!clip} @click=${press}>${label}</button>`;
  return html`<section class="pane cptools" aria-label="Tools">
    <div class="phead"><div class="tabs" role="tablist">${TABS.map(
      ([id, label]) =>
        html`<button role="tab" aria-selected=${String(id === tab)} aria-controls="cpBody" @click=${() => chooseTab(id)}>${label}</button>`,
    )}</div><span class="grow"></span>
      <div class="cpgrade">${button('Copy grade', copyThisGrade)}${button('Paste grade', pasteGrade)}${button('Apply to all clips', applyToAll)}${button('Reset', resetGrade)}</div>
    </div>
    <div class="pbody cpbody" id="cpBody" role="tabpanel">${
      clip ? TAB_BODIES[tab](clip) : html`<p class="hint">Select a clip to correct its colours.</p>`
    }</div>
  </section>`;
}

/** Its own root, since it is drawn far more often than the view. */
export function drawColourPage(): void {
  const root = query('#cpRoot');
  if (!root) return;
  const clip = colourClip();
  render(
    html`${head(clip)}
      <section class="pane cpnodes" aria-label="Nodes">${nodesPanel(clip)}</section>
      ${scopePanel()}
      <nav class="pane cpstrip" aria-label="Clips">${clipStrip()}</nav>
      ${tools(clip)}`,
    root,
  );
  drawWindowOverlay();
}

export function enterColourPage(): void {
  const root = query('#cpRoot');
  if (!root || !isPageOpen(PAGE)) return;
  const overlay = VX.ovl.find(hasOwnPicture);
  const [first] = shots();
  if (!first && !overlay) {
    closeColourPage();
    showToast('Add some clips first.');
    return;
  }
  vPause();
  listenToControls(root);
  // Its controls would have the same names.
  render(nothing, byId('vProps'));
  // A selected clip that has a picture stays selected. Otherwise the first shot is taken, or the
  // overlay if the main track has none; the early return above leaves at least one of them.
  if (!colourClip()) vSelect(first ? { kind: 'v1', id: first.clip.id } : { kind: 'ovl', id: overlay!.id });
  // The style sheet has come with the page, and gives the picture another size.
  fitPreview();
  // Asked again, because the selection may just have changed. If gizmoTarget finds nothing, the
  // time goes to the middle of the clip: one that starts at 4 s and lasts 6 s is shown at 7 s.
  const clip = colourClip();
  if (clip && !gizmoTarget()) showClip(clip);
  drawColourPage();
  // Has to follow drawColourPage, whose render creates the scope's canvas on the first visit;
  // without that canvas nothing would be drawn.
  drawColourScope(true);
}

/**
 * Takes back what belongs to the open page: the armed picker, bypass, the view of a node, the
 * window overlay and the comparison. The tab, the scope, the stills and the copied grade stay for
 * the next visit.
 */
export function leaveColourPage(): void {
  if (COLOUR_PAGE.pick) armPicker(false);
  COLOUR_PAGE.bypass = false;
  VX.nodeShow = null;
  drawWindowOverlay(false);
  toggleCompare(false);
}
