/** What a batch of pictures becomes: sizes, colours and names. */
import type { PictureFit, PictureFormat, PictureSize } from './render';

export type BatchMode = 'convert' | 'resize' | 'compress';

export interface BatchSettings {
  /** "keep" leaves each picture what it is. */
  fmt: PictureFormat | 'keep';
  /** 30 to 100. */
  quality: number;
  /** The longest side may have so many pixels; 0 leaves the size. */
  max: number;
  by: 'percent' | 'exact';
  percent: number;
  /** Exact sizes; 0 follows from the other one. */
  W: number;
  H: number;
  keepShape: boolean;
  fit: PictureFit;
  /** The side that was typed last, which wins while the shape is kept. */
  typed: 'W' | 'H';
}

type Shape = { readonly width: number; readonly height: number };

/** The size that each picture gets when it is resized. */
export function resizedTo(settings: BatchSettings, { width, height }: Shape): PictureSize | undefined {
  const { by, percent, W, H, keepShape, fit, typed } = settings;
  const side = (pixels: number) => Math.max(1, Math.round(pixels));
  if (by === 'percent') return { W: side((width * percent) / 100), H: side((height * percent) / 100) };
  if (W && H && !keepShape) return { W, H, fit };
  const byWidth = W && H ? typed === 'W' : W > 0;
  if (byWidth) return { W, H: side((W * height) / width) };
  return H ? { W: side((H * width) / height), H } : undefined;
}

/** Colours of a compressed PNG; 0 keeps them all. */
export function coloursAt(quality: number): number {
  return quality >= 98 ? 0 : Math.round(16 + ((quality - 30) / 68) * 240);
}

/** Equal names get a number, so that unpacking them loses none. */
export function distinctNames(names: readonly string[]): string[] {
  const taken = new Set<string>();
  return names.map((name) => {
    const dot = name.lastIndexOf('.');
    let distinct = name;
    for (let i = 2; taken.has(distinct.toLowerCase()); i++) {
      distinct = `${name.slice(0, dot)} (${i})${name.slice(dot)}`;
    }
    taken.add(distinct.toLowerCase());
    return distinct;
  });
}

/** How much smaller or larger something has become: "−38%". */
export function gainText(before: number, after: number): string {
  const percent = Math.round((100 * (after - before)) / before);
  const sign = percent > 0 ? '+' : percent < 0 ? '−' : '';
  return `${sign}${Math.abs(percent)}%`;
}
