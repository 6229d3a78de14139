/** Pictures between two others, as the AI imagines them. */
import { loadBetween, pictureBetween } from '../../../models';
import type { InBetween } from './in-between';

export async function imaginedPictures(
  width: number,
  height: number,
  signal: AbortSignal,
  onProgress: (share: number) => void,
): Promise<InBetween> {
  // The model has to be there before the first picture is asked for, so a failed load or a cancel
  // rejects here, before a surface is made.
  await loadBetween({ signal, onProgress });
  const surface = () => {
    const pen = new OffscreenCanvas(width, height).getContext('2d', { alpha: false })!;
    pen.imageSmoothingQuality = 'high';
    return pen;
  };
  const shown = surface();
  let [before, now] = [surface(), surface()];
  return {
    canvas: shown.canvas,
    async next({ img }) {
      // The two surfaces change places, so the latest picture becomes the former one uncopied and
      // the oldest is painted over.
      [before, now] = [now, before];
      now.drawImage(img, 0, 0, width, height);
    },
    async draw(part) {
      // Both ends are copied as they are, so source pictures come through without a run of the
      // model.
      if (part === 0 || part === 1) {
        shown.drawImage((part === 0 ? before : now).canvas, 0, 0);
        return;
      }
      const made = await pictureBetween(before.canvas, now.canvas, part, { signal });
      shown.drawImage(made, 0, 0);
      made.close();
    },
    close() {},
  };
}
