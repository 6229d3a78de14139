/** The retouch brush: it changes the photo below it, a little with every dab. */
import { showToast } from '../../../shell';
import { IM } from '../state';
import type { Gesture, StagePoint } from '../tables/tools';
import { firstPixelLayer, paintLayer } from './layer-pixels';
import { retouchDab } from './retouch';
import { brushRadius, strokeGesture } from './stroke';

/**
 * Looks for a layer before `strokeGesture` runs, so a press with nothing to retouch neither ends
 * open gestures nor takes a snapshot.
 */
export function pressRetouch(from: StagePoint): Gesture | null {
  const layer = firstPixelLayer();
  if (!layer) {
    showToast('Select a photo or drawing to retouch.');
    return null;
  }
  return strokeGesture(from, () => {
    const painting = paintLayer(layer);
    if (!painting) return null;
    const { toPixels } = painting;
    // The length of the transformed x axis is the scale, whatever the rotation. On a photo shown
    // at half its size, a brush of 40 has a radius of 20 * 2 = 40 pixels.
    const radius = brushRadius() * Math.hypot(toPixels.a, toPixels.b);
    const { retouch: kind, strength } = IM.opt;
    return {
      step: 0.35 * brushRadius(),
      dabs(places) {
        // One place after the other, each reading what the last one wrote, so overlapping dabs add
        // up.
        for (const [px, py] of places) {
          const { x, y } = toPixels.transformPoint({ x: px, y: py });
          const around = { x: x - radius, y: y - radius, w: 2 * radius, h: 2 * radius };
          painting.drawPixels(around, (context, box) => {
            const pixels = context.getImageData(box.x, box.y, box.w, box.h);
            // The data begins at the box's corner, so the middle has to be moved by it.
            retouchDab(pixels, { x: x - box.x, y: y - box.y, radius, kind, strength });
            context.putImageData(pixels, box.x, box.y);
          });
        }
      },
      end: painting.end,
    };
  });
}
