/** Words over a picture, as people know them. */
import { fontCss, textReady } from '../../image/core';
import { textDirection, upperCase, wrapLines } from '../../shell';

export interface Meme {
  top: string;
  bottom: string;
  style: 'classic' | 'caption';
  /** 5 to 18, percent of the picture's width. */
  size: number;
  upper: boolean;
  color: string;
  font: string;
}

export const memeWeight = (font: string) => (font === 'Inter' ? 800 : 400);
/** Also the rarer ones, whose files come by themselves. */
export const lettersReady = ({ font, top, bottom, upper }: Meme): Promise<void> =>
  textReady({ font, weight: memeWeight(font), text: top + bottom, upper }).catch(() => {});

/** The width by which letters are measured: high pictures get no larger ones. */
export const memeSide = (W: number, H: number) => Math.min(W, 1.4 * H);
/** Of the picture's height: above the top text, and below the bottom one. */
export const MEME_EDGE = 0.03;
export const MEME_WIDTH = 0.94;
const MOST_HEIGHT = 0.42;
const LINE = 1.12;

const linesOf = (context: CanvasRenderingContext2D, text: string, width: number) =>
  wrapLines(context, text, width).filter(Boolean);

function drawCaption(canvas: HTMLCanvasElement, picture: HTMLCanvasElement, W: number, H: number, meme: Meme) {
  const context = canvas.getContext('2d')!;
  const text = [meme.top, meme.bottom].filter((part) => part.trim()).join('\n');
  const size = Math.max(12, (W * meme.size) / 200);
  const setFont = () => {
    context.font = fontCss({ font: meme.font, weight: memeWeight(meme.font), size });
  };
  setFont();
  const lines = linesOf(context, text, 0.9 * W);
  const bar = lines.length > 0 ? Math.round(lines.length * size * 1.22 + size * 1.2) : 0;
  canvas.width = W;
  canvas.height = H + bar;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, W, bar);
  context.drawImage(picture, 0, bar, W, H);
  // A canvas forgets everything with its size.
  setFont();
  context.direction = textDirection(text);
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillStyle = '#111';
  for (const [i, line] of lines.entries()) context.fillText(line, W / 2, 0.6 * size + 1.22 * size * (i + 0.5));
}

function drawClassic(
  context: CanvasRenderingContext2D,
  W: number,
  H: number,
  meme: Meme,
  at: 'top' | 'bottom',
) {
  const given = meme[at];
  if (!given.trim()) return;
  const text = meme.upper ? upperCase(given) : given;
  let size = Math.max(12, (memeSide(W, H) * meme.size) / 100);
  const wrapped = () => {
    context.font = fontCss({ font: meme.font, weight: memeWeight(meme.font), size });
    return linesOf(context, text, MEME_WIDTH * W);
  };
  let lines = wrapped();
  for (let tries = 0; tries < 12 && lines.length * size * LINE > MOST_HEIGHT * H && size >= 14; tries++) {
    size *= 0.88;
    lines = wrapped();
  }
  context.direction = textDirection(text);
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.lineJoin = 'round';
  context.miterLimit = 2;
  context.lineWidth = Math.max(2, 0.16 * size);
  context.strokeStyle = meme.color === '#000000' ? '#fff' : '#000';
  context.fillStyle = meme.color;
  const line = LINE * size;
  // Dots and accents on capitals rise above the line.
  const rise = context.measureText(lines[0]!).actualBoundingBoxAscent + context.lineWidth / 2;
  const first =
    at === 'top'
      ? MEME_EDGE * H + Math.max(line / 2, rise - (MEME_EDGE * H) / 2)
      : H - MEME_EDGE * H - line * (lines.length - 0.5);
  for (const [i, words] of lines.entries()) {
    context.strokeText(words, W / 2, first + i * line);
    context.fillText(words, W / 2, first + i * line);
  }
}

/** Onto a canvas whose longer side is at most `limit`, but for a caption's bar. */
export function drawMeme(
  canvas: HTMLCanvasElement,
  picture: HTMLCanvasElement,
  limit: number,
  meme: Meme,
): void {
  const scale = Math.min(1, limit / Math.max(picture.width, picture.height));
  const [W, H] = [picture.width, picture.height].map((side) => Math.max(1, Math.round(side * scale)));
  if (meme.style === 'caption') {
    drawCaption(canvas, picture, W!, H!, meme);
    return;
  }
  canvas.width = W!;
  canvas.height = H!;
  const context = canvas.getContext('2d')!;
  context.drawImage(picture, 0, 0, W!, H!);
  drawClassic(context, W!, H!, meme, 'top');
  drawClassic(context, W!, H!, meme, 'bottom');
}
