/** Frames as players show them. The decoder turns them itself; where it can't, they are turned here. */
import { radians } from '../../../../shell';
import type { FrameImage, Picture } from '../../types';

/** By how many degrees frames are turned to the right, a multiple of 90; then whether they are mirrored. */
export interface Turn {
  readonly rotation: number;
  readonly flip: boolean;
}

/** Newer platforms tell this of a frame, and take it when one is made. */
type Turned = Partial<Turn>;

/** The picture of a frame that was decoded upright. It is good as long as the frame. */
export function uprightImage(frame: VideoFrame & Turned, { rotation, flip }: Turn): FrameImage {
  const { displayWidth: width, displayHeight: height } = frame;
  if (frame.rotation !== undefined || (rotation === 0 && !flip)) {
    return { img: frame, iw: width, ih: height, rot: 0 };
  }
  return turnedPicture(frame, width, height, { rotation, flip });
}

/** A picture that doesn't turn by itself. */
export function turnedPicture(
  img: Picture,
  width: number,
  height: number,
  { rotation, flip }: Turn,
): FrameImage {
  if (rotation === 0 && !flip) return { img, iw: width, ih: height, rot: 0 };
  const lying = rotation % 180 !== 0;
  const canvas = new OffscreenCanvas(lying ? height : width, lying ? width : height);
  const surface = canvas.getContext('2d')!;
  surface.translate(canvas.width / 2, canvas.height / 2);
  if (flip) surface.scale(-1, 1);
  surface.rotate(radians(rotation));
  surface.drawImage(img, -width / 2, -height / 2, width, height);
  return { img: canvas, iw: canvas.width, ih: canvas.height, rot: 0 };
}

/**
 * A frame of the same looks that holds nothing of the decoder, which stops when too many of its own are kept. The
 * given one is closed.
 */
export async function copyOut(frame: VideoFrame & Turned): Promise<VideoFrame> {
  const { format, timestamp, visibleRect, colorSpace, displayWidth, displayHeight, rotation = 0, flip } = frame;
  try {
    if (!format || !visibleRect) return drawnCopy(frame);
    const pixels = new ArrayBuffer(frame.allocationSize());
    const layout = await frame.copyTo(pixels);
    const lying = rotation % 180 !== 0;
    const looks: VideoFrameBufferInit & Turned & { transfer: ArrayBuffer[] } = {
      format,
      layout,
      timestamp,
      colorSpace,
      codedWidth: visibleRect.width,
      codedHeight: visibleRect.height,
      // Counted before the turn, unlike the frame's own.
      displayWidth: lying ? displayHeight : displayWidth,
      displayHeight: lying ? displayWidth : displayHeight,
      rotation,
      flip,
      transfer: [pixels],
    };
    return new VideoFrame(pixels, looks);
  } finally {
    frame.close();
  }
}

/** For frames that lie where the page can't read them. */
function drawnCopy(frame: VideoFrame): VideoFrame {
  const { displayWidth, displayHeight, timestamp } = frame;
  const canvas = new OffscreenCanvas(displayWidth, displayHeight);
  canvas.getContext('2d')!.drawImage(frame, 0, 0, displayWidth, displayHeight);
  return new VideoFrame(canvas, { timestamp });
}
