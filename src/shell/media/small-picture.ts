/** The small pictures by which people know a file. */

export const THUMB_HEIGHT = 120;
const QUALITY = 0.7;
/** Under logos and the like: black ones are seen on it, and white ones as well. */
const GROUND = '#868b94';

export interface SmallPictureOptions {
  /** Wider pictures are squeezed to this many pixels. */
  widest?: number;
  quality?: number;
}

/** The address of a JPEG picture of this height; it holds the picture itself, so nothing has to be released. */
export function smallPicture(
  picture: CanvasImageSource,
  width: number,
  height: number,
  small: number,
  { widest = Number.POSITIVE_INFINITY, quality = QUALITY }: SmallPictureOptions = {},
): string {
  const canvas = document.createElement('canvas');
  canvas.height = small;
  canvas.width = Math.max(1, Math.min(widest, Math.round((width / height) * small)));
  const surface = canvas.getContext('2d')!;
  surface.fillStyle = GROUND;
  surface.fillRect(0, 0, canvas.width, canvas.height);
  surface.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', quality);
}
