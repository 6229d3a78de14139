/** The single line of feedback in which every result and failure is told. */

import { byId, type Close, listen } from '../base';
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

interface Message {
  readonly text: string;
  readonly kind: ToastKind;
  readonly offered?: ToastAction | undefined;
  readonly whenGone?: (() => void) | undefined;
}

/** What the toast says: the last message, after those that must be read and can't have been. */
let told: readonly Message[] = [];
/** Something was pressed since the last message came. */
let isRead = false;
let shown: HTMLElement | null = null;
/** The view that it tells about. */
let home: ViewKey = 'home';
let timer: ReturnType<typeof setTimeout> | undefined;

/** Of those before the last message: one failure may bring the next, and the next. */
const MOST_UNREAD = 2;

/** There is one button, for the latest offer. */
const offering = () => told.findLast(({ offered }) => offered);

/**
 * Shows a message in place of the one before. Warnings, tips and offers that the same press has brought stay in front of
 * it. `whenGone` runs when the message has gone without its action having been pressed, for work that the action would
 * have needed (the history behind an "Undo", say). Answers what takes the message away, for whoever knows that what it
 * offers has no sense any more.
 */
export function showToast(
  message: string,
  kind: ToastKind = '',
  offered?: ToastAction,
  whenGone?: () => void,
): Close {
  // Long names keep their beginning and end, or they would hide what is said about them.
  const text = message.replace(LONG_NAME, '“$1…$2”');
  const mustStay = (before: Message) =>
    before.text !== text && (before.kind !== '' || (before === offering() && !offered));
  const isNews = isRead || home !== currentView() || !shown?.isConnected;
  const unread = isNews ? [] : told.filter(mustStay).slice(-MOST_UNREAD);
  home = currentView();
  isRead = false;
  const last = { text, kind, offered, whenGone };
  tell([...unread, last]);
  return () => end(last);
}

/** A warning stays until it can have been read, though without what it offered. */
function end(message: Message): void {
  const { text, kind, offered } = message;
  const isUnread = kind === 'warn' && !isRead && shown?.isConnected;
  if (!told.includes(message) || (isUnread && !offered)) return;
  tell(told.flatMap((one) => (one !== message ? one : isUnread ? { text, kind } : [])));
}

function tell(messages: readonly Message[]): void {
  const gone = told.filter((before) => !messages.includes(before));
  told = messages;
  clearTimeout(timer);
  if (told.length > 0) show();
  else if (shown) shown.className = 'toast';
  for (const { whenGone } of gone) whenGone?.();
}

function show(): void {
  const text = told
    .map((message) => message.text)
    .reduce((all, next) => `${all.replace(/[^.!?…]$/, '$&.')} ${next}`);
  const isWarning = told.some(({ kind }) => kind === 'warn');
  const offered = offering()?.offered;
  byId('toastMsg').textContent = text;
  const button = byId<HTMLButtonElement>('toastAct');
  button.hidden = !offered;
  button.textContent = offered?.label ?? '';
  shown = byId('toast');
  shown.className = isWarning ? 'toast show warn' : 'toast show';
  const usual = offered ? ACTION_MS : isWarning ? WARNING_MS : PLAIN_TOAST_MS;
  leaveAfter(Math.max(usual, text.length * READING_MS));
}

function leaveAfter(ms: number): void {
  timer = setTimeout(() => {
    // Whoever has gone to its button with the keyboard may still press it.
    if (shown?.contains(shown.ownerDocument.activeElement)) leaveAfter(PLAIN_TOAST_MS);
    else tell([]);
  }, ms);
}

/** An "Undo" belongs to the step that it was offered for: called with what it does when there is another one. */
export function endOffer(run: ToastAction['fn']): void {
  const last = offering();
  if (last?.offered?.fn === run) end(last);
}

/** Does what the toast offers; for an editor without a history, whose Ctrl+Z asks for "Undo". Answers whether it was. */
export function takeOffer(label = offering()?.offered?.label): boolean {
  const taken = offering();
  if (!taken?.offered || taken.offered.label !== label) return false;
  // It has not gone without its action.
  told = told.filter((message) => message !== taken);
  tell([]);
  taken.offered.fn();
  return true;
}

/** What opens over the page takes the place of a message that asks for nothing. */
export function endPlainToast(): void {
  if (offering()) return;
  for (const message of told) end(message);
}

export function installToast(): void {
  onRoute((view) => {
    if (view !== home) tell([]);
  });
  for (const type of ['pointerdown', 'keydown', 'drop']) {
    const read = () => {
      isRead = true;
    };
    listen(window, type, read, { capture: true });
  }
  const button = byId('toastAct');
  listen(button, 'click', ({ detail }) => {
    // Pressed with the pointer, it gives the keyboard back: the next Space plays, and doesn't press the next Undo.
    if (detail > 0) button.blur();
    takeOffer();
  });
}
