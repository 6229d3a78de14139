/**
 * Photos as their sliders make them. What was worked out is kept, by bytes; the view works only on as many pixels as it
 * shows, and where there is no graphics card, other threads do it.
 */
import { DEFAULT_ADJ } from '../content/photo';
import type { Box } from '../geometry';
import { copyCanvas, storedBitmap } from '../pixels/bitmaps';
import { newCanvas } from '../pixels/canvas';
import { bitmapArrived, bytesOf, changedSince, originOf, revisionOf } from '../pixels/kept';
import { photoCopies } from '../pixels/photo-copies';
import { IMB } from '../state';
import { adjustSteps } from '../tables/drawing';
import type { AdjustKey, BitmapEntry, BitmapId, PhotoAdjust } from '../types';
import { type AdjustPlan, adjustContext, type PartOf } from './adjust-pixels';
import { adjustAway, hasThreads } from './away';
import { drawBlurred } from './blur';
import { levelTable } from './levels';
import { adjustOnCard, hasCard } from './shader';
import { adjustSums } from './sums';

/** The view's copies are no longer than this; grain and sharpening have their size in copies like these. */
export const MOST_SHOWN = 2600;
/** Fewer pixels than these are worked out at once, whoever waits for them. */
const FEW_PIXELS = 250_000;

/** When a picture is made smaller, a pixel shows in so many around its place. */
const EDGE = 4;

export function forgetAdjusted(): void {
  photoCopies.clear();
}

const KEYS = Object.keys(DEFAULT_ADJ) as AdjustKey[];

const stepsOf = (adj: PhotoAdjust | undefined) =>
  adj ? adjustSteps.rows().filter((step) => step.suits(adj)) : [];

/** What comes after the sliders. */
export function applySteps(adjusted: HTMLCanvasElement, adj: PhotoAdjust): HTMLCanvasElement {
  return stepsOf(adj).reduce((picture, step) => step.apply(picture, adj), adjusted);
}

const hasSums = (adj: PhotoAdjust) => KEYS.some((key) => adj[key]) || levelTable(adj) !== null;

/** Whether it changes anything. */
export function hasAdjust(adj: PhotoAdjust | undefined): adj is PhotoAdjust {
  return adj !== undefined && (hasSums(adj) || stepsOf(adj).length > 0);
}

/** For pixels that lie somewhere in a whole of that size; `detail` is how much smaller they are than usual copies. */
export function adjustPlan(
  width: number,
  height: number,
  adj: PhotoAdjust,
  part: Omit<PartOf, 'cell'>,
  detail: number,
): AdjustPlan {
  const longest = Math.max(part.wholeWidth, part.wholeHeight);
  const sums = adjustSums(adj);
  return {
    width,
    height,
    radius: ((adj.blur || 0) / 100) * longest * 0.02,
    sums: { ...sums, grain: sums.grain * Math.min(1, detail), sharpen: sums.sharpen * Math.min(1, detail) },
    part: { ...part, cell: Math.max(1, Math.round(detail)) },
  };
}

/** Works it out at once, on the graphics card or here. `version` tells whether the source is still the same. */
export function adjustNow(source: HTMLCanvasElement, version: string, plan: AdjustPlan): HTMLCanvasElement {
  const { width, height, radius, sums, part } = plan;
  const result = newCanvas(width, height);
  const context = result.getContext('2d')!;
  let scaled = source;
  if (radius || source.width !== width || source.height !== height) {
    scaled = newCanvas(width, height);
    const own = scaled.getContext('2d')!;
    if (radius) drawBlurred(own, source, radius, (w, h) => newCanvas(w, h).getContext('2d')!);
    else own.drawImage(source, 0, 0, width, height);
  }
  const shown = adjustOnCard(scaled, version, sums, part);
  context.drawImage(shown ?? scaled, 0, 0);
  if (!shown) adjustContext(context, sums, part);
  return result;
}

interface Copy {
  readonly id: BitmapId;
  readonly adj: PhotoAdjust;
  readonly width: number;
  readonly height: number;
  readonly place: string;
  readonly key: string;
}

