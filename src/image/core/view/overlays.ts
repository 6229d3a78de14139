/** What is drawn over the page while it is edited: outlines, handles, guides, the brush. */
import { layerById } from '../document';
import { docToScreen, type Handle, handlePoints, layerCorners } from '../geometry';
import { IM } from '../state';
import { overlays } from '../tables/drawing';
import { designTools } from '../tables/tools';
import type { DesignLayer } from '../types';

// Drawn onto any picture, so these are no colours of the theme.
export const SELECTED = '#7ab3ec';
const HOVERED = 'rgba(122,179,236,.7)';
const GUIDE = '#ff3ea5';

/** The turned box of a layer, for a stroke. */
export function traceLayer(context: CanvasRenderingContext2D, layer: DesignLayer): void {
  context.beginPath();
  // On an empty path the first `lineTo` only sets the starting point. Corners are turned into
  // places on the stage, so strokes keep their width at any zoom.
  for (const corner of layerCorners(layer)) context.lineTo(...docToScreen(corner));
  context.closePath();
}

function drawHandle(context: CanvasRenderingContext2D, { k, x, y }: Handle): void {
  // Width, height and corner radius in pixels of the stage. Half the shorter side as radius makes
  // circles of the corner and turning handles, and pills of those at the sides, which lie along
  // their edge while the layer isn't turned.
  const [w, h, radius] =
    k === 'rot'
      ? [14, 14, 7]
      : k === 'n' || k === 's'
        ? [18, 7, 3.5]
        : k === 'e' || k === 'w'
          ? [7, 18, 3.5]
          : [11, 11, 5.5];
  context.beginPath();
  context.roundRect(x - w / 2, y - h / 2, w, h, radius);
  context.fill();
  context.stroke();
}

/** The only selected layer, as long as it can be taken by its handles. */
export function layerWithHandles(): DesignLayer | null {
  const layer = IM.sel.length === 1 && IM.tool === 'move' ? layerById(IM.sel[0]) : undefined;
  // A layer whose text, path or warp is being edited shows no handles. Without a layer this looks
  // for `null`, which does no harm, as the next line asks for the layer first.
  const isEdited = [IM.editing, IM.pathEdit, IM.warpEdit].includes(layer?.id ?? null);
  return layer && !layer.locked && !isEdited ? layer : null;
}

function drawSelection(context: CanvasRenderingContext2D): void {
  // Nothing is marked as hovered during a drag, nor a layer that is selected already and has its
  // outline.
  const hovered = IM.drag || IM.sel.includes(IM.hover ?? '') ? undefined : layerById(IM.hover);
  if (hovered) {
    context.strokeStyle = HOVERED;
    traceLayer(context, hovered);
    context.stroke();
  }
  context.strokeStyle = SELECTED;
  context.lineWidth = 1.5;
  for (const id of IM.sel) {
    const layer = layerById(id);
    // An id may be selected that no layer has; it is passed over.
    if (!layer) continue;
    traceLayer(context, layer);
    context.stroke();
  }
  const layer = layerWithHandles();
  if (!layer) return;
  context.fillStyle = '#fff';
  for (const handle of handlePoints(layer)) drawHandle(context, handle);
}

function drawGuides(context: CanvasRenderingContext2D): void {
  // These are pixels of the canvas, while the context counts those of the stage: at a ratio of 2
  // the lines run past the edge and are cut off there.
  const { width, height } = context.canvas;
  context.strokeStyle = GUIDE;
  context.setLineDash([4, 3]);
  context.beginPath();
  for (const guide of IM.guides) {
    if ('v' in guide) {
      // From the page to the stage: with `ox` 40 and a zoom of 0.5, a guide at 200 is drawn at
      // 140.
      const x = IM.ox + guide.v * IM.z;
      context.moveTo(x, 0);
      context.lineTo(x, height);
    } else {
      const y = IM.oy + guide.h * IM.z;
      context.moveTo(0, y);
      context.lineTo(width, y);
    }
  }
  context.stroke();
}

/** Two rings, so that one of them shows on any picture. */
function drawBrush(context: CanvasRenderingContext2D): void {
  if (!IM.cursor || !designTools.find(IM.tool)?.circle) return;
  // A brush of 40 at a zoom of 0.5 gets a radius of 10. It never falls below 1, so a tiny brush
  // can still be seen.
  const radius = Math.max(1, (IM.brush.size / 2) * IM.z);
  for (const [more, colour] of [
    [0, 'rgba(255,255,255,.85)'],
    [1, 'rgba(0,0,0,.5)'],
  ] as const) {
    context.strokeStyle = colour;
    context.beginPath();
    context.arc(IM.cursor.x, IM.cursor.y, radius + more, 0, 2 * Math.PI);
    context.stroke();
  }
}

export function installOverlays(): void {
  // `drawView` saves and restores the context around each of these, so the dashes of the guides
  // don't reach the rings of the brush.
  overlays.add(
    { id: 'selection', order: 100, draw: drawSelection },
    { id: 'guides', order: 200, draw: drawGuides },
    { id: 'brush', order: 900, draw: drawBrush },
  );
}
