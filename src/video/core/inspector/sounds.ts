/** Sound items. */
import { html, nothing, type TemplateResult } from 'lit-html';
import type { Choice } from '../../../shell';
import { unlinkSound } from '../edit/links';
import type { Inspected, InspectorSection } from '../tables';
import type { SoundItem, SoundShape } from '../types';
import { checkField, fmtPercent, selectField, sliderField, startField, withCurrent } from './fields';

/**
 * Builds the inspector's fields for a sound. The bodies only read the item: each field is given
 * the path of its property, such as `afx.nr`, under which a new value is stored. The Unlink button
 * is the exception and acts on the sound directly. The table at the end puts sound and timing into
 * two sections of the `audio` panel.
 */
export const FADE_CHOICES: readonly Choice[] = [
  [0, 'None'],
  [0.25, '0.25 s'],
  [0.5, '0.5 s'],
  [1, '1 s'],
  [2, '2 s'],
  [3, '3 s'],
];

/**
 * Needs nothing but the two fades. A length that isn't in the list is labelled with at most two
 * decimals and no trailing zeros: 0.333 reads `0.33 s` and 1.5 reads `1.5 s`.
 */
export function fadeFields({ fadeIn, fadeOut }: Pick<SoundShape, 'fadeIn' | 'fadeOut'>): TemplateResult {
  const field = (path: string, label: string, seconds: number) =>
    selectField(path, label, withCurrent(FADE_CHOICES, seconds, `${Number(seconds.toFixed(2))} s`), seconds);
  return html`${field('fadeIn', 'Fade in', fadeIn)}${field('fadeOut', 'Fade out', fadeOut)}`;
}

function soundBody({ item }: Inspected): TemplateResult {
  const sound = item as SoundItem;
  const { volume, duck, duckDb, afx } = sound;
  // A missing `autoFade` counts as on. The `duckDb` slider is hidden while ducking is off, but its
  // value stays in the item.
  return html`${sliderField('volume', 'Volume', 0, 2, 0.01, volume, fmtPercent(volume))}
    ${fadeFields(sound)}
    ${checkField('autoFade', 'Fade out when the video ends', sound.autoFade !== false)}
    ${checkField('duck', 'Lower when people talk (auto-duck)', duck)}
    ${duck ? sliderField('duckDb', 'Lower by', 4, 24, 1, duckDb, `${duckDb} dB`) : nothing}
    ${checkField('afx.enhance', 'Enhance voice', afx.enhance)}
    ${checkField('afx.nr', 'Remove background noise', afx.nr)}`;
}

/** A clip's own sound starts where its picture does. */
function timingBody(sound: SoundItem): TemplateResult {
  // `link` holds the id of the picture clip. A start typed here would part the two, so a linked
  // sound offers unlinking instead.
  if (sound.link === undefined) return startField(sound.start);
  return html`<p class="hint">It moves with its picture.</p>
    <div class="btnrow"><button class="btn" @click=${() => unlinkSound(sound)}>Unlink sound</button></div>`;
}

export const SOUND_SECTIONS: readonly InspectorSection[] = [
  { id: 'audio', order: 100, panels: ['audio'], title: 'Sound', open: true, body: soundBody },
  {
    id: 'sound-timing',
    sec: 'speed',
    order: 1200,
    panels: ['audio'],
    title: 'Timing',
    open: true,
    // As its `sec` is `speed`, this section shares its open or closed state with the timing of
    // texts.
    body: ({ item }) => timingBody(item as SoundItem),
  },
];
