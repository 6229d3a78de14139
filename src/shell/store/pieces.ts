/** Long arrays rest in pieces, so that after an edit only what is new in them is written. */

/** The bytes [from, to) of the part that has this id. */
export type Piece = readonly [part: string, from: number, to: number];
/** So many bytes that aren't stored yet. */
type NewPiece = readonly [part: null, from: 0, to: number];
export type Layout = readonly (Piece | NewPiece)[];

/** How an array came from another one: there, the bytes [from, to) were replaced by so many new ones. */
export interface ArrayEdit {
  of: ArrayTrace;
  from: number;
  to: number;
  put: number;
}

/** What is remembered of an array when its memory has gone. */
export interface ArrayTrace {
  edit?: ArrayEdit;
}

export const allNew = (size: number): Layout => [[null, 0, size]];

function cut(layout: Layout, from: number, to: number): Layout {
  let at = 0;
  return layout.flatMap(([part, start, end]): Layout => {
    const first = start + Math.max(0, from - at);
    const last = Math.min(end, start + to - at);
    at += end - start;
    if (last <= first) return [];
    return part === null ? allNew(last - first) : [[part, first, last]];
  });
}

/** What of an array is stored, as far as it came from stored ones by edits; nothing when it didn't. */
export function layoutOf(
  trace: ArrayTrace,
  stored: (trace: ArrayTrace) => Layout | undefined,
): Layout | undefined {
  const edits: ArrayEdit[] = [];
  let layout = stored(trace);
  for (let at = trace; !layout; layout = stored(at)) {
    if (!at.edit) return undefined;
    edits.push(at.edit);
    at = at.edit.of;
  }
  return edits.reduceRight(
    (before, { from, to, put }) => [
      ...cut(before, 0, from),
      ...(put > 0 ? allNew(put) : []),
      ...cut(before, to, Number.POSITIVE_INFINITY),
    ],
    layout,
  );
}
