/** Reads and writes Photoshop files, in a worker: layer by layer, so that only a few are there twice. */
import {
  getCompositeCanvas,
  getLayerMaskCanvas,
  type Layer,
  type Psd,
  readPsd,
  writePsdUint8Array,
} from 'ag-psd';
import { Failure, fitsCanvas, oneByOne, transfer } from '../../../../shell';
import { inProfile } from '../../pixels/jobs';
import { useCanvases } from './canvases';
import { leavesOf, type PsdContents, type PsdLeaf, type PsdSource } from './contents';
import { readFrame } from './frame';
import { needsLargeFormat } from './large-format';
import { type Profile, packedLayer, readPacked, unpackInOrder, unpackJobs } from './packed-layer';

/** All layers together, as pixels. */
const MOST_BYTES = 2 * 2 ** 30;
/** Masks of adjustments cover the page, and need no more detail than this. */
const MOST_MASK_SIDE = 2048;
/**
 * Small pictures are enlarged to this, too.
 */
const THUMB_SIDE = 160;

type Canvas = OffscreenCanvas;
/** The library draws on whatever canvas it is given. */
const asOwn = (canvas: HTMLCanvasElement | undefined) => canvas as unknown as Canvas | undefined;
const contextOf = (canvas: Canvas) => canvas.getContext('2d')!;

/**
 * The last layer read that others are clipped to, with its masks already applied.
 */
interface Base {
  readonly index: number;
  readonly leaf: PsdLeaf;
  readonly canvas: Canvas;
}

/** A copy: sent to another thread, a part of the file would take all of it along. */
const profileOf = ({ imageResources }: Psd) => imageResources?.iccProfile?.slice() as Profile;

/**
 * Set by open, and needed by layer and whole, so open has to come first. Opening another file
 * replaces it.
 */
let psd: Psd | null = null;
/** Where the layers' pixels still are; none when all of the file has been read. */
let packedIn: Blob | null = null;
let sources: readonly PsdSource[] = [];
/**
 * Moves on by one layer with pixels at each call and takes no index. The layers therefore have to
 * be asked for in the order of the sources.
 */
let nextPixels: () => Promise<ImageBitmap | null>;
/**
 * Layer jobs share nextPixels and base, so one has to end before the next begins.
 */
const inTurn = oneByOne();
/** What the layers above it are clipped to. */
let base: Base | null = null;

/** Sizes are only claims until then: nothing is allocated for a page or layer that can't be shown. */
function checkSizes(): void {
  let bytes = 0;
  const check = (w: number, h: number) => {
    if (!fitsCanvas(w, h)) throw new Failure('size');
  };
  check(psd!.width, psd!.height);
  for (const { leaf, masked } of sources) {
    if (!leaf.adjustment) check(leaf.w, leaf.h);
    // Four bytes a pixel: a layer of 10,000 by 10,000 takes 400 MB, so five of them pass and a
    // sixth is too much.
    if (!leaf.adjustment) bytes += 4 * leaf.w * leaf.h;
    for (const { mask } of masked) {
      check((mask?.right ?? 0) - (mask?.left ?? 0), (mask?.bottom ?? 0) - (mask?.top ?? 0));
    }
  }
  if (bytes > MOST_BYTES) throw new Failure('size');
}

