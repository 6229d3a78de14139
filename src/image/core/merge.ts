/**
 * Edits from several sides, put together by page, layer and field. What only one side has changed counts; nothing else
 * is touched. It needs nothing of the page, so the server works with it, too.
 */
import { diff3Merge, diffIndices } from 'node-diff3';
import type { DesignDocument, DesignLayer, DesignPage } from './types';

export interface SharedPage extends DesignPage {
  id: string;
}

/** What of a design is the same for everybody. Nobody changes one: the next shares what stayed as it was. */
export type SharedDesign = Readonly<
  Omit<DesignDocument, 'layers' | 'bg' | 'cur' | 'room' | 'smartOf' | 'pages'>
> & { readonly pages: readonly SharedPage[] };

/** Whose value counts where both sides have changed the same field. */
export type Winner = 'mine' | 'theirs';

export interface Merged {
  readonly design: SharedDesign;
  /** The fields of which one side's value was lost: "p1/l2/text". */
  readonly clashes: readonly string[];
  /** Texts that both sides have changed: their lines may be others now. */
  readonly mixed: readonly string[];
}

type Fields = Readonly<Record<string, unknown>>;
interface Item {
  readonly id: string;
}

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Whether both are written the same: a field without a value is no field. */
export function sameValue(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (Array.isArray(a)) {
    return Array.isArray(b) && a.length === b.length && a.every((item, i) => sameValue(item, b[i]));
  }
  if (!isRecord(a) || !isRecord(b)) return false;
  let more = 0;
  for (const key in a) {
    if (a[key] === undefined) continue;
    if (!sameValue(a[key], b[key])) return false;
    more++;
  }
  for (const key in b) if (b[key] !== undefined) more--;
  return more === 0;
}

/** Records in which each entry is set by itself: the sliders of a photo, the styles of a layer. */
const RECORDS = ['adj', 'fx'];

/** What a text that is as high as its lines, and called like its first words, gets from them. */
const FROM_WORDS = ['h', 'name'];

/** Stands where the cursor is, for a moment. */
const CURSOR = '\uE000';
/**
 * Chinese, Japanese, Thai and their neighbours know no spaces: each letter counts as a word. So does the cursor, and a word
 * that it follows may still grow.
 */
const UNSPACED = ['Han', 'Hira', 'Kana', 'Thai', 'Laoo', 'Khmr', 'Mymr']
  .map((script) => `\\p{scx=${script}}`)
  .join('')
  .concat(CURSOR);
const WORDS = new RegExp(`[${UNSPACED}]\\p{M}*\\s*|[^\\s${UNSPACED}]+\\s*|^\\s+`, 'gu');
const wordsOf = (text: string): string[] => text.match(WORDS) ?? [];
const ENDS_IN_WORD = new RegExp(`[^\\s${UNSPACED}]$`, 'u');
const BEGINS_IN_WORD = new RegExp(`^[^\\s${UNSPACED}]`, 'u');

const isOneWord = (text: string, next: string) => ENDS_IN_WORD.test(text) && BEGINS_IN_WORD.test(next);

/** What somebody has changed within a passage: one stretch, from one of its parts up to another. */
interface Change {
  readonly from: number;
  readonly to: number;
  readonly letters: string;
}

function changeOf(before: readonly string[], after: readonly string[]): Change {
  const most = Math.min(before.length, after.length);
  let from = 0;
  while (from < most && before[from] === after[from]) from++;
  let same = 0;
  while (same < most - from && before.at(-1 - same) === after.at(-1 - same)) same++;
  return { from, to: before.length - same, letters: after.slice(from, after.length - same).join('') };
}

/** What stands there now; where nothing does, what was taken away. */
const partOf = (before: readonly string[], { from, to, letters }: Change) =>
  letters || before.slice(from, to).join('');

/**
 * Whether two changes, one behind the other, lie in the same word. One that was taken away with its space is no part of
 * the next.
 */
