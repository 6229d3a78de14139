/** The list that somebody types in the maker: its rows, ranks and title stay right whatever is changed. */
import type { StockItem } from '../../library';
import type { Place, ShortsFormat, ShortsIdea } from './format';
import { type ShortsList, trimText } from './list';
import type { ShortsLookKey } from './looks';

/** What was found for a row. */
export interface RowStock {
  /** The first of the queries. */
  q: string;
  /** Best first. */
  list: readonly StockItem[];
  /** The one that was chosen. */
  i: number;
}

export interface ShortsRow {
  name: string;
  place: string;
  /** Words to find its clip by, which came with the name. */
  q?: string | undefined;
  /** The user's own. */
  file?: File | undefined;
  stock?: RowStock | undefined;
  /** Shown in the preview, and small in the list. */
  picture?: CanvasImageSource | undefined;
  thumb?: string | undefined;
  busy?: boolean;
}

export interface ShortsMakerState {
  lk: ShortsLookKey;
  topic: string;
  title: string;
  cta: string;
  rows: ShortsRow[];
}

const newPlace = ({ place }: ShortsFormat): string => place?.usual ?? '';

export const emptyRow = (format: ShortsFormat): ShortsRow => ({ name: '', place: newPlace(format) });

export function startState(format: ShortsFormat, lk: ShortsLookKey = format.looks[0]!): ShortsMakerState {
  const rows = format.items.map(({ name, place, q }) => ({ name, place: trimText(place), q }));
  return { lk, topic: '', title: format.title, cta: format.cta, rows };
}

/** As the short shows it. */
export function listOf(format: ShortsFormat, { title, cta, rows }: ShortsMakerState): ShortsList {
  return {
    title: title.trim() || format.title,
    cta: cta.trim(),
    items: rows.map(({ name, place, q }) => ({
      name: name.trim(),
      q,
      place: format.place?.ranks ? Number(place) : place || undefined,
    })),
  };
}

const LAST = 99;
const rankOf = ({ place }: ShortsRow) => Number.parseInt(place, 10) || LAST;

/** Ranks are those from 1 to the number of rows, each once. */
export function renumber({ place }: ShortsFormat, rows: readonly ShortsRow[]): void {
  if (!place?.ranks) return;
  if (place.ranks === 'countdown') {
    for (const [i, row] of rows.entries()) row.place = String(rows.length - i);
    return;
  }
  const ranked = [...rows].sort((a, b) => rankOf(a) - rankOf(b));
  for (const [i, row] of ranked.entries()) row.place = String(i + 1);
}

/** "Top 5 snacks" follows the number of rows. */
export const countInTitle = (title: string, rows: number): string =>
  title.replace(/\b(top|best|worst)(\s+)\d+/i, `$1$2${rows}`).replace(/^\d+(?=\s+facts\b)/i, String(rows));

/** After rows have come or gone. */
export function rowsChanged(format: ShortsFormat, state: ShortsMakerState): void {
  renumber(format, state.rows);
  state.title = countInTitle(state.title, state.rows.length);
}

/** The row that had this rank takes the one that this row had. */
export function chooseRank(rows: readonly ShortsRow[], row: ShortsRow, rank: string): void {
  const other = rows.find(({ place }) => place === rank);
  if (other) other.place = row.place;
  row.place = rank;
}

/** Empty rows up to this number, as far as the format has them; answers with the first new one. */
export function growTo(format: ShortsFormat, state: ShortsMakerState, wanted: number): number {
  const { max, step } = format.limits;
  const first = state.rows.length;
  while (state.rows.length < wanted && state.rows.length + step <= max) {
    for (let i = 0; i < step; i++) state.rows.push(emptyRow(format));
  }
  if (state.rows.length > first) rowsChanged(format, state);
  return first;
}

/** A row, or the pair that it belongs to. */
export function removeRow(format: ShortsFormat, state: ShortsMakerState, i: number): void {
  const { min, step } = format.limits;
  if (state.rows.length - step < min) return;
  state.rows.splice(i - (i % step), step);
  rowsChanged(format, state);
}

/** What is typed anew needs another clip; one's own file stays. */
export function typeName(row: ShortsRow, name: string): void {
  row.name = name;
  delete row.q;
  dropStock(row);
}

export function dropStock(row: ShortsRow): void {
  if (!row.stock) return;
  delete row.stock;
  delete row.picture;
  delete row.thumb;
}

/** A place as the format has it, whatever an idea says. */
export const soundPlace = ({ place }: ShortsFormat, given: Place | undefined): string =>
  place?.read(trimText(given)) ?? '';

/** Puts a new list in the place of the old one. One's own files stay in their rows. */
export function takeIdea(format: ShortsFormat, state: ShortsMakerState, idea: ShortsIdea): void {
  const { min, max, step } = format.limits;
  const before = state.rows;
  const count = Math.min(max, idea.items.length);
  const rows = idea.items.slice(0, count - (count % step)).map(({ name, search, place }, i): ShortsRow => {
    const { file, picture, thumb } = before[i] ?? {};
    const own = file && { file, picture, thumb };
    return { name: name.trim(), q: search?.trim(), place: soundPlace(format, place), ...own };
  });
  while (rows.length < min) rows.push(emptyRow(format));
  const isRanked =
    new Set(rows.map(rankOf)).size === rows.length && rows.every((row) => rankOf(row) <= rows.length);
  if (format.place?.ranks === 'any' && !isRanked) {
    for (const [i, row] of rows.entries()) row.place = String(i + 1);
  }
  state.rows = rows;
  state.title = idea.title.trim() || state.title;
  state.cta = idea.cta?.trim() || state.cta;
  rowsChanged(format, state);
}
