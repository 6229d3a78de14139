/** Shows the pages one by one over the whole screen. */
import { html, render } from 'lit-html';
import { clamp, coverPage, layers, listen } from '../../../shell';
import { endOpenDesignGestures } from '../history/undo';
import { imRender, pageReady } from '../render/document';
import { IM } from '../state';
import { pagesOf } from './pages';

const MOST_SCALE = 2;
/** By keys, and by a press on that side of the screen. */
const NEXT = ['ArrowRight', ' ', 'PageDown', 'Enter'];
const BACK = ['ArrowLeft', 'PageUp', 'Backspace'];
const BACK_PART = 1 / 3;

export function presentPages(from = 0): void {
  if (!IM.doc || layers.show) return;
  endOpenDesignGestures();
  const pages = pagesOf(IM.doc);
  let at = -1;
  const overlay = Object.assign(document.createElement('div'), { className: 'impres', tabIndex: -1 });
  const canvas = document.createElement('canvas');

  const draw = async () => {
    const index = at;
    const page = pages[index]!;
    await pageReady(page);
    if (index !== at) return;
    const fill = Math.max(innerWidth / page.w, innerHeight / page.h) * (devicePixelRatio || 1);
    const scale = Math.min(MOST_SCALE, fill);
    canvas.width = Math.max(1, Math.round(page.w * scale));
    canvas.height = Math.max(1, Math.round(page.h * scale));
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.scale(scale, scale);
    imRender(context, page, { scale });
  };
  const show = (index: number) => {
    const next = clamp(index, 0, pages.length - 1);
    if (next === at) return;
    at = next;
    const told = `${at + 1} / ${pages.length}`;
    render(
      html`${canvas}<div class="imprbar"><span role="status">${told}</span>
        <button class="btn" @click=${exit}>Exit (Esc)</button></div>`,
      overlay,
    );
    void draw();
  };
  const exit = () => {
    for (const stop of stopListening) stop();
    // With it goes the full screen.
    uncover();
  };
  const pressKey = (event: KeyboardEvent) => {
    // Nothing beneath may hear it.
    event.stopImmediatePropagation();
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    const step = Number(NEXT.includes(event.key)) - Number(BACK.includes(event.key));
    if (step === 0 && event.key !== 'Escape') return;
    event.preventDefault();
    if (step === 0) exit();
    else show(at + step);
  };
  const press = ({ target, clientX }: MouseEvent) => {
    if ((target as Element).closest('button')) return;
    show(at + (clientX < innerWidth * BACK_PART ? -1 : 1));
  };

  show(from);
  // The picture fills it, so no press ever lies outside.
  const uncover = coverPage('show', overlay, exit);
  const stopListening = [
    listen(window, 'keydown', pressKey, { capture: true }),
    listen(overlay, 'click', press),
    // Escape ends the full screen without a key for the page.
    listen(overlay, 'fullscreenchange', () => {
      if (!document.fullscreenElement) exit();
    }),
  ];
  overlay.focus({ preventScroll: true });
  // Phones may not have it.
  overlay.requestFullscreen?.().catch(() => {});
  // So that none is waited for later.
  for (const page of pages) void pageReady(page);
}
