/** Cuts a drawn layer to a clip's mask. */
import { radians } from '../../../shell';
import type { DrawnBox, Surface } from '../operations';
import { kfValue } from '../time';
import type { ClipMask, TimelineClip } from '../types';

/** How wide the soft edge gets, as a part of the mask's shorter side. */
const WIDEST_EDGE = 0.25;

export function applyClipMask(
  surface: Surface,
  _width: number,
  _height: number,
  box: DrawnBox,
  mask: ClipMask,
  clip: TimelineClip,
  local: number,
): void {
  const x = kfValue(clip, 'mx', local, mask.x) * box.w;
  const y = kfValue(clip, 'my', local, mask.y) * box.h;
  const w = mask.w * box.w;
  const h = mask.h * box.h;
  const edge = mask.feather * WIDEST_EDGE * Math.min(w, h);
  surface.save();
  surface.globalAlpha = 1;
  surface.globalCompositeOperation = mask.invert ? 'destination-out' : 'destination-in';
  if (edge > 0.3) surface.filter = `blur(${edge.toFixed(1)}px)`;
  surface.translate(box.cx, box.cy);
  surface.rotate(radians(box.rot));
  surface.fillStyle = '#000';
  surface.beginPath();
  if (mask.type === 'ellipse') surface.ellipse(x, y, w / 2, h / 2, 0, 0, 2 * Math.PI);
  else surface.roundRect(x - w / 2, y - h / 2, w, h, (mask.round * Math.min(w, h)) / 2);
  surface.fill();
  surface.restore();
}
