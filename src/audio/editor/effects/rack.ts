/** The rack: a button for every effect that is there. */
import { html, type TemplateResult } from 'lit-html';
import { icon, listen } from '../../../shell';
import { FX, FX_GROUPS, FX_RACK_ORDER } from '../../dsp';
import { openFx } from '../operations';

export function effectRack(): TemplateResult {
  // `FX_GROUPS` gives the order of the groups and `FX_RACK_ORDER` that within each. An effect has
  // to be in both to get a button.
  const groups = FX_GROUPS.map((group) => ({
    group,
    effects: FX_RACK_ORDER.flatMap((id) => {
      const effect = FX[id];
      // An empty list makes `flatMap` skip the id, both for another group and for an id that `FX`
      // doesn't have.
      return effect?.group === group ? [{ id, ...effect }] : [];
    }),
  }));
  return html`${groups
    .filter(({ effects }) => effects.length > 0)
    .map(
      ({ group, effects }) =>
        html`<div class="fxg"><h4>${group}</h4><div>${effects.map(
          ({ id, desc, label }) =>
            html`<button class="fx" data-fx=${id} title=${desc}>${icon(`fx_${id}`)}<span>${label}</span></button>`,
        )}</div></div>`,
    )}`;
}

/** Buttons for an effect may stand anywhere in the page. */
export function installRack(): void {
  // One listener on the document also serves buttons that are added later. `closest` is needed
  // because a click mostly lands on the icon or the text inside.
  listen(document, 'click', ({ target }) => {
    const button = target instanceof Element ? target.closest<HTMLElement>('[data-fx]') : null;
    if (button && !button.matches(':disabled')) openFx(button.dataset['fx'] ?? '');
  });
}
