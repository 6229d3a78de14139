/** Buttons that a toolbar has no room for: a menu lists them with their explanations and presses them. */
import { html, nothing } from 'lit-html';
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import { closePopup, openPopup } from './popup';

/** Opens the menu of these buttons, or closes it when it is the one that is open. */
export function openToolbarMenu(opener: HTMLElement, held: readonly HTMLButtonElement[]): void {
  const press = (button: HTMLButtonElement) => {
    closePopup();
    button.click();
  };
  const rows = held.map((button) => {
    const label = button.textContent?.trim() || button.getAttribute('aria-label');
    const drawing = button.querySelector('svg')?.outerHTML ?? '';
    return html`<button role="menuitem" ?disabled=${button.disabled} @click=${() => press(button)}>
      ${unsafeHTML(drawing)}<span><b>${label}</b>${
        button.title && button.title !== label ? html`<small>${button.title}</small>` : nothing
      }</span></button>`;
  });
  openPopup('uxpop', rows, opener);
}