function areInOneWord(before: readonly string[], first: Change, last: Change): boolean {
  const [end, start] = [partOf(before, first).slice(-1), partOf(before, last).slice(0, 1)];
  return !/\s/.test(end + before.slice(first.to, last.from).join('') + start);
}

/** In letters. What is written into longer passages counts as one stretch. */
const LONGEST_PASSAGE = 500;

/** Place by place; but where a word has got letters and lost others, one stretch of it was replaced. */
function lettersOf(passage: string, text: string): Change[] {
  const [before, after] = [[...passage], [...text]];
  const stretch = changeOf(before, after);
  if (stretch.from === stretch.to || !stretch.letters || text.length > LONGEST_PASSAGE) return [stretch];
  const changes: Change[] = [];
  for (const { buffer1, buffer2Content } of diffIndices(before, after)) {
    const [start, length] = buffer1;
    let change: Change = { from: start, to: start + length, letters: buffer2Content.join('') };
    for (let last = changes.at(-1); last; last = changes.at(-1)) {
      const between = before.slice(last.to, change.from).join('');
      const gone = before.slice(last.from, change.to).join('');
      const letters = last.letters + between + change.letters;
      if (gone.endsWith(between) && letters.endsWith(between)) {
        // Of "Tea  Milk", "Tea" and a space, or "Tea " at once.
        const to = change.to - [...between].length;
        change = { from: last.from, to, letters: letters.slice(0, letters.length - between.length) };
      } else if (areInOneWord(before, last, change)) {
        change = { from: last.from, to: change.to, letters };
      } else break;
      changes.pop();
    }
    changes.push(change);
  }
  return changes;
}

interface Part {
  readonly letters: string;
}

/** In letters. In longer texts, all words count the same. */
const LONGEST_WEIGHED = 5000;

/**
 * What somebody has changed, word by word: one stretch of a long text. Of words that have changed places, the shorter ones
 * were moved.
 */
function writingOf(origin: string, text: string, isLong: boolean): Change[] {
  if (isLong) return [changeOf([...origin], [...text])];
  const [before, after] = [wordsOf(origin), wordsOf(text)];
  const isWeighed = origin.length + text.length < LONGEST_WEIGHED;
  const known = new Map<string, readonly Part[]>();
  const same = (word: string, letters: readonly string[]) => {
    const parts = known.get(word) ?? letters.map((part) => ({ letters: part }));
    known.set(word, parts);
    return parts;
  };
  // A letter is the same only in the same word, whatever spaces stand behind that.
  const partsOf = (words: readonly string[]) =>
    words.flatMap((word) => {
      if (!isWeighed) return same(word, [word]);
      const end = word.trimEnd();
      const spaces = [...word.slice(end.length)];
      return [
        ...same(end, [...end]),
        ...spaces.flatMap((space, i) => same(end + spaces.slice(0, i + 1).join(''), [space])),
      ];
    });
  const lettersIn = (parts: readonly Part[]) => parts.map(({ letters }) => letters).join('');
  const parts = partsOf(before);
  let [done, start] = [0, 0];
  return diffIndices(parts, partsOf(after)).flatMap(({ buffer1: [first], buffer1Content, buffer2Content }) => {
    while (done < first) start += [...parts[done++]!.letters].length;
    const changes = lettersOf(lettersIn(buffer1Content), lettersIn(buffer2Content));
    return changes.map(({ from, to, letters }) => ({ from: start + from, to: start + to, letters }));
  });
}

/** Whether both have changed one word, or one number: nobody would have meant what comes of that. */
function isClash(before: readonly string[], first: Change, last: Change): boolean {
  // Two may have typed one space, which each of them takes back.
  const haveBothTaken = [first, last].every(
    ({ from, to }) => from < to && /\S/.test(before[from]! + before[to - 1]!),
  );
  const isReplaced = haveBothTaken && (first.letters || last.letters) !== '';
  // Words stay that one puts into what the other takes away.
  if (last.from < first.to) return isReplaced || (last.from === last.to && first.letters !== '');
  const isOneNumber =
    /\p{Nd}$/u.test(partOf(before, first)) &&
    /^\p{Nd}/u.test(partOf(before, last)) &&
    /^[\p{Nd}.,]*$/u.test(before.slice(first.to, last.from).join('')) &&
    /\p{Nd}/u.test(before.slice(Math.max(0, first.from - 1), last.to + 1).join(''));
  return isOneNumber || (isReplaced && areInOneWord(before, first, last));
}

