/** Moving the playhead. */
import { clamp, operation } from '../../shell';
import { itemLength, itemsOf } from './items';
import { renderInspector, showPlayhead, vDraw } from './operations';
import { v1Starts, vDuration } from './time';
import type { VideoDocument } from './types';
import { VX } from './vx';

/** Moves the playhead, within the project, and shows its frame; with `scroll` the timeline follows it. */
export const vSeek = operation('vSeek', (t: number, scroll = false): void => {
  VX.time = clamp(t, 0, vDuration());
  vDraw();
  showPlayhead(scroll);
  if (!VX.playing && VX.sel) renderInspector(true);
});

let pending = false;

/** Draws the frame again before the next display frame, once however often it is asked for. */
export function redrawSoon(): void {
  if (pending || VX.playing) return;
  pending = true;
  requestAnimationFrame(() => {
    pending = false;
    vDraw();
  });
}

/** Where the arrow keys stop: starts and ends of clips and texts, markers, and both ends of the project. */
export function editPoints(project: VideoDocument = VX): number[] {
  const points = [0, vDuration(project), ...project.markers];
  const starts = v1Starts(project);
  for (const [i, clip] of project.v1.entries()) points.push(starts[i], starts[i] + itemLength('v1', clip));
  for (const kind of ['ovl', 'text'] as const) {
    for (const item of itemsOf(kind, project)) points.push(item.start, item.start + itemLength(kind, item));
  }
  return [...new Set(points)].sort((a, b) => a - b);
}
