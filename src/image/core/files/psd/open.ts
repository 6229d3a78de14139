/** Photoshop files open as designs with all their layers. */
import {
  type BusyJob,
  failureCode,
  isCancel,
  type JobWorker,
  jobWorker,
  showToast,
  withBusy,
} from '../../../../shell';
import { FONT_LIST } from '../../content/fonts';
import { DEFAULT_ADJ } from '../../content/photo';
import { newId } from '../../ids';
import { imAll, imStartDoc, scheduleDesignSave } from '../../operations';
import { addBitmap, addFile } from '../../pixels/bitmaps';
import { newCanvas } from '../../pixels/canvas';
import { maskMatrix, maskSizeFor } from '../../render/matrices';
import { IM } from '../../state';
import { tellUnread } from '../../store/open-files';
import { textReady } from '../../text/fonts';
import {
  imLayoutText,
  measuringContext,
  middleOfLetters,
  placedLines,
  setFont,
  shownText,
} from '../../text/lines';
import type { AdjustLayer, BitmapId, DesignLayer, PixelLayer, TextLayer } from '../../types';
import { psdAdjustmentToAdj } from './adjustments';
import { blendFromPsd } from './blend';
import type { PsdContents, PsdLeaf } from './contents';
import type { PsdPictures, psdJobs } from './jobs';
import { stylesFromPsd } from './styles';
import { type PsdText, textFromPsd } from './texts';

const LONGEST_TITLE = 60;
const LONGEST_NAME = 40;
/**
 * Longer than for other layers, because the remark takes 18 of the 50 characters and leaves 32 for
 * the name.
 */
const LONGEST_TEXT_NAME = 50;
/** In degrees. */
const LEAST_TURN = 0.5;

export type PsdWorker = JobWorker<typeof psdJobs>;
/**
 * Opening and saving each make one for a single file and end it in a `finally` block, so a failure
 * leaves no worker running.
 */
export const psdWorker = (): PsdWorker =>
  jobWorker(() => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }));

/** All that a file has become, before any of it replaces the open design. */
interface Draft {
  readonly w: number;
  readonly h: number;
  /**
   * Runs in step with `groups`: a layer and its group have the same index, so whatever adds to one
   * list must add to the other.
   */
  readonly layers: DesignLayer[];
  /**
   * Under the ids that the layers carry in `src` and `mask`.
   */
  readonly pictures: Map<BitmapId, HTMLCanvasElement | ImageBitmap>;
  readonly files: Map<BitmapId, Blob>;
  /** Of each layer, its group in the file. */
  readonly groups: (number | null)[];
  readonly lost: number;
  readonly asPicture: number;
}

/** The name with a remark behind it, which is never cut off. */
const remarked = (name: string, remark: string, longest: number) =>
  name.slice(0, longest - remark.length) + remark;

/**
 * An opacity of 128 / 255, about 0.50196, becomes 0.5.
 */
const hundredths = (value: number) => Math.round(value * 100) / 100;

/** A text whose letters lie where the file's own picture of them lies. */
async function makeText(
  { look, boxWidth, start }: PsdText,
  { x, y, w, h }: PsdLeaf,
  common: Pick<DesignLayer, 'id' | 'name'>,
): Promise<TextLayer> {
  // The picture is only as high as what it shows of the letters.
  const layer: TextLayer = { ...common, type: 'text', ...look, x, y, w, h: 0 };
  // Comes before all measuring, since a canvas measures with a substitute as long as the font
  // isn't loaded.
  await textReady(layer);
  const context = measuringContext();
  setFont(context, layer);
  // Lines that were set by hand stay whole, whatever our letters measure.
  const widest = Math.max(
    ...shownText(layer)
      .split('\n')
      .map((line) => context.measureText(line).width),
  );
  // Rounded up with one pixel to spare, so that the widest line doesn't break in its own box:
  // 120.3 becomes 122.
  layer.w = Math.ceil(boxWidth ?? widest) + 1;
  // Needs the final width, and has to run before `layer.h` is read below, which has been 0 until
  // now.
  imLayoutText(layer);
  // The picture of a turned text has its middle elsewhere than the letters.
  const isTurned = start && Math.abs(layer.rot ?? 0) > LEAST_TURN;
  // One point of the letters whose place on the page is known. A box text has no `start`, so even
  // a turned one goes by the middle of its picture.
  const known = isTurned ? start : { x: x + w / 2, y: y + h / 2 };
  // The same point as our own layout has it, counted from the middle of the box.
  const inBox = isTurned ? placedLines(layer)[0]! : middleOfLetters(layer);
  // The box turns around its middle, so the offset turns with it. At 90 degrees (10, 0) becomes
  // (0, 10); with the known point at (100, 50) and a box of 40 by 20, the layer lands at x = 100 -
  // 0 - 20 = 80 and y = 50 - 10 - 10 = 30.
  const off = new DOMMatrix().rotate(layer.rot ?? 0).transformPoint({ x: inBox.x, y: inBox.y });
  layer.x = known.x - off.x - layer.w / 2;
  layer.y = known.y - off.y - layer.h / 2;
  return layer;
}

