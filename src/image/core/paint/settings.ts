/** Settings of the painting tools in their panels. They are no part of the design, so there is nothing to undo. */
import { html, type TemplateResult } from 'lit-html';
import { imDraw, refreshPanels } from '../operations';
import { colorField, sliderRow } from '../panels/fields';
import { IM } from '../state';

/**
 * Changed settings show in the panels as well as in the view, so both are drawn anew.
 */
function refresh(): void {
  refreshPanels();
  imDraw();
}

type Range = readonly [min: number, max: number, step?: number];
type BrushKey = 'size' | 'hard' | 'op' | 'strength';

export function brushSlider(key: BrushKey, label: string, [min, max, step]: Range): TemplateResult {
  const change = (value: number) => {
    IM.brush[key] = value;
    refresh();
  };
  // The prefix keeps this apart from the option sliders: both can have the key `strength`, here
  // `b.strength` and there `x.strength`.
  return sliderRow({ key: `b.${key}`, label, min, max, step, value: IM.brush[key], change });
}

export function optionSlider(key: 'tol' | 'strength', label: string, [min, max, step]: Range): TemplateResult {
  const change = (value: number) => {
    IM.opt[key] = value;
    refresh();
  };
  return sliderRow({ key: `x.${key}`, label, min, max, step, value: IM.opt[key], change });
}

/**
 * `set` only has to store the value, since the refresh follows it. The box is bound as a property,
 * because the attribute would no longer move it once somebody has clicked.
 */
export function checkRow(label: string, isOn: boolean, set: (isOn: boolean) => void): TemplateResult {
  const changed = ({ target }: Event) => {
    set((target as HTMLInputElement).checked);
    refresh();
  };
  return html`<label class="check"><input type="checkbox" .checked=${isOn} @change=${changed}>${label}</label>`;
}

/**
 * Whatever the `id`, this is the one colour in `IM.brush`, so changing it for one tool changes it
 * for the others too.
 */
export function brushColour(id: string, label: string, name?: string): TemplateResult {
  const set = (colour: string) => {
    IM.brush.color = colour;
    refresh();
  };
  return colorField(id, IM.brush.color, label, set, name);
}
