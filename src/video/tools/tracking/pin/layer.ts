/** Draws pinned overlays. */
import {
  cleanScratch,
  colorPass,
  drawFaceBlur,
  type FrameImage,
  fadeFactor,
  type LayerPainter,
  needsGrade,
  noCrop,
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
  { img, iw, ih }: FrameImage,
  long: number,
  project: VideoDocument,
): Picture {
  const graded = needsGrade(clip, project) ? colorPass(img, iw, ih, clip, long, local, project) : null;
  const [picture, width, height] = graded ? [graded, graded.width, graded.height] : [img, iw, ih];
  const hidesFaces = clip.faces?.on === true && drawFaceBlur.provided;
  const scale = Math.min(1, (2 * long) / Math.max(width, height));
  if (!hidesFaces && scale === 1) return picture;
  const [w, h] = [Math.round(width * scale), Math.round(height * scale)];
  const { canvas, pen } = cleanScratch(SLOT, w, h);
  pen.drawImage(picture, 0, 0, w, h);
  if (hidesFaces) {
    const box = { cx: w / 2, cy: h / 2, w, h, rot: 0 };
    drawFaceBlur(pen, clip, picture, noCrop(), width, height, box, srcTime(clip, local));
  }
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
    if (opacity <= INVISIBLE) return true;
    const picture = flatPicture(clip, local, frame, Math.max(width, height), project);
    const laid = warpPicture(picture, width, height, corners, clip.pin?.feather ?? 0);
    if (!laid) return false;
    surface.save();
    surface.globalAlpha = opacity;
    surface.globalCompositeOperation = clip.blend;
    surface.drawImage(laid, 0, 0);
    surface.restore();
    return true;
  },
};
