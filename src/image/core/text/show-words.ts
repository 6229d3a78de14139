import { ref } from 'lit-html/directives/ref.js';

type TextField = HTMLTextAreaElement | HTMLInputElement;

/**
 * Puts words into a field that somebody may be typing in, as others may be in the same text. The cursor stays between the
 * letters where it is.
 */
export function showWords(field: TextField, words: string): void {
  const { value, selectionStart, selectionEnd } = field;
  if (value === words) return;
  field.value = words;
  if (field !== document.activeElement) return;
  let same = 0;
  while (same < value.length && value[same] === words[same]) same++;
  const moved = (at: number | null) =>
    at === null || at <= same ? at : Math.max(same, at + words.length - value.length);
  field.setSelectionRange(moved(selectionStart), moved(selectionEnd));
}

/** The same for a field in a template: `<textarea ${shownWords(text)}>`. */
export const shownWords = (words: string) => ref((field) => field && showWords(field as TextField, words));