function copyOf(id: BitmapId, adj: PhotoAdjust, longest: number): Copy {
  const { w, h } = IMB.get(id)!;
  const factor = Math.min(1, longest / Math.max(w, h), ...stepsOf(adj).map(({ most }) => (most ?? w) / w));
  const [width, height] = [w, h].map((side) => Math.max(1, Math.round(side * factor))) as [number, number];
  return {
    ...{ id, adj, width, height },
    place: `${id}|${width}|${JSON.stringify(adj)}`,
    key: String(revisionOf(id)),
  };
}

/** Names the pixels: a canvas may go from one bitmap to the next. */
const sourceOf = ({ id, key }: Copy) => `${id} ${key}`;

function planFor({ id, adj, width, height }: Copy): AdjustPlan {
  const { w, h } = IMB.get(id)!;
  // Smaller copies than the usual ones show less of the grain, as those do when they are drawn smaller.
  const detail = Math.max(width, height) / Math.min(MOST_SHOWN, Math.max(w, h));
  return adjustPlan(width, height, adj, { left: 0, top: 0, wholeWidth: width, wholeHeight: height }, detail);
}

const keep = ({ place, key }: Copy, done: HTMLCanvasElement) =>
  photoCopies.set(place, key, done, bytesOf(done));

function workHere(copy: Copy): HTMLCanvasElement {
  const { id, adj, width } = copy;
  const adjusted = hasSums(adj)
    ? adjustNow(reduced(id, width), sourceOf(copy), planFor(copy))
    : reduced(id, width, true);
  return keep(copy, applySteps(adjusted, adj));
}

/** Whether it would stop the page for longer than a frame. */
function isSlow({ adj, width, height }: Copy): boolean {
  if (width * height <= FEW_PIXELS || !hasThreads()) return false;
  return (hasSums(adj) && !hasCard()) || stepsOf(adj).some(({ away }) => away);
}

/** In other threads, as far as that is worth it. None when the bitmap has gone meanwhile. */
async function workAway(copy: Copy): Promise<HTMLCanvasElement | null> {
  const { id, adj, width } = copy;
  try {
    let picture = reduced(id, width, !hasSums(adj));
    if (hasSums(adj)) {
      const plan = planFor(copy);
      picture = hasCard() ? adjustNow(picture, sourceOf(copy), plan) : await adjustAway(picture, plan);
    }
    for (const step of stepsOf(adj)) {
      picture = step.away ? await step.away(picture, adj) : step.apply(picture, adj);
    }
    return IMB.has(id) ? keep(copy, picture) : null;
  } catch {
    return IMB.has(id) ? workHere(copy) : null;
  }
}

/** What is kept in a place of this bitmap, though it may be older; for a new stroke, a copy of what there was before. */
function olderCopy(id: BitmapId, rest: string): { key: string; value: HTMLCanvasElement } | undefined {
  const own = photoCopies.stale(id + rest);
  const origin = originOf(id);
  if (own || !origin) return own;
  const before = photoCopies.get(origin + rest, String(revisionOf(origin)));
  return before && { key: '0', value: copyCanvas(before) };
}