/** What two people have written into one text, also while both are typing; `null` where that can't be put together. */
function mergedText(origin: string, mine: string, theirs: string, isLong: boolean): string | null {
  const before = [...origin];
  const changes = [mine, theirs].flatMap((text, side) =>
    writingOf(origin, text, isLong).map((change) => ({ change, side })),
  );
  // At the same place, whoever goes on with a word stays beside it. My words stay beside the one that follows them.
  const goesOn = ({ change: { from, letters }, side }: (typeof changes)[number]) =>
    Number(isOneWord(before[from - 1] ?? '', letters)) -
    Number(isOneWord(side === 0 ? letters.trimEnd() : letters, before[from] ?? ''));
  changes.sort((a, b) => a.change.from - b.change.from || a.change.to - b.change.to || goesOn(b) - goesOn(a));
  let merged = '';
  /** Whether a word has ended since, in what each of them has written. */
  const isApart = [false, false];
  const put = (letters: string) => {
    merged += (isApart[0] && isApart[1] && isOneWord(merged, letters) ? ' ' : '') + letters;
    isApart.fill(false);
  };
  let at = 0;
  /** Up to where each of them has taken letters away. */
  const gone = [0, 0];
  /** What each of them has done to the word that we're in. */
  const last: [Change?, Change?] = [];
  const goTo = (place: number) => {
    while (at < place) {
      const end = Math.min(place, ...gone.filter((to) => to > at));
      const letters = before.slice(at, end).join('');
      const isKept = gone.map((to) => to <= at);
      const isEnd = /\s/.test(letters);
      if (isKept[0] && isKept[1]) {
        put(letters);
        if (isEnd) last.fill(undefined);
      } else if (isEnd) for (const side of [0, 1]) isApart[side] ||= isKept[side]!;
      at = end;
    }
  };
  for (const { change, side } of changes) {
    goTo(change.from);
    const other = last[1 - side];
    if (other && isClash(before, other, change)) return null;
    last[side] = change;
    gone[side] = change.to;
    // Both may have written the same.
    if (!change.letters || sameValue(other, change)) continue;
    isApart[1 - side] = true;
    put(change.letters);
    isApart[1 - side] = true;
  }
  goTo(before.length);
  return merged;
}

/** Two people write at the same place of a table: both can only have added rows. */
function bothRows(mine: string, theirs: string): string | null {
  if (mine.endsWith('\n') || theirs.startsWith('\n')) return mine + theirs;
  return theirs.endsWith('\n') || mine.startsWith('\n') ? theirs + mine : null;
}

/** What two people have entered into the same cells of a table or chart; `null` where that can't be put together. */
function mergedCells(
  before: readonly string[],
  mine: readonly string[],
  theirs: readonly string[],
): string | null {
  const [here, there] = [changeOf(before, mine), changeOf(before, theirs)];
  const isFirst = here.from < there.from || (here.from === there.from && here.to <= there.to);
  const [first, last] = isFirst ? [here, there] : [there, here];
  if (first.to > last.from) return null;
  const stays = (from: number, to?: number) => before.slice(from, to).join('');
  // Neither has taken anything away.
  const isSamePlace = here.from === there.to && there.from === here.to;
  const both = isSamePlace
    ? bothRows(here.letters, there.letters)
    : first.letters + stays(first.to, last.from) + last.letters;
  return both === null ? null : stays(0, first.from) + both + stays(last.to);
}

