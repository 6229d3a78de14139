/** The whole clip in a strip, with the part that the waveform shows. */
import { clamp, THEME } from '../../../shell';
import type { Channels } from '../../dsp';
import { render } from '../operations';
import { isPlaying, playPosition } from '../playback';
import { A } from '../state';
import { waveWidth } from '../zoom';
import { ColumnLevels } from './column-levels';
import { measurePeaks } from './measure-peaks';
import { fill, type Surface, surfaceOf, uprightLine } from './surface';

/** Full scale reaches so far from the middle. */
const REACH = 0.85;
/** A breath of brass over the part that shows. */
const WINDOW_FILL = 'rgba(227,197,140,0.08)';

/**
 * Kept between drawings, so that a strip whose clip and width are unchanged reads again only the
 * columns measured since.
 */
const levels = new ColumnLevels();

export function drawWholeClip(): void {
  const surface = surfaceOf('ov');
  if (!surface) return;
  fill(surface, THEME.deep);
  if (!A.ch || A.len === 0) return;
  // Has to come before the outline: a short clip is measured at once and shows right away, a long
  // one calls `render` again as its levels arrive.
  measurePeaks(A.ch, render);
  drawOutline(surface, A.ch);
  const { context, width, height, k } = surface;
  const xOf = (sample: number) => (sample / A.len) * width;
  if (A.sel) {
    context.fillStyle = THEME.sel;
    context.fillRect(xOf(A.sel.a), 0, Math.max(1, xOf(A.sel.b) - xOf(A.sel.a)), height);
  }
  const left = xOf(A.viewStart);
  // Cut at the strip's right edge, but at least 3 pixels wide so that it stays visible: of a
  // million samples on 1000 pixels, a view of 500 would take half a pixel.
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

/** All channels in one. */
function drawOutline({ context, width, height }: Surface, ch: Channels): void {
  levels.show(ch, A.len / width, 0, width);
  const half = (height / 2) * REACH;
  context.fillStyle = THEME.waveDim;
  for (let x = 0; x < levels.count; x++) {
    // Starting from 0, each bar includes the middle line, even where all samples lie on one side
    // of it.
    let low = 0;
    let high = 0;
    for (const { min, max } of levels.lanes) {
      if (min[x]! < low) low = min[x]!;
      if (max[x]! > high) high = max[x]!;
    }
    const top = clamp(height / 2 - high * half, 0, height);
    // Silence still gets one pixel, so the outline has no gaps.
    context.fillRect(x, top, 1, Math.max(1, clamp(height / 2 - low * half, 0, height) - top));
  }
}
