/** The waveform seen from afar: a bar for each column of pixels, with the loudness as its brighter core. */
import { clamp, THEME } from '../../../shell';
import type { Channels } from '../../dsp';
import { ColumnLevels, type LaneLevels } from './column-levels';
import { HIGHEST, type Lane, lanesOf } from './lanes';
import type { Surface } from './surface';

/** At this size and above, the sound is probably cut off. */
const CLIPPED = 0.999;

const levels = new ColumnLevels();

/** `samplesPerColumn` is at least 1. */
export function drawBars(surface: Surface, ch: Channels, viewStart: number, samplesPerColumn: number): void {
  levels.show(ch, samplesPerColumn, Math.round(viewStart / samplesPerColumn), surface.width);
  const lanes = lanesOf(surface, ch.length);
  levels.lanes.forEach((columns, index) => {
    drawLane(surface, lanes[index]!, columns);
  });
}

function drawLane({ context, k }: Surface, { top, centre, half }: Lane, { min, max, rms }: LaneLevels): void {
  context.fillStyle = THEME.waveDim;
  for (let x = 0; x < levels.count; x++) {
    const low = clamp(min[x]!, -HIGHEST, HIGHEST);
    const high = clamp(max[x]!, -HIGHEST, HIGHEST);
    context.fillRect(x, centre - high * half, 1, Math.max(1, (high - low) * half));
  }
  context.fillStyle = THEME.wave;
  for (let x = 0; x < levels.count; x++) {
    // Within the bar: from close by, a wave mostly lies on one side of the centre.
    const high = Math.max(-rms[x]!, Math.min(rms[x]!, max[x]!, HIGHEST)) * half;
    const low = Math.min(rms[x]!, Math.max(-rms[x]!, min[x]!, -HIGHEST)) * half;
    const size = Math.max(1, high - low);
    context.fillRect(x, centre - (high + low + size) / 2, 1, size);
  }
  context.fillStyle = THEME.head;
  for (let x = 0; x < levels.count; x++) {
    if (max[x]! >= CLIPPED || min[x]! <= -CLIPPED) context.fillRect(x, top + 2, 1, 5 * k);
  }
}
