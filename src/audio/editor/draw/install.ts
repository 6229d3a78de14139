/** Gives the editor its drawings. */
import { listen } from '../../../shell';
import { drawOverview, drawRuler, drawWave, render } from '../operations';
import { drawWaveDbScale } from './db-scale';
import { drawWholeClip } from './overview';
import { drawTimeRuler } from './ruler';
import { drawMainCanvas } from './wave-canvas';

export function installDrawing(): void {
  drawRuler.provide(drawTimeRuler);
  drawWave.provide(drawMainCanvas);
  drawWave.extend('dB scale', (next) => () => {
    next();
    drawWaveDbScale();
  });
  drawOverview.provide(drawWholeClip);
  // A canvas keeps the stand-in for a typeface that had not arrived yet.
  listen(document.fonts, 'loadingdone', render);
}