/** What is kept of an adjusted bitmap, after a stroke with the new pixels where it went. */
function keptCopy(copy: Copy): HTMLCanvasElement | undefined {
  const { id, adj, place, key, width, height } = copy;
  const known = photoCopies.get(place, key);
  const old = known ? undefined : olderCopy(id, place.slice(id.length));
  const changed = old && !adj.blur && stepsOf(adj).length === 0 && changedSince(id, Number(old.key));
  if (!changed) return known;
  const factor = width / IMB.get(id)!.w;
  const plan = planFor(copy);
  const around = plan.part.cell + EDGE;
  const left = Math.max(0, Math.floor(changed.x * factor) - around);
  const top = Math.max(0, Math.floor(changed.y * factor) - around);
  const right = Math.min(width, Math.ceil((changed.x + changed.w) * factor) + around);
  const bottom = Math.min(height, Math.ceil((changed.y + changed.h) * factor) + around);
  if (right > left && bottom > top) {
    const part = newCanvas(right - left, bottom - top);
    const whole = reduced(id, width);
    const scale = whole.width / width;
    part
      .getContext('2d')!
      .drawImage(
        whole,
        left * scale,
        top * scale,
        part.width * scale,
        part.height * scale,
        0,
        0,
        part.width,
        part.height,
      );
    const { sums } = plan;
    const fresh = adjustNow(part, `${key} ${left} ${top}`, {
      ...{ width: part.width, height: part.height, radius: 0, sums },
      part: { ...plan.part, left, top },
    });
    // The outermost pixels have no neighbours here to be sharpened by.
    const edge = sums.sharpen ? plan.part.cell : 0;
    const cut = { l: left && edge, t: top && edge, r: right < width ? edge : 0, b: bottom < height ? edge : 0 };
    const context = old.value.getContext('2d')!;
    const [w, h] = [part.width - cut.l - cut.r, part.height - cut.t - cut.b];
    context.clearRect(left + cut.l, top + cut.t, w, h);
    context.drawImage(fresh, cut.l, cut.t, w, h, left + cut.l, top + cut.t, w, h);
  }
  return photoCopies.set(place, key, old.value, bytesOf(old.value));
}

/** The bitmap with its adjustments, no longer than that on either side; null for an unknown one. */
export function imAdjusted(
  id: BitmapId,
  adj: PhotoAdjust | undefined,
  longest = Infinity,
): HTMLCanvasElement | null {
  const bitmap = IMB.get(id);
  if (!bitmap) return null;
  if (!hasAdjust(adj)) return bitmap.cv;
  const copy = copyOf(id, adj, longest);
  return keptCopy(copy) ?? workHere(copy);
}

/** How often a picture can be halved before it is less than twice that wide. */
const halvings = (from: number, to: number) => Math.max(0, Math.floor(Math.log2(from / to)));

/**
 * Draws a picture much smaller than it is, by halves. Left to itself, the platform makes all these halves too, and keeps
 * them for as long as the bitmap lives; here each gives its memory back at once.
 */
function drawByHalves(
  context: CanvasRenderingContext2D,
  source: HTMLCanvasElement | ImageBitmap,
  times: number,
  [x, y, w, h]: readonly [x: number, y: number, w: number, h: number],
): void {
  if (times === 0) {
    context.drawImage(source, x, y, w, h);
    return;
  }
  const half = newCanvas(source.width / 2, source.height / 2);
  const own = half.getContext('2d')!;
  own.imageSmoothingQuality = 'low';
  own.drawImage(source, 0, 0, half.width, half.height);
  drawByHalves(context, half, times - 1, [x, y, w, h]);
  half.width = 0;
}

/** Draws what has changed of the bitmap into its smaller copy. */
function patch(context: CanvasRenderingContext2D, { cv, w, h }: BitmapEntry, changed: Box): void {
  const { width, height } = context.canvas;
  const [across, down] = [width / w, height / h];
  const box = (room: number) =>
    [
      Math.floor(changed.x * across) - room,
      Math.floor(changed.y * down) - room,
      Math.ceil(changed.w * across) + 2 * room + 1,
      Math.ceil(changed.h * down) + 2 * room + 1,
    ] as const;
  context.beginPath();
  context.rect(...box(EDGE));
  context.clip();
  // Pixels at the edge of what is drawn miss their neighbours, so it is larger than what is seen of it.
  const [x, y, wide, high] = box(3 * EDGE);
  context.clearRect(x, y, wide, high);
  // It begins where its halves are those of the whole.
  const times = halvings(w, width);
  const unit = 2 ** times;
  const whole = (length: number) => Math.floor(length / unit) * unit;
  const [left, top] = [whole(x / across), whole(y / down)];
  const part = newCanvas(whole(wide / across) + 2 * unit, whole(high / down) + 2 * unit);
  part.getContext('2d')!.drawImage(cv, -left, -top);
  drawByHalves(context, part, times, [left * across, top * down, part.width * across, part.height * down]);
  part.width = 0;
}

