/** The tempo of somebody who taps along. */

const PAUSE_MS = 2500;

/** Adds a tap to the last ones; a pause starts anew. */
export function addTap(taps: readonly number[], now: number, most: number): number[] {
  return [...(now - (taps.at(-1) ?? 0) > PAUSE_MS ? [] : taps), now].slice(-most);
}

/** In beats a minute, for two taps or more. */
export function tempoOf(taps: readonly number[]): number {
  return (60_000 * (taps.length - 1)) / (taps.at(-1)! - taps[0]!);
}