interface Writing {
  /** What two sides of a text are compared by. */
  partsOf(text: string): string[];
  /** Puts together what both have made of one passage; `null` where that can't be. */
  both(origin: string, mine: string, theirs: string, isLong: boolean): string | null;
  /** How such a passage is looked at then. */
  closer?(origin: string): Writing;
}

const rowsOf = (table: string): string[] => table.match(/[^\n]*\n|[^\n]+/g) ?? [];

/** A row by its name, and the rows that were added above and below it. */
function besideRow(row: string, text: string): { above: string; row: string; below: string } {
  const name = /^[^,;\t\n]+[,;\t]/.exec(row)?.[0];
  const rows = rowsOf(text);
  const at = name && rowsOf(row).length === 1 ? rows.findIndex((one) => one.startsWith(name)) : -1;
  if (at < 0) return { above: '', row: text, below: '' };
  return { above: rows.slice(0, at).join(''), row: rows[at]!, below: rows.slice(at + 1).join('') };
}

/** Cells, and what stands between them. */
function inCells(cells: RegExp): Writing {
  const partsOf = (table: string): string[] => table.match(cells) ?? [];
  return {
    partsOf,
    both: (origin, mine, theirs) => mergedCells(partsOf(origin), partsOf(mine), partsOf(theirs)),
  };
}

const CELLS = inCells(/[^,;\t\n]+|[,;\t\n]/g);
/** "Tea, 2,40 €", "Tea;2,40": where other signs part the cells, a comma between digits belongs to a number. */
const CELLS_WITH_COMMAS = inCells(/(?:[^,;\t\n]|(?<=\d),(?=\d))+|[,;\t\n]/g);

/** Texts into which several people write at once. */
const WRITTEN = {
  text: { partsOf: wordsOf, both: mergedText },
  csv: {
    partsOf: rowsOf,
    both: (origin, mine, theirs) => (origin ? null : (bothRows(mine, theirs) ?? `${mine}\n${theirs}`)),
    closer: (origin) => (/, |[;\t]/.test(origin) ? CELLS_WITH_COMMAS : CELLS),
  },
} satisfies Record<string, Writing>;

/** Pairs of equal words, lines or cells that one merge compares. With more of them, all rooms of the server would have to wait. */
const MOST_COMPARED = 2_000_000;
/** In letters. Longer texts aren't even cut into words. */
const LONGEST_COMPARED = 30_000;

class Merging {
  readonly clashes: string[] = [];
  readonly mixed: string[] = [];
  private compared = 0;
  constructor(private readonly winner: Winner) {}

  private either<T>(path: string, mine: T, theirs: T): T {
    // Once for all passages of a text.
    if (this.clashes.at(-1) !== path) this.clashes.push(path);
    return this.winner === 'mine' ? mine : theirs;
  }

  fields(path: string, origin: Fields, mine: Fields, theirs: Fields, apart = ''): Fields {
    const merged: Record<string, unknown> = {};
    for (const key of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
      if (key === apart || key === '__proto__') continue;
      const value = this.value(`${path}/${key}`, key, origin[key], mine[key], theirs[key]);
      if (value !== undefined) merged[key] = value;
    }
    return merged;
  }

  private value(path: string, key: string, origin: unknown, mine: unknown, theirs: unknown): unknown {
    if (sameValue(origin, mine) || sameValue(mine, theirs)) return theirs;
    if (sameValue(origin, theirs)) return mine;
    if (RECORDS.includes(key) && isRecord(mine) && isRecord(theirs)) {
      return this.fields(path, isRecord(origin) ? origin : {}, mine, theirs);
    }
    const isText = typeof origin === 'string' && typeof mine === 'string' && typeof theirs === 'string';
    if (isText && (key === 'text' || key === 'csv')) return this[key](path, origin, mine, theirs);
    return this.either(path, mine, theirs);
  }

