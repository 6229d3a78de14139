/** The tab "Layers": what lies on the page, topmost first. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { counted, hintText, icon, promptText } from '../../../shell';
import { groupLayers, imAddAdjust, imGroup, imUngroup, selectedGroup, selectGroup } from '../commands/groups';
import { moveLayersAbove, selectLayers } from '../commands/layers';
import { layerById } from '../document';
import { editDesign } from '../history/undo';
import { IM } from '../state';
import { typeOf } from '../tables/layer-types';
import type { LeftSection } from '../tables/panels';
import type { DesignLayer, LayerId } from '../types';

/** The rows that are dragged. */
let dragged: readonly LayerId[] = [];

/** Only the foot of a row stands for the place below it, so that a drop on a row always means above it. */
const FOOT = 0.7;

/**
 * On a row 40 high, a pointer more than 28 from its top means below.
 */
function sideOf(event: DragEvent): 'above' | 'below' {
  const { top, height } = (event.currentTarget as HTMLElement).getBoundingClientRect();
  return event.clientY - top > FOOT * height ? 'below' : 'above';
}

/**
 * The ids travel in `dragged`, not in the data of the event. Data is set all the same because some
 * browsers start no drag without it.
 */
function startDrag(event: DragEvent, ids: readonly LayerId[]): void {
  dragged = ids;
  event.dataTransfer!.effectAllowed = 'move';
  event.dataTransfer!.setData('text/plain', '');
}

function dragOver(event: DragEvent): void {
  // Drags that did not begin in this list, such as files from outside, are left alone. For the
  // list's own, `preventDefault` is needed, or the browser would not allow a drop here.
  if (dragged.length === 0) return;
  event.preventDefault();
  (event.currentTarget as HTMLElement).dataset['drop'] = sideOf(event);
}

function endOver({ currentTarget }: Event): void {
  delete (currentTarget as HTMLElement).dataset['drop'];
}

/**
 * The side is measured again from the drop itself, so it does not depend on the mark that
 * `endOver` has just removed.
 */
function drop(event: DragEvent, onto: LayerId): void {
  if (dragged.length === 0) return;
  event.preventDefault();
  endOver(event);
  moveLayersAbove(dragged, onto, sideOf(event) === 'below');
  dragged = [];
}

/**
 * Also runs when a drag is given up or ends elsewhere. Ids left behind would make the rows accept
 * the next foreign drag.
 */
function endDrag(): void {
  dragged = [];
}

/** Fingers have no Shift: for them the sign before the name does the same. */
function press({ id, group }: DesignLayer, { shiftKey, target }: MouseEvent): void {
  const isMore = shiftKey || (target as Element).closest('.imsign') !== null;
  // Adds the row to the selection or takes it out: with a and b selected, pressing b leaves a,
  // pressing c gives a, b, c.
  if (isMore) selectLayers(IM.sel.includes(id) ? IM.sel.filter((one) => one !== id) : [...IM.sel, id]);
  else {
    // Pressing a row outside the group that was entered leaves that group. This comes before the
    // selection, so that `selectLayers` already finds the new state.
    if (group !== IM.inGroup) IM.inGroup = null;
    selectLayers([id]);
  }
}

async function rename({ id, name }: DesignLayer): Promise<void> {
  const answer = await promptText('Rename layer', name);
  // Looked up again, as the layer may have been deleted or replaced while the question was open.
  // An empty, cancelled or unchanged answer ends here and makes no undo step.
  const layer = layerById(id);
  if (!answer || !layer || answer === layer.name) return;
  editDesign(() => {
    layer.name = answer;
  });
}

/** The button must not select the row, too. */
const toggle = (layer: DesignLayer, flag: 'hidden' | 'locked') => (event: Event) => {
  event.stopPropagation();
  editDesign(() => {
    layer[flag] = !layer[flag];
  });
};

/**
 * Dragging a selected row takes the whole selection along; any other row goes alone and is not
 * selected by it. The sign and the name have no click handler: their clicks rise to the row, where
 * `press` tells them apart.
 */
