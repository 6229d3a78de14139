/** How a track's levels and places are written. */

/** "+2.5 dB", "-6.0 dB", "0.0 dB" */
export function formatDb(level: number): string {
  return `${level > 0 ? '+' : ''}${level.toFixed(1)} dB`;
}

/** "C", "L50", "R100" */
export function formatPan(pan: number): string {
  if (Math.abs(pan) < 0.025) return 'C';
  return `${pan < 0 ? 'L' : 'R'}${Math.round(Math.abs(pan) * 100)}`;
}
