/** Where the selection ends: dashes in black and white, one pixel of the screen wide at any zoom. */
import { newCanvas } from '../pixels/canvas';
import { IM } from '../state';
import { viewCanvas } from '../view/stage';

/** Half of a dash is white, half black. Together they are seen on any picture. */
const DASH_PX = 8;
const HALF_SELECTED = 128;
const WHITE = 0xffffffff;
const BLACK = 0xff000000;

let shown: { picture: HTMLCanvasElement; mask: HTMLCanvasElement; view: string } | null = null;

/** The selected pixels have changed, maybe on the same canvas. */
export function forgetOutline(): void {
  shown = null;
}

/** Marks each pixel that is selected beside one that isn't, but for those at the picture's own edge. */
function dashes({ data, width, height }: ImageData): ImageData {
  const isIn = (pixel: number) => data[4 * pixel + 3]! >= HALF_SELECTED;
  const result = new ImageData(width, height);
  const colours = new Uint32Array(result.data.buffer);
  for (let y = 1; y < height - 1; y++) {
    for (let x = 1; x < width - 1; x++) {
      const pixel = y * width + x;
      if (!isIn(pixel)) continue;
      if (isIn(pixel - 1) && isIn(pixel + 1) && isIn(pixel - width) && isIn(pixel + width)) continue;
      colours[pixel] = (x + y) % DASH_PX < DASH_PX / 2 ? WHITE : BLACK;
    }
  }
  return result;
}

/** The stage with the outline on it, and one more pixel on each side. */
function outlineOn(mask: HTMLCanvasElement, width: number, height: number): HTMLCanvasElement {
  const picture = newCanvas(width + 2, height + 2);
  const context = picture.getContext('2d', { willReadFrequently: true })!;
  // Made smaller without smoothing, it keeps its hard edge.
  context.imageSmoothingEnabled = false;
  context.drawImage(mask, IM.ox + 1, IM.oy + 1, mask.width * IM.z, mask.height * IM.z);
  const from = (place: number) => Math.max(0, Math.floor(place));
  const to = (place: number, most: number) => Math.min(most, Math.ceil(place) + 2);
  const [left, top] = [from(IM.ox), from(IM.oy)];
  const right = to(IM.ox + mask.width * IM.z, width + 2);
  const bottom = to(IM.oy + mask.height * IM.z, height + 2);
  if (right > left && bottom > top) {
    const marked = dashes(context.getImageData(left, top, right - left, bottom - top));
    context.clearRect(0, 0, width + 2, height + 2);
    context.putImageData(marked, left, top);
  }
  return picture;
}

export function drawOutline(context: CanvasRenderingContext2D): void {
  const mask = IM.selMask;
  if (!mask) return;
  const { clientWidth: width, clientHeight: height } = viewCanvas();
  const view = [IM.ox, IM.oy, IM.z, width, height].join();
  if (shown?.mask !== mask || shown.view !== view) {
    shown = { picture: outlineOn(mask, width, height), mask, view };
  }
  context.drawImage(shown.picture, -1, -1);
}
