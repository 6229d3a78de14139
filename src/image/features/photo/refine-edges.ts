/** Refining the edge of a photo's mask. It always begins with the mask as it was first. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { clamp, showToast, withBusy } from '../../../shell';
import {
  addBitmap,
  type BitmapId,
  bitmapReady,
  type DesignLayer,
  drawBlurred,
  dropBitmap,
  editDesign,
  editField,
  followLayer,
  IMB,
  isPixelLayer,
  keptSteps,
  layerById,
  newCanvas,
  type PixelLayer,
  type RightSection,
  refreshAfterStep,
  refreshPanels,
  setMask,
  sliderRow,
} from '../../core';
import { photoThreads } from './filters';
import type { RefineOptions } from './refine-pixels';

const SLIDERS: readonly (readonly [key: keyof RefineOptions, label: string, least: number, usual: number])[] = [
  ['detail', 'Edge detail', 0, 0.6],
  ['smooth', 'Smooth', 0, 0],
  ['feather', 'Feather', 0, 0],
  ['contrast', 'Sharpen edge', 0, 0],
  ['shift', 'Shift edge', -1, 0],
];
/** Of the photo's longer side, while the edge is worked out. */
const MOST_PIXELS = 1600;

const completed = (given: Readonly<Record<string, number>> = {}) =>
  Object.fromEntries(
    SLIDERS.map(([key, , least, usual]) => [key, clamp(given[key] ?? usual, least, 1)]),
  ) as Record<keyof RefineOptions, number>;

function firstMask({ mask, maskRaw }: PixelLayer): BitmapId | null {
  return [maskRaw, mask].find((id) => id && IMB.has(id)) ?? null;
}

interface Refined {
  readonly first: BitmapId;
  readonly canvas: HTMLCanvasElement;
}

/** None when the photo or its mask isn't there, or not any more. */
async function refined(photo: PixelLayer, options: RefineOptions): Promise<Refined | null> {
  const { src } = photo;
  const first = firstMask(photo);
  if (!first || !IMB.has(src)) return null;
  await Promise.all([src, first].map(bitmapReady));
  const [pixels, mask] = [IMB.get(src), IMB.get(first)];
  if (!pixels || !mask) return null;
  const scale = Math.min(1, MOST_PIXELS / Math.max(pixels.w, pixels.h));
  const side = (length: number) => Math.max(1, Math.round(length * scale));
  const size = { resizeWidth: side(pixels.w), resizeHeight: side(pixels.h), resizeQuality: 'high' } as const;
  const both = await Promise.all([pixels.cv, mask.cv].map((canvas) => createImageBitmap(canvas, size)));
  const given = { photo: both[0]!, mask: both[1]!, options };
  const { picture } = await photoThreads.thread(0).run('refine', given, { transfer: both });
  const canvas = newCanvas(mask.w, mask.h);
  const smooth = (w: number, h: number) => {
    const context = newCanvas(w, h).getContext('2d')!;
    context.imageSmoothingQuality = 'high';
    return context;
  };
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  const radius = options.feather * Math.max(mask.w, mask.h) * 0.004;
  if (radius > 0) drawBlurred(context, picture, radius, smooth);
  else context.drawImage(picture, 0, 0, mask.w, mask.h);
  picture.close();
  return { first, canvas };
}

/** Undoing, another mask and another design all make it too late. */
const isStillFor = (photo: PixelLayer, { first }: Refined) =>
  layerById(photo.id) === photo && firstMask(photo) === first;

function put(photo: PixelLayer, { first, canvas }: Refined): void {
  Object.assign(photo, { mask: addBitmap(canvas), maskRaw: first });
}

/** Takes no step to undo: whoever calls it has taken one. */
export async function imRefineMask(photo: PixelLayer, options: Partial<RefineOptions> = {}): Promise<void> {
  const all = completed(options);
  const result = await refined(photo, all);
  if (!result || !isStillFor(photo, result)) return;
  put(photo, result);
  photo.refine = all;
}

/** The last mask that a slider has made. No step names it while the same slider goes on. */
let latest: BitmapId | null = null;

/** What the sliders say now, as part of their own step, which may have ended by then. */
async function followSliders(photo: PixelLayer): Promise<void> {
  const result = await refined(photo, completed(photo.refine));
  if (!result || !isStillFor(photo, result) || !photo.refine) return;
  const before = photo.mask;
  put(photo, result);
  const isKept = keptSteps().some((step) => before && step.includes(before));
  if (before && before === latest && !isKept) dropBitmap(before);
  latest = photo.mask!;
  refreshAfterStep();
  refreshPanels();
}

/** Photos whose sliders have moved since they were last looked at. */
const moved = new Set<PixelLayer>();
let isWorking = false;

async function sliderMoved(photo: PixelLayer): Promise<void> {
  moved.add(photo);
  if (isWorking) return;
  isWorking = true;
  // One that moves again meanwhile comes again.
  for (const next of moved) {
    moved.delete(next);
    // The button tells what fails.
    await followSliders(next).catch(() => {});
  }
  isWorking = false;
}

async function refineNow(photo: PixelLayer): Promise<void> {
  const options = completed(photo.refine);
  try {
    const result = await withBusy('Refining the edge', () => refined(photo, options));
    if (!result || !isStillFor(photo, result)) return;
    editDesign(() => {
      put(photo, result);
      photo.refine = options;
    });
  } catch {
    showToast("Couldn't refine the edge.", 'warn');
  }
}

type RemoveBackground = (layer: DesignLayer | undefined, mode?: 'mask' | 'blur') => Promise<void>;

/** A removed background gets a fine edge at once, within the same step. */
export const refineRemoved =
  (next: RemoveBackground): RemoveBackground =>
  async (layer, mode) => {
    const find = layer && followLayer(layer);
    const before = layer?.mask;
    await next(layer, mode);
    const photo = find?.();
    if (!isPixelLayer(photo) || !photo.mask || photo.mask === before) return;
    // Without it, the edge is as the model found it.
    await imRefineMask(photo).catch(() => {});
    refreshAfterStep();
    refreshPanels();
  };

function controls(photo: PixelLayer): TemplateResult {
  const values = completed(photo.refine);
  const { maskRaw } = photo;
  const first = maskRaw && IMB.has(maskRaw) ? maskRaw : null;
  const slide = (key: keyof RefineOptions, value: number) => {
    editField(photo.id, 'refine', { ...completed(photo.refine), [key]: value });
    void sliderMoved(photo);
  };
  return html`<p class="note">Follows hair and soft edges in the photo.</p>
    ${SLIDERS.map(([key, label, min]) =>
      sliderRow({
        ...{ key: `refine.${key}.amount`, label, min, max: 1, step: 0.05 },
        value: values[key],
        change: (value) => slide(key, value),
      }),
    )}
    <div class="btnrow fill"><button class="btn" id="imRefine" @click=${() => refineNow(photo)}>${
      photo.refine ? 'Apply again' : 'Refine edges'
    }</button>
    ${first ? html`<button class="btn" id="imRefineOff" @click=${() => editDesign(() => setMask(photo, first))}>Original edge</button>` : nothing}</div>`;
}

export const REFINE_EDGES: RightSection = {
  id: 'refine edges',
  order: 1010,
  title: 'Refine edges',
  when: ({ layer }) => isPixelLayer(layer ?? undefined) && Boolean(layer?.mask && IMB.has(layer.mask)),
  body: ({ layer }) => controls(layer as PixelLayer),
};
