/** QR codes. Their width alone says how large the squares are. */
import { encode } from 'uqr';
import { endShadow } from '../render/draw-layer';
import type { QrLayer } from '../types';

/** Squares that stay free on each side, so that a phone finds the code. */
const MARGIN = 2;
const MOST_KEPT = 40;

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

interface Run {
  readonly x: number;
  readonly y: number;
  readonly w: number;
}

/** Dark squares side by side as one, in squares from the corner of the margin. */
function runsOf(matrix: Matrix): Run[] {
  return matrix.flatMap((row, y) => {
    const runs: Run[] = [];
    for (let x = 0; x < row.length; x++) {
      if (!row[x]) continue;
      const start = x;
      while (row[x + 1]) x++;
      runs.push({ x: start + MARGIN, y: y + MARGIN, w: x + 1 - start });
    }
    return runs;
  });
}

export function paintQr(context: CanvasRenderingContext2D, layer: QrLayer): void {
  const { w, h, text, color, bg = '#ffffff' } = layer;
  if (bg !== 'transparent') {
    context.fillStyle = bg;
    context.fillRect(-w / 2, -h / 2, w, h);
    endShadow(context);
  }
  const matrix = qrMatrix(text);
  if (!matrix) return;
  const side = w / (matrix.length + 2 * MARGIN);
  // In one go: squares that were filled one by one would show seams.
  context.beginPath();
  for (const run of runsOf(matrix)) {
    context.rect(run.x * side - w / 2, run.y * side - h / 2, run.w * side, side);
  }
  context.fillStyle = color || '#000000';
  context.fill();
}
