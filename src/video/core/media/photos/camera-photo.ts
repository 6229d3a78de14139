/** What a camera's photo is like, without decoding all of it: its format can be read at an eighth of its size. */

import { smallPicture, THUMB_HEIGHT } from '../../../../shell';
import { drawableSize } from './photo';

export interface PhotoFacts {
  /** Of the upright picture. */
  width: number;
  height: number;
  /** JPEG address. */
  thumb: string;
}

/** They lie among the markers of frames, but begin none. */
const NO_FRAMES: readonly number[] = [0xc4, 0xc8, 0xcc];

/** As the pixels lie in the file, before any turn. */
function jpegSize(file: ArrayBuffer): [width: number, height: number] | null {
  const view = new DataView(file);
  for (let at = 2; at + 9 <= file.byteLength; ) {
    const marker = view.getUint8(at + 1);
    if (view.getUint8(at) !== 0xff) return null;
    if (marker === 0xff) {
      at++;
    } else if (marker >= 0xc0 && marker <= 0xcf && !NO_FRAMES.includes(marker)) {
      const [height, width] = [view.getUint16(at + 5), view.getUint16(at + 7)];
      return width > 0 && height > 0 ? [width, height] : null;
    } else {
      at += 2 + view.getUint16(at + 2);
    }
  }
  return null;
}

/** None for other files, and for what has to be decoded as a whole. */
export async function readCameraPhoto(file: Blob): Promise<PhotoFacts | null> {
  const start = new Uint8Array(await file.slice(0, 2).arrayBuffer());
  if (start[0] !== 0xff || start[1] !== 0xd8 || !('ImageDecoder' in globalThis)) return null;
  const data = await file.arrayBuffer();
  const size = jpegSize(data);
  if (!size) return null;
  const [lyingWidth, lyingHeight] = size;
  const decoder = new ImageDecoder({
    data,
    type: 'image/jpeg',
    desiredWidth: Math.max(1, Math.round((2 * THUMB_HEIGHT * lyingWidth) / lyingHeight)),
    desiredHeight: 2 * THUMB_HEIGHT,
  });
  try {
    const { image } = await decoder.decode();
    const { displayWidth, displayHeight } = image;
    const isTurned = (displayWidth - displayHeight) * (lyingWidth - lyingHeight) < 0;
    const [width, height] = isTurned
      ? drawableSize(lyingHeight, lyingWidth)
      : drawableSize(lyingWidth, lyingHeight);
    const thumb = smallPicture(image, width, height, THUMB_HEIGHT);
    image.close();
    return { width, height, thumb };
  } catch {
    return null;
  } finally {
    decoder.close();
  }
}
