/** Plays a design over the whole window: as a preview that goes on by itself, or page by page for an audience. */
import { html, render } from 'lit-html';
import { clamp, coverPage, isTouchScreen, layers, listen } from '../../../shell';
import { endOpenDesignGestures, holdDesign, IM, imSyncPage, pageReady } from '../../core';
import { accompanists, filmOf } from './film';
import { FilmCanvas } from './film-canvas';

const MOST_SCALE = 2;
const MOST_SIDE = 2560;
/** By keys, and by a press on that side of the screen. */
const NEXT = ['ArrowRight', ' ', 'PageDown', 'Enter'];
const BACK = ['ArrowLeft', 'PageUp', 'Backspace'];
const BACK_PART = 1 / 3;

export function imPlayer(from = 0, { present = false }: { present?: boolean } = {}): void {
  if (!IM.doc || layers.show) return;
  endOpenDesignGestures();
  imSyncPage();
  const film = filmOf(structuredClone(IM.doc));
  // Others may go on with the design, and put new pictures in the place of old ones.
  const letGo = holdDesign(film.doc);
  const { pages } = film;
  const { w, h } = film.doc;
  const first = clamp(from, 0, pages.length - 1);
  const overlay = Object.assign(document.createElement('div'), {
    className: present ? 'impres' : 'impres imprev',
    tabIndex: -1,
  });
  const canvas = document.createElement('canvas');
  const screen = new FilmCanvas(film, canvas);
  const playing = accompanists.rows().map((row) => row.open(film, first));
  const frames = playing.find((one) => one.frames)?.frames;
  let at = first;
  /** When the page began; none while it is still being prepared. */
  let began: number | null = null;
  let request = 0;
  /** Counts the pages that were asked for, since a later one may be ready first. */
  let turns = 0;

  const fillWindow = () => {
    const fill = Math.min(innerWidth / w, innerHeight / h) * (devicePixelRatio || 1);
    const scale = Math.min(MOST_SCALE, fill, MOST_SIDE / Math.max(w, h));
    screen.resize(Math.max(1, Math.round(w * scale)), Math.max(1, Math.round(h * scale)));
  };
  const begin = async (index: number) => {
    // Back, and round to the first one, it comes at once.
    const trans = index > at ? pages[index]!.trans : 'cut';
    at = index;
    began = null;
    const turn = ++turns;
    const told = `${at + 1} / ${pages.length}`;
    render(
      html`${canvas}<div class="imprbar"><span role="status" aria-live=${present ? 'polite' : 'off'}>${told}</span>
        <button class="btn" @click=${() => begin(at)}>Replay</button>
        <button class="btn" @click=${exit}>Close${isTouchScreen() ? '' : ' (Esc)'}</button></div>`,
      overlay,
    );
    const show = await screen.prepare(index);
    if (turn !== turns) return;
    show(trans);
    began = performance.now();
    for (const one of playing) one.page?.(index);
  };
  const tick = () => {
    request = requestAnimationFrame(tick);
    if (began === null) return;
    const time = (performance.now() - began) / 1000;
    screen.draw(time, frames);
    if (!present && time > pages[at]!.dur) void begin((at + 1) % pages.length);
  };
  const leaf = (step: number) => void begin(clamp(at + step, 0, pages.length - 1));
  const exit = () => {
    cancelAnimationFrame(request);
    // A page that is still being prepared must not begin any more.
    turns++;
    for (const stop of stopListening) stop();
    for (const one of playing) one.close();
    letGo();
    // With it goes the full screen.
    uncover();
  };
  const pressKey = (event: KeyboardEvent) => {
    // Nothing beneath may hear it.
    event.stopImmediatePropagation();
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    // Buttons that were reached by Tab are pressed as everywhere.
    if (event.target instanceof HTMLButtonElement && [' ', 'Enter'].includes(event.key)) return;
    const step = Number(NEXT.includes(event.key)) - Number(BACK.includes(event.key));
    if (step === 0 && event.key !== 'Escape') return;
    event.preventDefault();
    if (step === 0) exit();
    else leaf(step);
  };
  const press = ({ target, clientX }: MouseEvent) => {
    if (!(target as Element).closest('.imprbar')) leaf(clientX < innerWidth * BACK_PART ? -1 : 1);
  };

  fillWindow();
  void begin(first);
  // The picture fills it, so no press ever lies outside.
  const uncover = coverPage('show', overlay, exit);
  const stopListening = [
    listen(window, 'keydown', pressKey, { capture: true }),
    listen(window, 'resize', fillWindow),
    listen(overlay, 'click', press),
    // Escape ends the full screen without a key for the page.
    listen(overlay, 'fullscreenchange', () => {
      if (!document.fullscreenElement) exit();
    }),
  ];
  overlay.focus({ preventScroll: true });
  // Phones may not have it.
  if (present) overlay.requestFullscreen?.().catch(() => {});
  tick();
  // So that none is waited for later.
  for (const page of pages) void pageReady(page);
}
