/** What the inspector shows now. */
import { clamp } from '../../../shell';
import { editMainTrack } from '../edit/follow-clips';
import { itemLength, itemStart, mediaOf, vFind } from '../items';
import { selAll } from '../selection';
import { type Inspected, inspectorPanels } from '../tables';
import type { AnyItem, ItemRef, TimelineClip } from '../types';
import { VX } from '../vx';

/** Seconds from an item's start to the playhead, which may stand before the item or behind it. */
export function playheadIn(ref: ItemRef, item: AnyItem): number {
  return VX.time - itemStart(ref.kind === 'tr' ? 'v1' : ref.kind, item);
}

/** Always asked anew: undo replaces every item. */
export function inspected(): Inspected {
  const ref = selAll().length > 1 ? null : VX.sel;
  const item = vFind(ref);
  const shown = {
    ref: item && ref,
    item,
    media: item ? mediaOf(item) : undefined,
    // Keyframes belong inside the item, wherever the playhead is.
    local: ref && item ? clamp(playheadIn(ref, item), 0, lengthOf(ref, item)) : 0,
  };
  const panel = inspectorPanels.rows().find((row) => row.suits(shown))?.id ?? '';
  return { ...shown, panel };
}

export function lengthOf(ref: ItemRef, item: AnyItem): number {
  return itemLength(ref.kind === 'tr' ? 'v1' : ref.kind, item);
}

/** The selected clip or adjustment layer. */
export function inspectedClip(): TimelineClip | null {
  const { item } = inspected();
  return item && 'fx' in item ? item : null;
}

/** Changes the selected clip; false, and no step, when there is none. */
export function editClip(change: (clip: TimelineClip) => unknown): boolean {
  const clip = inspectedClip();
  return clip !== null && editMainTrack(() => change(clip));
}
