/** The modal dialog, one at a time, made from a small description. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { isTouchScreen, isTyping, listen, queryAll } from '../base';
import { currentView, onRoute } from './current-view';
import { icon } from './icons';
import { coverPage, layers } from './layers';
import { operation } from './operation';
import { endPlainToast } from './toast';

export type DialogContent = string | TemplateResult | typeof nothing;

export interface DialogButton {
  label: string;
  /** The name of a drawing before the label. */
  icon?: string;
  /** "primary" for the one next step, "left" for side roads, "danger" for what destroys. */
  cls?: string;
  id?: string;
  disabled?: boolean;
  /** Tells why it can't be pressed, say. */
  title?: string;
  /** Buttons don't close the dialog by themselves. */
  onClick(close: () => void, overlay: HTMLElement, button: HTMLButtonElement): void;
}

export interface DialogSpec {
  title: string;
  /** A line under the title. */
  sub?: DialogContent;
  /** A function is called again by the handle's `update`. */
  body?: DialogContent | (() => DialogContent);
  buttons?: DialogButton[] | (() => DialogButton[]);
  /** In pixels; 460 by default, never wider than the window. */
  width?: number;
  /**
   * Only its buttons close it, not Escape, Back or a press beside it: for what would be lost by a slip. A function tells
   * whether there is anything to lose yet.
   */
  lasting?: boolean | (() => boolean);
  /** Something is made here by and by: Enter finishes a field, and only a press on the brass button goes on. */
  workshop?: boolean;
  /** Gets what is dropped anywhere on the window. Without it nothing can be: the editor must not change under a dialog. */
  takeFiles?: (files: File[]) => void;
  /** Runs once, by whatever way the dialog closes. */
  onClose?: () => void;
}

export interface DialogHandle {
  /** The overlay element, through which the caller finds its fields. */
  readonly ov: HTMLElement;
  close(): void;
  /** Draws the body and the buttons again; fields keep what was typed and their focus. */
  update(): void;
  /** Completes when the dialog has closed. */
  readonly closed: Promise<void>;
}

let closeOpen: (() => void) | null = null;
let takeFiles: DialogSpec['takeFiles'];

/** What the open dialog does with dropped files, if anything. */
export const takerOfDialog = () => takeFiles;

/** Closes the open dialog, if any. */
export function closeDialog(): void {
  closeOpen?.();
}

export const openDialog = operation('openDialog', (spec: DialogSpec): DialogHandle => {
  closeDialog();
  endPlainToast();
  const view = currentView();
  const overlay = document.createElement('div');
  overlay.className = 'overlay';
  let ended: () => void = () => {};
  const closed = new Promise<void>((resolve) => {
    ended = resolve;
  });

  const close = () => {
    if (layers.dialog !== overlay) return;
    closeOpen = null;
    takeFiles = undefined;
    for (const stop of stopListening) stop();
    uncover();
    spec.onClose?.();
    ended();
  };

  const update = () => {
    const body = typeof spec.body === 'function' ? spec.body() : spec.body;
    const buttons = (typeof spec.buttons === 'function' ? spec.buttons() : spec.buttons) ?? [];
    render(
      html`<div class="modal" role="dialog" aria-modal="true" aria-labelledby="mTitle" tabindex="-1" style="--w:${spec.width ?? 460}px">
        <h2 id="mTitle">${spec.title}</h2>
        ${spec.sub ? html`<p class="msub">${spec.sub}</p>` : nothing}
        ${body ? html`<div class="mbody">${body}</div>` : nothing}
        <div class="mfoot">
          ${buttons.map(
            (button) =>
              html`<button class="btn ${button.cls ?? ''}" id=${button.id ?? nothing} title=${button.title || nothing} ?disabled=${button.disabled ?? false}
                @click=${(event: Event) => button.onClick(close, overlay, event.currentTarget as HTMLButtonElement)}>${button.icon ? icon(button.icon) : nothing}${button.label}</button>`,
          )}
        </div>
      </div>`,
      overlay,
    );
  };

  update();
  const leave = () => {
    const { lasting } = spec;
    if (!(typeof lasting === 'function' ? lasting() : lasting)) close();
  };
  const uncover = coverPage('dialog', overlay, leave);
  const stopListening = [
    listen(window, 'keydown', (event) => {
      if (event.key !== 'Escape' || overlay.inert) return;
      event.preventDefault();
      event.stopPropagation();
      leave();
    }),
    listen(overlay, 'keydown', (event) => finishField(event, overlay, spec.workshop)),
    // The browser's Back leaves the view, and the dialog belongs to it.
    onRoute((shown) => {
      if (shown !== view) leave();
    }),
  ];
  closeOpen = close;
  takeFiles = spec.takeFiles;
  // A little later, since a press takes the focus when it ends.
  setTimeout(() => {
    if (!overlay.contains(overlay.ownerDocument.activeElement))
      firstStop(overlay)?.focus({ preventScroll: true });
  }, 30);
  return { ov: overlay, close, update, closed };
});

/**
 * Enter in a field is a press on the brass button, unless there is more to do before that. A form within the dialog, for a
 * search say, has its own.
 */
function finishField(event: KeyboardEvent, overlay: HTMLElement, isWorkshop = false): void {
  const { target } = event;
  const isField = target instanceof HTMLInputElement || target instanceof HTMLSelectElement;
  if (event.key !== 'Enter' || event.isComposing || event.repeat || event.defaultPrevented || !isField) return;
  if (target.form) return;
  event.preventDefault();
  // A typed value counts once its field has been left.
  target.blur();
  if (!isWorkshop) queryAll('.mfoot > .primary', overlay)[0]?.click();
  if (overlay.isConnected) target.focus({ preventScroll: true });
}

/**
 * The first field, or else the first button that isn't a side road, or else the box itself. Among choices it is the one
 * that is chosen, or two would seem to be. On a touch screen the keyboard would cover the rest, so a text gets the focus
 * only where it is all that is asked for.
 */
function firstStop(overlay: HTMLElement): HTMLElement | undefined {
  const stops = queryAll('input,select,textarea,button:not(.left)', overlay).filter(
    (element) => !element.matches(':disabled') && element.offsetParent !== null,
  );
  const fields = stops.filter((element) => !element.matches('button'));
  const covers = isTouchScreen() && fields.length > 1 && isTyping(fields[0]!);
  const first = covers ? undefined : stops[0];
  const choices = first?.closest('[role="group"]');
  const chosen = choices ? queryAll('[aria-pressed="true"]', choices)[0] : undefined;
  return chosen ?? first ?? queryAll('.modal', overlay)[0];
}

/** Asks before something that Undo can't bring back. Closing the question in any way but its verb means no. */
export function confirmDialog(title: string, text: string, confirmLabel: string): Promise<boolean> {
  return new Promise((resolve) => {
    let answer = false;
    openDialog({
      title,
      width: 400,
      body: html`<p class="muted">${text}</p>`,
      buttons: [
        { label: 'Cancel', onClick: (close) => close() },
        {
          label: confirmLabel,
          cls: 'primary',
          onClick: (close) => {
            answer = true;
            close();
          },
        },
      ],
      onClose: () => resolve(answer),
    });
  });
}

/** Asks before work gives way that the browser couldn't keep. */
export const confirmLeaving = (
  kind: string,
  name: string,
  wayOut = 'Export it first, or it will be lost.',
): Promise<boolean> =>
  confirmDialog(`Leave this ${kind}?`, `“${name}” could not be saved in this browser. ${wayOut}`, 'Leave it');