  /** Whether it would take too long to compare all parts of these texts. */
  private areLong(texts: readonly string[], partsOf: Writing['partsOf']): boolean {
    if (texts.some(({ length }) => length > LONGEST_COMPARED)) return true;
    const [origin, ...others] = texts.map(partsOf);
    const counts = new Map<string, number>();
    for (const part of origin!) counts.set(part, (counts.get(part) ?? 0) + 1);
    for (const part of others.flat()) this.compared += 1 + (counts.get(part) ?? 0);
    return this.compared > MOST_COMPARED;
  }

  /** Of a text, only a passage that both have changed may be lost. */
  written(
    path: string,
    { partsOf, both, closer }: Writing,
    ...texts: readonly [string, string, string]
  ): string {
    const isLong = this.areLong(texts, partsOf);
    const [o, a, b] = texts.map((text) => (isLong ? [text] : partsOf(text)));
    const passages = diff3Merge(a!, o!, b!).map(({ ok, conflict }) => {
      if (ok) return ok.join('');
      const [origin, mine, theirs] = [conflict.o.join(''), conflict.a.join(''), conflict.b.join('')];
      const merged = both(origin, mine, theirs, isLong);
      if (merged !== null) return merged;
      if (!closer) return this.either(path, mine, theirs);
      const [here, there] = [besideRow(origin, mine), besideRow(origin, theirs)];
      const row = this.written(path, closer(origin), origin, here.row, there.row);
      return here.above + there.above + row + here.below + there.below;
    });
    return passages.join('');
  }

  text(path: string, ...texts: readonly [string, string, string]): string {
    // The last word has a space behind it, too, like all others.
    const merged = mergedText(`${texts[0]} `, `${texts[1]} `, `${texts[2]} `, this.areLong(texts, wordsOf));
    const isOpen = texts.some((text) => /\s$/.test(text));
    if (merged !== null) return isOpen ? merged.replace(/\s$/, '') : merged.trimEnd();
    // Each word has a space behind it, then, and those at the end stay there.
    const [origin, mine, theirs] = texts.map((text) => text.slice(text.trimEnd().length));
    const words = texts.map((text) => `${text.trimEnd()} `) as [string, string, string];
    return this.written(path, WRITTEN.text, ...words).trimEnd() + (mine === origin ? theirs : mine);
  }

  /** The last row ends like all others. */
  private csv(path: string, ...tables: readonly [string, string, string]): string {
    const rows = tables.map((table) => `${table}\n`) as [string, string, string];
    return this.written(path, WRITTEN.csv, ...rows).replace(/\n$/, '');
  }

  /** What one side has deleted stays if the other one has changed it. */
  list<T extends Item>(
    path: string,
    [origin, mine, theirs]: readonly (readonly T[])[],
    merge: (path: string, origin: T | undefined, mine: T, theirs: T) => T,
  ): readonly T[] {
    if (origin === mine || mine === theirs) return theirs!;
    if (origin === theirs) return mine!;
    const [before, here, there] = [origin!, mine!, theirs!].map(
      (items) => new Map(items.map((item) => [item.id, item])),
    );
    const kept = new Map<string, T>();
    for (const id of new Set([...there!.keys(), ...here!.keys()])) {
      const [old, a, b] = [before!.get(id), here!.get(id), there!.get(id)];
      if (a && b) {
        const isSame = a === b || sameValue(old, a) || sameValue(a, b);
        kept.set(id, isSame ? b : sameValue(old, b) ? a : merge(`${path}/${id}`, old, a, b));
      } else if (!old || !sameValue(old, a ?? b)) kept.set(id, (a ?? b)!);
    }
    return this.order(
      path,
      [before!, here!, there!].map((items) => [...items.keys()]),
      kept,
    );
  }

