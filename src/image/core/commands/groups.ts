/** Layers with the same group id belong together. There is no record of a group, and none lies inside another. */
import { hintText, showToast } from '../../../shell';
import { DEFAULT_ADJ } from '../content/photo';
import { addLayer, selectedLayers } from '../document';
import { editDesign } from '../history/undo';
import { newId } from '../ids';
import { IM } from '../state';
import { typeOf } from '../tables/layer-types';
import type { DesignLayer, LayerId, PhotoAdjust } from '../types';
import { selectLayers } from './layers';

export function groupLayers(id: string | null | undefined): DesignLayer[] {
  return id ? (IM.doc?.layers.filter(({ group }) => group === id) ?? []) : [];
}

/** What is picked up with a layer: its whole group, unless that is being edited layer by layer. */
export function withGroup(layer: DesignLayer): LayerId[] {
  const whole = layer.group && layer.group !== IM.inGroup ? groupLayers(layer.group) : [layer];
  return whole.map(({ id }) => id);
}

/** The group that is selected, when it and nothing else is. */
export function selectedGroup(): string | null {
  const first = IM.doc?.layers.find(({ id }) => id === IM.sel[0])?.group;
  const members = groupLayers(first);
  const isWhole = members.length > 1 && members.length === IM.sel.length;
  return isWhole && members.every(({ id }) => IM.sel.includes(id)) ? first! : null;
}

export function selectGroup(id: string): void {
  IM.inGroup = null;
  selectLayers(groupLayers(id).map((layer) => layer.id));
}

/** The selected layers become one block in the stack, whose top is where the topmost of them was. */
export function imGroup(): void {
  const isMember = (layer: DesignLayer) => !typeOf(layer)?.untouchable && IM.sel.includes(layer.id);
  if (selectedLayers().filter(isMember).length < 2) {
    showToast(hintText('Select two or more layers to group. Hold Shift to pick several.'));
    return;
  }
  editDesign((doc) => {
    const members = doc.layers.filter(isMember);
    const above = doc.layers.slice(doc.layers.indexOf(members.at(-1)!) + 1);
    const below = doc.layers.filter((layer) => !isMember(layer) && !above.includes(layer));
    const group = newId('g');
    for (const layer of members) layer.group = group;
    doc.layers = [...below, ...members, ...above];
    IM.sel = members.map(({ id }) => id);
    IM.inGroup = null;
  });
  showToast(hintText('Grouped. Double-click to edit one layer inside it.'));
}

export function imUngroup(): void {
  const groups = new Set(selectedLayers().flatMap(({ group }) => group ?? []));
  if (groups.size === 0) return;
  editDesign((doc) => {
    for (const layer of doc.layers) if (layer.group && groups.has(layer.group)) delete layer.group;
    IM.inGroup = null;
  });
}

/** A layer that changes the colours of all that lies below it, right above the selected one or its group, or on top. */
export function imAddAdjust(adj: PhotoAdjust = {}): void {
  const [selected] = selectedLayers();
  const isAdded = editDesign((doc) => {
    const below = groupLayers(selected?.group).at(-1) ?? selected;
    const at = below ? doc.layers.indexOf(below) : -1;
    const { w, h } = doc;
    const added = addLayer({ type: 'adjust', x: 0, y: 0, w, h, adj: { ...DEFAULT_ADJ, ...adj } });
    if (at >= 0) doc.layers.splice(at + 1, 0, doc.layers.pop()!);
    IM.sel = [added.id];
  });
  if (isAdded) showToast('This changes everything below it. Paint on its mask to limit it to one area.');
}
