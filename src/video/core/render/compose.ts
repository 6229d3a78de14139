/** One whole frame: background, main track, overlays, texts. */
import { easeInOutQuad } from '../../../shell';
import { drawClip, type Surface } from '../operations';
import { layerPainters, TRANSITIONS } from '../tables';
import { overlayTime, v1At } from '../time';
import type { Frames, VideoDocument } from '../types';
import { trackSwitch, VX } from '../vx';
import { drawTexts } from './draw-text';
import { crossfade } from './transitions';

/**
 * Leaves the surface untouched when the track is hidden or no clip lies at `t`, so the background
 * stays. A lone clip is drawn directly. Once `v1At` also gives `b`, a transition draws both, and
 * gets the progress raw as `p` and eased as `e`.
 */
export function drawMainTrack(
  surface: Surface,
  width: number,
  height: number,
  t: number,
  frames: Frames,
  project: VideoDocument = VX,
): void {
  if (project.tracks[trackSwitch('hide', 'v1')]) return;
  const { a, b, p } = v1At(t, undefined, project);
  if (!a) return;
  if (!b) {
    drawClip(surface, width, height, a.c, a.local, frames[a.c.id], { isV1: true }, project);
    return;
  }
  // The outgoing clip `a` decides the transition; a type that isn't in the table becomes a
  // crossfade.
  const draw = TRANSITIONS.find(a.c.tr.type)?.draw ?? crossfade;
  draw({ surface, width, height, t, a, b, p, e: easeInOutQuad(p), frames, project });
}

function drawOverlays(
  surface: Surface,
  width: number,
  height: number,
  t: number,
  frames: Frames,
  project: VideoDocument,
): void {
  // `filter` makes a new array, so sorting leaves `project.ovl` in its own order. Higher lanes are
  // painted later and cover lower ones.
  const visible = project.ovl
    .filter(
      (item) =>
        overlayTime(item, t, project) !== null && !project.tracks[trackSwitch('hide', 'ovl', item.lane)],
    )
    .sort((a, b) => a.lane - b.lane || a.start - b.start);
  for (const item of visible) {
    const local = overlayTime(item, t, project)!;
    for (const painter of layerPainters.rows()) {
      if (!painter.suits(item, project)) continue;
      // The first painter that returns anything but `false` ends the search; `false` hands the
      // item on to the next one that suits.
      if (painter.paint(surface, width, height, item, local, frames[item.id], project) !== false) break;
    }
  }
}

export function composeFrame(
  surface: Surface,
  width: number,
  height: number,
  t: number,
  frames: Frames,
  given: VideoDocument = VX,
): void {
  const project: VideoDocument = given.mattes ? given : { ...given, mattes: false };
  surface.save();
  surface.globalAlpha = 1;
  surface.globalCompositeOperation = 'source-over';
  surface.filter = 'none';
  surface.fillStyle = project.bg;
  surface.fillRect(0, 0, width, height);
  drawMainTrack(surface, width, height, t, frames, project);
  drawOverlays(surface, width, height, t, frames, project);
  drawTexts(surface, width, height, t, project);
  surface.restore();
  // What is compared before and after its grade shows the picture as it came.
  if (project.legal && !project.noGrade) squeezeLevels(surface, width, height);
}

/** Broadcasters take 16 for black and 235 for white. */
function squeezeLevels(surface: Surface, width: number, height: number): void {
  surface.save();
  surface.globalAlpha = 1;
  surface.filter = 'none';
  // Scaling has to come before lifting: white goes 255 → 219 → 235 and black 0 → 0 → 16. The other
  // way round, black would end near 14 and white at 219.
  for (const [operation, level] of [
    ['multiply', 235 - 16],
    ['lighter', 16],
  ] as const) {
    surface.globalCompositeOperation = operation;
    surface.fillStyle = `rgb(${level},${level},${level})`;
    surface.fillRect(0, 0, width, height);
  }
  surface.restore();
}