  /** The order of whoever has changed it, with the others' new ones behind what they were put on. */
  private order<T>(path: string, [origin, mine, theirs]: string[][], items: ReadonlyMap<string, T>): T[] {
    const [inOrigin, inMine, inTheirs] = [new Set(origin), new Set(mine), new Set(theirs)];
    const common = (ids: string[]) =>
      ids.filter((id) => inOrigin.has(id) && inMine.has(id) && inTheirs.has(id)).join();
    const [before, here, there] = [common(origin!), common(mine!), common(theirs!)];
    const isMoved = here !== before && here !== there;
    const isMine = isMoved && (there === before || this.either(`${path}/order`, true, false));
    const [lead, rest] = isMine ? [mine!, theirs!] : [theirs!, mine!];
    const ids = lead.filter((id) => items.has(id));
    const placed = new Set(ids);
    const onTop = new Map<string, string[]>();
    let below = '';
    for (const id of rest) {
      if (placed.has(id)) below = id;
      else if (items.has(id)) {
        const others = onTop.get(below);
        if (others) others.push(id);
        else onTop.set(below, [id]);
      }
    }
    const all = [...(onTop.get('') ?? []), ...ids.flatMap((id) => [id, ...(onTop.get(id) ?? [])])];
    return all.map((id) => items.get(id)!);
  }

  page = (path: string, origin: SharedPage | undefined, mine: SharedPage, theirs: SharedPage): SharedPage =>
    ({
      ...this.fields(path, { ...origin }, { ...mine }, { ...theirs }, 'layers'),
      layers: this.list(path, [origin?.layers ?? [], mine.layers, theirs.layers], this.layer),
    }) as SharedPage;

  private layer = (path: string, origin: DesignLayer | undefined, mine: DesignLayer, theirs: DesignLayer) => {
    const earlier = this.clashes.length;
    const merged = this.fields(path, { ...origin }, { ...mine }, { ...theirs }) as unknown as DesignLayer;
    if ('text' in merged) {
      this.mixed.push(merged.id);
      const own = this.clashes.splice(earlier);
      this.clashes.push(...own.filter((field) => !FROM_WORDS.some((key) => field === `${path}/${key}`)));
    }
    return merged;
  };
}

/** Where the cursor stands in a text that others have changed: at the words where it was. */
export function cursorIn(words: string, before: string, at: number): number {
  // Behind a space at the end, somebody is about to write: not into the word that another one has begun there.
  if (at > before.trimEnd().length && /\s$/.test(words)) {
    return Math.max(words.trimEnd().length + 1, words.length + at - before.length);
  }
  const marked = before.slice(0, at) + CURSOR + before.slice(at);
  const merging = new Merging('mine');
  const place = merging.text('', before, marked, words).indexOf(CURSOR);
  if (merging.clashes.length === 0) return place;
  // Others stand there instead: behind them.
  const after = [...words];
  const { from, letters } = changeOf([...before], after);
  const start = after.slice(0, from).join('').length;
  return at <= start ? at : Math.max(start + letters.length, at + words.length - before.length);
}

/** Puts together what two sides have made of the same design. */
export function mergeDesigns(
  origin: SharedDesign,
  mine: SharedDesign,
  theirs: SharedDesign,
  winner: Winner,
): Merged {
  if (origin === mine || mine === theirs) return { design: theirs, clashes: [], mixed: [] };
  if (origin === theirs) return { design: mine, clashes: [], mixed: [] };
  const merging = new Merging(winner);
  const pages = merging.list('', [origin.pages, mine.pages, theirs.pages], merging.page);
  const fields = merging.fields('', origin, mine, theirs, 'pages');
  // Each side may have deleted the other's last page.
  const design = { ...fields, pages: pages.length > 0 ? pages : theirs.pages } as unknown as SharedDesign;
  return { design, clashes: merging.clashes, mixed: merging.mixed };
}

const found = new WeakMap<readonly Item[], ReadonlyMap<string, Item>>();

/** Pages or layers by their ids. Designs can have very many, so that nobody looks through all for each. */
function byId<T extends Item>(items: readonly T[]): ReadonlyMap<string, T> {
  const known = found.get(items) ?? new Map(items.map((item) => [item.id, item]));
  found.set(items, known);
  return known as ReadonlyMap<string, T>;
}

/** What that item was among earlier ones: most often it stands at the same place. */
function earlier<T extends Item>(items: readonly T[], { id }: T, i: number): T | undefined {
  return items[i]?.id === id ? items[i] : byId(items).get(id);
}

