/** Where markers go when a range of the clip is replaced by one of another length. */
import type { MarkerNames, Markers } from './state';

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

/** For `length` samples of which [a, b) are replaced by `n`. */
export function remapMarkers(set: MarkerSet, length: number, a: number, b: number, n: number): MarkerSet {
  const change = n - (b - a);
  return moveMarkers(set, (marker) => {
    let to = marker;
    if (marker >= b) to = marker + change;
    else if (marker >= a) {
      if (n === 0) return null;
      to = Math.round(a + ((marker - a) * n) / (b - a));
    }
    return to >= 0 && to <= length + change ? to : null;
  });
}
