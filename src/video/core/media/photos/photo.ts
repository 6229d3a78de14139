/** Decoded photos, turned as their camera was held. */
import { openDrawing } from '../../../../shell';

/** Larger pictures can't be drawn everywhere. */
const LARGEST = 8192;
/** Enough for the preview; dozens of photos at full size would fill the memory. */
const LARGEST_KEPT = 2048;

/** The photo at its own size, as far as that can be drawn. Fails for what the platform can't read. */
export async function readPhoto(file: Blob): Promise<ImageBitmap> {
  return file.type.startsWith('image/svg') ? readDrawing(file) : shrink(await createImageBitmap(file), LARGEST);
}

/** Drawings have no pixels of their own. They are made as large as photos, so that they stay sharp. */
async function readDrawing(file: Blob): Promise<ImageBitmap> {
  const image = await openDrawing(file);
  const { naturalWidth: width, naturalHeight: height } = image;
  const factor = LARGEST_KEPT / Math.max(width, height);
  const [w, h] = [width, height].map((side) => Math.max(1, Math.round(side * factor))) as [number, number];
  // Bitmaps made of it directly are locked when it holds a piece of a web page.
  const canvas = new OffscreenCanvas(w, h);
  canvas.getContext('2d')!.drawImage(image, 0, 0, w, h);
  return canvas.transferToImageBitmap();
}

/** Takes the photo's place while the project is edited. */
export function keptPhoto(photo: ImageBitmap): Promise<ImageBitmap> {
  return shrink(photo, LARGEST_KEPT);
}

/** The size that `readPhoto` gives a photo of this many pixels. */
export function drawableSize(width: number, height: number, largest = LARGEST): [number, number] {
  const factor = Math.min(1, largest / Math.max(width, height));
  return [Math.max(1, Math.round(width * factor)), Math.max(1, Math.round(height * factor))];
}

/** Closes the given picture when it makes a smaller one. */
async function shrink(picture: ImageBitmap, largest: number): Promise<ImageBitmap> {
  const [resizeWidth, resizeHeight] = drawableSize(picture.width, picture.height, largest);
  if (resizeWidth === picture.width && resizeHeight === picture.height) return picture;
  try {
    return await createImageBitmap(picture, { resizeWidth, resizeHeight, resizeQuality: 'high' });
  } finally {
    picture.close();
  }
}
