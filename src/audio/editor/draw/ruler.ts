/** The time ruler, with the selection's strip and the markers' flags. */
import { formatTime, THEME } from '../../../shell';
import { A } from '../state';
import { sampleToX } from '../zoom';
import { fill, MONO, SANS, type Surface, surfaceOf, uprightLine } from './surface';

const HOUR = 3600;
/** Seconds between labels. Beyond them it is twice as many hours each time. */
export const RULER_STEPS: readonly number[] = [
  ...[0.0001, 0.0002, 0.0005, 0.001, 0.002, 0.005, 0.01, 0.02, 0.05, 0.1, 0.2, 0.5],
  ...[1, 2, 5, 10, 15, 30, 60, 120, 300, 600, 1200, 1800, HOUR],
];
const LABEL_WIDTH = 92;
const MINORS = 5;
const NAME_LENGTH = 24;
/** On a flag's brass. */
const FLAG_INK = '#1c1609';

export interface RulerScale {
  /** Seconds between labels; five times the distance of the small ticks. */
  major: number;
  decimals: number;
}

export function rulerScale(secondsPerPixel: number): RulerScale {
  const least = LABEL_WIDTH * secondsPerPixel;
  const major = RULER_STEPS.find((step) => step >= least) ?? HOUR * 2 ** Math.ceil(Math.log2(least / HOUR));
  const decimals = [1, 0.1, 0.01, 0.001].findIndex((limit) => major >= limit);
  return { major, decimals: decimals < 0 ? 4 : decimals };
}

/** What a marker's flag says: its number, and its name if it has one. */
export function flagText(index: number, name: string | undefined): string {
  if (!name) return String(index + 1);
  return `${index + 1}  ${name.length > NAME_LENGTH ? `${name.slice(0, NAME_LENGTH - 1)}…` : name}`;
}

export function drawTimeRuler(): void {
  const surface = surfaceOf('ruler');
  if (!surface) return;
  fill(surface, THEME.panel2);
  if (!A.ch) return;
  drawTicks(surface, A.viewStart / A.sr, A.spp / A.sr);
  if (A.sel) {
    const { context, height, k } = surface;
    const from = sampleToX(A.sel.a) * k;
    context.globalAlpha = 0.5;
    context.fillStyle = THEME.selEdge;
    context.fillRect(from, height - 3 * k, sampleToX(A.sel.b) * k - from, 3 * k);
    context.globalAlpha = 1;
  }
  drawFlags(surface);
}

/** The ticks and times of a ruler that shows `start` seconds at its left edge. */
export function drawTicks(surface: Surface, start: number, secondsPerPixel: number): void {
  const { context, width, height, k } = surface;
  const { major, decimals } = rulerScale(secondsPerPixel);
  const minor = major / MINORS;
  context.font = `${10 * k}px ${MONO}`;
  context.textBaseline = 'top';
  const last = Math.ceil((start + (width / k) * secondsPerPixel) / minor);
  for (let tick = Math.floor(start / minor); tick <= last; tick++) {
    const time = (tick / MINORS) * major;
    const x = Math.round(((time - start) / secondsPerPixel) * k);
    const isMajor = tick % MINORS === 0;
    context.fillStyle = isMajor ? THEME.line2 : THEME.line;
    uprightLine(surface, x, height * (isMajor ? 0.45 : 0.7), height);
    if (!isMajor || time < 0) continue;
    const text = formatTime(time, decimals);
    // Cut off, "0:45" would read as "0".
    if (x + 4 * k + context.measureText(text).width > width) continue;
    context.fillStyle = THEME.muted;
    context.fillText(text, x + 4 * k, 4 * k);
  }
}

function drawFlags(surface: Surface): void {
  const { context, width, height, k } = surface;
  context.font = `600 ${10 * k}px ${SANS}`;
  context.textBaseline = 'middle';
  const top = height - 16 * k;
  A.markers.forEach((marker, index) => {
    const x = sampleToX(marker) * k;
    const next = A.markers[index + 1];
    if (x > width || (next !== undefined && sampleToX(next) < 0)) return;
    const text = flagText(index, A.mnames[marker]);
    // A name ends where the next flag stands.
    const room = next === undefined ? Number.POSITIVE_INFINITY : (sampleToX(next) - 2) * k - x;
    const size = Math.max(14 * k, Math.min(room, context.measureText(text).width + 8 * k));
    context.fillStyle = THEME.brass;
    uprightLine(surface, x, 0, height);
    context.save();
    context.beginPath();
    context.rect(Math.round(x), top, size, 14 * k);
    context.fill();
    context.clip();
    context.fillStyle = FLAG_INK;
    context.fillText(text, x + 4 * k, top + 7.5 * k);
    context.restore();
  });
}
