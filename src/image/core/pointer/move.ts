/** The tool that selects, moves, resizes and turns. */
import { withGroup } from '../commands/groups';
import { layerById, selectedLayers } from '../document';
import { choosePhoto } from '../elements/fill-frame';
import {
  type Box,
  centreOf,
  docToScreen,
  type Handle,
  handlePoints,
  imHit,
  isTouchable,
  snapMove,
} from '../geometry';
import { endFrameCrop, startFrameCrop } from '../masks/frame-crop';
import { imDraw, refreshPanels } from '../operations';
import { IM } from '../state';
import { overlays } from '../tables/drawing';
import { typeOf } from '../tables/layer-types';
import type { DesignTool, Gesture, StagePoint } from '../tables/tools';
import { startTextEdit } from '../text/inline-edit';
import type { DesignLayer, LayerId } from '../types';
import { layerWithHandles, SELECTED } from '../view/overlays';
import { designGesture, hasMoved } from './design-gesture';
import { handleInReach, nearOf } from './reach';
import { resizeBy } from './resize';
import { rotateTo } from './rotate';

/**
 * Picked by the handle's key alone, so a turned layer shows the same cursors as an upright one.
 */
const CURSORS = {
  rot: 'grab',
  n: 'ns-resize',
  s: 'ns-resize',
  e: 'ew-resize',
  w: 'ew-resize',
  nw: 'nwse-resize',
  se: 'nwse-resize',
  ne: 'nesw-resize',
  sw: 'nesw-resize',
} as const;

/**
 * Both `cursor` and `press` ask here, so the cursor announces just the handle that a press would
 * take. Distances are compared on the stage, so the reach stays the same at any zoom.
 */
function handleAt(at: StagePoint): { layer: DesignLayer; handle: Handle } | null {
  const layer = layerWithHandles();
  const handle = layer && handleInReach(at, docToScreen(centreOf(layer)), handlePoints(layer));
  return handle ? { layer, handle } : null;
}

/** All selected layers go along, from where they stood at the press. */
export function moveSelection(from: StagePoint, pressed: (at: StagePoint) => void = () => {}): Gesture {
  // Copies, not the layers themselves: each move sets start plus whole offset, so nothing adds up
  // from one event to the next. Layers are looked up again by id, and one that has gone meanwhile
  // is skipped.
  const start = selectedLayers().map(({ id, x, y, w, h }) => ({ id, x, y, w, h }));
  return designGesture(from, {
    move(at) {
      let [dx, dy] = [at.x - from.x, at.y - from.y];
      if (at.event.shiftKey) {
        // Shift keeps the direction of the longer way: 30 across and 12 down becomes 30 and 0. A
        // tie stays horizontal.
        if (Math.abs(dx) >= Math.abs(dy)) dy = 0;
        else dx = 0;
      }
      // Only a single layer snaps. This comes after Shift, so the offset that goes in is already
      // held to one direction.
      if (start.length === 1 && IM.doc) [dx, dy] = snapMove(IM.doc, start[0]!, dx, dy);
      for (const { id, x, y } of start) {
        const layer = layerById(id);
        if (layer) Object.assign(layer, { x: x + dx, y: y + dy });
      }
    },
    pressed,
  });
}

/**
 * Takes the ids out only if all of them are selected, and otherwise adds what is missing: `[a, b]`
 * toggled with `[b, c]` gives `[a, b, c]`. Dropping them from `others` first keeps any from being
 * in twice. It assigns a new array, so the one that `pressLayer` holds for cancelling stays as it
 * was.
 */
function toggle(ids: readonly LayerId[]): void {
  const all = ids.every((id) => IM.sel.includes(id));
  const others = IM.sel.filter((id) => !ids.includes(id));
  IM.sel = all ? others : [...others, ...ids];
}

function pressLayer(at: StagePoint, layer: DesignLayer): Gesture | null {
  const before = IM.sel;
  // A press on a layer outside the group that a double press entered leaves that group.
  if (layer.group !== IM.inGroup) IM.inGroup = null;
  const ids = withGroup(layer);
  const withShift = at.event.shiftKey;
  // Without Shift, a layer that is selected already changes nothing yet, so that dragging one of
  // several moves them all.
  if (withShift) toggle(ids);
  else if (!IM.sel.includes(layer.id)) IM.sel = ids;
  refreshPanels();
  // The selection has to be settled by now, as `moveSelection` notes the selected layers as soon
  // as it is called.
  const gesture = moveSelection(at, () => {
    // A press on one of several selected things picks it out.
    if (!withShift) IM.sel = ids;
  });
  return {
    ...gesture,
    cancel() {
      gesture.cancel();
      // The first of two fingers that zoom selects nothing.
      IM.sel = before;
      refreshPanels();
    },
  };
}

