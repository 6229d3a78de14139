/** One picture clip with all that it carries: transform, grade, effects, cut-out, mask. */
import { colorPass } from '../grade/color-pass';
import { needsGrade } from '../grade/needs-grade';
import { itemStart, mediaOf } from '../items';
import { type DrawnBox, type DrawOptions, type Surface, segMaskFor } from '../operations';
import { fadeFactor, srcTime, xfAt } from '../time';
import type { Crop, FrameImage, MainClip, OverlayClip, Picture, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { coveredPicture } from './covered';
import { type Affine, boxTransform, fitBox, pictureTransform, steadied, type Turned } from './fit-box';
import { applyClipMask } from './mask';
import { beatPulse, shakeNoise, stabOffsetAt } from './motion';
import { cleanScratch, SCRATCH } from './scratch';

/** Below this an item can't be seen. */
export const INVISIBLE = 0.002;

interface Source {
  img: Picture;
  w: number;
  h: number;
}

interface Shown extends Turned {
  /** In pixels. */
  blur?: number;
}

/** Draws the cropped picture into its box. */
function drawInBox(
  surface: Surface,
  { img, w, h }: Source,
  crop: Crop,
  box: DrawnBox,
  { blur = 0, ...turned }: Shown = {},
): void {
  surface.save();
  surface.transform(...boxTransform(box, turned));
  // Blurred pictures fade out towards their edges, which therefore lie outside.
  const edge = 2 * blur;
  if (blur > 0) {
    surface.beginPath();
    surface.rect(-box.w / 2, -box.h / 2, box.w, box.h);
    surface.clip();
    surface.filter = `blur(${blur.toFixed(1)}px)`;
  }
  surface.drawImage(
    img,
    crop.l * w,
    crop.t * h,
    w * Math.max(0.01, 1 - crop.l - crop.r),
    h * Math.max(0.01, 1 - crop.t - crop.b),
    -box.w / 2 - edge,
    -box.h / 2 - edge,
    box.w + 2 * edge,
    box.h + 2 * edge,
  );
  surface.restore();
}

function timelineTime(clip: TimelineClip, local: number, project: VideoDocument): number {
  const kind = 'start' in clip ? 'ovl' : 'v1';
  return itemStart(kind, clip as MainClip | OverlayClip, project) + local;
}

/** A frame that was closed or never loaded has no picture to give. */
function isDrawable({ img, iw, ih }: FrameImage): boolean {
  if (!(iw > 0 && ih > 0)) return false;
  if (img instanceof HTMLVideoElement) return img.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
  return ('displayWidth' in img ? img.displayWidth : img.width) > 0;
}

/** Where a clip's picture is drawn at a time counted from its start, with all that moves it. */
export function clipBox(
  clip: TimelineClip,
  local: number,
  { iw, ih, rot, at, since }: Omit<FrameImage, 'img'>,
  width: number,
  height: number,
  options: DrawOptions = {},
  project: VideoDocument = VX,
): DrawnBox {
  const xf = xfAt(clip, local);
  const turn = rot + (clip.turn ?? 0);
  const steady = stabOffsetAt(clip, at ?? since ?? srcTime(clip, local), project);
  const { shake = 0, pulse = 0 } = project.noGrade ? {} : (clip.efx ?? {});
  const box = fitBox(width, height, iw, ih, turn, clip.fit === 'fill' ? 'fill' : 'fit', {
    x: xf.x + (options.dx ?? 0) + shakeNoise(3 * local) * shake * 0.025,
    y: xf.y + (options.dy ?? 0) + shakeNoise(3 * local + 40) * shake * 0.025,
    rot: xf.rot + (options.dr ?? 0) + shakeNoise(2.3 * local + 9) * shake * 1.5,
    scale:
      xf.scale *
      (options.ds ?? 1) *
      (steady?.z ?? 1) *
      (pulse ? beatPulse(pulse, timelineTime(clip, local, project), project) : 1),
    crop: xf.crop,
  });
  const { flipH, flipV } = clip;
  return steady ? steadied(box, steady, xf.crop, { turn, flipH, flipV }) : box;
}

/**
 * From a point of a clip's whole picture, 0 to 1 across and down, to the pixel of a frame of this size where it is drawn;
 * `inverse` leads back. None for clips without a picture.
 */
export function clipTransform(
  clip: TimelineClip,
  local: number,
  width: number,
  height: number,
  project: VideoDocument = VX,
): Affine | null {
  const media = mediaOf(clip, project);
  if (!media?.width) return null;
  const box = clipBox(clip, local, { iw: media.width, ih: media.height, rot: 0 }, width, height, {}, project);
  return pictureTransform(box, xfAt(clip, local).crop, clip);
}

/** Whether a picture fills the frame, no more and no less, but for a pixel. */
function isWholeFrame({ cx, cy, w, h, rot }: DrawnBox, width: number, height: number): boolean {
  const [across, down] = rot % 180 === 0 ? [w, h] : [h, w];
  const off = [cx - width / 2, cy - height / 2, across - width, down - height];
  return rot % 90 === 0 && off.every((pixels) => Math.abs(pixels) < 1);
}

/** Nothing is drawn outside the frame, wherever a transition has moved that. */
function clipToFrame(surface: Surface, width: number, height: number, options: DrawOptions): void {
  const { dx = 0, dy = 0, dr = 0, ds = 1 } = options;
  const [w, h] = [width * ds, height * ds];
  const frame = new Path2D();
  frame.rect(-w / 2, -h / 2, w, h);
  const moved = new Path2D();
  const [cx, cy] = [width * (0.5 + dx), height * (0.5 + dy)];
  moved.addPath(frame, new DOMMatrix([...boxTransform({ cx, cy, w, h, rot: dr })]));
  surface.clip(moved);
}

export function paintClip(
  surface: Surface,
  width: number,
  height: number,
  clip: TimelineClip,
  local: number,
  frame: FrameImage | null | undefined,
  options: DrawOptions = {},
  project: VideoDocument = VX,
): void {
  if (!frame?.img || !isDrawable(frame)) return;
  const xf = xfAt(clip, local);
  const opacity = xf.opacity * fadeFactor(clip, local) * (options.alpha ?? 1);
  if (opacity <= INVISIBLE) return;

  const long = Math.max(width, height);
  const covered = coveredPicture(clip, frame, srcTime(clip, local), long, project);
  const graded = needsGrade(clip, project)
    ? colorPass(covered ?? frame.img, frame.iw, frame.ih, clip, long, local, project)
    : null;
  const changed = graded ?? covered;
  const source: Source = changed
    ? { img: changed, w: changed.width, h: changed.height }
    : { img: frame.img, w: frame.iw, h: frame.ih };
  const turn = frame.rot + (clip.turn ?? 0);
  const effects = project.noGrade ? undefined : clip.efx;
  const mask = !project.noGrade && clip.mask && clip.mask.type !== 'none' ? clip.mask : null;
  const cutout =
    clip.seg?.on && segMaskFor.provided ? segMaskFor(clip, frame.img, frame.iw, frame.ih, local) : null;

  surface.save();
  options.clip?.(surface);
  surface.globalAlpha = opacity;
  surface.globalCompositeOperation = clip.blend;
  const isFilled = clip.fit === 'blur' && options.isV1 === true && !cutout;
  const isSeenThrough = Boolean(mask || cutout || clip.key.on);
  const isFramed =
    options.isFramed === true &&
    (isSeenThrough ||
      !(isFilled || isWholeFrame(clipBox(clip, local, frame, width, height, {}, project), width, height)));
  // What lies under the picture must not show through while it fades.
  const isSolid = opacity === 1 && clip.blend === 'source-over';
  const isLayered = Boolean(mask || cutout) || isFramed || (isFilled && !isSolid);
  const apart = isLayered ? cleanScratch(SCRATCH.layer, width, height) : null;
  const target = apart?.pen ?? surface;

  if (isFilled) {
    const fill = fitBox(width, height, frame.iw, frame.ih, turn, 'fill', {
      x: 0,
      y: 0,
      scale: 1.05,
      rot: 0,
      crop: xf.crop,
    });
    const blur = Math.round(long * 0.025);
    // Its edges are soft, and lie outside the frame.
    fill.w += 4 * blur;
    fill.h += 4 * blur;
    target.save();
    // It goes along with a clip that slides in or out, or it would hide the other one.
    target.translate((options.dx ?? 0) * width, (options.dy ?? 0) * height);
    target.beginPath();
    target.rect(0, 0, width, height);
    target.clip();
    target.filter = `blur(${blur}px) brightness(55%)`;
    drawInBox(target, source, xf.crop, fill);
    target.restore();
  }

  const box = clipBox(clip, local, frame, width, height, options, project);
  const { flipH, flipV } = clip;
  const blur = (options.blurPx ?? 0) + (effects?.blur ?? 0) * long * 0.02;
  drawInBox(target, source, xf.crop, box, { turn, flipH, flipV, blur });

  if (apart) {
    if (cutout) {
      const soft = (clip.seg?.soft ?? 0.3) * Math.min(box.w, box.h) * 0.006;
      apart.pen.save();
      apart.pen.globalCompositeOperation = 'destination-in';
      apart.pen.filter = soft > 0.3 ? `blur(${soft.toFixed(1)}px)` : 'none';
      drawInBox(apart.pen, { img: cutout, w: cutout.width, h: cutout.height }, xf.crop, box, {
        turn,
        flipH,
        flipV,
      });
      apart.pen.restore();
    }
    if (mask) applyClipMask(apart.pen, width, height, box, mask, clip, local);
    if (isFramed) {
      apart.pen.globalCompositeOperation = 'destination-over';
      apart.pen.fillStyle = project.bg;
      apart.pen.fillRect(0, 0, width, height);
      clipToFrame(surface, width, height, options);
    }
    surface.drawImage(apart.canvas, 0, 0);
  }
  surface.restore();
}
