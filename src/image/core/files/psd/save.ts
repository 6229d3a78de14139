/** Designs are saved as Photoshop files, where each layer stays one. */
import { nextFrame } from '../../../../shell';
import { hasAdjust } from '../../photo/adjusted';
import { newCanvas } from '../../pixels/canvas';
import { imExportCanvas, imRender, pageReady } from '../../render/document';
import { maskMatrix } from '../../render/matrices';
import { hasLayerFx } from '../../render/styles';
import { IMB } from '../../state';
import { typeOf } from '../../tables/layer-types';
import { placedLines } from '../../text/lines';
import type { AdjustLayer, BitmapEntry, DesignLayer, Drawable, TextLayer } from '../../types';
import { drawLayerAlone } from '../layer-alone';
import { adjToPsd } from './adjustments';
import { blendToPsd } from './blend';
import type { PsdDraft } from './jobs';
import { psdWorker } from './open';
import { stylesToPsd } from './styles';
import { textToPsd } from './texts';

/** Pictures are handed over to the worker, each as soon as it is drawn. */
const pictureOf = async (canvas: HTMLCanvasElement) => {
  const picture = await createImageBitmap(canvas);
  // Gives the canvas memory back early, since a design may have many large layers. It has to wait
  // for the bitmap, which is a copy.
  canvas.width = 0;
  return picture;
};

/** Where an adjustment works, over the whole page. */
function shownOn(page: Drawable, layer: AdjustLayer, mask: BitmapEntry): Promise<ImageBitmap> {
  // As large as the page, whatever the size of the mask, and transparent wherever the mask doesn't
  // reach.
  const canvas = newCanvas(page.w, page.h);
  const context = canvas.getContext('2d')!;
  context.setTransform(maskMatrix(layer, mask.w, mask.h));
  context.drawImage(mask.cv, 0, 0);
  return pictureOf(canvas);
}

async function adjustLayerToPsd(layer: AdjustLayer, page: Drawable): Promise<PsdDraft[]> {
  const { name, opacity = 1, hidden = false, adj, mask } = layer;
  if (!hasAdjust(adj)) return [];
  const shown = mask ? IMB.get(mask) : undefined;
  // One adjustment layer may become several. Each draws a mask picture of its own, because the
  // same bitmap can't stand twice in the transfer list of `psdOf`.
  return Promise.all(
    adjToPsd(adj ?? {}).map(
      async ([suffix, adjustment], i): Promise<PsdDraft> => ({
        name: (name || 'Adjustment') + (suffix || (i > 0 ? ' brightness' : '')),
        opacity,
        hidden,
        adjustment,
        ...(shown && { shown: await shownOn(page, layer, shown) }),
      }),
    ),
  );
}

/** Whether it can still be typed in. */
const isPlainText = (layer: DesignLayer): layer is TextLayer =>
  layer.type === 'text' && !layer.curve && !layer.warp && !layer.mask && !layer.bgc;

/** A text's outline, shadow and label would be lost with the next letter that somebody types: they stand apart. */
function partsOf(layer: DesignLayer): DesignLayer[] {
  if (layer.type !== 'text') return [layer];
  const { bgc, fx, stroke, shadow, opacity = 1, blend = 'source-over', name } = layer;
  // Label and letters may part only if that looks the same. At half opacity, for example, the
  // label would show through the letters, while together they fade as one.
  const isLabelled = bgc && opacity === 1 && blend === 'source-over' && !hasLayerFx(layer);
  const letters = isLabelled ? { ...layer, bgc: null } : layer;
  // A text that is curved, warped, masked or still has its label goes on unchanged and is saved as
  // a picture only.
  if (!isPlainText(letters)) return [layer];
  // The same box with no letters in it, so that just the label is drawn.
  const label: DesignLayer = { ...layer, name: `${name} label`, text: '', stroke: null, shadow: null };
  // `fx` is copied because the lines below write to it, and the open design must not change.
  const styled: DesignLayer = { ...letters, fx: { ...fx } };
  // The text's simple shadow moves into the styles, unless a shadow is on there already. Taken off
  // the layer, it isn't drawn into the pixels a second time.
  if (shadow && !fx?.shadow?.on) {
    styled.fx!.shadow = { on: true, ...shadow };
    styled.shadow = null;
  }
  if (stroke?.w && !fx?.stroke?.on) {
    styled.fx!.stroke = { on: true, ...stroke };
    styled.stroke = null;
  }
  // The label comes first and so lies beneath the letters.
  return isLabelled ? [label, styled] : [styled];
}

