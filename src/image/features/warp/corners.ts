/** The corners of a layer that is distorted, for dragging. */
import type { DesignLayer, Point } from '../../core';
import { drawSquare } from '../paths/marks';
import { boxToStage, type EditHandle, type PointEdit } from '../paths/point-edit';
import { cornersOf, limitCorner } from './mappings';

const PINK = '#ff3ea5';

function handles({ warp }: DesignLayer): EditHandle[] {
  // Without four stored corners, cornersOf gives those of the plain box, so there is something to
  // drag from the start.
  return warp?.mode === 'pin' ? cornersOf(warp).map((at, i) => ({ k: 'pin', i, at })) : [];
}

function draw(context: CanvasRenderingContext2D, layer: DesignLayer): void {
  const corners = handles(layer).map(({ at }) => boxToStage(layer, at));
  context.strokeStyle = 'rgba(255,62,165,.8)';
  context.lineWidth = 1.2;
  context.setLineDash([4, 3]);
  context.beginPath();
  // On an empty path the first lineTo only sets the starting point.
  for (const corner of corners) context.lineTo(...corner);
  context.closePath();
  context.stroke();
  // Back to solid lines, or the squares would be dashed too.
  context.setLineDash([]);
  for (const corner of corners) drawSquare(context, corner, 10, PINK, '#fff');
}

export const cornerEdit: PointEdit = {
  id: 'warpEdit',
  label: 'End distorting',
  handles,
  // Writes all four corners, even if none were stored. Each is limited: a `u` of 3 becomes 2.5.
  drag({ warp }, { i }, to: Point) {
    if (warp) warp.c = cornersOf(warp).map((corner, k) => limitCorner(k === i ? to : corner));
  },
  draw,
};
