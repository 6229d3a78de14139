/** The looks of a photo, each shown on the photo itself. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { ref } from 'lit-html/directives/ref.js';
import { tileKeys } from '../../../shell';
import { setLayerProp } from '../commands/layers';
import { DEFAULT_ADJ, PHOTO_LOOKS } from '../content/photo';
import { adjustContext } from '../photo/adjust-pixels';
import { adjustPlan, applySteps, hasAdjust, shownPicture } from '../photo/adjusted';
import { turnsOf } from '../photo/upright';
import { bitmapReady, storedBitmap } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import type { StoredBitmap } from '../pixels/stored-bitmap';
import type { BitmapId, DesignLayer, PhotoAdjust, PixelLayer } from '../types';

const SIDE = 64;

/**
 * Laid over the defaults, so that taking a look replaces the layer's earlier adjustments instead
 * of adding to them.
 */
const lookAdjust = (look: PhotoAdjust): PhotoAdjust => ({ ...DEFAULT_ADJ, ...look });

/**
 * What a missing list of filters counts as. Without it, a layer with no `fl` would give 0 against
 * the empty list of a look and seem different.
 */
const NOTHING: PhotoAdjust = { fl: [] };

/**
 * The keys of both sides are gone through, so a setting that only the layer has counts against the
 * look too. Values are compared as JSON because lists are equal here by content, not by identity.
 */
function hasLook({ adj }: { adj?: PhotoAdjust }, look: PhotoAdjust): boolean {
  const wanted = lookAdjust(look);
  const isSame = (key: keyof PhotoAdjust) =>
    JSON.stringify(adj?.[key] ?? NOTHING[key] ?? 0) === JSON.stringify(wanted[key] ?? NOTHING[key] ?? 0);
  return [...Object.keys({ ...wanted, ...adj }), 'fl'].every((key) => isSame(key as keyof PhotoAdjust));
}

/** Small squares from the middle of photos, by what their pixels are. */
const squares = new WeakMap<object, HTMLCanvasElement>();

/**
 * Kept by the content of the bitmap, so the thumbnails of one photo share a square, and other
 * pixels get a new one.
 */
function squareOf(src: BitmapId, { content, w, h }: StoredBitmap): HTMLCanvasElement {
  const known = squares.get(content);
  if (known) return known;
  // Asks for a size at which the short side comes to about 64: a photo of 300 by 200 gives 64 *
  // 300 / 200 = 96, of which 16 are then left out at either end.
  const picture = shownPicture(src, undefined, (SIDE * Math.max(w, h)) / Math.min(w, h), false)!;
  const side = Math.min(picture.width, picture.height);
  const [x, y] = [(picture.width - side) / 2, (picture.height - side) / 2];
  const square = newCanvas(SIDE, SIDE);
  square.getContext('2d')!.drawImage(picture, x, y, side, side, 0, 0, SIDE, SIDE);
  squares.set(content, square);
  return square;
}

/** What each thumbnail shows, so that it is drawn anew only for other pixels or another look. */
const drawn = new WeakMap<Element, readonly [content: object, look: PhotoAdjust]>();

async function drawThumb(canvas: HTMLCanvasElement, src: BitmapId, look: PhotoAdjust): Promise<void> {
  await bitmapReady(src);
  const bitmap = storedBitmap(src);
  const [content, shown] = drawn.get(canvas) ?? [];
  // The look is compared by identity, which works because the rows of PHOTO_LOOKS are handed on
  // themselves and not as copies.
  if (!bitmap || (content === bitmap.content && shown === look)) return;
  drawn.set(canvas, [bitmap.content, look]);
  const context = canvas.getContext('2d')!;
  context.clearRect(0, 0, SIDE, SIDE);
  context.drawImage(squareOf(src, bitmap), 0, 0);
  const whole = { left: 0, top: 0, wholeWidth: SIDE, wholeHeight: SIDE };
  const { sums, part } = adjustPlan(SIDE, SIDE, look, whole, 1);
  adjustContext(context, sums, part);
  // The filters come after the sums and may hand back another canvas, whose picture then has to be
  // brought onto this one.
  const done = applySteps(canvas, look);
  if (done === canvas) return;
  context.clearRect(0, 0, SIDE, SIDE);
  context.drawImage(done, 0, 0, SIDE, SIDE);
}

/** Left alone while a slider moves, unless another look is the chosen one. */
export function looksStrip(layer: PixelLayer): TemplateResult {
  // It is -1 when the adjustments match none of the looks, and then no button is pressed.
  const chosen = PHOTO_LOOKS.findIndex(([, look]) => hasLook(layer, look));
  const { src } = layer;
  const turns = turnsOf(layer);
  // The buttons are drawn anew only when one of these differs from the last time. The layer is
  // among them since the click handlers hold on to it, and the content since the bitmap may arrive
  // later.
  const shown = [layer, src, storedBitmap(src)?.content, turns, chosen, ...PHOTO_LOOKS];
  const button = ([name, look]: (typeof PHOTO_LOOKS)[number], i: number) =>
    html`<button data-look=${i} class=${i === chosen ? 'on' : ''} aria-pressed=${i === chosen} title=${name}
      @click=${() => setLayerProp(layer, 'adj', structuredClone(lookAdjust(look)))}>
      <canvas width=${SIDE} height=${SIDE} style=${turns ? `rotate: ${90 * turns}deg` : nothing} ${ref((canvas) => canvas && void drawThumb(canvas as HTMLCanvasElement, src, look))}></canvas>
      <span>${name}</span></button>`;
  return html`<div id="imLooks" class="imlooks" @keydown=${tileKeys}>${guard(shown, () => PHOTO_LOOKS.map(button))}</div>`;
}

/** Without pictures, for what has none of its own. Filters need those, so looks that are nothing else are left out. */
export function lookChips(layer: Extract<DesignLayer, { type: 'adjust' }>): TemplateResult {
  // The index goes on counting past looks that are left out, so `data-look` means the same row
  // here as in the strip.
  return html`<div class="chips">${PHOTO_LOOKS.map(([name, look], i) => {
    if (look.fl && !hasAdjust({ ...look, fl: [] })) return nothing;
    const isOn = hasLook(layer, look);
    return html`<button class="chip ${isOn ? 'on' : ''}" data-look=${i} aria-pressed=${isOn}
      @click=${() => setLayerProp(layer, 'adj', structuredClone(lookAdjust(look)))}>${name}</button>`;
  })}</div>`;
}
