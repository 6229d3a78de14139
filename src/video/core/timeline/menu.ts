/** The menus under the right mouse button. */
import { type ContextMenuItem, showContextMenu } from '../../../shell';
import { removeMarker, vRenameMarker } from '../edit/markers';
import { vCloseGap } from '../edit/remove';
import { mediaOf } from '../items';
import { isSelected, selAll, selectEverything, vSelect } from '../selection';
import { itemMenu, menuItems } from '../tables';
import { VX } from '../vx';
import { type FoundItem, itemUnder } from './item-under';
import { pointerX, rowAt } from './place';

/**
 * `at` is the marker's index in `VX.markers`, which the ruler writes into `data-mk`.
 */
function markerMenu(at: number): ContextMenuItem[] {
  return [
    ['text', 'Rename marker…', '', () => vRenameMarker(at), true],
    ['del', 'Remove marker', '', () => removeMarker(at), true],
  ];
}

/**
 * Empty over the ruler, below the last lane and on the main track; no menu opens then.
 */
function laneMenu(event: MouseEvent): ContextMenuItem[] {
  const row = rowAt(event);
  if (!row || row.kind === 'v1') return [];
  const { kind, lane } = row;
  const t = pointerX(event) / VX.pps;
  return [
    ['fx_silence', 'Close gap', '', () => vCloseGap(kind, lane, t), true],
    ['all', 'Select everything', 'Ctrl+A', selectEverything, true],
  ];
}

function itemRows(found: FoundItem): ContextMenuItem[] {
  const { kind, id, item } = found;
  // Has to come before `selAll()` is counted, as many rows act on the selection. An item that is
  // already part of a group leaves the group selected.
  if (!isSelected(kind, id)) vSelect({ kind, id });
  const media = mediaOf(item);
  return menuItems(itemMenu, { kind, item, n: selAll().length, ...(media ? { media } : {}) });
}

export function openTimelineMenu(event: MouseEvent): void {
  // Comes first, so that the browser's own menu stays away even where there are no rows to show.
  event.preventDefault();
  // Enter on a marker leads here too, through the event that `openMarkerMenu` sends.
  const marker = (event.target as Element).closest<HTMLElement>('.vmk');
  const found = itemUnder(event.target);
  const rows = marker ? markerMenu(Number(marker.dataset['mk'])) : found ? itemRows(found) : laneMenu(event);
  if (rows.length > 0) showContextMenu(rows, event.clientX, event.clientY);
}
