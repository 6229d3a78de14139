/** Cards of many shapes in columns. */

export interface Columns {
  readonly count: number;
  readonly gap: number;
}

/** As many as there is room for, when none may be narrower than that. */
export function columnsFor(width: number, least: number, gap: number, most: number): Columns {
  return { count: Math.min(most, Math.max(1, Math.floor((width + gap) / (least + gap)))), gap };
}

/**
 * Each card joins the column that is shortest, in order, so that none moves when more come. Answers the column and the
 * top of each, and how high it all is.
 */
export function intoColumns(
  heights: readonly number[],
  count: number,
): { places: { column: number; top: number }[]; height: number } {
  const ends = Array<number>(count).fill(0);
  const places = heights.map((height) => {
    const top = Math.min(...ends);
    const column = ends.indexOf(top);
    ends[column] = top + height;
    return { column, top };
  });
  return { places, height: Math.max(...ends) };
}
