/** Decoded photos, turned as their camera was held. */

/** Larger pictures can't be drawn everywhere. */
const LARGEST = 8192;
/** Enough for the preview; dozens of photos at full size would fill the memory. */
const LARGEST_KEPT = 2048;

/** The photo at its own size, as far as that can be drawn. Fails for what the platform can't read. */
export async function readPhoto(file: Blob): Promise<ImageBitmap> {
  return shrink(await createImageBitmap(file), LARGEST);
}

/** Takes the photo's place while the project is edited. */
export function keptPhoto(photo: ImageBitmap): Promise<ImageBitmap> {
  return shrink(photo, LARGEST_KEPT);
}

/** Closes the given picture when it makes a smaller one. */
async function shrink(picture: ImageBitmap, largest: number): Promise<ImageBitmap> {
  const { width, height } = picture;
  const factor = largest / Math.max(width, height);
  if (factor >= 1) return picture;
  try {
    return await createImageBitmap(picture, {
      resizeWidth: Math.max(1, Math.round(width * factor)),
      resizeHeight: Math.max(1, Math.round(height * factor)),
      resizeQuality: 'high',
    });
  } finally {
    picture.close();
  }
}