async function layerToPsd(layer: DesignLayer, page: Drawable): Promise<PsdDraft[]> {
  if (layer.type === 'adjust') return adjustLayerToPsd(layer, page);
  const isStyled = hasLayerFx(layer);
  // Styles are written as such, so the pixels must not have them, too.
  const drawn = await drawLayerAlone(isStyled ? { ...layer, fx: undefined } : layer, page);
  // Nothing to draw means no layer in the file.
  if (!drawn) return [];
  const { canvas, left, top } = drawn;
  return [
    {
      name: layer.name || typeOf(layer)?.name || layer.type,
      left,
      top,
      opacity: layer.opacity ?? 1,
      blendMode: blendToPsd(layer.blend),
      hidden: layer.hidden ?? false,
      ...(isStyled && { effects: stylesToPsd(layer) }),
      ...(isPlainText(layer) && { text: textToPsd(layer, placedLines(layer)) }),
      picture: await pictureOf(canvas),
    },
  ];
}

/** Layers of one group that lie side by side become one group of the file. */
async function layersToPsd(page: Drawable, progress: (fraction: number) => void): Promise<PsdDraft[]> {
  const drafts: PsdDraft[] = [];
  const numbers = new Map<string, number>();
  // Where finished layers go at the moment: the top level itself or the children of the group
  // begun last.
  let open = { id: '', children: drafts };
  for (const [index, layer] of page.layers.entries()) {
    progress(index / page.layers.length);
    // Lets the browser show the progress between two layers.
    await nextFrame();
    const made: PsdDraft[] = [];
    for (const part of partsOf(layer)) made.push(...(await layerToPsd(part, page)));
    const { group } = layer;
    if (!group) {
      open = { id: '', children: drafts };
    } else if (open.id !== group) {
      // A group that others interrupt is begun again under its old number: layers of group a, of
      // none and of a again give "Group 1", the single layer and "Group 1".
      if (!numbers.has(group)) numbers.set(group, numbers.size + 1);
      open = { id: group, children: [] };
      // The draft shares its array with `open`, so layers added later still end up in it.
      drafts.push({ name: `Group ${numbers.get(group)}`, opened: true, children: open.children });
    }
    open.children.push(...made);
  }
  return drafts;
}

async function background(page: Drawable): Promise<PsdDraft> {
  const canvas = newCanvas(page.w, page.h);
  imRender(canvas.getContext('2d')!, { ...page, layers: [] });
  return { name: 'Background', left: 0, top: 0, picture: await pictureOf(canvas) };
}

/**
 * Goes down into groups, too, so that masks and pictures at any depth are handed over instead of
 * copied.
 */
const picturesIn = (drafts: readonly PsdDraft[]): ImageBitmap[] =>
  drafts.flatMap(({ picture, shown, children = [] }) => [
    ...(picture ? [picture] : []),
    ...(shown ? [shown] : []),
    ...picturesIn(children),
  ]);

export async function psdOf(
  page: Drawable,
  { progress, signal }: { progress(fraction: number): void; signal: AbortSignal },
): Promise<Blob> {
  await pageReady(page);
  // The background is first, beneath everything else.
  const layers = [
    ...(page.bg ? [await background(page)] : []),
    ...(await layersToPsd(page, (fraction) => {
      // Asked before each layer, so a cancel takes effect between two of them.
      signal.throwIfAborted();
      progress(0.8 * fraction);
    })),
  ];
  const whole = await pictureOf(await imExportCanvas(page));
  progress(0.8);
  const worker = psdWorker();
  try {
    // Handing over empties the bitmaps on this side, so nothing may use the drafts afterwards.
    return await worker.run('write', { layers, whole }, { signal, transfer: [whole, ...picturesIn(layers)] });
  } finally {
    worker.end();
  }
}
