/** The whole clip in a strip, with the part that the waveform shows. */
import { THEME } from '../../../shell';
import type { Channels } from '../../dsp';
import { render } from '../operations';
import { isPlaying, playPosition } from '../playback';
import { A } from '../state';
import { waveWidth } from '../zoom';
import { measurePeaks } from './measure-peaks';
import { peakStats, peaksOf } from './peaks';
import { fill, type Surface, surfaceOf, uprightLine } from './surface';

const REACH = 0.85;
/** A breath of brass over the part that shows. */
const WINDOW_FILL = 'rgba(227,197,140,0.08)';

let picture: { canvas: HTMLCanvasElement; ch: Channels; key: string } | null = null;

export function drawWholeClip(): void {
  const surface = surfaceOf('ov');
  if (!surface) return;
  fill(surface, THEME.deep);
  if (!A.ch || A.len === 0) return;
  measurePeaks(A.ch, render);
  const { context, width, height, k } = surface;
  context.drawImage(pictureOf(surface, A.ch), 0, 0);

  const xOf = (sample: number) => (sample / A.len) * width;
  if (A.sel) {
    context.fillStyle = THEME.sel;
    context.fillRect(xOf(A.sel.a), 0, Math.max(1, xOf(A.sel.b) - xOf(A.sel.a)), height);
  }
  const left = xOf(A.viewStart);
  const shown = Math.max(3, Math.min(width - left, xOf(waveWidth() * A.spp)));
  context.fillStyle = WINDOW_FILL;
  context.strokeStyle = THEME.brass;
  context.lineWidth = Math.max(1, 1.2 * k);
  context.beginPath();
  context.roundRect(left + 0.5, 0.5, shown - 1, height - 1, 3 * k);
  context.fill();
  context.stroke();
  if (isPlaying()) {
    context.fillStyle = THEME.head;
    uprightLine(surface, xOf(playPosition()), 0, height, 1.5);
  }
}

/** Drawn once for each sound and size; while the sound is still being measured, again with each step. */
function pictureOf({ width, height }: Surface, ch: Channels): HTMLCanvasElement {
  const key = [width, height, ...ch.map((channel) => peaksOf(channel).next)].join('|');
  if (picture?.ch === ch && picture.key === key) return picture.canvas;
  const canvas = picture?.canvas ?? document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  picture = { canvas, ch, key };
  if (!context) return canvas;
  const share = (ch[0]?.length ?? 0) / width;
  const half = (height / 2) * REACH;
  context.fillStyle = THEME.waveDim;
  for (let x = 0; x < width; x++) {
    let low = 0;
    let high = 0;
    for (const channel of ch) {
      const stats = peakStats(channel, x * share, Math.max(x * share + 1, (x + 1) * share));
      low = Math.max(-1 / REACH, Math.min(low, stats?.min ?? 0));
      high = Math.min(1 / REACH, Math.max(high, stats?.max ?? 0));
    }
    context.fillRect(x, height / 2 - high * half, 1, Math.max(1, (high - low) * half));
  }
  return canvas;
}
