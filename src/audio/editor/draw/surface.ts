/** The editor's canvases, sized for the screen. Drawings measure in CSS pixels times `k`. */
import { byId } from '../../../shell';

/** Beyond this, more pixels cost time and nobody sees them. */
const MAX_RATIO = 2.5;

export const MONO = '"JetBrains Mono", ui-monospace, monospace';
export const SANS = '"Instrument Sans", system-ui, sans-serif';

export interface Surface {
  context: CanvasRenderingContext2D;
  /** Backing pixels. */
  width: number;
  height: number;
  /** Backing pixels per CSS pixel. */
  k: number;
}

/** Gives a canvas its backing size for the screen; answers whether that changed. */
export function fitCanvas(canvas: HTMLCanvasElement): boolean {
  const ratio = Math.min(devicePixelRatio || 1, MAX_RATIO);
  const box = canvas.getBoundingClientRect();
  const width = Math.round(box.width * ratio);
  const height = Math.round(box.height * ratio);
  if (!width || !height || (canvas.width === width && canvas.height === height)) return false;
  canvas.width = width;
  canvas.height = height;
  return true;
}

/** Of a canvas, or of the one with that id; none while it isn't laid out. */
export function surfaceOf(of: string | HTMLCanvasElement): Surface | null {
  const canvas = typeof of === 'string' ? byId<HTMLCanvasElement>(of) : of;
  const context = canvas.getContext('2d', { alpha: false });
  if (!context || !canvas.clientWidth) return null;
  const { width, height } = canvas;
  return { context, width, height, k: width / canvas.clientWidth };
}

export function fill({ context, width, height }: Surface, colour: string): void {
  context.fillStyle = colour;
  context.fillRect(0, 0, width, height);
}

/** An upright line that doesn't blur: it covers whole backing pixels around `x`. */
export function uprightLine({ context, k }: Surface, x: number, top: number, bottom: number, size = 1): void {
  const thickness = Math.max(1, Math.round(size * k));
  context.fillRect(Math.round(x - (thickness - 1) / 2), top, thickness, bottom - top);
}

/** The same, broken into dashes of `dash` CSS pixels every `every`. */
export function dashedLine(surface: Surface, x: number, dash: number, every: number): void {
  const { height, k } = surface;
  for (let y = 0; y < height; y += every * k) uprightLine(surface, x, y, Math.min(height, y + dash * k));
}
