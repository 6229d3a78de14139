/** Canvases that nobody sees. */

export function newCanvas(w: number, h: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  // Sizes are rounded, and zero or less becomes one pixel: 0.4 gives 1.
  canvas.width = Math.max(1, Math.round(w));
  canvas.height = Math.max(1, Math.round(h));
  return canvas;
}
