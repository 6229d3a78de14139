/** Effects: looks made of several at once, and a slider for each. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { optionsHtml, showToast } from '../../../shell';
import {
  type ClipEffects,
  defaultEffects,
  editClip,
  ensureBeats,
  fmtPercent,
  type Inspected,
  sliderField,
  type TimelineClip,
} from '../../core';

type Amounts = Partial<ClipEffects>;

/**
 * Amounts that a preset leaves out go back to their defaults, so presets replace each other and
 * don't add up. Null stands for no amounts at all.
 */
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
  // Blur and pulse are read from the clip, or from the defaults if it has none. With blur 0.4 and
  // glow 0.5, choosing Noir keeps the blur, sets noir to 1 and grain to 0.2, and puts glow back to
  // its default.
  const { blur, pulse } = { ...defaultEffects(), ...effects };
  return { ...defaultEffects(), blur, pulse, ...amounts };
}

function applyEffectPreset(label: string, amounts: Amounts | null): void {
  const done = editClip((clip) => {
    clip.efx = withPreset(clip.efx, amounts);
  });
  if (done) showToast(amounts ? `${label} look added. Fine-tune it with the sliders.` : 'Effects cleared.');
}

/**
 * Goes further than the preset Clean, which keeps blur and pulse: here these return to their
 * defaults too.
 */
function reset(): void {
  editClip((clip) => {
    clip.efx = defaultEffects();
  });
}

/** A slider that was there stays, also at 0: it may be in somebody's hand. */
const opened = new Set<string>();
const MIRROR = ['mirror', 'Mirror (off, left-right, four ways)'] as const;

function addEffect(event: Event): void {
  const effect = (event.target as HTMLSelectElement).value as keyof ClipEffects;
  editClip((clip) => {
    // Mirror counts in whole steps, and 1 is left-right; the others run from 0 to 1 and start
    // halfway, so that the effect can be seen at once and its slider opens.
    clip.efx = { ...defaultEffects(), ...clip.efx, [effect]: effect === 'mirror' ? 1 : 0.5 };
  });
  // Not awaited: the effect is already set on the clip while the beats are being seen to.
  if (effect === 'pulse') void ensureBeats();
}

/** Only those in use have a slider; the others are a list to choose from. */
function effectFields(clip: TimelineClip, efx: ClipEffects): TemplateResult {
  const all = [MIRROR, ...SLIDERS];
  const keyOf = (effect: string) => `${clip.id} ${effect}`;
  // Drawing also remembers: an effect above 0 is noted under its clip's id, and nothing takes it
  // out again. After a reset its slider therefore stays, while another clip starts with its own
  // list.
  for (const [effect] of all) if (efx[effect] > 0) opened.add(keyOf(effect));
  const isOpen = ([effect]: readonly [string, string]) => opened.has(keyOf(effect));
  // The list shows the label without its bracket: 'Mirror (off, left-right, four ways)' becomes
  // 'Mirror'.
  const others = all
    .filter((one) => !isOpen(one))
    .map(([effect, label]) => [effect, label.replace(/ \(.*/, '')] as const);
  // The list for adding is set back to its empty first entry on each render. live compares with
  // what the element really holds; without it lit would see '' both times and leave the last
  // choice standing.
  return html`${all
    .filter(isOpen)
    .map(([effect, label]) =>
      effect === 'mirror'
        ? sliderField('efx.mirror', label, 0, 2, 1, efx.mirror, MIRRORS[efx.mirror] ?? '')
        : sliderField(`efx.${effect}`, label, 0, 1, 0.01, efx[effect], fmtPercent(efx[effect])),
    )}
    ${
      others.length > 0
        ? html`<select aria-label="Add an effect" .value=${live('')} @change=${addEffect}>${optionsHtml([['', 'Add an effect…'], ...others], '')}</select>`
        : nothing
    }`;
}

export function effectsSection({ item }: Inspected): TemplateResult {
  const clip = item as TimelineClip;
  // A clip may have no effects yet. The defaults fill the gaps for drawing only and aren't written
  // to the clip.
  const efx = { ...defaultEffects(), ...clip.efx };
  return html`<div class="chips">${EFFECT_PRESETS.map(
    ([label, amounts]) =>
      html`<button class="chip" @click=${() => applyEffectPreset(label, amounts)}>${label}</button>`,
  )}</div>
    ${effectFields(clip, efx)}
    <button class="btn" ?disabled=${!clip.efx} @click=${reset}>Reset effects</button>`;
}
