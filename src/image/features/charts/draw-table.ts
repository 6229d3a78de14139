/** Draws tables from their text, into a box around the origin. */
import { clamp } from '../../../shell';
import { isDarkColor, measuringContext, type TableLayer } from '../../core';
import { USUAL_HEADER, USUAL_INK, USUAL_LINES } from './content';
import { parseDelimited } from './data';
import { setLetters, shortened } from './letters';

/** Numbers stand on the right, so that their digits line up. */
const NUMERIC = /^[\d.,%€$£\s-]+$/;

/** Beside a cell's text, as a factor of its size. */
const PADDING = 0.6;
/** Letters become a little smaller before a cell is cut short. */
const LEAST_SHARE = 0.75;

/** Of a row's height. */
const LETTERS = 0.42;

const columnsOf = (rows: readonly (readonly string[])[]) =>
  rows.reduce((most, row) => Math.max(most, row.length), 0);

/** The largest letters at which every cell has room in a column so wide. */
function wholeLetters(
  context: CanvasRenderingContext2D,
  { font, header }: TableLayer,
  rows: readonly (readonly string[])[],
  width: number,
): number {
  const size = 100;
  let widest = 0;
  for (const [r, row] of rows.entries()) {
    setLetters(context, font, r === 0 && header !== false ? 700 : 400, size);
    for (const cell of row) widest = Math.max(widest, context.measureText(cell).width);
  }
  return (size * width) / (1.01 * widest + 2 * PADDING * size);
}

/** How high a table of this width is when its letters fill its rows and no word is cut short. Any height suits no words. */
export function tableHeight(layer: TableLayer): number {
  const rows = parseDelimited(layer.csv);
  if (rows.length === 0) return Infinity;
  const letters = wholeLetters(measuringContext(), layer, rows, layer.w / columnsOf(rows));
  return (rows.length * letters) / LETTERS;
}

export function drawTable(context: CanvasRenderingContext2D, layer: TableLayer): void {
  const { w, h, font, size = Infinity, fg = USUAL_INK, hdr = USUAL_HEADER, bgc } = layer;
  const rows = parseDelimited(layer.csv);
  if (rows.length === 0) return;
  const columns = columnsOf(rows);
  const [left, top, height, width] = [-w / 2, -h / 2, h / rows.length, w / columns];
  const largest = Math.min(LETTERS * height, size);
  const letters = clamp(wholeLetters(context, layer, rows, width), LEAST_SHARE * largest, largest);
  const padding = PADDING * letters;

  context.save();
  if (bgc) {
    context.fillStyle = bgc;
    context.beginPath();
    context.roundRect(left, top, w, h, 0.02 * Math.min(w, h));
    context.fill();
  }
  context.textBaseline = 'middle';
  const [, ...body] = rows;
  /** A header stands over its numbers. */
  const headsNumbers = (c: number) => body.length > 0 && body.every((row) => NUMERIC.test(row[c] || '0'));
  for (const [r, row] of rows.entries()) {
    const isHeader = r === 0 && layer.header !== false;
    const y = top + r * height;
    if (isHeader || (layer.stripe !== false && r % 2 === 0)) {
      context.fillStyle = isHeader ? hdr : 'rgba(127,127,127,.09)';
      context.fillRect(left, y, w, height);
    }
    setLetters(context, font, isHeader ? 700 : 400, letters);
    const onHeader = isDarkColor(hdr) ? '#ffffff' : '#111111';
    context.fillStyle = isHeader ? onHeader : fg;
    for (const [c, cell] of row.entries()) {
      const isNumber = isHeader ? headsNumbers(c) : NUMERIC.test(cell);
      const align = c === 0 ? 'left' : (layer.align ?? (isNumber ? 'right' : 'left'));
      const x = left + c * width;
      context.textAlign = align;
      const at = { left: x + padding, center: x + width / 2, right: x + width - padding }[align];
      context.fillText(shortened(context, cell, width - 2 * padding), at, y + height / 2);
    }
  }

  context.strokeStyle = layer.line ?? USUAL_LINES;
  context.lineWidth = Math.max(1, 0.06 * letters);
  context.beginPath();
  for (let r = 1; r < rows.length; r++) {
    context.moveTo(left, top + r * height);
    context.lineTo(left + w, top + r * height);
  }
  if (layer.lines) {
    for (let c = 1; c < columns; c++) {
      context.moveTo(left + c * width, top);
      context.lineTo(left + c * width, top + h);
    }
    context.rect(left, top, w, h);
  }
  context.stroke();
  context.restore();
}
