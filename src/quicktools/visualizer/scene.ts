/** Makes ready what stays the same in a whole video. */
import { visualizerBackground } from './background';
import type { Scene } from './draw';
import type { VisualizerSettings } from './settings';

/** Of the frame's shorter side: as large as any style shows the cover. */
const COVER = 0.4;

/** The middle of the picture, small enough to be drawn quickly. */
function squareCover(art: HTMLCanvasElement, side: number): ImageBitmap {
  const canvas = new OffscreenCanvas(side, side);
  const surface = canvas.getContext('2d', { alpha: false })!;
  const scale = side / Math.min(art.width, art.height);
  const [w, h] = [art.width * scale, art.height * scale];
  surface.imageSmoothingQuality = 'high';
  surface.drawImage(art, (side - w) / 2, (side - h) / 2, w, h);
  return canvas.transferToImageBitmap();
}

export function sceneOf(settings: VisualizerSettings, W: number, H: number, length: number): Scene {
  const { art, bar, color, style } = settings;
  const side = Math.ceil(COVER * Math.min(W, H));
  const cover = art && squareCover(art, side);
  return { style, color, bar, length, cover, background: visualizerBackground(settings, W, H) };
}
