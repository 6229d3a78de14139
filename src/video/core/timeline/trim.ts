/** Dragging an item's edges. */
import { clamp } from '../../../shell';
import { type EdgeSide, headCut, SourceEdge } from '../edit/edge';
import { isImageClip, linkedSounds } from '../items';
import type { TimelineGesture } from '../operations';
import { itemDur } from '../time';
import type { AnyItem, ItemKind, OverlayClip, SoundItem, TextItem, TimelineClip } from '../types';
import { changeOnMove } from './change';
import { snapPoints, snapTo } from './snap';

const SLACK = 3;
/** Timeline seconds that are always left: of main-track clips, of photos among them, of everything else. */
const SHORTEST_MAIN = 0.1;
const SHORTEST_PHOTO = 0.3;
const SHORTEST = 0.2;

/** What follows on the main track moves up or makes room. */
function trimMain(clip: TimelineClip, side: EdgeSide, event: PointerEvent): TimelineGesture {
  const edge = new SourceEdge(clip, side);
  const shortest = isImageClip(clip) ? SHORTEST_PHOTO : SHORTEST_MAIN;
  return changeOnMove(event, SLACK, {
    move: (seconds, now) => edge.grow(side === 'r' ? seconds : -seconds, shortest, now.altKey),
  });
}

function trimText(text: TextItem, side: EdgeSide, event: PointerEvent): TimelineGesture {
  const { start, dur } = text;
  const points = snapPoints(text);
  const cutHead = headCut(text);
  return changeOnMove(event, SLACK, {
    move(seconds, now) {
      if (side === 'r') {
        text.dur = Math.max(SHORTEST, snapTo(points, start + dur + seconds, now.altKey) - start);
      } else {
        // Cuts leave shorter ones, too, which may stand at the very start.
        const latest = Math.max(0, start + dur - SHORTEST);
        text.start = clamp(snapTo(points, start + seconds, now.altKey), 0, latest);
        text.dur = start + dur - text.start;
        cutHead(text.start - start);
      }
    },
  });
}

function trimFree(item: OverlayClip | SoundItem, side: EdgeSide, event: PointerEvent): TimelineGesture {
  const { start } = item;
  const end = start + itemDur(item);
  const edge = new SourceEdge(item, side);
  const points = snapPoints('fit' in item ? [item, ...linkedSounds(item)] : item, true, true);
  return changeOnMove(event, SLACK, {
    move(seconds, now) {
      if (side === 'r') {
        edge.grow(snapTo(points, end + seconds, now.altKey) - end, SHORTEST, now.altKey);
      } else {
        edge.grow(start - Math.max(0, snapTo(points, start + seconds, now.altKey)), SHORTEST, now.altKey);
        // The picture stays where it was; only its head gets shorter.
        item.start = Math.max(0, end - itemDur(item));
      }
    },
  });
}

export function trimItem(kind: ItemKind, item: AnyItem, side: EdgeSide, event: PointerEvent): TimelineGesture {
  if (kind === 'v1') return trimMain(item as TimelineClip, side, event);
  if (kind === 'text') return trimText(item as TextItem, side, event);
  return trimFree(item as OverlayClip | SoundItem, side, event);
}
