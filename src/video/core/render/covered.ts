/** Faces that must not be seen. */
import { drawFaceBlur } from '../operations';
import type { FrameImage, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { cleanScratch, SCRATCH } from './scratch';

/** A player may go on to its next picture at any moment. What is held stays, and says when it is from. */
function holdPlaying({ img, at }: FrameImage): VideoFrame | null {
  if (at === undefined || !(img instanceof HTMLVideoElement)) return null;
  try {
    return new VideoFrame(img);
  } catch {
    // Where the platform can't, or has no picture at hand, `at` is as close as it gets.
    return null;
  }
}

/**
 * A clip's picture as it may be shown. Faces are covered in the picture itself, before anything else is done to it: so no
 * turn, effect or warp brings one out. The longer side becomes `largest` at most. None
 * when there is nothing to hide. The canvas is shared: draw it before the next call.
 */
export function coveredPicture(
  clip: TimelineClip,
  frame: FrameImage,
  sourceTime: number,
  largest = Infinity,
  project: VideoDocument = VX,
): OffscreenCanvas | null {
  if (!clip.faces?.on || !drawFaceBlur.provided) return null;
  const { img, iw, ih, at = sourceTime } = frame;
  const scale = Math.min(1, largest / Math.max(iw, ih));
  const [width, height] = [iw, ih].map((side) => Math.max(1, Math.round(side * scale))) as [number, number];
  const { canvas, pen } = cleanScratch(SCRATCH.covered, width, height);
  const held = holdPlaying(frame);
  pen.drawImage(held ?? img, 0, 0, width, height);
  drawFaceBlur(pen, clip, held ? held.timestamp / 1e6 : at, project);
  held?.close();
  return canvas;
}
