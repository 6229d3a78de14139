/** What areas are filled with. */

export interface Gradient {
  /** The colour it starts and the one it ends with. */
  a: string;
  b: string;
  /** Degrees, clockwise; 135 when absent. */
  ang?: number;
  /** From the middle of the box outwards. */
  radial?: boolean;
}

/** A colour as CSS writes it, or a gradient. */
export type GradientFill = string | Gradient;

export interface Stroke {
  /** Width in page pixels. */
  w: number;
  c: string;
}

export interface Shadow {
  x: number;
  y: number;
  /** Blur in page pixels. */
  b: number;
  c: string;
}
