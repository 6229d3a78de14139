/** Small sums and counts that every editor needs. */

export function clamp(value: number, low: number, high: number): number {
  return Math.min(high, Math.max(low, value));
}

export function dbToGain(decibels: number): number {
  return 10 ** (decibels / 20);
}

/** Silence counts as -240 dB, so that a level never becomes infinite. */
export function gainToDb(gain: number): number {
  return 20 * Math.log10(Math.max(gain, 1e-12));
}

export function radians(degrees: number): number {
  return (degrees * Math.PI) / 180;
}

/** 0.5 reads as "50%". */
export function fmtPercent(share: number): string {
  return `${Math.round(share * 100)}%`;
}

/** "1 file", "2 files" */
export function counted(count: number, one: string): string {
  return `${count} ${count === 1 ? one : `${one}s`}`;
}

/** To a whole number of steps: 0.1 keeps one decimal. */
export function roundTo(value: number, step: number): number {
  // Without the second rounding, three steps of 0.1 would read 0.30000000000000004.
  return Number((Math.round(value / step) * step).toFixed(10));
}

/** The first place at which something is so, when it is so at all later ones, too; `count` where it never is. */
export function firstPlace(count: number, isSo: (place: number) => boolean): number {
  let [low, high] = [0, count];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (isSo(middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** The one that such a share of them is below; not-a-number when there are none. */
export function quantile(values: ArrayLike<number>, share: number): number {
  const sorted = new Float64Array(values).sort();
  return sorted[Math.floor(sorted.length * share)] ?? Number.NaN;
}

/** The one in the middle. */
export const median = (values: ArrayLike<number>): number => quantile(values, 0.5);

/** What would stand at that place if they were sorted. Puts them in order only as far as that takes. */
export function sortedAt(values: Float32Array, place: number): number {
  let [first, last] = [0, values.length - 1];
  while (first < last) {
    const middle = values[(first + last) >> 1]!;
    let [low, high] = [first, last];
    while (low <= high) {
      while (values[low]! < middle) low++;
      while (values[high]! > middle) high--;
      if (low > high) break;
      const value = values[low]!;
      values[low++] = values[high]!;
      values[high--] = value;
    }
    if (place <= high) last = high;
    else if (place >= low) first = low;
    else break;
  }
  return values[place] ?? 0;
}
