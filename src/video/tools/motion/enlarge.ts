/** Enlarges pictures on the graphics card, and makes them sharper where there is room. */
import type { FrameImage } from '../../core';
import { CardCanvas, type CardPicture } from './card-canvas';

interface Drawn extends CardPicture {
  readonly content: OffscreenCanvas;
}

/** Fills its canvas with pictures, one after the other. */
export class QuickEnlarger extends CardCanvas {
  private source: Drawn | null = null;

  constructor(
    width: number,
    height: number,
    private readonly sharpness: number,
  ) {
    super(width, height);
  }

  async enlarge({ img, iw, ih }: FrameImage): Promise<void> {
    const known = this.source?.content;
    if (!this.source || known?.width !== iw || known.height !== ih) {
      this.source = { content: new OffscreenCanvas(iw, ih), version: 0 };
    }
    const pen = this.source.content.getContext('2d')!;
    pen.clearRect(0, 0, iw, ih);
    pen.drawImage(img, 0, 0, iw, ih);
    this.source.version++;
    await this.draw('enlarge', [this.source], { size: [iw, ih], sharpness: this.sharpness });
  }
}
