/** Speed that changes inside a clip, and clips that play backwards. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { fieldRow, optionsHtml } from '../../../shell';
import {
  changePace,
  checkField,
  editClip,
  type Inspected,
  type SpeedRamp,
  sliderField,
  type TimelineClip,
} from '../../core';
import { motionButtons, vStabilise } from '../../tools';

/**
 * The menu follows this order. The first and last entries have no speeds, which rampKey and choose
 * rely on: neither can be found by its speeds, and choosing one yields none to copy.
 */
const SPEED_RAMPS: readonly (readonly [key: string, label: string, speeds?: SpeedRamp])[] = [
  ['', 'None'],
  ['slowmid', 'Slow motion in the middle', { a: 1, b: 0.3, c: 1 }],
  ['fastmid', 'Speed up the middle', { a: 1, b: 3, c: 1 }],
  ['up', 'Speed up', { a: 0.5, b: 1.5, c: 3 }],
  ['down', 'Slow down', { a: 3, b: 1.5, c: 0.5 }],
  ['hero', 'Hero moment', { a: 2, b: 0.25, c: 2 }],
  ['custom', 'Custom'],
];

/** The preset whose speeds a clip has. */
export function rampKey(ramp: SpeedRamp | undefined): string {
  if (!ramp) return '';
  const { a, b, c } = ramp;
  // An entry without speeds fails at the first comparison, undefined against a number, so speeds.b
  // is not reached for it. The speeds 1, 3, 1 give "fastmid"; with 3.05 in the middle nothing
  // matches and the answer is "custom".
  const found = SPEED_RAMPS.find(([, , speeds]) => speeds?.a === a && speeds.b === b && speeds.c === c);
  return found?.[0] ?? 'custom';
}

function choose(event: Event): void {
  const key = (event.target as HTMLSelectElement).value;
  const speeds = SPEED_RAMPS.find(([known]) => known === key)?.[2];
  // The ramp is changed only inside the callback of changePace, so that it can deal with the clip
  // around the change; setting clip.ramp directly would pass it by.
  editClip((clip) =>
    changePace(clip, () => {
      // No ramp means no field, as rampKey and the sliders test for its absence. A preset is
      // copied, or editing the clip's ramp would change the list for all clips. Custom keeps the
      // speeds that the clip has, and starts from 1, 0.5, 1 if it has none.
      if (key === '') delete clip.ramp;
      else clip.ramp = speeds ? { ...speeds } : (clip.ramp ?? { a: 1, b: 0.5, c: 1 });
    }),
  );
}

export function speedSection({ item }: Inspected): TemplateResult {
  const { ramp, rev = false, stab } = item as TimelineClip;
  const part = (side: keyof SpeedRamp, label: string, speed: number) =>
    sliderField(`ramp.${side}`, label, 0.1, 4, 0.05, speed, `${speed.toFixed(2)}×`);
  // The menu needs only key and label, so the speeds are dropped.
  const choices = SPEED_RAMPS.map(([key, label]) => [key, label] as const);
  // The three speed sliders appear only with a ramp. The zoom is shown as what it adds: 1.06, also
  // taken where none is stored, reads as 6%.
  return html`${fieldRow(
    'Speed ramp',
    html`<select id="vp_ramp" data-ramp @change=${choose}>${optionsHtml(choices, rampKey(ramp))}</select>`,
    'vp_ramp',
  )}
    ${
      ramp
        ? html`${part('a', 'Start speed', ramp.a)}${part('b', 'Middle speed', ramp.b)}${part('c', 'End speed', ramp.c)}`
        : nothing
    }
    ${checkField('rev', 'Play backwards', rev)}
    ${
      stab
        ? checkField('stab.on', `Stabilised (zoom ${Math.round(((stab.zoom ?? 1.06) - 1) * 100)}%)`, stab.on)
        : nothing
    }
    <div class="btnrow">
      <button class="btn" @click=${() => vStabilise(item)}>${stab ? 'Redo' : 'Stabilise shaky footage'}</button>
    </div>
    ${motionButtons(item as TimelineClip)}`;
}
