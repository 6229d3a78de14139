/** Labels with their controls, for panels and dialogs. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';

/** What can't be chosen may say why. */
export type Choice = readonly [value: string | number, label: string, disabled?: boolean | string];

/** A label with its control. */
export function fieldRow(label: string, control: TemplateResult, id?: string): TemplateResult {
  return html`<div class="field"><div class="frow"><label for=${id ?? nothing}>${label}</label></div>${control}</div>`;
}

/** What a select offers. */
export function optionsHtml(choices: readonly Choice[], chosen: unknown): TemplateResult[] {
  return choices.map(
    ([value, label, disabled]) =>
      html`<option value=${value} .selected=${live(String(value) === String(chosen))} ?disabled=${Boolean(disabled)} title=${typeof disabled === 'string' ? disabled : nothing}>${label}</option>`,
  );
}

/** A list to choose from. */
export function selectRow(
  id: string,
  label: string,
  choices: readonly Choice[],
  chosen: unknown,
  choose: (value: string) => void,
): TemplateResult {
  const changed = ({ target }: Event) => choose((target as HTMLSelectElement).value);
  return fieldRow(
    label,
    html`<select id=${id} @change=${changed}>${optionsHtml(choices, chosen)}</select>`,
    id,
  );
}

/** Something to switch on and off. */
export function tickRow(
  id: string,
  label: unknown,
  isOn: boolean,
  set: (isOn: boolean) => void,
  disabled = false,
): TemplateResult {
  const changed = ({ target }: Event) => set((target as HTMLInputElement).checked);
  return html`<label class="check"><input type="checkbox" id=${id} .checked=${live(isOn)} ?disabled=${disabled} @change=${changed}>${label}</label>`;
}
