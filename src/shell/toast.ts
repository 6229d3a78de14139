/** The single line of feedback in which every result and failure is told. */

import { byId, listen } from '../base';
import { currentView, onRoute, type ViewKey } from './current-view';

export interface ToastAction {
  label: string;
  fn: () => void;
}

export type ToastKind = '' | 'warn';

export const PLAIN_TOAST_MS = 2600;
const WARNING_MS = 5200;
const ACTION_MS = 6000;
/** For each character: a message of two lines stays until it can have been read. */
const READING_MS = 55;

const LONG_NAME = /“([^”]{30})[^”]{18,}([^”]{12})”/g;

let shown: HTMLElement | null = null;
let action: ToastAction | null = null;
/** The view that it tells about. */
let home: ViewKey = 'home';
let timer: ReturnType<typeof setTimeout> | undefined;
const lapsed: (() => void)[] = [];

/**
 * Shows a message in place of the one before. `whenGone` runs when the toast has gone without its action
 * having been pressed, for work that the action would have needed (the history behind an "Undo", say).
 */
export function showToast(
  message: string,
  kind: ToastKind = '',
  offered?: ToastAction,
  whenGone?: () => void,
): void {
  leave();
  // Long names keep their beginning and end, or they would hide what is said about them.
  const text = message.replace(LONG_NAME, '“$1…$2”');
  byId('toastMsg').textContent = text;
  const button = byId<HTMLButtonElement>('toastAct');
  button.hidden = !offered;
  button.textContent = offered?.label ?? '';
  shown = byId('toast');
  shown.className = `toast show ${kind}`.trim();
  action = offered ?? null;
  home = currentView();
  if (whenGone) lapsed.push(whenGone);
  const usual = offered ? ACTION_MS : kind === 'warn' ? WARNING_MS : PLAIN_TOAST_MS;
  timer = setTimeout(leave, Math.max(usual, text.length * READING_MS));
}

function leave(): void {
  clearTimeout(timer);
  if (shown) shown.className = 'toast';
  shown = null;
  action = null;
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
  listen(byId('toastAct'), 'click', () => {
    const pressed = action;
    if (!pressed) return;
    lapsed.length = 0;
    leave();
    pressed.fn();
  });
}
