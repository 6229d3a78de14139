/** A photo that is moved and zoomed inside its box. From beginning to end it is one step to undo. */
import { html, type TemplateResult } from 'lit-html';
import { clamp, hintText, roundTo, showToast } from '../../../shell';
import { layerById } from '../document';
import { docToScreen, turn } from '../geometry';
import { endDesignGesture, endOpenDesignGestures, openDesignStep, refreshAfterStep } from '../history/undo';
import { imDraw, refreshPanels } from '../operations';
import { sliderRow } from '../panels/fields';
import { shownPicture } from '../photo/adjusted';
import { imSrcMat, WHOLE } from '../render/matrices';
import { IM, IMB } from '../state';
import type { PressTaker, StagePoint } from '../tables/tools';
import type { Fractions, PixelLayer } from '../types';
import { imSetTool } from '../view/header';
import { openProperties } from '../view/panels';

/**
 * Limits the slider only; setFrameZoom takes any number it is given.
 */
const MOST_ZOOM = 6;

/** The part that fills the box without being stretched, at its largest. */
function coverOf({ src, w, h }: PixelLayer): Pick<Fractions, 'w' | 'h'> {
  const bitmap = IMB.get(src);
  // How much wider the box is than the photo, in proportion. A 300 by 300 box with a 600 by 400
  // photo gives 1 / 1.5 = 0.67: two thirds of the width and all of the height. A bitmap that is
  // not found counts as square.
  const shape = w / h / (bitmap ? bitmap.w / bitmap.h : 1);
  return shape < 1 ? { w: shape, h: 1 } : { w: 1, h: 1 / shape };
}

/**
 * Zooms around the middle of the part now shown, and moves that part back inside the photo where
 * it would stick out. With a cover width of 0.67, zoom 2 shows 0.33 of the width. The zoom must be
 * at least 1, or the part could outgrow the photo. Marking the design as unsaved is left to the
 * caller.
 */
export function setFrameZoom(layer: PixelLayer, zoom: number): void {
  const { x, y, w: wide, h: high } = layer.crop ?? WHOLE;
  const cover = coverOf(layer);
  const [w, h] = [cover.w / zoom, cover.h / zoom];
  layer.crop = { x: clamp(x + (wide - w) / 2, 0, 1 - w), y: clamp(y + (high - h) / 2, 0, 1 - h), w, h };
  imDraw();
}

/** The photo that is being moved. It may have gone with its page. */
function cropped(): PixelLayer | null {
  // Looked up by id each time, because restoring a snapshot replaces all layer objects.
  const layer = layerById(IM.frameCrop);
  return layer?.type === 'image' ? layer : null;
}

export const isFrameCropping = () => cropped() !== null;

export function startFrameCrop(layer: PixelLayer): void {
  endOpenDesignGestures();
  imSetTool('move');
  // Begins before the layer gets its first crop below, so that undoing takes that back as well.
  step.begin();
  IM.frameCrop = layer.id;
  IM.sel = [layer.id];
  if (!layer.crop) setFrameZoom(layer, 1);
  openProperties(true);
  imDraw();
  showToast(hintText('Drag the photo to move it inside its frame. Use the zoom slider, then press Done.'));
}

const step = openDesignStep((before) => {
  // Asked before the id is cleared, as the answer depends on it. When the photo is gone, no step
  // is taken here.
  const isThere = isFrameCropping();
  IM.frameCrop = null;
  if (!isThere) return;
  endDesignGesture(before);
  refreshPanels();
  imDraw();
});
export const endFrameCrop = (): void => step.end();

