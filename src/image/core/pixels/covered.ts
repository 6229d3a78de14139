/**
 * What a stroke has covered: the touched squares of a bitmap as they were before. Only undo needs them, so they wait in
 * a file when there are many.
 */
import { buffersOf } from '../../../shell';
import type { Fractions } from '../types';
import { fromRuns, toRuns } from './runs';

const SIDE = 256;

interface Square {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** Gives memory back at once, by sending it nowhere. Garbage is collected late while somebody paints without a pause. */
function free(arrays: readonly ArrayBufferView[]): void {
  const { port1, port2 } = new MessageChannel();
  port2.close();
  port1.postMessage(null, buffersOf(arrays));
  port1.close();
}

const numbersOf = ({ data }: ImageData) => new Uint32Array(data.buffer, data.byteOffset, data.length >> 2);

export class Covered {
  /** By their places; in runs once all are there. */
  private pixels: Map<string, ImageData | Uint32Array<ArrayBuffer>> | null = new Map();
  private squares: Square[] = [];
  private file: Blob | null = null;

  get isAtHand(): boolean {
    return this.pixels !== null;
  }

  /** In memory. */
  get bytes(): number {
    const kept = [...(this.pixels?.values() ?? [])];
    return kept.reduce((sum, one) => sum + (one instanceof Uint32Array ? one : one.data).byteLength, 0);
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

  /** No more will be added. */
  end(): void {
    const done: ArrayBufferView[] = [];
    for (const [place, pixels] of this.pixels ?? []) {
      if (pixels instanceof Uint32Array) continue;
      this.pixels!.set(place, toRuns(numbersOf(pixels)));
      done.push(pixels.data);
    }
    free(done);
  }

  putBack(context: CanvasRenderingContext2D): void {
    const done: ArrayBufferView[] = [];
    for (const { x, y, w, h } of this.squares) {
      const kept = this.pixels!.get(`${x} ${y}`)!;
      if (kept instanceof ImageData) {
        context.putImageData(kept, x, y);
        continue;
      }
      const pixels = new ImageData(w, h);
      fromRuns(kept, numbersOf(pixels));
      context.putImageData(pixels, x, y);
      done.push(pixels.data);
    }
    free(done);
  }

  /** Puts the squares back, and answers what lay there. */
  swap(context: CanvasRenderingContext2D): Covered {
    const others = new Covered();
    for (const square of this.squares) others.add(context, square);
    others.end();
    this.putBack(context);
    return others;
  }

  /** Moves the pixels into a file. */
  putAway(): void {
    if (!this.pixels) return;
    this.end();
    // Each square's length comes before its pixels.
    const parts = [...this.pixels.values()] as Uint32Array<ArrayBuffer>[];
    this.file ??= new Blob(parts.flatMap((part) => [Uint32Array.of(part.length), part]));
    this.pixels = null;
    free(parts);
  }

  async bringBack(): Promise<void> {
    if (this.pixels || !this.file) return;
    const all = new Uint32Array(await this.file.arrayBuffer());
    let at = 0;
    const entries = this.squares.map(({ x, y }): [string, Uint32Array<ArrayBuffer>] => {
      const from = at + 1;
      at = from + all[at]!;
      return [`${x} ${y}`, all.subarray(from, at)];
    });
    this.pixels ??= new Map(entries);
  }
}
