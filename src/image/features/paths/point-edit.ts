/** Moving the points of a layer: they take presses before anything else does, until one goes elsewhere. */
import {
  type DesignKey,
  type DesignLayer,
  designGesture,
  designKeys,
  docToScreen,
  type Gesture,
  IM,
  imDraw,
  imHit,
  type LayerId,
  layerById,
  overlays,
  type Point,
  pressTakers,
  refreshPanels,
  type StagePoint,
} from '../../core';
import { boxToPage, pageToBox } from './geometry';

const REACH_PX = 10;

/** A point that can be dragged: an anchor, a handle, a corner. */
export interface EditHandle {
  readonly k: 'a' | 'in' | 'out' | 'pin';
  readonly i: number;
  /** As fractions of the box. */
  readonly at: Point;
}

export interface PointEdit {
  /** The field of the state with the layer that is edited. */
  readonly id: 'pathEdit' | 'warpEdit';
  /** For the list of shortcuts. */
  readonly label: string;
  /** Those that win where several lie come first. With Alt held there may be more. */
  handles(layer: DesignLayer, withAlt: boolean): readonly EditHandle[];
  drag(layer: DesignLayer, handle: EditHandle, to: Point, withAlt: boolean): void;
  /** After a drag, as part of its step. */
  settle?(layer: DesignLayer): void;
  draw(context: CanvasRenderingContext2D, layer: DesignLayer): void;
}

export const boxToStage = (layer: DesignLayer, [u, v]: Point): Point => docToScreen(boxToPage(layer, u, v));

export function editPoints(edit: PointEdit, layer: LayerId | null): void {
  IM.pathEdit = null;
  IM.warpEdit = null;
  IM[edit.id] = layer;
  refreshPanels();
  imDraw();
}

export function installPointEdit(edit: PointEdit): void {
  /** Only as long as it is the selected layer. */
  const edited = (): DesignLayer | undefined =>
    IM.tool === 'move' && IM.sel[0] === IM[edit.id] ? layerById(IM[edit.id]) : undefined;

  function handleAt({ sx, sy, event }: StagePoint): EditHandle | undefined {
    const layer = edited();
    const reach = event.pointerType === 'touch' ? 2 * REACH_PX : REACH_PX;
    return (
      layer &&
      edit.handles(layer, event.altKey).find(({ at }) => {
        const [x, y] = boxToStage(layer, at);
        return Math.hypot(x - sx, y - sy) < reach;
      })
    );
  }

  function dragHandle(from: StagePoint, handle: EditHandle): Gesture {
    const id = IM[edit.id];
    let isMoved = false;
    const gesture = designGesture(from, {
      move(at) {
        const layer = layerById(id);
        if (!layer) return;
        isMoved = true;
        edit.drag(layer, handle, pageToBox(layer, at.x, at.y), from.event.altKey);
      },
    });
    return {
      ...gesture,
      release(at) {
        const layer = layerById(id);
        if (layer && isMoved) edit.settle?.(layer);
        gesture.release(at);
      },
    };
  }

  pressTakers.add({
    id: edit.id,
    press(at) {
      const handle = handleAt(at);
      if (handle) return dragHandle(at, handle);
      if (edited() && imHit(at.x, at.y)?.id !== IM[edit.id]) editPoints(edit, null);
      return null;
    },
    cursor: (at) => (handleAt(at) ? 'pointer' : null),
  });
  overlays.add({
    id: edit.id,
    order: 610,
    draw(context) {
      const layer = edited();
      if (layer) edit.draw(context, layer);
    },
  });
  const done: DesignKey = {
    id: edit.id,
    order: -25,
    keys: ['escape', 'enter'],
    label: edit.label,
    when: () => Boolean(edited()),
    run: () => editPoints(edit, null),
  };
  designKeys.add(done);
}
