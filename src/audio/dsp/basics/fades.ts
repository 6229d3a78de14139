/** "linear", "exp", or anything else for a soft start and end. */
export type FadeCurve = 'linear' | 'exp' | (string & {});

/** The gain at a position from 0 (silent) to 1 (full). */
export function fadeShape(x: number, curve: FadeCurve): number {
  if (curve === 'linear') return x;
  if (curve === 'exp') return Math.expm1(4 * x) / Math.expm1(4);
  return 0.5 - 0.5 * Math.cos(Math.PI * x);
}
