/** Photos of cameras, decoded at part of their size: in their format that takes much less time and memory. */
import { clamp } from '../../base';

export interface SmallJpeg {
  /** Upright; must be closed. */
  picture: VideoFrame;
  /** Of the photo in the file, upright. */
  width: number;
  height: number;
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

/**
 * The photo at no less than the part of its size that `scaleOf` names, as far as it has that. None for other files, and
 * for what has to be decoded as a whole.
 */
export async function decodeSmallJpeg(
  file: Blob,
  scaleOf: (width: number, height: number) => number,
): Promise<SmallJpeg | null> {
  const start = new Uint8Array(await file.slice(0, 2).arrayBuffer());
  if (start[0] !== 0xff || start[1] !== 0xd8 || !('ImageDecoder' in globalThis)) return null;
  const data = await file.arrayBuffer();
  const size = jpegSize(data);
  if (!size) return null;
  const [lyingWidth, lyingHeight] = size;
  // Decoders know these sizes only, and take the next smaller one.
  const scale = clamp(Math.ceil(8 * scaleOf(lyingWidth, lyingHeight)), 1, 8) / 8;
  const decoder = new ImageDecoder({
    data,
    type: 'image/jpeg',
    desiredWidth: Math.ceil(lyingWidth * scale),
    desiredHeight: Math.ceil(lyingHeight * scale),
  });
  try {
    const { image: picture } = await decoder.decode();
    const isTurned = (picture.displayWidth - picture.displayHeight) * (lyingWidth - lyingHeight) < 0;
    const [width, height] = isTurned ? [lyingHeight, lyingWidth] : size;
    return { picture, width, height };
  } catch {
    return null;
  } finally {
    decoder.close();
  }
}
