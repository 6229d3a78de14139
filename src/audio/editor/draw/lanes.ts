/** How the channels share the main canvas: a lane each, from top to bottom. */
import type { Surface } from './surface';

/** The waveform reaches this far from a lane's centre to its edge. */
const FILL = 0.9;
/** Louder than full scale, as 32-bit files may be, a sound stays within its lane. */
export const HIGHEST = 1 / FILL;

export interface Lane {
  top: number;
  height: number;
  centre: number;
  /** What full scale reaches above and below the centre. */
  half: number;
}

export function lanesOf({ height }: Surface, channels: number): Lane[] {
  const size = height / channels;
  return Array.from({ length: channels }, (_, index) => {
    const top = index * size;
    return { top, height: size, centre: top + size / 2, half: (size / 2) * FILL };
  });
}