function row(layer: DesignLayer): TemplateResult {
  const { id, name, hidden, locked, group } = layer;
  const isOn = IM.sel.includes(id);
  const [show, lock] = [hidden ? 'Show' : 'Hide', locked ? 'Unlock' : 'Lock'];
  return html`<div class="imlrow ${isOn ? 'on' : ''} ${group ? 'ingroup' : ''} ${hidden ? 'off' : ''}" data-id=${id}
    draggable="true" @click=${(event: MouseEvent) => press(layer, event)}
    @dragstart=${(event: DragEvent) => startDrag(event, isOn ? IM.sel : [id])} @dragend=${endDrag}
    @dragover=${dragOver} @dragleave=${endOver} @drop=${(event: DragEvent) => drop(event, id)}>
    <button class="btn ghost icon" data-act="eye" title=${show} aria-label="${show} ${name}"
      @click=${toggle(layer, 'hidden')}>${icon(hidden ? 'eyeoff' : 'eye')}</button>
    <button class="imsign" title="Select more than one" aria-label="Select ${name}, too" aria-pressed=${isOn}>${typeOf(layer)?.sign ?? '▣'}</button>
    <button class="imlname" aria-pressed=${isOn} title=${name} @dblclick=${() => rename(layer)}>${name || 'Layer'}</button>
    <button class="btn ghost icon ${locked ? '' : 'open'}" data-act="lock" title=${lock} aria-label="${lock} ${name}"
      @click=${toggle(layer, 'locked')}>${icon(locked ? 'lock' : 'unlock')}</button>
  </div>`;
}

/**
 * Dragging the heading takes all ids from `groupLayers` along. It has no drop handlers, so layers
 * can be dropped on rows only.
 */
function groupHead(id: string): TemplateResult {
  const members = groupLayers(id);
  const ids = members.map((layer) => layer.id);
  const isOn = selectedGroup() === id;
  return html`<button class="imlrow imlgroup ${isOn ? 'on' : ''}" data-group=${id} aria-pressed=${isOn} draggable="true"
    @click=${() => selectGroup(id)} @dragstart=${(event: DragEvent) => startDrag(event, ids)} @dragend=${endDrag}>
    <b>▾ Group</b><small>${counted(members.length, 'layer')}</small></button>`;
}

/** Rows of one group that lie together stand below a heading. */
function list(): TemplateResult {
  // Layers are stored from the bottom up. `toReversed` makes a copy, so the order in the document
  // stays untouched.
  const layers = IM.doc?.layers.toReversed() ?? [];
  if (layers.length === 0) return html`<p class="note">No layers yet.</p>`;
  // Keyed by id, so that a row keeps its element when the order changes. A heading appears where
  // the group differs from that of the row before: g, g, none, g gives two headings for g.
  return html`<div class="imlist">${repeat(
    layers,
    ({ id }) => id,
    (layer, i) =>
      html`${layer.group && layers[i - 1]?.group !== layer.group ? groupHead(layer.group) : nothing}${row(layer)}`,
  )}</div>
  <p class="note">${hintText('Drag layers to change the order. Double-click a name to rename it.')}</p>`;
}

/**
 * `imAddAdjust` is wrapped so that it does not get the click event as its argument.
 */
const groupBar = () => html`<div class="btnrow imgroups">
  <button class="btn" title="Group the selected layers (Ctrl+G)" @click=${imGroup}>Group</button>
  <button class="btn" title="Ungroup (Ctrl+Shift+G)" @click=${imUngroup}>Ungroup</button>
  <button class="btn" title="Add an adjustment layer" @click=${() => imAddAdjust()}>+ Adjustment</button></div>`;

export const LAYERS: readonly LeftSection[] = [
  { id: 'groups', tab: 'layers', order: 100, body: groupBar },
  { id: 'layers', tab: 'layers', order: 200, body: list },
];
