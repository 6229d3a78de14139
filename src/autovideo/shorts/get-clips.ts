/** A file for every row of a short. */
import type { StockItem } from '../../library';
import { Failure } from '../../shell';
import { outside } from './outside';
import type { ShortsRow } from './rows-of-list';
import type { Report } from './voiceover';

/** So many results are tried for a row. */
const TRIES = 3;

/**
 * In the order of the rows. `find` searches for a row that has nothing yet. Fails with "noclips" when there is nothing at
 * all.
 */
export async function getClips(
  rows: readonly ShortsRow[],
  find: (row: ShortsRow) => Promise<void>,
  report: Report,
  signal: AbortSignal,
): Promise<File[]> {
  const open = rows.filter(({ file, stock }) => !file && !stock);
  for (const [i, row] of open.entries()) {
    report(0.02 + (0.1 * i) / open.length, `Finding a clip for “${row.name}”…`);
    await find(row);
    signal.throwIfAborted();
  }

  const wanted = rows.filter(({ file, stock }) => !file && stock);
  const tried = new Set<string>();
  /** A result that several rows have is downloaded once. */
  const got = new Map<string, File>();
  const fetch = async (item: StockItem, k: number): Promise<File | null> => {
    const known = got.get(item.id);
    if (known) return known;
    const status = `Downloading clip ${k + 1} of ${wanted.length}…`;
    const tell = (fraction: number) => report(0.12 + (0.38 * (k + fraction)) / wanted.length, status);
    tell(0);
    tried.add(item.id);
    const file = await outside.fetch(item, tell, signal).catch(() => null);
    signal.throwIfAborted();
    if (file) got.set(item.id, file);
    return file;
  };

  const chosen = new Set(wanted.map(({ stock }) => stock!.list[stock!.i]!.id));
  const files = rows.map(({ file }) => file ?? null);
  for (const [k, row] of wanted.entries()) {
    const { list, i } = row.stock!;
    const others = [...list.slice(i + 1), ...list.slice(0, i)].filter(({ id }) => !chosen.has(id));
    for (const item of [list[i]!, ...others].slice(0, TRIES)) {
      const file = await fetch(item, k);
      if (!file) continue;
      files[rows.indexOf(row)] = file;
      break;
    }
  }

  // What else was found for the others, before any clip comes twice.
  const spare = wanted.flatMap(({ stock }) => stock!.list.slice(0, 2 * TRIES));
  for (const [i, file] of files.entries()) {
    const item = file ? undefined : spare.find(({ id }) => !tried.has(id));
    if (item) files[i] = await fetch(item, wanted.length - 1);
  }
  const found = files.filter((file) => file !== null);
  if (found.length === 0) throw new Failure('noclips');
  let next = 0;
  return files.map((file) => file ?? found[next++ % found.length]!);
}