/** Where the layer shows, as opaque pixels over its box; none when nothing cuts it. */
async function maskFor(index: number): Promise<Canvas | null> {
  const { leaf, masked, base: below } = sources[index]!;
  // The kept base counts only if it is the very layer this one names. When that layer could not be
  // read, the indices differ and nothing is clipped.
  const clip = below !== null && base?.index === below ? base : null;
  if (masked.length === 0 && !clip) return null;
  // An adjustment on a page of 4096 by 2048 gets a mask of 2048 by 1024. Layers with pixels keep
  // full size, since their mask has to match the picture.
  const scale = leaf.adjustment ? Math.min(1, MOST_MASK_SIDE / Math.max(leaf.w, leaf.h)) : 1;
  const canvas = new OffscreenCanvas(Math.ceil(leaf.w * scale), Math.ceil(leaf.h * scale));
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.fillStyle = '#fff';
  // White lets everything through and leaves the first mask unchanged when it is multiplied in.
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.scale(scale, scale);
  // From here on drawing is in page coordinates, which is how masks and the base state their
  // places.
  context.translate(-leaf.x, -leaf.y);
  for (const layer of masked) {
    const { left = 0, top = 0, defaultColor: grey = 255 } = layer.mask!;
    const own = new OffscreenCanvas(canvas.width, canvas.height);
    const drawing = contextOf(own);
    drawing.fillStyle = `rgb(${grey}, ${grey}, ${grey})`;
    // Filled before the transform is set, so the default colour reaches the whole canvas. It stays
    // wherever the mask's own picture doesn't lie.
    drawing.fillRect(0, 0, own.width, own.height);
    drawing.setTransform(context.getTransform());
    const picture = asOwn(getLayerMaskCanvas(await readPacked(packedLayer(packedIn, layer, 'mask'))));
    if (picture) drawing.drawImage(picture, left, top);
    context.save();
    // Both canvases have the same size and the scale is already in the drawing, so it must not
    // apply twice.
    context.resetTransform();
    // Masks add up in this way: two greys of 128 leave about 64.
    context.globalCompositeOperation = 'multiply';
    context.drawImage(own, 0, 0);
    context.restore();
  }
  if (masked.length > 0) {
    // So far the masks are grey and opaque. Their grey now becomes the alpha, over plain white.
    const pixels = context.getImageData(0, 0, canvas.width, canvas.height);
    const { data } = pixels;
    for (let i = 0; i < data.length; i += 4) {
      // Has to come first, as the next line overwrites the red that it reads.
      data[i + 3] = data[i]!;
      data[i] = 255;
      data[i + 1] = 255;
      data[i + 2] = 255;
    }
    context.putImageData(pixels, 0, 0);
  }
  if (clip) {
    // Comes after the grey has become alpha; until then the canvas is opaque everywhere, and
    // putImageData would overwrite the cut.
    context.globalCompositeOperation = 'destination-in';
    context.drawImage(clip.canvas, clip.leaf.x, clip.leaf.y);
  }
  return canvas;
}

/**
 * Makes a copy and leaves the picture open, because readLayer still sends that one off. Without a
 * mask the copy is complete.
 */
function cutBy(picture: ImageBitmap, mask: Canvas | null): Canvas {
  const cut = new OffscreenCanvas(picture.width, picture.height);
  const context = contextOf(cut);
  context.drawImage(picture, 0, 0);
  context.globalCompositeOperation = 'destination-in';
  if (mask) context.drawImage(mask, 0, 0);
  return cut;
}

/**
 * A null mask means that nothing cuts the layer. A null picture stands for an adjustment, or for
 * pixels that couldn't be had.
 */
export interface PsdPictures {
  readonly picture: ImageBitmap | null;
  readonly mask: ImageBitmap | null;
}

/** A layer of a file that is to be written. */
export interface PsdDraft extends Omit<Layer, 'children' | 'canvas' | 'imageData' | 'mask'> {
  readonly picture?: ImageBitmap;
  readonly children?: readonly PsdDraft[];
  /** Opaque where an adjustment works, over the whole page. */
  readonly shown?: ImageBitmap;
}

/**
 * Uses the picture up: it is closed once copied, which frees its memory before the next layer is
 * drawn.
 */
function drawn(picture: ImageBitmap): HTMLCanvasElement {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  contextOf(canvas).drawImage(picture, 0, 0);
  picture.close();
  return canvas as unknown as HTMLCanvasElement;
}

/** White where the picture is opaque, black where it isn't. */
function greyMask(picture: ImageBitmap): NonNullable<Layer['mask']> {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  const context = contextOf(canvas);
  context.drawImage(picture, 0, 0);
  // Paints white with the picture's own alpha. The black put behind it afterwards turns half
  // opaque places into grey.
  context.globalCompositeOperation = 'source-in';
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = '#000';
  context.fillRect(0, 0, canvas.width, canvas.height);
  picture.close();
  return { left: 0, top: 0, defaultColor: 0, canvas: canvas as unknown as HTMLCanvasElement };
}

/**
 * The pictures are taken out of the rest, so the library sees just its own fields. Children go
 * through the same steps.
 */
function layerOf({ picture, shown, children, ...layer }: PsdDraft): Layer {
  return {
    ...layer,
    ...(picture && { canvas: drawn(picture) }),
    ...(shown && { mask: greyMask(shown) }),
    ...(children && { children: children.map(layerOf) }),
  };
}

