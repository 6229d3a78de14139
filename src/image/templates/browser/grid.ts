/** Templates as cards, each in its own shape. They are drawn when they come into view. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { byId, tileKeys, yieldToEventLoop } from '../../../shell';
import { bytesOf, type DesignTemplate, imUseTemplate, tplThumb } from '../../core';
import type { TemplateList } from '../catalogue';
import { columnsFor, intoColumns } from './columns';
import { photosFirst } from './photos-first';
import { completeThumb } from './thumb';

export interface GridLook {
  /** The element that scrolls. */
  readonly scrolls: string;
  /** In pixels of the canvas, about twice as many as it takes on the page: more would make small letters ragged. */
  canvasSize(w: number, h: number): readonly [w: number, h: number];
  /** How narrow a column may be, the gap beside it, and how many there are at most. */
  columns(): readonly [least: number, gap: number, most: number];
  /** Whether cards tell the size that they are for. */
  readonly tellsSize: boolean;
}

/** The cards that are left behind are drawn anew when somebody comes back to them. */
const MOST_BYTES = 96 * 2 ** 20;
/** Cards that are so near are drawn ahead. */
const NEARLY = '500px 0px';

function take({ target }: Event): void {
  const index = (target as Element).closest<HTMLElement>('[data-tpl]')?.dataset['tpl'];
  if (index !== undefined) void imUseTemplate(Number(index));
}

export class TemplateGrid {
  /** Cards keep their canvas, by their place in the list of all templates. */
  private readonly canvases = new Map<number, HTMLCanvasElement>();
  private readonly templates = new WeakMap<Element, DesignTemplate>();
  private readonly inView = new Set<HTMLCanvasElement>();
  /** The one that was drawn first comes first. */
  private readonly drawn = new Set<HTMLCanvasElement>();
  private isDrawing = false;
  private element: HTMLElement | undefined;
  private watching: IntersectionObserver | undefined;
  private readonly resizing = new ResizeObserver(() => this.arrange());

  constructor(private readonly look: GridLook) {}

  private readonly attach = (element?: Element) => {
    this.resizing.disconnect();
    this.element = element as HTMLElement | undefined;
    if (element) this.resizing.observe(element);
  };

  private canvasOf([template, index]: TemplateList['list'][number]): HTMLCanvasElement {
    const known = this.canvases.get(index);
    if (known) return known;
    const canvas = document.createElement('canvas');
    // Until it is drawn it takes no memory.
    canvas.width = canvas.height = 0;
    this.canvases.set(index, canvas);
    this.templates.set(canvas, template);
    this.watching ??= new IntersectionObserver((entries) => this.follow(entries), {
      root: byId(this.look.scrolls),
      rootMargin: NEARLY,
    });
    this.watching.observe(canvas);
    return canvas;
  }

  private follow(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const canvas = target as HTMLCanvasElement;
      if (isIntersecting) this.inView.add(canvas);
      else this.inView.delete(canvas);
    }
    void this.drawAll();
  }

  /** One after the other, so that the page goes on meanwhile. Those that have gone out of view wait. */
  private async drawAll(): Promise<void> {
    if (this.isDrawing) return;
    this.isDrawing = true;
    for (let next = this.nextDue(); next; next = this.nextDue()) {
      await yieldToEventLoop();
      await photosFirst();
      // It may have gone out of view meanwhile.
      if (this.inView.has(next)) this.draw(next);
    }
    this.isDrawing = false;
    for (const canvas of this.inView) completeThumb(canvas);
  }

  private nextDue(): HTMLCanvasElement | undefined {
    return [...this.inView].find((canvas) => !this.drawn.has(canvas));
  }

  private draw(canvas: HTMLCanvasElement): void {
    const template = this.templates.get(canvas)!;
    [canvas.width, canvas.height] = this.look.canvasSize(template[2], template[3]);
    this.drawn.add(canvas);
    tplThumb(canvas, template);
    let bytes = [...this.drawn].reduce((sum, one) => sum + bytesOf(one), 0);
    for (const old of this.drawn) {
      if (bytes <= MOST_BYTES) break;
      if (this.inView.has(old)) continue;
      bytes -= bytesOf(old);
      this.drawn.delete(old);
      old.width = old.height = 0;
    }
  }

  /** Each card takes the place that its column has for it. */
  private arrange(): void {
    const grid = this.element;
    if (!grid || grid.clientWidth === 0) return;
    const { count, gap } = columnsFor(grid.clientWidth, ...this.look.columns());
    const width = (grid.clientWidth - gap * (count - 1)) / count;
    const cards = [...grid.querySelectorAll<HTMLElement>('[data-tpl]')];
    for (const card of cards) card.style.width = `${width}px`;
    const heights = cards.map((card) => card.offsetHeight);
    const { places, height } = intoColumns(heights, count);
    for (const [i, card] of cards.entries()) {
      const { column, top } = places[i]!;
      card.style.left = `${column * (width + gap)}px`;
      card.style.top = `${top}px`;
    }
    grid.style.height = `${height}px`;
  }

  /** `fresh` is the number of cards that were there before "Show more": the next key goes to the first new one. */
  cards(id: string, list: TemplateList['list'], fresh = 0): TemplateResult {
    return html`<div id=${id} class="imtpls" @click=${take} @keydown=${tileKeys} ${ref(this.attach)}>${repeat(
      list,
      ([, index]) => index,
      (entry, i) => {
        const [[name, size, w, h], index] = entry;
        const label = `${name} · ${size}`;
        return html`${i === fresh && i > 0 ? html`<span class="imfresh" tabindex="-1">${list.length - fresh} more templates</span>` : nothing}
          <button data-tpl=${index} title=${label} aria-label=${label}>
          <span class="imtplpic" style="aspect-ratio:${w}/${h}">${this.canvasOf(entry)}</span>
          <b>${name}</b>${this.look.tellsSize ? html`<small>${size}</small>` : nothing}</button>`;
      },
    )}</div>`;
  }

  /** After the cards have changed. */
  settle(fresh = 0): void {
    this.arrange();
    if (fresh > 0) this.element?.querySelector<HTMLElement>('.imfresh')?.focus({ preventScroll: true });
    void this.drawAll();
  }
}
