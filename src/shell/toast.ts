/** The single line of feedback in which every result and failure is told. */

import { byId, listen } from '../base';
import { currentView, onRoute, type ViewKey } from './current-view';

export interface ToastAction {
  label: string;
  fn: () => void;
}

/** What a "tip" says must be read, like a warning: it isn't covered by the mere news that something is done. */
export type ToastKind = '' | 'tip' | 'warn';

export const PLAIN_TOAST_MS = 2600;
const WARNING_MS = 5200;
const ACTION_MS = 6000;
/** For each character: a message of two lines stays until it can have been read. */
const READING_MS = 55;

const LONG_NAME = /“([^”]{30})[^”]{18,}([^”]{12})”/g;

/** What can't have been read yet, since nothing was pressed after it had appeared. */
interface Unread {
  text: string;
  kind: ToastKind;
}

let shown: HTMLElement | null = null;
let action: ToastAction | null = null;
let unread: Unread | null = null;
/** The view that it tells about. */
let home: ViewKey = 'home';
let timer: ReturnType<typeof setTimeout> | undefined;
let lapsed: (() => void)[] = [];

/**
 * Shows a message in place of the one before. A warning or a tip that the same press has brought stays in front of it.
 * `whenGone` runs when the toast has gone without its action having been pressed, for work that the action would have
 * needed (the history behind an "Undo", say).
 */
export function showToast(
  message: string,
  kind: ToastKind = '',
  offered?: ToastAction,
  whenGone?: () => void,
): void {
  // Long names keep their beginning and end, or they would hide what is said about them.
  const said = message.replace(LONG_NAME, '“$1…$2”');
  const before = kind === '' && home === currentView() ? unread : null;
  const waiting = before && !(action && offered) ? { action, lapsed } : null;
  if (waiting) lapsed = [];
  leave();
  unread = before ?? (kind === '' ? null : { text: said, kind });
  const text = before ? `${before.text.replace(/[^.!?…]$/, '$&.')} ${said}` : said;
  const look = before?.kind ?? kind;
  action = offered ?? waiting?.action ?? null;
  lapsed = [...(waiting?.lapsed ?? []), ...(whenGone ? [whenGone] : [])];
  byId('toastMsg').textContent = text;
  const button = byId<HTMLButtonElement>('toastAct');
  button.hidden = !action;
  button.textContent = action?.label ?? '';
  shown = byId('toast');
  shown.className = look === 'warn' ? 'toast show warn' : 'toast show';
  home = currentView();
  const usual = action ? ACTION_MS : look === 'warn' ? WARNING_MS : PLAIN_TOAST_MS;
  leaveAfter(Math.max(usual, text.length * READING_MS));
}

function leaveAfter(ms: number): void {
  clearTimeout(timer);
  timer = setTimeout(() => {
    // Whoever has gone to its button with the keyboard may still press it.
    if (document.activeElement === byId('toastAct')) leaveAfter(PLAIN_TOAST_MS);
    else leave();
  }, ms);
}

function leave(): void {
  clearTimeout(timer);
  if (shown) shown.className = 'toast';
  shown = null;
  action = null;
  unread = null;
  for (const run of lapsed.splice(0)) run();
}

/** Takes the message away, for whoever knows that what it offers has no sense any more. */
export function endToast(): void {
  leave();
}

/** What opens over the page takes the place of a message that asks for nothing. */
export function endPlainToast(): void {
  if (!action) leave();
}

export function installToast(): void {
  onRoute((view) => {
    if (view !== home) leave();
  });
  for (const type of ['pointerdown', 'keydown']) {
    const read = () => {
      unread = null;
    };
    listen(window, type, read, { capture: true });
  }
  const button = byId('toastAct');
  listen(button, 'click', ({ detail }) => {
    const pressed = action;
    if (!pressed) return;
    // Pressed with the pointer, it gives the keyboard back: the next Space plays, and doesn't press the next Undo.
    if (detail > 0) button.blur();
    lapsed.length = 0;
    leave();
    pressed.fn();
  });
}
