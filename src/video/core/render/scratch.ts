/** Canvases that are used again from frame to frame, each drawing routine with a slot of its own. */
import { glState } from '../grade';

/** Who draws where; two at once must never share one. Slots from 5 to 9 belong to other rooms. */
export const SCRATCH = { layer: 0, covered: 1, adjust: 2, transition: 3, text: 4, mask: 10 } as const;

const pools = { plain: new Map<number, OffscreenCanvas>(), deep: new Map<number, OffscreenCanvas>() };

/** The slot's canvas in this size, with whatever was drawn on it last. */
export function scratchCanvas(slot: number, width: number, height: number): OffscreenCanvas {
  const pool = glState.deep ? pools.deep : pools.plain;
  let canvas = pool.get(slot);
  if (!canvas) {
    canvas = new OffscreenCanvas(width, height);
    // The depth is settled with the first context. Browsers that don't know the option keep 8 bits.
    if (glState.deep) canvas.getContext('2d', { colorType: 'float16' } as CanvasRenderingContext2DSettings);
    pool.set(slot, canvas);
  }
  if (canvas.width !== width || canvas.height !== height) {
    canvas.width = width;
    canvas.height = height;
  }
  return canvas;
}

/** The slot's canvas, wiped, with its drawing context as new. */
export function cleanScratch(
  slot: number,
  width: number,
  height: number,
): { canvas: OffscreenCanvas; pen: OffscreenCanvasRenderingContext2D } {
  const canvas = scratchCanvas(slot, width, height);
  const pen = canvas.getContext('2d')!;
  pen.reset();
  return { canvas, pen };
}
