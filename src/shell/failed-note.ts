/** Why something couldn't be done, where it was asked for: it stays until it is tried again. */
import { html, type TemplateResult } from 'lit-html';

export function failedNote(reason: string, tryAgain: () => unknown): TemplateResult {
  return html`<div class="note warn failed" role="alert"><span>${reason}</span>
    <button class="btn" @click=${() => void tryAgain()}>Try again</button></div>`;
}
