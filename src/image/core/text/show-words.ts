import { ref } from 'lit-html/directives/ref.js';
import { cursorIn } from '../merge';

type TextField = HTMLTextAreaElement | HTMLInputElement;

/** Puts words into a field that somebody may be typing in, as others may be in the same text. */
export function showWords(field: TextField, words: string): void {
  const { value, selectionStart, selectionEnd } = field;
  if (value === words) return;
  field.value = words;
  if (field !== document.activeElement) return;
  const moved = (at: number | null) => at && cursorIn(words, value, at);
  field.setSelectionRange(moved(selectionStart), moved(selectionEnd));
}

/** The same for a field in a template: `<textarea ${shownWords(text)}>`. */
export const shownWords = (words: string) => ref((field) => field && showWords(field as TextField, words));
