/** Effects: looks made of several at once, and a slider for each. */
import { html, type TemplateResult } from 'lit-html';
import { showToast } from '../../../shell';
import {
  type ClipEffects,
  defaultEffects,
  editClip,
  fmtPercent,
  type Inspected,
  sliderField,
  type TimelineClip,
} from '../../core';

type Amounts = Partial<ClipEffects>;

const EFFECT_PRESETS: readonly (readonly [label: string, amounts: Amounts | null])[] = [
  ['Retro VHS', { vhs: 0.7, grain: 0.25, ca: 0.2 }],
  ['Old film', { film: 0.85, grain: 0.35 }],
  ['Noir', { noir: 1, grain: 0.2 }],
  ['Dreamy', { glow: 0.55, zblur: 0.15 }],
  ['Glitch', { glitch: 0.7, ca: 0.35 }],
  ['Comic', { poster: 0.65, sharp: 0.5 }],
  ['Duotone', { duo: 1 }],
  ['Mirror', { mirror: 1 }],
  ['Speed', { zblur: 0.6, shake: 0.25 }],
  ['Clean', null],
];

const SLIDERS: readonly (readonly [effect: keyof ClipEffects, label: string])[] = [
  ['zblur', 'Zoom blur'],
  ['noir', 'Black and white'],
  ['duo', 'Duotone'],
  ['poster', 'Comic'],
  ['film', 'Old film'],
  ['blur', 'Blur'],
  ['sharp', 'Sharpen'],
  ['glow', 'Glow'],
  ['grain', 'Film grain'],
  ['pix', 'Pixelate'],
  ['ca', 'Colour split'],
  ['shake', 'Camera shake'],
  ['glitch', 'Glitch'],
  ['vhs', 'VHS tape'],
  ['leak', 'Light leaks'],
  ['pulse', 'Pulse on the beat'],
];
const MIRRORS = ['Off', 'Left-right', 'Four ways'];

/** The effects with a preset in place of all but those that people set by themselves. */
export function withPreset(effects: Amounts | undefined, amounts: Amounts | null): ClipEffects {
  const { blur, pulse } = { ...defaultEffects(), ...effects };
  return { ...defaultEffects(), blur, pulse, ...amounts };
}

function applyEffectPreset(label: string, amounts: Amounts | null): void {
  const done = editClip((clip) => {
    clip.efx = withPreset(clip.efx, amounts);
  });
  if (done) showToast(amounts ? `${label} look added. Fine-tune it with the sliders.` : 'Effects cleared.');
}

function reset(): void {
  editClip((clip) => {
    clip.efx = defaultEffects();
  });
}

export function effectsSection({ item }: Inspected): TemplateResult {
  const efx = { ...defaultEffects(), ...(item as TimelineClip).efx };
  return html`<div class="chips">${EFFECT_PRESETS.map(
    ([label, amounts]) =>
      html`<button class="chip" @click=${() => applyEffectPreset(label, amounts)}>${label}</button>`,
  )}</div>
    ${sliderField('efx.mirror', 'Mirror (off, left-right, four ways)', 0, 2, 1, efx.mirror, MIRRORS[efx.mirror] ?? '')}
    ${SLIDERS.map(([effect, label]) =>
      sliderField(`efx.${effect}`, label, 0, 1, 0.01, efx[effect], fmtPercent(efx[effect])),
    )}
    <div class="btnrow"><button class="btn" @click=${reset}>Reset effects</button></div>`;
}
