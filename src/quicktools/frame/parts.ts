/** What the dialogs of the quick tools are made of. */
import './frame.css';
import { html, type TemplateResult } from 'lit-html';
import { hintText, icon, pickFiles } from '../../shell';

export interface DropZone {
  /** What to choose: "Choose a video". */
  label: string;
  sub?: string;
  accept: string;
  multiple?: boolean;
  /** Gets at least one file. Dropped ones may be of any kind. */
  take(files: File[]): void;
}

/** The way in: one large button that also takes what is dropped on it. */
export function qtDropZone({ label, sub, accept, multiple = false, take }: DropZone): TemplateResult {
  const give = (files: readonly File[]) => {
    const given = multiple ? [...files] : files.slice(0, 1);
    if (given.length > 0) take(given);
  };
  const hint = hintText(sub ?? 'or drop it here. It stays on your device.');
  const mark = (event: DragEvent, over: boolean) =>
    (event.currentTarget as HTMLElement).classList.toggle('over', over);
  return html`<button type="button" class="qtdrop" aria-label=${label}
    @click=${async () => give(await pickFiles({ accept, multiple }))}
    @dragover=${(event: DragEvent) => {
      event.preventDefault();
      mark(event, true);
    }}
    @dragleave=${(event: DragEvent) => mark(event, false)}
    @drop=${(event: DragEvent) => {
      event.preventDefault();
      mark(event, false);
      give([...(event.dataTransfer?.files ?? [])]);
    }}>
    ${icon('upload')}<b>${label}</b>
    ${hint && html`<small>${hint}</small>`}
  </button>`;
}

export type Choice<T> = readonly [value: T, label: string | TemplateResult];

/** A row of pills, one of which is chosen. `label` names the row for those who can't see what stands before it. */
export function qtChips<T extends string | number>(
  label: string,
  choices: readonly Choice<T>[],
  current: T | null,
  choose: (value: T) => void,
): TemplateResult {
  return html`<div class="qtchips" role="group" aria-label=${label}>${choices.map(
    ([value, text]) =>
      html`<button type="button" class="chip ${value === current ? 'on' : ''}" data-v=${value} aria-pressed=${value === current}
        @click=${() => choose(value)}>${text}</button>`,
  )}</div>`;
}

/** A control with its label before it; above it on phones. */
export function qtRow(label: string, control: unknown, field?: string): TemplateResult {
  return html`<div class="qtrow">${field ? html`<label for=${field}>${label}</label>` : html`<span>${label}</span>`}${control}</div>`;
}

/** Facts about a file: its name stands out. */
export function qtInfo(name: string, ...facts: readonly string[]): TemplateResult {
  return html`<p class="qtinfo"><b title=${name}>${name}</b>${facts.map((fact) => html`<span>${fact}</span>`)}</p>`;
}
