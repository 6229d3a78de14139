/** Makes faces unrecognisable. */
import { clamp } from '../../../shell';
import { cleanScratch, type TimelineClip, type VideoDocument } from '../../core';
import { type FaceBox, facesAt } from './face-track';

/** Hair, chin and ears belong to a face, too: parts of its box by which that grows on every side. */
const WIDER = 0.22;
const HIGHER = 1.3 * WIDER;
/** Squares across a face. */
const SQUARES = 9;
/** The blur's radius as a part of the covered width. */
const BLUR = 0.12;
const LEAST_BLUR = 4;
/** A smoothly enlarged pixel looks like a blur of this part of its size. */
const SMOOTHNESS = 0.7;
const SHADE = 'rgb(0 0 0 / 8%)';
const MOST_PIXELS = 256;
/** The canvas in which faces become small. */
const SLOT = 8;

/** In pixels of the picture. */
function coveredArea([x, y, w, h]: FaceBox, width: number, height: number) {
  return {
    left: (x - WIDER * w) * width,
    top: (y - HIGHER * h) * height,
    across: (1 + 2 * WIDER) * w * width,
    down: (1 + 2 * HIGHER) * h * height,
  };
}

/**
 * What a face leaves behind are a few pixels, whatever the browser can do. They are opaque up to the picture's edge,
 * where a blur would let the face shine through.
 */
export function coverFaces(
  surface: OffscreenCanvasRenderingContext2D,
  clip: TimelineClip,
  sourceTime: number,
  project: VideoDocument,
): void {
  const { canvas } = surface;
  const { width, height } = canvas;
  const isBlurred = clip.faces?.style !== 'pixel';
  const covers = new Path2D();
  for (const face of facesAt(clip, sourceTime, project)) {
    const { left, top, across, down } = coveredArea(face, width, height);
    // Only what lies in the picture.
    const x = Math.max(0, Math.floor(left));
    const y = Math.max(0, Math.floor(top));
    const w = Math.min(width, Math.ceil(left + across)) - x;
    const h = Math.min(height, Math.ceil(top + down)) - y;
    if (!(w > 0 && h > 0)) continue;
    const radius = Math.max(LEAST_BLUR, BLUR * across * (clip.faces?.amount ?? 1));
    const pixel = isBlurred ? radius / SMOOTHNESS : across / SQUARES;
    const small = cleanScratch(
      SLOT,
      clamp(Math.round(w / pixel), 1, MOST_PIXELS),
      clamp(Math.round(h / pixel), 2, MOST_PIXELS),
    );
    small.pen.imageSmoothingQuality = 'high';
    small.pen.drawImage(canvas, x, y, w, h, 0, 0, small.canvas.width, small.canvas.height);
    surface.save();
    const cover = new Path2D();
    cover.ellipse(left + across / 2, top + down / 2, across / 2, down / 2, 0, 0, 2 * Math.PI);
    covers.addPath(cover);
    surface.clip(cover);
    surface.imageSmoothingEnabled = isBlurred;
    surface.imageSmoothingQuality = 'high';
    surface.drawImage(small.canvas, x, y, w, h);
    surface.restore();
  }
  // Once for all: where covers overlap, they are no darker.
  if (!isBlurred) return;
  surface.fillStyle = SHADE;
  surface.fill(covers);
}
