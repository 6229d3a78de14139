/**
 * Without a graphics card, browsers spend most of an export on fresh memory for each frame that they draw. Copying pixels
 * into the same memory again and again is several times as fast, and the colours are the same to the last bit. With a
 * card, frames had better stay there.
 */
import type { FrameImage } from '../../types';
import { type Turn, turnedPicture } from './upright';

const TRIES = 3;
/** Cards draw in next to no time; only without one is the difference this large. */
const MUCH_QUICKER = 4;
/** Others are finer than a canvas of 8 bits, or have holes. */
const FORMATS: ReadonlySet<string | null> = new Set(['I420', 'I422', 'I444', 'NV12']);

let answer: Promise<boolean> | undefined;

/** Whether this browser copies frames much faster than it draws them. Measured once. */
export function isCopyQuicker(): Promise<boolean> {
  answer ??= measure().catch(() => false);
  return answer;
}

async function measure(): Promise<boolean> {
  const [width, height] = [1280, 720];
  const grey = new Uint8Array(width * height * 1.5).fill(128);
  const frame = new VideoFrame(grey, {
    format: 'I420',
    codedWidth: width,
    codedHeight: height,
    timestamp: 0,
  });
  const canvas = new PixelCanvas(width, height);
  const quickest = async (work: () => unknown) => {
    let best = Number.POSITIVE_INFINITY;
    for (let i = 0; i < TRIES; i++) {
      const began = performance.now();
      await work();
      best = Math.min(best, performance.now() - began);
    }
    return best;
  };
  try {
    const copy = await quickest(() => canvas.take(frame));
    return (await quickest(() => canvas.surface.drawImage(frame, 0, 0))) > MUCH_QUICKER * copy;
  } finally {
    frame.close();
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
