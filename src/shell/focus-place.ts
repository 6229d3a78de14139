/**
 * What has the focus may go or be switched off: a deleted row, "Undo" with nothing left to undo. Whoever uses no mouse
 * goes on close by, and isn't sent back to the top of the page.
 */
import { type Close, listen, queryAll } from '../base';

const CONTROLS = 'a[href],button,input,select,textarea,summary,[tabindex="0"]';
/** Views and dialogs, which always hold the focus for what is in them, and show no ring. */
const HOLDERS = '[tabindex="-1"]';
const FOR_NOW = -2;

/** Remembers where a control stands. What this returns gives the focus to it, or else to what is left near by. */
export function rememberPlace(control: HTMLElement): () => void {
  const around: { part: HTMLElement; beside: (Element | null)[] }[] = [];
  for (let part: HTMLElement | null = control; part && part !== document.body; part = part.parentElement) {
    around.push({ part, beside: [part.nextElementSibling, part.previousElementSibling] });
  }

  /** The same control of the next row, if its own has gone. */
  const inNextRow = (): HTMLElement | undefined => {
    const gone = around.findLast(({ part }) => !part.isConnected);
    const row = gone?.beside.find((next) => next?.isConnected && next.classList[0] === gone.part.classList[0]);
    if (!gone || !row) return undefined;
    return controlsOf(row)[controlsOf(gone.part).indexOf(control)];
  };

  return () => {
    // Not the button beside one that is off: whoever presses "Undo" once too often would then redo.
    const isOff = control.isConnected && control.matches(':disabled');
    const boxes = around
      .map(({ part }) => part)
      .filter((part) => (isOff ? controlsOf(part).some(canHaveFocus) : part.matches(HOLDERS)));
    for (const next of [control, inNextRow(), ...boxes]) {
      if (!next?.isConnected) continue;
      if (!next.matches(`${CONTROLS},[tabindex]`)) {
        next.tabIndex = FOR_NOW;
        listen(next, 'blur', () => next.removeAttribute('tabindex'), { once: true });
      }
      next.focus({ preventScroll: true });
      if (document.activeElement === next) return;
    }
  };
}

function controlsOf(row: Element): HTMLElement[] {
  return [...(row.matches(CONTROLS) ? [row as HTMLElement] : []), ...queryAll(CONTROLS, row)];
}

const canHaveFocus = (control: HTMLElement) =>
  control.isConnected && !control.matches(':disabled') && control.checkVisibility();

/** After a press with the pointer nothing needs the focus: the keys are the editor's then. */
export function keepPlaceOfFocus(): Close {
  let isByKeyboard = false;
  const stopListening = [
    listen(document, 'keydown', () => (isByKeyboard = true), { capture: true }),
    listen(document, 'pointerdown', () => (isByKeyboard = false), { capture: true }),
    listen(document, 'focusout', ({ target, relatedTarget }) => {
      if (!isByKeyboard || relatedTarget || !(target instanceof HTMLElement)) return;
      const goBack = rememberPlace(target);
      // The browser tells it before the control has gone, and its editor may know a better place.
      setTimeout(() => {
        if (document.activeElement === document.body && !canHaveFocus(target)) goBack();
      });
    }),
  ];
  return () => {
    for (const stop of stopListening) stop();
  };
}
