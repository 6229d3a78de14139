/** Draws pinned overlays. */
import {
  cleanScratch,
  colorPass,
  coveredPicture,
  type FrameImage,
  fadeFactor,
  type LayerPainter,
  needsGrade,
  type OverlayClip,
  type Picture,
  srcTime,
  type VideoDocument,
  xfAt,
} from '../../../core';
import { pinCornersAt } from './corners';
import { warpPicture } from './warp';

const SLOT = 9;
const INVISIBLE = 0.002;

/** The picture that is laid into perspective: graded, with its faces covered, no larger than there is use for. */
function flatPicture(
  clip: OverlayClip,
  local: number,
  frame: FrameImage,
  long: number,
  project: VideoDocument,
): Picture {
  const { img, iw, ih } = frame;
  const covered = coveredPicture(clip, frame, srcTime(clip, local), 2 * long, project);
  const graded = needsGrade(clip, project)
    ? colorPass(covered ?? img, iw, ih, clip, long, local, project)
    : null;
  // At most twice the longer side of the frame: for 1920 that is 3840, so a photo of 5760 by 3840
  // shrinks by 2/3 to 3840 by 2560.
  const scale = Math.min(1, (2 * long) / Math.max(iw, ih));
  // The graded picture goes first, since it was made from the covered one and so holds both
  // changes.
  if (graded || covered || scale === 1) return graded ?? covered ?? img;
  const [w, h] = [Math.round(iw * scale), Math.round(ih * scale)];
  const { canvas, pen } = cleanScratch(SLOT, w, h);
  pen.drawImage(img, 0, 0, w, h);
  return canvas;
}

export const pinnedPainter: LayerPainter = {
  id: 'pinned',
  order: 700,
  // What is compared before and after its changes lies there as it came.
  suits: ({ adj, pin }, { noGrade }) => pin?.on === true && !adj && !noGrade,
  paint(surface, width, height, clip, local, frame, project) {
    const corners = pinCornersAt(clip, local, project);
    if (!frame?.img || !corners) return false;
    const opacity = xfAt(clip, local).opacity * fadeFactor(clip, local);
    // Nothing to see counts as painted, which spares the grading and the warp. `false` is left for
    // a missing picture, missing corners or a failed warp.
    if (opacity <= INVISIBLE) return true;
    const picture = flatPicture(clip, local, frame, Math.max(width, height), project);
    const laid = warpPicture(picture, width, height, corners, clip.pin?.feather ?? 0);
    if (!laid) return false;
    // The warped canvas has the size of the frame, so it goes to 0, 0. The next warp reuses it, so
    // it must be drawn right here. Saving and restoring keeps the opacity and blend mode away from
    // later layers.
    surface.save();
    surface.globalAlpha = opacity;
    surface.globalCompositeOperation = clip.blend;
    surface.drawImage(laid, 0, 0);
    surface.restore();
    return true;
  },
};
