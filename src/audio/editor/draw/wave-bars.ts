/**
 * The waveform seen from afar: a bar for each column of pixels. The bars are kept as a picture of their own, so
 * that scrolling draws only the columns that come into view, and a moving playhead none.
 */
import { clamp, THEME } from '../../../shell';
import type { Channels } from '../../dsp';
import { HIGHEST, type Lane, lanesOf } from './lanes';
import { peakStats, peaksOf } from './peaks';
import type { Surface } from './surface';

/** At this size and above, the sound is probably cut off. */
const CLIPPED = 0.999;

interface Picture {
  context: CanvasRenderingContext2D;
  /** What it was made from, as far as that doesn't change by scrolling. */
  key: string;
  ch: Channels;
  /** The column of the whole clip that stands at its left edge. */
  first: number;
}

let picture: Picture | null = null;

/** `samplesPerColumn` is at least 1. Columns lie on a fixed grid of the clip, so they don't shimmer in scrolling. */
export function drawBars(surface: Surface, ch: Channels, viewStart: number, samplesPerColumn: number): void {
  const { width, height, k } = surface;
  const first = Math.round(viewStart / samplesPerColumn);
  const measured = ch.map((channel) => peaksOf(channel).next).join();
  const key = [width, height, k, samplesPerColumn, measured].join('|');
  const moved = picture && picture.ch === ch && picture.key === key ? first - picture.first : width;
  picture ??= { context: newContext(), key, ch, first };
  const { context } = picture;
  const { canvas } = context;

  if (Math.abs(moved) >= width) {
    canvas.width = width;
    canvas.height = height;
    drawColumns(context, surface, ch, first, samplesPerColumn, 0, width);
  } else if (moved !== 0) {
    context.globalCompositeOperation = 'copy';
    context.drawImage(canvas, -moved, 0);
    context.globalCompositeOperation = 'source-over';
    const from = moved > 0 ? width - moved : 0;
    drawColumns(context, surface, ch, first, samplesPerColumn, from, from + Math.abs(moved));
  }
  Object.assign(picture, { key, ch, first });
  surface.context.drawImage(canvas, 0, 0);
}

function newContext(): CanvasRenderingContext2D {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) throw new Error('The browser gives no canvas to draw on.');
  return context;
}

function drawColumns(
  context: CanvasRenderingContext2D,
  surface: Surface,
  ch: Channels,
  first: number,
  samplesPerColumn: number,
  from: number,
  to: number,
): void {
  const lanes = lanesOf(surface, ch.length);
  ch.forEach((channel, index) => {
    drawLaneColumns(context, channel, lanes[index]!, first, samplesPerColumn, from, to, surface.k);
  });
}

function drawLaneColumns(
  context: CanvasRenderingContext2D,
  channel: Float32Array,
  { top, centre, half }: Lane,
  first: number,
  samplesPerColumn: number,
  from: number,
  to: number,
  k: number,
): void {
  const end = Math.min(to, Math.ceil(channel.length / samplesPerColumn) - first);
  const loudness = new Float32Array(Math.max(0, end - from));
  const clipped: number[] = [];
  context.fillStyle = THEME.waveDim;
  for (let x = from; x < end; x++) {
    const start = Math.floor((first + x) * samplesPerColumn);
    const stats = peakStats(channel, start, Math.max(start + 1, (first + x + 1) * samplesPerColumn));
    if (!stats) continue;
    const low = clamp(stats.min, -HIGHEST, HIGHEST);
    const high = clamp(stats.max, -HIGHEST, HIGHEST);
    context.fillRect(x, centre - high * half, 1, Math.max(1, (high - low) * half));
    loudness[x - from] = Math.min(stats.rms, Math.max(high, -low));
    if (high >= CLIPPED || low <= -CLIPPED) clipped.push(x);
  }
  context.fillStyle = THEME.wave;
  for (let x = from; x < end; x++) {
    const reach = loudness[x - from]! * half;
    context.fillRect(x, centre - Math.max(0.5, reach), 1, Math.max(1, 2 * reach));
  }
  context.fillStyle = THEME.head;
  for (const x of clipped) context.fillRect(x, top + 2, 1, 5 * k);
}
