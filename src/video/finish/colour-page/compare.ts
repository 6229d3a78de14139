/** The picture before and after its grade, side by side in the preview. */
import { clamp } from '../../../shell';
import {
  cleanScratch,
  compose,
  drawVideoView,
  previewDocument,
  redrawSoon,
  renderInspector,
  type ShownFrame,
  VX,
} from '../../core';

declare module '../../core' {
  interface VideoProject {
    /** The left part of the preview shows the picture without its grade; for this page only. */
    compare?: boolean;
    /** A picture to compare with instead. */
    wipeImg?: HTMLImageElement | null;
    /** Where one ends and the other begins, as a part of the width; the middle when unset. */
    compareX?: number;
  }
}

const SLOT = 5;

export function toggleCompare(on = !VX.compare): void {
  VX.compare = on;
  if (!on) VX.wipeImg = null;
  drawVideoView();
  renderInspector();
  redrawSoon();
}

function label({ surface, height }: ShownFrame, text: string, right?: number): void {
  const size = Math.round(0.035 * height);
  surface.font = `600 ${size}px system-ui, sans-serif`;
  surface.textBaseline = 'top';
  const width = surface.measureText(text).width + 14;
  const left = right === undefined ? 8 : right - 8 - width;
  surface.fillStyle = 'rgba(0,0,0,.55)';
  surface.fillRect(left, 8, width, size + 10);
  surface.fillStyle = '#fff';
  surface.fillText(text, left + 7, 13);
}

/** The frame once more, without anything that was done to its colours. */
function ungraded({ width, height, t, frames }: ShownFrame): OffscreenCanvas {
  const { canvas, pen } = cleanScratch(SLOT, width, height);
  compose(pen, width, height, t, frames, { ...previewDocument(), noGrade: true });
  return canvas;
}

export function drawCompareWipe(frame: ShownFrame): void {
  if (!VX.compare) return;
  const { surface, width, height } = frame;
  const still = VX.wipeImg;
  if (still && !still.complete) {
    still.addEventListener('load', redrawSoon, { once: true });
    return;
  }
  const part = clamp(VX.compareX ?? 0.5, 0, 1);
  const split = Math.round(part * width);
  const before = still ?? ungraded(frame);
  const across = still ? still.naturalWidth * part : split;
  const down = still ? still.naturalHeight : height;
  surface.save();
  if (split > 0 && down > 0) surface.drawImage(before, 0, 0, across, down, 0, 0, split, height);
  surface.fillStyle = '#fff';
  surface.fillRect(split - 1, 0, 2, height);
  label(frame, still ? 'Still' : 'Before');
  label(frame, still ? 'Now' : 'After', width);
  surface.restore();
}
