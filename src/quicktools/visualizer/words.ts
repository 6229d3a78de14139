/** The title, the artist and the times, as a picture that lies over the others. */
import { formatClock, textDirection } from '../../shell';
import { EDGE, isTall, WIDE } from './draw';
import type { VisualizerSettings } from './settings';

const SMALL_FONTS = '"Instrument Sans", system-ui, sans-serif';
const FONTS = `"Montserrat", ${SMALL_FONTS}`;
/** Of the frame's height, where the picture begins: over the title and its shadow. */
const TOP = 0.74;

type Words = Pick<VisualizerSettings, 'title' | 'artist' | 'bar'>;

function drawWords({ artist, bar, title }: Words, W: number, H: number, times: readonly [string, string]) {
  const top = Math.floor(TOP * H);
  const canvas = new OffscreenCanvas(W, H - top);
  const surface = canvas.getContext('2d')!;
  surface.translate(0, -top);
  const r = Math.min(W, H);
  const tall = isTall(W, H);
  const size = (tall ? 0.055 : 0.05) * r;
  const [x, y] = tall ? [W / 2, 0.8 * H] : [EDGE * W, 0.84 * H];
  surface.textAlign = tall ? 'center' : 'left';
  surface.shadowColor = 'rgba(0,0,0,.6)';
  surface.shadowBlur = 0.015 * r;
  surface.fillStyle = '#fff';
  surface.font = `800 ${size}px ${FONTS}`;
  surface.direction = textDirection(title);
  surface.fillText(title, x, y, WIDE * W);
  surface.fillStyle = 'rgba(255,255,255,.72)';
  surface.font = `500 ${0.6 * size}px ${FONTS}`;
  surface.direction = textDirection(artist);
  surface.fillText(artist, x, y + 0.95 * size, WIDE * W);
  surface.shadowBlur = 0;
  if (bar) {
    const above = H - 0.065 * r;
    surface.fillStyle = 'rgba(255,255,255,.65)';
    surface.font = `500 ${0.022 * r}px ${SMALL_FONTS}`;
    surface.textAlign = 'left';
    surface.fillText(times[0], EDGE * W, above);
    surface.textAlign = 'right';
    surface.fillText(times[1], (1 - EDGE) * W, above);
  }
  return canvas.transferToImageBitmap();
}

/** Gives the words at a time in seconds, for use at once: new ones are drawn when they have changed, and the old ones end. */
export function wordsOf(settings: Words, W: number, H: number, length: number): (t: number) => ImageBitmap {
  let shown = '';
  let words: ImageBitmap | null = null;
  return (t) => {
    const now = formatClock(t);
    if (!words || now !== shown) {
      words?.close();
      words = drawWords(settings, W, H, [now, formatClock(length)]);
    }
    shown = now;
    return words;
  };
}
