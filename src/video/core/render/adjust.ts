/** Adjustment layers: they grade what lies under them. */
import { colorPass } from '../grade/color-pass';
import { needsGrade } from '../grade/needs-grade';
import type { DrawnBox, Surface } from '../operations';
import { fadeFactor, xfAt } from '../time';
import type { OverlayClip, VideoDocument } from '../types';
import { INVISIBLE } from './clip';
import { applyClipMask } from './mask';
import { cleanScratch, SCRATCH } from './scratch';

/** The box to which an adjustment layer's mask belongs. The layer itself fills the frame. */
export function adjustBox(item: OverlayClip, local: number, width: number, height: number): DrawnBox {
  const { x, y, scale, rot } = xfAt(item, local);
  return { cx: width / 2 + x * width, cy: height / 2 + y * height, w: width * scale, h: height * scale, rot };
}

export function drawAdjustmentLayer(
  surface: Surface,
  width: number,
  height: number,
  item: OverlayClip,
  local: number,
  project: VideoDocument,
): void {
  if (project.noGrade) return;
  const xf = xfAt(item, local);
  const opacity = xf.opacity * fadeFactor(item, local);
  const graded = needsGrade(item, project);
  const blur = (item.efx?.blur ?? 0) * Math.max(width, height) * 0.02;
  if (opacity <= INVISIBLE || !(graded || blur)) return;

  const copy = cleanScratch(SCRATCH.adjust, width, height);
  copy.pen.drawImage(surface.canvas, 0, 0, width, height);
  const changed =
    (graded && colorPass(copy.canvas, width, height, item, Math.max(width, height), local, project)) ||
    copy.canvas;

  const drawChanged = (pen: Surface, alpha: number) => {
    pen.save();
    pen.globalAlpha = alpha;
    if (blur) pen.filter = `blur(${blur.toFixed(1)}px)`;
    pen.drawImage(changed, 0, 0, width, height);
    pen.restore();
  };
  if (!item.mask || item.mask.type === 'none') {
    drawChanged(surface, opacity);
    return;
  }
  const layer = cleanScratch(SCRATCH.layer, width, height);
  drawChanged(layer.pen, 1);
  applyClipMask(layer.pen, width, height, adjustBox(item, local, width, height), item.mask, item, local);
  surface.save();
  surface.globalAlpha = opacity;
  surface.drawImage(layer.canvas, 0, 0);
  surface.restore();
}
