/** Leads from a text on the timeline, or in the picture, to where it is typed. */
import { openSheet } from '../view/sheet';

/** The inspector needs a moment to show the text box. */
const FOCUS_MS = 50;

/** What is typed next goes into the selected text: in place of all of it, or after its end. */
export function typeInText(next: 'replaces' | 'follows'): void {
  setTimeout(() => {
    const box = document.getElementById('vpText');
    if (!(box instanceof HTMLTextAreaElement)) return;
    // On a phone the settings are put away.
    if (!box.checkVisibility()) openSheet('vprops');
    box.focus({ preventScroll: true });
    box.setSelectionRange(next === 'replaces' ? 0 : box.value.length, box.value.length);
    // The settings may still be scrolled to where the last clip was changed.
    const settings = document.getElementById('vProps');
    if (settings) settings.scrollTop = 0;
  }, FOCUS_MS);
}
