/** What lies over the page just now. Only the uppermost layer can be reached by keyboard and screen readers. */

import { type Close, listen, queryAll } from '../base';
import { onCloseRequest } from './close-request';
import { rememberPlace } from './focus-place';
import { closePopup } from './popup';

export const layers: {
  /** What is asked about the user's account, also while a job runs that needs one. */
  account: HTMLElement | null;
  /** The open dialog's overlay. */
  dialog: HTMLElement | null;
  /** The busy overlay. */
  busy: HTMLElement | null;
  /** The window of the tool search. */
  search: HTMLElement | null;
  /** What is presented over the whole window. */
  show: HTMLElement | null;
  /** What others have shared. The editors' dialogs may ask something over it. */
  community: HTMLElement | null;
  /** The self-test's report. The editors work beneath it, but by themselves. */
  selftest: HTMLElement | null;
} = { account: null, dialog: null, busy: null, search: null, show: null, community: null, selftest: null };

/** Uppermost first. */
function openLayers(): HTMLElement[] {
  const { selftest, search, account, busy, dialog, show, community } = layers;
  return [selftest, search, account, busy, dialog, show, community].filter((layer) => layer !== null);
}

/** Whether something covers the editors (a dialog, a running job, the search, a show), so that their shortcuts must not act. */
export function isCovered(): boolean {
  return openLayers().length > 0;
}

function settle(): void {
  const open = openLayers();
  for (const part of [...queryAll('body > header, body > main'), ...open]) {
    part.inert = open.length > 0 && part !== open[0];
  }
}

/** Page scripts draw into shadow roots, and whoever listens outside one is told of its host only. */
const pressedPart = (event: Event) => event.composedPath()[0];

function focused(): Element | null {
  let part = document.activeElement;
  while (part?.shadowRoot?.activeElement) part = part.shadowRoot.activeElement;
  return part;
}

/**
 * What gets the focus back. A job ends by itself: the button that somebody pressed with the pointer to begin it would
 * then take the keys of its editor, so the view gets them.
 */
function ownerOfFocus(layer: keyof typeof layers): Element | null {
  const owner = focused();
  if (layer !== 'busy' || !owner?.matches('button:not(:focus-visible)')) return owner;
  return owner.closest('main > section');
}

/**
 * Lays an overlay over the page. `pressedOutside` runs when the dimmed page around its box is pressed. What this
 * returns takes the overlay away and gives the focus back.
 */
export function coverPage(
  layer: keyof typeof layers,
  overlay: HTMLElement,
  pressedOutside: () => void = () => {},
): Close {
  closePopup();
  const opener = ownerOfFocus(layer);
  const goBack = opener instanceof HTMLElement ? rememberPlace(opener) : undefined;
  let began = false;
  const stopListening = [
    onCloseRequest(() => {
      if (!overlay.inert) pressedOutside();
    }),
    listen(overlay, 'pointerdown', (event) => {
      // A press that begins in the box and ends outside it is none on the dimmed page.
      began = pressedPart(event) === overlay;
    }),
    // Not before the press has ended: it would go on as a click on what lies beneath. The second half of a double click
    // on what has opened the overlay closes nothing.
    listen(overlay, 'click', (event) => {
      if (began && pressedPart(event) === overlay && event.detail < 2) pressedOutside();
    }),
  ];
  layers[layer] = overlay;
  document.body.append(overlay);
  settle();
  return () => {
    if (layers[layer] !== overlay) return;
    layers[layer] = null;
    for (const stop of stopListening) stop();
    overlay.remove();
    settle();
    const isFree = document.activeElement === null || document.activeElement === document.body;
    if (isFree) goBack?.();
  };
}
