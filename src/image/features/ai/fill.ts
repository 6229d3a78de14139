/** Generative fill: the selected pixels are painted anew, on a layer of their own. */
import { type Close, clamp, showToast, withBusy } from '../../../shell';
import {
  addBitmap,
  addLayer,
  alphaBounds,
  type Box,
  copyCanvas,
  DEFAULT_ADJ,
  type DesignLayer,
  editDesign,
  endOpenDesignGestures,
  followLayer,
  followPage,
  IM,
  newCanvas,
  pageReady,
  tellGone,
} from '../../core';
import { blurredMask, GROWS, pictureOf, whiteOnBlack } from './areas';
import { tellAiFailure } from './failure';
import { aiFillArea } from './requests';

/** Around the selection, so that the AI sees what it lies in. */
const LEAST_MARGIN = 48;
const MARGIN = 0.45;
const SENT_SIDE = 512;
/** The AI makes no more pixels. */
const MOST_SIDE = 1536;
/** Of the mask that is sent. */
const SOFT_EDGE = 2;
const LEAST_RING = 50;
/** Clearer places have no colour to go by. */
const OPAQUE = 128;
const LONGEST_NAME = 40;

/** What is filled: a part of the page, and what of it is selected. */
interface Place {
  readonly region: Box;
  /** In the pixels that the new ones will have. */
  readonly selected: HTMLCanvasElement;
}

function placeOf(mask: HTMLCanvasElement, bounds: Box, page: { w: number; h: number }): Place {
  const margin = Math.max(LEAST_MARGIN, MARGIN * Math.max(bounds.w, bounds.h));
  const [x, y] = [Math.max(0, bounds.x - margin), Math.max(0, bounds.y - margin)].map(Math.round) as [
    number,
    number,
  ];
  const region = {
    ...{ x, y },
    w: Math.round(Math.min(page.w, bounds.x + bounds.w + margin) - x),
    h: Math.round(Math.min(page.h, bounds.y + bounds.h + margin) - y),
  };
  const scale = Math.min(1, MOST_SIDE / Math.max(region.w, region.h));
  const selected = newCanvas(region.w * scale, region.h * scale);
  const context = selected.getContext('2d', { willReadFrequently: true })!;
  context.drawImage(mask, x, y, region.w, region.h, 0, 0, selected.width, selected.height);
  return { region, selected };
}

const pixelsOf = (canvas: HTMLCanvasElement) =>
  canvas.getContext('2d', { willReadFrequently: true })!.getImageData(0, 0, canvas.width, canvas.height);

/** Makes the colours of a patch those of its surroundings, by what both show between the two masks. */
function matchFillColours(
  patch: HTMLCanvasElement,
  untouched: HTMLCanvasElement,
  inner: HTMLCanvasElement,
  outer: HTMLCanvasElement,
): void {
  const made = pixelsOf(patch);
  const [given, inside, around] = [untouched, inner, outer].map((canvas) => pixelsOf(canvas).data) as [
    Uint8ClampedArray,
    Uint8ClampedArray,
    Uint8ClampedArray,
  ];
  const { data } = made;
  const wanted = [0, 0, 0];
  const found = [0, 0, 0];
  let count = 0;
  for (let at = 0; at < data.length; at += 4) {
    if (around[at + 3]! <= 128 || inside[at + 3]! >= 20 || given[at + 3]! < OPAQUE) continue;
    count++;
    for (let channel = 0; channel < 3; channel++) {
      wanted[channel]! += given[at + channel]!;
      found[channel]! += data[at + channel]!;
    }
  }
  if (count < LEAST_RING) return;
  const gains = wanted.map((sum, channel) => clamp((sum + count) / (found[channel]! + count), 0.8, 1.25));
  for (let at = 0; at < data.length; at += 4) {
    for (let channel = 0; channel < 3; channel++) data[at + channel]! *= gains[channel]!;
  }
  patch.getContext('2d')!.putImageData(made, 0, 0);
}

async function paint(
  { region, selected }: Place,
  description: string,
  without: DesignLayer | undefined,
  signal: AbortSignal,
): Promise<HTMLCanvasElement> {
  const doc = IM.doc!;
  const page = { ...doc, layers: doc.layers.filter((layer) => layer !== without) };
  await pageReady(page);
  const { width, height } = selected;
  const side = Math.max(region.w, region.h);
  const untouched = pictureOf(page, region, width / region.w);
  const factor = Math.min(1, SENT_SIDE / side);
  const [w, h] = [region.w, region.h].map((length) => Math.max(16, length * factor)) as [number, number];
  const made = await aiFillArea(
    copyCanvas(untouched, w, h),
    whiteOnBlack(selected, SOFT_EDGE, { w, h }),
    description,
    side,
    signal,
  );
  const patch = newCanvas(width, height);
  const context = patch.getContext('2d', { willReadFrequently: true })!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(made, 0, 0, width, height);
  const longer = Math.max(width, height);
  // The AI has painted a little beyond the selection.
  const painted = blurredMask(selected, (SOFT_EDGE * width) / w, { times: GROWS });
  const around = blurredMask(selected, Math.max(12, longer / 30), { times: GROWS });
  matchFillColours(patch, untouched, painted, around);
  context.globalCompositeOperation = 'destination-in';
  context.drawImage(blurredMask(selected, Math.max(1, longer / 300)), 0, 0);
  return patch;
}

/** Of another try. */
let endOffer: Close = () => {};

/** `before` finds the layer of the last try, which stays until there is a better one. */
async function fillPlace(
  place: Place,
  description: string,
  before: () => DesignLayer | undefined = () => undefined,
): Promise<void> {
  endOpenDesignGestures();
  // It is under way now.
  endOffer();
  const isSamePage = followPage();
  try {
    const patch = await withBusy(
      description ? 'Drawing it with AI' : 'Filling it in with AI',
      (_, signal) => paint(place, description, before(), signal),
      { cancellable: true },
    );
    if (!isSamePage()) {
      tellGone('page');
      return;
    }
    let find = before;
    editDesign((doc) => {
      const last = before();
      if (last) doc.layers.splice(doc.layers.indexOf(last), 1);
      const name = (description ? `AI: ${description}` : 'AI fill').slice(0, LONGEST_NAME);
      const { region } = place;
      find = followLayer(
        addLayer({ type: 'raster', name, src: addBitmap(patch), ...region, adj: { ...DEFAULT_ADJ } }),
      );
    });
    endOffer = showToast(
      description
        ? 'Done. It is on its own layer, so you can move it or try again.'
        : 'Filled in. It is on its own layer.',
      '',
      {
        label: 'Try again',
        fn: () => void (isSamePage() ? fillPlace(place, description, find) : tellGone('page')),
      },
    );
  } catch (error) {
    tellAiFailure(error, "The AI couldn't do that.");
  }
}

/** Paints what is described into the selected pixels; without a description, what would be there. */
export async function imGenFill(description = ''): Promise<void> {
  const { doc, selMask } = IM;
  if (!doc || !selMask) {
    showToast('Select an area first with the selection tools.');
    return;
  }
  const bounds = alphaBounds(selMask);
  if (bounds) await fillPlace(placeOf(selMask, bounds, doc), description.trim());
  else showToast('The selection is empty.');
}
