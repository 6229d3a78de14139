/** For those who use no pointer: what is dragged on the canvases, by the arrow keys of the one that has the focus. */
import { byId, clamp, listen } from '../../../shell';
import { fselOn } from '../clip';
import { render, updateUI } from '../operations';
import { A } from '../state';
import { clampView, revealSample, waveWidth } from '../zoom';

/** The box that the first press makes, and what each further one changes, in octaves. */
const FIRST_BAND = { lo: 500, hi: 2000 };
const OCTAVES = 1 / 6;
const LOWEST = 40;

/** In the spectrogram, up and down move the box's frequencies; with Shift its upper limit, with Alt its lower. */
function changeBand(event: KeyboardEvent): boolean {
  const way = { ArrowUp: 1, ArrowDown: -1 }[event.key];
  if (!way || A.view !== 'spec' || !A.sel) return false;
  const highest = A.sr / 2;
  const factor = 2 ** (way * OCTAVES);
  let { lo, hi } = (fselOn() && A.fsel) || FIRST_BAND;
  if (fselOn()) {
    if (!event.shiftKey) lo = clamp(lo * factor, LOWEST, highest);
    if (!event.altKey) hi = clamp(hi * factor, LOWEST, highest);
  }
  A.fsel = { lo: Math.min(lo, hi), hi: Math.min(Math.max(lo, hi), highest) };
  A.fselFor = A.sel;
  updateUI();
  return true;
}

/** On the ruler, the cursor goes from marker to marker. */
function goToMarker(event: KeyboardEvent): boolean {
  const marker =
    event.key === 'ArrowRight'
      ? A.markers.find((other) => other > A.cursor)
      : event.key === 'ArrowLeft'
        ? A.markers.findLast((other) => other < A.cursor)
        : undefined;
  if (marker === undefined) return event.key === 'ArrowRight' || event.key === 'ArrowLeft';
  A.sel = null;
  A.cursor = marker;
  revealSample(marker);
  updateUI();
  return true;
}

/** On the overview, the view moves by a tenth of its width, or by nearly all of it. */
function scroll(event: KeyboardEvent): boolean {
  const pages = { ArrowLeft: -0.1, ArrowRight: 0.1, PageUp: -0.9, PageDown: 0.9 }[event.key];
  if (!pages) return false;
  A.viewStart += pages * waveWidth() * A.spp;
  clampView();
  tellPosition();
  render();
  return true;
}

/** For those who hear the page: how far through the clip the view begins, in percent. */
function tellPosition(): void {
  byId('ov').setAttribute('aria-valuenow', String(A.len ? Math.round((100 * A.viewStart) / A.len) : 0));
}

export function installKeys(): void {
  // A screen reader leaves the arrow keys to sliders, and speaks where they stand.
  for (const [id, role, act] of [
    ['wave', 'slider', changeBand],
    ['ruler', 'slider', goToMarker],
    ['ov', 'scrollbar', scroll],
  ] as const) {
    const canvas = byId(id);
    canvas.tabIndex = 0;
    canvas.setAttribute('role', role);
    // A press takes the focus out of a text field, but not here: then the arrow keys keep moving the cursor.
    listen(canvas, 'mousedown', (event) => {
      event.preventDefault();
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    });
    listen(canvas, 'keydown', (event) => {
      if (event.ctrlKey || event.metaKey || !A.ch || !act(event)) return;
      event.preventDefault();
      event.stopPropagation();
    });
  }
  byId('ov').setAttribute('aria-controls', 'wave');
  listen(byId('ov'), 'focus', tellPosition);
  tellPosition();
}
