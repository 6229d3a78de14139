/** Photos go into the frame that is selected, or on which they are dropped. */
import { listen, PHOTO_FILES, pickFiles, showToast } from '../../../shell';
import { DEFAULT_ADJ } from '../content/photo';
import { followLayer, layerById } from '../document';
import { imHit, screenToDoc } from '../geometry';
import { editDesign } from '../history/undo';
import { keepMaskInBox, setMask } from '../masks/mask-commands';
import { imAddImageBlob, imDraw, imOpenFiles } from '../operations';
import { isPixelLayer } from '../paint/layer-pixels';
import { addBitmap } from '../pixels/bitmaps';
import { IM } from '../state';
import { isPlainPicture, pictureName, readPicture, tellReduced, tellUnread } from '../store/open-files';
import type { BitmapId, DesignLayer, FrameLayer, PixelLayer } from '../types';
import { stageElement } from '../view/stage';
import { coveringPart, selectEmptyFrame } from './frames';

/** What makes a frame that photo: its place, outline and id stay. */
export function photoInFrame(
  frame: Pick<DesignLayer, 'w' | 'h'>,
  picture: { width: number; height: number },
  src: BitmapId,
  name = 'Photo',
): Partial<PixelLayer> {
  return { type: 'image', src, crop: coveringPart(picture, frame), adj: { ...DEFAULT_ADJ }, name };
}

/** Fails when the file can't be read. */
export async function imFillFrame(
  empty: Pick<DesignLayer, 'id'>,
  file: Blob,
  name?: string,
): Promise<PixelLayer | undefined> {
  const find = followLayer(empty);
  const { canvas, kept } = await readPicture(file);
  const frame = find();
  // It may have been deleted or filled meanwhile.
  if (frame?.type !== 'frame') return undefined;
  const src = addBitmap(canvas, undefined, kept);
  const photo = photoInFrame(frame, canvas, src, pictureName(name ?? '') || undefined);
  editDesign(() => {
    Object.assign(frame, photo);
    keepMaskInBox(frame as DesignLayer as PixelLayer);
    IM.sel = [frame.id];
  });
  tellReduced(canvas, name ?? 'Photo');
  return frame as DesignLayer as PixelLayer;
}

export async function fillOrTell(frame: Pick<DesignLayer, 'id'>, file: File): Promise<void> {
  await imFillFrame(frame, file, file.name).catch((error) => tellUnread(error, file.name));
}

/** Once cut to a shape, a photo fills a place in the design, and the next one fills it as well. */
const fillsPlace = (layer: DesignLayer): layer is PixelLayer =>
  layer.type === 'image' && Boolean(layer.crop || layer.clip);

/** Puts another picture in the place of a photo. */
export async function swapPhoto(photo: DesignLayer, file: File): Promise<void> {
  const find = followLayer(photo);
  const picture = await readPicture(file).catch((error) => tellUnread(error, file.name));
  if (!picture) return;
  const layer = find();
  if (!isPixelLayer(layer)) {
    showToast('The photo that was to be replaced has gone.', 'warn');
    return;
  }
  const { canvas, kept } = picture;
  editDesign(() => {
    // What was cut out along the edges of the old photo has another shape in the new one.
    if (layer.maskRaw) setMask(layer, null);
    const before = layer.crop ?? undefined;
    const keepsBox = Boolean(layer.mask || fillsPlace(layer));
    const shape = keepsBox
      ? { crop: coveringPart(canvas, layer) }
      : { crop: null, h: (layer.w * canvas.height) / canvas.width };
    Object.assign(layer, { src: addBitmap(canvas, undefined, kept), ...shape });
    keepMaskInBox(layer, before);
  });
  tellReduced(canvas, file.name);
}

export async function choosePhoto(frame: FrameLayer): Promise<void> {
  const [file] = await pickFiles({ accept: PHOTO_FILES, multiple: false });
  if (file) await fillOrTell(frame, file);
}

/** The first picture goes into the frame below the pointer, the others into the next empty ones. */
async function dropOnFrame(frame: DesignLayer, files: readonly File[]): Promise<void> {
  const picture = files.find(isPlainPicture)!;
  const { pid } = IM;
  await (frame.type === 'frame' ? fillOrTell(frame, picture) : swapPhoto(frame, picture));
  const others = files.filter((file) => file !== picture);
  if (IM.pid !== pid || others.length === 0) return;
  IM.sel = [];
  selectEmptyFrame();
  await imOpenFiles(others);
}

export function installFrameFilling(): void {
  imAddImageBlob.extend('fill a frame', (next) => async (file, name, options) => {
    const frame = layerById(IM.sel[0]);
    return frame?.type === 'frame' && !options?.noFrame
      ? imFillFrame(frame, file, name)
      : next(file, name, options);
  });
}

const MOST_OF_PAGE = 0.6;

export function startFrameDrops(): void {
  const stage = stageElement();
  const frameBelow = ({ clientX, clientY }: DragEvent): DesignLayer | null => {
    const { left, top } = stage.getBoundingClientRect();
    const layer = imHit(...screenToDoc(clientX - left, clientY - top));
    if (!layer || !IM.doc) return null;
    // On a photo that is the background, things are laid.
    const isBackground = layer.w * layer.h > MOST_OF_PAGE * IM.doc.w * IM.doc.h;
    return layer.type === 'frame' || (fillsPlace(layer) && !isBackground) ? layer : null;
  };
  /** The frame that would take the photo is outlined, and nothing veils it. */
  const show = (frame: DesignLayer | null): void => {
    stage.classList.toggle('filling', frame !== null);
    if (IM.hover === (frame?.id ?? null)) return;
    IM.hover = frame?.id ?? null;
    imDraw();
  };
  listen(stage, 'dragover', (event) => show(frameBelow(event)));
  listen(stage, 'dragleave', () => show(null));
  listen(stage, 'drop', (event) => {
    show(null);
    const files = [...(event.dataTransfer?.files ?? [])];
    const frame = frameBelow(event);
    if (event.defaultPrevented || !frame) return;
    if (!files.some(isPlainPicture)) {
      // Clips go into the selected one, too, and camera files once they are developed.
      if (frame.type === 'frame') IM.sel = [frame.id];
      return;
    }
    event.preventDefault();
    void dropOnFrame(frame, files);
  });
}
