/** What people type or paste into charts and tables, as rows, numbers and axes. */
import { roundTo } from '../../../shell';

/** Quotes around a cell, or what a semicolon has left of them; those of its own words stay. */
function unquoted(cell: string): string {
  const isOneEnd = /^"|"$/.test(cell) && !(cell.startsWith('"') && cell.endsWith('"'));
  if (isOneEnd && cell.split('"').length % 2 === 1) return cell;
  return cell.replace(/^"/, '').replace(/"$/, '');
}

/** `isSpaced`: commas without a space may stand within numbers. */
function cellsOf(whole: string, isSpaced: boolean): string[] {
  // Cells from a spreadsheet hold commas of their own: "1.200,50", "Food, drinks". The others may be empty.
  const isPasted = /[\t;]/.test(whole);
  const line = whole.trimEnd();
  let quotesAhead = line.split('"').length - 1;
  let start = 0;
  const cells: string[] = [];
  for (let i = 0; i <= line.length; i++) {
    const sign = line[i];
    if (sign === '"') quotesAhead--;
    const isEnd =
      sign === undefined ||
      sign === '\t' ||
      sign === ';' ||
      (sign === ',' && !isPasted && quotesAhead % 2 === 0 && !(isSpaced && /\d/.test(line.charAt(i + 1))));
    if (!isEnd) continue;
    cells.push(unquoted(line.slice(start, i).trim()));
    start = i + 1;
  }
  return cells;
}

/** "Tea, 2,40 €": where a space follows each comma between cells, one without it is part of a number, unless of years. */
const isSpaced = (line: string) => line.includes(', ') && !/(?<!\d),[^ ]|,[^ \d]|\d{4},\d{4}/.test(line);

/** "2,40 €", "$1,200", "Rs. 1,20,000" */
const WITH_UNIT = /\d,\d+ ?[^\d, ]|(\p{Sc}|\b(CHF|EUR|GBP|INR|USD|S?Fr|Rs)\.?)\s?\d+,\d/u;
/** "1,240" and "2,5" */
const WITHOUT = [/\d,\d{3}(?!\d)/, /\d,(\d{1,2}|\d{4,})(?!\d)/];

/** Rows of cells, which end at tabs, semicolons, or commas outside quotes. */
export function parseDelimited(text: string): string[][] {
  const rows = text
    .split(/\r?\n/)
    .filter((line) => line.trim())
    .map((line) => ({ line, cells: cellsOf(line, isSpaced(line)), most: cellsOf(line, false) }));
  const columns = rows[0]?.cells.length ?? 0;
  // "Jan, 120,80" fills two columns, unless a row that has no room for that shows that numbers are written so.
  const written = WITHOUT.filter((way) =>
    rows.some(({ line, most }) => most.length > columns && way.test(line)),
  );
  const isNumber = (line: string) => [WITH_UNIT, ...written].some((way) => way.test(line));
  return rows.map(({ line, cells, most }) => (most.length === columns && !isNumber(line) ? most : cells));
}

/** "1.200.000", or "1,20,000" in India: a sign that comes again divides the digits. */
const DIVIDED = /\d([.,])\d{2,3}\1\d{3}(?!\d)/;
/** As spreadsheets show what has no room in its cell. */
const IN_POWERS = /^-?\d([.,]\d+)?e[+-]?\d+$/i;
/** "$(1,200)" is how accounts write what is below zero. */
const IN_BRACKETS = /^\W*\([^a-z()]+\)\W*$/i;

/**
 * The number in a cell, whatever stands around it; 0 when there is none. A single sign before three digits divides the
 * thousands, unless it is known to be the decimal sign.
 */
