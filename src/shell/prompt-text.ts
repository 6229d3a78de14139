import { html, nothing } from 'lit-html';
import { type DialogContent, type DialogHandle, openDialog } from './dialog';
import { fieldRow } from './fields';

const FOCUS_MS = 40;

export interface TextQuestion {
  /** Over the field; without one the title says it all. */
  label?: string;
  /** The field's element id. */
  id?: string;
  placeholder?: string;
  /** Below the field. */
  hint?: DialogContent;
  /** In characters; 120 by default. */
  longest?: number;
  /** Nothing is an answer too, which takes a name away, say: it comes as an empty text. */
  mayBeEmpty?: boolean;
}

/** Asks for a name; `null` when there is none. */
export function promptText(title: string, start: string, question: TextQuestion = {}): Promise<string | null> {
  const { label, id, placeholder, hint, longest = 120, mayBeEmpty = false } = question;
  return new Promise((resolve) => {
    let answer: string | null = null;
    const save = (close: () => void, overlay: HTMLElement) => {
      const text = overlay.querySelector('input')?.value.trim() ?? '';
      answer = text || mayBeEmpty ? text : null;
      close();
    };
    const field = html`<input id=${id ?? nothing} aria-label=${label ? nothing : title} maxlength=${longest}
      autocomplete="off" placeholder=${placeholder ?? nothing} .value=${start}>`;
    const dialog: DialogHandle = openDialog({
      title,
      width: 400,
      body: html`${label ? fieldRow(label, field, id) : field}${hint ? html`<p class="hint">${hint}</p>` : nothing}`,
      buttons: [
        { label: 'Cancel', onClick: (close) => close() },
        { label: 'Save', cls: 'primary', onClick: save },
      ],
      onClose: () => resolve(answer),
    });
    setTimeout(() => dialog.ov.querySelector('input')?.select(), FOCUS_MS);
  });
}