async function thumbnailOf(whole: Canvas): Promise<{ width: number; height: number; data: Uint8Array }> {
  const factor = THUMB_SIDE / Math.max(whole.width, whole.height);
  // A page of 4000 by 1000 gives 160 by 40. One of 4000 by 10 would round to a height of 0, which
  // is raised to 1.
  const side = (length: number) => Math.max(1, Math.round(length * factor));
  const small = new OffscreenCanvas(side(whole.width), side(whole.height));
  const context = contextOf(small);
  // JPEG has no transparency, so clear places need a colour beneath them.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, small.width, small.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(whole, 0, 0, small.width, small.height);
  const file = await small.convertToBlob({ type: 'image/jpeg' });
  return { width: small.width, height: small.height, data: new Uint8Array(await file.arrayBuffer()) };
}

async function readLayer(index: number): Promise<PsdPictures> {
  // Adjustments must not call nextPixels: open left them out of its list, and a call here would
  // give every later layer the wrong pixels.
  const { leaf } = sources[index]!;
  // One damaged layer is no reason to lose the others.
  const picture = leaf.adjustment ? null : await nextPixels().catch(() => null);
  if (!picture && !leaf.adjustment) return { picture, mask: null };
  const cut = await maskFor(index);
  // Looked up first, so that a full copy is held in memory just for layers that others are clipped
  // to.
  const isBase = sources.some(({ base: below }) => below === index);
  // Has to happen before the two lines below: transferToImageBitmap empties the mask's canvas, and
  // the picture leaves this thread with transfer.
  if (isBase && picture) base = { index, leaf, canvas: cutBy(picture, cut) };
  const mask = cut?.transferToImageBitmap() ?? null;
  return transfer(
    { picture, mask },
    [picture, mask].filter((one) => one !== null),
  );
}

export const psdJobs = {
  // Fills the state that the other reading jobs work on. Sizes are checked before any layer is
  // unpacked, and the caller gets the leaves alone while the library's layers stay here.
  async open(file: Blob): Promise<PsdContents> {
    useCanvases();
    const { bytes, isWhole } = await readFrame(file);
    packedIn = isWhole ? null : file;
    psd = readPsd(bytes, {
      useRawData: true,
      skipThumbnail: true,
      imageResourcesWhitelist: ['iccProfile'],
    });
    sources = leavesOf(psd);
    checkSizes();
    nextPixels = unpackInOrder(
      sources.filter(({ leaf }) => !leaf.adjustment).map(({ layer }) => packedLayer(packedIn, layer, 'pixels')),
      profileOf(psd),
    );
    return { w: psd.width, h: psd.height, leaves: sources.map(({ leaf }) => leaf) };
  },

  /** In their order, each once. */
  layer: (index: number): Promise<PsdPictures> => inTurn(() => readLayer(index)),

  ...unpackJobs,

  /** All layers as one. */
  async whole(): Promise<PsdPictures> {
    const { rawCompositeData: rest } = psd!;
    // A frame holds zeros where the joint picture belongs. It keeps the file's positions, though,
    // so the offset of those zeros is where the real bytes begin in the file.
    if (packedIn && rest) {
      psd!.rawCompositeData = new Uint8Array(await packedIn.slice(rest.byteOffset).arrayBuffer());
    }
    const numbers = asOwn(getCompositeCanvas(psd!))?.transferToImageBitmap();
    // The colours are converted by the file's profile here, as the joint picture doesn't pass
    // through nextPixels.
    const picture = numbers ? await inProfile(numbers, profileOf(psd!)) : null;
    return transfer({ picture, mask: null }, picture ? [picture] : []);
  },

  async write({ layers, whole }: { layers: readonly PsdDraft[]; whole: ImageBitmap }): Promise<Blob> {
    useCanvases();
    // Read before drawn closes the bitmap, after which its size would be 0.
    const { width, height } = whole;
    const canvas = drawn(whole);
    const file = writePsdUint8Array(
      {
        width,
        height,
        canvas,
        children: layers.map(layerOf),
        imageResources: { thumbnailRaw: await thumbnailOf(asOwn(canvas)!) },
      },
      { trimImageData: true, noBackground: true, psb: needsLargeFormat({ w: width, h: height }) },
    );
    return new Blob([file as Uint8Array<ArrayBuffer>], { type: 'image/vnd.adobe.photoshop' });
  },
};
