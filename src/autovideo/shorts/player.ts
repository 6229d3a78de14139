/** Plays a short's preview over and over while its dialog is open. */
import { query, wantsLessMotion } from '../../shell';
import { paintedScene } from '../painted-scenes';
import type { ShortsMaker } from './maker';
import { loadPicture } from './pictures';
import { drawShortsFrame, previewFonts, type ShortsPreview, shortsPreview } from './preview';
import { shortsTemplate } from './template';

/** Seconds for which the last picture stays. */
const REST = 1.2;
const BEFORE_END = 0.05;

export class PreviewPlayer {
  private preview: ShortsPreview;
  private begun = performance.now();
  /** Where it was stopped. */
  private held: number | null = null;
  private frame = 0;
  /** What the canvas shows: a preview that stands still is drawn once. */
  private drawn: readonly [preview: ShortsPreview, t: number] | null = null;
  private canvas: HTMLCanvasElement | null = null;
  private bar: HTMLElement | null = null;

  /** What rows without a clip show. */
  private scenes: (HTMLImageElement | undefined)[] = [];

  constructor(private readonly maker: ShortsMaker) {
    this.preview = this.layOut();
    void this.change();
    void this.loadScenes();
    // Whoever wants no motion begins it by a press.
    if (wantsLessMotion()) this.held = this.preview.total * 0.6;
  }

  private async loadScenes(): Promise<void> {
    const { max } = this.maker.format.limits;
    const loading = Array.from({ length: max }, (_, i) => loadPicture(paintedScene(i)));
    this.scenes = (await Promise.all(loading)).map((scene) => scene ?? undefined);
    this.drawn = null;
  }

  get isPlaying(): boolean {
    return this.held === null;
  }

  private layOut(): ShortsPreview {
    const { format, state, list } = this.maker;
    return shortsPreview(shortsTemplate(format, state.lk), list);
  }

  /** After every change of the list. */
  async change(): Promise<void> {
    const mine = this.layOut();
    this.preview = mine;
    await previewFonts(mine);
    if (this.preview === mine) this.preview = this.layOut();
  }

  /** Stopped, it stays where it is: nothing is to be seen yet at the very start. */
  restart(): void {
    this.begun = performance.now();
  }

  toggle(): void {
    if (this.held === null) {
      this.held = this.time();
      return;
    }
    this.begun = performance.now() - this.held * 1000;
    this.held = null;
  }

  private time(): number {
    const { total } = this.preview;
    const t = this.held ?? ((performance.now() - this.begun) / 1000) % (total + REST);
    return Math.min(t, total - BEFORE_END);
  }

  start(dialog: HTMLElement): void {
    this.canvas = query<HTMLCanvasElement>('.vvp canvas', dialog);
    this.bar = query('.vvp .bar i', dialog);
    const draw = () => {
      this.frame = requestAnimationFrame(draw);
      this.draw();
    };
    draw();
  }

  private draw(): void {
    const surface = this.canvas?.getContext('2d');
    if (!surface) return;
    const t = this.time();
    if (this.drawn?.[0] === this.preview && this.drawn[1] === t) return;
    this.drawn = [this.preview, t];
    const { width, height } = surface.canvas;
    const { rows, lk } = this.maker.state;
    drawShortsFrame(
      surface,
      width,
      height,
      this.preview,
      t,
      rows.map(({ picture }, i) => picture ?? this.scenes[i]),
      lk,
    );
    if (this.bar) this.bar.style.transform = `translateX(${(100 * t) / this.preview.total - 100}%)`;
  }

  stop(): void {
    cancelAnimationFrame(this.frame);
  }
}
