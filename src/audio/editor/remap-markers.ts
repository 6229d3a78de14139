/** Where markers go when a range of the clip is replaced by one of another length, or pieces are cut out of it. */
import type { SampleRange } from '../dsp';

/** Sample positions in ascending order, no two alike. Replaced on every change, never changed in place. */
export type Markers = readonly number[];
/** Names by the marker's sample position. Replaced on every change. */
export type MarkerNames = Readonly<Record<number, string>>;

export interface MarkerSet {
  markers: Markers;
  mnames: MarkerNames;
}

/** Moves each marker by `place`, which gives its new position or `null` when it goes; names go with them. */
export function moveMarkers(
  { markers, mnames }: MarkerSet,
  place: (marker: number) => number | null,
): MarkerSet {
  const moved = new Set<number>();
  const names: Record<number, string> = {};
  for (const marker of markers) {
    const to = place(marker);
    if (to === null) continue;
    moved.add(to);
    const name = mnames[marker];
    if (name) names[to] = name;
  }
  return { markers: [...moved].sort((one, other) => one - other), mnames: names };
}

type Place = (marker: number) => number | null;

/**
 * Where a marker lies after an edit, and where one that lies there lay before it. The clip holds these functions as long
 * as it is open, and they hold whatever is in reach where they are made: no samples may be. The build puts a function
 * that is called in one place only into that place, so all edits share the two below.
 */
export interface MarkerWays {
  readonly on: Place;
  readonly back: Place;
}

/** For `length` samples of which [a, b) are replaced by `n`. */
export function waysOver(length: number, a: number, b: number, n: number): MarkerWays {
  const change = n - (b - a);
  return { on: replaced(length, a, b, n), back: replaced(length + change, a, a + n, b - a) };
}

/**
 * For a clip of which only these ranges stay, end to end. Markers between them go to where they meet, unless only those
 * inside stay.
 */
export function waysOfKept(kept: readonly SampleRange[], onlyInside = false): MarkerWays {
  return {
    on(marker) {
      let length = 0;
      for (const { a, b } of kept) {
        if (marker < b) return onlyInside && marker <= a ? null : length + Math.max(0, marker - a);
        length += b - a;
      }
      return onlyInside ? null : length;
    },
    back(marker) {
      let length = 0;
      for (const { a, b } of kept) {
        if (marker < length + b - a) return a + marker - length;
        length += b - a;
      }
      return kept.findLast(({ a, b }) => a < b)?.b ?? 0;
    },
  };
}

function replaced(length: number, a: number, b: number, n: number): Place {
  const change = n - (b - a);
  return (marker) => {
    let to = marker;
    // What comes behind the clip's end moves nothing.
    if (marker >= b) to = a === length ? marker : marker + change;
    else if (marker >= a) {
      if (n === 0) return null;
      to = Math.round(a + ((marker - a) * n) / (b - a));
    }
    return to >= 0 && to <= length + change ? to : null;
  };
}

/**
 * The markers when an edit is taken back: those that it took come again, and all others stay as they are by now, since
 * setting one is no step. `before` are those of before the edit.
 */
export function markersBack(before: MarkerSet, { on, back }: MarkerWays, now: MarkerSet): MarkerSet {
  const exact = new Map<number, number>();
  const taken: number[] = [];
  for (const marker of before.markers) {
    const to = on(marker);
    // Those that met in one place part again.
    if (to === null || exact.has(to)) taken.push(marker);
    else exact.set(to, marker);
  }
  const { markers, mnames } = moveMarkers(now, (marker) => exact.get(marker) ?? back(marker));
  const names = Object.fromEntries(
    taken.flatMap((marker) => (before.mnames[marker] ? [[marker, before.mnames[marker]]] : [])),
  );
  return {
    markers: [...new Set([...markers, ...taken])].sort((one, other) => one - other),
    mnames: { ...mnames, ...names },
  };
}
