/** What a camera's photo is like, without decoding all of it. */
import { decodeSmallJpeg, smallPicture, THUMB_HEIGHT } from '../../../../shell';
import { drawableSize } from './photo';

export interface PhotoFacts {
  /** Of the upright picture. */
  width: number;
  height: number;
  /** JPEG address. */
  thumb: string;
}

/** None for other files, and for what has to be decoded as a whole. */
export async function readCameraPhoto(file: Blob): Promise<PhotoFacts | null> {
  const photo = await decodeSmallJpeg(file, (_, height) => (2 * THUMB_HEIGHT) / height);
  if (!photo) return null;
  const [width, height] = drawableSize(photo.width, photo.height);
  const thumb = smallPicture(photo.picture, width, height, THUMB_HEIGHT);
  photo.picture.close();
  return { width, height, thumb };
}
