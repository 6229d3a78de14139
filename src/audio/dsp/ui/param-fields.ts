/** The controls of an effect's settings, for every dialog and panel that shows them. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { query } from '../../../shell';
import type { EffectParam, EffectValues, ParamValue } from '../effects/types';

/** What stands beside a slider: "+3.0 dB". */
export function formatParamValue(param: EffectParam, value: ParamValue): string {
  if (param.type !== 'range') return '';
  const number = Number(value);
  if (param.fmt) return param.fmt(number);
  const text = number.toFixed(param.step < 0.1 ? 2 : param.step < 1 ? 1 : 0);
  return `${param.signed && number > 0 ? '+' : ''}${text}${param.unit ? ` ${param.unit}` : ''}`;
}

/** One control; its element's id is "fx-" and the parameter's. */
export function renderParamField(param: EffectParam, value: ParamValue): TemplateResult {
  const id = `fx-${param.id}`;
  if (param.type === 'check') {
    return html`<label class="check"><input type="checkbox" id=${id} .checked=${live(value === true)}>${param.label}</label>`;
  }
  if (param.type === 'select') {
    return html`<div class="field"><div class="frow"><label for=${id}>${param.label}</label></div>
      <select id=${id} .value=${live(String(value))}>${param.options.map(
        ([option, label]) =>
          html`<option value=${option} ?selected=${option === String(value)}>${label}</option>`,
      )}</select></div>`;
  }
  return html`<div class="field"><div class="frow"><label for=${id}>${param.label}</label>
      <output id="${id}-o" for=${id}>${formatParamValue(param, value)}</output></div>
    <input type="range" id=${id} min=${param.min} max=${param.max} step=${param.step} .value=${live(String(value))}></div>`;
}

/** All controls that show with these settings; a setting that is missing stands at its default. */
export function renderParamFields(params: readonly EffectParam[], values: EffectValues): TemplateResult {
  return html`${params.map((param) =>
    param.shown?.(values) === false ? nothing : renderParamField(param, values[param.id] ?? param.value),
  )}`;
}

/** What the controls of a dialog stand at; settings whose control doesn't show are left out. */
export function readParamValues(
  dialog: ParentNode,
  params: readonly EffectParam[],
): Record<string, ParamValue> {
  const values: Record<string, ParamValue> = {};
  for (const param of params) {
    const control = query<HTMLInputElement | HTMLSelectElement>(`#fx-${param.id}`, dialog);
    if (!control) continue;
    if (param.type === 'check') values[param.id] = (control as HTMLInputElement).checked;
    else values[param.id] = param.type === 'range' ? Number(control.value) : control.value;
  }
  return values;
}