function dragPhoto(from: StagePoint): ReturnType<PressTaker['press']> {
  // Moves are counted from this crop, not from the last move, so nothing adds up. Without a photo
  // being cropped the press is declined with null.
  const start = cropped()?.crop;
  if (!start) return null;
  const set = (x: number, y: number) => {
    const layer = cropped();
    if (!layer) return;
    layer.crop = { ...start, x: clamp(x, 0, 1 - start.w), y: clamp(y, 0, 1 - start.h) };
    refreshAfterStep();
  };
  return {
    move(at) {
      const layer = cropped();
      if (!layer) return;
      // Turned back by the layer's rotation, so the distances run along the sides of the box.
      const [dx, dy] = turn([at.x - from.x, at.y - from.y], -(layer.rot ?? 0));
      const [across, down] = [(dx * start.w) / layer.w, (dy * start.h) / layer.h];
      // The photo follows the hand, so the part shown goes the other way. In a box 300 wide
      // showing half of the photo, 30 to the right takes 30 * 0.5 / 300 = 0.05 off x. Mirrored,
      // the sign turns round.
      set(start.x + (layer.flipX ? across : -across), start.y + (layer.flipY ? down : -down));
    },
    release: refreshPanels,
    // Takes back this drag only; the cropping itself goes on.
    cancel: () => set(start.x, start.y),
  };
}

export const frameCropTaker: PressTaker = {
  id: 'frame crop',
  order: -500,
  press: dragPhoto,
  cursor: () => (isFrameCropping() ? 'grab' : null),
};

export function frameCropPanel(): TemplateResult {
  // Never null as long as the panel is drawn only while isFrameCropping holds, which is its
  // condition in the table of sections.
  const layer = cropped()!;
  const zoom = (value: number) => {
    setFrameZoom(layer, value);
    refreshAfterStep();
    refreshPanels();
  };
  // The zoom is not stored but worked out from the crop: a cover of 0.67 over a part of 0.33 is 2.
  const value = roundTo(coverOf(layer).w / (layer.crop ?? WHOLE).w, 0.01);
  return html`<h3>Crop photo</h3>
    <p class="note">Drag the photo to choose what shows inside the frame. Drag the frame's handles after you're done to change its shape.</p>
    ${sliderRow({ key: 'x.fz', label: 'Zoom', min: 1, max: MOST_ZOOM, step: 0.01, value, change: zoom })}
    <div class="btnrow">
      <button class="btn" @click=${() => {
        layer.crop = null;
        zoom(1);
      }}>Reset</button>
      <button class="btn primary" @click=${() => {
        endFrameCrop();
        openProperties(false);
      }}>Done</button>
    </div>`;
}

/** All of the photo, faintly, and where it ends. */
export function drawFrameCrop(context: CanvasRenderingContext2D): void {
  const layer = cropped();
  const bitmap = layer && IMB.get(layer.src);
  if (!layer || !bitmap) return;
  const toPage = imSrcMat(layer);
  // The longest side in screen pixels, so the picture can be asked for at a fitting size.
  const longest = Math.max(bitmap.w, bitmap.h) * Math.hypot(toPage.a, toPage.b) * IM.z;
  const picture = shownPicture(layer.src, layer.adj, longest, true);
  context.save();
  context.transform(IM.z, 0, 0, IM.z, IM.ox, IM.oy);
  context.transform(toPage.a, toPage.b, toPage.c, toPage.d, toPage.e, toPage.f);
  context.globalAlpha = 0.35;
  if (picture) context.drawImage(picture, 0, 0, bitmap.w, bitmap.h);
  context.restore();
  // Drawn after the restore, with corners already turned into screen positions, so line and dashes
  // keep their size at any zoom.
  context.strokeStyle = 'rgba(255,255,255,.7)';
  context.setLineDash([6, 4]);
  context.beginPath();
  for (const [x, y] of [
    [0, 0],
    [bitmap.w, 0],
    [bitmap.w, bitmap.h],
    [0, bitmap.h],
  ] as const) {
    const corner = toPage.transformPoint({ x, y });
    context.lineTo(...docToScreen([corner.x, corner.y]));
  }
  context.closePath();
  context.stroke();
}
