/** The waveform seen from close by: a line through its samples. */
import { clamp, THEME } from '../../../shell';
import type { Channels } from '../../dsp';
import { HIGHEST, lanesOf } from './lanes';
import type { Surface } from './surface';

/** Below so many samples per pixel each sample gets a square. */
const DOTS_BELOW = 0.15;

/** `samplesPerColumn` is below 1. */
export function drawLine(surface: Surface, ch: Channels, viewStart: number, samplesPerColumn: number): void {
  // The lanes, the first sample and the x scale hold for all channels; only the end and the
  // heights are worked out per channel.
  const { context, width, k } = surface;
  const lanes = lanesOf(surface, ch.length);
  // Rounding down starts the line at or left of the edge: a view from 10.4 begins at sample 10, at
  // a negative x.
  const first = Math.max(0, Math.floor(viewStart));
  const xOf = (sample: number) => (sample - viewStart) / samplesPerColumn;
  context.strokeStyle = THEME.wave;
  context.fillStyle = THEME.wave;
  context.lineWidth = 1.5 * k;
  context.lineJoin = 'round';
  ch.forEach((channel, index) => {
    const { centre, half } = lanes[index]!;
    // Rounding up lets the line run on to the right edge. For an empty channel this is -1, so
    // neither loop runs.
    const last = Math.min(channel.length - 1, Math.ceil(viewStart + width * samplesPerColumn));
    const yOf = (sample: number) => centre - clamp(channel[sample]!, -HIGHEST, HIGHEST) * half;
    context.beginPath();
    for (let i = first; i <= last; i++) context.lineTo(xOf(i), yOf(i));
    context.stroke();
    // This leaves only the callback for this channel; the next one is still drawn.
    if (samplesPerColumn >= DOTS_BELOW) return;
    for (let i = first; i <= last; i++) {
      context.fillRect(xOf(i) - 2 * k, yOf(i) - 2 * k, 4 * k, 4 * k);
    }
  });
}
