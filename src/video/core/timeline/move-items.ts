/** Dragging items to another time, lane or place on the main track. */
import { itemLength, itemStart, linkedSounds, vFind } from '../items';
import type { TimelineGesture } from '../operations';
import { type ItemOnlyRef, selAll } from '../selection';
import { itemDur, v1Starts } from '../time';
import type { AnyItem, ItemKind, MainClip, OverlayClip, SoundItem, TextItem } from '../types';
import { VX } from '../vx';
import { changeOnMove } from './change';
import { held } from './held';
import { rowAt } from './place';
import { snapPoints, snapTo } from './snap';

type Free = OverlayClip | TextItem | SoundItem;

/** Pixels before a press becomes a drag. */
const SLACK = 3;
const GROUP_SLACK = 4;

const isLinked = (item: AnyItem) => 'link' in item && item.link !== undefined;

/** The items themselves, and the sounds that go with them. */
function withSounds(items: readonly AnyItem[]): AnyItem[] {
  const sounds = items.flatMap((item) => ('fit' in item ? linkedSounds(item) : []));
  return [...items, ...sounds];
}

/** To another place on the main track. Nothing else moves before the release. */
function reorder(clip: MainClip, event: PointerEvent): TimelineGesture {
  const starts = v1Starts();
  const from = VX.v1.indexOf(clip);
  const middle = starts[from] + itemDur(clip) / 2;
  const others = VX.v1
    .map((other, i) => ({ start: starts[i], middle: starts[i] + itemDur(other) / 2 }))
    .filter((_, i) => i !== from);
  const end = VX.v1.length > 0 ? starts[starts.length - 1] + itemDur(VX.v1[VX.v1.length - 1]) : 0;
  let to = from;
  return changeOnMove(event, SLACK, {
    move(seconds) {
      to = others.filter((other) => other.middle < middle + seconds).length;
      const before = to === from ? starts[from] : (others[to]?.start ?? end);
      held.lifted = { id: clip.id, by: seconds * VX.pps, before };
    },
    end() {
      if (to === from) return;
      VX.v1.splice(from, 1);
      VX.v1.splice(to, 0, clip);
    },
    close() {
      held.lifted = null;
    },
  });
}

function moveOne(kind: 'ovl' | 'text' | 'audio', item: Free, event: PointerEvent): TimelineGesture {
  const { start } = item;
  const length = itemLength(kind, item);
  const points = snapPoints(withSounds([item]));
  // A linked sound goes where its clip goes; only its lane is free.
  const inTime = !isLinked(item);
  const laneUnder = (now: PointerEvent) => {
    const row = rowAt(now);
    return row?.kind === kind ? row.lane : item.lane;
  };
  return changeOnMove(event, SLACK, {
    left: (now) => laneUnder(now) !== item.lane,
    move(seconds, now) {
      if (inTime) {
        item.start = seconds === 0 ? start : Math.max(0, snapTo(points, start + seconds, now.altKey, length));
      }
      item.lane = laneUnder(now);
    },
  });
}

export function moveItem(kind: ItemKind, item: AnyItem, event: PointerEvent): TimelineGesture {
  return kind === 'v1' ? reorder(item as MainClip, event) : moveOne(kind, item as Free, event);
}

/**
 * All selected items by the same time, on their lanes. Main-track clips keep their places, and linked sounds follow
 * their clips; none when nothing else is selected.
 */
export function moveGroup(pressed: ItemOnlyRef, event: PointerEvent): TimelineGesture | null {
  const items = selAll().flatMap((ref) => {
    const item = vFind(ref);
    return item && ref.kind !== 'v1' && !isLinked(item)
      ? [{ item: item as Free, start: (item as Free).start }]
      : [];
  });
  const item = vFind(pressed);
  if (items.length === 0 || !item) return null;
  const start = itemStart(pressed.kind, item);
  const length = itemLength(pressed.kind, item);
  const earliest = Math.min(...items.map((moved) => moved.start));
  const points = snapPoints(withSounds(items.map((moved) => moved.item)));
  return changeOnMove(event, GROUP_SLACK, {
    move(seconds, now) {
      const wished = start + Math.max(seconds, -earliest);
      const by = Math.max(snapTo(points, wished, now.altKey, length) - start, -earliest);
      for (const moved of items) moved.item.start = moved.start + by;
    },
  });
}
