/** What can be dragged can be pressed as well: keys for the item that has the focus. */
import { query, queryAll } from '../../../shell';
import { editMainTrack } from '../edit/follow-clips';
import { vDeleteSel } from '../edit/remove';
import { typeInText } from '../edit/type-in-text';
import { itemsOf } from '../items';
import { vSelect, vToggleSel } from '../selection';
import type { AnyItem, ItemKind, MainClip, SoundItem } from '../types';
import { frameRate, VX } from '../vx';
import { focusItem } from './focus';
import { itemUnder } from './item-under';

const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** One place further on the main track, one lane, or so many seconds; `false` when it can't go there. */
export function nudgeItem(kind: ItemKind, item: AnyItem, x: number, y: number, seconds: number): boolean {
  if (kind === 'v1') {
    const from = VX.v1.indexOf(item as MainClip);
    const to = from + x;
    if (x === 0 || to < 0 || to >= VX.v1.length) return false;
    VX.v1.splice(to, 0, ...VX.v1.splice(from, 1));
    return true;
  }
  const free = item as SoundItem;
  const { start, lane } = free;
  if (free.link === undefined) free.start = Math.max(0, start + x * seconds);
  // Overlay lanes count from below, the others from above.
  const next = lane + (kind === 'ovl' ? -y : y);
  const others = itemsOf(kind).filter((other) => other !== item) as SoundItem[];
  const highest = Math.max(lane, ...others.map((other) => other.lane + 1));
  free.lane = Math.min(highest, Math.max(0, next));
  return free.start !== start || free.lane !== lane;
}

/** Deletes what is selected. The item that takes the place of the one with the focus gets it, so that keys go on there. */
export function deleteByKey(close: boolean): void {
  const focused = document.activeElement?.closest<HTMLElement>('.vitem');
  const lane = focused?.closest('.vrow');
  const place = focused && lane ? queryAll('.vitem', lane).indexOf(focused) : 0;
  vDeleteSel(close);
  if (!focused || focused.isConnected) return;
  const left = lane?.isConnected ? queryAll('.vitem', lane) : [];
  const next = left[Math.min(place, left.length - 1)] ?? query('#vInner .vitem') ?? query('#vAdd');
  next?.focus({ preventScroll: true });
}

/** What the right mouse button opens at a marker. */
function openMarkerMenu(marker: Element): void {
  const { left, bottom } = marker.getBoundingClientRect();
  marker.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, clientX: left, clientY: bottom }));
}

/** Enter selects, and once more leads to where a text is typed; Alt and an arrow move by a frame, with Shift by a second. */
export function onItemKey(event: KeyboardEvent): void {
  const marker = event.target instanceof Element && event.target.closest('.vmk');
  if (marker && event.key === 'Enter') {
    event.preventDefault();
    openMarkerMenu(marker);
    return;
  }
  const found = itemUnder(event.target);
  const arrow = event.altKey ? ARROWS[event.key] : undefined;
  if (!found || !(arrow || event.key === 'Enter')) return;
  event.preventDefault();
  event.stopPropagation();
  const { kind, id, item } = found;
  const isChosen = VX.sel?.kind === kind && VX.sel.id === id && VX.msel.length === 0;
  if (arrow) {
    editMainTrack(() => nudgeItem(kind, item, ...arrow, event.shiftKey ? 1 : 1 / frameRate()));
  } else if (event.shiftKey) {
    vToggleSel({ kind, id });
  } else {
    vSelect({ kind, id });
  }
  focusItem(found);
  if (isChosen && kind === 'text' && !arrow && !event.shiftKey) typeInText('follows');
}
