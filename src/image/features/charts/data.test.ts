/*
 * Checks how typed or pasted text becomes cells, numbers, axis steps and labels. The cases go from
 * the single cell to the whole chart, because the same text can mean different numbers depending
 * on its neighbours. Most expected values pin down a choice between two readings, so a changed
 * pattern in `data.ts` tends to show here first.
 */
import { expect, it } from 'vitest';
import { chartSeries, chartTicks, formatChartValue, parseChartNumber, parseDelimited } from './data';

// Many cases turn on commas without a space. Under three headings, "Jan, 1,100, 900" would make
// four cells if split at each comma, which proves that thousands are written so. "Feb, 1,240"
// therefore stays two cells, while "Mar, 120,80" still fills both columns.
it.each([
  ['a, "1,200", c', [['a', '1,200', 'c']]],
  ['"a;b"\r\n\r\n c ', [['a', 'b'], ['c']]],
  [
    '\tSales\tCosts\nFood, drinks\t1.200,50\t3',
    [
      ['', 'Sales', 'Costs'],
      ['Food, drinks', '1.200,50', '3'],
    ],
  ],
  ['Jan;12,5', [['Jan', '12,5']]],
  ['Source: WHO, 2026\t\t', [['Source: WHO, 2026']]],
  ['Bouquet "Spring"', [['Bouquet "Spring"']]],
  [
    'Tea, 2,40 €, 1,240\nJan,2,40',
    [
      ['Tea', '2,40 €', '1,240'],
      ['Jan', '2', '40'],
    ],
  ],
  [
    'Month, 2024,2025\nJan, 120,80\nFeb, 2,40 €',
    [
      ['Month', '2024', '2025'],
      ['Jan', '120', '80'],
      ['Feb', '2,40 €'],
    ],
  ],
  [
    'Month, Sales, Costs\nJan, 1,100, 900\nFeb, 1,240\nMar, 120,80',
    [
      ['Month', 'Sales', 'Costs'],
      ['Jan', '1,100', '900'],
      ['Feb', '1,240'],
      ['Mar', '120', '80'],
    ],
  ],
  [
    'Plan, Price, Storage\nPro, $1,200,\nTeam, Rs. 1,20,000\nAll, CHF 1,200',
    [
      ['Plan', 'Price', 'Storage'],
      ['Pro', '$1,200', ''],
      ['Team', 'Rs. 1,20,000'],
      ['All', 'CHF 1,200'],
    ],
  ],
  [
    'Name, A, B\nTeam 1, 200,300\nQ2, 5%,10',
    [
      ['Name', 'A', 'B'],
      ['Team 1', '200', '300'],
      ['Q2', '5%', '10'],
    ],
  ],
])('reads the cells of %j', (text, cells) => {
  expect(parseDelimited(text)).toEqual(cells);
});

// Guards the running count of quotes: counting them anew at each comma would take far too long
// here. Every second one of the 200,000 commas has an even number of quotes ahead and ends a cell,
// and the rest of the line adds one more.
it('reads a long line of commas and quotes at once', () => {
  expect(parseDelimited(',"'.repeat(200_000))[0]).toHaveLength(100_001);
});

// Read without knowing the other cells, so the decimal sign is taken to be a point unless the cell
// itself shows otherwise. Text without digits and missing cells give 0.
it.each([
  ['€1,200', 1200],
  ['12,5', 12.5],
  ['1.200,50', 1200.5],
  ['$1,234,567.89', 1_234_567.89],
  ['45%', 45],
  ['-35', -35],
  ['\u2212€35', -35],
  ['$(1,200.50)', -1200.5],
  ['1.200.000', 1_200_000],
  ['₹12,34,567', 1_234_567],
  ['1,20,000.5', 120_000.5],
  ['2.54E+13', 2.54e13],
  ['1.2 each', 1.2],
  ['Fr. 2.50', 2.5],
  ['Rs. 1,20,000', 120_000],
  ['1’240.50', 1240.5],
  ['1\u202f240,50 €', 1240.5],
  ['.5', 0.5],
  ['none', 0],
  [undefined, 0],
])('reads %j as %d', (cell, value) => {
  expect(parseChartNumber(cell)).toBe(value);
});

// For 310, a fifth of 316.2 is 63.24, which rounds up to steps of 100 and ends at 400. From -35 to
// 120 the step is 50, so the axis begins at -50. A chart of zeros still gets four steps.
it.each<[string, number[]]>([
  ['m, a\nJan, 310', [0, 100, 200, 300, 400]],
  ['m, a\nJan, 4050', [0, 1000, 2000, 3000, 4000, 5000]],
  ['m, a, b\nJan, -35, 4\nFeb, 120', [-50, 0, 50, 100, 150]],
  ['m, a\nJan, 0', [0, 1, 2, 3, 4]],
])('gives %j the axis %j', (csv, ticks) => {
  expect(chartTicks(chartSeries(csv))).toEqual(ticks);
});

// "1.240" alone is unclear. Beside "980" it is 1240, but "0.980", "2.5" or "1234.567" in another
// row shows that the point is a decimal sign, and it becomes 1.24.
it.each([
  ['m;a\nJan;1.200,50\nFeb;3.100\nMar;0,125', [1200.5, 3100, 0.125]],
  ['m;a\nJan;12,5 %\nFeb;3.100', [12.5, 3100]],
  ['m, a\nJan, "1,200"\nFeb, 3.125', [1200, 3.125]],
  ['m, a\nJan, 1,240\nFeb, 980', [1240, 980]],
  ['m, a\nTea, 2,40 €\nCake, 3 €', [2.4, 3]],
  ['city;people\nHamburg;1.862.000\nBremen;577.000', [1_862_000, 577_000]],
  ['m;a\nJan;1.240\nFeb;980\nMär;2.150 €\nApr;-1.200.000', [1240, 980, 2150, -1_200_000]],
  ['m, a\nJan, 1.240\nFeb, 0.980', [1.24, 0.98]],
  ['m, a\nJan, 1.240\nFeb, 2.5', [1.24, 2.5]],
  ['m, a\nJan, 1.240\nFeb, 1234.567', [1.24, 1234.567]],
])('reads the numbers of %j as one person writes them', (csv, values) => {
  // Compares the first series only, as each text here has just one.
  expect(chartSeries(csv).series[0]!.values).toEqual(values);
});

// Shortening begins at 10,000, so 9000 stays whole. Below 0.1 two significant digits are kept, or
// 0.0055 would become 0.01. A percent sign goes behind the number, other units in front.
it.each([
  [9000, '', '9000'],
  [0.0055, '', '0.0055'],
  [12_500, '', '12.5k'],
  [48_000, '', '48k'],
  [1_500_000, '€', '€1.5M'],
  [12_000_000, '', '12M'],
  [1 / 3, '%', '0.33%'],
])('writes %d with the unit %j as %s', (value, unit, text) => {
  expect(formatChartValue(value, unit)).toBe(text);
});
