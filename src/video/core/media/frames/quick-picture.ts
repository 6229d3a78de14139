/**
 * Without a graphics card, browsers spend most of an export on fresh memory for each frame that they draw. Copying pixels
 * into the same memory again and again is several times as fast, and the colours are the same to the last bit. With a
 * card, frames had better stay there.
 */
import { hasGraphicsCard } from '../../../../shell';
import type { FrameImage } from '../../types';
import { type Turn, turnedPicture } from './upright';

/** Others are finer than a canvas of 8 bits, or have holes. */
const FORMATS: ReadonlySet<string | null> = new Set(['I420', 'I422', 'I444', 'NV12']);

let copies: Promise<boolean> | undefined;
let isQuicker: Promise<boolean> | undefined;

/** Whether this browser gives the pixels of any frame as colours. */
export function canCopyPixels(): Promise<boolean> {
  copies ??= tryCopy();
  return copies;
}

/** Whether it does so much faster than it draws frames, as it does without a graphics card. */
export function isCopyQuicker(): Promise<boolean> {
  isQuicker ??= hasGraphicsCard() ? Promise.resolve(false) : canCopyPixels();
  return isQuicker;
}

async function tryCopy(): Promise<boolean> {
  const size = 16;
  const looks = { format: 'I420', codedWidth: size, codedHeight: size, timestamp: 0 } as const;
  try {
    const frame = new VideoFrame(new Uint8Array(size * size * 1.5), looks);
    await new PixelCanvas(size, size).take(frame).finally(() => frame.close());
    return true;
  } catch {
    return false;
  }
}

/** A canvas, and the memory through which frames get there. */
class PixelCanvas {
  readonly surface: OffscreenCanvasRenderingContext2D;
  private readonly pixels: ImageData;

  constructor(width: number, height: number) {
    this.surface = new OffscreenCanvas(width, height).getContext('2d', { alpha: false })!;
    this.pixels = new ImageData(width, height);
  }

  async take(frame: VideoFrame): Promise<void> {
    await frame.copyTo(this.pixels.data, { format: 'RGBX', colorSpace: 'srgb' });
    this.surface.putImageData(this.pixels, 0, 0);
  }
}

/** The pictures of one video after the other, all in one place. */
export class QuickPictures {
  private canvas: PixelCanvas | null = null;
  private last: { frame: VideoFrame; image: FrameImage } | null = null;

  /** The frame's upright picture, good until the next one is asked for; none when the frame itself is to be drawn. */
  async of(frame: VideoFrame & Partial<Turn>): Promise<FrameImage | null> {
    if (this.last?.frame === frame) return this.last.image;
    const { format, visibleRect, rotation, flip = false, displayWidth, displayHeight } = frame;
    if (rotation === undefined || !visibleRect || !FORMATS.has(format)) return null;
    const { width, height } = visibleRect;
    const lying = rotation % 180 !== 0;
    const isSquare = displayWidth === (lying ? height : width) && displayHeight === (lying ? width : height);
    if (!isSquare || !(await isCopyQuicker())) return null;
    const { canvas: known } = this.canvas?.surface ?? {};
    if (!this.canvas || known?.width !== width || known.height !== height) {
      this.canvas = new PixelCanvas(width, height);
    }
    await this.canvas.take(frame);
    const image = turnedPicture(this.canvas.surface.canvas, width, height, { rotation, flip });
    this.last = { frame, image };
    return image;
  }
}
