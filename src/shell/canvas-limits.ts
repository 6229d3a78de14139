/** How large a canvas can be on this device: a larger one silently stays empty. */
interface CanvasLimits {
  readonly pixels: number;
  readonly side: number;
}

const MOST: CanvasLimits = { pixels: 268_435_456, side: 65_535 };
/** Firefox ends at the first. */
const SHORTER_SIDES = [32_767, 16_384];
/** The sides of squares that iPhones can hold, up to iOS 17 and since. */
const SMALL_SQUARES = [4096, 8192];

/** Draws its last pixel. Nothing else of it is touched, so it takes hardly any memory. */
function holds(width: number, height: number): boolean {
  const canvas =
    typeof document === 'undefined'
      ? new OffscreenCanvas(width, height)
      : Object.assign(document.createElement('canvas'), { width, height });
  try {
    const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
    context.fillRect(width - 1, height - 1, 1, 1);
    return context.getImageData(width - 1, height - 1, 1, 1).data[3] === 255;
  } catch {
    return false;
  } finally {
    canvas.width = canvas.height = 0;
  }
}

/** Only WebKit has limits of its own for the pixels; elsewhere so large a try would cost more. */
function findLimits(): CanvasLimits {
  if (typeof document === 'undefined' && typeof OffscreenCanvas === 'undefined') return MOST;
  const isWebKit = /AppleWebKit(?!.*Chrom)/.test(navigator.userAgent);
  const square = isWebKit ? SMALL_SQUARES.find((side) => !holds(side + 1, side)) : undefined;
  const side = [MOST.side, ...SHORTER_SIDES].find((long) => holds(long, 1));
  return { pixels: square ? square ** 2 : MOST.pixels, side: side ?? SHORTER_SIDES.at(-1)! };
}

let known: CanvasLimits | undefined;

/** How much smaller a picture has to be for a canvas to hold it; 1 for one that fits. */
export function fittingScale(w: number, h: number): number {
  known ??= findLimits();
  const { pixels, side } = known;
  return Math.min(1, Math.sqrt(pixels / (w * h)), side / Math.max(w, h));
}

export const fitsCanvas = (w: number, h: number): boolean => fittingScale(w, h) === 1;
