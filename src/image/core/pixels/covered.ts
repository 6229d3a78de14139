/**
 * What a stroke has covered: the touched squares of a bitmap as they were before. Only undo needs them, so they wait in
 * a file when there are many.
 */
import type { Fractions } from '../types';
import { pack, unpack } from './away';

const SIDE = 256;

interface Square {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

export class Covered {
  private pixels: Map<string, ImageData> | null = new Map();
  private squares: Square[] = [];
  private file: Blob | null = null;

  get isAtHand(): boolean {
    return this.pixels !== null;
  }

  /** In memory. */
  get bytes(): number {
    return this.pixels ? this.squares.reduce((sum, { w, h }) => sum + 4 * w * h, 0) : 0;
  }

  /** Keeps what lies in that box of the canvas, unless it is kept already. */
  keep(context: CanvasRenderingContext2D, box: Fractions): void {
    const { width, height } = context.canvas;
    const first = (at: number) => Math.max(0, Math.floor(at / SIDE)) * SIDE;
    const [right, bottom] = [Math.min(width, box.x + box.w), Math.min(height, box.y + box.h)];
    for (let y = first(box.y); y < bottom; y += SIDE) {
      for (let x = first(box.x); x < right; x += SIDE) {
        if (this.pixels!.has(`${x} ${y}`)) continue;
        this.add(context, { x, y, w: Math.min(SIDE, width - x), h: Math.min(SIDE, height - y) });
      }
    }
  }

  private add(context: CanvasRenderingContext2D, square: Square): void {
    const { x, y, w, h } = square;
    this.squares.push(square);
    this.pixels!.set(`${x} ${y}`, context.getImageData(x, y, w, h));
  }

  putBack(context: CanvasRenderingContext2D): void {
    for (const { x, y } of this.squares) context.putImageData(this.pixels!.get(`${x} ${y}`)!, x, y);
  }

  /** Puts the squares back, and answers what lay there. */
  swap(context: CanvasRenderingContext2D): Covered {
    const others = new Covered();
    for (const square of this.squares) others.add(context, square);
    this.putBack(context);
    return others;
  }

  /** Moves the pixels into a file. */
  async putAway(): Promise<void> {
    if (!this.pixels) return;
    this.file ??= await pack(new Blob([...this.pixels.values()].map(({ data }) => data)));
    this.pixels = null;
  }

  async bringBack(): Promise<void> {
    if (this.pixels || !this.file) return;
    const bytes = await unpack(this.file);
    let at = 0;
    const entries = this.squares.map(({ x, y, w, h }): [string, ImageData] => {
      const data = new Uint8ClampedArray(bytes, at, 4 * w * h);
      at += data.length;
      return [`${x} ${y}`, new ImageData(data, w, h)];
    });
    this.pixels ??= new Map(entries);
  }
}
