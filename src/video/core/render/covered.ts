/** Faces that must not be seen. */
import { drawFaceBlur } from '../operations';
import type { FrameImage, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { cleanScratch, SCRATCH } from './scratch';

/**
 * A clip's picture as it may be shown. Faces are covered in the picture itself, before anything else is done to it: so no
 * turn, effect or warp brings one out. The longer side becomes `largest` at most. None
 * when there is nothing to hide. The canvas is shared: draw it before the next call.
 */
export function coveredPicture(
  clip: TimelineClip,
  { img, iw, ih, at }: FrameImage,
  sourceTime: number,
  largest = Infinity,
  project: VideoDocument = VX,
): OffscreenCanvas | null {
  if (!clip.faces?.on || !drawFaceBlur.provided) return null;
  const scale = Math.min(1, largest / Math.max(iw, ih));
  const [width, height] = [iw, ih].map((side) => Math.max(1, Math.round(side * scale))) as [number, number];
  const { canvas, pen } = cleanScratch(SCRATCH.covered, width, height);
  pen.drawImage(img, 0, 0, width, height);
  drawFaceBlur(pen, clip, at ?? sourceTime, project);
  return canvas;
}
