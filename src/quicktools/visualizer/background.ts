/** What lies behind the moving bars. It stands still, so it is drawn once for each video. */
import type { VisualizerSettings } from './settings';

type Surface = OffscreenCanvasRenderingContext2D;

const GROUND = '#05070a';
/** A little larger than the frame: the blur has no edge then. */
const OVERSIZE = 1.1;

function glow(surface: Surface, W: number, H: number, color: string): void {
  surface.fillStyle = GROUND;
  surface.fillRect(0, 0, W, H);
  const light = surface.createRadialGradient(W / 2, 0.45 * H, 0, W / 2, 0.45 * H, 0.6 * Math.hypot(W, H));
  light.addColorStop(0, color === 'rainbow' ? '#6b3cff' : color);
  light.addColorStop(1, GROUND);
  // At 55 percent the ground shows through even in the middle. The alpha isn't set back, so
  // whatever is drawn here later would be faint, too.
  surface.globalAlpha = 0.55;
  surface.fillStyle = light;
  surface.fillRect(0, 0, W, H);
}

function cover(surface: Surface, W: number, H: number, art: HTMLCanvasElement, blurred: boolean): void {
  // The larger of the two ratios leaves no side uncovered. Art of 1000 × 1000 in a frame of 1920 ×
  // 1080 gets 1.1 × 1.92 = 2.112, so it is drawn 2112 wide and high, from −96, −516.
  const scale = OVERSIZE * Math.max(W / art.width, H / art.height);
  const [w, h] = [art.width * scale, art.height * scale];
  const blur = Math.round(0.04 * Math.min(W, H));
  surface.filter = blurred ? `blur(${blur}px) brightness(.5)` : 'brightness(.55)';
  surface.drawImage(art, (W - w) / 2, (H - h) / 2, w, h);
  // Left on, the blur would go over the vignette as well.
  surface.filter = 'none';
  const edge = 0.6 * Math.hypot(W, H);
  const vignette = surface.createRadialGradient(W / 2, H / 2, 0.3 * Math.min(W, H), W / 2, H / 2, edge);
  vignette.addColorStop(0, 'rgba(0,0,0,0)');
  vignette.addColorStop(1, 'rgba(0,0,0,.55)');
  surface.fillStyle = vignette;
  surface.fillRect(0, 0, W, H);
}

function dark(surface: Surface, W: number, H: number): void {
  const fall = surface.createLinearGradient(0, 0, 0.3 * W, H);
  fall.addColorStop(0, '#11151b');
  fall.addColorStop(1, GROUND);
  surface.fillStyle = fall;
  surface.fillRect(0, 0, W, H);
}

export function visualizerBackground(
  { art, bg, color }: Pick<VisualizerSettings, 'art' | 'bg' | 'color'>,
  W: number,
  H: number,
): ImageBitmap {
  const canvas = new OffscreenCanvas(W, H);
  const surface = canvas.getContext('2d', { alpha: false })!;
  // Settings may name a picture background before there is a cover. Both 'blur' and 'photo' then
  // end in the dark one.
  if (bg === 'color') glow(surface, W, H, color);
  else if (bg !== 'dark' && art) cover(surface, W, H, art, bg === 'blur');
  else dark(surface, W, H);
  return canvas.transferToImageBitmap();
}
