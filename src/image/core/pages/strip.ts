/** The pages below the stage, each with a small picture that follows what is done to it. */
import { html, nothing, render } from 'lit-html';
import { byId, icon, query, queryAll, yieldToEventLoop } from '../../../shell';
import { imPresent, renderPagesStrip } from '../operations';
import { imSyncPage } from '../page-list';
import { usedBitmaps } from '../pixels/bitmaps';
import { redrawWhenReady, stateOf } from '../pixels/kept';
import { imRender } from '../render/document';
import { IM } from '../state';
import { stripButtons } from '../tables/panels';
import type { Drawable } from '../types';
import { deletePage, imAddPage, imGoPage, movePage, pagesOf } from './pages';

const THUMB_PX = 46;
const WIDEST = 1.8;
const QUIET_MS = 600;

/** All are equally high, but for very wide ones. */
function thumbSize({ w, h }: Pick<Drawable, 'w' | 'h'>): [width: number, height: number] {
  const width = THUMB_PX * Math.min(WIDEST, w / h);
  return [Math.max(1, Math.round(width)), Math.max(1, Math.round((width * h) / w))];
}

/** What each one shows. */
const drawn = new WeakMap<HTMLCanvasElement, string>();

function drawThumb(canvas: HTMLCanvasElement, page: Drawable): void {
  const { width, height } = canvas;
  const context = canvas.getContext('2d')!;
  context.resetTransform();
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  const scale = Math.min(width / page.w, height / page.h);
  context.scale(width / page.w, height / page.h);
  imRender(context, page, { scale });
}

let round = 0;

/** Only those whose page has changed, and one at a time: the hand on the page goes first. */
async function drawThumbs(pages: readonly Drawable[]): Promise<void> {
  const own = ++round;
  for (const [i, canvas] of queryAll<HTMLCanvasElement>('.impgt canvas', byId('imPages')).entries()) {
    const page = pages[i]!;
    const look = JSON.stringify(page) + stateOf(page.layers.flatMap(usedBitmaps)) + canvas.width;
    if (drawn.get(canvas) === look) continue;
    drawn.set(canvas, look);
    drawThumb(canvas, page);
    for (const layer of page.layers) redrawWhenReady(layer);
    await yieldToEventLoop();
    if (own !== round) return;
  }
}

const action = (name: string, label: string, run: () => void, isPossible = true) =>
  html`<button class="btn ghost icon" title=${label} aria-label=${label} ?disabled=${!isPossible} @click=${run}>${icon(name)}</button>`;

/** The one that was last brought into sight. */
let shown: Element | null = null;

export function drawPagesStrip(): void {
  const { doc } = IM;
  if (!doc) return;
  imSyncPage(doc);
  const pages = pagesOf(doc);
  const { cur = 0 } = doc;
  const [width, height] = thumbSize(doc);
  const ratio = devicePixelRatio || 1;
  const strip = byId('imPages');
  const hasMany = pages.length > 1;
  const widthOfPages = () => query('.impgs', strip)?.offsetWidth ?? 0;
  const before = widthOfPages();
  strip.classList.toggle('many', hasMany);
  render(
    html`<div class="impgs">
      ${pages.map(
        (
          _,
          i,
        ) => html`<button class="impgt ${i === cur ? 'on' : ''}" title="Page ${i + 1}" aria-label="Page ${i + 1}"
          aria-current=${i === cur ? 'page' : nothing} @click=${() => imGoPage(i)}>
          <canvas width=${Math.round(width * ratio)} height=${Math.round(height * ratio)} style="width:${width}px;height:${height}px"></canvas>
          <span class="badge">${i + 1}</span></button>`,
      )}
      <button class="btn icon" title="Add a page" aria-label="Add a page" @click=${() => imAddPage()}>${icon('plus')}</button>
    </div>
    ${action('chevl', 'Move page left', () => movePage(-1), hasMany)}
    ${action('chevr', 'Move page right', () => movePage(1), hasMany)}
    ${action('copy', 'Duplicate page', () => imAddPage(true))}
    ${action('del', 'Delete page', deletePage, hasMany)}
    <button class="btn ghost" id="imPresent" @click=${() => imPresent(IM.doc?.cur)}>${icon('screen')}Present</button>
    ${stripButtons.rows().map(({ body }) => body())}`,
    strip,
  );
  // On phones all of it scrolls. What was pressed stays where it may be pressed again.
  if (before > 0) strip.scrollLeft += widthOfPages() - before;
  const open = strip.querySelector('.impgt.on');
  if (open !== shown) open?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  shown = open;
  void drawThumbs(pages);
}

/** Narrow windows have room for it only when there is more than one page. */
export const isStripHidden = () => byId('imPages').offsetParent === null;

let timer: ReturnType<typeof setTimeout> | undefined;

/** Once the page has been left in peace. */
export function schedulePagesStrip(): void {
  clearTimeout(timer);
  timer = setTimeout(renderPagesStrip, QUIET_MS);
}
