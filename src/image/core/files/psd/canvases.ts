/** What the library for Photoshop files draws on in a worker. */
import { initializeCanvas } from 'ag-psd';

/** In memory: what a graphics card has of a thread might go with that. */
function plainCanvas(w: number, h: number): HTMLCanvasElement {
  const canvas = new OffscreenCanvas(w, h);
  canvas.getContext('2d', { willReadFrequently: true });
  return canvas as unknown as HTMLCanvasElement;
}

export function useCanvases(): void {
  initializeCanvas(plainCanvas, (w, h) => new ImageData(w, h));
}
