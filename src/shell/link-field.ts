/** A finished link, ready to be passed on. */
import { html } from 'lit-html';

export const linkField = (id: string, link: string) =>
  html`<input type="text" id=${id} readonly aria-label="Link" .value=${link}
    @focus=${(event: Event) => (event.target as HTMLInputElement).select()}>`;

/** Copies the field's text, or selects it where that isn't allowed. Answers whether it was copied. */
export async function copyField(field: HTMLInputElement | null): Promise<boolean> {
  if (!field) return false;
  try {
    await navigator.clipboard.writeText(field.value);
    return true;
  } catch {
    field.focus();
    field.select();
    return false;
  }
}
