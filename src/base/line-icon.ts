import { html, svg, type TemplateResult } from 'lit-html';
import { unsafeSVG } from 'lit-html/directives/unsafe-svg.js';

/** An icon from one of our own drawings, which are markup on a 24 x 24 grid. */
export function lineIcon(drawing: string, classes = 'i'): TemplateResult {
  return html`<svg class=${classes} viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${svg`${unsafeSVG(drawing)}`}</svg>`;
}