/** That value as it was, if it still is the same; else a copy, which the editor can't change any more. */
function settled<T>(value: T, known: T | undefined): T {
  return known !== undefined && sameValue(value, known) ? known : (JSON.parse(JSON.stringify(value)) as T);
}

function settledItems<T extends Item>(
  items: readonly T[],
  known: readonly T[],
  settle: (item: T, known: T | undefined) => T,
): readonly T[] {
  const settledOnes = items.map((item, i) => settle(item, earlier(known, item, i)));
  const isSame = settledOnes.length === known.length && settledOnes.every((item, i) => item === known[i]);
  return isSame ? known : settledOnes;
}

/**
 * What everybody has of a design that is being edited. The pages must have ids. It shares with an earlier one what
 * hasn't changed since, and is that very one when nothing has.
 */
export function sharedPart(doc: DesignDocument, known?: SharedDesign): SharedDesign {
  const { layers, bg, cur = 0, room: _room, smartOf: _smartOf, pages: list = [], ...fields } = doc;
  const open = { ...list[cur], layers, bg };
  const all = (list.length > 0 ? list.map((page, i) => (i === cur ? open : page)) : [open]) as SharedPage[];
  const pages = settledItems(all, known?.pages ?? [], (page, before) => {
    const { layers: own, ...rest } = page;
    const { layers: old = [], ...oldRest } = before ?? ({} as SharedPage);
    const settledLayers = settledItems(own, old, settled) as DesignLayer[];
    const isSame = settledLayers === old && sameValue(rest, oldRest);
    return isSame ? before! : { ...settled(rest, undefined), layers: settledLayers };
  });
  if (known) {
    const { pages: before, ...oldFields } = known;
    if (pages === before && sameValue(fields, oldFields)) return known;
  }
  return { ...settled(fields, undefined), pages };
}

/**
 * The same in the middle of a gesture, which changes nothing but these layers of the open page: only they are looked
 * at. `null` when others have come, gone or changed places since.
 */
export function movedPart(
  { pages = [], cur = 0, layers: open }: DesignDocument,
  known: SharedDesign,
  moving: readonly DesignLayer[],
): SharedDesign | null {
  const at = known.pages.findIndex(({ id }) => id === pages[cur]?.id);
  const page = known.pages[at];
  if (page?.layers.length !== open.length) return null;
  const layers = [...page.layers];
  let isSame = true;
  for (const layer of moving) {
    const i = open.indexOf(layer);
    const before = layers[i];
    if (before?.id !== layer.id) return null;
    layers[i] = settled(layer, before);
    isSame &&= layers[i] === before;
  }
  return isSame ? known : { ...known, pages: known.pages.with(at, { ...page, layers }) };
}

/** The design for somebody who has that other one: of what is the same in both there is only the id. */
export function packedDesign(design: SharedDesign, known: SharedDesign): object {
  const pages = design.pages.map((page) => {
    const before = byId(known.pages).get(page.id);
    if (!before || before === page) return before ? page.id : page;
    const isKnown = (layer: DesignLayer, i: number) => earlier(before.layers, layer, i) === layer;
    return { ...page, layers: page.layers.map((layer, i) => (isKnown(layer, i) ? layer.id : layer)) };
  });
  return { ...design, pages };
}

/** The whole of a packed design. What came from outside still is as it came. */
export function unpackedDesign(packed: object, known: SharedDesign): object {
  const { pages } = packed as { pages?: unknown };
  const whole = (page: unknown) => {
    const before = byId(known.pages).get(String(isRecord(page) ? page['id'] : page));
    if (!isRecord(page)) return before;
    const { layers } = page;
    if (!before || !Array.isArray(layers)) return page;
    const old = byId(before.layers);
    return { ...page, layers: layers.map((layer) => (typeof layer === 'string' ? old.get(layer) : layer)) };
  };
  return { ...packed, pages: Array.isArray(pages) ? pages.map(whole) : [] };
}
