/** Where items lie on the timeline, and what their boxes show. */
import { itemLength, itemsOf, refKey } from '../items';
import { itemDur, transitionOverlap, v1Starts } from '../time';
import type { AnyItem, ItemKind, ItemOf, VideoDocument } from '../types';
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
export function mainBoxes(project: VideoDocument = VX): Box<'v1'>[] {
  const starts = v1Starts(project);
  let before = 0;
  return project.v1.map((item, i) => {
    const offset = before / 2;
    const after = transitionOverlap(i, project);
    before = after;
    return { item, from: starts[i] + offset, to: starts[i] + itemDur(item) - after / 2, offset };
  });
}

export function laneBoxes<K extends 'ovl' | 'text' | 'audio'>(
  kind: K,
  lane: number,
  project: VideoDocument = VX,
): Box<K>[] {
  const boxes: Box<K>[] = [];
  for (const item of itemsOf(kind, project)) {
    if (item.lane !== lane) continue;
    boxes.push({ item, from: item.start, to: item.start + itemLength(kind, item as AnyItem), offset: 0 });
  }
  return boxes;
}

export function boxesOf({ kind, lane }: Lane): Box[] {
  return kind === 'v1' ? mainBoxes() : laneBoxes(kind, lane);
}

/** The selection as `refKey`s, without a look at whether each item still exists: only those that do are drawn. */
export function markedKeys(): ReadonlySet<string> {
  const keys = new Set(VX.msel.map(refKey));
  if (VX.sel) keys.add(refKey(VX.sel));
  return keys;
}
