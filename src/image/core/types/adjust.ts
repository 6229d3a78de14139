/** How a photo's pixels are changed while it is drawn. */

export type AdjustKey =
  | 'exp'
  | 'bri'
  | 'con'
  | 'sat'
  | 'vib'
  | 'hue'
  | 'temp'
  | 'tint'
  | 'hi'
  | 'sh'
  | 'vig'
  | 'blur'
  | 'sharp'
  | 'grain'
  | 'gray'
  | 'sepia'
  | 'inv';

export interface PhotoFilterEntry {
  k: string;
  /** 0 to 1; 0.5 when absent. */
  v?: number;
  /** Degrees of a movement's direction. */
  a?: number;
  /** The line in focus, as a fraction of the height. */
  y?: number;
  c1?: string;
  c2?: string;
}

/** Keys that are 0 or absent change nothing. */
export interface PhotoAdjust extends Partial<Record<AdjustKey, number>> {
  /** Levels: black point, white point (255 is neutral), gamma of the midtones (1 is neutral). */
  lvB?: number;
  lvW?: number;
  gam?: number;
  /** Points of the tone curve, 0 to 1 in both directions. */
  curve?: [x: number, y: number][];
  /** Filters, first to last. */
  fl?: PhotoFilterEntry[];
}
