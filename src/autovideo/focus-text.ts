/** Puts the caret behind what is there, so that somebody can go on typing. */
export function focusText(field: HTMLTextAreaElement): void {
  field.focus();
  field.setSelectionRange(field.value.length, field.value.length);
}
