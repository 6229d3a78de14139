/** Spot healing: what is painted over is filled from what lies around it. */
import { clamp, nextFrame, showToast } from '../../../shell';
import { followLayer } from '../document';
import { type Box, boxThrough } from '../geometry';
import { editDesign } from '../history/undo';
import { bitmapReady, storedBitmap } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { imSrcMat } from '../render/matrices';
import { alphaBounds } from '../select/selection';
import { IMB } from '../state';
import type { Gesture, StagePoint } from '../tables/tools';
import type { PixelLayer } from '../types';
import { inTurn, paintAway } from './away';
import { firstPixelLayer, isPixelLayer, paintLayer, pixelLayerById, pixelsIn } from './layer-pixels';
import { type PageMark, pressMark } from './mark';

/** How much is looked at around the marked place: it has to fit in there a second time. */
const AROUND = 1.2;
const LEAST_AROUND = 16;
const MOST_AROUND = 1500;

function markIn(canvas: HTMLCanvasElement): PageMark | null {
  const box = alphaBounds(canvas);
  return box && { box, draw: (context) => context.drawImage(canvas, 0, 0) };
}

/** The pixels that fill the mark, and where they go. */
async function healed(
  { src }: PixelLayer,
  toPixels: DOMMatrixReadOnly,
  mark: PageMark,
): Promise<{ patch: ImageBitmap; hole: Box } | null> {
  const { cv, w, h } = IMB.get(src)!;
  const hole = pixelsIn(boxThrough(toPixels, mark.box), { w, h });
  if (!hole) return null;
  const room = (side: number) => clamp(Math.round(AROUND * side), LEAST_AROUND, MOST_AROUND);
  const [across, down] = [room(hole.w), room(hole.h)];
  const around = { x: hole.x - across, y: hole.y - down, w: hole.w + 2 * across, h: hole.h + 2 * down };
  const box = pixelsIn(around, { w, h })!;
  const marked = newCanvas(box.w, box.h);
  const context = marked.getContext('2d')!;
  context.setTransform(new DOMMatrix([1, 0, 0, 1, -box.x, -box.y]).multiply(toPixels));
  mark.draw(context);
  const patch = await paintAway('heal', async () => ({
    picture: await createImageBitmap(cv, box.x, box.y, box.w, box.h),
    marked: await createImageBitmap(marked),
    part: { ...hole, x: hole.x - box.x, y: hole.y - box.y },
  }));
  return { patch, hole };
}

/** Marks that are being worked on. Whoever takes back the last step means the newest of them. */
const pending = new Set<PageMark>();

export function giveUpHealing(): boolean {
  const newest = [...pending].at(-1);
  return newest !== undefined && pending.delete(newest);
}

async function healFound(
  find: ReturnType<typeof followLayer>,
  toPixels: DOMMatrixReadOnly,
  mark: PageMark,
): Promise<boolean> {
  for (;;) {
    const before = find();
    if (!isPixelLayer(before)) return false;
    const { src } = before;
    // A stroke that is under way has the pixels to itself.
    if (storedBitmap(src)?.isOpen) {
      await nextFrame();
      continue;
    }
    await bitmapReady(src);
    if (!find()) return false;
    const result = await healed(before, toPixels, mark);
    if (!result || !pending.has(mark)) return false;
    const { patch, hole } = result;
    const layer = find();
    if (!isPixelLayer(layer)) return false;
    // Somebody has painted there meanwhile: what lies around the place may look different now.
    if (layer.src !== src) continue;
    return editDesign(() => {
      const painting = paintLayer(layer);
      painting?.drawPixels(hole, (context) => {
        context.clearRect(hole.x, hole.y, hole.w, hole.h);
        context.drawImage(patch, hole.x, hole.y);
      });
      painting?.end();
      patch.close();
      return painting !== null;
    });
  }
}

/** Fills a marked place on a photo or drawing, as one step. Answers whether there was anything to fill. */
export async function imHealLayer({ id }: PixelLayer, area: HTMLCanvasElement | PageMark): Promise<boolean> {
  const mark = area instanceof HTMLCanvasElement ? markIn(area) : area;
  const layer = pixelLayerById(id);
  if (!mark || !layer) return false;
  const toPixels = imSrcMat(layer).inverse();
  const find = followLayer(layer);
  pending.add(mark);
  return inTurn(() => healFound(find, toPixels, mark)).finally(() => pending.delete(mark));
}

export function pressHeal(from: StagePoint): Gesture | null {
  const layer = firstPixelLayer();
  if (!layer) {
    showToast('Select a photo to fix.');
    return null;
  }
  return pressMark(from, (mark) => imHealLayer(layer, mark));
}
