/** The outline of a sound along its box, drawn once for each tile of it. */
import { loadPeaks } from '../sound/peaks';
import type { MediaRecord, SoundItem } from '../types';
import { VX } from '../vx';

const COLOUR = 'rgba(196,240,217,.55)';
/** Peaks per second. */
const RATE = 100;
/** Quieter recordings aren't enlarged to more than this. */
const LOUDEST_AT_LEAST = 0.02;
const MOST_GAIN = 1.3;
/** Half of the box, less some air. */
const REACH = 0.42;
const TILE = 512;

const loudest = new WeakMap<Float32Array, number>();

function loudestOf(peaks: Float32Array): number {
  let most = loudest.get(peaks);
  if (most === undefined) {
    most = peaks.reduce((a, b) => Math.max(a, b), LOUDEST_AT_LEAST);
    loudest.set(peaks, most);
  }
  return most;
}

/** Tiles count from the start of the source, so that trimming and moving an item draws nothing anew. */
interface Tiles {
  /** What they were drawn for. */
  look: string;
  peaks: Float32Array;
  canvases: Map<number, HTMLCanvasElement>;
}

const drawn = new WeakMap<SoundItem, Tiles>();
const asked = new WeakSet<MediaRecord>();

function drawTile(
  peaks: Float32Array,
  at: number,
  height: number,
  { volume, speed = 1 }: SoundItem,
): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  const dense = Math.min(2, devicePixelRatio || 1);
  canvas.width = TILE * dense;
  canvas.height = height * dense;
  canvas.style.cssText = `left:${at * TILE}px;width:${TILE}px`;
  const context = canvas.getContext('2d');
  if (!context) return canvas;
  context.fillStyle = COLOUR;
  const gain = Math.min(MOST_GAIN, volume) / loudestOf(peaks);
  const step = (RATE * speed) / VX.pps / dense;
  for (let x = 0; x < canvas.width; x++) {
    const from = Math.floor((at * canvas.width + x) * step);
    const to = Math.max(from + 1, Math.floor((at * canvas.width + x + 1) * step));
    let peak = 0;
    for (let i = from; i < to && i < peaks.length; i++) if (peaks[i] > peak) peak = peaks[i];
    const half = Math.min(1, peak * gain) * REACH * canvas.height;
    context.fillRect(x, canvas.height / 2 - half, 1, Math.max(1, 2 * half));
  }
  return canvas;
}

/**
 * The canvases that cover a sound's box between two pixels, counted from where the source begins. None until the
 * outline is known.
 */
export function waveTiles(
  item: SoundItem,
  media: MediaRecord,
  height: number,
  from: number,
  to: number,
): HTMLCanvasElement[] {
  const { peaks } = media;
  if (!peaks) {
    if (!asked.has(media)) void loadPeaks(media);
    asked.add(media);
    return [];
  }
  const look = `${VX.pps}|${item.speed}|${item.volume}|${height}`;
  let known = drawn.get(item);
  if (known?.look !== look || known.peaks !== peaks) {
    known = { look, peaks, canvases: new Map() };
    drawn.set(item, known);
  }
  const shown = new Map<number, HTMLCanvasElement>();
  for (let at = Math.max(0, Math.floor(from / TILE)); at * TILE < to; at++) {
    shown.set(at, known.canvases.get(at) ?? drawTile(peaks, at, height, item));
  }
  // Only what is in view is kept.
  known.canvases = shown;
  return [...shown.values()];
}
