import { html } from 'lit-html';
import { type DialogHandle, openDialog } from './dialog';

const FOCUS_MS = 40;

/** Asks for a name; `null` when there is none. */
export function promptText(title: string, start: string): Promise<string | null> {
  return new Promise((resolve) => {
    let answer: string | null = null;
    const save = (close: () => void, overlay: HTMLElement) => {
      answer = overlay.querySelector('input')?.value.trim() || null;
      close();
    };
    const dialog: DialogHandle = openDialog({
      title,
      width: 400,
      body: html`<input aria-label=${title} maxlength="120" .value=${start}
        @keydown=${(event: KeyboardEvent) => event.key === 'Enter' && save(() => dialog.close(), dialog.ov)}>`,
      buttons: [
        { label: 'Cancel', onClick: (close) => close() },
        { label: 'Save', cls: 'primary', onClick: save },
      ],
      onClose: () => resolve(answer),
    });
    setTimeout(() => dialog.ov.querySelector('input')?.select(), FOCUS_MS);
  });
}
