/** Layers with the same group id belong together. There is no record of a group, and none lies inside another. */
import { IM } from '../state';
import type { DesignLayer, LayerId } from '../types';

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
