/** Small pieces that the community's screens share. */
import icons from 'virtual:icons?people,x,search,play,pause,chevl,wave,batch,music,insfile,image,upload,del,check,warn';
import { html, nothing, type TemplateResult } from 'lit-html';
import { lineIcon } from '../../base';
import type { Kind } from './kinds';

export const icon = (name: string) => lineIcon(icons[name] ?? '');

const KIND_ICONS: Partial<Record<Kind, string>> = { sound: 'wave', beat: 'batch', melody: 'music' };
export const kindIcon = (kind: Kind) => icon(KIND_ICONS[kind] ?? 'insfile');

export const spinner = html`<i class="spin" role="img" aria-label="Loading"></i>`;

export const errorNote = (text: string) =>
  text ? html`<p class="note warn" role="alert">${text}</p>` : nothing;

interface SurePress {
  readonly label: string | TemplateResult;
  /** What the button says after the first press. */
  readonly sure: string;
  readonly classes?: string;
  readonly name?: string;
  run(button: HTMLButtonElement): unknown;
}

/**
 * Many people press twice on whatever they open. The second press would hit what has come under the pointer meanwhile, or
 * answer a question that nobody has read.
 */
export const oncePressed = {
  capture: true,
  handleEvent(event: MouseEvent): void {
    if (event.detail < 2) return;
    event.preventDefault();
    event.stopPropagation();
  },
};

/** What can't be taken back needs a second press. */
export function sureButton({ classes = 'btn', label, name, run, sure }: SurePress): TemplateResult {
  const press = (event: Event) => {
    const button = event.currentTarget as HTMLButtonElement;
    if (button.dataset['sure'] === 'yes') {
      void run(button);
      return;
    }
    button.dataset['sure'] = 'yes';
    button.removeAttribute('aria-label');
  };
  return html`<button type="button" class="sure ${classes}" aria-label=${name ?? nothing} title=${name ?? nothing} @click=${press}><span class="first">${label}</span><span class="second">${sure}</span></button>`;
}
