/** The kinds of charts, their colours, and what new charts and tables begin with. */

export type ChartKind = 'bar' | 'hbar' | 'line' | 'area' | 'pie' | 'donut';

/**
 * `label` is the short word and `name` the one that new layers get. Bars and rows share a name, so
 * only `kind` tells them apart.
 */
interface ChartFacts {
  readonly kind: ChartKind;
  readonly label: string;
  readonly name: string;
  /** On a grid of 24 units. */
  readonly icon: string;
}

/**
 * A list, so a kind left out here isn't noticed by the compiler; `imAddChart` would then name its
 * layer just "Chart".
 */
export const CHART_KINDS: readonly ChartFacts[] = [
  { kind: 'bar', label: 'Bars', name: 'Bar chart', icon: 'M4 20h16M7 16v-4M12 16V5M17 16V9' },
  { kind: 'hbar', label: 'Rows', name: 'Bar chart', icon: 'M4 4v16M8 7h11M8 12h7M8 17h4' },
  { kind: 'line', label: 'Line', name: 'Line chart', icon: 'M4 4v16h16M7.5 15l4-5 3 3 5-7' },
  { kind: 'area', label: 'Area', name: 'Area chart', icon: 'M4 20V14l5-5 4 4 7-8v15zM4 14l5-5 4 4 7-8' },
  { kind: 'pie', label: 'Pie', name: 'Pie chart', icon: 'M12 4a8 8 0 1 0 8 8h-8zM16 4.1A8 8 0 0 1 19.9 8H16z' },
  {
    kind: 'donut',
    label: 'Donut',
    name: 'Donut chart',
    icon: 'M12 4a8 8 0 1 0 0 16 8 8 0 1 0 0-16M12 9a3 3 0 1 0 0 6 3 3 0 1 0 0-6M12 4v5M14.6 13.5l4.3 2.5',
  },
];

export const TABLE_ICON = 'M4 5h16v14H4zM4 10h16M4 14.5h16M10 5v14';

/**
 * Takes any string, and what it doesn't know counts as a chart with axes. Adding and switching
 * both size the box by this.
 */
export const isRound = (kind: string) => kind === 'pie' || kind === 'donut';

/**
 * The palettes hold six or eight colours, so a place in the first needn't exist in the others. New
 * charts begin with the first palette.
 */
export const CHART_PALETTES: readonly (readonly string[])[] = [
  ['#6366f1', '#22d3ee', '#f59e0b', '#ef4444', '#10b981', '#a855f7', '#ec4899', '#84cc16'],
  ['#0f172a', '#334155', '#64748b', '#94a3b8', '#cbd5e1', '#e2e8f0'],
  ['#dc2626', '#ea580c', '#f59e0b', '#facc15', '#a3e635', '#22c55e'],
  ['#a5b4fc', '#99f6e4', '#fde68a', '#fecaca', '#bbf7d0', '#f5d0fe'],
  ['#c9a14a', '#e3c58c', '#8a6d2f', '#f3e3bf', '#5c4a20', '#fff6df'],
  ['#2563eb', '#60a5fa', '#93c5fd', '#1e40af', '#bfdbfe', '#1e3a8a'],
];

/**
 * The first row names the columns, the first column holds the labels, and each further column is a
 * series, of which "line" has two. The record demands a sample for every kind.
 */
export const CHART_SAMPLES: Readonly<Record<ChartKind, string>> = {
  bar: 'Month, Sales\nJan, 120\nFeb, 180\nMar, 150\nApr, 220\nMay, 260\nJun, 310',
  hbar: 'Platform, Followers\nTikTok, 48000\nInstagram, 31000\nYouTube, 22000\nX, 9000',
  line: 'Week, Visitors, Sign-ups\n1, 820, 40\n2, 940, 62\n3, 1210, 85\n4, 1380, 120\n5, 1650, 150',
  area: 'Year, Revenue\n2021, 12\n2022, 19\n2023, 31\n2024, 46\n2025, 70',
  pie: 'Channel, Share\nSearch, 45\nSocial, 30\nEmail, 15\nOther, 10',
  donut: 'Budget, Amount\nRent, 1200\nFood, 450\nTransport, 180\nFun, 250\nSavings, 400',
};

/**
 * Every row has four cells, and each comma is followed by a space and only divides cells, so none
 * is read as part of a number.
 */
export const TABLE_SAMPLE = `Plan, Price, Storage, Support
Starter, €0, 5 GB, Email
Pro, €9, 100 GB, Chat
Team, €29, 1 TB, Phone
Enterprise, Custom, Unlimited, Dedicated`;

/**
 * For light pages; `add.ts` takes a light ink where the page is dark.
 */
export const USUAL_INK = '#1f2937';
/**
 * A half-transparent grey shows on light and on dark backgrounds alike.
 */
export const USUAL_LINES = 'rgba(127,127,127,.35)';
export const USUAL_HEADER = '#111827';
