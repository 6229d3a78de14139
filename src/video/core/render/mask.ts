/** Cuts a drawn layer to a clip's mask. */
import { clamp, radians } from '../../../shell';
import type { DrawnBox, Surface } from '../operations';
import { kfValue } from '../time';
import type { ClipMask, TimelineClip } from '../types';
import { cleanScratch, SCRATCH } from './scratch';

/** How wide the soft edge gets, as a part of the mask's shorter side. */
const WIDEST_EDGE = 0.25;
/** In pixels: softer than this can't be seen. */
const LEAST_EDGE = 0.3;
/** Shapes of pictures that were enlarged far beyond the frame are drawn smaller. */
const LARGEST = 4096;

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
  surface.translate(box.cx, box.cy);
  surface.rotate(radians(box.rot));
  surface.translate(x - w / 2, y - h / 2);
  if (edge > LEAST_EDGE) {
    // Some browsers can blur pictures, but nothing that is drawn as a shape.
    const [across, down] = [w, h].map((side) => clamp(Math.ceil(side), 1, LARGEST)) as [number, number];
    const { canvas, pen } = cleanScratch(SCRATCH.mask, across, down);
    pen.scale(across / w, down / h);
    fillShape(pen, mask, w, h);
    surface.filter = `blur(${edge.toFixed(1)}px)`;
    surface.drawImage(canvas, 0, 0, w, h);
  } else {
    fillShape(surface, mask, w, h);
  }
  surface.restore();
}

function fillShape(surface: Surface, { type, round }: ClipMask, w: number, h: number): void {
  surface.fillStyle = '#000';
  surface.beginPath();
  if (type === 'ellipse') surface.ellipse(w / 2, h / 2, w / 2, h / 2, 0, 0, 2 * Math.PI);
  else surface.roundRect(0, 0, w, h, (round * Math.min(w, h)) / 2);
  surface.fill();
}