/** A mask that lay over the file's picture of a text, over the text's own box. */
function maskForText(mask: ImageBitmap, layer: TextLayer, { x, y }: PsdLeaf): HTMLCanvasElement {
  // Depends on the box of the text, so `makeText` must have finished with the layer.
  const { w, h } = maskSizeFor(layer);
  const canvas = newCanvas(w, h);
  const context = canvas.getContext('2d')!;
  // The matrix leads from the mask's pixels to the page. Its inverse lets the picture be drawn at
  // its page position and still land right in a box that is turned or of another size.
  context.setTransform(maskMatrix(layer, w, h).inverse());
  context.drawImage(mask, x, y);
  return canvas;
}

async function readLayers(
  worker: PsdWorker,
  { w, h, leaves }: PsdContents,
  title: string,
  { progress }: BusyJob,
  signal: AbortSignal,
): Promise<Draft> {
  const pictures: Draft['pictures'] = new Map();
  const files: Draft['files'] = new Map();
  const keep = (picture: HTMLCanvasElement | ImageBitmap) => {
    const id = newId('b');
    pictures.set(id, picture);
    return id;
  };
  const layers: DesignLayer[] = [];
  const groups: (number | null)[] = [];
  let lost = 0;
  let asPicture = 0;
  // Takes the index of a leaf, not the leaf itself: the worker still has the file from its `open`
  // job, so that job must have run on the same worker.
  const read = (index: number) => {
    const layer: Promise<PsdPictures> = worker.run('layer', index, { signal });
    // Somebody waits for it only when its turn has come.
    layer.catch(() => {});
    return layer;
  };
  let coming = leaves.length > 0 ? read(0) : null;
  for (const [index, leaf] of leaves.entries()) {
    progress(index / leaves.length);
    // Never null here, because the round before has asked for this index, and the first was asked
    // for ahead of the loop.
    const { picture, mask: cut } = await coming!;
    // The worker goes on with the next one meanwhile.
    coming = index + 1 < leaves.length ? read(index + 1) : null;
    const common = {
      id: newId('l'),
      opacity: hundredths(leaf.opacity),
      hidden: leaf.hidden,
      rot: 0,
    };
    // Handled before the check for a picture, as an adjustment doesn't need one.
    if (leaf.adjustment) {
      const adj = psdAdjustmentToAdj(leaf.adjustment);
      // Only counted for the summary. Nothing goes into `layers` or `groups`, so the two stay in
      // step.
      if (!adj) {
        lost++;
        continue;
      }
      const name = leaf.name.slice(0, LONGEST_NAME) || 'Adjustment';
      const layer: AdjustLayer = { ...common, type: 'adjust', name, x: 0, y: 0, w, h, adj };
      if (cut) layer.mask = keep(cut);
      layers.push({ ...layer, blend: 'source-over' });
      groups.push(leaf.group);
      continue;
    }
    // A leaf without pixels is left out, and that before its group is noted.
    if (!picture) continue;
    const name = leaf.name.slice(0, LONGEST_NAME) || 'Layer';
    const fx = stylesFromPsd(leaf.effects);
    const shared = { ...common, name, blend: blendFromPsd(leaf.blend), ...(fx && { fx }) };
    const text = leaf.text ? textFromPsd(leaf.text, FONT_LIST) : null;
    // Noted once for both kinds below, since from here on each way adds exactly one layer.
    groups.push(leaf.group);
    if (text) {
      // The text is drawn from its letters, and `makeText` needs only the place and size of the
      // picture, so its memory can go at once.
      picture.close();
      const layer = await makeText(text, leaf, shared);
      if (cut) layer.mask = keep(maskForText(cut, layer, leaf));
      layers.push(layer);
      continue;
    }
    const layer: PixelLayer = {
      ...shared,
      type: 'image',
      src: keep(picture),
      x: leaf.x,
      y: leaf.y,
      w: leaf.w,
      h: leaf.h,
      adj: { ...DEFAULT_ADJ },
    };
    if (cut) layer.mask = keep(cut);
    // Still a text in the file, but `textFromPsd` gave none: it is bent, too small, or in a font
    // that isn't in the list.
    if (leaf.text) {
      asPicture++;
      layer.name = remarked(name, ' (text as picture)', LONGEST_TEXT_NAME);
    }
    if (leaf.placed) {
      layer.name = remarked(name, ' (smart object)', LONGEST_NAME);
      const { file, name: placed } = leaf.placed;
      // Without the file inside, the layer keeps its remark but gets no `smart` entry.
      if (file) {
        layer.smart = { id: newId('b'), name: placed };
        files.set(layer.smart.id, file);
      }
    }
    layers.push(layer);
  }
  // Reached by a file without layers as well as by one whose layers all fell away above. The
  // picture of the whole page then becomes the only layer.
  if (layers.length === 0) {
    const { picture } = await worker.run('whole', undefined, { signal });
    if (picture) {
      const src = keep(picture);
      const name = title.slice(0, LONGEST_NAME);
      layers.push({ id: newId('l'), type: 'image', name, src, x: 0, y: 0, w, h, adj: { ...DEFAULT_ADJ } });
      groups.push(null);
    }
  }
  return { w, h, layers, pictures, files, groups, lost, asPicture };
}

