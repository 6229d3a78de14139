/** The page as it was when a stroke began, of which only what the stroke needs is ever drawn. */
import type { Box } from '../geometry';
import { newCanvas } from '../pixels/canvas';
import { imRender } from '../render/document';
import type { Drawable } from '../types';

const SIDE = 512;

export interface PagePicture {
  readonly canvas: HTMLCanvasElement;
  /** From its pixels to the page. */
  readonly toPage: DOMMatrix;
}

export class FrozenPage {
  private readonly squares = new Map<string, HTMLCanvasElement>();

  /** The page may change as long as `keep` has seen the place before. `scale` is pixels to a page pixel. */
  constructor(
    private readonly page: Drawable,
    private readonly scale: number,
  ) {}

  /** The squares of the page that a box touches, in pixels. */
  private *squaresIn({ x, y, w, h }: Box): Iterable<{ left: number; top: number }> {
    const first = (place: number) => Math.max(0, Math.floor((place * this.scale) / SIDE)) * SIDE;
    const last = (place: number, size: number) => Math.min(place, size) * this.scale;
    for (let top = first(y); top < last(y + h, this.page.h); top += SIDE) {
      for (let left = first(x); left < last(x + w, this.page.w); left += SIDE) yield { left, top };
    }
  }

  private square(left: number, top: number): HTMLCanvasElement {
    const key = `${left} ${top}`;
    const known = this.squares.get(key);
    if (known) return known;
    const square = newCanvas(SIDE, SIDE);
    const context = square.getContext('2d')!;
    context.setTransform(this.scale, 0, 0, this.scale, -left, -top);
    imRender(context, this.page, { full: true, scale: this.scale });
    this.squares.set(key, square);
    return square;
  }

  keep(box: Box): void {
    for (const { left, top } of this.squaresIn(box)) this.square(left, top);
  }

  pictureOf(box: Box): PagePicture {
    const { scale } = this;
    const [x, y] = [Math.floor(box.x * scale) - 1, Math.floor(box.y * scale) - 1];
    const canvas = newCanvas(box.w * scale + 3, box.h * scale + 3);
    const context = canvas.getContext('2d')!;
    for (const { left, top } of this.squaresIn(box))
      context.drawImage(this.square(left, top), left - x, top - y);
    return { canvas, toPage: new DOMMatrix([1 / scale, 0, 0, 1 / scale, x / scale, y / scale]) };
  }
}
