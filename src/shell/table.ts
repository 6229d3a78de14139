/** Tables that rooms add rows to: views, players, tools, menu rows, file openers and the like. */

export interface Row {
  readonly id: string;
  /** Rows stand by ascending order; equal ones in the order in which they were added. Default 0. */
  readonly order?: number;
}

export interface Table<R extends Row> {
  /** Adds rows; an id that is taken is refused. */
  add(...rows: R[]): void;
  rows(): readonly R[];
  find(id: string): R | undefined;
}

/** Makes a table; its owner may give the first rows at once. */
export function table<R extends Row>(name: string, first: readonly R[] = []): Table<R> {
  let sorted: readonly R[] = [];
  const rows: Table<R> = {
    add(...rows) {
      for (const row of rows) {
        if (sorted.some((known) => known.id === row.id)) {
          throw new Error(`The table "${name}" already has a row "${row.id}".`);
        }
        sorted = [...sorted, row].sort((a, b) => (a.order ?? 0) - (b.order ?? 0));
      }
    },
    rows: () => sorted,
    find: (id) => sorted.find((row) => row.id === id),
  };
  rows.add(...first);
  return rows;
}