/** Layers that lay in the same group stay together; one alone needs no group. */
function groupLayers({ layers, groups }: Draft): void {
  for (const group of new Set(groups)) {
    // Counts what is left after reading. With groups 0, 0, null and 1, the first two layers get a
    // common id and the others none.
    const members = layers.filter((_, i) => groups[i] === group);
    if (group === null || members.length < 2) continue;
    const id = newId('g');
    for (const layer of members) layer.group = id;
  }
}

const counted = (count: number, what: string) => `${count} ${what}${count === 1 ? '' : 's'}`;

/**
 * The first number covers all layers, with the adjustments and texts that are counted again after
 * it. Parts that don't apply are `false` and are filtered out.
 */
function summary({ layers, lost, asPicture }: Draft): string {
  const adjustments = layers.filter(({ type }) => type === 'adjust').length;
  const texts = layers.filter(({ type }) => type === 'text').length;
  return [
    `Opened ${counted(layers.length, 'layer')}.`,
    adjustments > 0 && `${counted(adjustments, 'adjustment layer')} kept.`,
    lost > 0 && `${counted(lost, 'adjustment')} couldn't be kept.`,
    texts > 0 && `${counted(texts, 'text layer')} ${texts === 1 ? 'is' : 'are'} editable.`,
    asPicture > 0 &&
      `${asPicture} ${asPicture === 1 ? "uses a font Velmoran doesn't have, so it comes" : "use fonts Velmoran doesn't have, so they come"} in as pictures. Upload the font in Elements to edit it.`,
  ]
    .filter(Boolean)
    .join(' ');
}

const BROKEN =
  "Couldn't read that Photoshop file. Try saving it again from Photoshop with Maximize compatibility turned on.";

/**
 * Null after a cancel as well as after a failure. The user has been told of a failure by then, so
 * the caller just stops.
 */
async function readDraft(file: File, title: string): Promise<Draft | null> {
  const worker = psdWorker();
  let isRead = false;
  try {
    return await withBusy(
      `Opening ${file.name}`,
      async (job, signal) => {
        const contents = await worker.run('open', file, { signal });
        // Tells the two kinds of failure apart: before this the file itself couldn't be read,
        // after it one of its layers or pictures failed.
        isRead = true;
        return readLayers(worker, contents, title, job, signal);
      },
      { cancellable: true },
    );
  } catch (error) {
    if (isCancel(error)) return null;
    const isTooLarge = failureCode(error) === 'size';
    const message = isTooLarge
      ? `“${file.name}” is larger than this browser can edit.`
      : isRead
        ? "Couldn't open that Photoshop file."
        : BROKEN;
    tellUnread(error, file.name, message);
    return null;
  } finally {
    worker.end();
  }
}

/** Opens it as a design of its own. The open one stays until all of the file is there. */
export async function openPsd(file: File): Promise<void> {
  // Only the last extension goes: "poster.final.psd" becomes "poster.final".
  const title = file.name.replace(/\.[^.]+$/, '').slice(0, LONGEST_TITLE);
  const draft = await readDraft(file, title);
  // Up to here the open design is untouched. `IM.doc` is looked at only after the wait, when it is
  // the new one.
  if (!draft || !(await imStartDoc(draft.w, draft.h, title, null)) || !IM.doc) return;
  // Pictures and files are registered under their ids before the layers that refer to them are put
  // in place and drawn.
  for (const [id, picture] of draft.pictures) addBitmap(picture, id);
  for (const [id, kept] of draft.files) addFile(kept, id);
  groupLayers(draft);
  IM.doc.layers = draft.layers;
  imAll();
  scheduleDesignSave();
  showToast(summary(draft));
}
