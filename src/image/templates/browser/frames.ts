/** Photos for the empty frames of a design that was begun from a template. */
import { type StockItem, stockFile } from '../../../library';
import { showToast, waitMs } from '../../../shell';
import {
  addBitmap,
  allLayers,
  type DesignTemplate,
  editDesign,
  IM,
  isDesignHeld,
  type LayerId,
  photoInFrame,
  readPicture,
} from '../../core';
import { pickTemplatePhotos } from './photos';

const LOOK_AGAIN_MS = 250;

/**
 * They come a while later, in one step to undo. By then the design may look different: only those of the frames are
 * filled that are still there and still empty, on whatever page. Without photos, nobody is told.
 */
export async function fillFramesWithPhotos(
  template: DesignTemplate,
  frames: readonly LayerId[],
): Promise<void> {
  const { pid } = IM;
  const get = async (item: StockItem) => readPicture(await stockFile(item));
  // Nobody waits for them, however long it takes.
  const onWait = () => {};
  const photos = await pickTemplatePhotos(template, frames.length, get, { onWait }).catch(() => []);
  // It would end the text that somebody types, or pull a layer out of their hand.
  while (IM.pid === pid && isDesignHeld()) await waitMs(LOOK_AGAIN_MS);
  if (photos.length === 0 || IM.pid !== pid) return;
  const isFilled = editDesign((doc) => {
    const empty = allLayers(doc).filter(({ id, type }) => type === 'frame' && frames.includes(id));
    for (const [i, frame] of empty.slice(0, photos.length).entries()) {
      const { canvas, kept } = photos[i]!;
      Object.assign(frame, photoInFrame(frame, canvas, addBitmap(canvas, undefined, kept)));
    }
    return empty.length > 0;
  });
  if (isFilled) showToast('Photos added from the free library. Click one to swap it, or drop your own.');
}
