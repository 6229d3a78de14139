/** Where items lie on the timeline, and what their boxes show. */
import { itemLength, itemsOf, refKey } from '../items';
import { itemDur, transitionOverlap, v1Starts } from '../time';
import type { ItemKind, ItemOf } from '../types';
import { VX } from '../vx';
import type { Lane } from './lanes';

export interface Box<K extends ItemKind = ItemKind> {
  readonly item: ItemOf[K];
  /** Seconds on the timeline. */
  readonly from: number;
  readonly to: number;
  /** The item's own time at the left edge of its box. */
  readonly offset: number;
}

/** Two main-track clips meet in the middle of their transition. */
export function mainBoxes(): Box<'v1'>[] {
  const starts = v1Starts();
  let before = 0;
  return VX.v1.map((item, i) => {
    const offset = before / 2;
    const after = transitionOverlap(i);
    before = after;
    return { item, from: starts[i] + offset, to: starts[i] + itemDur(item) - after / 2, offset };
  });
}

export function boxesOf({ kind, lane }: Lane): Box[] {
  if (kind === 'v1') return mainBoxes();
  return itemsOf(kind)
    .filter((item) => item.lane === lane)
    .map((item) => ({ item, from: item.start, to: item.start + itemLength(kind, item), offset: 0 }));
}

/** The selection as `refKey`s, without a look at whether each item still exists: only those that do are drawn. */
export function markedKeys(): ReadonlySet<string> {
  const keys = new Set(VX.msel.map(refKey));
  if (VX.sel) keys.add(refKey(VX.sel));
  return keys;
}
