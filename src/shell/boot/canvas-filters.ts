/** Gives canvases the `filter` property where the browser lacks it. Only drawing pictures honours it. */
import { applyColourFilters, boxBlur, type CanvasFilter, parseFilters } from './filter-pixels';

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
type DrawImage = (...args: unknown[]) => void;

/**
 * Width times height: 8000 by 5000 is still filtered, anything larger is drawn without its
 * filters.
 */
const LARGEST_CANVAS = 40_000_000;
/** Less blur than this can't be seen. */
const LEAST_BLUR = 0.4;

/** A working canvas; its pixels are read, which the browser wants to know beforehand. */
function canvasOf(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  return canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
}

/**
 * Draws a single white pixel at (4, 4) through a blur and looks two pixels to its left. That spot
 * is opaque to some degree only if the filter worked; where it is missing, the assignment merely
 * sets an ordinary property and the dot stays sharp.
 */
function hasOwnFilters(): boolean {
  try {
    const dot = canvasOf(9, 9);
    dot.fillStyle = '#fff';
    dot.fillRect(4, 4, 1, 1);
    const test = canvasOf(9, 9);
    test.filter = 'blur(2px)';
    test.drawImage(dot.canvas, 0, 0);
    return (test.getImageData(2, 4, 1, 1).data[3] ?? 0) > 0;
  } catch {
    // When the trial itself fails, the browser's methods are left as they are.
    return true;
  }
}

function changePixels(context: CanvasRenderingContext2D, change: (pixels: Uint8ClampedArray) => void): void {
  const { width, height } = context.canvas;
  const image = context.getImageData(0, 0, width, height);
  change(image.data);
  context.putImageData(image, 0, 0);
}

/**
 * Changes the layer in place. The radii of several blurs are added up, the colour filters keep
 * their order, and "drop-shadow" is left out.
 */
function applyFilters(context: CanvasRenderingContext2D, filters: readonly CanvasFilter[]): void {
  const blur = filters.reduce((sum, { name, value }) => (name === 'blur' ? sum + value : sum), 0);
  const colours = filters.filter(({ name }) => name !== 'blur' && name !== 'drop-shadow');
  if (blur < LEAST_BLUR) {
    if (colours.length > 0) changePixels(context, (pixels) => applyColourFilters(pixels, colours));
    return;
  }
  // A strong blur hides that it was made on a smaller picture.
  const { canvas } = context;
  // A blur of 10 gives a reduction of 4: a layer 1000 wide is blurred at 250, with a radius of 10
  // / 4 - 0.5 = 2.
  const reduction = Math.max(1, Math.floor(blur / 2.5));
  const small = canvasOf(
    Math.max(1, Math.round(canvas.width / reduction)),
    Math.max(1, Math.round(canvas.height / reduction)),
  );
  const { width, height } = small.canvas;
  small.imageSmoothingQuality = 'high';
  small.drawImage(canvas, 0, 0, width, height);
  changePixels(small, (pixels) => {
    boxBlur(pixels, width, height, Math.max(1, blur / reduction - 0.5));
    applyColourFilters(pixels, colours);
  });
  // The layer still has the caller's transform, which would shift or scale the result. "copy"
  // replaces what is there, so the sharp picture doesn't show through the blurred one.
  context.setTransform(1, 0, 0, 1, 0, 0);
  context.globalAlpha = 1;
  context.globalCompositeOperation = 'copy';
  context.imageSmoothingQuality = 'high';
  context.drawImage(small.canvas, 0, 0, canvas.width, canvas.height);
}

/**
 * Keeps the browser's own methods before replacing them, as the new ones call them. Filter texts
 * and the flag belong to one prototype, so each call of `patch` has its own.
 */
function patch(prototype: Context): void {
  const { save, restore } = prototype;
  const drawImage = prototype.drawImage as DrawImage;
  /** The filter text of each context, and those that wait for a `restore`. */
  const texts = new WeakMap<Context, { now: string; saved: string[] }>();
  const textsOf = (context: Context) => {
    const known = texts.get(context) ?? { now: 'none', saved: [] };
    texts.set(context, known);
    return known;
  };
  // While a filtered drawing is under way, further calls on this prototype go straight to the
  // browser's `drawImage`.
  let isFiltering = false;

  Object.defineProperty(prototype, 'filter', {
    configurable: true,
    get(this: Context) {
      return textsOf(this).now;
    },
    set(this: Context, text: unknown) {
      textsOf(this).now = String(text || 'none');
    },
  });
  // The filter text has to follow the browser's own stack of states, so `save` and `restore` move
  // both together.
  prototype.save = function (this: Context) {
    const { saved, now } = textsOf(this);
    saved.push(now);
    save.call(this as never);
  };
  prototype.restore = function (this: Context) {
    const known = textsOf(this);
    // Without a matching `save` the text stays, just as the browser's `restore` then does nothing.
    known.now = known.saved.pop() ?? known.now;
    restore.call(this as never);
  };
  prototype.drawImage = function (this: Context, ...args: unknown[]) {
    const { width, height } = this.canvas;
    const filters = parseFilters(textsOf(this).now);
    if (filters.length === 0 || isFiltering || width * height === 0 || width * height > LARGEST_CANVAS) {
      drawImage.apply(this, args);
      return;
    }
    isFiltering = true;
    try {
      const layer = canvasOf(width, height);
      // The transform is applied here, while drawing into the layer. The finished layer then goes
      // over pixel for pixel, which is why the target's transform is reset below; otherwise it
      // would count twice.
      layer.setTransform(this.getTransform());
      layer.imageSmoothingEnabled = this.imageSmoothingEnabled;
      layer.imageSmoothingQuality = this.imageSmoothingQuality;
      (layer.drawImage as DrawImage)(...args);
      applyFilters(layer, filters);
      // The browser's own `save` and `restore` leave the list of filter texts untouched. Opacity,
      // clipping and blending of the target still apply to the finished layer.
      save.call(this as never);
      this.setTransform(1, 0, 0, 1, 0, 0);
      drawImage.call(this, layer.canvas, 0, 0);
      restore.call(this as never);
    } finally {
      // Reading pixels throws when the picture came from another origin without permission. If the
      // flag stayed set, later drawings would lose their filters.
      isFiltering = false;
    }
  } as Context['drawImage'];
}

/** Takes the place of missing filters; the address's "cfshim" asks for it where the browser has its own, too. */
export function canvasFilterPolyfill(): void {
  if (typeof CanvasRenderingContext2D === 'undefined') return;
  if (hasOwnFilters() && !new URLSearchParams(location.search).has('cfshim')) return;
  patch(CanvasRenderingContext2D.prototype);
  if (typeof OffscreenCanvasRenderingContext2D !== 'undefined')
    patch(OffscreenCanvasRenderingContext2D.prototype);
  Object.assign(globalThis, { __cfShim: true });
}
