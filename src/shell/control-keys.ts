/** Who gets a key while a button or slider has the focus: the control itself, or the editor's shortcuts. */
import { type Close, listen } from '../base';

/** Keys that a focused button or slider needs for itself. */
export function belongsToControl({ key, target }: KeyboardEvent): boolean {
  if (!(target instanceof HTMLElement)) return true;
  if (target.matches('input[type=range]')) return /^(Arrow|Home|End|Page)/.test(key);
  if (key === 'Enter') return target.matches(':is(button,summary,a[href]):focus-visible,[role=menuitem]');
  return key === ' ' && target.matches(':is(button,input,summary,a[href]):focus-visible,[role=menuitem]');
}

/**
 * What was used with the pointer gives the keyboard back: Space plays and doesn't press a button again, and Home goes
 * to the start and doesn't take a slider to its lowest value. So does the button whose menu or dialog was left that way.
 */
export function giveKeysBack(view: HTMLElement): Close {
  return listen(document, 'click', ({ detail }) => {
    const { activeElement } = document;
    const pressed = activeElement?.matches('button,summary,input:is([type=range],[type=checkbox])');
    // A list that the press has opened keeps the keys that it was given.
    if (detail > 0 && pressed && view.contains(activeElement)) (activeElement as HTMLElement).blur();
  });
}
