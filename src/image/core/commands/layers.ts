/** Commands on the selected layers. */
import { layerById, selectedLayers } from '../document';
import { setField } from '../fields';
import { boundsOf } from '../geometry';
import { editDesign, refreshAfterStep } from '../history/undo';
import { newId } from '../ids';
import { refreshPanels } from '../operations';
import { imDraw, renderRightPanel } from '../operations/refresh';
import { IM } from '../state';
import { type FieldPath, typeOf } from '../tables/layer-types';
import { loadDesignFont } from '../text/fonts';
import { noteHeight } from '../text/retype';
import type { DesignDocument, DesignLayer, LayerId } from '../types';

const COPY_OFFSET = 24;

/** In the order in which they lie on the page, whatever the order of selecting. */
function inStackOrder(doc: DesignDocument): DesignLayer[] {
  return doc.layers.filter(({ id }) => IM.sel.includes(id));
}

export function deleteSelected(): void {
  if (IM.sel.length === 0) return;
  editDesign((doc) => {
    doc.layers = doc.layers.filter(({ id }) => !IM.sel.includes(id));
    IM.sel = [];
  });
}

/** Copies with ids of their own; copies of one group form a group of their own. */
export function copiesOf(layers: readonly DesignLayer[], by = COPY_OFFSET): DesignLayer[] {
  const groups = new Map<string, string>();
  return layers.map((layer) => {
    const copy = structuredClone(layer);
    copy.id = newId('l');
    copy.x += by;
    copy.y += by;
    if (copy.group) {
      if (!groups.has(copy.group)) groups.set(copy.group, newId('g'));
      copy.group = groups.get(copy.group)!;
    }
    return copy;
  });
}

/** Each copy lies right above its own layer; those of a whole group lie above the group. */
export function duplicateSelected(): void {
  if (IM.sel.length === 0) return;
  editDesign((doc) => {
    const originals = inStackOrder(doc);
    const copies = copiesOf(originals);
    for (const [i, copy] of copies.entries()) {
      copy.name = `${copy.name} copy`;
      const original = originals[i]!;
      const below = original.group ? originals.findLast(({ group }) => group === original.group)! : original;
      const taken = copies.slice(0, i).filter(({ group }) => group && group === copy.group).length;
      doc.layers.splice(doc.layers.indexOf(below) + 1 + taken, 0, copy);
    }
    IM.sel = copies.map(({ id }) => id);
  });
}

/** 1 and -1 move the selected layers a step up or down, 2 and -2 to the very top or bottom. */
export function arrangeSelected(step: 1 | -1 | 2 | -2): void {
  if (IM.sel.length === 0) return;
  editDesign((doc) => {
    const moved = inStackOrder(doc);
    const rest = doc.layers.filter((layer) => !moved.includes(layer));
    const before = doc.layers.map(({ id }) => id).join();
    if (step === 2) doc.layers = [...rest, ...moved];
    else if (step === -2) doc.layers = [...moved, ...rest];
    else {
      const order = step > 0 ? moved.toReversed() : moved;
      for (const layer of order) {
        const from = doc.layers.indexOf(layer);
        const next = doc.layers[from + step];
        if (!next || moved.includes(next)) continue;
        doc.layers.splice(from, 1);
        doc.layers.splice(from + step, 0, layer);
      }
    }
    return doc.layers.map(({ id }) => id).join() !== before;
  });
}

/** Puts layers right above another one in the stack, or right below it. They keep their order. */
export function moveLayersAbove(ids: readonly LayerId[], onto: LayerId, below = false): void {
  if (ids.includes(onto)) return;
  editDesign((doc) => {
    const before = doc.layers.map(({ id }) => id).join();
    const moved = doc.layers.filter(({ id }) => ids.includes(id));
    const rest = doc.layers.filter((layer) => !moved.includes(layer));
    const at = rest.findIndex(({ id }) => id === onto);
    if (at < 0) return false;
    rest.splice(below ? at : at + 1, 0, ...moved);
    doc.layers = rest;
    return rest.map(({ id }) => id).join() !== before;
  });
}

export function toggleLayerFlag(flag: 'flipX' | 'flipY' | 'hidden' | 'locked'): void {
  if (IM.sel.length === 0) return;
  editDesign(() => {
    for (const layer of selectedLayers()) layer[flag] = !layer[flag];
  });
}

/** Lays a layer out once its font is there. */
export function layOutWithFont(layer: DesignLayer, prepare = (_current: DesignLayer) => {}): void {
  void loadDesignFont('font' in layer ? layer.font : undefined).then(() => {
    const current = layerById(layer.id);
    if (!current) return;
    prepare(current);
    typeOf(current)?.layOut?.(current);
    imDraw();
    renderRightPanel();
  });
}

/** Lays a layer out again, now and once its font is there. */
export function layOutAgain(layer: DesignLayer): void {
  const { x, w } = layer;
  typeOf(layer)?.layOut?.(layer);
  const { x: widerX, w: wider } = layer;
  layOutWithFont(layer, (current) => {
    // A curve may have needed more room for the letters that stood in for the font's.
    if (current.x === widerX && current.w === wider) Object.assign(current, { x, w });
  });
}

/** Sets a field, as a step of its own unless a gesture already holds one. */
export function setLayerProp(layer: DesignLayer, path: FieldPath, value: unknown, noUndo = false): void {
  const change = () => {
    noteHeight(layer);
    setField(layer, path, value);
    if (path === 'size' && layer.type === 'text') delete layer.fits;
    if (path === 'font') layOutAgain(layer);
    else typeOf(layer)?.layOut?.(layer);
  };
  if (!noUndo) {
    editDesign(change);
    return;
  }
  change();
  imDraw();
}

export type Edge = 'l' | 'c' | 'r' | 't' | 'm' | 'b';

/** Aligns several layers with each other, one with the page. */
export function alignSelected(edge: Edge): void {
  // Adjustments lie over the whole page: the others would be aligned with that.
  const layers = selectedLayers().filter((layer) => !typeOf(layer)?.untouchable);
  if (layers.length === 0) return;
  editDesign((doc) => {
    const boxes = layers.map((layer) => ({ ...layer, rot: 0 }));
    const to = layers.length > 1 ? boundsOf(boxes) : { x: 0, y: 0, w: doc.w, h: doc.h };
    for (const layer of layers) {
      if (edge === 'l') layer.x = to.x;
      if (edge === 'c') layer.x = to.x + (to.w - layer.w) / 2;
      if (edge === 'r') layer.x = to.x + to.w - layer.w;
      if (edge === 't') layer.y = to.y;
      if (edge === 'm') layer.y = to.y + (to.h - layer.h) / 2;
      if (edge === 'b') layer.y = to.y + to.h - layer.h;
    }
  });
}

/** By the arrow keys. One step for as long as a key is held. */
export function nudgeSelected(dx: number, dy: number, isRepeat: boolean): void {
  const move = () => {
    for (const layer of selectedLayers()) {
      layer.x += dx;
      layer.y += dy;
    }
  };
  if (!isRepeat) {
    editDesign(move);
    return;
  }
  move();
  refreshPanels();
  refreshAfterStep();
}

export function selectAllLayers(): void {
  IM.sel = IM.doc?.layers.filter(({ hidden, locked }) => !hidden && !locked).map(({ id }) => id) ?? [];
  refreshPanels();
  imDraw();
}

export function selectLayers(ids: readonly LayerId[]): void {
  IM.sel = [...ids];
  refreshPanels();
  imDraw();
}
