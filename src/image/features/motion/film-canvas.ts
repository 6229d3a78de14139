/** Draws a film onto one canvas: its pages at any moment, and the way from one to the next. */
import { easeOutCubic } from '../../../shell';
import type { Drawing } from '../../core';
import { newCanvas } from '../../core';
import type { Film } from './film';
import type { PageTransition } from './kinds';
import { MovingPage, type Part } from './page-at';

/** Seconds from one page to the next. */
const CROSSING = 0.5;

export class FilmCanvas {
  private page: MovingPage | null = null;
  private index = -1;
  private readonly context: CanvasRenderingContext2D;
  /** How the page before looked in the end. */
  private readonly before = newCanvas(1, 1);
  private trans: PageTransition = 'cut';
  /** The canvas shows what this page looks like from now on. */
  private rests = false;
  /** It shows what the page drew last, and nothing else. */
  private isKept = false;

  constructor(
    private readonly film: Film,
    private readonly canvas: HTMLCanvasElement | OffscreenCanvas,
    private readonly options: { readonly full?: boolean; readonly readsBack?: boolean } = {},
  ) {
    const settings = { alpha: false, willReadFrequently: options.readsBack };
    // Painters need nothing that only one kind of canvas has.
    this.context = canvas.getContext('2d', settings) as CanvasRenderingContext2D;
  }

  /** Completes when that page can be drawn, with what lets it begin. */
  async prepare(index: number): Promise<(trans?: PageTransition) => void> {
    const { full } = this.options;
    const known = index === this.index ? this.page : null;
    const next = known ?? new MovingPage(this.film.pages[index]!, { full, paper: '#fff' });
    await next.prepare();
    return (trans = this.film.pages[index]!.trans) => {
      this.index = index;
      this.begin(next, trans);
    };
  }

  /** It comes from what the canvas shows now. */
  private begin(next: MovingPage, trans: PageTransition): void {
    if (this.page && this.page !== next) next.follow(this.page);
    this.trans = this.page ? trans : 'cut';
    this.page = next;
    this.rests = false;
    this.isKept = false;
    if (this.trans === 'cut') return;
    const { width, height } = this.canvas;
    Object.assign(this.before, { width, height });
    this.before.getContext('2d')!.drawImage(this.canvas, 0, 0);
  }

  resize(width: number, height: number): void {
    Object.assign(this.canvas, { width, height });
    this.rests = false;
    this.isKept = false;
  }

  /**
   * Draws the page as it is that many seconds after its beginning. Answers which part of the canvas may look different
   * now; none when it shows just that already.
   */
  draw(time: number, frames?: Drawing['frames']): Part | null {
    const { canvas, context, film, page } = this;
    if (this.rests || !page) return null;
    const { width, height } = canvas;
    context.setTransform(width / film.doc.w, 0, 0, height / film.doc.h, 0, 0);
    const part = page.draw(context, time, frames, this.isKept);
    const isCrossing = this.trans !== 'cut' && time < CROSSING;
    if (isCrossing) this.cross(easeOutCubic(Math.max(0, time) / CROSSING));
    this.rests = !isCrossing && time >= page.settles;
    this.isKept = !isCrossing;
    if (isCrossing) return { x: 0, y: 0, width, height };
    return part.width > 0 && part.height > 0 ? part : null;
  }

  private cross(progress: number): void {
    const { before, canvas, context } = this;
    context.resetTransform();
    if (this.trans === 'slide') {
      // The new page pushes the old one out.
      const edge = Math.round((1 - progress) * canvas.width);
      context.drawImage(canvas, edge, 0);
      context.drawImage(before, edge - canvas.width, 0);
      return;
    }
    context.globalAlpha = 1 - progress;
    context.drawImage(before, 0, 0, canvas.width, canvas.height);
    context.globalAlpha = 1;
  }
}