/**
 * In page units, and null while no box is being drawn. `selectByBox` sets it, and the overlay,
 * which is handed only a context, reads it from here.
 */
let box: Box | null = null;

/**
 * Compares the upright boxes, without the layer's turn. Edges that merely touch don't count: a
 * layer from 0 to 100 isn't hit by a box that starts at 100.
 */
function overlaps(layer: DesignLayer, { x, y, w, h }: Box): boolean {
  return layer.x < x + w && layer.x + layer.w > x && layer.y < y + h && layer.y + layer.h > y;
}

function selectByBox(from: StagePoint): Gesture {
  const before = IM.sel;
  IM.inGroup = null;
  if (!from.event.shiftKey) IM.sel = [];
  refreshPanels();
  const end = () => {
    box = null;
    refreshPanels();
  };
  return {
    move(at) {
      // The threshold counts only until there is a box. After that the box may shrink back to
      // nothing and still follows the pointer.
      if (!box && !hasMoved(from, at)) return;
      // Works for a drag in any direction: from (80, 60) to (30, 90) gives x 30, y 60, w 50, h 30.
      const [x, y] = [Math.min(from.x, at.x), Math.min(from.y, at.y)];
      box = { x, y, w: Math.abs(at.x - from.x), h: Math.abs(at.y - from.y) };
      const hit = IM.doc?.layers.filter((layer) => isTouchable(layer) && overlaps(layer, box!)) ?? [];
      // Made anew on each move, so a layer drops out again when the box leaves it. The set is
      // there because two hits in one group can bring the same ids.
      IM.sel = [...new Set(hit.flatMap(withGroup))];
      imDraw();
    },
    release: end,
    cancel() {
      // Has to come before `end`, which refreshes the panels from the selection.
      IM.sel = before;
      end();
    },
  };
}

function drawBox(context: CanvasRenderingContext2D): void {
  if (!box) return;
  context.fillStyle = 'rgba(122,179,236,.12)';
  context.strokeStyle = SELECTED;
  context.beginPath();
  // From page to stage: with `IM.ox` 10 and zoom 2, a box at x 30 that is 50 wide runs from 70 to
  // 170.
  context.rect(IM.ox + box.x * IM.z, IM.oy + box.y * IM.z, box.w * IM.z, box.h * IM.z);
  context.fill();
  context.stroke();
}

function pressHandle(at: StagePoint, layer: DesignLayer, { k }: Handle): Gesture {
  // The layer as it was at the press. Turning and resizing start from it on every move, so
  // rounding and limits of earlier moves leave no trace.
  const start = structuredClone(layer);
  return designGesture(at, {
    move(to) {
      const target = layerById(start.id);
      if (!target) return;
      if (k === 'rot') rotateTo(target, start, to);
      else resizeBy(target, start, k, to.x - at.x, to.y - at.y, to.event);
    },
  });
}

export const moveTool: DesignTool = {
  id: 'move',
  order: 100,
  icon: 'imove',
  title: 'Select and move (V)',
  key: 'v',
  leave: endFrameCrop,
  cursor(at) {
    const taken = handleAt(at);
    if (taken) return CURSORS[taken.handle.k];
    // Reached only away from handles; over a handle, `IM.hover` keeps its last value.
    IM.hover = imHit(at.x, at.y)?.id ?? null;
    return IM.hover ? 'move' : 'default';
  },
  press(at) {
    const taken = handleAt(at);
    if (taken) return pressHandle(at, taken.layer, taken.handle);
    // The reach is in stage pixels and has to become page units: 5.5 for a mouse is 11 on the page
    // at zoom 0.5.
    const layer = imHit(at.x, at.y, nearOf(at) / IM.z);
    return layer ? pressLayer(at, layer) : selectByBox(at);
  },
  doublePress(at) {
    const layer = imHit(at.x, at.y);
    if (!layer) return;
    if (layer.group) {
      // With the group entered, one member can be selected alone. `pressLayer` keeps it entered
      // while presses stay within that group.
      IM.inGroup = layer.group;
      IM.sel = [layer.id];
      refreshPanels();
    }
    typeOf(layer)?.doublePress?.(layer);
    if (layer.type === 'text') startTextEdit(layer);
    if (layer.type === 'image') startFrameCrop(layer);
    if (layer.type === 'frame') void choosePhoto(layer);
  },
};

export function installMoveTool(): void {
  overlays.add({ id: 'box', order: 300, draw: drawBox });
}
