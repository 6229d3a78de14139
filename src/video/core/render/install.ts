/*
 * Connects the drawing code to the operations that other modules call, and registers the two
 * painters that `composeFrame` goes through for each overlay. It then starts watching for fonts
 * and publishes two handles. Until `installRender` has run, none of this is in place.
 */
import { publish } from '../../../shell';
import { compose, drawClip, prepareRender } from '../operations';
import { layerPainters } from '../tables';
import { drawAdjustmentLayer } from './adjust';
import { paintClip } from './clip';
import { composeFrame } from './compose';
import { loadFonts, watchFonts } from './fonts';
import { beatPulse } from './motion';

export function installRender(): void {
  compose.provide(composeFrame);
  drawClip.provide(paintClip);
  prepareRender.provide(loadFonts);
  layerPainters.add(
    {
      id: 'adjust',
      order: 900,
      suits: (clip) => Boolean(clip.adj),
      paint(surface, width, height, clip, local, _frame, project) {
        drawAdjustmentLayer(surface, width, height, clip, local, project);
        return true;
      },
    },
    {
      id: 'picture',
      order: 1000,
      // Suits every item, so the adjustment painter has to be asked first; otherwise its layers
      // would be drawn as pictures.
      suits: () => true,
      paint(surface, width, height, clip, local, frame, project) {
        drawClip(surface, width, height, clip, local, frame, {}, project);
        return true;
      },
    },
  );
  watchFonts();
  publish('__velmoran', { compose });
  publish('__velmoranVideo', { beatPulse });
}
