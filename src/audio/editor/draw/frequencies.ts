/** The spectrogram's frequency axis: logarithmic, from the top of a channel's lane (0) to its bottom (1). */
import { clamp } from '../../../shell';

/** The lowest frequency that shows. */
const FLOOR_HZ = 40;

export function freqAtFraction(fraction: number, sr: number): number {
  return FLOOR_HZ * (sr / 2 / FLOOR_HZ) ** (1 - clamp(fraction, 0, 1));
}

export function fractionOfFreq(hz: number, sr: number): number {
  const nyquist = sr / 2;
  return 1 - Math.log(clamp(hz, FLOOR_HZ, nyquist) / FLOOR_HZ) / Math.log(nyquist / FLOOR_HZ);
}

export function formatFrequency(hz: number): string {
  if (hz < 1000) return `${Math.round(hz)} Hz`;
  return `${(hz / 1000).toFixed(hz >= 10_000 ? 0 : 1)} kHz`;
}
