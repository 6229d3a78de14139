/** Canvases that nobody sees. */

export function newCanvas(w: number, h: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(w));
  canvas.height = Math.max(1, Math.round(h));
  return canvas;
}

/** A larger canvas silently stays empty. */
const MOST_PIXELS = 268_435_456;
const MOST_SIDE = 65_535;

/** How much smaller a picture has to be for a canvas to hold it; 1 for one that fits. */
export function fittingScale(w: number, h: number): number {
  return Math.min(1, Math.sqrt(MOST_PIXELS / (w * h)), MOST_SIDE / Math.max(w, h));
}

export function fitsCanvas(w: number, h: number): boolean {
  return w * h <= MOST_PIXELS && Math.max(w, h) <= MOST_SIDE;
}
