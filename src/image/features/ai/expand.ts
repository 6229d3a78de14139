/** Expand: a larger page, and around what was on it more of the same. */
import { showToast, withBusy } from '../../../shell';
import {
  addBitmap,
  addLayer,
  afterPageResize,
  allLayers,
  DEFAULT_ADJ,
  type DesignDocument,
  type DesignLayer,
  editDesign,
  endOpenDesignGestures,
  endUndoOffer,
  followPage,
  hasLayerFx,
  IM,
  imExportCanvas,
  imRender,
  isForWholePage,
  isPixelLayer,
  MOST_SIDE,
  newCanvas,
  pageReady,
  tellGone,
  toastWithUndo,
} from '../../core';
import { whiteOnBlack } from './areas';
import { tellAiFailure } from './failure';
import { aiFillArea } from './requests';

const SIDE = 512;
/** The AI paints a little of the page as well, so that both meet without a line. */
const OVERLAP = 6;

/** Width to height, or larger on all sides. */
export type ExpandShape = number | 'more';

interface Larger {
  readonly w: number;
  readonly h: number;
  /** Where the old page lies on the new one. */
  readonly dx: number;
  readonly dy: number;
}

function largerPage({ w, h }: { w: number; h: number }, shape: ExpandShape): Larger {
  const [width, height] =
    shape === 'more'
      ? [Math.round(1.25 * w), Math.round(1.25 * h)]
      : shape > w / h
        ? [Math.round(h * shape), h]
        : [w, Math.round(w / shape)];
  return { w: width, h: height, dx: Math.round((width - w) / 2), dy: Math.round((height - h) / 2) };
}

/** A photo that hides all below it: seen through a hole in itself, it looks the same. */
function isBackdrop(layer: DesignLayer, { w, h }: DesignDocument): boolean {
  return (
    isPixelLayer(layer) &&
    !layer.hidden &&
    (layer.opacity ?? 1) === 1 &&
    (layer.blend ?? 'source-over') === 'source-over' &&
    !(layer.rot || layer.mask || layer.warp || layer.shadow || hasLayerFx(layer)) &&
    layer.x <= 0 &&
    layer.y <= 0 &&
    layer.x + layer.w >= w &&
    layer.y + layer.h >= h
  );
}

async function surroundings(
  doc: DesignDocument,
  { w, h, dx, dy }: Larger,
  signal: AbortSignal,
): Promise<HTMLCanvasElement> {
  await pageReady(doc);
  const scale = SIDE / Math.max(w, h);
  const [left, top] = [w, h].map((length) => Math.round((SIDE - length * scale) / 2)) as [number, number];
  const draw = (paint: (context: CanvasRenderingContext2D) => void) => {
    const canvas = newCanvas(SIDE, SIDE);
    const context = canvas.getContext('2d')!;
    context.translate(left, top);
    context.scale(scale, scale);
    context.translate(dx, dy);
    paint(context);
    context.resetTransform();
    return canvas;
  };
  // What reaches beyond the old page shows on the new one.
  const picture = draw((context) => imRender(context, doc, { scale }));
  const open = draw((context) => {
    imRender(context, { ...doc, bg: null }, { scale });
    context.fillRect(0, 0, doc.w, doc.h);
  });
  for (const [canvas, operation, colour] of [
    [picture, 'destination-over', '#808080'],
    [open, 'source-out', '#fff'],
  ] as const) {
    const context = canvas.getContext('2d')!;
    context.globalCompositeOperation = operation;
    context.fillStyle = colour;
    context.fillRect(0, 0, SIDE, SIDE);
  }
  const made = await aiFillArea(picture, whiteOnBlack(open, OVERLAP), '', Math.max(w, h), signal);

  const canvas = newCanvas(w, h);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  const [across, down] = [made.width / SIDE, made.height / SIDE];
  context.drawImage(
    made,
    ...([left * across, top * down, w * scale * across, h * scale * down] as const),
    ...([0, 0, w, h] as const),
  );
  // Everything else on the page lies over it anyway, and could be seen twice.
  const last = doc.layers.findIndex((layer) => !isBackdrop(layer, doc));
  const layers = last < 0 ? doc.layers : doc.layers.slice(0, last);
  // Below the edges of a photo, which may shine through when it is scaled, stays what goes on around them.
  const edge = layers.length > 0 ? Math.round(OVERLAP / scale) : 0;
  const inner = [doc.w - 2 * edge, doc.h - 2 * edge] as const;
  context.clearRect(dx + edge, dy + edge, ...inner);
  context.drawImage(
    await imExportCanvas({ ...doc, layers }),
    ...([edge, edge, ...inner] as const),
    ...([dx + edge, dy + edge, ...inner] as const),
  );
  return canvas;
}

export async function imGenExpand(shape: ExpandShape): Promise<void> {
  endOpenDesignGestures();
  const { doc } = IM;
  if (!doc) return;
  const larger = largerPage(doc, shape);
  const { w, h, dx, dy } = larger;
  if (w === doc.w && h === doc.h) {
    showToast('The page already has that shape. Try another one.');
    return;
  }
  if (Math.max(w, h) > MOST_SIDE) {
    showToast("The page can't get that large.", 'warn');
    return;
  }
  // Taking back the step before would change the page under the AI's hands.
  endUndoOffer();
  const isSamePage = followPage();
  try {
    const background = await withBusy('Expanding with AI', (_, signal) => surroundings(doc, larger, signal), {
      cancellable: true,
    });
    if (!isSamePage()) {
      tellGone('page');
      return;
    }
    editDesign((page) => {
      for (const layer of allLayers(page)) {
        if (isForWholePage(layer)) Object.assign(layer, { x: 0, y: 0, w, h });
        else if (page.layers.includes(layer)) Object.assign(layer, { x: layer.x + dx, y: layer.y + dy });
      }
      Object.assign(page, { w, h });
      const name = 'AI expanded background';
      const src = addBitmap(background);
      addLayer({ type: 'raster', name, src, x: 0, y: 0, w, h, adj: { ...DEFAULT_ADJ } }, false);
      page.layers.unshift(page.layers.pop()!);
      IM.sel = [];
    });
    afterPageResize();
    toastWithUndo(`Expanded to ${w} × ${h}. The new area is its own layer at the bottom.`);
  } catch (error) {
    tellAiFailure(error, "The AI couldn't expand it.");
  }
}