/** A smaller copy, or the bitmap itself when it is needed as it is. */
function reduced(id: BitmapId, width: number, exact = false): HTMLCanvasElement {
  const bitmap = storedBitmap(id)!;
  const { w, h } = bitmap;
  if (width >= w || (!exact && w * h < FEW_PIXELS)) return bitmap.cv;
  const place = `${id}|${width}`;
  const key = String(revisionOf(id));
  const known = photoCopies.get(place, key);
  if (known) return known;
  const old = olderCopy(id, `|${width}`);
  const changed = old && changedSince(id, Number(old.key));
  const small = changed ? old.value : newCanvas(width, (h * width) / w);
  const context = small.getContext('2d')!;
  context.save();
  context.imageSmoothingQuality = 'high';
  if (changed) patch(context, bitmap, changed);
  else drawByHalves(context, bitmap.picture, halvings(w, width), [0, 0, small.width, small.height]);
  context.restore();
  return photoCopies.set(place, key, small, bytesOf(small));
}

/** Halves the copy's size as long as it still has every pixel that is shown. */
function lengthShown(longest: number, needed: number): number {
  let length = longest;
  while (length / 2 >= needed) length /= 2;
  return length;
}

/** Keeps the last copy of a bitmap that was worked out away from the page, whatever its sliders say by now. */
const keepShown = (slot: string, picture: HTMLCanvasElement) =>
  photoCopies.set(`${slot}|shown`, '', picture, bytesOf(picture));

/** What is being worked out away from the page, and what is wanted next. */
const working = new Map<string, Copy | null>();

async function workForView(slot: string, copy: Copy): Promise<void> {
  working.set(slot, null);
  const picture = await workAway(copy);
  if (picture) keepShown(slot, picture);
  const next = working.get(slot);
  working.delete(slot);
  if (next && IMB.has(copy.id)) void workForView(slot, next);
  bitmapArrived(copy.id);
}

/** The same picture in the size that was shown before the view came nearer or went away. */
function otherSize({ id, adj, width, height }: Copy): HTMLCanvasElement | undefined {
  const sizes = [2, 0.5].map((factor) => copyOf(id, adj, factor * Math.max(width, height)));
  return sizes.map(({ place, key }) => photoCopies.get(place, key)).find(Boolean);
}

/**
 * What the view shows of a bitmap that covers `needed` device pixels on its longer side. With `soon`, a picture that
 * takes longer comes with a later frame, and the one before stays meanwhile.
 */
export function shownPicture(
  id: BitmapId,
  adj: PhotoAdjust | undefined,
  needed: number,
  soon: boolean,
): HTMLCanvasElement | null {
  const bitmap = IMB.get(id);
  if (!bitmap) return null;
  const longest = lengthShown(Math.max(bitmap.w, bitmap.h), needed);
  if (!hasAdjust(adj)) {
    // One that is much higher than wide would be left without any width.
    return reduced(id, Math.max(1, Math.round((bitmap.w * longest) / Math.max(bitmap.w, bitmap.h))));
  }
  const isFine = soon && stepsOf(adj).some((step) => step.fine?.(adj));
  const copy = copyOf(id, adj, isFine ? MOST_SHOWN : Math.min(MOST_SHOWN, longest));
  const known = keptCopy(copy);
  if (known) return known;
  if (!soon || !isSlow(copy)) return workHere(copy);
  const slot = `${id}|${copy.width}`;
  if (working.has(slot)) working.set(slot, copy);
  else void workForView(slot, copy);
  return otherSize(copy) ?? photoCopies.get(`${slot}|shown`, '') ?? reduced(id, copy.width);
}

/** Works out the full size ahead, in other threads, so that drawing it for a file doesn't stop the page. */
export async function prepareAdjusted(id: BitmapId, adj: PhotoAdjust | undefined): Promise<void> {
  if (!IMB.has(id) || !hasAdjust(adj)) return;
  const copy = copyOf(id, adj, Infinity);
  if (isSlow(copy) && !photoCopies.get(copy.place, copy.key)) await workAway(copy);
}
