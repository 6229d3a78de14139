/** What people type or paste into charts and tables, as rows, numbers and axes. */
import { roundTo } from '../../../shell';

function cellsOf(line: string): string[] {
  // Cells from a spreadsheet hold commas of their own: "1.200,50", "Food, drinks".
  const isPasted = /[\t;]/.test(line);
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
      (sign === ',' && !isPasted && quotesAhead % 2 === 0);
    if (!isEnd) continue;
    cells.push(line.slice(start, i).trim().replace(/^"/, '').replace(/"$/, ''));
    start = i + 1;
  }
  return cells;
}

/** Rows of cells, which end at tabs, semicolons, or commas outside quotes. */
export function parseDelimited(text: string): string[][] {
  return (
    text
      .split(/\r?\n/)
      .filter((line) => line.trim())
      // A tab at the start stands for an empty corner.
      .map((line) => cellsOf(line.trimEnd()))
  );
}

/** The number in a cell, whatever stands around it; 0 when there is none. */
export function parseChartNumber(cell: string | undefined): number {
  let digits = (cell ?? '').replace(/[^\d.,-]/g, '');
  const [point, comma] = [digits.lastIndexOf('.'), digits.lastIndexOf(',')];
  if (point >= 0 && comma >= 0) {
    // With both signs there, the last one is the decimal sign.
    digits = digits.replaceAll(comma > point ? '.' : ',', '');
  } else {
    digits = digits.replace(/,(?=\d{3}\b)/g, '');
  }
  const value = Number.parseFloat(digits.replace(',', '.'));
  return Number.isFinite(value) ? value : 0;
}

export interface ChartData {
  readonly labels: readonly string[];
  readonly series: readonly { readonly name: string; readonly values: readonly number[] }[];
}

export function chartSeries(csv: string): ChartData {
  const [header = [], ...rows] = parseDelimited(csv);
  if (rows.length === 0) return { labels: [], series: [] };
  return {
    labels: rows.map(([label = '']) => label),
    series: header.slice(1).map((name, i) => ({
      name,
      values: rows.map((row) => parseChartNumber(row[i + 1])),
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

/** The ends of the axis: four nice steps upwards, and as many downwards when there is something below zero. */
export function chartRange({ series }: ChartData): { least: number; most: number } {
  let [lowest, highest] = [0, 0];
  for (const value of series.flatMap(({ values }) => values)) {
    lowest = Math.min(lowest, value);
    highest = Math.max(highest, value);
  }
  return {
    most: 4 * niceStep((highest * HEADROOM) / 4),
    least: lowest < 0 ? -4 * niceStep((-lowest * HEADROOM) / 4) : 0,
  };
}

export function formatChartValue(value: number, unit = ''): string {
  const size = Math.abs(value);
  let text = String(roundTo(value, 0.01));
  if (size >= 1e6) text = `${(value / 1e6).toFixed(size >= 1e7 ? 0 : 1)}M`;
  else if (size >= 1e4) text = `${(value / 1000).toFixed(0)}k`;
  return unit === '%' ? `${text}%` : `${unit}${text}`;
}
