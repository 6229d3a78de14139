/** QR codes. Their width alone says how large the squares are. */
import { encode } from 'uqr';
import { escapeHtml } from '../../../shell';
import { endShadow } from '../pixels/shadow';
import type { QrLayer } from '../types';

/** Squares that stay free on each side, so that a phone finds the code. */
const MARGIN = 2;
const MOST_KEPT = 40;
const WHITE = '#ffffff';
const BLACK = '#000000';

type Matrix = readonly (readonly boolean[])[];
const matrices = new Map<string, Matrix | null>();

/** Rows of squares, `true` for dark ones; none when the text is too long for any code. */
export function qrMatrix(text: string): Matrix | null {
  const known = matrices.get(text);
  if (known !== undefined) return known;
  let matrix: Matrix | null = null;
  try {
    // A code of nothing would be none at all.
    matrix = encode(text || ' ', { ecc: 'M', border: 0 }).data;
  } catch {
    // The longest code is full.
  }
  matrices.set(text, matrix);
  const [oldest] = matrices.keys();
  if (matrices.size > MOST_KEPT && oldest !== undefined) matrices.delete(oldest);
  return matrix;
}

/** Dark squares side by side as one, in a path that measures in squares: one by one they would show seams. */
function outlineOf(matrix: Matrix): string {
  const runs = matrix.flatMap((row, y) => {
    const own: string[] = [];
    for (let x = 0; x < row.length; x++) {
      if (!row[x]) continue;
      const start = x;
      while (row[x + 1]) x++;
      const length = x + 1 - start;
      own.push(`M${start + MARGIN} ${y + MARGIN}h${length}v1h${-length}z`);
    }
    return own;
  });
  return runs.join('');
}

/** The code in its box, and how large a square of it is. */
function drawingOf({ text, w }: QrLayer): { outline: string; side: number } | null {
  const matrix = qrMatrix(text);
  return matrix && { outline: outlineOf(matrix), side: w / (matrix.length + 2 * MARGIN) };
}

export function paintQr(context: CanvasRenderingContext2D, layer: QrLayer): void {
  const { w, h, color, bg = WHITE } = layer;
  if (bg !== 'transparent') {
    context.fillStyle = bg;
    context.fillRect(-w / 2, -h / 2, w, h);
    endShadow(context);
  }
  const drawing = drawingOf(layer);
  if (!drawing) return;
  context.translate(-w / 2, -h / 2);
  context.scale(drawing.side, drawing.side);
  context.fillStyle = color || BLACK;
  context.fill(new Path2D(drawing.outline));
}

export function qrForSvg(layer: QrLayer): string {
  const { w, h, color, bg = WHITE } = layer;
  const [x, y] = [-w / 2, -h / 2];
  const drawing = drawingOf(layer);
  const ground =
    bg === 'transparent' ? '' : `<rect x="${x}" y="${y}" width="${w}" height="${h}" fill="${escapeHtml(bg)}"/>`;
  const code = drawing
    ? `<path transform="translate(${x} ${y}) scale(${drawing.side})" fill="${escapeHtml(color || BLACK)}" d="${drawing.outline}"/>`
    : '';
  return ground + code;
}
