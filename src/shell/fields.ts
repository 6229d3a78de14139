/** Labels with their controls, for panels and dialogs. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';

export type Choice = readonly [value: string | number, label: string, disabled?: boolean];

/** A label with its control. */
export function fieldRow(label: string, control: TemplateResult, id?: string): TemplateResult {
  return html`<div class="field"><div class="frow"><label for=${id ?? nothing}>${label}</label></div>${control}</div>`;
}

/** What a select offers. */
export function optionsHtml(choices: readonly Choice[], chosen: unknown): TemplateResult[] {
  return choices.map(
    ([value, label, disabled]) =>
      html`<option value=${value} .selected=${live(String(value) === String(chosen))} ?disabled=${disabled ?? false}>${label}</option>`,
  );
}
