/** The level scale beside the waveform, and the channels' names at its left. */
import { clamp, dbToGain, THEME } from '../../../shell';
import { A } from '../state';
import { type Lane, lanesOf } from './lanes';
import { fill, MONO, SANS, type Surface, surfaceOf } from './surface';

const BADGE = 'rgba(10,12,16,.6)';
/**
 * Loudest first, so `drawLevels` works from a lane's edges inwards; when two labels clash, the
 * outer one stays.
 */
const LEVELS = [0, -3, -6, -12];
/** Nearer to the centre there is no room for a label. */
const NEAREST = 7;
const NEAREST_BELOW = 10;
/** Between the middles of two labels. */
const LINE_HEIGHT = 10;

export function channelLabel(index: number, count: number): string {
  if (count === 1) return 'Mono';
  return count === 2 ? 'LR'[index]! : `Ch ${index + 1}`;
}

export function drawWaveDbScale(): void {
  const scale = surfaceOf('levels');
  const wave = surfaceOf('wave');
  if (!scale || !wave) return;
  fill(scale, THEME.panel2);
  // The scale is already filled here, so other views and an empty clip leave it blank instead of
  // keeping old ticks.
  if (A.view !== 'wave' || !A.ch || A.len === 0) return;
  lanesOf(wave, A.ch.length).forEach((lane, index, lanes) => {
    drawLevels(scale, lane);
    // The badges go on the waveform's canvas, so this has to run after the waveform is drawn.
    drawBadge(wave, lane, channelLabel(index, lanes.length));
  });
}

function drawLevels({ context, k }: Surface, { top, height, centre, half }: Lane): void {
  context.font = `${9.5 * k}px ${MONO}`;
  context.textBaseline = 'middle';
  const ticks = LEVELS.map((level) => ({ level, offset: dbToGain(level) * half })).filter(
    ({ offset }) => offset >= NEAREST * k,
  );
  for (const side of [-1, 1]) {
    let last = Number.POSITIVE_INFINITY;
    for (const { level, offset } of ticks) {
      const y = centre + side * offset;
      context.fillStyle = THEME.line2;
      context.fillRect(0, Math.round(y), 5 * k, Math.max(1, Math.round(k)));
      // The tick keeps its true height while the label is pushed inside the lane. In a lane 100
      // pixels high with `k` 1, the upper 0 dB tick is at 5 and its label at 6.
      const labelY = clamp(y, top + 6 * k, top + height - 6 * k);
      // Distance counts from the last label drawn, not the last tick. In that lane -3 fits at
      // about 18, -6 at about 27 is skipped, and -12 at about 39 fits again.
      if ((side > 0 && offset <= NEAREST_BELOW * k) || Math.abs(last - labelY) < LINE_HEIGHT * k) continue;
      context.fillStyle = THEME.muted;
      context.fillText(String(level), 8 * k, labelY);
      last = labelY;
    }
  }
  context.fillStyle = THEME.faint;
  context.fillText('-∞', 8 * k, centre);
}

function drawBadge({ context, k }: Surface, { top }: Lane, text: string): void {
  context.font = `600 ${10 * k}px ${SANS}`;
  context.fillStyle = BADGE;
  context.fillRect(6 * k, top + 6 * k, context.measureText(text).width + 10 * k, 16 * k);
  context.fillStyle = THEME.fg;
  context.textBaseline = 'middle';
  context.fillText(text, 11 * k, top + 14.5 * k);
}
