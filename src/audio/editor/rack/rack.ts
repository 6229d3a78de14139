/** The rack: a button for every effect that is there. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { ICONS, icon, listen } from '../../../shell';
import { FX, FX_GROUPS } from '../../dsp';
import { openFx } from './dialog';

/** A button without its drawing would be empty: that is told at the start, not found later. */
function drawingOf(id: string): TemplateResult {
  const name = `fx_${id}`;
  if (!ICONS[name]) throw new Error(`The effect "${id}" has no icon "${name}". build/icons.ts draws them.`);
  return icon(name);
}

export function effectRack(): TemplateResult {
  const effects = Object.entries(FX);
  return html`${FX_GROUPS.map((group) => {
    const own = effects.filter(([, effect]) => effect.group === group);
    return own.length === 0
      ? nothing
      : html`<div class="fxg"><h4>${group}</h4><div>${own.map(
          ([id, { desc, label }]) =>
            html`<button class="fx" data-fx=${id} title=${desc}>${drawingOf(id)}<span>${label}</span></button>`,
        )}</div></div>`;
  })}`;
}

/** Buttons for an effect may stand anywhere in the page. */
export function installRack(): void {
  listen(document, 'click', ({ target }) => {
    const button = target instanceof Element ? target.closest<HTMLElement>('[data-fx]') : null;
    if (button && !button.matches(':disabled')) openFx(button.dataset['fx'] ?? '');
  });
}
