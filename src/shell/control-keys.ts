/** Who gets a key while a button or slider has the focus: the control itself, or the editor's shortcuts. */
import { listen } from '../base';

/** Keys that a focused button or slider needs for itself. */
export function belongsToControl({ key, target }: KeyboardEvent): boolean {
  if (!(target instanceof HTMLElement)) return true;
  if (target.matches('input[type=range]')) return /^(Arrow|Home|End|Page)/.test(key);
  if (key === 'Enter') return target.matches(':is(button,summary,a[href]):focus-visible,[role=menuitem]');
  return key === ' ' && target.matches(':is(button,input,summary,a[href]):focus-visible,[role=menuitem]');
}

/**
 * What was used with the pointer gives the keyboard back: Space plays and doesn't press a button again, and Home goes
 * to the start and doesn't take a slider to its lowest value. So does the button whose menu or dialog was left that way,
 * and a list once something else was chosen.
 */
export function giveKeysBack(view: HTMLElement): void {
  listen(document, 'click', ({ detail }) => {
    const { activeElement } = document;
    const pressed = activeElement?.matches('button,summary,input:is([type=range],[type=checkbox])');
    // A list that the press has opened keeps the keys that it was given.
    if (detail > 0 && pressed && view.contains(activeElement)) (activeElement as HTMLElement).blur();
  });
  let opened: EventTarget | null = null;
  const open = ({ target }: Event) => {
    opened = target;
  };
  listen(view, 'pointerdown', open, { capture: true });
  const typed = () => {
    opened = null;
  };
  listen(view, 'keydown', typed, { capture: true });
  listen(view, 'change', ({ target }) => {
    if (target === opened && target instanceof HTMLSelectElement) target.blur();
  });
}
