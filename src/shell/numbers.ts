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

/** 0.5 reads as "50 %", with a space as before every unit. */
export function fmtPercent(share: number): string {
  return `${Math.round(share * 100)} %`;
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
