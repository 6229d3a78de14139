/** Presses on empty places: a box that selects what it touches, a click that moves the playhead, scrubbing. */
import { byId } from '../../../shell';
import { refKey } from '../items';
import { renderInspector, renderTimeline, type TimelineGesture } from '../operations';
import { vSeek } from '../playhead';
import { vSelect, vSetSel } from '../selection';
import type { ItemRef } from '../types';
import { VX } from '../vx';
import { boxesOf } from './boxes';
import { LANE_EDGE, RULER_HEIGHT } from './lanes';
import { pointerX, shownLanes, timelineY } from './place';
import { snapPoints, snapTo } from './snap';

const SLACK = 5;

interface Area {
  ref: ItemRef;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Where every item lies, in pixels from the timeline's corner; also of those that aren't drawn. */
function itemAreas(): Area[] {
  let top = RULER_HEIGHT;
  return shownLanes().flatMap((lane) => {
    const from = top + LANE_EDGE;
    top += lane.h;
    return boxesOf(lane).map((box) => ({
      ref: { kind: lane.kind, id: box.item.id },
      left: box.from * VX.pps,
      right: box.to * VX.pps,
      top: from,
      bottom: top - LANE_EDGE,
    }));
  });
}

export interface BoxDrag {
  /** The corner that was pressed. */
  x0: number;
  y0: number;
  /** What was selected before and stays so. */
  base: readonly ItemRef[];
  areas: readonly Area[];
}

/** Draws the box to this point and selects what it touches; only the timeline is redrawn. */
export function boxSelect({ x0, y0, base, areas }: BoxDrag, x: number, y: number): void {
  const box = byId('vBox');
  const [left, right] = [Math.min(x0, x), Math.max(x0, x)];
  const [top, bottom] = [Math.min(y0, y), Math.max(y0, y)];
  box.hidden = false;
  box.style.cssText = `left:${left}px;top:${top}px;width:${right - left}px;height:${bottom - top}px`;
  const kept = new Set(base.map(refKey));
  const touched = areas
    .filter((area) => area.left < right && area.right > left && area.top < bottom && area.bottom > top)
    .map(({ ref }) => ref)
    .filter((ref) => !kept.has(refKey(ref)));
  const all = [...base, ...touched];
  VX.sel = all.at(-1) ?? null;
  VX.msel = all.slice(0, -1);
  renderTimeline();
}

/** The primary one last. */
const selection = (): ItemRef[] => [...VX.msel, ...(VX.sel ? [VX.sel] : [])];

/** A press on an empty place of the lanes. */
export function pressEmpty(event: PointerEvent): TimelineGesture {
  const add = event.shiftKey || event.ctrlKey || event.metaKey;
  const before = selection();
  const drag: BoxDrag = {
    x0: pointerX(event),
    y0: timelineY(event),
    base: add ? before.filter(({ kind }) => kind !== 'tr') : [],
    areas: itemAreas(),
  };
  let moved = false;
  const close = () => {
    byId('vBox').hidden = true;
  };
  return {
    move(now) {
      const [x, y] = [pointerX(now), timelineY(now)];
      moved ||= Math.hypot(x - drag.x0, y - drag.y0) >= SLACK;
      if (moved) boxSelect(drag, x, y);
    },
    end(now) {
      close();
      if (moved) {
        vSetSel(selection());
        return;
      }
      if (!add) vSelect(null);
      vSeek(snapTo(snapPoints(null, false), pointerX(now) / VX.pps, now.altKey));
    },
    cancel() {
      close();
      vSetSel(before);
    },
  };
}

/** A press on the ruler: the playhead follows the pointer. */
export function scrub(event: PointerEvent): TimelineGesture {
  const before = VX.time;
  const points = snapPoints(null, false);
  const follow = (now: PointerEvent) => vSeek(snapTo(points, Math.max(0, pointerX(now) / VX.pps), now.altKey));
  follow(event);
  return {
    move: follow,
    end: () => renderInspector(true),
    cancel: () => vSeek(before),
  };
}
