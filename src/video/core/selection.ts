/** What is selected: one primary item, which the inspector shows, and any number of others. */
import { findItem, ITEM_KINDS, itemLength, itemStart, itemsOf, refKey, vFind } from './items';
import { drawVideoView, placeGizmo, renderInspector, renderTimeline } from './operations';
import type { AnyItem, ItemId, ItemKind, ItemRef } from './types';
import { VX } from './vx';

export type ItemOnlyRef = ItemRef & { readonly kind: ItemKind };

const isItem = (ref: ItemRef | null): ref is ItemOnlyRef => ref !== null && ref.kind !== 'tr';

/** Every selected item that still exists, the primary one first. Transitions don't count. */
export function selAll(): ItemOnlyRef[] {
  const seen = new Set<string>();
  return [VX.sel, ...VX.msel].filter(isItem).filter((ref) => {
    if (seen.has(refKey(ref)) || !vFind(ref)) return false;
    seen.add(refKey(ref));
    return true;
  });
}

export function isSelected(kind: ItemKind, id: ItemId): boolean {
  const same = (ref: ItemRef | null) => ref?.kind === kind && ref.id === id;
  return (same(VX.sel) || VX.msel.some(same)) && findItem(kind, id) !== null;
}

/** Makes it the only selection. */
export function vSelect(ref: ItemRef | null): void {
  choose(ref, []);
}

/** Adds an item to the selection or takes it out. */
export function vToggleSel(ref: ItemRef): void {
  const same = (other: ItemRef) => refKey(other) === refKey(ref);
  if (VX.sel && same(VX.sel)) choose(VX.msel.at(-1) ?? null, VX.msel.slice(0, -1));
  else if (VX.msel.some(same))
    choose(
      VX.sel,
      VX.msel.filter((other) => !same(other)),
    );
  else choose(ref, isItem(VX.sel) ? [...VX.msel, VX.sel] : VX.msel);
}

/** The last one becomes the primary. */
export function vSetSel(refs: readonly ItemRef[]): void {
  choose(refs.at(-1) ?? null, refs.slice(0, -1));
}

export function selectEverything(): void {
  vSetSel(ITEM_KINDS.flatMap((kind) => itemsOf(kind).map(({ id }) => ({ kind, id }))));
}

function choose(primary: ItemRef | null, others: ItemRef[]): void {
  VX.sel = primary;
  VX.msel = others;
  renderTimeline();
  renderInspector();
  placeGizmo();
  drawVideoView();
}

export interface GizmoTarget {
  it: AnyItem;
  kind: 'v1' | 'ovl' | 'text';
  /** Seconds from the item's start to the playhead. */
  local: number;
}

/** The selected item if it can be moved in the picture: it has one, and the playhead is over it. */
export function gizmoTarget(): GizmoTarget | null {
  const ref = VX.sel;
  if (!isItem(ref) || ref.kind === 'audio') return null;
  const it = vFind(ref);
  if (!it) return null;
  const local = VX.time - itemStart(ref.kind, it);
  return local >= 0 && local <= itemLength(ref.kind, it) ? { it, kind: ref.kind, local } : null;
}