export function parseChartNumber(cell = '', decimal: '.' | ',' = '.'): number {
  // Tables on web pages have a minus sign of their own.
  const text = cell.trim().replaceAll('\u2212', '-');
  if (IN_POWERS.test(text)) return Number(text.replace(',', '.'));
  // "Fr. 2.50"
  let digits = text.replace(/(?<=\p{L})\.|[^\d.,-]/gu, '');
  const [point, comma] = [digits.lastIndexOf('.'), digits.lastIndexOf(',')];
  const divider = DIVIDED.exec(digits)?.[1];
  if (point >= 0 && comma >= 0) {
    // With both signs there, the last one is the decimal sign.
    digits = digits.replaceAll(comma > point ? '.' : ',', '');
  } else if (divider) {
    digits = digits.replaceAll(divider, '');
  } else {
    digits = digits.replace(decimal === ',' ? /\.(?=\d{3}(?!\d))/g : /,(?=\d{3}(?!\d))/g, '');
  }
  const value = Number.parseFloat(digits.replace(',', '.'));
  if (!Number.isFinite(value)) return 0;
  return IN_BRACKETS.test(text) ? -Math.abs(value) : value;
}

export interface ChartData {
  readonly labels: readonly string[];
  readonly series: readonly { readonly name: string; readonly values: readonly number[] }[];
}

/** "12,5", "1.200,50" or "1.200.000" tells how all the others are written. */
const DECIMAL_COMMA = /^[^,]*\d,(\d{1,2}|\d{4,})[^\d,]*$|\d\.\d{3}\.\d{3}(?!\d)/;

const WITH_POINT = /(?<!\p{L})\.\d/u;
/** "1.240", but neither "0.125" nor "1234.567" */
const IN_THOUSANDS = /^\D*[1-9]\d{0,2}(\.\d{3})+\D*$/;

/** As one person writes all numbers of a chart. */
function decimalSign(cells: readonly string[]): '.' | ',' {
  if (cells.some((cell) => DECIMAL_COMMA.test(cell))) return ',';
  const isDivided = cells.every(
    (cell) => !cell.includes(',') && (!WITH_POINT.test(cell) || IN_THOUSANDS.test(cell)),
  );
  return isDivided ? ',' : '.';
}

export function chartSeries(csv: string): ChartData {
  const [header = [], ...rows] = parseDelimited(csv);
  if (rows.length === 0) return { labels: [], series: [] };
  const decimal = decimalSign(rows.flatMap(([, ...cells]) => cells));
  return {
    labels: rows.map(([label = '']) => label),
    series: header.slice(1).map((name, i) => ({
      name,
      values: rows.map((row) => parseChartNumber(row[i + 1], decimal)),
    })),
  };
}

/** The next of 1, 2, 2.5, 5 and 10, in the number's own power of ten. */
export function niceStep(least: number): number {
  if (!(least > 0)) return 1;
  const power = 10 ** Math.floor(Math.log10(least));
  return power * ([1, 2, 2.5, 5].find((step) => least / power <= step) ?? 10);
}

/** So that nothing touches the end of the axis. */
const HEADROOM = 1.02;

const USUAL_STEPS = 5;
/** Of 1 each, where everything is 0. */
const EMPTY_STEPS = 4;

/** The numbers along the axis, in nice steps from 0 upwards and, when there is something below it, downwards. */
export function chartTicks({ series }: ChartData): number[] {
  let [lowest, highest] = [0, 0];
  for (const value of series.flatMap(({ values }) => values)) {
    lowest = Math.min(lowest, value);
    highest = Math.max(highest, value);
  }
  const step = niceStep(((highest - lowest) * HEADROOM) / USUAL_STEPS);
  const first = Math.floor((lowest * HEADROOM) / step);
  const last = lowest === highest ? EMPTY_STEPS : Math.ceil((highest * HEADROOM) / step);
  return Array.from({ length: last - first + 1 }, (_, i) => (first + i) * step);
}

export function formatChartValue(value: number, unit = ''): string {
  const size = Math.abs(value);
  const digits = (number: number, count: number) => Number(number.toPrecision(count));
  let text = String(size < 0.1 ? digits(value, 2) : roundTo(value, 0.01));
  if (size >= 1e6) text = `${digits(value / 1e6, 3)}M`;
  else if (size >= 1e4) text = `${digits(value / 1000, 3)}k`;
  return unit === '%' ? `${text}%` : `${unit}${text}`;
}
