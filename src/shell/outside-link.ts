/** A link to another site, in a tab of its own: nothing here is lost. */
import { html, type TemplateResult } from 'lit-html';

export const outsideLink = (address: string, label: string): TemplateResult =>
  html`<a class="lnk" href=${address} target="_blank" rel="noopener">${label}</a>`;
