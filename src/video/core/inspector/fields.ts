/**
 * The controls of the inspector and of the editor's dialogs. A control whose `data-p` names a path ("fx.exposure")
 * changes that value of the selected item by itself, as one undo step for each gesture.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type Choice, fieldRow, optionsHtml } from '../../../shell';
import { keyframeAt } from '../time';
import type { KeyframeProp, Keyframes } from '../types';

export { fmtPercent } from '../../../shell';

/** 0.25 reads as +25. */
export function fmtSigned(value: number): string {
  const hundredths = Math.round(value * 100);
  return hundredths > 0 ? `+${hundredths}` : String(hundredths || 0);
}

export function fmtDegrees(value: number): string {
  return `${Math.round(value)}°`;
}

export function getPath(record: object, path: string): unknown {
  return path
    .split('.')
    .reduce<unknown>((at, name) => (at as Record<string, unknown> | null | undefined)?.[name], record);
}

/** Writes the value, making the records on the way that are missing. */
export function setPath(record: object, path: string, value: unknown): void {
  const names = path.split('.');
  const last = names.pop()!;
  let at = record as Record<string, unknown>;
  for (const name of names) at = (at[name] ??= {}) as Record<string, unknown>;
  at[last] = value;
}

/** The choices, with the value that an item came with where it isn't one of them. */
export function withCurrent(
  choices: readonly Choice[],
  value: string | number,
  label: string,
): readonly Choice[] {
  return choices.some(([known]) => known === value) ? choices : [...choices, [value, label]];
}

const idOf = (path: string) => `vp_${path}`;

/** One choice of several. */
/** `off` says why nothing can be chosen just now. */
export function selectField(
  path: string,
  label: string,
  choices: readonly Choice[],
  chosen: unknown,
  off = '',
): TemplateResult {
  const id = idOf(path);
  return fieldRow(
    label,
    html`<select id=${id} data-p=${path} ?disabled=${off !== ''} title=${off || nothing}>${optionsHtml(choices, chosen)}</select>`,
    id,
  );
}

/** With a property, a button beside the slider sets or removes its keyframe at the playhead. */
export function sliderField(
  path: string,
  label: string,
  min: number,
  max: number,
  step: number,
  value: number,
  text: string,
  prop?: KeyframeProp,
  item?: { kf?: Keyframes },
  local = 0,
): TemplateResult {
  const id = idOf(path);
  const keys = prop && item?.kf?.[prop];
  const here = keyframeAt(keys || undefined, local) >= 0;
  return html`<div class="field ${prop ? 'kf' : ''}">
    <div class="frow"><label for=${id}>${label}</label><output id="${id}-o" .value=${live(text)}></output>${
      prop
        ? html`<button class="kfb ${here ? 'here' : keys?.length ? 'anim' : ''}" data-kf=${prop}
            title=${here ? 'Remove keyframe here' : 'Add keyframe here'} aria-label="Keyframe for ${label}">◆</button>`
        : nothing
    }</div>
    <input type="range" id=${id} data-p=${path} min=${min} max=${max} step=${step} .value=${live(String(value))}>
  </div>`;
}

export function checkField(path: string, label: string, on: boolean): TemplateResult {
  return html`<label class="check"><input type="checkbox" data-p=${path} .checked=${live(on)}>${label}</label>`;
}

/** What is typed counts once it is a number within these limits. */
export function numberField(
  path: string,
  label: string,
  min: number,
  max: number,
  step: number,
  value: number,
  decimals: number,
): TemplateResult {
  const id = idOf(path);
  return fieldRow(
    label,
    html`<input type="number" id=${id} data-p=${path} min=${min} max=${Number.isFinite(max) ? max : nothing}
      step=${step} .value=${live(value.toFixed(decimals))}>`,
    id,
  );
}

/** Where an item begins on the timeline. */
export function startField(start: number): TemplateResult {
  return numberField('start', 'Starts at (s)', 0, Number.POSITIVE_INFINITY, 0.1, start, 2);
}

export function colourField(path: string, label: string, value: string): TemplateResult {
  const id = idOf(path);
  return fieldRow(
    label,
    html`<input type="color" id=${id} data-p=${path} .value=${live(value.slice(0, 7))}>`,
    id,
  );
}
