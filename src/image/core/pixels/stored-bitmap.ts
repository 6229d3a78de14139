/**
 * The pixels of one bitmap. A stroke doesn't copy them all: the canvas goes on to the new bitmap, and the old one
 * remembers the squares that differ. Undoing it takes the canvas back.
 */
import { Failure } from '../../../shell';
import { decodeToCanvas } from '../operations';
import type { BitmapEntry, BitmapId } from '../types';
import { encodeAway, encodeHere } from './away';
import { newCanvas } from './canvas';
import { Covered } from './covered';
import { bitmapArrived, touchBitmap } from './kept';

const contextOf = (canvas: HTMLCanvasElement) => canvas.getContext('2d')!;

export class StoredBitmap implements BitmapEntry {
  w: number;
  h: number;
  /** Somebody draws into it just now. */
  isOpen = false;
  /** Another object whenever the pixels are others. */
  content: object = {};
  private newer: { bitmap: StoredBitmap; covered: Covered } | null = null;
  private loading: Promise<void> | null = null;

  /** Either the pixels or the file may be missing, but not both. */
  constructor(
    readonly id: BitmapId,
    private pixels: HTMLCanvasElement | ImageBitmap | null,
    public blob: Blob | null,
  ) {
    this.w = pixels?.width ?? 1;
    this.h = pixels?.height ?? 1;
  }

  /** Pictures that came from elsewhere get their canvas when somebody needs one. */
  private get own(): HTMLCanvasElement | null {
    if (this.pixels instanceof ImageBitmap) {
      const canvas = newCanvas(this.w, this.h);
      contextOf(canvas).drawImage(this.pixels, 0, 0);
      this.pixels.close();
      this.pixels = canvas;
    }
    return this.pixels;
  }

  private set own(canvas: HTMLCanvasElement | null) {
    if (this.pixels instanceof ImageBitmap) this.pixels.close();
    this.pixels = canvas;
  }

  /** For those that only draw it somewhere: takes no canvas. */
  get picture(): HTMLCanvasElement | ImageBitmap {
    return this.pixels ?? this.cv;
  }

  /** Whether it can be drawn at once. */
  get isAtHand(): boolean {
    if (this.pixels) return true;
    return Boolean(this.newer?.covered.isAtHand && this.newer.bitmap.isAtHand);
  }

  /** In memory, beside what it shares with others. */
  get bytes(): number {
    return this.pixels ? 4 * this.w * this.h : 0;
  }

  owns(canvas: HTMLCanvasElement): boolean {
    return this.pixels === canvas;
  }

  /** What a stroke has covered here, once that has ended. */
  get covered(): Covered | undefined {
    return this.newer?.bitmap.isOpen ? undefined : this.newer?.covered;
  }

  /** Whose canvas it shares. */
  private get owner(): StoredBitmap {
    let owner: StoredBitmap = this;
    while (!owner.pixels && owner.newer) owner = owner.newer.bitmap;
    return owner;
  }

  get cv(): HTMLCanvasElement {
    if (this.own) return this.own;
    if (this.isAtHand) return this.copyHere();
    // It comes with a later frame. Until then the newer pixels are nearest to it.
    void this.load().catch(() => {});
    return this.owner.own ?? newCanvas(1, 1);
  }

  private copyHere(): HTMLCanvasElement {
    const source = this.owner.own!;
    const canvas = newCanvas(source.width, source.height);
    const context = contextOf(canvas);
    context.drawImage(source, 0, 0);
    const covered: Covered[] = [];
    for (let at: StoredBitmap = this; at.newer && !at.pixels; at = at.newer.bitmap)
      covered.push(at.newer.covered);
    for (const squares of covered.reverse()) squares.putBack(context);
    this.own = canvas;
    this.newer = null;
    return canvas;
  }

  private moveHere(): HTMLCanvasElement {
    if (this.own) return this.own;
    const { bitmap, covered } = this.newer!;
    const canvas = bitmap.moveHere();
    bitmap.newer = { bitmap: this, covered: covered.swap(contextOf(canvas)) };
    bitmap.own = null;
    this.newer = null;
    this.own = canvas;
    return canvas;
  }

  /** Gets a canvas of its own: the one that it shares, unless that is needed by its owner. */
  settle(isNeeded: (bitmap: StoredBitmap) => boolean): void {
    if (this.pixels || !this.isAtHand) return;
    if (isNeeded(this.owner)) this.copyHere();
    else this.moveHere();
  }

  /** Completes when it can be drawn at once. */
  load(): Promise<void> {
    this.loading ??= this.bringBack().finally(() => {
      this.loading = null;
    });
    return this.loading;
  }

  private async bringBack(): Promise<void> {
    if (this.isAtHand) return;
    while (!this.isAtHand) {
      const { newer } = this;
      if (newer && (newer.bitmap.isAtHand || !this.blob)) {
        await newer.bitmap.load();
        await newer.covered.bringBack();
      } else if (this.blob) {
        const canvas = await decodeToCanvas(this.blob).catch(() => newCanvas(this.w, this.h));
        if (this.isAtHand) break;
        this.own = canvas;
        this.newer = null;
        [this.w, this.h] = [canvas.width, canvas.height];
      } else throw new Failure('lost');
    }
    // Smaller copies may have been made meanwhile, of nothing.
    touchBitmap(this.id);
    bitmapArrived(this.id);
  }

  /** Its file: the one it came from, or a PNG that is made once. */
  async file(): Promise<Blob> {
    if (this.blob) return this.blob;
    await this.load();
    const made = encodeAway(this.picture).catch(() => encodeHere(this.cv));
    // A stroke that is under way goes on, so this file won't do for long.
    if (this.isOpen) return made;
    this.blob = await made;
    return this.blob;
  }

  /** Gives its memory back; the pixels wait in a file. */
  async putAway(isNeeded: () => boolean): Promise<void> {
    await this.file();
    if (isNeeded() || !this.blob || this.isOpen) return;
    this.own = null;
  }

  /** A new bitmap with the same canvas, to draw on. What it covers is kept for this one. */
  paintOn(id: BitmapId): { bitmap: StoredBitmap; covered: Covered } {
    const canvas = this.cv;
    const bitmap = new StoredBitmap(id, canvas, null);
    bitmap.isOpen = true;
    this.own = null;
    this.newer = { bitmap, covered: new Covered() };
    return this.newer;
  }
}
