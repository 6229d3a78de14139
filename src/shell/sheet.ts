/** On phones, panels for which there is no room are sheets over the others, so that the picture stays in view. */
import type { Close } from '../base';
import { onCloseRequest } from './close-request';

let open: HTMLElement | null = null;
let opener: HTMLElement | null = null;
let stopWatching: Close = () => {};

/** Answers whether one was open. */
export function closeSheet(): boolean {
  const panel = open;
  open = null;
  stopWatching();
  if (!panel?.classList.contains('open')) return false;
  const hadFocus = panel.contains(document.activeElement);
  panel.classList.remove('open');
  if (hadFocus) opener?.focus({ preventScroll: true });
  return true;
}

/** Gives a panel the class "open", by which its style sheet shows it, until the user closes it. */
export function showSheet(panel: HTMLElement | null, from: HTMLElement | null = null): void {
  closeSheet();
  open = panel;
  opener = from;
  stopWatching = onCloseRequest(closeSheet);
  panel?.classList.add('open');
}
